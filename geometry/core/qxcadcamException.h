#pragma once

#include "misc/src/qxException.h"

#include <cstdint>

namespace cadcam {

// The error type of the geometry and tool library: a number that selects one of its fixed texts.
// A number without a text reads "cadcam error <id>.".
class qxcadcamException : public misc::qxException {
public:
    explicit qxcadcamException(std::uint32_t id, const misc::qxException* inner = nullptr);

    [[noreturn]] void Raise() const override;
    misc::qxAutoPointer<misc::qxException> Clone() const override;
};

} // namespace cadcam

using cadcam::qxcadcamException;
