#include "misc/src/qxIFStream.h"

#include "misc/src/TextEncoding.h"
#include "misc/src/qxmiscException.h"
#include "platform/Errors.h"

void basic_ifstream_ex::open(const qxstring& path, std::ios_base::openmode mode) {
    if (mBuffer.open(path, mode | std::ios_base::in))
        clear();
    else
        setstate(std::ios_base::failbit);
}

void basic_ifstream_ex::close() {
    if (!mBuffer.close()) setstate(std::ios_base::failbit);
}

namespace misc {
namespace {

// By the byte-order mark. Each character of the stream is a byte.
TextEncoding DetectEncoding(std::wistream& stream) {
    wchar_t start[3] = {};
    stream.read(start, 3);
    const std::wstring_view bytes(start, std::size_t(stream.gcount()));
    if (bytes == L"\xEF\xBB\xBF") throw qxmiscException(qxmiscException::Utf8NotSupported);
    return bytes.starts_with(L"\xFF\xFE") ? TextEncoding::Utf16 : TextEncoding::Ascii;
}

TextEncoding DetectEncoding(const qxstring& path) {
    basic_ifstream_ex stream;
    stream.open(path, std::ios_base::in | std::ios_base::binary);
    if (!stream.is_open())
        throw qxException(0, "File: " + path + " couldn't be opened." +
                                 platform::SystemMessage(platform::GetLastError()));
    return DetectEncoding(stream);
}

} // namespace

void qxIFStream::open(const qxstring& path, std::ios_base::openmode mode) {
    if (is_open()) { // keeps its encoding
        setstate(std::ios_base::failbit);
        return;
    }
    const auto locale = LocaleOf(mode & std::ios_base::binary ? TextEncoding::Ascii : DetectEncoding(path));
    const auto& conversion = ConversionOf(locale);
    rdbuf()->pubimbue(locale);
    basic_ifstream_ex::open(path, conversion.NeedsBinaryMode() ? mode | std::ios_base::binary : mode);
    for (std::size_t i = 0; i < conversion.GetWideByteOrderMark().size(); ++i) get();
}

} // namespace misc
