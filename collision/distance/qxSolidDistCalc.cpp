/*
 * Creates the SOLID distance calculators and returns them through their general interfaces. The
 * results keep pointers to the arguments, so those have to outlive them.
 */
#include "collision/distance/qxSolidDistCalc.h"

#include "collision/solid/Factories.h"

namespace solid {

misc::qxAutoPointer<distcalc::qx3dIDistCalcMeshMesh<double>>
CreateDistCalcMeshMesh(const cadcam::qxTMesh<double>& first, const cadcam::qxTMesh<double>& second) {
    return misc::MakeAuto<qxSolidDistCalcMeshMesh>(first, second);
}

misc::qxAutoPointer<distcalc::qx3dIDistCalcMeshPoint<double>>
CreateDistCalcMeshPoint(const cadcam::qxTMesh<double>& mesh, const cadcam::qxTPoint3d<double>& point) {
    // Construction already asks for the point as an object, which fixes its coordinates. Changing
    // the point afterwards does not change the measured distance.
    return misc::MakeAuto<qxSolidDistCalcMeshPoint>(mesh, point);
}

misc::qxAutoPointer<distcalc::qx3dIDistCalcMeshLine<double>>
CreateDistCalcMeshLineSegment(const cadcam::qxTMesh<double>& mesh, const cadcam::qx3dLine<double>& line) {
    return misc::MakeAuto<qxSolidDistCalcMeshLineSegment>(mesh, line);
}

} // namespace solid
