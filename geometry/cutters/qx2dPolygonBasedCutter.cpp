/*
 * Covers a band around a line as a closed polygon with four corners, or fewer where the width
 * shrinks to nothing. The constructor builds the polygon from two copies of the line moved
 * sideways, and both the point test and the splitting work on it.
 */
#include "geometry/cutters/qx2dPolygonBasedCutter.h"

#include "geometry/contour/PointLocation.h"
#include "geometry/contour/PolyLineIntersections.h"

namespace intersect {

// Negative distances move to the right. The line from (0, 0) to (10, 0) with distances 1 and 2
// becomes (0, 1) to (10, 2).
template<class T> qx2dLine<T> MoveSideways(const qx2dLine<T>& line, T startDistance, T endDistance) {
    const qxTPoint2d<T> start = line.GetStartPoint(), end = line.GetEndPoint(), along = end - start,
                        left = qxTPoint2d<T>(-along.y, along.x).GetNormalized();
    return {start + startDistance * left, end + endDistance * left};
}

template<class T>
qx2dPolygonBasedCutter<T>::qx2dPolygonBasedCutter(const qx2dLine<T>& line, T startHalfWidth, T endHalfWidth) {
    // Leaves the sides and the box empty, from which the base class sees that nothing is covered.
    // MoveSideways would find no direction here.
    if (line.GetLength() <= qxTraits<T>::Eps) return;
    const qx2dLine<T> left = MoveSideways(line, startHalfWidth, endHalfWidth),
                      right = MoveSideways(line, -startHalfWidth, -endHalfWidth);
    // The two ends of the band aren't listed, so an element along one of them is judged by the
    // point test.
    this->mSides = {misc::MakeAuto<qx2dLine<T>>(left), misc::MakeAuto<qx2dLine<T>>(right)};
    // Goes round the band; another order would make the polygon cross itself.
    for (const auto& corner :
         {left.GetStartPoint(), left.GetEndPoint(), right.GetEndPoint(), right.GetStartPoint()})
        mPolygon.AddPointIfDistinct(corner);
    mPolygon.Close();
    this->mBox = mPolygon.GetBoundingBox();
}

template<class T> bool qx2dPolygonBasedCutter<T>::IsPointInside(const qxTPoint2d<T>& point) const {
    return cadcam::GetPointLocation(point, mPolygon, qxTraits<T>::Eps) == cadcam::qxInside;
}

template<class T>
void qx2dPolygonBasedCutter<T>::AppendSplitParameters(const qx2dGeometry<T>& element,
                                                      std::vector<T>& parameters) const {
    // The polygon includes the ends of the band, which the sides used by the base class lack.
    cadcam::AppendIntersectionParameters(element, mPolygon, parameters);
}

template qx2dLine<float> MoveSideways(const qx2dLine<float>&, float, float);
template qx2dLine<double> MoveSideways(const qx2dLine<double>&, double, double);
template class qx2dPolygonBasedCutter<float>;
template class qx2dPolygonBasedCutter<double>;

} // namespace intersect
