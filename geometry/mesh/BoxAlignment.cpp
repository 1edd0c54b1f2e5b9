/*
 * Rotates a mesh in place so that it lies along its axis-parallel box, provided the box's faces
 * end up about as well covered as before, or better. The area of the triangles lying on each face
 * is summed for the mesh as it stands, and again after a rotation from the oriented box
 * calculator. If the second coverage falls short, the mesh is turned back.
 */
#include "geometry/mesh/BoxAlignment.h"

#include "geometry/mesh/qxOrientedBoxCalculator.h"

#include <algorithm>

namespace cadcam {
namespace {

using Mesh = qxTMesh<double>;
using Point = qxTPoint3d<double>;

// Which face of the box a triangle lies on, or -1.
class FaceFinder {
public:
    // The tolerance is a share of each side: 0.01 of a box of 100 x 10 x 1 allows 1, 0.1 and 0.01.
    FaceFinder(const qx3dBoundingBox<double>& box, double relativeTolerance)
        : mBox(box), mTolerance(box.GetSize() * relativeTolerance) {}
    // All three corners must be near the same plane. The first match wins, so in a box that is
    // flat in z no triangle gets as far as face 5.
    int operator()(const Point (&corners)[3]) const {
        for (int face = 0; face < 6; ++face) {
            const int axis = face / 2;
            // Face 3 gives axis 1 and the maximum, so the y maximum.
            const double plane = (face % 2 ? mBox.max : mBox.min).Data()[axis];
            const auto isNear = [&](const Point& p) {
                return std::abs(p.Data()[axis] - plane) <= mTolerance.Data()[axis];
            };
            if (isNear(corners[0]) && isNear(corners[1]) && isNear(corners[2])) return face;
        }
        return -1;
    }

private:
    qx3dBoundingBox<double> mBox;
    Point mTolerance;
};

// Calls the function with the face and the area of each triangle that lies on one, until it returns true.
template<class F> bool FindOnFaces(const Mesh& mesh, double relativeTolerance, const F& isDone) {
    const FaceFinder findFace(mesh.GetBoundingBox(), relativeTolerance);
    for (std::size_t i = 0; i < mesh.GetTrianglesCount(); ++i) {
        const Point corners[3] = {mesh.GetTrianglePoint(i, 0), mesh.GetTrianglePoint(i, 1),
                                  mesh.GetTrianglePoint(i, 2)};
        const int face = findFace(corners);
        if (face >= 0 && isDone(face, Cross(corners[1] - corners[0], corners[2] - corners[0]).Length() / 2))
            return true;
    }
    return false;
}

bool IsIdentity(const qxMatrix<double, 4, 4>& m) {
    constexpr double tolerance = 1e-5;
    const qxMatrix<double, 4, 4> identity;
    return std::equal(std::begin(m.m), std::end(m.m), std::begin(identity.m),
                      [](double a, double b) { return std::abs(a - b) <= tolerance; });
}

} // namespace

qxBoxFaceCoverage::qxBoxFaceCoverage(const qx3dBoundingBox<double>& box) {
    const Point size = box.GetSize();
    // A face across x spans y and z: a size of 2, 3, 4 gives 12, 8 and 6.
    const double areas[3] = {size.y * size.z, size.x * size.z, size.x * size.y};
    for (int face = 0; face < 6; ++face) faces[face].SetFaceArea(areas[face / 2]);
}

double qxBoxFaceCoverage::GetCoveredSum() const {
    double sum = 0;
    for (const qxFaceCoverage& face : faces) sum += face.GetCoveredArea();
    return sum;
}

double qxBoxFaceCoverage::GetAreaSum() const {
    double sum = 0;
    for (const qxFaceCoverage& face : faces) sum += face.GetFaceArea();
    return sum;
}

int qxBoxFaceCoverage::CountCoveredFaces(double threshold) const {
    return int(std::count_if(std::begin(faces), std::end(faces), [threshold](const qxFaceCoverage& face) {
        return face.GetRatio() >= threshold;
    }));
}

// Both conditions must hold: a unit cube needs 1.5 of its 6 covered, and four faces that reach the
// threshold.
bool qxBoxFaceCoverage::IsBoxLike(double threshold) const {
    constexpr double smallestPart = 0.25;
    constexpr int fewestFaces = 4;
    return GetCoveredSum() >= smallestPart * GetAreaSum() && CountCoveredFaces(threshold) >= fewestFaces;
}

bool AlignBoxLikeMesh(double relativeTolerance, Mesh& mesh, qxMatrix<double, 4, 4>& placement) {
    constexpr double minimalReduction = 0.05f, margin = 0.01;
    const Mesh& readOnly = mesh;
    qxBoxFaceCoverage before(readOnly.GetBoundingBox());
    // Never asks to stop, so every triangle is counted.
    FindOnFaces(mesh, relativeTolerance, [&before](int face, double area) {
        before.faces[face].AddCovered(area);
        return false;
    });
    if (before.IsBoxLike(relativeTolerance)) return false;
    const qxMatrix<double, 4, 4> rotation =
        qxOrientedBoxCalculator<double>(minimalReduction).GetRotation(readOnly);
    if (IsIdentity(rotation)) return false;
    const qxMatrix<double, 4, 4> back = rotation.GetInverse();

    Transform(mesh, rotation);
    const Point size = readOnly.GetBoundingBox().GetSize();
    const double surface = 2 * (size.x * size.y + size.y * size.z + size.x * size.z);
    double covered = 0;
    // Stops at the first triangle that brings the share within the margin: where it was 0.50
    // before, 0.49 is enough.
    const bool isBetter = FindOnFaces(mesh, relativeTolerance, [&](int, double area) {
        covered += area;
        return covered / surface >= before.GetRatio() - margin;
    });
    // The placement is written only on success; otherwise the mesh goes back to its place, up to
    // rounding.
    if (isBetter)
        placement = back;
    else
        Transform(mesh, back);
    return isBetter;
}

} // namespace cadcam
