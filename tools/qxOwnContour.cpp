/*
 * Copies an outline's elements on construction and has its boxes computed at once. Scaling goes
 * through the same constructor, so its result keeps both properties.
 */
#include "tools/qxOwnContour.h"

#include "geometry/contour/qx2dContourTransformationVisitor.h"
#include "geometry/core/qxGeometryCopy.h"

namespace cadcam {

template<class T>
qxOwnContour<T>::qxOwnContour(const qx2dContour<T>& contour)
    : mContour(qxGeometryCopy::CopyGeometry2d(contour)) {
    // Called for what it leaves behind in the elements; without it the first reading threads would
    // compute the boxes.
    mContour.GetBoundingBox(); // asks every element
}

template<class T> void qxOwnContour<T>::Scale(double factor) {
    *this = qxOwnContour(ScaleContour(mContour, factor));
}

template<class T> qx2dContour<T> ScaleContour(const qx2dContour<T>& contour, double factor) {
    const T f = T(factor);
    // Scales about the origin, so an outline away from it moves too.
    return Transform2dContour(contour, qxMatrix3<T>({f, 0, 0, 0, f, 0, 0, 0, 1}));
}

template class qxOwnContour<float>;
template class qxOwnContour<double>;
template qx2dContour<float> ScaleContour(const qx2dContour<float>&, double);
template qx2dContour<double> ScaleContour(const qx2dContour<double>&, double);

} // namespace cadcam
