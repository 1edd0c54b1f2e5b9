#include "misc/src/NumberText.h"

#include "misc/src/qxmiscException.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>
#include <locale>
#include <sstream>
#include <stdexcept>

namespace misc {
namespace {

// Longer numbers are refused.
constexpr std::size_t MostCharacters = 1023;
constexpr int DefaultPrecision = 6;

template<class... Arguments> qxstring FormatWide(Arguments... arguments) {
    char text[MostCharacters];
    const auto [end, error] = std::to_chars(text, text + MostCharacters, arguments...);
    if (error != std::errc()) throw qxmiscException(qxmiscException::ToStringFailed);
    return qxstring(text, std::int32_t(end - text));
}

// The characters of a number behind blanks and sign; none when there are two signs.
struct NumberCharacters {
    explicit NumberCharacters(const qxstring& source) : text(ToAnsi(source)) {
        std::size_t start = text.find_first_not_of(" \t\n\v\f\r");
        start = std::min(start, text.size());
        negative = text[start] == '-';
        if (negative || text[start] == '+') ++start;
        text.erase(0, start);
        if (text[0] == '-') text.clear();
    }
    template<class T, class... Base> std::errc Read(T& value, Base... base) const {
        const auto error = std::from_chars(text.data(), text.data() + text.size(), value, base...).ec;
        if (error == std::errc::invalid_argument) throw qxmiscException(qxmiscException::FromStringFailed);
        return error;
    }

    std::string text;
    bool negative;
};

template<class T> T ToWholeNumber(const NumberCharacters& characters, int base = 10) {
    std::uint64_t magnitude = 0;
    const std::errc error = characters.Read(magnitude, base);
    const std::uint64_t largest =
        std::uint64_t(std::numeric_limits<T>::max()) + (std::is_signed_v<T> && characters.negative);
    if (error != std::errc() || magnitude > largest) throw qxmiscException(qxmiscException::ValueOutOfRange);
    // An unsigned number takes a minus too and wraps, as the C library reads it.
    return T(characters.negative ? 0 - magnitude : magnitude);
}

template<class T> T ToFloatingNumber(const NumberCharacters& characters) {
    T value = 0;
    if (characters.Read(value) != std::errc()) {
        // Only what is too large is an error; what is too small becomes 0 or nearly so.
        long double wide = 0;
        if (characters.Read(wide) != std::errc() || wide > std::numeric_limits<T>::max())
            throw qxmiscException(qxmiscException::ValueOutOfRange);
        value = T(wide);
    }
    return characters.negative ? -value : value;
}

std::locale MakeLocale(const qxstring& name) {
    try {
        return std::locale(ToAnsi(name));
    } catch (const std::runtime_error&) {
        throw std::runtime_error("bad locale name");
    }
}

template<class T>
qxstring FormatInLocale(T value, const qxstring& localeName, std::streamsize precision,
                        std::ios_base::fmtflags flags, std::ios_base::fmtflags mask) {
    std::wostringstream stream;
    stream.imbue(MakeLocale(localeName));
    stream.setf(flags, mask);
    stream.precision(precision);
    stream << value;
    const std::wstring text = stream.str();
    return std::u16string(text.begin(), text.end());
}

template<class T>
bool ReadInLocale(const qxstring& text, T& value, const std::locale& locale, bool namesOfBool = false) {
    std::wistringstream stream(std::wstring(text.Text().begin(), text.Text().end()));
    stream.imbue(locale);
    if (namesOfBool) stream.setf(std::ios_base::boolalpha);
    T read;
    if (!(stream >> std::noskipws >> read)) return false;
    value = read;
    return true;
}

template<class T> void ParseInLocale(const qxstring& text, T& value, const qxstring& localeName) {
    if (!ReadInLocale(text, value, MakeLocale(localeName)))
        throw qxmiscException(qxmiscException::FromStringFailed);
}

} // namespace

qxstring ToString(int value, std::uint16_t) {
    return FormatWide(value);
}
qxstring ToString(unsigned value, std::uint16_t) {
    return FormatWide(value);
}
qxstring ToString(long value, std::uint16_t) {
    return FormatWide(value);
}
qxstring ToString(unsigned long value, std::uint16_t) {
    return FormatWide(value);
}
qxstring ToString(long long value, std::uint16_t) {
    return FormatWide(value);
}
qxstring ToString(unsigned long long value, std::uint16_t) {
    return FormatWide(value);
}
qxstring ToString(double value, std::uint16_t precision) {
    return FormatWide(value, std::chars_format::fixed, precision > 0 ? precision : DefaultPrecision);
}

qxstring ToHexString(std::uint32_t value) {
    constexpr std::size_t digits = 8;
    const std::u16string text = FormatWide(value, 16).Text();
    return (value ? u"0x" : u"00") + std::u16string(digits - text.size(), u'0') + text;
}

qxstring ToStringPadded(std::uint32_t value, std::size_t minimumWidth) {
    const std::u16string text = ToString(value).Text();
    return std::u16string(std::max(minimumWidth, text.size()) - text.size(), u'0') + text;
}

qxstring ToStringTrimmed(double value, std::uint16_t precision) {
    qxstring text = ToString(value, precision);
    if (precision > 0) TrimZeros(text);
    return text;
}

qxstring ToStringNoThrow(double value, std::uint16_t precision, bool trim) {
    qxstring text;
    try {
        text = ToString(value, precision);
    } catch (const qxException&) {
        text = "0.0";
    }
    if (trim) TrimZeros(text);
    return text;
}

qxstring FormatByteSize(std::uint64_t bytes) {
    constexpr const char* units[] = {" Bytes", " KB", " MB", " GB"};
    double value = double(bytes);
    std::size_t unit = 0;
    for (; value >= 1024 && unit + 1 < std::size(units); ++unit) value /= 1024;
    return ToString(value, 2) + units[unit];
}

void TrimZeros(qxstring& text) {
    TrimRight(text, "0");
    if (text.Text().ends_with(u'.')) text = text.Text().substr(0, text.Text().size() - 1);
}

std::uint16_t GetDistinguishingDigits(double a, double b) {
    std::uint16_t digits = 2;
    a = std::abs(a);
    b = std::abs(b);
    // Each round drops the digits before the last whole one and brings the next decimal in front of the
    // point.
    for (; a != b && std::trunc(a) == std::trunc(b); ++digits) {
        a = std::fmod(a, 10) * 10;
        b = std::fmod(b, 10) * 10;
    }
    return digits;
}

void FromString(const qxstring& text, char& value) {
    const std::u16string& units = text.Text();
    constexpr char16_t lastAscii = 0x7F;
    if (units.empty() || units[0] == 0 || units[0] > lastAscii)
        throw qxmiscException(qxmiscException::FromStringFailed);
    value = char(units[0]);
}
void FromString(const qxstring& text, std::int16_t& value) {
    value = ToWholeNumber<std::int16_t>(NumberCharacters(text));
}
void FromString(const qxstring& text, std::uint16_t& value) {
    const auto wide = ToWholeNumber<std::uint32_t>(NumberCharacters(text)); // so that -1 is refused
    if (wide > std::numeric_limits<std::uint16_t>::max())
        throw qxmiscException(qxmiscException::ValueOutOfRange);
    value = std::uint16_t(wide);
}
void FromString(const qxstring& text, std::int32_t& value) {
    value = ToWholeNumber<std::int32_t>(NumberCharacters(text));
}
void FromString(const qxstring& text, std::uint32_t& value) {
    value = ToWholeNumber<std::uint32_t>(NumberCharacters(text));
}
void FromString(const qxstring& text, std::int64_t& value) {
    value = ToWholeNumber<std::int64_t>(NumberCharacters(text));
}
void FromString(const qxstring& text, std::uint64_t& value) {
    value = ToWholeNumber<std::uint64_t>(NumberCharacters(text));
}
void FromString(const qxstring& text, float& value) {
    value = ToFloatingNumber<float>(NumberCharacters(text));
}
void FromString(const qxstring& text, double& value) {
    value = ToFloatingNumber<double>(NumberCharacters(text));
}

void FromHexString(const qxstring& text, std::uint32_t& value) {
    NumberCharacters characters(text);
    if (characters.text.starts_with("0x") || characters.text.starts_with("0X")) characters.text.erase(0, 2);
    value = ToWholeNumber<std::uint32_t>(characters, 16);
}

qxstring ToString(long value, const qxstring& localeName, std::ios_base::fmtflags flags,
                  std::ios_base::fmtflags mask) {
    return FormatInLocale(value, localeName, DefaultPrecision, flags, mask);
}
qxstring ToString(unsigned long value, const qxstring& localeName, std::ios_base::fmtflags flags,
                  std::ios_base::fmtflags mask) {
    return FormatInLocale(value, localeName, DefaultPrecision, flags, mask);
}
qxstring ToString(bool value, const qxstring& localeName, std::ios_base::fmtflags flags,
                  std::ios_base::fmtflags mask) {
    return FormatInLocale(value, localeName, DefaultPrecision, flags, mask);
}
qxstring ToString(double value, const qxstring& localeName, std::streamsize precision,
                  std::ios_base::fmtflags flags, std::ios_base::fmtflags mask) {
    return FormatInLocale(value, localeName, precision, flags, mask);
}
qxstring ToString(long double value, const qxstring& localeName, std::streamsize precision,
                  std::ios_base::fmtflags flags, std::ios_base::fmtflags mask) {
    return FormatInLocale(value, localeName, precision, flags, mask);
}

void FromString(const qxstring& text, long& value, const qxstring& localeName) {
    ParseInLocale(text, value, localeName);
}
void FromString(const qxstring& text, unsigned long& value, const qxstring& localeName) {
    ParseInLocale(text, value, localeName);
}
void FromString(const qxstring& text, bool& value, const qxstring& localeName) {
    const std::locale locale = MakeLocale(localeName);
    if (!ReadInLocale(text, value, locale) && !ReadInLocale(text, value, locale, true))
        throw qxmiscException(qxmiscException::FromStringFailed);
}
void FromString(const qxstring& text, double& value, const qxstring& localeName) {
    ParseInLocale(text, value, localeName);
}
void FromString(const qxstring& text, long double& value, const qxstring& localeName) {
    ParseInLocale(text, value, localeName);
}

} // namespace misc
