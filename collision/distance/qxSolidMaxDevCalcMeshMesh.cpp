/*
 * Measures how far two meshes deviate from each other by taking the corners of one, finding their
 * distance from the other, and then doing the same with the roles exchanged. The larger result
 * counts. A corner is queried only when a cheap test against the last closest point can't rule it
 * out.
 */
#include "collision/distance/qxSolidMaxDevCalcMeshMesh.h"

#include "collision/solid/Factories.h"

#include <algorithm>

namespace solid {
namespace {

using Mesh = cadcam::qxTMesh<double>;

// A corner that is no farther from a known point of the other mesh than the deviation so far can't raise it.
double GetDeviation(const Mesh& mesh, qxSolidDistCalcMesh& other) {
    double deviation = 0;
    cadcam::qxTPoint3d<double> onOther;
    bool isFirst = true;
    for (std::size_t i = 0; i < mesh.GetTrianglesCount(); ++i)
        for (int k = 0; k < 3; ++k) {
            const auto corner = mesh.GetTrianglePoint(i, k);
            // With a deviation of 5, a corner 3 from onOther is at most 3 from the mesh and is
            // skipped. The first corner has no such point yet.
            if (!isFirst && !((corner - onOther).Length() > deviation)) continue;
            deviation = std::max(deviation, other.GetDistanceWithClosestPoint(corner, onOther));
            isFirst = false;
        }
    return deviation;
}

} // namespace

qxSolidMaxDevCalcMeshMesh::qxSolidMaxDevCalcMeshMesh(const Mesh& first, const Mesh& second)
    : qx3dDistCalcMeshMeshBase(first, second), mFromFirst(first, 1e6), mFromSecond(second, 1e6) {}

double qxSolidMaxDevCalcMeshMesh::GetDistance() {
    const double ofFirst = GetDeviation(GetFirstMesh(), mFromSecond);
    // One direction isn't enough: a small patch lying on a large mesh deviates by 0, the large
    // mesh from the patch by much more.
    return std::max(ofFirst, GetDeviation(GetSecondMesh(), mFromFirst));
}

double qxSolidMaxDevCalcMeshMesh::GetSquaredDistance() {
    const double deviation = GetDistance();
    return deviation * deviation;
}

misc::qxAutoPointer<distcalc::qx3dIDistCalcMeshMesh<double>> CreateMaxDevCalcMeshMesh(const Mesh& first,
                                                                                      const Mesh& second) {
    return misc::MakeAuto<qxSolidMaxDevCalcMeshMesh>(first, second);
}

} // namespace solid
