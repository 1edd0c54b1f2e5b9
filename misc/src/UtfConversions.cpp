#include "misc/src/UtfConversions.h"

#include "misc/src/qxException.h"

namespace misc {
namespace {

constexpr char32_t Replacement = 0xFFFD, LargestCodePoint = 0x10FFFF;

constexpr bool IsHighSurrogate(char32_t c) {
    return c >= 0xD800 && c <= 0xDBFF;
}
constexpr bool IsLowSurrogate(char32_t c) {
    return c >= 0xDC00 && c <= 0xDFFF;
}
constexpr bool IsSurrogate(char32_t c) {
    return IsHighSurrogate(c) || IsLowSurrogate(c);
}

// Each writes one character, or nothing when it doesn't fit.
bool Put(char32_t c, char32_t*& target, char32_t* end) {
    if (target == end) return false;
    *target++ = c;
    return true;
}

bool Put(char32_t c, char16_t*& target, char16_t* end) {
    if (end - target < (c < 0x10000 ? 1 : 2)) return false;
    if (c >= 0x10000) {
        *target++ = char16_t(0xD800 + ((c - 0x10000) >> 10));
        c = 0xDC00 + ((c - 0x10000) & 0x3FF);
    }
    *target++ = char16_t(c);
    return true;
}

bool Put(char32_t c, char*& target, char* end) {
    const int more = c < 0x80 ? 0 : c < 0x800 ? 1 : c < 0x10000 ? 2 : 3;
    constexpr unsigned char leadMarks[] = {0, 0xC0, 0xE0, 0xF0};
    if (end - target <= more) return false;
    *target++ = char(leadMarks[more] | c >> (6 * more));
    for (int i = more - 1; i >= 0; --i) *target++ = char(0x80 | (c >> (6 * i) & 0x3F));
    return true;
}

template<class Unit>
UtfResult FromUtf16(const char16_t*& source, const char16_t* end, Unit*& target, Unit* targetEnd,
                    UtfMode mode) {
    while (source < end) {
        const auto* next = source + 1;
        char32_t c = *source;
        if (IsHighSurrogate(c) && next == end) return UtfResult::SourceExhausted;
        if (IsHighSurrogate(c) && IsLowSurrogate(*next))
            c = 0x10000 + ((c - 0xD800) << 10) + (*next++ - 0xDC00);
        else if (IsSurrogate(c) && mode == UtfMode::Strict)
            return UtfResult::SourceIllegal;
        if (!Put(c, target, targetEnd)) return UtfResult::TargetExhausted;
        source = next;
    }
    return UtfResult::Ok;
}

int FollowingBytes(unsigned char lead) {
    return lead < 0xC0 ? 0 : lead < 0xE0 ? 1 : lead < 0xF0 ? 2 : lead < 0xF8 ? 3 : lead < 0xFC ? 4 : 5;
}

template<class Unit>
UtfResult FromUtf8(const char*& source, const char* end, Unit*& target, Unit* targetEnd) {
    while (source < end) {
        const int more = FollowingBytes(static_cast<unsigned char>(*source));
        if (end - source <= more) return UtfResult::SourceExhausted;
        if (!IsLegalUtf8(source, more + 1)) return UtfResult::SourceIllegal;
        char32_t c = static_cast<unsigned char>(*source) & (more == 0 ? 0x7F : 0x3F >> more);
        for (int i = 1; i <= more; ++i) c = c << 6 | (source[i] & 0x3F);
        if (!Put(c, target, targetEnd)) return UtfResult::TargetExhausted;
        source += more + 1;
    }
    return UtfResult::Ok;
}

// Runs a routine into a target that holds at most so many units.
template<class Source, class Target, class Routine>
bool Convert(const Source* source, std::size_t size, Target& target, std::size_t longest, Routine routine) {
    target.assign(longest, 0);
    auto* end = target.data();
    const auto result = routine(&source, source + size, &end, target.data() + longest, UtfMode::Lenient);
    target.resize(std::size_t(end - target.data()));
    return result == UtfResult::Ok;
}

template<class Text> Text UpToFirstZero(const Text& text) {
    return text.substr(0, text.find(typename Text::value_type(0)));
}

} // namespace

UtfResult Utf16ToUtf32(const char16_t** source, const char16_t* sourceEnd, char32_t** target,
                       char32_t* targetEnd, UtfMode mode) {
    return FromUtf16(*source, sourceEnd, *target, targetEnd, mode);
}

UtfResult Utf16ToUtf8(const char16_t** source, const char16_t* sourceEnd, char** target, char* targetEnd,
                      UtfMode mode) {
    return FromUtf16(*source, sourceEnd, *target, targetEnd, mode);
}

UtfResult Utf32ToUtf16(const char32_t** source, const char32_t* sourceEnd, char16_t** target,
                       char16_t* targetEnd, UtfMode mode) {
    auto result = UtfResult::Ok;
    for (; *source < sourceEnd; ++*source) {
        char32_t c = **source;
        if (mode == UtfMode::Strict && IsSurrogate(c)) return UtfResult::SourceIllegal;
        if (mode == UtfMode::Strict && c > LargestCodePoint) {
            result = UtfResult::SourceIllegal;
            continue;
        }
        if (IsSurrogate(c) || c > LargestCodePoint) c = Replacement;
        if (!Put(c, *target, targetEnd)) return UtfResult::TargetExhausted;
    }
    return result;
}

UtfResult Utf32ToUtf8(const char32_t** source, const char32_t* sourceEnd, char** target, char* targetEnd,
                      UtfMode mode) {
    auto result = UtfResult::Ok;
    for (; *source < sourceEnd; ++*source) {
        const char32_t c = **source;
        if (mode == UtfMode::Strict && IsSurrogate(c)) return UtfResult::SourceIllegal;
        if (!Put(c > LargestCodePoint ? Replacement : c, *target, targetEnd))
            return UtfResult::TargetExhausted;
        if (c > LargestCodePoint) result = UtfResult::SourceIllegal;
    }
    return result;
}

// Well-formed UTF-8 holds no surrogates and nothing above the largest code point, so the mode makes no
// difference.
UtfResult Utf8ToUtf16(const char** source, const char* sourceEnd, char16_t** target, char16_t* targetEnd,
                      UtfMode) {
    return FromUtf8(*source, sourceEnd, *target, targetEnd);
}

UtfResult Utf8ToUtf32(const char** source, const char* sourceEnd, char32_t** target, char32_t* targetEnd,
                      UtfMode) {
    return FromUtf8(*source, sourceEnd, *target, targetEnd);
}

bool IsLegalUtf8(const char* text, int length) {
    if (length < 1 || length > 4) return false;
    const auto* bytes = reinterpret_cast<const unsigned char*>(text);
    const auto lead = bytes[0];
    if ((lead >= 0x80 && lead <= 0xC1) || lead > 0xF4) return false;
    for (int i = 1; i < length; ++i)
        if (bytes[i] < 0x80 || bytes[i] > 0xBF) return false;
    if (length == 1) return true;
    // Overlong forms, surrogates, and what lies above the largest code point.
    const auto second = bytes[1];
    return !(lead == 0xE0 && second < 0xA0) && !(lead == 0xED && second > 0x9F) &&
           !(lead == 0xF0 && second < 0x90) && !(lead == 0xF4 && second > 0x8F);
}

qxstring from_utf8(const std::string& text, bool throwOnFailure) {
    qxstring result;
    if (!Utf8ToString(text, result) && throwOnFailure)
        throw qxException(0,
                          "misc::from_utf8: UTF8 -> qxstring conversioned failed (most likely cause: invalid "
                          "UTF8 sequence)");
    return result;
}

std::string to_utf8(const qxstring& text) {
    std::string result;
    WideCStringToUtf8(text.Text().c_str(), result);
    return result;
}

bool Utf8ToString(const std::string& text, qxstring& result) {
    std::u16string wide;
    const bool isWhole = Utf8ToWide(text, wide);
    result = UpToFirstZero(wide);
    return isWhole;
}

bool Utf8ToWide(const std::string& text, std::u16string& result) {
    std::u32string codePoints;
    const bool isWhole = Utf8StringToUtf32(text, codePoints);
    return Utf32ToWide(codePoints, result) && isWhole;
}

bool Utf8StringToUtf32(const std::string& text, std::u32string& result) {
    return Convert(text.data(), text.size(), result, text.size(), Utf8ToUtf32);
}

bool Utf8StringToUtf32(const char* buffer, std::size_t size, std::u32string& result) {
    const bool isWhole = Convert(buffer, size, result, size, Utf8ToUtf32);
    if (!isWhole) result.clear();
    return isWhole;
}

bool Utf32ToWide(const std::u32string& text, std::u16string& result) {
    return Convert(text.data(), text.size(), result, 2 * text.size(), Utf32ToUtf16);
}

bool WideToUtf32(const std::u16string& text, std::u32string& result) {
    return Convert(text.data(), text.size(), result, text.size(), Utf16ToUtf32);
}

bool WideToUtf8(const std::u16string& text, std::string& result) {
    return Convert(text.data(), text.size(), result, 3 * text.size(), Utf16ToUtf8);
}

bool WideCStringToUtf8(const char16_t* text, std::string& result) {
    return WideToUtf8(text, result);
}

bool Utf32StringToUtf8(const std::u32string& text, std::string& result) {
    return Convert(text.data(), text.size(), result, 4 * text.size(), Utf32ToUtf8);
}

bool Utf8ToCodePoint(const char* buffer, std::size_t size, char32_t& codePoint) {
    std::u32string result;
    const bool isWhole = Convert(buffer, size, result, 1, Utf8ToUtf32);
    codePoint = result.empty() ? 0xFFFFFFFF : result[0];
    return isWhole && !result.empty();
}

bool CodePointToWide(char32_t codePoint, std::u16string& result) {
    return Convert(&codePoint, 1, result, 2, Utf32ToUtf16);
}

bool CodePointToUtf8(char32_t codePoint, std::string& result) {
    return Convert(&codePoint, 1, result, 4, Utf32ToUtf8);
}

bool WideUnitToUtf32(char16_t unit, char32_t& codePoint) {
    codePoint = 0;
    const char16_t* source = &unit;
    char32_t* target = &codePoint;
    return Utf16ToUtf32(&source, source + 1, &target, target + 1, UtfMode::Lenient) == UtfResult::Ok;
}

bool WideUnitToUtf32(const char16_t* pair, char32_t& codePoint) {
    codePoint = 0;
    char32_t* target = &codePoint;
    return Utf16ToUtf32(&pair, pair + 2, &target, target + 1, UtfMode::Lenient) == UtfResult::Ok;
}

bool WideUnitToUtf8(char16_t unit, std::string& result) {
    return Convert(&unit, 1, result, 3, Utf16ToUtf8);
}

bool WidePairToUtf8(char16_t first, char16_t second, std::string& result) {
    const char16_t pair[] = {first, second};
    return Convert(pair, 2, result, 6, Utf16ToUtf8);
}

} // namespace misc
