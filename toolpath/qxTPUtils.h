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

enum qxToolpathType : std::int32_t {
    TOOLPATH_SINGLE_ORIENTATION = 1,
    TOOLPATH_ORIENTATION_PER_PASS,
    TOOLPATH_VARYING_ORIENTATION
};

// Here paths go straight from move to move: an arc without moves between its ends counts as its chord.
// ExpandHelix makes such moves.
struct qxTPUtils {
    // Adds seven rows: what differs in attributes, links, kinds of moves, feedrates and reports, and whether
    // positions and tool axes are equal, within tolerance or different. The axes of two moves agree when the
    // cosine of their angle is above the least one.
    static qxToolpathsAgreement CompareToolpaths(const qxToolPath& first, const qxToolPath& second,
                                                 const qxPathTolerances&, double minAxisCosine,
                                                 qxTPComparisonReport&);
    static bool AreToolpathsWithinTolerance(const qxToolPath& first, const qxToolPath& second,
                                            const qxPathTolerances&);

    // The links at the ends of a pass don't decide how it is tilted. A toolpath without moves throws.
    static qxToolpathType GetToolpathType(const qxToolPath&);

    // Between the way back and the way on, for each move but the ends: pi where the path goes straight on.
    // Moves on the spot have none. With fewer moves than an angle or a segment needs, the list is a single 0.
    static std::vector<double> GetVertexAngles(const qxToolPath&);
    static double GetMaxVertexAngle(const qxToolPath&); // degrees
    static double GetMinVertexAngle(const qxToolPath&);
    static std::vector<double> GetSegmentLengths(const qxToolPath&);
    static double GetMaxSegmentLength(const qxToolPath&);
    static double GetMinSegmentLength(const qxToolPath&);
    static double GetToolpathLength(const qxToolPath&);
    static double GetLinkLength(const qxToolPath&); // of segments with both ends in links
    // By the kind of fit; its lengths are those between its own moves.
    static std::uint64_t CountHelixMoves(const qxToolPath&);
    static std::uint64_t CountPolylineMoves(const qxToolPath&);
    static double GetHelixLength(const qxToolPath&);
    static double GetPolylineLength(const qxToolPath&);
    static std::uint64_t CountMovesWithAttributes(const qxToolPath&); // of their section

    // A layer holds the segments of contours that are perpendicular to the direction at one height.
    static std::uint64_t CountLayers(const qxToolPath&, const qxTPoint3d<double>& direction);
    // Gives the end of each segment in a layer a report: whether the layer takes more seconds than the
    // threshold from there on.
    static void MarkLayerTimes(qxToolPath&, const qxTPoint3d<double>& direction, double threshold);
};

} // namespace cadcam
