/*
 * Finds the narrow spikes of a polyline and lowers the tolerances along their sides. Mark tests
 * the vertices in turn; from each tip it walks backwards and ahead until the sides end, then marks
 * the tip and both ends. Because the start of a closed polyline is stored twice, its two entries
 * are matched after each inner vertex. Tolerances of kept points become 0 last of all, since a
 * later walk may write to a point that is already kept.
 */
#include "geometry/reduction/SpikeMarks.h"

#include "geometry/contour/SignedArea.h"
#include "geometry/core/qxVectorAngles.h"

#include <optional>

namespace cadcam {
namespace {

template<class T>
bool IsSpikeVertex(const qxTPoint2d<T>& vertex, const qxTPoint2d<T>& previous, const qxTPoint2d<T>& next) {
    constexpr T eps = qxTraits<T>::Eps, sharpest = 10; // degrees
    const qxTPoint2d<T> back = previous - vertex, on = next - vertex;
    // A line that folds back exactly onto itself has a cross product of 0 and does not count, nor
    // does a tip that coincides with a neighbour.
    return std::abs(Cross(back, on)) > eps && back.Length() > eps && on.Length() > eps &&
           GetClockwiseAngleDeg(back, on) < sharpest;
}

template<class T> class SpikeMarker {
public:
    SpikeMarker(const qx2dPolyLine<T>& polyLine, T tolerance)
        : mPoints(polyLine.GetPoints()), mCount(std::ptrdiff_t(mPoints.size())),
          mTolerance(tolerance), mMarks{std::vector<bool>(mPoints.size()),
                                        std::vector<T>(mPoints.size(), tolerance)} {}

    SpikeMarks<T> Mark() {
        if (mCount <= 3) return std::move(mMarks);
        mIsClosed = mPoints.front() == mPoints.back();
        const std::ptrdiff_t last = mCount - 1;
        for (std::ptrdiff_t i = 1; i < last; ++i) {
            MarkSpike(i, i, mPoints[i - 1], mPoints[i + 1]);
            if (mIsClosed) MatchEnds();
        }
        if (mIsClosed)
            MarkSpike(last, 0, mPoints[last - 1], mPoints[1]);
        else
            mMarks.isKept.front() = mMarks.isKept.back() = true;
        for (std::ptrdiff_t i = 0; i < mCount; ++i)
            if (mMarks.isKept[i]) mMarks.tolerances[i] = 0;
        return std::move(mMarks);
    }

private:
    // The tip has two positions where a closed polyline starts.
    void MarkSpike(std::ptrdiff_t tipBehind, std::ptrdiff_t tipAhead, const qxTPoint2d<T>& previous,
                   const qxTPoint2d<T>& next) {
        const qxTPoint2d<T>& tip = mPoints[tipAhead];
        if (!IsSpikeVertex(tip, previous, next)) return;
        const int side = GetSign(Cross(previous - tip, next - tip));
        // Seen from the tip, the side ahead lies at this sign from the side behind, and the
        // reverse from the other. So each walk knows which turn leads towards its partner.
        const std::ptrdiff_t ends[] = {WalkSpikeSide(tipBehind, -1, side), WalkSpikeSide(tipAhead, 1, -side)};
        for (const std::ptrdiff_t i : {ends[0], ends[1], tipBehind, tipAhead}) mMarks.isKept[i] = true;
    }

    // Where the side leaves the band around its first segment, or turns back towards the other side.
    std::ptrdiff_t WalkSpikeSide(std::ptrdiff_t tipIndex, int step, int otherSide) {
        constexpr T eps = qxTraits<T>::Eps, part = T(2.1); // both sides have to stay apart
        const qxTPoint2d<T>& tip = mPoints[tipIndex];
        std::optional<std::ptrdiff_t> reached = Wrap(tipIndex + step);
        if (!reached) return tipIndex;
        const qxTPoint2d<T> direction = (mPoints[*reached] - tip).GetNormalized();
        // A closed polyline could be walked round without end, so the steps are limited; when they
        // run out, the side ends at the tip.
        for (std::ptrdiff_t i = 0; i < mCount; ++i) {
            const auto next = Wrap(*reached + step);
            if (!next) return *reached;
            const qxTPoint2d<T> toNext = mPoints[*next] - tip;
            const T turn = Cross(mPoints[*reached] - tip, toNext);
            // Ends on the last point before the turn, and before the tolerance of the next one is
            // changed, as that no longer belongs to this side.
            if (std::abs(turn) > eps && GetSign(turn) == otherSide) return *reached;
            const T distance = std::abs(Cross(direction, toNext));
            if (distance > 2 * mTolerance + eps) return *next;
            // At tolerance 0.1, a point 0.105 off the first segment's line gets 0.05, one straight
            // on it gets 0, and one 0.21 off has already ended the side.
            mMarks.tolerances[*next] = distance / part;
            reached = next;
        }
        return tipIndex;
    }

    // Nothing beyond the ends of an open polyline.
    std::optional<std::ptrdiff_t> Wrap(std::ptrdiff_t index) const {
        if (index >= 0 && index < mCount) return index;
        if (!mIsClosed) return {};
        return index < 0 ? index + mCount : 1; // the first point is the last one again
    }

    void MatchEnds() {
        auto& [isKept, tolerances] = mMarks;
        isKept.front() = isKept.back() = isKept.front() || isKept.back();
        // A walk may write to only one of the two entries, so the stricter value wins for both.
        tolerances.front() = tolerances.back() = std::min(tolerances.front(), tolerances.back());
    }

    const std::vector<qxTPoint2d<T>>& mPoints;
    const std::ptrdiff_t mCount;
    const T mTolerance;
    SpikeMarks<T> mMarks;
    bool mIsClosed = false;
};

} // namespace

template<class T> SpikeMarks<T> MarkSpikes(const qx2dPolyLine<T>& polyLine, T tolerance) {
    return SpikeMarker<T>(polyLine, tolerance).Mark();
}

template SpikeMarks<float> MarkSpikes(const qx2dPolyLine<float>&, float);
template SpikeMarks<double> MarkSpikes(const qx2dPolyLine<double>&, double);

} // namespace cadcam
