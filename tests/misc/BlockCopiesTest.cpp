/*
 * Checks how whole files and standard streams are copied into a binary stream and out again. A
 * block is its length in eight bytes followed by its content, moved in chunks of limited size. The
 * fixture's writer and reader share one memory stream and thus one position, so the tests go back
 * to 0 before reading what was written.
 */
#include "misc/src/qxBIBasicTypes.h"
#include "misc/src/qxBOBasicTypes.h"
#include "misc/src/qxIFStream.h"
#include "misc/src/qxMemoryIOStream.h"
#include "misc/src/qxOFStream.h"
#include "misc/src/qxTempFile.h"
#include "tests/Thrown.h"
#include "tests/misc/TempFolder.h"

#include <gtest/gtest.h>
#include <sstream>

using namespace misc;
using namespace std::string_literals;

namespace {

class BlockCopies : public testing::Test {
protected:
    std::string Written() {
        return {static_cast<const char*>(mStream.GetStreamBuffer()), std::size_t(mStream.GetSize())};
    }

    // Declared before the writer and the reader, which hold its address, so it is built before
    // them and destroyed after them.
    qxMemoryIOStream mStream;
    qxBOBasicTypes mWriter{&mStream, false};
    qxBIBasicTypes mReader{&mStream, false, true, true};
    TempFolder mFolder;
};

// Counts the writes that come from chunks.
class ChunkSizes : public qxBinOutputStream {
public:
    void Write(const void*, std::size_t& size) override { sizes.push_back(size); }
    std::vector<std::size_t> sizes;
};

TEST_F(BlockCopies, MoveInBoundedChunks) {
    // The first 8 is the block's length. An empty source adds no chunk, and a source one byte over
    // the limit of 943,718 adds a second chunk of 1.
    const struct {
        std::size_t length;
        std::vector<std::size_t> sizes;
    } cases[] = {{0, {8}}, {943'718, {8, 943'718}}, {943'719, {8, 943'718, 1}}};
    for (const auto& c : cases) {
        ChunkSizes target;
        std::istringstream source(std::string(c.length, 'x'));
        qxBOBasicTypes(&target, false).Write(source);
        EXPECT_EQ(target.sizes, c.sizes);
    }
}

TEST_F(BlockCopies, FilesTravelInsideAStream) {
    // Long enough for three chunks, with a pattern that shows chunks swapped or repeated.
    std::string bytes(2'000'003, 0);
    for (std::size_t i = 0; i < bytes.size(); ++i) bytes[i] = char(i * i >> 7);
    mFolder.Write("source", bytes);
    mWriter.Write(qxFile(mFolder / "source"));
    mWriter.Write(7);
    EXPECT_EQ(mStream.GetSize(), 8 + bytes.size() + 4);

    mStream.Seek(0);
    mReader.Read(qxFile(mFolder / "target"));
    EXPECT_EQ(mFolder.Read("target"), bytes);
    // The number behind the block proves that reading the file stopped exactly at its end.
    int next;
    mReader.Read(next);
    EXPECT_EQ(next, 7);

    mStream.Seek(0);
    qxTempFile temporary;
    // Reading into a temporary file gives it another file, so the earlier name is kept here for
    // comparison.
    const auto before = temporary.GetCore()->GetName();
    mReader.Read(temporary);
    EXPECT_NE(temporary.GetCore()->GetName(), before);
    mStream.Seek(0);
    mWriter.Write(temporary);
    EXPECT_EQ(Written().substr(8, bytes.size()), bytes);
}

TEST_F(BlockCopies, WideCharactersTakeTwoBytes) {
    std::wistringstream source(L"a\u20AC");
    mWriter.Write(source);
    // The length counts bytes, 4 for two characters, whereas strings announce their characters.
    EXPECT_EQ(Written(), "\4\0\0\0\0\0\0\0a\0\xAC\x20"s);
    mStream.Seek(0);
    std::wostringstream target;
    mReader.Read(target);
    // Reading doesn't join the bytes again: each of the four becomes a wide character of its own.
    EXPECT_EQ(target.str(), L"a\0\u00AC\x20"s);

    // A file's length in bytes isn't that of its text.
    mFolder.Write("text", "\xFF\xFE"
                          "a\0\r\0\n\0"s);
    qxIFStream text(mFolder / "text", std::ios_base::in);
    mStream.Seek(0);
    mWriter.Write(text);
    // The pair of line-end characters becomes one, so 6 bytes are announced although the file has
    // 8.
    EXPECT_EQ(Written().substr(0, 14), "\6\0\0\0\0\0\0\0\xFF\xFE"
                                       "a\0\n\0"s);
}

TEST_F(BlockCopies, FailuresAreReported) {
    const qxFile missing(mFolder / "missing/file");
    const auto message = "File " + missing.GetName() + " can not be open ";
    EXPECT_EQ(Thrown([&] { mWriter.Write(missing); }).message, message);
    // Announces five bytes that never follow. The same beginning serves for the file that can't be
    // opened and for the block that breaks off.
    mWriter.WriteSize(5);
    mStream.Seek(0);
    EXPECT_EQ(Thrown([&] { mReader.Read(missing); }).message, message);
    std::ostringstream target;
    mStream.Seek(0);
    EXPECT_EQ(Thrown([&] { mReader.Read(target); }).code, 2018u);

    std::istringstream tooShort("abc");
    EXPECT_EQ(Thrown([&] { mWriter.Write(tooShort, 4); }).code, 10012u);
    mStream.Seek(0);
    // The difference is 1 as a size_t, which is written as the length of a block; the x is its
    // content. The block itself is thus whole, and the error can come from the target alone.
    mWriter.Write("abcde"s.size() - 4);
    mWriter.Write('x');
    mStream.Seek(0);
    target.setstate(std::ios_base::badbit);
    EXPECT_EQ(Thrown([&] { mReader.Read(target); }).code, 2149u);
}

} // namespace
