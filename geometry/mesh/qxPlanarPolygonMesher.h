#pragma once
#include "geometry/mesh/qxTMesh.h"

namespace cadcam {

// Meshes of polygons that lie in a plane of space. Points off the plane throw, and so do outlines that cross
// themselves.
template<class T> struct qxPlanarPolygonMesher {
    using Point = qxTPoint3d<T>;
    using Points = std::vector<Point>;
    using MeshPtr = misc::qxAutoPointer<qxTMesh<T>>;
    using Indices = std::vector<std::uint64_t>;

    // What outlines enclose, holes left out, moved along the direction by the offset. Outlines may be open
    // and run either way; points that hardly matter are left out. The mesh faces upwards, or to either side
    // when the plane is upright, and gets the direction as its only vertex normal.
    static MeshPtr CreateMeshFromPlanarContours(const std::vector<Points>& outlines, const Point& direction,
                                                T offset, T tolerance, std::int32_t units);
    // The solid between two such places. It faces outwards when the first offset lies below the second, as
    // seen from the side that the flat mesh faces, and inwards otherwise.
    static MeshPtr CreateExtrudedMeshFromContours(const std::vector<Points>& outlines, const Point& direction,
                                                  T offsetTop, T offsetBottom, T tolerance,
                                                  std::int32_t units);

    // Each polygon has a number of outlines, the holes after the outer one, and each of these a number of
    // corners, which are indices of points, and of normals unless there are none of these. The mesh keeps the
    // indices. Triangles run as their outer outline does. All polygons but triangles lie in one plane.
    static MeshPtr CreateMeshFromPolygons(const Indices& outlineCounts, const Indices& cornerCounts,
                                          const Indices& pointIndices, const Points& points,
                                          const Indices& normalIndices, const Points& normals,
                                          std::int32_t units);
};

extern template struct qxPlanarPolygonMesher<float>;
extern template struct qxPlanarPolygonMesher<double>;

} // namespace cadcam
