#include "misc/src/qxstring.h"

#include <cstring>
#include <ostream>

namespace misc {
namespace {

constexpr bool IsHighSurrogate(char32_t c) {
    return c >= 0xD800 && c < 0xDC00;
}
constexpr bool IsLowSurrogate(char32_t c) {
    return c >= 0xDC00 && c < 0xE000;
}

// Decodes one character and moves on; false for anything that UTF-8 doesn't allow.
bool DecodeUtf8(const unsigned char*& p, const unsigned char* end, char32_t& c) {
    const unsigned char lead = *p++;
    if (lead < 0x80) {
        c = lead;
        return true;
    }
    const int more = lead >= 0xF0 ? 3 : lead >= 0xE0 ? 2 : 1;
    constexpr char32_t smallest[] = {0, 0x80, 0x800, 0x10000};
    if (lead < 0xC2 || lead > 0xF4 || end - p < more) return false;
    c = lead & (0x3F >> more);
    for (int i = 0; i < more; ++i, ++p) {
        if ((*p & 0xC0) != 0x80) return false;
        c = c << 6 | (*p & 0x3F);
    }
    return c >= smallest[more] && c <= 0x10FFFF && !(c >= 0xD800 && c < 0xE000);
}

void AppendUtf8(std::string& out, char32_t c) {
    if (c < 0x80) {
        out += char(c);
        return;
    }
    const int more = c < 0x800 ? 1 : c < 0x10000 ? 2 : 3;
    constexpr unsigned char lead[] = {0, 0xC0, 0xE0, 0xF0};
    out += char(lead[more] | c >> (6 * more));
    for (int i = more - 1; i >= 0; --i) out += char(0x80 | (c >> (6 * i) & 0x3F));
}

} // namespace

std::u16string AnsiToWide(const char* text, std::int32_t length) {
    if (!text) return {};
    const auto* p = reinterpret_cast<const unsigned char*>(text);
    const auto* end = p + (length < 0 ? std::strlen(text) : std::size_t(length));
    std::u16string wide;
    wide.reserve(std::size_t(end - p));
    while (p < end) {
        char32_t c;
        if (!DecodeUtf8(p, end, c)) return {};
        if (c >= 0x10000) {
            wide += char16_t(0xD800 + ((c - 0x10000) >> 10));
            wide += char16_t(0xDC00 + ((c - 0x10000) & 0x3FF));
        } else {
            wide += char16_t(c);
        }
    }
    return wide;
}

std::string WideToAnsi(const std::u16string& text) {
    std::string narrow;
    narrow.reserve(text.size());
    for (std::size_t i = 0; i < text.size(); ++i) {
        char32_t c = text[i];
        if (IsHighSurrogate(c) && i + 1 < text.size() && IsLowSurrogate(text[i + 1]))
            c = 0x10000 + ((c - 0xD800) << 10) + (text[++i] - 0xDC00);
        else if (IsHighSurrogate(c) || IsLowSurrogate(c))
            c = U'?';
        AppendUtf8(narrow, c);
    }
    return narrow;
}

std::string ToAnsi(const qxstring& text) {
    return WideToAnsi(text.Text());
}
std::string ToAnsi(const char16_t* text, std::int32_t length) {
    return WideToAnsi(std::u16string(text, std::size_t(length)));
}
std::string ToAnsi(char16_t unit) {
    return WideToAnsi(std::u16string(1, unit));
}

qxstring::qxstring(const char* text) : mText(AnsiToWide(text, -1)) {}
qxstring::qxstring(const char* text, std::int32_t length) : mText(AnsiToWide(text, length)) {}
qxstring::qxstring(const std::string& text) : mText(AnsiToWide(text.c_str(), -1)) {}

std::ostream& operator<<(std::ostream& out, const qxstring& text) {
    return out << ToAnsi(text);
}

std::uint64_t HashWideString(const std::u16string& text) {
    constexpr std::uint64_t factor = 0xc6a4a7935bd1e995;
    std::uint64_t hash = 0;
    for (char16_t unit : text) {
        std::uint64_t k = unit * factor;
        k ^= k >> 47;
        k *= factor;
        hash = (hash ^ k) * factor + 0xe6546b64;
    }
    return hash;
}

void TrimRight(qxstring& text, const qxstring& characters) {
    text = text.Text().substr(0, text.Text().find_last_not_of(characters.Text()) + 1);
}

} // namespace misc
