#pragma once
#include "collision/distance/DistCalc.h"
#include "collision/distance/qxSolidObject.h"

namespace solid {

// The closest points of the last queries lie on the mesh, so none of it that is farther away than the nearest
// of them has to be searched.
class qxSolidDistCalcMesh : public distcalc::qx3dDistCalcMeshBase<double> {
public:
    // The bound is that of the first query.
    qxSolidDistCalcMesh(const cadcam::qxTMesh<double>& mesh, const double& bound);

    // These three throw.
    std::size_t GetClosestTriangle(const Point&) override;
    Point GetClosestNormal(const Point&) override;
    double GetSignedDistance(const Point&) override;

    double GetDistanceWithClosestPoint(const Point&, Point& onMesh) override;
    double GetDistance(const Point&) override;
    double GetSquaredDistance(const Point&) override;

private:
    double GetBound(const Point&) const;
    bool Search(double bound, double& distance, Point& onMesh);
    void Remember(const Point& onMesh);

    qxSolidMesh mMesh;
    const cadcam::qx3dPoint<double> mOrigin;
    qxSolidPoint mQuery; // moves to where it is needed
    const double mFirstBound;
    std::vector<Point> mRecentPoints;
    std::size_t mNextSlot = 0;
};

} // namespace solid
