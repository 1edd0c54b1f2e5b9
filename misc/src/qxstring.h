#pragma once
#include <compare>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <iosfwd>
#include <string>
#include <string_view>

namespace misc {

// The library's text: UTF-16 units. Narrow text is UTF-8; invalid narrow text gives an empty string.
class qxstring {
public:
    qxstring() = default;
    qxstring(std::nullptr_t) {}
    qxstring(const char16_t* text) : mText(text ? text : u"") {}
    qxstring(const char16_t* text, std::int32_t length) : mText(text, std::size_t(length)) {}
    qxstring(std::u16string text) : mText(std::move(text)) {}
    qxstring(const char* text);
    qxstring(const char* text, std::int32_t length); // -1: up to the terminating 0
    qxstring(const std::string& text);               // up to its first 0
    explicit qxstring(char16_t unit) : mText(1, unit) {}
    explicit qxstring(char unit) : mText(1, char16_t(static_cast<signed char>(unit))) {}

    const std::u16string& Text() const { return mText; }
    bool IsEmpty() const { return mText.empty(); }

    qxstring& operator+=(const qxstring& other) {
        mText += other.mText;
        return *this;
    }
    bool operator==(const qxstring&) const = default;
    std::strong_ordering operator<=>(const qxstring& other) const { return mText.compare(other.mText) <=> 0; }

private:
    std::u16string mText;
};

inline qxstring operator+(qxstring a, const qxstring& b) {
    return a += b;
}
std::ostream& operator<<(std::ostream&, const qxstring&); // as UTF-8

std::uint64_t HashWideString(const std::u16string&);
inline std::size_t hash_value(const qxstring& s) {
    return HashWideString(s.Text());
}

// The narrow code page is UTF-8. A length of -1 stands for text up to its terminating 0; a lone surrogate
// becomes '?'.
std::u16string AnsiToWide(const char* text, std::int32_t length);
std::string WideToAnsi(const std::u16string&);
std::string ToAnsi(const qxstring&);
std::string ToAnsi(const char16_t* text, std::int32_t length);
std::string ToAnsi(char16_t unit);

// Removes the units at the end that occur among the characters.
void TrimRight(qxstring& text, const qxstring& characters);

} // namespace misc
using misc::qxstring;

template<> struct std::hash<misc::qxstring> {
    std::size_t operator()(const misc::qxstring& s) const { return misc::HashWideString(s.Text()); }
};
