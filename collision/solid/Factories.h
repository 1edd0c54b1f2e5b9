#pragma once
#include "collision/objects/CollInterfaces.h"
#include "collision/objects/qxCollEvent.h"
#include "geometry/mesh/qxTMesh.h"

#include <vector>

// What the calculators can do stands in collision/distance/DistCalc.h.
namespace cadcam {
template<class T> class qx3dICollisionDeterminator;
template<class T> class qx2dIDistCalcPolyLine;
} // namespace cadcam
namespace distcalc {
template<class T> class qx3dIDistCalcPolyLine;
template<class T> class qx3dIDistCalcMesh;
template<class T> class qx3dIDistCalcMeshMesh;
template<class T> class qx3dIDistCalcMeshPoint;
template<class T> class qx3dIDistCalcMeshLine;
} // namespace distcalc

// The way to the collision engine for the rest of the library.
namespace solid {

using CheckerPtr = misc::qxAutoPointer<collision::qxCollChecker<double>>;
using CollObjectPtr = misc::qxAutoPointer<collision::qxCollObject<double>>;
using CollEventPtr = misc::qxAutoPointer<collision::qxCollEvent<double>>;

// One level for each safety distance, which counts twice; a point holds the distances along the three axes.
// With a receiver the distances are left out.
CheckerPtr CreateCollChecker(const CollObjectPtr& first, const CollObjectPtr& second, const CollEventPtr&,
                             const std::vector<double>& safetyDistances);
CheckerPtr CreateCollChecker(const CollObjectPtr& first, const CollObjectPtr& second, const CollEventPtr&,
                             const std::vector<cadcam::qxTPoint3d<double>>& safetyDistances);
CheckerPtr CreateCollChecker(const CollObjectPtr& first, const CollObjectPtr& second,
                             const std::vector<double>& safetyDistances);
CheckerPtr CreateCollChecker(const CollObjectPtr& first, const CollObjectPtr& second,
                             const std::vector<cadcam::qxTPoint3d<double>>& safetyDistances);

misc::qxAutoPointer<collision::qxCollObjectFactory<double>> CreateCollObjectFactory();
misc::qxAutoPointer<collision::qxCollScene<double>> CreateCollScene();
misc::qxAutoPointer<collision::qxCollComplexChecker<double>> CreateCollComplexChecker();

// These read their arguments for as long as they live.
misc::qxAutoPointer<cadcam::qx3dICollisionDeterminator<double>>
CreateCollisionDeterminator(const cadcam::qx3dObject<double>& first,
                            const cadcam::qx3dObject<double>& second);
misc::qxAutoPointer<cadcam::qx2dIDistCalcPolyLine<double>>
Create2dDistCalcPolyLine(const cadcam::qx2dPolyLine<double>&);
misc::qxAutoPointer<distcalc::qx3dIDistCalcPolyLine<double>>
Create3dDistCalcPolyLine(const cadcam::qx3dPolyLine<double>&);
misc::qxAutoPointer<distcalc::qx3dIDistCalcMesh<double>> CreateDistCalcMesh(const cadcam::qxTMesh<double>&);
misc::qxAutoPointer<distcalc::qx3dIDistCalcMeshMesh<double>>
CreateDistCalcMeshMesh(const cadcam::qxTMesh<double>& first, const cadcam::qxTMesh<double>& second);
misc::qxAutoPointer<distcalc::qx3dIDistCalcMeshPoint<double>>
CreateDistCalcMeshPoint(const cadcam::qxTMesh<double>&, const cadcam::qxTPoint3d<double>&);
misc::qxAutoPointer<distcalc::qx3dIDistCalcMeshLine<double>>
CreateDistCalcMeshLineSegment(const cadcam::qxTMesh<double>&, const cadcam::qx3dLine<double>&);
// The distance that it answers is the largest deviation of either mesh from the other.
misc::qxAutoPointer<distcalc::qx3dIDistCalcMeshMesh<double>>
CreateMaxDevCalcMeshMesh(const cadcam::qxTMesh<double>& first, const cadcam::qxTMesh<double>& second);

} // namespace solid
