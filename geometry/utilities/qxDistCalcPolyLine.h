#pragma once
#include "geometry/core/qx3dGeometry.h"

namespace cadcam {

// The distance of points from one polyline, in the plane or in space, which must outlive the calculator.
template<class TPolyLine> class qxIDistCalcPolyLine {
public:
    using TPoint = std::remove_cvref_t<decltype(std::declval<TPolyLine>().GetPoints().front())>;
    using T = decltype(TPoint::x);

    virtual ~qxIDistCalcPolyLine() = default;
    virtual const TPolyLine& GetPolyLine() const = 0;
    // The parameter runs from 0 to 1 along the segment.
    virtual T CalcClosestPoint(const TPoint& point, TPoint& closest, T& parameter,
                               std::size_t& segment) const = 0;
};

template<class TPolyLine> class qxDistCalcPolyLineBase : public qxIDistCalcPolyLine<TPolyLine> {
public:
    explicit qxDistCalcPolyLineBase(const TPolyLine& polyLine) : mPolyLine(polyLine) {}
    const TPolyLine& GetPolyLine() const override { return mPolyLine; }

private:
    const TPolyLine& mPolyLine;
};

// Measures one segment after the other; of equally near ones the first counts. Without segments the distance
// is huge, and asking for the closest point throws.
template<class TPolyLine> class qxDistCalcPolyLine : public qxDistCalcPolyLineBase<TPolyLine> {
public:
    using typename qxIDistCalcPolyLine<TPolyLine>::TPoint;
    using typename qxIDistCalcPolyLine<TPolyLine>::T;

    using qxDistCalcPolyLineBase<TPolyLine>::qxDistCalcPolyLineBase;
    T CalcClosestPoint(const TPoint& point, TPoint& closest, T& parameter,
                       std::size_t& segment) const override;
    virtual T CalcDistanceToSegment(const TPoint& start, const TPoint& end) const;
    virtual T CalcDistanceToPoint(const TPoint& point) const;
};

extern template class qxDistCalcPolyLine<qx2dPolyLine<float>>;
extern template class qxDistCalcPolyLine<qx2dPolyLine<double>>;
extern template class qxDistCalcPolyLine<qx3dPolyLine<float>>;
extern template class qxDistCalcPolyLine<qx3dPolyLine<double>>;

} // namespace cadcam
using cadcam::qxDistCalcPolyLine;
using cadcam::qxDistCalcPolyLineBase;
using cadcam::qxIDistCalcPolyLine;
