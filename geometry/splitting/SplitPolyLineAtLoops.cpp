/*
 * Cuts a polyline where it meets itself and appends the parts to a list. One walk over the
 * segments asks LoopFinder where a loop that begins at the current segment ends; the stretch
 * before the loop and the loop itself become pieces, and the walk goes on behind it. The number of
 * segments serves as the answer for no loop. Cuts fall on the polyline's own points, not on the
 * crossings.
 */
#include "geometry/splitting/SplitPolyLineAtLoops.h"

#include "geometry/contour/LinesIntersection.h"
#include "geometry/contour/qxMinSquaredDistance.h"

namespace cadcam {
namespace {

template<class T> class LoopFinder {
public:
    // Keeps a reference to the points, so the polyline has to outlive the finder.
    LoopFinder(const qx2dPolyLine<T>& polyLine, T parameterTolerance)
        : mPoints(polyLine.GetPoints()), mTolerance(parameterTolerance) {}

    std::size_t GetSegmentsCount() const { return mPoints.size() - 1; }

    // The segment that ends the loop which begins with this one; none when an inner loop comes before it.
    std::size_t FindLoopEnd(std::size_t segment) const {
        const std::size_t end = FindNextIntersectingSegment(segment, segment + 1);
        // If segment 0 meets 6 but 2 meets 4, the answer for 0 is none, and the walk finds the
        // loop from 2 to 4 later. If 2 meets 8 instead, the loops overlap and 6 stands.
        for (std::size_t inner = segment + 1; inner < end && end < GetSegmentsCount(); ++inner) {
            const std::size_t innerEnd = FindNextIntersectingSegment(inner, inner + 1);
            if (innerEnd == GetSegmentsCount() || (inner == segment + 1 && innerEnd == end)) continue;
            return innerEnd < end ? GetSegmentsCount() : end;
        }
        return end;
    }

private:
    std::size_t FindNextIntersectingSegment(std::size_t segment, std::size_t candidate) const {
        while (candidate < GetSegmentsCount() && !DoIntersect(segment, candidate)) ++candidate;
        return candidate;
    }

    bool DoIntersect(std::size_t a, std::size_t b) const {
        constexpr T eps = qxTraits<T>::Eps;
        // Neighbours share a point, which isn't a crossing, so they must meet strictly inside
        // both. The first and last segments are treated alike, because they share a point when the
        // polyline is closed.
        const bool areNeighbours = b == a + 1 || (a == 0 && b + 1 == GetSegmentsCount());
        T onFirst, onSecond;
        if (CalcLinesIntersectionParameters(qx2dLine<T>(mPoints[a], mPoints[a + 1]),
                                            qx2dLine<T>(mPoints[b], mPoints[b + 1]), onFirst, onSecond)) {
            const auto isOn = [&](T parameter) {
                return areNeighbours ? parameter - eps > 0 && parameter < 1 - eps
                                     : parameter + mTolerance >= 0 && parameter <= 1 + mTolerance;
            };
            if (isOn(onFirst) && isOn(onSecond)) return true;
        }
        const auto isTouching = [&](const qxTPoint2d<T>& point) {
            return qxMinSquaredDistance::SquaredDistancePointToSegment(point, mPoints[a], mPoints[a + 1]) <=
                   eps * eps;
        };
        return !areNeighbours && (isTouching(mPoints[b]) || isTouching(mPoints[b + 1]));
    }

    const std::vector<qxTPoint2d<T>>& mPoints;
    T mTolerance;
};

} // namespace

template<class T>
void SplitPolyLineAtLoops(const qx2dPolyLine<T>& polyLine, std::vector<qx2dPolyLine<T>>& pieces,
                          T parameterTolerance) {
    const auto& points = polyLine.GetPoints();
    if (points.size() < 4) {
        pieces.push_back(polyLine);
        return;
    }
    const LoopFinder<T> finder(polyLine, parameterTolerance);
    const std::size_t count = finder.GetSegmentsCount();
    std::size_t start = 0; // of what no piece holds yet
    const auto appendUpTo = [&](std::size_t end) {
        if (start == end) return;
        const bool isRemainder = end == count,
                   isLastEmpty = !pieces.empty() && pieces.back().GetPoints().empty();
        qx2dPolyLine<T>& piece = isRemainder && isLastEmpty ? pieces.back() : pieces.emplace_back();
        for (; start < end; ++start) {
            piece.AddPointIfDistinct(points[start]);
            piece.AddPointIfDistinct(points[start + 1]);
        }
    };
    // Of 6 segments with a loop from 1 to 3, the pieces are 0, then 1 to 3, then 4 and 5.
    for (std::size_t segment = 0; segment + 1 < count; ++segment) {
        const std::size_t loopEnd = finder.FindLoopEnd(segment);
        if (loopEnd == count) continue;
        appendUpTo(segment);
        // A loop that ends with the last segment is left to the final call, which may fill an
        // empty last piece.
        if (loopEnd + 1 == count) break;
        appendUpTo(loopEnd + 1);
        segment = loopEnd;
    }
    appendUpTo(count);
}

template void SplitPolyLineAtLoops(const qx2dPolyLine<float>&, std::vector<qx2dPolyLine<float>>&, float);
template void SplitPolyLineAtLoops(const qx2dPolyLine<double>&, std::vector<qx2dPolyLine<double>>&, double);

} // namespace cadcam
