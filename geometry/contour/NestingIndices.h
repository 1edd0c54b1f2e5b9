#pragma once
#include <cstdint>
#include <vector>

// Which contour lies directly inside which: each has the index of its parent, or its own when nothing is
// around it. The depth counts the contours around it.
namespace cadcam {

using qxContourIndices = std::vector<std::uint64_t>;

std::vector<qxContourIndices> GetChildIndices(const qxContourIndices& parents);
qxContourIndices GetRootIndices(const qxContourIndices& parents);
// Takes the depths modulo the period; those that become 0 start a nesting of their own. Two gives outlines
// with their holes.
void ReduceNestingModulo(std::uint64_t period, qxContourIndices& parents, qxContourIndices& depths);

} // namespace cadcam
