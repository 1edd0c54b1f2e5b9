#pragma once
#include "misc/src/qxstring.h"

namespace misc {

// Between the three forms of Unicode text. Each routine moves both cursors past what it has converted; where
// a character is the trouble, the source stays on it. A character that doesn't fit whole isn't begun.
enum class UtfResult { Ok = 0, SourceExhausted = 1, TargetExhausted = 2, SourceIllegal = 3 };
enum class UtfMode { Strict = 0, Lenient = 1 }; // lenient: lone surrogates pass

UtfResult Utf16ToUtf32(const char16_t** source, const char16_t* sourceEnd, char32_t** target,
                       char32_t* targetEnd, UtfMode);
UtfResult Utf16ToUtf8(const char16_t** source, const char16_t* sourceEnd, char** target, char* targetEnd,
                      UtfMode);
UtfResult Utf32ToUtf16(const char32_t** source, const char32_t* sourceEnd, char16_t** target,
                       char16_t* targetEnd, UtfMode);
UtfResult Utf32ToUtf8(const char32_t** source, const char32_t* sourceEnd, char** target, char* targetEnd,
                      UtfMode);
UtfResult Utf8ToUtf16(const char** source, const char* sourceEnd, char16_t** target, char16_t* targetEnd,
                      UtfMode);
UtfResult Utf8ToUtf32(const char** source, const char* sourceEnd, char32_t** target, char32_t* targetEnd,
                      UtfMode);

// Whether the bytes are one well-formed character. The length has to be the one that the first byte
// announces.
bool IsLegalUtf8(const char* bytes, int length);

qxstring from_utf8(const std::string&, bool throwOnFailure);
std::string to_utf8(const qxstring&); // up to the first 0

// These are true when everything was converted. Otherwise the target has what came before the trouble.
bool Utf8ToString(const std::string&, qxstring&); // up to the first 0
bool Utf8ToWide(const std::string&, std::u16string&);
bool Utf8StringToUtf32(const std::string&, std::u32string&);
bool Utf8StringToUtf32(const char* buffer, std::size_t size, std::u32string&); // empty on failure
bool Utf32ToWide(const std::u32string&, std::u16string&);
bool WideToUtf32(const std::u16string&, std::u32string&);
bool WideToUtf8(const std::u16string&, std::string&);
bool WideCStringToUtf8(const char16_t*, std::string&);
bool Utf32StringToUtf8(const std::u32string&, std::string&);

// True for exactly one character.
bool Utf8ToCodePoint(const char* buffer, std::size_t size, char32_t&); // 0xFFFFFFFF when there is none
bool CodePointToWide(char32_t, std::u16string&);
bool CodePointToUtf8(char32_t, std::string&);
bool WideUnitToUtf32(char16_t, char32_t&);
bool WideUnitToUtf32(const char16_t* pair, char32_t&); // for two surrogates
bool WideUnitToUtf8(char16_t, std::string&);
bool WidePairToUtf8(char16_t, char16_t, std::string&);

} // namespace misc
