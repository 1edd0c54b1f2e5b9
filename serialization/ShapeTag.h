#pragma once
#include <cstdint>

namespace cadcam {

// The kinds of 3d shapes, as binary streams number them.
struct ShapeTag {
    enum : std::int32_t { Box, Sphere, Cylinder, Cone, TruncatedCone, ClosedTorus };
};

} // namespace cadcam
