#pragma once
#include "geometry/mesh/qxTMesh.h"

namespace cadcam {

// Collects loose triangles, each with points of its own, for qxContainerMesh::AssignWeldingPoints.
template<class T> class qxTMeshBuilder {
public:
    using Point = qxTPoint3d<T>;
    using Triangle = qxTTriangle<T, Point, Point>;

    explicit qxTMeshBuilder(T tolerance);

    // False for a triangle without area or with corners within the tolerance of each other; throws when a
    // coordinate is out of range.
    bool IsValidTriangle(const Point& p0, const Point& p1, const Point& p2) const;
    // Seen from the second corner: rounding may tell otherwise at another one. Throws as well.
    static bool HasArea(const Point& p0, const Point& p1, const Point& p2);
    // Leaves triangles without area out. Those with corners near each other go when these are welded: left
    // out here, they would open the mesh where the corners stay apart.
    void AddTriangle(const Point& p0, const Point& p1, const Point& p2, const Point& normal);

    misc::qxAutoPointer<std::vector<Triangle>> triangles;
    misc::qxAutoPointer<std::vector<Point>> points;
    misc::qxAutoPointer<std::vector<Point>> normals;
    T tolerance;
};

extern template class qxTMeshBuilder<float>;
extern template class qxTMeshBuilder<double>;

} // namespace cadcam
using cadcam::qxTMeshBuilder;
