#include "geometry/core/qxGeometryCopy.h"

namespace cadcam {
namespace qxGeometryCopy {
namespace {

template<class Visitor, class Geometry> auto CopyWith(const Geometry& geometry) {
    Visitor visitor;
    geometry.AcceptVisitor(visitor);
    return visitor.GetResult();
}

} // namespace

template<class T> misc::qxAutoPointer<qx2dGeometry<T>> CopyGeometry2dPtr(const qx2dGeometry<T>& g) {
    return CopyWith<qx2dGeometryCopyVisitor<T, misc::qxAutoPointer>>(g);
}
template<class T> boost::shared_ptr<qx2dGeometry<T>> CopyGeometry2dShared(const qx2dGeometry<T>& g) {
    return CopyWith<qx2dGeometryCopyVisitor<T, boost::shared_ptr>>(g);
}
template<class T> misc::qxAutoPointer<qx3dGeometry<T>> CopyGeometry3dPtr(const qx3dGeometry<T>& g) {
    return CopyWith<qx3dGeometryCopyVisitor<T, misc::qxAutoPointer>>(g);
}
template<class T> boost::shared_ptr<qx3dGeometry<T>> CopyGeometry3dShared(const qx3dGeometry<T>& g) {
    return CopyWith<qx3dGeometryCopyVisitor<T, boost::shared_ptr>>(g);
}
template<class T> qx2dContour<T> CopyGeometry2d(const qx2dContour<T>& contour) {
    qx2dGeometryCopyVisitor<T, misc::qxAutoPointer> visitor;
    return qx2dContour<T>(contour, visitor);
}
template<class T> qx3dContour<T> CopyGeometry3d(const qx3dContour<T>& contour) {
    qx3dGeometryCopyVisitor<T, misc::qxAutoPointer> visitor;
    return qx3dContour<T>(contour, visitor);
}

#define QX_INSTANTIATE(T)                                                                                    \
    template misc::qxAutoPointer<qx2dGeometry<T>> CopyGeometry2dPtr(const qx2dGeometry<T>&);                 \
    template boost::shared_ptr<qx2dGeometry<T>> CopyGeometry2dShared(const qx2dGeometry<T>&);                \
    template misc::qxAutoPointer<qx3dGeometry<T>> CopyGeometry3dPtr(const qx3dGeometry<T>&);                 \
    template boost::shared_ptr<qx3dGeometry<T>> CopyGeometry3dShared(const qx3dGeometry<T>&);                \
    template qx2dContour<T> CopyGeometry2d(const qx2dContour<T>&);                                           \
    template qx3dContour<T> CopyGeometry3d(const qx3dContour<T>&);
QX_INSTANTIATE(float)
QX_INSTANTIATE(double)
#undef QX_INSTANTIATE

} // namespace qxGeometryCopy
} // namespace cadcam
