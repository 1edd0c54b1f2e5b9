/*
 * Checks how wide text becomes file bytes and back, through the two stream classes and through
 * w_basic_filebuf used directly. In text mode line ends are translated and a mark at the start
 * announces the encoding, while binary mode maps one byte to one character. In the fixture, TextOf
 * stores raw bytes in "in" and reads them through qxIFStream; Write sends text through qxOFStream
 * to "out", and Written returns the raw bytes for comparison.
 */
#include "misc/src/qxIFStream.h"
#include "misc/src/qxOFStream.h"
#include "tests/Thrown.h"
#include "tests/misc/TempFolder.h"

#include <gtest/gtest.h>

using namespace misc;
using namespace std::string_literals;
using Ios = std::ios_base;

namespace {

class TextStreams : public testing::Test {
protected:
    std::wstring TextOf(const std::string& bytes, Ios::openmode mode = Ios::in) {
        mFolder.Write("in", bytes);
        qxIFStream stream(mFolder / "in", mode);
        return {std::istreambuf_iterator<wchar_t>(stream), {}};
    }
    // False when the stream failed.
    bool Write(const std::wstring& text, Ios::openmode mode, TextEncoding encoding) {
        // The state is taken while the stream is open; its destructor then closes the file, so
        // Written can be called as soon as this returns.
        qxOFStream stream(mFolder / "out", mode, encoding);
        stream << text;
        return stream.good();
    }
    std::string Written() const { return mFolder.Read("out"); }

    TempFolder mFolder;
};

TEST_F(TextStreams, WriteTheirEncoding) {
    EXPECT_TRUE(Write(L"a\n", Ios::out | Ios::trunc, TextEncoding::Utf16));
    // The mark FF FE comes first, then two bytes for each character, the low one first. The
    // literal is split because \xFE would take the a as a further hex digit, and the s suffix
    // keeps the zero bytes.
    EXPECT_EQ(Written(), "\xFF\xFE"
                         "a\0\r\0\n\0"s);
    // Appending to a file that has content adds no second mark.
    EXPECT_TRUE(Write(L"b", Ios::out | Ios::app, TextEncoding::Utf16));
    EXPECT_EQ(Written(), "\xFF\xFE"
                         "a\0\r\0\n\0b\0"s);
    EXPECT_TRUE(Write(L"a\n\u00E4", Ios::out, TextEncoding::Ascii));
    EXPECT_EQ(Written(), "a\r\n\xE4");
    // Binary mode overrides the requested UTF-16: no mark, no added \r and one byte for each
    // character.
    EXPECT_TRUE(Write(L"a\n\u00E4", Ios::out | Ios::binary, TextEncoding::Utf16));
    EXPECT_EQ(Written(), "a\n\xE4");

    std::filesystem::remove(mFolder.Path() / "out");
    // The file is new here, so even an empty text appended to it leaves the mark.
    EXPECT_TRUE(Write(L"", Ios::out | Ios::app, TextEncoding::Utf16));
    EXPECT_EQ(Written(), "\xFF\xFE");
}

TEST_F(TextStreams, ReadWhatTheFirstBytesAnnounce) {
    EXPECT_EQ(TextOf("\xFF\xFE"
                     "a\0\r\0\n\0\xAC\x20"s),
              L"a\n\u20AC");
    EXPECT_EQ(TextOf("ab\r\n"), L"ab\n");
    // A \r without \n after it stays, also as the last byte.
    EXPECT_EQ(TextOf("a\rb\r"), L"a\rb\r");
    // The byte 1A ends the text, and what follows it is not read.
    EXPECT_EQ(TextOf("ab\x1A"
                     "cd"),
              L"ab");
    // Half a mark is no mark: its bytes are read as ordinary characters.
    EXPECT_EQ(TextOf("\xFF"
                     "A"),
              L"\u00FFA");
    EXPECT_EQ(TextOf("\xEF\xBB"
                     "A"),
              L"\u00EF\u00BBA");
    EXPECT_EQ(TextOf(""), L"");
    EXPECT_EQ(TextOf("\xFF\xFE"
                     "a\0b"s),
              L"a"); // cut inside a character
    EXPECT_EQ(TextOf("\xFF\xFE\r\n\x1A", Ios::in | Ios::binary), L"\u00FF\u00FE\r\n\x1A");
    // The complete UTF-8 mark is recognised and refused with an exception, while its first two
    // bytes alone are text.
    const auto utf8 = Thrown([&] {
        TextOf("\xEF\xBB\xBF"
               "A");
    });
    EXPECT_EQ(utf8.code, 8007u);
    EXPECT_EQ(utf8.message, qxstring("UTF-8 encoding is not supported"));
}

TEST_F(TextStreams, RefuseCharactersThatHaveNoBytes) {
    // 0x100 is one more than a byte can hold.
    EXPECT_FALSE(Write(L"\u0100", Ios::out, TextEncoding::Ascii));
    EXPECT_FALSE(Write(L"\u0100", Ios::out | Ios::binary, TextEncoding::Ascii));
    // In text mode 1A would end the text on reading, so it can't be written.
    EXPECT_FALSE(Write(L"\x1A", Ios::out, TextEncoding::Utf16));
    EXPECT_FALSE(Write(L"\U0001F600", Ios::out, TextEncoding::Utf16)); // one character carries one unit
    qxOFStream stream(mFolder / "out", Ios::out, TextEncoding::Utf16);
    // A qxstring already holds the pair D83D DE00, so each half is written as a unit of its own.
    stream << qxstring(u"\U0001F600");
    stream.close();
    EXPECT_EQ(Written(), "\xFF\xFE\x3D\xD8\x00\xDE"s);
}

TEST_F(TextStreams, ReportWhatCannotBeOpened) {
    EXPECT_EQ(Thrown([&] { qxIFStream(mFolder / "missing", Ios::in); }).message,
              "File: " + mFolder / "missing" + " couldn't be opened.File not found.\r\n");
    // In binary mode a missing file sets the fail state, where text mode throws.
    EXPECT_TRUE(qxIFStream(mFolder / "missing", Ios::in | Ios::binary).fail());
    EXPECT_TRUE(qxOFStream(mFolder / "missing/x", Ios::out, TextEncoding::Ascii).fail());
    EXPECT_TRUE(qxOFStream(mFolder / "x", Ios::app | Ios::trunc, TextEncoding::Ascii).fail());

    qxOFStream writer(mFolder / "x", Ios::out, TextEncoding::Ascii);
    writer << L"kept";
    writer.flush();
    // The refused second open must not truncate the file either, hence the look at its content.
    EXPECT_TRUE(qxOFStream(mFolder / "x", Ios::out, TextEncoding::Ascii).fail()); // in use
    EXPECT_EQ(mFolder.Read("x"), "kept");
    // A stream that is already open can't be opened again without a close.
    writer.open(mFolder / "y", Ios::out, TextEncoding::Ascii);
    EXPECT_TRUE(writer.fail());
}

TEST_F(TextStreams, KeepTheEncodingWhenALocaleIsSet) {
    qxOFStream stream(mFolder / "out", Ios::out | Ios::binary, TextEncoding::Ascii);
    stream.imbue(std::locale::classic());
    stream << L"\u00FF";
    stream.close();
    EXPECT_TRUE(stream.good());
    EXPECT_EQ(Written(), "\xFF");
}

TEST_F(TextStreams, PositionsCountTheBytesOfTheFile) {
    mFolder.Write("in", "a\r\nb");
    w_basic_filebuf buffer;
    ASSERT_TRUE(buffer.open(mFolder / "in", Ios::in));
    buffer.sbumpc();
    // Peeking at the line end leaves the position at 1, before the \r; taking it moves past both
    // bytes to 3.
    EXPECT_EQ(buffer.sgetc(), wint_t(L'\n'));
    EXPECT_EQ(buffer.pubseekoff(0, Ios::cur), std::streampos(1));
    EXPECT_EQ(buffer.sbumpc(), wint_t(L'\n'));
    EXPECT_EQ(buffer.pubseekoff(0, Ios::cur), std::streampos(3));
    EXPECT_EQ(buffer.sbumpc(), wint_t(L'b'));
}

TEST_F(TextStreams, BufferReadsAndWritesOneFile) {
    mFolder.Write("both", "abcdef");
    w_basic_filebuf buffer;
    ASSERT_TRUE(buffer.open(mFolder / "both", Ios::in | Ios::out | Ios::binary));
    EXPECT_EQ(buffer.sbumpc(), wint_t(L'a'));
    // Peeking doesn't consume the b, so the write that follows lands on offset 1 and replaces it.
    // The next read goes on with c, which leaves the position at 3.
    EXPECT_EQ(buffer.sgetc(), wint_t(L'b')); // still to be read
    EXPECT_EQ(buffer.sputc(L'X'), wint_t(L'X'));
    EXPECT_EQ(buffer.sbumpc(), wint_t(L'c'));
    EXPECT_EQ(buffer.pubseekoff(0, Ios::cur), std::streampos(3));
    EXPECT_EQ(buffer.pubseekoff(-1, Ios::end), std::streampos(5));
    EXPECT_EQ(buffer.sbumpc(), wint_t(L'f'));
    EXPECT_EQ(buffer.sbumpc(), std::char_traits<wchar_t>::eof());
    ASSERT_TRUE(buffer.close());
    EXPECT_EQ(mFolder.Read("both"), "aXcdef");
}

} // namespace
