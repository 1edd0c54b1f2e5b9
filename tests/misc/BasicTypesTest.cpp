/*
 * Checks how basic values are turned into bytes by a writer and back by a reader. The helpers run
 * both over a memory stream, so an expectation can be given as a string of bytes and tested in
 * both directions. Flags choose compact numbers, the width of characters and the width of sizes.
 * The later tests cut the bytes short, and there the kind of stream underneath decides which error
 * arises.
 */
#include "misc/src/qxBIBasicTypes.h"
#include "misc/src/qxBOBasicTypes.h"
#include "misc/src/qxMemoryIOStream.h"
#include "misc/src/qxStdInputStream.h"
#include "tests/Thrown.h"

#include <gtest/gtest.h>
#include <limits>
#include <sstream>

using namespace misc;
using namespace std::string_literals;

namespace {

// The size is passed along explicitly because the bytes may contain zeros, at which a plain C
// string would end.
template<class Call> std::string Written(bool compact, Call call) {
    qxMemoryIOStream stream;
    qxBOBasicTypes writer(&stream, compact);
    call(writer);
    return {static_cast<const char*>(stream.GetStreamBuffer()), std::size_t(stream.GetSize())};
}

// The defaults match what Written() produces without the compact form.
struct Format {
    bool compact = false, twoByteChars = true, longSizes = true;
};

// Reads one value and expects that it takes all of the bytes.
template<class T> T ReadFrom(std::string bytes, Format format = {}) {
    std::size_t size = bytes.size();
    qxMemoryIOStream stream;
    // The stream works directly on the memory of this parameter, which is why it is taken by value
    // and is not const.
    stream.Attach(bytes.data(), size);
    qxBIBasicTypes reader(&stream, format.compact, format.twoByteChars, format.longSizes);
    T value{};
    reader.Read(value);
    EXPECT_EQ(stream.GetPosition(), bytes.size());
    return value;
}

template<class T> void ExpectBytes(T value, const std::string& bytes, bool compact = false) {
    EXPECT_EQ(Written(compact, [&](auto& writer) { writer.Write(value); }), bytes);
    EXPECT_EQ(ReadFrom<T>(bytes, {.compact = compact}), value);
}

TEST(BasicTypes, EncodingsAreLittleEndianWithoutPadding) {
    // The suffix s keeps zeros inside the literals; without it the string would stop at the first
    // one.
    ExpectBytes(true, "\1"s);
    ExpectBytes('\x80', "\x80"s);
    ExpectBytes(static_cast<unsigned char>(200), "\xC8"s);
    ExpectBytes(std::int16_t(-2), "\xFE\xFF"s);
    ExpectBytes(std::uint16_t(0x1234), "\x34\x12"s);
    ExpectBytes(u'\u20AC', "\xAC\x20"s);
    ExpectBytes(std::int32_t(-2), "\xFE\xFF\xFF\xFF"s);
    ExpectBytes(0x12345678u, "\x78\x56\x34\x12"s);
    ExpectBytes(std::int64_t(-2), "\xFE\xFF\xFF\xFF\xFF\xFF\xFF\xFF"s);
    ExpectBytes(std::uint64_t(1) << 56, "\0\0\0\0\0\0\0\1"s);
    ExpectBytes(0.1f, "\xCD\xCC\xCC\x3D"s);
    ExpectBytes(-2.0, "\0\0\0\0\0\0\0\xC0"s);
    // A long double is stored as an ordinary double of eight bytes.
    ExpectBytes(-2.0L, "\0\0\0\0\0\0\0\xC0"s);
    // Text starts with its number of characters in eight bytes, followed by two bytes for each
    // character.
    ExpectBytes(qxstring("ab"), "\2\0\0\0\0\0\0\0a\0b\0"s);
    ExpectBytes(u"ab"s, "\2\0\0\0\0\0\0\0a\0b\0"s);
    ExpectBytes(qxstring(), std::string(8, 0));
    // A byte other than 0 and 1 still reads as true.
    EXPECT_TRUE(ReadFrom<bool>("\2"));
}

TEST(BasicTypes, CompactFormsAreNarrow) {
    ExpectBytes(std::int32_t(-2), "\xFE\xFF"s, true);
    ExpectBytes(65534u, "\xFE\xFF"s, true);
    // The four bytes are those of 0.1f, which widens to 0.10000000149. Reading must nevertheless
    // return exactly 0.1, so widening alone isn't enough.
    ExpectBytes(0.1, "\xCD\xCC\xCC\x3D"s, true);
    // 70000 is 0x11170. The two low bytes remain, and 0x1170 reads back as 4464.
    EXPECT_EQ(Written(true, [](auto& writer) { writer.Write(70000); }), "\x70\x11");
    EXPECT_EQ(ReadFrom<std::int32_t>("\x70\x11", {.compact = true}), 4464);
}

TEST(BasicTypes, ReadsNarrowerTextAndSizes) {
    // A one-byte character stands for the code point of the same number, so E4 becomes U+00E4.
    EXPECT_EQ(ReadFrom<qxstring>("\2\0\0\0a\xE4"s, {.twoByteChars = false, .longSizes = false}),
              qxstring(u"a\u00E4"));
    // Compact data without long sizes has a size of two bytes; without the compact form it has
    // four.
    EXPECT_EQ(ReadFrom<qxstring>("\1\0a\0"s, {.compact = true, .longSizes = false}), qxstring("a"));
    // A std::u16string has two-byte characters even when the format says otherwise.
    EXPECT_EQ(ReadFrom<std::u16string>("\1\0\0\0a\0"s, {.twoByteChars = false, .longSizes = false}), u"a");
}

TEST(BasicTypes, RoundsToDecimals) {
    // The literals are floats stored in doubles, so they carry the float's error, which the
    // rounding has to remove.
    const struct {
        double value, rounded;
    } cases[] = {{1.2345678806f, 1.234568}, {-1.50000005e-6f, -0.000002}, {1e-7f, 0}, {0.1f, 0.1}};
    for (const auto& c : cases) EXPECT_EQ(RoundToDecimals(c.value, 6), c.rounded) << c.value;
    EXPECT_EQ(RoundToDecimals(2.345, 2), 2.35);
}

TEST(BasicTypes, AStreamThatEndsInsideAValueFails) {
    // Three bytes are one too few for the integer.
    EXPECT_EQ(Thrown([] { ReadFrom<std::int32_t>("123"); }).message,
              qxstring("Unexpected end of binary log stream!"));
    std::istringstream nothing;
    qxStdInputStream input(nothing);
    qxBIBasicTypes reader(&input, false, true, true);
    std::int32_t value;
    EXPECT_EQ(Thrown([&] { reader.Read(value); }).code, 10012u);
}

TEST(BasicTypes, BrokenTextKeepsWhatCame) {
    // Text announces more characters than follow. With a count of 5 it keeps that length although
    // two characters came; with the largest count it ends up with just those two. The file stream
    // raises its own 10012, except where the data breaks off in the middle of a character.
    const struct {
        std::uint64_t announced;
        std::string rest;
        std::uint32_t codeInMemory, codeInFile;
        std::size_t lengthAfterwards;
    } cases[] = {{5, "a\0b\0"s, 2018, 10012, 5},
                 {5, "a\0b\0c"s, 2018, 2018, 5},
                 // A damaged count takes no memory.
                 {std::numeric_limits<std::uint64_t>::max(), "a\0b\0"s, 2018, 10012, 2}};
    for (const auto& c : cases) {
        auto bytes = Written(false, [&](auto& writer) { writer.WriteSize(c.announced); }) + c.rest;
        std::size_t size = bytes.size();
        qxMemoryIOStream memory;
        memory.Attach(bytes.data(), size);
        std::istringstream file(bytes);
        qxStdInputStream input(file);
        for (qxBinInputStream* stream :
             {static_cast<qxBinInputStream*>(&memory), static_cast<qxBinInputStream*>(&input)}) {
            qxBIBasicTypes reader(stream, false, true, true);
            qxstring text;
            EXPECT_EQ(Thrown([&] { reader.Read(text); }).code,
                      stream == &input ? c.codeInFile : c.codeInMemory);
            EXPECT_EQ(text.Text().size(), c.lengthAfterwards);
            // What did arrive before the failure must be at the front of the text.
            EXPECT_EQ(text.Text().substr(0, 2), u"ab");
        }
    }
}

TEST(BasicTypes, LongTextComesWhole) {
    // The different last character reveals a tail that is lost or replaced by an earlier part.
    std::u16string text(200'001, u'x');
    text.back() = u'y';
    const auto bytes = Written(false, [&](auto& writer) { writer.Write(text); });
    EXPECT_EQ(ReadFrom<std::u16string>(bytes), text);
}

} // namespace
