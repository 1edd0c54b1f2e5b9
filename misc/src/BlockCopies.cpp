// How the typed writer and reader move whole streams and files, through one bounded buffer.
#include "misc/src/FileStream.h"
#include "misc/src/qxBIBasicTypes.h"
#include "misc/src/qxBOBasicTypes.h"
#include "misc/src/qxOFStream.h"
#include "misc/src/qxStdBinaryStream.h"
#include "misc/src/qxStdInputStream.h"
#include "misc/src/qxStdOutputStream.h"
#include "misc/src/qxTempFile.h"
#include "misc/src/qxmiscException.h"

#include <algorithm>
#include <vector>

namespace misc {
namespace {

// Must stay even: the wide writer below fills each chunk with characters of two bytes.
constexpr std::uint64_t LargestChunk = 943'718; // bytes

// Calls the step with the bytes of each chunk.
template<class Step> void ForEachChunk(std::uint64_t size, Step step) {
    std::vector<char> buffer(std::min(size, LargestChunk));
    while (size > 0) {
        std::size_t chunk = std::min(size, LargestChunk);
        step(buffer.data(), chunk);
        size -= chunk;
    }
}

[[noreturn]] void ThrowCannotOpen(const qxFile& file) {
    throw qxException(0, "File " + file.GetName() + " can not be open ");
}

void GoToStart(std::wistream& stream) {
    // A seek does nothing on a stream marked as failed, so the end and fail marks go first. A bad
    // stream stays bad, for the callers to notice.
    stream.clear(stream.rdstate() & std::ios_base::badbit);
    stream.seekg(0);
}

} // namespace

// Writes the bytes alone; whoever calls this overload directly has to store the count if a reader
// is to know it.
qxBinOutputStream& qxBOBasicTypes::Write(std::istream& source, std::uint64_t count) {
    qxStdInputStream input(source);
    // Copying starts at the beginning, wherever the source stood.
    input.Seek(0);
    ForEachChunk(count, [&](char* buffer, std::size_t chunk) {
        std::size_t delivered = chunk;
        input.Read(buffer, delivered);
        // A source shorter than promised ends in an exception, with the earlier chunks already
        // written.
        if (delivered != chunk) throw qxmiscException(qxmiscException::EndOfInputStream);
        mStream->Write(buffer, chunk);
    });
    return *mStream;
}

qxBinOutputStream& qxBOBasicTypes::Write(std::istream& source) {
    const auto size = qxStdInputStream(source).GetSize();
    // Checked before the size goes out, so a source that can't be measured leaves nothing in the
    // target.
    if (!source.good()) throw qxmiscException(qxmiscException::EndOfInputStream);
    WriteSize(size);
    return Write(source, size);
}

qxBinOutputStream& qxBOBasicTypes::Write(std::wistream& source) {
    // Positions count the bytes of a file, so only reading tells how many characters there are.
    GoToStart(source);
    if (!source.good()) throw qxmiscException(qxmiscException::EndOfInputStream);
    std::uint64_t count = 0;
    // The first pass only counts, straight from the stream buffer, and uses up the source; the
    // second pass needs the rewind that follows.
    for (auto* buffer = source.rdbuf(); buffer->sbumpc() != std::char_traits<wchar_t>::eof();) ++count;
    GoToStart(source);

    // The size is in bytes, as for the other blocks: 3 characters are stored as 6.
    WriteSize(count * sizeof(char16_t));
    ForEachChunk(count * sizeof(char16_t), [&](char* buffer, std::size_t chunk) {
        for (std::size_t i = 0; i < chunk; i += sizeof(char16_t)) {
            const auto character = source.get();
            if (!source.good()) throw qxmiscException(qxmiscException::EndOfInputStream);
            // The low byte goes first: the character 0x20AC is written as AC 20.
            buffer[i] = char(character & 0xFF);
            buffer[i + 1] = char(character >> 8);
        }
        mStream->Write(buffer, chunk);
    });
    return *mStream;
}

qxBinOutputStream& qxBOBasicTypes::Write(const qxFile& file) {
    const auto source = CreateFileStream<std::ifstream>(file.GetName(), std::ios_base::binary);
    if (!source->good()) ThrowCannotOpen(file);
    // Goes through the overload that puts the size in front of the bytes.
    return Write(*source);
}

qxBinOutputStream& qxBOBasicTypes::Write(const qxTempFile& file) {
    return Write(*file.GetCore());
}

void qxBIBasicTypes::CopyBlock(qxBinOutputStream& target) {
    // The size stored in front of the block decides how much is read, so the stream must stand
    // right at it. Afterwards it stands just behind the block.
    ForEachChunk(ReadSize(), [&](char* buffer, std::size_t chunk) {
        ReadBytes(buffer, chunk);
        target.Write(buffer, chunk);
    });
}

qxBinInputStream& qxBIBasicTypes::Read(std::ostream& target) {
    qxStdBinaryStream output(target);
    CopyBlock(output);
    return *mStream;
}

qxBinInputStream& qxBIBasicTypes::Read(std::wostream& target) {
    // The block is read just as for a narrow target; only the adapter that receives the bytes
    // differs.
    qxStdOutputStream output(target);
    CopyBlock(output);
    return *mStream;
}

qxBinInputStream& qxBIBasicTypes::Read(const qxFile& file) {
    // Opening empties an existing file, so its old content is gone even if reading the block fails
    // later.
    qxOFStream target(file.GetName(), std::ios_base::out | std::ios_base::trunc | std::ios_base::binary,
                      TextEncoding::Utf16);
    if (!target.is_open()) ThrowCannotOpen(file);
    Read(target);
    // Closing writes out what is still buffered, so the state is tested after it and not before.
    target.close();
    if (!target.good())
        throw qxmiscException(qxmiscException::EndOfOutputStream); // a full disk shows only now
    return *mStream;
}

qxBinInputStream& qxBIBasicTypes::Read(qxTempFile& file) {
    // The block goes into a new temporary file instead of being added to what the argument held.
    file = qxTempFile();
    return Read(*file.GetCore());
}

} // namespace misc
