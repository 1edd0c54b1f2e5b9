#pragma once
#include "geometry/contour/qxMinSquaredDistance.h"
#include "geometry/core/qxGeometryUtils.h"

#include <limits>

namespace cadcam {

// Finds how many points of a polyline one segment can replace, so that all of them lie within the tolerance
// of it.
template<class Point> class ChordWalk {
public:
    using T = decltype(Point::x);

    ChordWalk(const std::vector<Point>& points, T tolerance)
        : mPoints(points), mTolerance2(tolerance * tolerance) {
        T scale = 0;
        for (const Point& point : points) scale = std::max(scale, qxGeometryUtils::LargestCoordinate(point));
        mCertainTolerance = tolerance - 32 * std::numeric_limits<T>::epsilon() * scale;
    }

    // The point before the first one that can't be reached, and at most the last. The candidate is told
    // before it is tried.
    template<class Tell> std::size_t FindEnd(std::size_t anchor, std::size_t last, Tell tell) {
        mAnchor = anchor;
        mOpening = 0;
        std::size_t end = std::min(anchor + 1, last);
        while (end < last) {
            tell(end + 1);
            if (!CanReach(end + 1)) break;
            ++end;
        }
        return end;
    }
    std::size_t FindEnd(std::size_t anchor, std::size_t last) {
        return FindEnd(anchor, last, [](std::size_t) {});
    }

private:
    bool CanReach(std::size_t end) {
        const Point chord = mPoints[end] - mPoints[mAnchor];
        const T length = chord.Length();
        const Point direction = length > 0 ? chord / length : chord;
        if (mOpening > 0) {
            NarrowCone(mPoints[end - 1]);
            if (length >= mReach && (direction - mAxis).Length() <= mOpening) return true;
        }
        for (std::size_t i = mAnchor; i < end; ++i)
            if (!(qxMinSquaredDistance::SquaredDistancePointToSegment(mPoints[i], mPoints[mAnchor],
                                                                      mPoints[end]) <= mTolerance2))
                return false;
        mAxis = direction;
        mOpening = mCertainTolerance > 0 ? 2 : 0;
        mReach = 0;
        for (std::size_t i = mAnchor + 1; i < end && mOpening > 0; ++i) NarrowCone(mPoints[i]);
        return true;
    }

    // Keeps the directions that pass the point within the tolerance for certain, whatever the rounding. It
    // spares most candidates the test of every point.
    void NarrowCone(const Point& point) {
        const Point offset = point - mPoints[mAnchor];
        const T distance = offset.Length(), along = std::max(T(0), Dot(offset, mAxis));
        mReach = std::max(mReach, distance);
        if (distance > mCertainTolerance)
            mOpening = std::min(mOpening, (mCertainTolerance - (offset - mAxis * along).Length()) / distance);
    }

    const std::vector<Point>& mPoints;
    T mTolerance2, mCertainTolerance;
    std::size_t mAnchor = 0;
    Point mAxis;
    T mOpening = 0, mReach = 0; // the largest difference from the axis as a unit vector; none when 0
};

} // namespace cadcam
