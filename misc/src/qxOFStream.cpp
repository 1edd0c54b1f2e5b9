/*
 * Opens wide text streams over mBuffer, reports failures through the stream state, and picks the
 * locale whose conversion turns characters into the bytes of the encoding.
 */
#include "misc/src/qxOFStream.h"

void basic_ofstream_ex::open(const qxstring& path, std::ios_base::openmode mode) {
    if (mBuffer.open(path, mode | std::ios_base::out))
        clear();
    else
        setstate(std::ios_base::failbit);
}

void basic_ofstream_ex::close() {
    if (!mBuffer.close()) setstate(std::ios_base::failbit);
}

namespace misc {

void qxOFStream::open(const qxstring& path, std::ios_base::openmode mode, TextEncoding encoding) {
    if (is_open()) { // keeps its encoding
        setstate(std::ios_base::failbit);
        return;
    }
    const auto locale = LocaleOf(mode & std::ios_base::binary ? TextEncoding::Ascii : encoding);
    const auto& conversion = ConversionOf(locale);
    // Set before opening, so that the conversion is in place for the first character, the
    // byte-order mark.
    rdbuf()->pubimbue(locale);
    basic_ofstream_ex::open(path, conversion.NeedsBinaryMode() ? mode | std::ios_base::binary : mode);
    if (!good()) return;
    if (mode & std::ios_base::app) {
        // An appending stream may report position 0 until it is moved to the end; only there does
        // tellp tell an empty file from a filled one.
        seekp(0, std::ios_base::end);
        if (tellp() != pos_type(0)) return;
    }
    *this << conversion.GetWideByteOrderMark();
}

std::wostream& operator<<(std::wostream& stream, const qxstring& text) {
    return stream << std::wstring(text.Text().begin(), text.Text().end());
}

} // namespace misc
