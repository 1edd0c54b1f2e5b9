#pragma once
#include "collision/distance/qxSolidDistCalcMesh.h"

namespace solid {

// The largest distance of a corner of either mesh from the other mesh.
class qxSolidMaxDevCalcMeshMesh : public distcalc::qx3dDistCalcMeshMeshBase<double> {
public:
    qxSolidMaxDevCalcMeshMesh(const cadcam::qxTMesh<double>& first, const cadcam::qxTMesh<double>& second);
    double GetDistance() override;
    double GetSquaredDistance() override;

private:
    qxSolidDistCalcMesh mFromFirst, mFromSecond;
};

} // namespace solid
