#pragma once
#include "geometry/core/qx2dGeometry.h"

#include <array>
#include <functional>

namespace cadcam {

using FlatRegionTriangle = std::array<std::uint32_t, 3>;

// What closed outlines enclose: the first and every second one from outside, whatever their order and
// direction.
template<class T> struct FlatRegion {
    std::vector<qxTPoint2d<T>> corners;        // each once
    std::vector<FlatRegionTriangle> triangles; // counter-clockwise
};

template<class T> FlatRegion<T> TriangulateRegion(std::vector<qx2dPolyLine<T>> outlines);

// The solid between triangles and their copies below, whose corners are counted on from the given number.
// When the caller's mesh would leave out one of them for its lack of area, both are left out, and walls stand
// around the gap.
std::vector<FlatRegionTriangle>
ExtrudeTriangles(const std::vector<FlatRegionTriangle>&, std::uint32_t cornerCount,
                 const std::function<bool(const FlatRegionTriangle&)>& hasArea);

extern template FlatRegion<float> TriangulateRegion(std::vector<qx2dPolyLine<float>>);
extern template FlatRegion<double> TriangulateRegion(std::vector<qx2dPolyLine<double>>);

} // namespace cadcam
