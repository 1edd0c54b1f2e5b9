#pragma once
#include "collision/solid/qxCollSolidObjectFactory.h"
#include "geometry/mesh/qxTMeshBuilder.h"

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

inline ObjectPtr Place(const ObjectPtr& object, const Matrix& placement) {
    object->placement = placement;
    object->Update();
    return object;
}

// A wavy plate of size by size cells of unit length about the plane z = 0.
inline qxTMesh<double> Plate(int size, double wave = 0.2) {
    qxTMeshBuilder<double> builder(1e-12);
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
