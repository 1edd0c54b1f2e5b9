/*
 * Finds the points of polylines that lie on a segment, up to rounding, and appends their
 * parameters along it. One overload tests bounding boxes and then walks the points of a single
 * polyline. The other lets a functor look at the lines that a tree search reaches and copies its
 * sorted set to the output afterwards. Both compare squared distances, but the first takes its
 * tolerance from the coordinates of both sides, the second from those of the segment alone.
 */
#include "geometry/contour/TouchingNodes.h"

#include "geometry/contour/qxGeometryEvaluator.h"
#include "geometry/contour/qxMinSquaredDistance.h"
#include "geometry/core/qxGeometryUtils.h"

#include <cmath>
#include <set>

namespace cadcam {
namespace {

template<class T>
class IsSegmentTouchingPolylineNodes : public qx2dLinesTree<T>::qxBoundingBoxTreeTraverserFunctor {
public:
    IsSegmentTouchingPolylineNodes(const qxTPoint2d<T>& start, const qxTPoint2d<T>& end, T distance)
        : mStart(start), mEnd(end), mDistance2(distance * distance), mBox(start, end) {
        // The box is a tenth wider than the distance, so that rounding at its edge doesn't shut
        // out a line whose node lies just within reach.
        constexpr T margin = T(1.1);
        mBox.Inflate(margin * distance);
    }
    void Process(qx2dLine<T>& segment) override {
        for (const qxTPoint2d<T>& p : {segment.GetStartPoint(), segment.GetEndPoint()})
            if (qxMinSquaredDistance::SquaredDistancePointToSegment(p, mStart, mEnd) <= mDistance2)
                parameters.insert(qxGeometryEvaluator::GetSegmentProjectionParameter(mStart, mEnd, p));
    }
    const qx2dBoundingBox<T>& GetBox() const override { return mBox; }

    // Neighbouring lines share a node, which is then met twice; the set keeps equal parameters
    // once and sorts them.
    std::set<T> parameters;

private:
    // References, so both points must outlive the search.
    const qxTPoint2d<T>&mStart, &mEnd;
    T mDistance2;
    qx2dBoundingBox<T> mBox;
};

} // namespace

template<class T>
void CollectTouchingNodeParameters(const qxTPoint2d<T>& start, const qxTPoint2d<T>& end,
                                   const qx2dPolyLine<T>& polyLine, std::vector<T>& parameters) {
    if (polyLine.GetPoints().empty()) return;
    qx2dBoundingBox<T> box(start, end);
    const qx2dBoundingBox<T>& other = polyLine.GetBoundingBox();
    T largest = 0;
    for (const qxTPoint2d<T>& p : {box.min, box.max, other.min, other.max})
        largest = std::max({largest, std::abs(p.x), std::abs(p.y)});
    // Has no lower limit, unlike in the tree overload: with all coordinates at 0 it is 0, and the
    // comparison with <= still accepts an exact hit.
    const T tolerance = largest * qxTraits<T>::Eps;
    box.Inflate(tolerance);
    if (!qx2dBoundingBox<T>::IsOverlapping(box, other, 0)) return;
    for (const qxTPoint2d<T>& p : polyLine.GetPoints())
        if (qxMinSquaredDistance::SquaredDistancePointToSegment(p, start, end) <= tolerance * tolerance)
            parameters.push_back(qxGeometryEvaluator::GetSegmentProjectionParameter(start, end, p));
}

template<class T>
void CollectTouchingNodeParameters(const qxTPoint2d<T>& start, const qxTPoint2d<T>& end,
                                   const qx2dPolyLineSegmentsTree<T>& segments, std::vector<T>& parameters) {
    using qxGeometryUtils::LargestCoordinate;
    const T scale = std::max({T(1), LargestCoordinate(start), LargestCoordinate(end)});
    IsSegmentTouchingPolylineNodes<T> search(start, end, scale * qxTraits<T>::Eps);
    segments.GetTree().Traverse(qx2dLinesTree<T>::Root, search);
    parameters.insert(parameters.end(), search.parameters.begin(), search.parameters.end());
}

QX_TOUCHING_NODES(, float)
QX_TOUCHING_NODES(, double)

} // namespace cadcam
