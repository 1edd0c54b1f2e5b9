/*
 * Meshes a convex body that is given by its bounding planes. The corners are found by intersecting
 * planes, and a convex hull turns them into triangles that share no points. Callers can merge
 * several such bodies and then weld the result, which joins equal corners and removes what
 * collapses.
 */
#include "tools/meshes/ConvexPlaneBody.h"

#include "geometry/utilities/WMAdapter.h"
#include "geometry/utilities/qxPlaneIntersector.h"

#include <algorithm>

namespace cadcam {

namespace {

using Point = qxTPoint3d<double>;
using Plane = qxTPlane<double>;
using Mesh = qxTMesh<double>;

constexpr double Tolerance = qxTraits<double>::Eps;

// Positive on the side the normal points to, which is outside the body. It is a true distance for
// unit normals.
double GetHeight(const Plane& plane, const Point& p) {
    return Dot(plane.normal, p) - plane.offset;
}

// Where three planes meet and no other one cuts the point off.
std::vector<Point> GetCorners(const std::vector<Plane>& planes) {
    // The work grows with the fourth power of the number of planes: 100 of them give 161700
    // triples, each tested against up to 100 planes. An apex where four planes meet can be found
    // four times, and these copies go into the hull too.
    std::vector<Point> corners;
    Point p;
    for (auto a = planes.begin(); a != planes.end(); ++a)
        for (auto b = a + 1; b != planes.end(); ++b)
            for (auto c = b + 1; c != planes.end(); ++c)
                if (intersect::qxPlaneIntersector<double>::IntersectThreePlanes(*a, *b, *c, p) &&
                    std::ranges::all_of(planes,
                                        [&](const Plane& plane) { return GetHeight(plane, p) <= Tolerance; }))
                    corners.push_back(p);
    return corners;
}

void RemoveUnusedPoints(Mesh& mesh) {
    std::vector<std::uint32_t> places(mesh.GetPoints().size());
    for (const auto& triangle : mesh.GetTriangles())
        for (const std::uint32_t point : triangle.point) places[point] = 1;
    Mesh::Points used;
    for (std::size_t i = 0; i < places.size(); ++i) {
        if (!places[i]) continue;
        // The mark becomes the point's new index. With point 1 of four unused, the marks 1, 0, 1,
        // 1 turn into 0, 0, 1, 2; the 0 of the unused point is not read again, as no triangle
        // refers to it.
        places[i] = std::uint32_t(used.size());
        used.push_back(mesh.GetPoints()[i]);
    }
    for (auto& triangle : mesh.GetTriangles())
        for (std::uint32_t& point : triangle.point) point = places[point];
    mesh.GetPoints().swap(used);
}

} // namespace

misc::qxAutoPointer<Mesh> MeshConvexPlaneBody(const std::vector<Plane>& planes, const Plane& junction,
                                              std::int32_t units, bool skipJunctionFaces) {
    Mesh::Points points;
    WMAdapter::ConvexHull3d(GetCorners(planes), points, 0.0);
    Mesh::Triangles triangles;
    for (std::uint32_t first = 0; first < points.size(); first += 3) {
        const auto isInJunction = [&](const Point& p) {
            return std::abs(GetHeight(junction, p)) <= Tolerance;
        };
        // A triangle that merely touches the junction with an edge or a corner stays.
        if (skipJunctionFaces && std::all_of(&points[first], &points[first] + 3, isInJunction)) continue;
        triangles.push_back({.point = {first, first + 1, first + 2}, .faceNormal = {}});
    }
    return misc::MakeAuto<Mesh>(points, triangles, units);
}

void WeldMeshPoints(Mesh& mesh, double squaredTolerance) {
    Mesh::Points unique;
    std::vector<std::uint32_t> places;
    for (const Point& point : mesh.GetPoints()) {
        const auto match = std::find_if(unique.rbegin(), unique.rend(), [&](const Point& other) {
            return SquaredDistance(point, other) <= squaredTolerance;
        });
        if (match != unique.rend()) {
            // Counts back from the reverse iterator: with five unique points a match on the last
            // gives 5 - 0 - 1 = 4.
            places.push_back(std::uint32_t(unique.rend() - match - 1));
        } else {
            places.push_back(std::uint32_t(unique.size()));
            unique.push_back(point);
        }
    }
    mesh.GetPoints().swap(unique);

    auto& triangles = mesh.GetTriangles();
    for (auto& triangle : triangles)
        for (std::uint32_t& point : triangle.point) point = places[point];
    std::erase_if(triangles, [](const auto& t) {
        return t.point[0] == t.point[1] || t.point[1] == t.point[2] || t.point[2] == t.point[0];
    });
    // Comes last, since the triangles dropped above may have been the last users of a point.
    RemoveUnusedPoints(mesh);
}

} // namespace cadcam
