/*
 * Checks the path and file helpers of qxFileSystem, first on plain text and then on real files.
 * Each fixture test gets a TempFolder: Write prepares the files, paths built with mFolder / name
 * go to the call under test, and Read and Has show what is left on disk. Many names are asked for
 * in another case than they were written in, or with backslashes, so the tests also pin how such a
 * path finds its entry on a file system where case can tell two entries apart. Several refused
 * operations are followed by a read, to show that the files survived.
 */
#include "misc/src/qxFileSystem.h"

#include "misc/src/qxIFStream.h"
#include "misc/src/qxTempFile.h"
#include "tests/Thrown.h"
#include "tests/misc/TempFolder.h"

#include <ctime>
#include <gtest/gtest.h>
#include <regex>

using namespace misc;
namespace fs = std::filesystem;

namespace {

class FileSystem : public testing::Test {
protected:
    // The framework builds a new fixture object for each test, so no test finds the files of
    // another one.
    TempFolder mFolder;
};

TEST(PathText, CombinesAndSplits) {
    const struct {
        // An absolute second path replaces the base: "x:\a\" with "w:\y" gives "w:\y". Only a base
        // that gets something appended has its slashes turned, so "x:/a" with "" comes back as it
        // was, and slashes in the second part stay, as in "a\b/c".
        const char *base, *path, *combined;
    } combinations[] = {{"x:/a", "y", "x:\\a\\y"}, {"x:\\a\\", "w:\\y", "w:\\y"}, {"", "a/b", "a/b"},
                        {"x:/a", "", "x:/a"},      {"a", "b/c", "a\\b/c"},        {"a", "\\b", "\\b"}};
    for (const auto& c : combinations)
        EXPECT_EQ(qxFileSystem::CombinePath(c.base, c.path), qxstring(c.combined));

    const struct {
        const char *path, *folder;
    } folders[] = {
        {"x:\\a\\b.txt", "x:\\a"}, {"x:\\a\\", "x:\\a"}, {"name", "name"}, {"\\name", ""}, {"", ""}};
    for (const auto& c : folders)
        EXPECT_EQ(qxFileSystem::GetFolderOfPath(c.path), qxstring(c.folder)) << c.path;

    EXPECT_TRUE(qxFileSystem::IsRelativeToCurrentFolder("."));
    EXPECT_TRUE(qxFileSystem::IsRelativeToCurrentFolder(".\\a"));
    // A leading dot alone is not enough: ".." names the parent, so it must not count as the
    // current folder.
    EXPECT_FALSE(qxFileSystem::IsRelativeToCurrentFolder(".."));
    EXPECT_FALSE(qxFileSystem::IsRelativeToCurrentFolder(""));
    // A drive letter with its colon is enough, even without a slash after it.
    EXPECT_TRUE(qxFileSystem::IsAbsolutePath("x:a"));
    EXPECT_FALSE(qxFileSystem::IsAbsolutePath(""));
    qxstring empty;
    // An empty path has to stay empty, as a separator added to it would name the root.
    qxFileSystem::NormalizeFolder(empty, true);
    EXPECT_TRUE(empty.IsEmpty());
}

TEST_F(FileSystem, TellsWhatAPathNames) {
    mFolder.Write("Sub/File.txt", "12345");
    // Both paths differ in case from what was written, so each check below also depends on a
    // lookup that ignores case.
    const auto file = mFolder / "sub/FILE.TXT", folder = mFolder / "SUB";
    EXPECT_TRUE(qxFileSystem::FileExists(file));
    EXPECT_FALSE(qxFileSystem::FolderExists(file));
    EXPECT_TRUE(qxFileSystem::FolderExists(folder));
    EXPECT_FALSE(qxFileSystem::FileExists(folder));
    EXPECT_FALSE(qxFileSystem::FolderExists(""));
    EXPECT_FALSE(qxFileSystem::FileExists("D:\\x"));
    EXPECT_EQ(qxFileSystem::GetFileSize(file), 5);
    // The result -1 marks a folder or a missing file, which keeps both apart from an empty file
    // with size 0.
    EXPECT_EQ(qxFileSystem::GetFileSize(folder), -1);
    EXPECT_EQ(qxFileSystem::GetFileSize((mFolder / "missing").Text().c_str()), -1);

    // The result takes its spelling from the disk and has the ".." resolved. For a folder it also
    // ends in a slash.
    EXPECT_EQ(qxFileSystem::Canonical(mFolder / "SUB/../sub/file.txt", false), mFolder / "Sub/File.txt");
    EXPECT_EQ(qxFileSystem::Canonical(folder, false), mFolder / "Sub/");
    EXPECT_EQ(Thrown([&] { qxFileSystem::Canonical(mFolder / "missing", false); }).message,
              qxstring("misc::qxFileSystem::Canonical: Path does not exist"));

    // The file was written a moment ago, so all three times must be close to now. A minute of
    // tolerance covers slow machines and coarse time stamps.
    const auto now = std::time(nullptr);
    for (auto time : {qxFileSystem::GetCreationTime(file), qxFileSystem::GetAccessTime(file),
                      qxFileSystem::GetModificationTime(file)})
        EXPECT_NEAR(double(time), double(now), 60);
    EXPECT_EQ(Thrown([&] { qxFileSystem::GetAccessTime("nowhere"); }).message,
              qxstring("File does not exist: nowhere"));
    EXPECT_EQ(Thrown([&] { qxFileSystem::GetModificationTime("nowhere"); }).code, 0u);
}

TEST_F(FileSystem, KnowsWhetherAFileIsInUse) {
    mFolder.Write("file", "x");
    const auto file = mFolder / "file";
    EXPECT_FALSE(qxFileSystem::IsFileLocked(file));
    EXPECT_TRUE(qxFileSystem::IsReadable(file));
    EXPECT_TRUE(qxFileSystem::IsWritable(file));
    {
        // An open reader makes the file count as locked and not writable, while others may still
        // read it. The reader closes at the end of this block, and the file must be free right
        // after that.
        const qxIFStream reader(file, std::ios_base::in);
        EXPECT_TRUE(qxFileSystem::IsFileLocked(file));
        EXPECT_FALSE(qxFileSystem::IsFileUnlocked(file));
        EXPECT_TRUE(qxFileSystem::IsReadable(file));
        EXPECT_FALSE(qxFileSystem::IsWritable(file));
    }
    EXPECT_TRUE(qxFileSystem::IsFileUnlocked(file));
    EXPECT_EQ(mFolder.Read("file"), "x");

    // The order matters here: asking IsFileUnlocked leaves a missing file missing, but asking
    // IsFileLocked creates it.
    EXPECT_TRUE(qxFileSystem::IsFileUnlocked(mFolder / "new"));
    EXPECT_FALSE(mFolder.Has("new"));
    EXPECT_FALSE(qxFileSystem::IsFileLocked(mFolder / "new"));
    EXPECT_TRUE(mFolder.Has("new"));
    EXPECT_FALSE(qxFileSystem::IsWritable(mFolder / "missing"));
    EXPECT_FALSE(qxFileSystem::IsReadable(mFolder / "missing"));
}

TEST_F(FileSystem, CopiesMovesAndRenamesFiles) {
    mFolder.Write("a", "A");
    mFolder.Write("b", "B");
    const auto a = mFolder / "a", b = mFolder / "b", c = mFolder / "c";
    // With true as the last argument an existing target is refused, and with false, further down,
    // it is replaced. FileRename has no such choice and refuses. Copying a file onto itself fails
    // even where replacing is allowed.
    EXPECT_FALSE(qxFileSystem::FileMove(a, b, true));
    EXPECT_FALSE(qxFileSystem::FileRename(a, b));
    EXPECT_FALSE(qxFileSystem::FileCopy(a, a, false));
    EXPECT_EQ(mFolder.Read("a") + mFolder.Read("b"), "AB");
    EXPECT_TRUE(qxFileSystem::FileMove(a, b, false));
    EXPECT_FALSE(mFolder.Has("a"));
    EXPECT_TRUE(qxFileSystem::FileRename(b, c));
    // Only the case changes. A lookup that ignores case finds the source itself as the target, and
    // that must not count as an existing file. Afterwards the path in c still finds "C", which the
    // deletion below relies on.
    EXPECT_TRUE(qxFileSystem::FileRename(c, mFolder / "C"));
    EXPECT_EQ(mFolder.Read("C"), "A");
    // This path names the folder itself, which FileDelete must leave alone.
    EXPECT_FALSE(qxFileSystem::FileDelete(mFolder / ""));
    EXPECT_TRUE(qxFileSystem::FileDelete(c));
    EXPECT_FALSE(qxFileSystem::FileDelete(c));
}

TEST_F(FileSystem, CreatesFoldersWithWhatIsAbove) {
    EXPECT_TRUE(qxFileSystem::CreateFolder(mFolder / "One/Two/Three", true));
    EXPECT_TRUE(mFolder.Has("one/two/three"));
    // A folder that exists already counts as success, also when it is spelled in another case.
    EXPECT_TRUE(qxFileSystem::CreateFolder(mFolder / "ONE/TWO", false));
    mFolder.Write("file", "");
    // A file in the way makes the call fail, whether it has the wanted name or stands where a
    // parent folder is needed.
    EXPECT_FALSE(qxFileSystem::CreateFolder(mFolder / "file", false));
    EXPECT_FALSE(qxFileSystem::CreateFolder(mFolder / "file/sub", false));
    EXPECT_FALSE(qxFileSystem::CreateFolder("D:\\new", false));

    // The current folder belongs to the whole process, so it is put back before the test ends.
    const auto current = fs::current_path();
    fs::current_path(mFolder.Path());
    EXPECT_TRUE(qxFileSystem::CreateFolder("new", false));
    EXPECT_EQ(qxFileSystem::GetCurrentFolder(false), mFolder / "");
    fs::current_path(current);
    EXPECT_TRUE(mFolder.Has("new"));
}

TEST_F(FileSystem, DeletesOnlyWhatIsInTheFolder) {
    mFolder.Write("outside/kept", "x");
    mFolder.Write("tree/a/b/file", "");
    mFolder.Write("tree/a.txt", "");
    // One link leads to a folder outside the tree and the next one to nothing. Deleting must
    // remove the links themselves: following the first would destroy "outside/kept", and looking
    // for the target of the second would fail.
    fs::create_directory_symlink(mFolder.Path() / "outside", mFolder.Path() / "tree/a/link");
    fs::create_symlink("nowhere", mFolder.Path() / "tree/dangling");
    EXPECT_TRUE(qxFileSystem::DeleteFolder(mFolder / "tree"));
    EXPECT_FALSE(mFolder.Has("tree"));
    fs::create_directory_symlink(mFolder.Path() / "outside", mFolder.Path() / "link");
    // The slash at the end would normally lead through the link to its target, yet only the link
    // may go.
    EXPECT_TRUE(qxFileSystem::DeleteFolder(mFolder / "link/"));
    EXPECT_FALSE(fs::is_symlink(mFolder.Path() / "link"));
    EXPECT_TRUE(mFolder.Has("outside/kept"));
    EXPECT_FALSE(qxFileSystem::DeleteFolder(mFolder / "tree"));
}

TEST_F(FileSystem, CopiesFolders) {
    mFolder.Write("from/Sub/File.X", "1");
    mFolder.Write("from/.svn/entries", "2");
    mFolder.Write("from/dot.", "3");
    mFolder.Write("to/old", "4");
    const auto from = mFolder / "from", to = mFolder / "to";
    EXPECT_FALSE(qxFileSystem::CopyFolder(from, to, true, false));
    // With the last argument true the old content of the target stays, and ".svn" arrives without
    // its entries. With false, as in the next copy, the target is replaced, so "old" disappears
    // and the entries come along.
    EXPECT_TRUE(qxFileSystem::CopyFolder(from, to, false, true));
    EXPECT_EQ(mFolder.Read("to/Sub/File.X") + mFolder.Read("to/dot."), "13");
    EXPECT_TRUE(mFolder.Has("to/old"));
    EXPECT_TRUE(mFolder.Has("to/.svn"));
    EXPECT_FALSE(mFolder.Has("to/.svn/entries"));
    EXPECT_TRUE(qxFileSystem::CopyFolder(from, to, false, false));
    EXPECT_FALSE(mFolder.Has("to/old"));
    EXPECT_TRUE(mFolder.Has("to/.svn/entries"));

    mFolder.Write("elsewhere/file", "5");
    fs::create_directory_symlink(mFolder.Path() / "elsewhere", mFolder.Path() / "from/link");
    // This link leads back to "from", so following it would never end. It is left out of the copy,
    // while the link to "elsewhere" becomes a real folder with its files.
    fs::create_directory_symlink("..", mFolder.Path() / "from/Sub/endless");
    EXPECT_TRUE(qxFileSystem::CopyFolder(from, to, false, false));
    EXPECT_EQ(mFolder.Read("to/link/file"), "5");
    EXPECT_FALSE(fs::is_symlink(mFolder.Path() / "to/link") || mFolder.Has("to/Sub/endless"));

    fs::create_directory(mFolder.Path() / "empty");
    EXPECT_TRUE(qxFileSystem::CopyFolder(mFolder / "empty", mFolder / "New", false, false));
    EXPECT_TRUE(mFolder.Has("New"));
}

TEST_F(FileSystem, FoldersAndFilesThatDifferInCaseAreDifferent) {
    mFolder.Write("from/part", "lower");
    mFolder.Write("from/PART", "upper");
    // Here the backslashes are part of one file name. Taken as separators, they would lead the
    // copy out of the target and into "jobs/part", whose content is checked below.
    mFolder.Write("from/..\\jobs\\part", "name with backslashes");
    mFolder.Write("from/Fr\xe4ser", "no UTF-8");
    mFolder.Write("Jobs/old", "");
    mFolder.Write("jobs/part", "other");
    EXPECT_TRUE(qxFileSystem::CopyFolder(mFolder / "from", mFolder / "Jobs", false, false));
    EXPECT_EQ(mFolder.Read("Jobs/part") + mFolder.Read("Jobs/PART") + mFolder.Read("jobs/part"),
              "lowerupperother");
    EXPECT_TRUE(mFolder.Has("Jobs/Fr\xe4ser") && !mFolder.Has("Jobs/old"));
    {
        // Both "Jobs" and "jobs" exist, so the exact spelling must win. The temporary file belongs
        // in "Jobs", and "jobs" keeps its single entry.
        const qxTempFile file(mFolder / "Jobs", "tmp");
        EXPECT_EQ(std::distance(fs::directory_iterator(mFolder.Path() / "jobs"), {}), 1);
    }
    EXPECT_TRUE(qxFileSystem::DeleteFolder(mFolder / "Jobs"));
    EXPECT_EQ(mFolder.Read("jobs/part"), "other");
}

TEST_F(FileSystem, CopyingAFolderNeverLosesTheSource) {
    mFolder.Write("a/b/file", "x");
    const auto a = mFolder / "a";
    // Each refusal must come before the target is cleared. The second target is the source in
    // another case and the third is its parent, so clearing either would delete what is to be
    // copied.
    EXPECT_FALSE(qxFileSystem::CopyFolder(mFolder / "missing", a, false, false));
    EXPECT_FALSE(qxFileSystem::CopyFolder(a, mFolder / "A/", false, false));
    EXPECT_FALSE(qxFileSystem::CopyFolder(mFolder / "a/b", a, false, false));
    EXPECT_EQ(mFolder.Read("a/b/file"), "x");
}

TEST_F(FileSystem, UniqueNames) {
    const auto name = qxFileSystem::GetUniqueFileName("X:/Temp", "txt", "Pre");
    // The folder comes back in lower case with backslashes, while the prefix keeps its case.
    EXPECT_TRUE(std::regex_match(ToAnsi(name), std::regex(R"(x:\\temp\\Pre\d{14}_\d+_\d+_0\.txt)"))) << name;
    // The clock's milliseconds since 1400, give or take the time zone.
    const double expected = (double(std::time(nullptr)) + 17'987'443'200.0) * 1000;
    // The text "x:\temp\Pre" has 11 characters, so the number starts there, and stod stops at the
    // underscore. The tolerance is 15 hours in milliseconds.
    EXPECT_NEAR(std::stod(ToAnsi(name).substr(11)), expected, 15 * 3600e3);

    const auto first = qxFileSystem::CreateTempFile(".x"), second = qxFileSystem::CreateTempFile();
    EXPECT_NE(first, second);
    // Size 0 rather than -1 shows that the file was created and not just named.
    EXPECT_EQ(qxFileSystem::GetFileSize(first), 0);
    EXPECT_TRUE(qxFileSystem::FileDelete(first) && qxFileSystem::FileDelete(second));
}

TEST_F(FileSystem, TemporaryFilesGoWithTheirLastCopy) {
    qxstring name;
    {
        qxTempFile copy("unused.txt");
        {
            const qxTempFile file(mFolder / "", "pre", "tmp");
            // Both objects now share one file. It must outlive the inner object and go when copy,
            // the last owner, is destroyed.
            copy = file;
            name = file.GetCore()->GetName();
        }
        EXPECT_EQ(qxFileSystem::GetFileSize(name), 0);
    }
    EXPECT_FALSE(qxFileSystem::FileExists(name));
}

TEST(ExecutablePath, NamesThisProgram) {
    EXPECT_TRUE(qxFileSystem::FileExists(qxFileSystem::GetExecutablePath()));
    EXPECT_TRUE(qxFileSystem::GetExecutablePath().Text().ends_with(u"\\test_misc"));
    EXPECT_TRUE(qxFileSystem::FolderExists(qxFileSystem::GetTempFolder(false)));
}

} // namespace
