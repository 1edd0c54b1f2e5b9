#pragma once
#include "geometry/contour/GeometryTraits.h"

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
};

// Points of a level stretch that stick out beyond its ends, or repeat them.
template<class T> std::vector<std::uint64_t> FindRedundantHorizontalPoints(const qx2dPolyLine<T>&);
template<class T> bool RemoveRedundantHorizontalPoints(qx2dPolyLine<T>&); // true when there were any

} // namespace cadcam
