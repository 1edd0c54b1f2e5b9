/*
 * Derives children, roots and reduced depths from a list of parent indices in which a root is its
 * own parent.
 */
#include "geometry/contour/NestingIndices.h"

namespace cadcam {

std::vector<qxContourIndices> GetChildIndices(const qxContourIndices& parents) {
    // The parents {0, 0, 1} give {1}, {2} and {}, as a root is not its own child.
    std::vector<qxContourIndices> children(parents.size());
    for (std::uint64_t i = 0; i < parents.size(); ++i)
        if (parents[i] != i) children[parents[i]].push_back(i);
    return children;
}

qxContourIndices GetRootIndices(const qxContourIndices& parents) {
    qxContourIndices roots(parents);
    // Ends only because every chain of parents leads to a root.
    for (std::uint64_t& root : roots)
        while (parents[root] != root) root = parents[root];
    return roots;
}

void ReduceNestingModulo(std::uint64_t period, qxContourIndices& parents, qxContourIndices& depths) {
    if (period == 0) return;
    for (std::uint64_t i = 0; i < depths.size(); ++i) {
        depths[i] %= period;
        if (depths[i] == 0) parents[i] = i;
    }
}

} // namespace cadcam
