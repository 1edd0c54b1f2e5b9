/*
 * Checks how numbers become text and how text becomes numbers again, by the plain overloads and by
 * those that take a locale name. Parse hands a text to FromString and returns the value, while
 * ErrorOf turns a thrown qxmiscException into its code, so refusals can be compared like values.
 * ExpectRange joins both directions for one integer type: its limits must survive formatting and
 * parsing, and texts outside them must be refused.
 */
#include "misc/src/NumberText.h"

#include "misc/src/qxmiscException.h"

#include <gtest/gtest.h>
#include <limits>
#include <stdexcept>

using namespace misc;

namespace {

template<class T> T Parse(const char* text) {
    T value{};
    FromString(text, value);
    return value;
}

// The code of the error that the call throws; 0 when there is none.
template<class Call> std::uint32_t ErrorOf(Call call) {
    // Exceptions of types unrelated to qxmiscException pass through and fail the calling test.
    try {
        call();
    } catch (const qxmiscException& e) {
        return e.GetErrorCode();
    }
    return 0;
}

template<class T> void ExpectRange(const char* belowMin, const char* aboveMax) {
    using Limits = std::numeric_limits<T>;
    for (const T limit : {Limits::min(), Limits::max()})
        EXPECT_EQ(Parse<T>(ToAnsi(ToString(limit)).c_str()), limit);
    for (const char* text : {belowMin, aboveMax})
        EXPECT_EQ(ErrorOf([=] { Parse<T>(text); }), qxmiscException::ValueOutOfRange) << text;
}

TEST(NumberText, FormatsNumbers) {
    // Expected texts that surprise: zero in hex has no 0x but keeps the width of ten, as with the
    // # flag of printf. Zero decimals in ToStringTrimmed give the usual six, and trimming spares
    // the zeros of 300. ToStringNoThrow answers a text that is too long with 0.0 or 0, depending
    // on its last argument. Byte sizes stay in GB above that unit, so 2^42 / 2^30 gives 4096.00.
    const std::pair<qxstring, const char*> cases[] = {
        {ToString(-5), "-5"},
        {ToString(static_cast<signed char>(-5)), "-5"},
        {ToString(std::numeric_limits<std::uint64_t>::max()), "18446744073709551615"},
        {ToString(7, 3), "7"},
        {ToString(1.25), "1.250000"},
        {ToString(1.25f, 3), "1.250"},
        {ToString(1e300, 1).Text().substr(0, 4), "1000"},
        {ToHexString(255), "0x000000ff"},
        {ToHexString(0), "0000000000"},
        {ToStringPadded(7, 3), "007"},
        {ToStringPadded(7, 1), "7"},
        {ToStringTrimmed(2.5, 6), "2.5"},
        {ToStringTrimmed(300, 3), "300"},
        {ToStringTrimmed(2.5, 0), "2.500000"},
        {ToStringNoThrow(2.5, 3, true), "2.5"},
        {ToStringNoThrow(2.5, 5000, false), "0.0"},
        {ToStringNoThrow(2.5, 5000, true), "0"},
        {FormatByteSize(1023), "1023.00 Bytes"},
        {FormatByteSize(1024), "1.00 KB"},
        {FormatByteSize(1536 * 1024), "1.50 MB"},
        {FormatByteSize(1ull << 30), "1.00 GB"},
        {FormatByteSize(1ull << 42), "4096.00 GB"},
    };
    for (const auto& [text, expected] : cases) EXPECT_EQ(text, qxstring(expected));
}

TEST(NumberText, RefusesTextsThatFillTheBuffer) {
    // "1." and 1021 decimals make 1023 characters, the longest text accepted; one more decimal is
    // refused.
    EXPECT_EQ(ToString(1.0, 1021).Text().size(), 1023u);
    EXPECT_EQ(ErrorOf([] { ToString(1.0, 1022); }), qxmiscException::ToStringFailed);
}

TEST(NumberText, CountsDistinguishingDigits) {
    // The count grows as the numbers get closer: a difference in the first decimal gives 3, in the
    // second 4. Large whole parts add nothing, and equal numbers get 2 like 1.5 and 2.5. The last
    // pair needs over 300 decimals, so the bound shows that the search ends.
    EXPECT_EQ(GetDistinguishingDigits(1.5, 2.5), 2);
    EXPECT_EQ(GetDistinguishingDigits(1.5, -1.6), 3);
    EXPECT_EQ(GetDistinguishingDigits(1.55, 1.56), 4);
    EXPECT_EQ(GetDistinguishingDigits(12345678901.5, 12345678901.75), 3);
    EXPECT_EQ(GetDistinguishingDigits(1.5, 1.5), 2);
    EXPECT_LT(GetDistinguishingDigits(0, 5e-324), 330);
}

TEST(NumberText, ReadsNumbers) {
    EXPECT_EQ(Parse<std::int16_t>(" 12abc"), 12);
    EXPECT_EQ(Parse<std::int32_t>("+7"), 7);
    // A minus sign wraps around for this type: 2^32 - 1 = 4294967295. For uint16_t the same text
    // is out of range, as tested below.
    EXPECT_EQ(Parse<std::uint32_t>("-1"), 4294967295u);
    EXPECT_EQ(Parse<double>("-2.5e3mm"), -2500);
    EXPECT_EQ(Parse<float>("0.1"), 0.1f);
    // Too small for a double becomes zero without an error, whereas 1e400 is refused.
    EXPECT_EQ(Parse<double>("1e-400"), 0);
    EXPECT_EQ(Parse<double>("5e-324"), 5e-324);
    // A char takes the first character as it is, so the blank is not skipped as it is before
    // numbers.
    EXPECT_EQ(Parse<char>(" x"), ' ');
    std::uint32_t hex = 0;
    FromHexString("1A25", hex);
    EXPECT_EQ(hex, 6693u);
    // The prefix is optional and reading stops at the z, which leaves 0xd = 13.
    FromHexString("0xdz", hex);
    EXPECT_EQ(hex, 13u);
}

TEST(NumberText, RefusesWhatIsNoNumber) {
    for (const char* text : {"", " ", "abc", "-", "--5", "+-5", "\xC3\xA4"}) {
        EXPECT_EQ(ErrorOf([=] { Parse<std::int32_t>(text); }), qxmiscException::FromStringFailed) << text;
        EXPECT_EQ(ErrorOf([=] { Parse<double>(text); }), qxmiscException::FromStringFailed) << text;
    }
    EXPECT_EQ(ErrorOf([] { Parse<char>(""); }), qxmiscException::FromStringFailed);
}

TEST(NumberText, RefusesWhatDoesNotFit) {
    // 4294967297 is 2^32 + 1; cut to 32 bits it would be 1 and look valid, so this text also
    // catches a lost overflow.
    ExpectRange<std::int16_t>("-32769", "4294967297");
    ExpectRange<std::uint16_t>("-1", "65536");
    ExpectRange<std::int32_t>("-2147483649", "4294967297");
    ExpectRange<std::uint32_t>("-4294967296", "4294967296");
    ExpectRange<std::int64_t>("-9223372036854775809", "99999999999999999999");
    ExpectRange<std::uint64_t>("-99999999999999999999", "18446744073709551616");
    for (const char* text : {"1e400", "-1e99999"})
        EXPECT_EQ(ErrorOf([=] { Parse<double>(text); }), qxmiscException::ValueOutOfRange) << text;
    EXPECT_EQ(ErrorOf([] { Parse<float>("1e39"); }), qxmiscException::ValueOutOfRange);
}

TEST(NumberText, FollowsANamedLocale) {
    using std::ios_base;
    EXPECT_EQ(ToString(255L, "C", ios_base::hex, ios_base::basefield), qxstring("ff"));
    EXPECT_EQ(ToString(true, "C", ios_base::boolalpha, ios_base::boolalpha), qxstring("true"));
    // 0.125 is exact in binary and lies halfway between 0.12 and 0.13; the tie goes to the even
    // digit.
    EXPECT_EQ(ToString(0.125, "C", 2, ios_base::fixed, ios_base::floatfield), qxstring("0.12"));
    EXPECT_THROW(ToString(1L, "no such place", {}, {}), std::runtime_error);

    const std::pair<const char*, bool> bools[] = {
        {"1", true}, {"0", false}, {"true", true}, {"false", false}};
    for (const auto& [text, expected] : bools) {
        // Starts with the opposite value, so a call that leaves it untouched fails the test.
        bool value = !expected;
        FromString(text, value, "C");
        EXPECT_EQ(value, expected) << text;
    }
    double number = 0;
    FromString("2.5mm", number, "C");
    EXPECT_EQ(number, 2.5);
    // For a bool, a number other than 0 and 1 is refused like text that is no number.
    for (const char* text : {"", "x", "2"}) {
        bool value = false;
        EXPECT_EQ(ErrorOf([&] { FromString(text, value, "C"); }), qxmiscException::FromStringFailed) << text;
    }
}

} // namespace
