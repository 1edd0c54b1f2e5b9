/*
 * Gives the tests of solids short ways to make and move objects, a mesh to test with, and slow but
 * simple distances to compare results with. The distance functions build on each other, from
 * segment to triangle to mesh, and expect the point in the same frame as the mesh.
 */
#pragma once
#include "collision/solid/qxCollSolidObjectFactory.h"
#include "geometry/mesh/qxTMeshBuilder.h"

#include <algorithm>
#include <cmath>
#include <gtest/gtest.h>

using Point = qxTPoint3d<double>;
using Matrix = qxMatrix4<double>;
using solid::ObjectPtr;

inline misc::qxAutoPointer<qx3dPoint<double>> At(double x, double y, double z) {
    return misc::MakeAuto<qx3dPoint<double>>(x, y, z);
}

inline ObjectPtr Make(const qx3dObject<double>& source) {
    return solid::qxCollSolidObjectFactory().CreateFrom3dObject(source, "part");
}

// Changes the object it is given and returns the same one, so calls can be nested; everyone who
// holds the object sees the move.
inline ObjectPtr Place(const ObjectPtr& object, const Matrix& placement) {
    object->placement = placement;
    object->Update();
    return object;
}

// A wavy plate of size by size cells of unit length about the plane z = 0.
inline qxTMesh<double> Plate(int size, double wave = 0.2) {
    qxTMeshBuilder<double> builder(1e-12);
    // Neighbouring cells compute a common corner from the same i and j, so the copies are equal
    // and can be welded.
    const auto corner = [wave](int i, int j) { return Point(i, j, wave * std::sin(i) * std::cos(j)); };
    for (int i = 0; i < size; ++i)
        for (int j = 0; j < size; ++j) {
            builder.AddTriangle(corner(i, j), corner(i + 1, j), corner(i + 1, j + 1), {0, 0, 1});
            builder.AddTriangle(corner(i, j), corner(i + 1, j + 1), corner(i, j + 1), {0, 0, 1});
        }
    qxTMesh<double> mesh(1);
    mesh.AssignWeldingPoints(builder);
    return mesh;
}

// By brute force.
inline double DistanceToSegment(const Point& p, const Point& a, const Point& b) {
    // The position of the foot of the perpendicular, 0 at a and 1 at b. The ends must differ, or
    // this divides by zero.
    const double t = Dot(p - a, b - a) / (b - a).Length2();
    return (a + (b - a) * std::clamp(t, 0., 1.) - p).Length();
}

inline double DistanceToTriangle(const Point& p, const Point& a, const Point& b, const Point& c) {
    const Point normal = Cross(b - a, c - a);
    // The normal comes from the same order of corners, so this works for either winding.
    const auto isInside = [&](const Point& from, const Point& to) {
        return Dot(Cross(to - from, p - from), normal) >= 0;
    };
    if (isInside(a, b) && isInside(b, c) && isInside(c, a))
        return std::abs(Dot(p - a, normal)) / normal.Length();
    // The foot of the perpendicular lies outside, so the nearest point is on an edge.
    return std::min({DistanceToSegment(p, a, b), DistanceToSegment(p, b, c), DistanceToSegment(p, c, a)});
}

inline double DistanceToMesh(const Point& p, const qxTMesh<double>& mesh) {
    // Also the result for a mesh without triangles.
    double nearest = 1e300;
    for (std::size_t i = 0; i < mesh.GetTrianglesCount(); ++i)
        nearest =
            std::min(nearest, DistanceToTriangle(p, mesh.GetTrianglePoint(i, 0), mesh.GetTrianglePoint(i, 1),
                                                 mesh.GetTrianglePoint(i, 2)));
    return nearest;
}
