#pragma once
#include "misc/src/qxException.h"

#include <cstdint>

namespace cadcam {

// What triangulations, hulls and intersections of simple shapes report. A number without a text of its own
// has an empty one.
class qxWMException : public misc::qxRaisable<qxWMException> {
public:
    static constexpr std::uint32_t TriangulationError = 7053;

    explicit qxWMException(std::uint32_t code, const misc::qxException* inner = nullptr);
};

} // namespace cadcam
