#pragma once
#include "misc/src/qxBIBasicTypes.h"

#include <cstddef>
#include <cstdint>

namespace cadcam {

// The count of elements that follow in the stream, each of at least so many bytes. More than can be left
// throws as a stream that has ended, before anybody reserves memory for them.
std::size_t CheckCount(misc::qxBinInputStream& stream, std::uint64_t count, std::size_t smallestElement = 1);
std::size_t ReadCount(misc::qxBIBasicTypes& reader, misc::qxBinInputStream& stream,
                      std::size_t smallestElement = 1);

} // namespace cadcam
