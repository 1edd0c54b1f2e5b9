/*
 * Reads blocks from a std::istream, borrowed or opened here as a binary file. Read gives back a
 * short block through size, and GetSize and Seek first drop the end state that such a read leaves.
 */
#include "misc/src/qxStdInputStream.h"

#include "misc/src/FileStream.h"
#include "misc/src/qxmiscException.h"

#include <istream>

namespace misc {
namespace {

// A read that met the end leaves a state in which a stream doesn't move any more.
void ForgetEnd(std::istream& stream) {
    // Drops eofbit and failbit but keeps badbit, so a broken stream stays broken.
    stream.clear(stream.rdstate() & std::ios_base::badbit);
}

} // namespace

qxStdInputStream::qxStdInputStream(std::istream& stream) : mStream(WrapUnowned(stream)) {}

qxStdInputStream::qxStdInputStream(const qxstring& fileName)
    : mStream(CreateFileStream<std::ifstream>(fileName, std::ios_base::in | std::ios_base::binary)) {
    if (!mStream->good()) throw qxmiscException(qxmiscException::FileNotLoaded);
}

void* qxStdInputStream::GetStreamBuffer() {
    return mStream->rdbuf();
}

std::uint64_t qxStdInputStream::GetSize() {
    ForgetEnd(*mStream);
    mStream->seekg(0, std::ios_base::end);
    const std::streamoff size = mStream->tellg();
    // tellg gives -1 on a failed stream, which counts as size 0.
    return size < 0 ? 0 : std::uint64_t(size);
}

void qxStdInputStream::Read(void* buffer, std::size_t& size) {
    try {
        mStream->read(static_cast<char*>(buffer), std::streamsize(size));
        if (mStream->good()) return;
        // With 10 bytes left and 16 asked for, gcount and so size become 10.
        size = std::size_t(mStream->gcount());
    } catch (const qxException&) {
        throw;
    } catch (...) {
        throw qxmiscException(qxmiscException::EndOfInputStream);
    }
    if (size == 0) throw qxmiscException(qxmiscException::EndOfInputStream);
}

void qxStdInputStream::Seek(const std::int64_t& position) {
    ForgetEnd(*mStream);
    mStream->seekg(position, std::ios_base::beg);
}

} // namespace misc
