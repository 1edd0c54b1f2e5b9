/*
 * Checks that a polyline can become a solid object, then leaves the closest-point calculation to
 * the geometry library; the factories return this behind the 2D and 3D interfaces.
 */
#include "collision/distance/qxSolidDistCalcPolyLine.h"

#include "collision/solid/Conversion.h"
#include "collision/solid/Factories.h"

namespace solid {

template<class PolyLine>
double qxSolidDistCalcPolyLine<PolyLine>::CalcClosestPoint(const TPoint& point, TPoint& closest,
                                                           double& parameter, std::size_t& segment) const {
    // A refusal comes before the output arguments are touched; the check is repeated at every
    // query.
    CheckIsConvertible(this->GetPolyLine());
    return cadcam::qxDistCalcPolyLine<PolyLine>(this->GetPolyLine())
        .CalcClosestPoint(point, closest, parameter, segment);
}

// The header declares these two extern, so their code must be generated here.
template class qxSolidDistCalcPolyLine<cadcam::qx2dPolyLine<double>>;
template class qxSolidDistCalcPolyLine<cadcam::qx3dPolyLine<double>>;

misc::qxAutoPointer<cadcam::qx2dIDistCalcPolyLine<double>>
Create2dDistCalcPolyLine(const cadcam::qx2dPolyLine<double>& line) {
    return misc::MakeAuto<qx2dSolidDistCalcPolyLine>(line);
}
misc::qxAutoPointer<distcalc::qx3dIDistCalcPolyLine<double>>
Create3dDistCalcPolyLine(const cadcam::qx3dPolyLine<double>& line) {
    return misc::MakeAuto<qx3dSolidDistCalcPolyLine>(line);
}

} // namespace solid
