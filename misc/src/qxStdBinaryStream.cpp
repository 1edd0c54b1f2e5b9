/*
 * Sends blocks of bytes unchanged to a std::ostream, either borrowed or opened here as a truncated
 * binary file. A stream that isn't good after a write becomes an EndOfOutputStream exception.
 */
#include "misc/src/qxStdBinaryStream.h"

#include "misc/src/FileStream.h"
#include "misc/src/qxFileName.h"
#include "misc/src/qxmiscException.h"

namespace misc {

qxStdBinaryStream::qxStdBinaryStream(std::ostream& stream) : mStream(WrapUnowned(stream)) {}
qxStdBinaryStream::qxStdBinaryStream(const qxFileName& fileName)
    : qxStdBinaryStream(fileName.GetFullName()) {}
qxStdBinaryStream::qxStdBinaryStream(const qxstring& fileName)
    : mStream(CreateFileStream<std::ofstream>(fileName, std::ios_base::out | std::ios_base::trunc |
                                                            std::ios_base::binary)) {}

void qxStdBinaryStream::Write(const void* buffer, std::size_t& size) {
    try {
        // size is only read: a short write throws instead of giving back a count.
        if (mStream->write(static_cast<const char*>(buffer), std::streamsize(size)).good()) return;
    } catch (const qxException&) {
        throw;
    } catch (...) {
    }
    throw qxmiscException(qxmiscException::EndOfOutputStream);
}

void qxStdBinaryStream::Flush() {
    // A failed flush stays in the stream's state, so the next Write throws.
    mStream->flush();
}

} // namespace misc
