/*
 * Builds a polyline of fewer points, which may lie beside the given ones, by a greedy walk with a
 * way back. For the given point at mStart, each possible place gets a sector of directions that
 * narrows point by point, and the place that reaches farthest becomes the next new point. Its
 * sector then yields the corners from which the next places are taken. Where no place suits the
 * segment before it, the walk retreats one given point and tries again with the same sector.
 */
#include "geometry/reduction/ReducePolyLineWithSectors.h"

#include "geometry/contour/qxMinSquaredDistance.h"
#include "geometry/reduction/DirectionSector.h"
#include "geometry/reduction/SpikeMarks.h"

#include <array>

namespace cadcam {
namespace {

// Every new segment grows along the given points as long as some direction passes all of them. It begins in
// one of several places around a given point, and the next one begins where its directions reach that point's
// surroundings.
template<class T> class SectorReducer {
public:
    using Point = qxTPoint2d<T>;
    using Result = misc::qxAutoPointer<qx2dPolyLine<T>>;

    SectorReducer(const qx2dPolyLine<T>& polyLine, T tolerance)
        : mPoints(polyLine.GetPoints()), mLast(mPoints.size() - 1), mIsClosed(polyLine.IsClosed()),
          mTolerance(tolerance), mMarks(MarkSpikes(polyLine, tolerance)) {}

    Result Reduce() {
        // Steps back can undo progress, so the passes are bounded: 100 points allow 501. Running
        // out of them ends in the empty result, as a failed step does.
        const std::size_t mostPasses = 5 * mPoints.size() + 1;
        bool canGoOn = SetFirstCorners();
        for (std::size_t pass = 0; canGoOn && pass < mostPasses; ++pass) {
            mBest.reset();
            for (const Point& candidate : GetCandidates()) {
                if (!KeepsPointsNear(candidate)) continue;
                if (mStart == mLast) return Finish(candidate);
                if (!TryCandidate(candidate)) return Result(new qx2dPolyLine<T>({mPoints[mLast]}));
            }
            canGoOn = mBest ? TakeBest() : StepBack();
        }
        return {};
    }

private:
    struct Candidate {
        std::size_t reach;
        DirectionSector<T> sector; // its apex is the place
    };

    bool SetFirstCorners() {
        // Two places on either side of the first point, square to the first segment. They are
        // given twice to fill four corners, and the middle between the two sides is the point
        // itself. With a tolerance of 0 all of them coincide.
        const Point along = (mPoints[1] - mPoints[0]).GetNormalized(),
                    aside = Point(-along.y, along.x) * mMarks.tolerances[0];
        mCorners = {mPoints[0] + aside, mPoints[0] - aside, mPoints[0] + aside, mPoints[0] - aside};
        return true;
    }

    std::vector<Point> GetCandidates() const {
        // A kept point admits only itself. At the end of a closed polyline the only place is the
        // first new point, so that the outline meets itself.
        if (mMarks.isKept[mStart]) return {mPoints[mStart]};
        if (mStart == mLast && mIsClosed) return {mOutput.GetStartPoint()};
        const auto& [a, b, c, d] = mCorners;
        return {a,
                b,
                c,
                d,
                (a + b) / T(2),
                (c + d) / T(2),
                (a + c) / T(2),
                (a + d) / T(2),
                (b + c) / T(2),
                (b + d) / T(2)};
    }

    bool IsWithinTolerance(const Point& a, const Point& b) const {
        return mTolerance + qxTraits<T>::Eps >= (a - b).Length();
    }
    // Whether the segment from the last new point to the candidate replaces the given points there.
    bool KeepsPointsNear(const Point& candidate) const {
        if (mOutput.GetPoints().empty()) return true;
        const T allowed = mTolerance + qxTraits<T>::Eps;
        // The range begins at the given point of the last new one, so points near both ends of the
        // segment are checked too. TakeBest fills mStarts along with mOutput, hence back() is
        // valid here.
        for (std::size_t i = mStarts.back(); i <= mStart; ++i)
            if (qxMinSquaredDistance::SquaredDistancePointToSegment(mPoints[i], mOutput.GetEndPoint(),
                                                                    candidate) > allowed * allowed)
                return false;
        return true;
    }

    Result Finish(const Point& end) {
        if (!mIsClosed)
            mOutput.AddPointIfDistinct(end);
        else if (mOutput.GetPoints().size() > 1)
            mOutput.Close();
        return Result(new qx2dPolyLine<T>(std::move(mOutput)));
    }

    // False when a whole closed polyline lies around the first candidate.
    bool TryCandidate(const Point& place) {
        // Points around the place can be passed in any direction and give none, so the first one
        // beyond its tolerance sets the sector. A kept point stops the search even when it is
        // near.
        std::size_t next = mStart + 1;
        while (next != mLast && !mMarks.isKept[next] && IsWithinTolerance(mPoints[next], place)) ++next;
        Point direction = mPoints[next] - place;
        if (next == mLast && mIsClosed) {
            if (mOutput.GetPoints().empty()) return false;
            direction = mOutput.GetStartPoint() - place;
        }
        constexpr T negligible = T(1e-10);
        const T distance = direction.Length();
        const bool isThere = distance < negligible;
        // How wide the sector may open: tolerance 0.1 at distance 0.5 gives 0.2, and a tolerance
        // beyond the distance is cut to 1. The case of no distance is split off to avoid dividing
        // by zero.
        const T part = isThere ? 0 : std::min(T(1), mMarks.tolerances[next] / distance);
        Candidate candidate{isThere && next != mLast && mMarks.isKept[next] ? next : next - 1,
                            MakeSector(place, direction, part)};
        // Goes on up to the next kept point but not past it; only when that point is the start
        // itself may the walk leave it.
        while (candidate.reach != mLast && (candidate.reach == mStart || !mMarks.isKept[candidate.reach]) &&
               NarrowSector(candidate.sector, candidate.reach + 1))
            ++candidate.reach;
        // The last segment of a closed polyline leads to the first new point.
        if (candidate.reach == mLast && mIsClosed && !mOutput.GetPoints().empty() &&
            !IsPointInSector(candidate.sector, mOutput.GetStartPoint()) &&
            !IsWithinTolerance(place, mOutput.GetStartPoint()))
            --candidate.reach;
        if (!mBest || IsBetter(candidate)) mBest = candidate;
        return true;
    }

    bool IsBetter(const Candidate& candidate) const {
        const auto getDistance = [this](const Candidate& c) {
            return (c.sector.apex - mPoints[mStart]).Length();
        };
        // Reach decides. Among equals a place has to be nearer to the given point by more than
        // Eps, so the earlier one stays on a near tie.
        return candidate.reach > mBest->reach ||
               (candidate.reach == mBest->reach &&
                getDistance(*mBest) - qxTraits<T>::Eps > getDistance(candidate));
    }

    // Leaves the directions that pass this point too; false when there are none.
    bool NarrowSector(DirectionSector<T>& sector, std::size_t index) const {
        const Point toPoint = mPoints[index] - sector.apex;
        const T distance = toPoint.Length(), tolerance = mMarks.tolerances[index];
        if (distance <= tolerance + qxTraits<T>::Eps) return true;
        const DirectionSector<T> own = MakeSector(sector.apex, toPoint, std::min(T(1), tolerance / distance));
        const auto contains = [](const DirectionSector<T>& s, const Point& direction) {
            return IsPointInSector(s, s.apex + direction);
        };
        if (contains(own, sector.clockwise) && contains(own, sector.counterClockwise)) return true;
        const bool containsClockwise = contains(sector, own.clockwise),
                   containsCounterClockwise = contains(sector, own.counterClockwise);
        // Each side of the own sector that falls inside moves the matching bound inwards. If
        // neither does, the two have no direction in common.
        if (containsClockwise) sector.clockwise = own.clockwise;
        if (containsCounterClockwise) sector.counterClockwise = own.counterClockwise;
        return containsClockwise || containsCounterClockwise;
    }

    bool TakeBest() {
        const std::size_t reach = mBest->reach;
        mSector = mBest->sector;
        mStarts.push_back(mStart);
        // Without a distance between the two points there is no ray to cross with a circle, so the
        // next place is the point itself.
        if (mPoints[reach] == mPoints[mStart])
            mCorners.fill(mPoints[reach]);
        else if (!SetCorners(reach))
            return false;
        mStart = reach;
        mOutput.AddPointIfDistinct(mSector.apex);
        return true;
    }
    // No place around the point kept the others near.
    bool StepBack() { return mStart > mStarts.back() && SetCorners(--mStart); }

    // Where the last new segment's directions cross the point's surroundings.
    bool SetCorners(std::size_t index) {
        const Point none(0, 0);
        if (mSector.clockwise == none || mSector.counterClockwise == none) return false;
        const T radius = mMarks.tolerances[index];
        const auto left = CrossRayWithCircle(mSector.apex, mSector.counterClockwise, mPoints[index], radius),
                   right = CrossRayWithCircle(mSector.apex, mSector.clockwise, mPoints[index], radius);
        if (!left || !right) return false;
        // GetCandidates relies on this order: the first two lie on the clockwise ray, the last two
        // on the counterclockwise one, and their middles sample the area between.
        mCorners = {right->near, right->far, left->near, left->far};
        return true;
    }

    const std::vector<Point>& mPoints;
    const std::size_t mLast;
    const bool mIsClosed;
    const T mTolerance;
    const SpikeMarks<T> mMarks;

    std::size_t mStart = 0;           // the given point around which the next new one will lie
    std::vector<std::size_t> mStarts; // those of the new points so far
    std::array<Point, 4> mCorners;
    std::optional<Candidate> mBest;
    DirectionSector<T> mSector{}; // of the last new segment
    qx2dPolyLine<T> mOutput;
};

} // namespace

template<class T>
misc::qxAutoPointer<qx2dPolyLine<T>> ReducePolyLineWithSectors(const qx2dPolyLine<T>& polyLine, T tolerance) {
    // The reducer reads the second point and takes size() - 1, so short polylines are copied
    // instead.
    if (polyLine.GetPoints().size() < 3) return misc::MakeAuto<qx2dPolyLine<T>>(polyLine);
    return SectorReducer<T>(polyLine, tolerance).Reduce();
}

template misc::qxAutoPointer<qx2dPolyLine<float>> ReducePolyLineWithSectors(const qx2dPolyLine<float>&,
                                                                            float);
template misc::qxAutoPointer<qx2dPolyLine<double>> ReducePolyLineWithSectors(const qx2dPolyLine<double>&,
                                                                             double);

} // namespace cadcam
