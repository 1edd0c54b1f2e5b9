#pragma once
#include "geometry/mesh/qxTMesh.h"

namespace cadcam {

// How much of one face of a box the triangles of a mesh cover.
class qxFaceCoverage {
public:
    qxFaceCoverage() = default;
    qxFaceCoverage(double covered, double face) : mCovered(covered), mFace(face) {}
    double GetCoveredArea() const { return mCovered; }
    double GetFaceArea() const { return mFace; }
    double GetRatio() const { return mCovered / mFace; }
    void SetCoveredArea(double area) { mCovered = area; }
    void SetFaceArea(double area) { mFace = area > 1.000001 * SmallestFace ? area : SmallestFace; }
    void AddCovered(double area) { mCovered = mCovered + area < mFace ? mCovered + area : mFace; }

private:
    static constexpr double SmallestFace = 1e-6; // so that none is 0
    double mCovered = 0, mFace = SmallestFace;
};

struct qxBoxFaceCoverage {
    qxFaceCoverage faces[6]; // x minimum, x maximum, y minimum and so on

    explicit qxBoxFaceCoverage(const qx3dBoundingBox<double>&);
    double GetCoveredSum() const;
    double GetAreaSum() const;
    double GetRatio() const { return GetCoveredSum() / GetAreaSum(); }
    int CountCoveredFaces(double threshold) const;
    bool IsBoxLike(double threshold) const;
};

// Turns a mesh that is much like a box but stands askew, so that it fills its axis-parallel box. True when it
// did: the placement carries the mesh back to where it was.
bool AlignBoxLikeMesh(double relativeTolerance, qxTMesh<double>& mesh, qxMatrix<double, 4, 4>& placement);

} // namespace cadcam
