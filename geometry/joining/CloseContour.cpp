/*
 * Makes an open outline closed, either across its own gap or by retracing it. CloseContour first
 * tries to let the two ends meet halfway and adds a straight line when they lie too far apart;
 * CloseWithReverse appends the way back to the start.
 */
#include "geometry/joining/CloseContour.h"

#include "geometry/joining/ContinueContour.h"

#include <algorithm>

namespace cadcam::qx2dContourUtils {

template<class T> void CloseContour(qx2dContour<T>& contour) {
    const qxTPoint2d<T> start = contour.GetStartPoint(), end = contour.GetEndPoint();
    if (start == end) return;
    auto& elements = contour.EditElements();
    const bool isJoined = JoinEndPoints(elements.back(), elements.front(), qxTraits<T>::Eps);
    if (!isJoined) contour.AddGeometry(misc::qxAutoPointer<qx2dGeometry<T>>(new qx2dLine<T>(end, start)));
}

namespace {

template<class T> void RunBack(qx2dContour<T>& contour) {
    qx2dContour<T> back(contour);
    back.Reverse();
    contour.AppendContour(back);
}

template<class T> void RunBack(qx2dPolyLine<T>& polyLine) {
    auto& points = polyLine.GetPoints();
    const qxTPoint2d<T> turn = points.back();
    // A copy, since a vector can't insert a range of itself. Points next to the turn are skipped
    // so that it doesn't occur twice: A, B, C becomes A, B, C, B, A.
    std::vector<qxTPoint2d<T>> back(points.rbegin(), points.rend());
    const auto isElsewhere = [&turn](const auto& point) {
        return SquaredDistance(point, turn) > qxTraits<T>::Eps2;
    };
    points.insert(points.end(), std::find_if(back.begin(), back.end(), isElsewhere), back.end());
}

} // namespace

template<class Outline> void CloseWithReverse(Outline& outline) {
    if (!outline.IsClosed()) RunBack(outline);
}

template void CloseContour(qx2dContour<float>&);
template void CloseContour(qx2dContour<double>&);
template void CloseWithReverse(qx2dContour<float>&);
template void CloseWithReverse(qx2dContour<double>&);
template void CloseWithReverse(qx2dPolyLine<float>&);
template void CloseWithReverse(qx2dPolyLine<double>&);

} // namespace cadcam::qx2dContourUtils
