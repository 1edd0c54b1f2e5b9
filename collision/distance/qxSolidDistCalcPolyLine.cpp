#include "collision/distance/qxSolidDistCalcPolyLine.h"

#include "collision/solid/Conversion.h"
#include "collision/solid/Factories.h"

#include <optional>

namespace solid {
namespace {

constexpr double LargestDistance = 1e6;
constexpr double ProbeMargin = 0.001; // so that a ball as large as the distance touches for certain

cadcam::qx3dPoint<double> Lift(const cadcam::qxTPoint2d<double>& p) {
    return {p.x, p.y, 0};
}
cadcam::qx3dPoint<double> Lift(const cadcam::qxTPoint3d<double>& p) {
    return cadcam::qx3dPoint<double>(p);
}

// A segment of the line that a ball around the point touches.
std::optional<std::size_t> FindTouchedSegment(const ObjectPtr& line, const ObjectPtr& point, double radius) {
    DT_SetMargin(AsSolid(point).GetKernelObject(), radius);
    auto* contact = new collision::qxCollEventGet<double>;
    const CollEventPtr receiver(contact);
    if (!CreateCollChecker(line, point, receiver, std::vector<double>{0.0})->Check()) return {};
    return contact->GetFirstComponent();
}

} // namespace

template<class PolyLine>
double qxSolidDistCalcPolyLine<PolyLine>::CalcClosestPoint(const TPoint& point, TPoint& closest,
                                                           double& parameter, std::size_t& segment) const {
    const PolyLine& polyLine = this->GetPolyLine();
    const ObjectPtr line = ConvertGeometry(polyLine, {}), query = ConvertGeometry(Lift(point), {});
    cadcam::qxTPoint3d<double> onLine, onQuery;
    const double distance =
        DT_GetClosestPair(AsSolid(line).GetKernelObject(), AsSolid(query).GetKernelObject(), LargestDistance,
                          onLine.Data(), onQuery.Data());
    if (distance < LargestDistance)
        if (const auto touched = FindTouchedSegment(line, query, distance + ProbeMargin)) {
            segment = *touched;
            const auto& points = polyLine.GetPoints();
            const PolyLine alone({points[segment], points[segment + 1]});
            std::size_t zero;
            cadcam::qxDistCalcPolyLine<PolyLine>(alone).CalcClosestPoint(point, closest, parameter, zero);
            return distance;
        }
    return cadcam::qxDistCalcPolyLine<PolyLine>(polyLine).CalcClosestPoint(point, closest, parameter,
                                                                           segment);
}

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
