#pragma once
#include "misc/src/qxBIBasicTypes.h"

#include <cstddef>
#include <cstdint>

namespace cadcam {

// The count of elements that follow in the stream. One above the number of bytes left throws as a stream that
// has ended, before anybody reserves memory for it.
std::size_t CheckCount(misc::qxBinInputStream& stream, std::uint64_t count);
std::size_t ReadCount(misc::qxBIBasicTypes& reader, misc::qxBinInputStream& stream);

} // namespace cadcam
