/*
 * Closes the gaps that shrinking leaves between neighbouring parts of a tool by moving mesh points
 * in height. Each part is paired with the last one before it that has points. The pair either
 * stands apart as a whole or overlaps in height, and then the runs of height that each mesh covers
 * are searched for gaps. Of two facing outlines the narrower is moved onto the level of the wider.
 * The meshes are changed in place, so a later pair sees what an earlier one moved.
 */
#include "collision/conversion/CloseGapsBetweenParts.h"

#include "geometry/contour/PointLocation.h"
#include "geometry/contour/SignedArea.h"
#include "geometry/mesh/qxHull2dUtils.h"

#include <algorithm>
#include <cmath>

namespace cc {
namespace {

using Mesh = cadcam::qxTMesh<double>;
using Outline = cadcam::qx2dPolyLine<double>;

struct Interval {
    double low, high;
};

// The heights at which there are triangles.
std::vector<Interval> GetZCoverage(const Mesh& mesh) {
    // Merges the height ranges of the triangles into separate runs in ascending order: 0 to 2, 1
    // to 5 and 7 to 9 become 0 to 5 and 7 to 9. Sorting by the lower end is what makes it enough
    // to compare with the last run.
    constexpr double same = 1e-12;
    std::vector<Interval> ranges;
    for (const auto& triangle : mesh.GetTriangles()) {
        const auto heightOf = [&](int corner) { return mesh.GetPoints()[triangle.point[corner]].z; };
        // The braces matter: this form of minmax returns copies, where the one for two arguments
        // would return references to temporaries.
        const auto [low, high] = std::minmax({heightOf(0), heightOf(1), heightOf(2)});
        ranges.push_back({low, high});
    }
    std::ranges::sort(ranges, {}, &Interval::low);
    std::vector<Interval> heights;
    for (const Interval& range : ranges) {
        if (heights.empty() || range.low > heights.back().high + same)
            heights.push_back(range);
        else
            heights.back().high = std::max(heights.back().high, range.high);
    }
    return heights;
}

// Zero stands for no face at all, which CloseGap takes as the sign to leave both parts alone.
double GetArea(const Outline& hull) {
    return hull.GetPoints().size() < 4 ? 0 : std::abs(GetPolygonSignedArea(hull));
}

class GapCloser {
public:
    explicit GapCloser(double offset) : mOffset(offset), mTolerance(0.01 * offset) {}

    void Close(Mesh& lower, Mesh& upper) const {
        constexpr double slack = 1e-12;
        const double top = lower.GetBoundingBox().max.z, bottom = upper.GetBoundingBox().min.z;
        // With an offset of 0.5, an overlap of 1 or more is searched for inner gaps, and a
        // distance above 0.005 and up to 1.005 is closed directly. Anything between, or further
        // apart, stays as it is.
        if (bottom - top <= -2 * mOffset + slack)
            CloseGapsInOverlap(lower, upper);
        else if (IsGap(top, bottom))
            CloseGap(lower, top, upper, bottom);
    }

private:
    // Both faces have receded by the offset, so what used to touch is at most two offsets apart.
    bool IsGap(double from, double to) const {
        return to - from > mTolerance && to - from <= 2 * mOffset + mTolerance;
    }

    // Parts that reach into each other may still have stood on each other somewhere.
    void CloseGapsInOverlap(Mesh& first, Mesh& second) const {
        const std::vector<Interval> ofFirst = GetZCoverage(first), ofSecond = GetZCoverage(second);
        // Two parts without holes in their heights have no inner gap to close.
        if (ofFirst.empty() || ofSecond.empty() || (ofFirst.size() == 1 && ofSecond.size() == 1)) return;
        for (const auto& [low, high] : ofFirst) {
            if (IsGap(high, ofSecond.front().low)) {
                CloseGap(first, high, second, ofSecond.front().low);
                continue;
            }
            for (std::size_t i = 1; i < ofSecond.size(); ++i) {
                const double below = ofSecond[i - 1].high, above = ofSecond[i].low;
                // Looks for a run of the first part that sits in a hole of the second. With an
                // offset of 0.5, a run from 11 to 19 between runs that end at 10 and start at 20
                // is closed at both ends. The levels were taken before any point moved.
                const bool startsHere = low < above && IsGap(below, low),
                           endsHere = below < high && IsGap(high, above);
                if (startsHere) CloseGap(first, low, second, below);
                if (endsHere) CloseGap(first, high, second, above);
                if (startsHere || endsHere) break;
            }
        }
    }

    void CloseGap(Mesh& first, double firstLevel, Mesh& second, double secondLevel) const {
        const Outline ofFirst = GetCrossSectionOutline(first, firstLevel),
                      ofSecond = GetCrossSectionOutline(second, secondLevel);
        const double firstArea = GetArea(ofFirst), secondArea = GetArea(ofSecond);
        if (firstArea == 0 || secondArea == 0) return; // parts that touch in a point or a line come apart
        if (secondArea > firstArea)
            MoveFacePoints(first, firstLevel, secondLevel, ofSecond);
        else
            MoveFacePoints(second, secondLevel, firstLevel, ofFirst);
    }

    // Moves only points that lie within the opposite outline or on its edge; a part of the face
    // that juts out stays behind. The triangles refer to their points by index, so adjoining sides
    // stretch along.
    void MoveFacePoints(Mesh& mesh, double from, double to, const Outline& opposite) const {
        for (auto& point : mesh.GetPoints())
            if (std::abs(point.z - from) <= mTolerance &&
                GetPointLocation({point.x, point.y}, opposite, mTolerance) != cadcam::qxOutside)
                point.z = to;
    }

    Outline GetCrossSectionOutline(const Mesh& mesh, double level) const {
        std::vector<qxTPoint2d<double>> points;
        for (const auto& point : mesh.GetPoints())
            if (std::abs(point.z - level) <= mTolerance) points.push_back({point.x, point.y});
        Outline hull;
        // Without points the test below holds as well, and front is never called. No points or a
        // single repeated one thus give an empty outline.
        const auto isFirst = [&](const auto& point) { return point == points.front(); };
        if (!std::ranges::all_of(points, isFirst))
            cadcam::qxHull2dUtils<double>::GetConvexHullPolyline(points, hull);
        return hull;
    }

    double mOffset, mTolerance;
};

} // namespace

void CloseGapsBetweenParts(const std::vector<misc::qxAutoPointer<Mesh>>& parts, double offset) {
    const GapCloser closer(offset);
    Mesh* lower = nullptr;
    for (const auto& part : parts) {
        if (!part || std::as_const(*part).GetPoints().empty()) continue;
        if (lower) closer.Close(*lower, *part);
        // Missing and empty parts don't get here, so the parts on either side of them are paired
        // with each other.
        lower = &*part;
    }
}

} // namespace cc
