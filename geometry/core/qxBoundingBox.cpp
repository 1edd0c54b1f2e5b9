#include "geometry/core/qxBoundingBox.h"

namespace cadcam {

template<class T> qxTPoint2d<T> qx2dBoundingBox<T>::GetSize() const {
    if (!IsInitialized()) throw misc::qxException(0, "Uninitialized bounding box used");
    return max - min;
}

template<class T> T qx2dBoundingBox<T>::GetDiagonalLength() const {
    return GetSize().Length();
}

template<class T> void qx2dBoundingBox<T>::Inflate(T distance) {
    if (!IsInitialized()) return;
    const qxTPoint2d<T> margin(distance, distance);
    min -= margin;
    max += margin;
    if (max.x < min.x || max.y < min.y) *this = {};
}

template<class T> qxTPoint3d<T> qx3dBoundingBox<T>::GetSize() const {
    if (!IsInitialized()) throw misc::qxException(0, "Uninitialized bounding box used");
    return max - min;
}

template<class T> T qx3dBoundingBox<T>::GetVolume() const {
    const qxTPoint3d<T> size = GetSize();
    return size.x * size.y * size.z;
}

template struct qx2dBoundingBox<float>;
template struct qx2dBoundingBox<double>;
template struct qx3dBoundingBox<float>;
template struct qx3dBoundingBox<double>;

} // namespace cadcam
