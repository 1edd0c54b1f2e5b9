#pragma once
#include "geometry/contour/GeometryTraits.h"

#include <algorithm>

namespace cadcam {

// Points within the smallest distance of a neighbour aren't inserted: the position is then that neighbour's.
template<class P>
typename std::vector<qxPointOf<P>>::iterator
InsertPointIfDistinct(P& polyLine, typename std::vector<qxPointOf<P>>::iterator position,
                      const qxPointOf<P>& point) {
    constexpr auto eps2 = qxTraits<qxScalarOf<P>>::Eps2;
    auto& points = polyLine.GetPoints();
    if (position != points.begin() && SquaredDistance(position[-1], point) <= eps2) return position - 1;
    if (position != points.end() && SquaredDistance(*position, point) <= eps2) return position;
    return points.insert(position, point);
}

// Appends to a polyline what doesn't repeat its last point.
template<class P> class qxPolyLineAppender {
public:
    explicit qxPolyLineAppender(P& target) : mTarget(&target) {}
    qxPolyLineAppender& AppendPoint(const qxPointOf<P>& point) {
        if constexpr (requires { mTarget->AddPoint(point); })
            mTarget->AddPoint(point);
        else
            mTarget->AddPointIfDistinct(point);
        return *this;
    }
    // From the last point, or from the origin.
    qxPolyLineAppender& AppendOffset(const qxPointOf<P>& offset) {
        return AppendPoint(mTarget->GetPoints().empty() ? offset : mTarget->GetEndPoint() + offset);
    }

private:
    P* mTarget;
};

struct qxPolyLineUtils {
    template<class P> static auto ToContours(const std::vector<P>& polyLines) {
        if constexpr (requires(const P& p) { p.GetPoints(); }) {
            return std::vector<typename qxTraitsOf<P>::Contour>(polyLines.begin(), polyLines.end());
        } else {
            std::vector<decltype(ToContours(polyLines.front()))> contours;
            for (const P& group : polyLines) contours.push_back(ToContours(group));
            return contours;
        }
    }
    // Of one or of several.
    template<class P> static auto GetMaxSegmentLength(const P& polyLine) {
        const auto& points = polyLine.GetPoints();
        if (points.size() < 2)
            throw misc::qxException(0, "cadcam::qxPolyLineUtils::GetMaxSegmentLength: Unable to find max "
                                       "segment length in zero length polygon");
        qxScalarOf<P> longest = 0;
        for (std::size_t i = 1; i < points.size(); ++i)
            longest = std::max(longest, (points[i] - points[i - 1]).Length());
        return longest;
    }
    template<class P> static auto GetMaxSegmentLength(const std::vector<P>& polyLines) {
        qxScalarOf<P> longest = 0;
        for (const P& polyLine : polyLines) longest = std::max(longest, GetMaxSegmentLength(polyLine));
        return longest;
    }
    template<class P> static qxScalarOf<P> GetMinSegmentLength(const P& polyLine);
    template<class P> static bool HasSegmentsLessLength(const P& polyLine, qxScalarOf<P> squaredLength);
    // From the first point to the one before the last index.
    template<class P>
    static qxScalarOf<P> GetSubPolylineLength(const P& polyLine, std::uint64_t first, std::uint64_t last);

    // These throw for a point farther away than the tolerance. On a polyline the first segment within the
    // tolerance counts, and the way from its start to the point itself.
    template<class C>
    static qxScalarOf<C> GetLengthOnContourFromStartToPoint(const C& contour, const qxPointOf<C>& point,
                                                            qxScalarOf<C> tolerance);
    template<class P>
    static qxScalarOf<P> GetLengthOnPolylineFromStartToPoint(const P& polyLine, const qxPointOf<P>& point,
                                                             qxScalarOf<P> tolerance);

    template<class P> static std::vector<typename qxTraitsOf<P>::Line> GetLines(const P& polyLine);
    template<class P> static auto GetLines(const std::vector<P>& polyLines) {
        std::vector<typename qxTraitsOf<P>::Line> lines;
        for (const P& polyLine : polyLines) {
            const auto more = GetLines(polyLine);
            lines.insert(lines.end(), more.begin(), more.end());
        }
        return lines;
    }
    template<class P> static std::vector<qxPointOf<P>> GetPoints(const P& polyLine) {
        return polyLine.GetPoints();
    }
    template<class P> static auto GetPoints(const std::vector<P>& polyLines) {
        std::vector<std::vector<qxPointOf<P>>> points;
        for (const P& polyLine : polyLines) points.push_back(polyLine.GetPoints());
        return points;
    }
    template<class P> static std::uint64_t GetPointsCount(const std::vector<P>& polyLines) {
        std::uint64_t count = 0;
        for (const P& polyLine : polyLines) count += polyLine.GetPoints().size();
        return count;
    }
    template<class P> static P GetPolyLine(const std::vector<qxPointOf<P>>& points); // without repeated ones
    template<class P> static bool AreEqual(const P& a, const P& b);                  // point by point
    template<class P> static bool AreEqual(const std::vector<P>& a, const std::vector<P>& b) {
        return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                          [](const P& first, const P& second) { return AreEqual(first, second); });
    }

    // An index parameter is the number of a segment and the part of it behind the comma. Beyond the ends it
    // stands for these.
    template<class P>
    static qxPointOf<P> GetPointFromIndexParameter(const P& polyLine, qxScalarOf<P> parameter);
    template<class P>
    static qxScalarOf<P> GetIndexParameterFromPoint(const P& polyLine,
                                                    const qxPointOf<P>& point); // the nearest
    template<class P>
    static qxScalarOf<P> GetLengthFromStartToIndexParameter(const P& polyLine, qxScalarOf<P> parameter);
    template<class P> static void SetBeginAtIndexParameter(qxScalarOf<P> parameter, P& closedPolyLine);
    // Up to there and from there on. One of them is empty when the parameter lies beyond an end.
    template<class P>
    static std::pair<P, P> SplitAtIndexParameter(const P& polyLine, qxScalarOf<P> parameter);

    // The points from the first index to before the last one.
    template<class P> static P GetSubPolyline(const P& polyLine, std::uint64_t first, std::uint64_t last);
    template<class P> static void CloseIfNearlyClosed(P& polyLine, qxScalarOf<P> tolerance);
    template<class P>
    static void ShortenFromStart(P& polyLine, qxScalarOf<P> length); // leaves the last point
    template<class P> static void ShortenFromEnd(P& polyLine, qxScalarOf<P> length) {
        polyLine.Reverse();
        ShortenFromStart(polyLine, length);
        polyLine.Reverse();
    }
    // No segment is longer afterwards than that part of the whole length.
    static void IncreaseLinesNumberInPolyline(qx2dPolyLine<double>&, std::uint64_t leastCount);
    // Cuts off what follows the point, and returns it; both keep the point. A closed polyline begins there
    // then.
    static qx2dPolyLine<double> SplitAtPoint(qx2dPolyLine<double>&,
                                             std::vector<qxTPoint2d<double>>::iterator);
    // Only when a point lies in the corner of the box.
    static void SetBeginAtLowerLeftCorner(qx2dPolyLine<double>& closedPolyLine);
};

// Points of a level stretch that stick out beyond its ends, or repeat them.
template<class T> std::vector<std::uint64_t> FindRedundantHorizontalPoints(const qx2dPolyLine<T>&);
template<class T> bool RemoveRedundantHorizontalPoints(qx2dPolyLine<T>&); // true when there were any

} // namespace cadcam
