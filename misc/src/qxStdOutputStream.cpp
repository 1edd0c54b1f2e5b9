/*
 * Carries bytes over a wide stream, one put for each byte, and throws EndOfOutputStream at the
 * first that fails.
 */
#include "misc/src/qxStdOutputStream.h"

#include "misc/src/qxOFStream.h"
#include "misc/src/qxmiscException.h"

namespace misc {

qxStdOutputStream::qxStdOutputStream(std::wostream& stream) : mStream(WrapUnowned(stream)) {}

qxStdOutputStream::qxStdOutputStream(const qxstring& fileName)
    : mStream(MakeAuto<qxOFStream>(
          fileName, std::ios_base::out | std::ios_base::trunc | std::ios_base::binary, TextEncoding::Utf16)) {
}

void* qxStdOutputStream::GetStreamBuffer() {
    return mStream->rdbuf();
}

std::uint64_t qxStdOutputStream::GetSize() {
    mStream->seekp(0, std::ios_base::end);
    const std::streamoff size = mStream->tellp();
    // A failed stream tells -1, which counts as size 0.
    return size < 0 ? 0 : std::uint64_t(size);
}

void qxStdOutputStream::Write(const void* buffer, std::size_t& size) {
    // Unsigned, so that 0xFF becomes the character 0x00FF and isn't sign-extended.
    const auto* bytes = static_cast<const unsigned char*>(buffer);
    try {
        // When this throws, the bytes before the failing one have been put already, and size
        // doesn't tell how many.
        for (std::size_t i = 0; i < size; ++i)
            if (!mStream->put(wchar_t(bytes[i])).good())
                throw qxmiscException(qxmiscException::EndOfOutputStream);
    } catch (const qxException&) {
        throw;
    } catch (...) {
        throw qxmiscException(qxmiscException::EndOfOutputStream);
    }
}

void qxStdOutputStream::Flush() {
    mStream->flush();
}

} // namespace misc
