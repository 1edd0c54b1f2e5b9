#pragma once
#include "geometry/core/qxcadcamException.h"

namespace cadcam {

// Conditions are written so that a NaN fails them.
inline void Require(bool condition, std::uint32_t failure) {
    if (!condition) throw qxcadcamException(failure);
}

// Runs the checks of a constructor. Their failure becomes the cause of the class's own error.
template<class Checks> void RunChecks(std::uint32_t failure, Checks&& checks) {
    try {
        checks();
    } catch (const misc::qxException& cause) {
        throw qxcadcamException(failure, &cause);
    }
}

} // namespace cadcam
