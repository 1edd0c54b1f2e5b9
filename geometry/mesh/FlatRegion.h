#pragma once
#include "geometry/core/qx2dGeometry.h"

#include <array>

namespace cadcam {

// What closed outlines enclose: the first and every second one from outside, whatever their order and
// direction.
template<class T> struct FlatRegion {
    std::vector<qxTPoint2d<T>> corners;                  // each once
    std::vector<std::array<std::uint32_t, 3>> triangles; // counter-clockwise
    std::vector<std::array<std::uint32_t, 2>> sides;     // with the region to the left
};

template<class T> FlatRegion<T> TriangulateRegion(std::vector<qx2dPolyLine<T>> outlines);

extern template FlatRegion<float> TriangulateRegion(std::vector<qx2dPolyLine<float>>);
extern template FlatRegion<double> TriangulateRegion(std::vector<qx2dPolyLine<double>>);

} // namespace cadcam
