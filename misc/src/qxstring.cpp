#include "misc/src/qxstring.h"

#include "misc/src/UtfConversions.h"

#include <cstring>
#include <ostream>

namespace misc {

std::u16string AnsiToWide(const char* text, std::int32_t length) {
    if (!text) return {};
    const auto size = length < 0 ? std::strlen(text) : std::size_t(length);
    std::u16string wide(size, 0);
    char16_t* end = wide.data();
    if (Utf8ToUtf16(&text, text + size, &end, end + size, UtfMode::Strict) != UtfResult::Ok) return {};
    wide.resize(std::size_t(end - wide.data()));
    return wide;
}

std::string WideToAnsi(const std::u16string& text) {
    std::string narrow(3 * text.size(), 0);
    const char16_t* source = text.data();
    char* end = narrow.data();
    while (Utf16ToUtf8(&source, text.data() + text.size(), &end, narrow.data() + narrow.size(),
                       UtfMode::Strict) != UtfResult::Ok) {
        ++source; // a lone surrogate
        *end++ = '?';
    }
    narrow.resize(std::size_t(end - narrow.data()));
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
