/*
 * Checks the conversions between UTF-8, UTF-16 and UTF-32, both the helpers that fill a string and
 * return a bool and the routines that work on pointers. Converted runs the latter with a chosen
 * amount of room and returns the text, the result code and the units consumed. In the expected
 * tuples 0 means done, 1 that the source ends inside a character, 2 that the target is full and 3
 * that the source is illegal.
 */
#include "misc/src/UtfConversions.h"

#include "tests/Thrown.h"

#include <gtest/gtest.h>

using namespace misc;
using namespace std::string_literals;

namespace {

// Runs a routine with so much room; the result has the target, the code and how much of the source was used.
template<class To, class From, class Routine>
auto Converted(Routine routine, const std::basic_string<From>& source, UtfMode mode, std::size_t room = 99) {
    std::basic_string<To> target(room, 0);
    const From* from = source.data();
    To* to = target.data();
    // The routine moves both pointers past what it handled; the text length and the used part of
    // the source are measured from them.
    const auto result = routine(&from, from + source.size(), &to, to + room, mode);
    target.resize(std::size_t(to - target.data()));
    return std::tuple(target, int(result), from - source.data());
}
using std::tuple;
constexpr auto Strict = UtfMode::Strict, Lenient = UtfMode::Lenient;

TEST(UtfConversions, EveryCodePointReturnsThroughEveryForm) {
    // Takes each value below 0x3000 and then every 251st, which keeps the run short but still
    // reaches the four-byte forms.
    for (char32_t c = 0; c <= 0x10FFFF; c += c < 0x3000 ? 1 : 251) {
        // Surrogates are no characters; their treatment depends on the mode and is tested below.
        if (c >= 0xD800 && c < 0xE000) continue;
        // The neighbours show that a character takes exactly its own units. Their two bytes are
        // subtracted from the length below.
        const std::u32string text{U'a', c, U'b'};
        std::string narrow;
        std::u16string wide, wideAgain;
        std::u32string again;
        ASSERT_TRUE(Utf32StringToUtf8(text, narrow) && Utf8ToWide(narrow, wide) && WideToUtf32(wide, again));
        ASSERT_EQ(again, text);
        ASSERT_TRUE(Utf32ToWide(text, wideAgain) && WideToUtf8(wideAgain, narrow) &&
                    Utf8StringToUtf32(narrow, again));
        ASSERT_EQ(wideAgain, wide);
        ASSERT_EQ(again, text);
        ASSERT_EQ(narrow.size() - 2, c < 0x80 ? 1u : c < 0x800 ? 2u : c < 0x10000 ? 3u : 4u);
    }
}

TEST(UtfConversions, KnownEncodings) {
    std::string narrow;
    std::u16string wide;
    char32_t codePoint;
    EXPECT_TRUE(CodePointToUtf8(0x1F600, narrow));
    EXPECT_EQ(narrow, "\xF0\x9F\x98\x80");
    EXPECT_TRUE(WidePairToUtf8(0xD83D, 0xDE00, narrow));
    EXPECT_EQ(narrow, "\xF0\x9F\x98\x80");
    EXPECT_TRUE(CodePointToWide(0x1F600, wide));
    EXPECT_EQ(wide, u"\xD83D\xDE00");
    EXPECT_TRUE(WideToUtf8(u"\u4E2D\u6587", narrow));
    EXPECT_EQ(narrow, "\xE4\xB8\xAD\xE6\x96\x87");
    // A low surrogate alone is encoded in three bytes, but a high one, the first half of a pair,
    // is refused.
    EXPECT_TRUE(WideUnitToUtf8(0xDC00, narrow));
    EXPECT_EQ(narrow, "\xED\xB0\x80");
    EXPECT_FALSE(WideUnitToUtf8(0xD800, narrow));
    EXPECT_TRUE(WideUnitToUtf32(u"\xD83D\xDE00", codePoint));
    EXPECT_EQ(codePoint, 0x1F600u);
    EXPECT_FALSE(WideUnitToUtf32(u"ab", codePoint));
    // More than one character makes the call fail, yet the first one is still stored. For empty
    // text the stored value is 0xFFFFFFFF.
    EXPECT_FALSE(Utf8ToCodePoint("ab", 2, codePoint));
    EXPECT_EQ(codePoint, U'a');
    EXPECT_FALSE(Utf8ToCodePoint("", 0, codePoint));
    EXPECT_EQ(codePoint, 0xFFFFFFFF);
}

TEST(UtfConversions, IllegalUtf8IsRefused) {
    // Among these are overlong forms (C0 80), a surrogate (ED A0 80), a value above 10FFFF (F4 90
    // 80 80) and a stray continuation byte (80). Each must stop the routine right after the a,
    // with the source pointer at the start of the bad sequence.
    for (const char* bytes :
         {"\xC0\x80", "\xED\xA0\x80", "\xF5\x80\x80\x80", "\xED\x41\x80", "\xF4\x41\x80\x80",
          "\xF4\x90\x80\x80", "\xE0\x9F\xBF", "\xF0\x8F\xBF\xBF", "\x80", "\xFF\x80\x80\x80\x80\x80"})
        EXPECT_EQ((Converted<char16_t>(Utf8ToUtf16, "a"s + bytes, Lenient)), tuple(u"a"s, 3, 1)) << bytes;
    // A sequence that is merely cut off gives 1 instead of 3, so a caller can tell it from an
    // illegal one.
    EXPECT_EQ((Converted<char32_t>(Utf8ToUtf32, "a\xE4\xB8"s, Lenient)), tuple(U"a"s, 1, 1));
}

TEST(UtfConversions, SurrogatesAndRangeDependOnTheMode) {
    EXPECT_EQ((Converted<char32_t>(Utf16ToUtf32, u"a\xD83D"s, Lenient)), tuple(U"a"s, 1, 1));
    // Strict refuses a high surrogate without its partner; Lenient passes it on as a single value.
    EXPECT_EQ((Converted<char32_t>(Utf16ToUtf32, u"\xD83Dz"s, Strict)), tuple(U""s, 3, 0));
    EXPECT_EQ((Converted<char32_t>(Utf16ToUtf32, u"\xD83Dz"s, Lenient)),
              tuple(std::u32string{0xD83D, U'z'}, 0, 2));
    // One value just above the valid range and one lone surrogate, each after a valid character.
    const std::u32string odd{U'a', 0x110000, U'b', 0xD800};
    EXPECT_EQ((Converted<char16_t>(Utf32ToUtf16, odd, Lenient)), tuple(u"a\uFFFDb\uFFFD"s, 0, 4));
    // Strict leaves out 0x110000 and goes on to the b, but stops before the surrogate, so three
    // units are used.
    EXPECT_EQ((Converted<char16_t>(Utf32ToUtf16, odd, Strict)), tuple(u"ab"s, 3, 3));
    // Towards UTF-8 the value out of range becomes U+FFFD and the code is still 3, although the
    // rest is converted too.
    EXPECT_EQ((Converted<char>(Utf32ToUtf8, odd, Lenient)), tuple("a\xEF\xBF\xBD"
                                                                  "b\xED\xA0\x80"s,
                                                                  3, 4));
    EXPECT_EQ((Converted<char>(Utf32ToUtf8, odd.substr(0, 2), Strict)), tuple("a\xEF\xBF\xBD"s, 3, 2));
}

TEST(UtfConversions, CharactersThatDontFitAreNotBegun) {
    EXPECT_EQ((Converted<char>(Utf32ToUtf8, U"\U0001F600"s, Lenient, 3)), tuple(""s, 2, 0));
    // One unit of room is left after the a, but the character needs two, so nothing of it is
    // written.
    EXPECT_EQ((Converted<char16_t>(Utf8ToUtf16, "a\xF0\x9F\x98\x80"s, Lenient, 2)), tuple(u"a"s, 2, 1));
    EXPECT_EQ((Converted<char>(Utf16ToUtf8, u""s, Strict, 0)), tuple(""s, 0, 0));
}

TEST(UtfConversions, TextEndsAtItsFirstZero) {
    EXPECT_EQ(from_utf8("\xC3\xA4\0b"s, true), qxstring(u"\u00E4"));
    EXPECT_EQ(to_utf8(qxstring(u"\u00E4\0b"s)), "\xC3\xA4");
    // Without the throwing flag, the text before the illegal byte is returned.
    EXPECT_EQ(from_utf8("ab\xFF", false), qxstring("ab"));
    EXPECT_EQ(
        Thrown([] { from_utf8("\xFF", true); }).message,
        qxstring("misc::from_utf8: UTF8 -> qxstring conversioned failed (most likely cause: invalid UTF8 "
                 "sequence)"));
}

} // namespace
