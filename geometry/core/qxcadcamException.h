#pragma once

#include "misc/src/qxException.h"

#include <cstdint>

namespace cadcam {

// The error type of the geometry and tool library: a number that selects one of its fixed texts.
// A number without a text reads "cadcam error <id>.".
class qxcadcamException : public misc::qxRaisable<qxcadcamException> {
public:
    explicit qxcadcamException(std::uint32_t id, const misc::qxException* inner = nullptr);
};

} // namespace cadcam

using cadcam::qxcadcamException;
