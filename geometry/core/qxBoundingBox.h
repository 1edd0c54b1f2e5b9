#pragma once
#include "geometry/core/qxTPoint.h"

#include <algorithm>

namespace cadcam {

// Axis-parallel boxes. A default one is empty: adding a point or a box to it gives that point or box.
template<class T> struct qx2dBoundingBox {
    static constexpr T Huge = qxTraits<T>::Huge;

    qxTPoint2d<T> min{Huge, Huge}, max{-Huge, -Huge};

    qx2dBoundingBox() = default;
    qx2dBoundingBox(const qxTPoint2d<T>& corner, const qxTPoint2d<T>& opposite) {
        Add(corner);
        Add(opposite);
    }

    bool operator==(const qx2dBoundingBox&) const = default;
    bool IsInitialized() const { return !(*this == qx2dBoundingBox()); }
    void Add(const qxTPoint2d<T>& p) {
        min = {std::min(min.x, p.x), std::min(min.y, p.y)};
        max = {std::max(max.x, p.x), std::max(max.y, p.y)};
    }
    void Add(const qx2dBoundingBox& box) {
        min = {std::min(min.x, box.min.x), std::min(min.y, box.min.y)};
        max = {std::max(max.x, box.max.x), std::max(max.y, box.max.y)};
    }
    // The size of an empty box throws.
    qxTPoint2d<T> GetSize() const;
    T GetDiagonalLength() const;
    // Grows the box on every side; one that shrinks to less than nothing becomes empty.
    void Inflate(T distance);
    static bool IsOverlapping(const qx2dBoundingBox& a, const qx2dBoundingBox& b, T tolerance) {
        return !(b.min.x - tolerance > a.max.x || b.min.y - tolerance > a.max.y ||
                 a.min.x - tolerance > b.max.x || a.min.y - tolerance > b.max.y);
    }
};

template<class T> struct qx3dBoundingBox {
    static constexpr T Huge = qxTraits<T>::Huge;

    qxTPoint3d<T> min{Huge, Huge, Huge}, max{-Huge, -Huge, -Huge};

    qx3dBoundingBox() = default;
    qx3dBoundingBox(const qxTPoint3d<T>& corner, const qxTPoint3d<T>& opposite) {
        Add(corner);
        Add(opposite);
    }

    bool operator==(const qx3dBoundingBox&) const = default;
    bool IsInitialized() const { return !(*this == qx3dBoundingBox()); }
    void Add(const qxTPoint3d<T>& p) {
        min = {std::min(min.x, p.x), std::min(min.y, p.y), std::min(min.z, p.z)};
        max = {std::max(max.x, p.x), std::max(max.y, p.y), std::max(max.z, p.z)};
    }
    void Add(const qx3dBoundingBox& box) {
        min = {std::min(min.x, box.min.x), std::min(min.y, box.min.y), std::min(min.z, box.min.z)};
        max = {std::max(max.x, box.max.x), std::max(max.y, box.max.y), std::max(max.z, box.max.z)};
    }
    // The size and the volume of an empty box throw.
    qxTPoint3d<T> GetSize() const;
    T GetSizeZ() const { return GetSize().z; }
    T GetVolume() const;
};

extern template struct qx2dBoundingBox<float>;
extern template struct qx2dBoundingBox<double>;
extern template struct qx3dBoundingBox<float>;
extern template struct qx3dBoundingBox<double>;

} // namespace cadcam
using cadcam::qx2dBoundingBox;
using cadcam::qx3dBoundingBox;
