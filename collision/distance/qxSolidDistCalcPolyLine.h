/*
 * Adapts a closest-point calculation for polylines to the 2D and 3D distance interfaces. A
 * template does the work for either dimension, and two thin classes, one per dimension, derive
 * from the interface bases and forward GetDistance to a calculator built from the same line. The
 * return value and the three outputs pass through unchanged.
 */
#pragma once
#include "collision/distance/DistCalc.h"
#include "geometry/utilities/qxDistCalcPolyLine.h"

namespace solid {

// Refuses the polylines that can't become solid objects.
template<class PolyLine> class qxSolidDistCalcPolyLine : public cadcam::qxDistCalcPolyLineBase<PolyLine> {
public:
    using typename cadcam::qxIDistCalcPolyLine<PolyLine>::TPoint;

    using cadcam::qxDistCalcPolyLineBase<PolyLine>::qxDistCalcPolyLineBase;
    // The definition is in the source file, so another PolyLine type needs an instantiation there.
    double CalcClosestPoint(const TPoint&, TPoint& closest, double& parameter,
                            std::size_t& segment) const override;
};

extern template class qxSolidDistCalcPolyLine<cadcam::qx2dPolyLine<double>>;
extern template class qxSolidDistCalcPolyLine<cadcam::qx3dPolyLine<double>>;

class qx2dSolidDistCalcPolyLine : public cadcam::qx2dDistCalcPolyLineBase<double> {
public:
    explicit qx2dSolidDistCalcPolyLine(const cadcam::qx2dPolyLine<double>& line)
        : qx2dDistCalcPolyLineBase(line), mCalculator(line) {}
    double GetDistance(const cadcam::qxTPoint2d<double>& point, cadcam::qxTPoint2d<double>& onLine,
                       double& parameter, std::size_t& segment) const override {
        return mCalculator.CalcClosestPoint(point, onLine, parameter, segment);
    }

private:
    // Built from the line given to the base, so both work on one source.
    qxSolidDistCalcPolyLine<cadcam::qx2dPolyLine<double>> mCalculator;
};

class qx3dSolidDistCalcPolyLine : public distcalc::qx3dDistCalcPolyLineBase<double> {
public:
    explicit qx3dSolidDistCalcPolyLine(const cadcam::qx3dPolyLine<double>& line)
        : qx3dDistCalcPolyLineBase(line), mCalculator(line) {}
    double GetDistance(const cadcam::qxTPoint3d<double>& point, cadcam::qxTPoint3d<double>& onLine,
                       double& parameter, std::size_t& segment) const override {
        return mCalculator.CalcClosestPoint(point, onLine, parameter, segment);
    }

private:
    qxSolidDistCalcPolyLine<cadcam::qx3dPolyLine<double>> mCalculator;
};

} // namespace solid
