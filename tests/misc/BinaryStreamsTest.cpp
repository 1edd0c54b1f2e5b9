/*
 * Checks the binary streams over memory, files and standard streams. Two helpers wrap the calls
 * that take a buffer and a size, so that the tests can work with strings. The memory stream is
 * tried with memory of its own, which grows, and with attached memory, which must not be exceeded.
 * The file streams are checked for unchanged bytes and for the moment at which an error shows: on
 * opening for input, on writing for output.
 */
#include "misc/src/qxFileName.h"
#include "misc/src/qxMemoryIOStream.h"
#include "misc/src/qxStdBinaryStream.h"
#include "misc/src/qxStdInputStream.h"
#include "misc/src/qxStdOutputStream.h"
#include "tests/Thrown.h"
#include "tests/misc/TempFolder.h"

#include <gtest/gtest.h>
#include <numeric>
#include <sstream>

using namespace misc;

namespace {

void Write(qxBinOutputStream& stream, const std::string& bytes) {
    std::size_t size = bytes.size();
    stream.Write(bytes.data(), size);
}

// The stream sets size to the number of bytes it delivered, and the string shrinks to that. Asking
// for 8 where 3 are left returns a string of 3.
std::string Read(qxBinInputStream& stream, std::size_t size) {
    std::string bytes(size, 0);
    stream.Read(bytes.data(), size);
    bytes.resize(size);
    return bytes;
}

// Covers zeros, line ends and bytes above 127, so a translation of text or characters along the
// way would show.
std::string AllBytes() {
    std::string bytes(256, 0);
    std::iota(bytes.begin(), bytes.end(), char(0));
    return bytes;
}

TEST(qxMemoryIOStream, GrowsWhileItKeepsItsBytes) {
    qxMemoryIOStream stream;
    std::string all;
    // The parts are 0 to 299 bytes long, 44,850 in total, and begin with an empty write. Each is
    // filled with its own number, so misplaced data is noticed.
    for (int i = 0; i < 300; ++i) {
        const auto part = std::string(std::size_t(i), char(i));
        Write(stream, part);
        all += part;
    }
    EXPECT_EQ(stream.GetSize(), all.size());
    EXPECT_EQ(stream.GetPosition(), all.size());
    // At its end the memory stream delivers nothing and doesn't throw, unlike the file stream
    // further down.
    EXPECT_EQ(Read(stream, 8), "");
    stream.Seek(all.size() - 3);
    EXPECT_EQ(Read(stream, 8), all.substr(all.size() - 3));
    stream.Seek(0);
    EXPECT_EQ(Read(stream, all.size()), all);
}

TEST(qxMemoryIOStream, WritesInsideItsDataReplaceIt) {
    qxMemoryIOStream stream(4);
    Write(stream, "abcdef");
    stream.Seek(1);
    Write(stream, "XY");
    EXPECT_EQ(stream.GetSize(), 6u);
    stream.Seek(5);
    // The first byte replaces the f at position 5 and the other four extend the data from 6 to 10
    // bytes.
    Write(stream, "12345"); // runs past the end
    // Seek returns the size of the data, not the new position.
    EXPECT_EQ(stream.Seek(0), 10u);
    EXPECT_EQ(Read(stream, 99), "aXYde12345");
}

TEST(qxMemoryIOStream, SeeksUpToTheEndOfTheData) {
    qxMemoryIOStream stream;
    Write(stream, "12345");
    // The place just behind the last byte is allowed, since writing continues there. The exception
    // for 6 still names 4, the last byte, as the highest index.
    EXPECT_EQ(stream.Seek(5), 5u);
    try {
        stream.Seek(6);
        FAIL();
    } catch (const qxIdxRangeException<std::uint64_t>& error) {
        EXPECT_EQ(error.GetMaxIndex(), 4u);
        EXPECT_EQ(error.GetGivenIndex(), 6u);
    }
}

TEST(qxMemoryIOStream, StaysInsideAttachedMemory) {
    // The # lies outside the 10 attached bytes and would reveal a write that goes too far.
    char memory[] = "0123456789#";
    std::size_t size = 10;
    qxMemoryIOStream stream;
    Write(stream, "gone");
    EXPECT_EQ(stream.Attach(memory, size), 10u);
    stream.Seek(8);
    // Writing up to the very last attached byte is fine; one more has to throw and change nothing.
    Write(stream, "ab");
    EXPECT_EQ(Thrown([&] { Write(stream, "c"); }).message,
              qxstring("qxMemoryIOStream::Write -> Attempt to write beyond attached memory!"));
    EXPECT_STREQ(memory, "01234567ab#");

    // A copy gets memory of its own. It can therefore grow past the 10 bytes, and the attached
    // memory stays as it was.
    auto copy = stream;
    copy.Seek(10);
    Write(copy, "more");
    copy.Seek(8);
    EXPECT_EQ(Read(copy, 99), "abmore");
    EXPECT_STREQ(memory, "01234567ab#");

    stream.Detach();
    EXPECT_EQ(stream.GetSize(), 0u);
    Write(stream, "own");
    EXPECT_STREQ(memory, "01234567ab#");
    // A failed attach still gives up the earlier content, as the size of 0 shows.
    EXPECT_THROW(stream.Attach(nullptr, size), qxMemoryException);
    EXPECT_EQ(stream.GetSize(), 0u);
}

TEST(qxMemoryIOStream, RefusesWhatItCannotDo) {
    EXPECT_EQ(Thrown([] { qxMemoryIOStream stream(0); }).message,
              qxstring("mIncreaseStep should be greater than zero"));
#ifndef __SANITIZE_ADDRESS__ // which ends the program for such a request
    EXPECT_THROW(qxMemoryIOStream(std::size_t(1) << 62), qxMemoryException);
#endif

    char nothing;
    std::size_t none = 0;
    qxMemoryIOStream attached;
    attached.Attach(&nothing, none);
    auto copy = attached; // inherits a growth step of 0
    // Growing by steps of 0 would never make room, so the write has to manage without the step.
    Write(copy, "x");
    EXPECT_EQ(copy.GetSize(), 1u);
}

TEST(qxStdInputStream, ReadsAFileToItsEnd) {
    const TempFolder folder;
    folder.Write("eleven.bin", "12345678abc");
    qxStdInputStream stream(folder / "eleven.bin");
    EXPECT_EQ(Read(stream, 8), "12345678");
    EXPECT_EQ(Read(stream, 8), "abc");
    // A short read is no error, but a read that finds nothing at all is.
    EXPECT_EQ(Thrown([&] { Read(stream, 8); }).code, 10012u);
    // The failure doesn't stick: the size can still be asked for, and reading goes on after a
    // seek.
    EXPECT_EQ(stream.GetSize(), 11u);
    stream.Seek(10);
    EXPECT_EQ(Read(stream, 1), "c");

    const auto missing = Thrown([&] { qxStdInputStream(folder / "missing"); });
    EXPECT_EQ(missing.code, 3601u);
    EXPECT_EQ(missing.message, qxstring("The requested file couldn't be loaded!"));
    // The path of the folder itself fails like that of a missing file.
    EXPECT_EQ(Thrown([&] { qxStdInputStream(folder / ""); }).code, 3601u);
}

TEST(qxStdOutputStream, FilesReceiveEveryByteUnchanged) {
    const TempFolder folder;
    {
        qxStdOutputStream wide(folder / "wide.bin");
        Write(wide, AllBytes());
        EXPECT_EQ(wide.GetSize(), 256u);
        Write(wide, "end");
        // Without flushing, the bytes might still be in a buffer while the file is read below. The
        // narrow stream is instead read after its scope has closed it.
        wide.Flush();
        EXPECT_EQ(folder.Read("wide.bin"), AllBytes() + "end");
        qxStdBinaryStream narrow(qxFileName(folder / "narrow.bin"));
        Write(narrow, AllBytes());
    }
    EXPECT_EQ(folder.Read("narrow.bin"), AllBytes());

    // Opening a file in a missing folder passes silently; the first write reports it.
    qxStdOutputStream nowhere(folder / "missing/file");
    EXPECT_EQ(Thrown([&] { Write(nowhere, "x"); }).code, 2149u);
    qxStdBinaryStream nowhereEither(folder / "missing/file");
    EXPECT_EQ(Thrown([&] { Write(nowhereEither, "x"); }).message,
              qxstring("Unexpected end of output stream!"));
}

TEST(qxStdOutputStream, LeavesTheCallersStreamAlone) {
    std::wostringstream target;
    {
        qxStdOutputStream stream(target);
        // A wide target receives one character for each byte, so FF becomes U+00FF.
        Write(stream, "a\xFF");
    }
    // The target must remain usable after the stream around it is gone.
    target << L"b";
    EXPECT_EQ(target.str(), L"a\u00FFb");
}

} // namespace
