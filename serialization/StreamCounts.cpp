#include "serialization/StreamCounts.h"

#include "misc/src/qxMemoryIOStream.h"
#include "misc/src/qxmiscException.h"

namespace cadcam {

std::size_t CheckCount(misc::qxBinInputStream& stream, std::uint64_t count, std::size_t smallestElement) {
    // Other streams can't tell what is left; there the reading of the elements finds the end.
    const auto memory = dynamic_cast<misc::qxMemoryIOStream*>(&stream);
    if (memory && count > (memory->GetSize() - memory->GetPosition()) / smallestElement)
        throw qxmiscException(qxmiscException::EndOfLogStream);
    return std::size_t(count);
}

std::size_t ReadCount(misc::qxBIBasicTypes& reader, misc::qxBinInputStream& stream,
                      std::size_t smallestElement) {
    return CheckCount(stream, reader.ReadSize(), smallestElement);
}

} // namespace cadcam
