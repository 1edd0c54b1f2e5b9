#pragma once
#include "toolpath/qxPolyLineSnakeCompare.h"
#include "toolpath/qxToolPath.h"

namespace cadcam {

using qxTPComparisonReport = std::vector<std::pair<misc::qxstring, misc::qxstring>>; // category, result

enum qxToolpathsAgreement : std::int32_t {
    TOOLPATHS_EQUAL,
    TOOLPATHS_MOVES_NEAR, // each move near its counterpart
    TOOLPATHS_PATHS_NEAR, // each move near the other path
    TOOLPATHS_DIFFERENT
};

struct qxTPUtils {
    // Adds seven rows: what differs in attributes, links, kinds of moves, feedrates and reports, and whether
    // positions and tool axes are equal, within tolerance or different. The axes of two moves agree when the
    // cosine of their angle is above the least one.
    static qxToolpathsAgreement CompareToolpaths(const qxToolPath& first, const qxToolPath& second,
                                                 const qxPathTolerances&, double minAxisCosine,
                                                 qxTPComparisonReport&);
    static bool AreToolpathsWithinTolerance(const qxToolPath& first, const qxToolPath& second,
                                            const qxPathTolerances&);
};

} // namespace cadcam
