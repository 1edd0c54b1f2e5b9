/*
 * Checks how qxFileFinder collects, filters and sorts paths. The fixture builds a small tree whose
 * six files differ in size, from 0 to 5 bytes, so that order by size and order by path can't be
 * confused. Paths turns short names into the full paths the finder should return. The tests on
 * patterns and duplicates work on plain names, without the tree.
 */
#include "misc/src/qxFileFinder.h"

#include "tests/Thrown.h"
#include "tests/misc/TempFolder.h"

#include <gtest/gtest.h>

using namespace misc;

namespace {

class Finder : public testing::Test {
protected:
    Finder() {
        mFolder.Write("B.txt", "333");
        mFolder.Write("a.TXT", "22");
        mFolder.Write("readme", "1");
        mFolder.Write("sub/c.txt", "");
        mFolder.Write("sub/deep/d.dat", "4444");
        mFolder.Write("tub/e.txt", "55555");
    }
    std::vector<qxstring> Paths(const std::vector<std::string>& names) const {
        std::vector<qxstring> paths;
        for (const auto& name : names) paths.push_back(mFolder / name);
        return paths;
    }
    TempFolder mFolder;
};

TEST_F(Finder, ListsFilesAndFoldersByPath) {
    qxFileFinder finder(mFolder / "");
    EXPECT_TRUE(finder.Find(true, qxFileFinder::ByPath));
    // Capitals sort before small letters, so B.txt precedes a.TXT.
    EXPECT_EQ(finder.GetFiles(),
              Paths({"B.txt", "a.TXT", "readme", "sub/c.txt", "sub/deep/d.dat", "tub/e.txt"}));
    EXPECT_EQ(finder.GetFolders(), Paths({"sub", "sub/deep", "tub"}));
    finder.ClearResults();
    // Results add up over several searches: two runs without subfolders list each of the three
    // files twice, which is why ClearResults comes first.
    finder.Find(false, qxFileFinder::ByPath);
    finder.Find(false, qxFileFinder::ByPath);
    EXPECT_EQ(finder.GetFiles(), Paths({"B.txt", "B.txt", "a.TXT", "a.TXT", "readme", "readme"}));
}

TEST_F(Finder, SortsBySize) {
    // The pattern ignores case, as a.TXT is found. It doesn't keep the search out of folders whose
    // names fail to match.
    qxFileFinder finder(mFolder / "", "*.txt");
    EXPECT_TRUE(finder.Find(true, qxFileFinder::BySize));
    EXPECT_EQ(finder.GetFiles(), Paths({"sub/c.txt", "a.TXT", "B.txt", "tub/e.txt"}));
    EXPECT_EQ(Thrown([&] { finder.SortFiles(4); }).message,
              qxstring("qxFileFinder::SortFiles -> Unknown sort mode"));
    // Still full after the refused merge, since the same list is merged below.
    auto other = Paths({"readme"});
    EXPECT_EQ(Thrown([&] { finder.MergeFiles(other, 0); }).message,
              qxstring("qxFileFinder::MergeFiles -> Unknown sort mode"));
    finder.MergeFiles(other, qxFileFinder::BySize);
    // With one byte, readme belongs between the empty c.txt and the two bytes of a.TXT. The merge
    // also empties the list it was given.
    EXPECT_EQ(finder.GetFiles()[1], mFolder / "readme");
    EXPECT_TRUE(other.empty());
}

TEST_F(Finder, PatternsOfTheSystem) {
    const struct {
        const char* pattern;
        std::size_t count;
    } cases[] = {{"*.*", 3}, {"?.txt", 2}, {"READ*", 1}, {"*e*m*", 1}, {"x*", 0}, {"*", 3}};
    for (const auto& c : cases) {
        qxFileFinder finder(mFolder / "", c.pattern);
        // Find returns whether the search had a result.
        EXPECT_EQ(finder.Find(false, qxFileFinder::ByPath), c.count > 0);
        EXPECT_EQ(finder.GetFiles().size(), c.count) << c.pattern;
    }
    EXPECT_FALSE(qxFileFinder(mFolder / "missing").Find(true, qxFileFinder::ByPath));
    // No file is called d, yet HasFile accepts it without a Find before. Case counts here, unlike
    // in the patterns above.
    EXPECT_TRUE(qxFileFinder(mFolder / "").HasFile("d"));
    EXPECT_FALSE(qxFileFinder(mFolder / "").HasFile("D"));
}

TEST(FinderPatterns, MatchTextAndNames) {
    // MatchPattern compares plain text: case counts, and a dot has no special role.
    const struct {
        const char *text, *pattern;
        bool matches;
    } texts[] = {
        {"abc.txt", "*.txt", true}, {"abc.txt", "abc*", true}, {"abz", "a*z", true}, {"ab", "a*x", false},
        {"ab", "*abc", false},      {"abz", "ABZ", false},     {"", "", true},       {"x", "*", true}};
    for (const auto& c : texts)
        EXPECT_EQ(qxFileFinder::MatchPattern(c.text, c.pattern), c.matches) << c.text << " " << c.pattern;

    // Matches takes the dot literally, so *.* refuses readme here although Find lists it.
    const struct {
        const char *name, *pattern;
        bool matches;
    } names[] = {{"readme", "*.*", false}, {"readme", "*", true},  {"a.b", "*.*", true},
                 {"a.b", "*.b", true},     {"a.b", "x*.b", false}, {"a.b", "a.*", true},
                 {"a", "a.*", false},      {"a.b", "a.c", false}};
    for (const auto& c : names)
        EXPECT_EQ(qxFileFinder("", c.pattern).Matches(c.name), c.matches) << c.name << " " << c.pattern;
    // Without a pattern, a name that has no dot is refused as well.
    EXPECT_FALSE(qxFileFinder("").Matches("a"));
}

TEST(FinderDuplicates, AreReported) {
    qxFileFinder finder("x:/");
    finder.AddEntry("a\\X.txt", 0);
    finder.AddEntry("a\\Y.txt", 0);
    EXPECT_NO_THROW(finder.CheckDuplicates());
    // Same name in another folder and in another case, which counts as a duplicate. The message
    // names the later entry first.
    finder.AddEntry("b\\x.TXT", 0);
    EXPECT_EQ(Thrown([&] { finder.CheckDuplicates(); }).message,
              qxstring("Duplicates found:\nx:\\b\\x.TXT\nAND\nx:\\a\\X.txt\n##########\n"));
}

} // namespace
