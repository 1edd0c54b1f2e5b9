/*
 * Moves, scales, mirrors and rotates profiles by building a 3x3 matrix and handing it with the
 * profile to a shared transformation, which yields a new one. Only the trimming of horizontal ends
 * changes its argument in place. The templates are defined here, so the macro at the end has to
 * instantiate them for float and double.
 */
#include "tools/approximation/ProfileTransformations.h"

#include "geometry/contour/qx2dContourTransformationVisitor.h"

#include <cmath>

namespace cadcam {

namespace {

// Writes just the two scale factors. The other entries stay as the constructor leaves them, so
// this relies on a new matrix being the identity.
template<class T> qxMatrix<T, 3, 3> GetScaling(T x, T y) {
    qxMatrix<T, 3, 3> matrix;
    matrix(0, 0) = x;
    matrix(1, 1) = y;
    return matrix;
}

} // namespace

template<class T> qx2dContour<T> ShiftContourInHeight(const qx2dContour<T>& contour, T distance) {
    return Transform2dContour(contour, qxMatrix<T, 3, 3>::Create2dTranslation({0, distance}));
}

template<class T> qx2dPolyLine<T> ShiftPolyLineInHeight(const qx2dPolyLine<T>& polyLine, T distance) {
    return Transform2dPolyLine(polyLine, qxMatrix<T, 3, 3>::Create2dTranslation({0, distance}));
}

template<class T> qx2dContour<T> ShiftContourInWidth(const qx2dContour<T>& contour, T distance) {
    return Transform2dContour(contour, qxMatrix<T, 3, 3>::Create2dTranslation({distance, 0}));
}

// Scales about the origin, so heights change as well: a factor of 2 takes {3, 5} to {6, 10}.
template<class T> qx2dContour<T> ScaleContour(const qx2dContour<T>& contour, T factor) {
    return Transform2dContour(contour, GetScaling(factor, factor));
}

template<class T> qx2dContour<T> MirrorContour(const qx2dContour<T>& contour, bool aboutXAxis) {
    // About the x axis {3, 5} becomes {3, -5}, otherwise {-3, 5}. T is spelled out because the
    // integer literals would deduce int.
    return Transform2dContour(contour, aboutXAxis ? GetScaling<T>(1, -1) : GetScaling<T>(-1, 1));
}

template<class T> qx2dContour<T> RotateContourDeg(const qx2dContour<T>& contour, T angle) {
    return Transform2dContour(contour, qxMatrix<T, 3, 3>::Create2dRotationDeg(angle));
}

template<class T> void TrimHorizontalEnds(qx2dContour<T>& contour) {
    // Compares only the end points, so an arc that ends at the height of its start counts as
    // horizontal too.
    const auto isHorizontal = [](const qx2dGeometry<T>& element) {
        return std::abs(element.GetEndPoint().y - element.GetStartPoint().y) <= qxTraits<T>::Eps;
    };
    auto& elements = contour.EditElements();
    if (!elements.empty() && isHorizontal(*elements.front())) elements.pop_front();
    // Asks for emptiness again, as the line above may have removed the only element. One element
    // at most goes from either end.
    if (!elements.empty() && isHorizontal(*elements.back())) elements.pop_back();
}

// A function added to the header needs its line here as well, or its callers won't link.
#define QX_PROFILE_TRANSFORMATIONS(T)                                                                        \
    template qx2dContour<T> ShiftContourInHeight(const qx2dContour<T>&, T);                                  \
    template qx2dPolyLine<T> ShiftPolyLineInHeight(const qx2dPolyLine<T>&, T);                               \
    template qx2dContour<T> ShiftContourInWidth(const qx2dContour<T>&, T);                                   \
    template qx2dContour<T> ScaleContour(const qx2dContour<T>&, T);                                          \
    template qx2dContour<T> MirrorContour(const qx2dContour<T>&, bool);                                      \
    template qx2dContour<T> RotateContourDeg(const qx2dContour<T>&, T);                                      \
    template void TrimHorizontalEnds(qx2dContour<T>&);
QX_PROFILE_TRANSFORMATIONS(float)
QX_PROFILE_TRANSFORMATIONS(double)

} // namespace cadcam
