/*
 * Finds the scale by double dispatch: Calculate hands a fresh visitor to the geometry, whose
 * matching Visit stores the result in scale, and then reads it back. A contour goes through
 * Calculate again for each element, so nested geometry has a visitor of its own.
 */
#include "geometry/contour/qxScaleCalculator.h"

#include <algorithm>

namespace cadcam {

template<class T> class qxScaleCalculator::qx2dScaleVisitor : public qx2dTraits<T>::Visitor {
public:
    qx2dScaleVisitor() : qx2dTraits<T>::Visitor(ThrowNotImplemented) {}
    using qx2dTraits<T>::Visitor::Visit;
    void Visit(const qx2dPolyLine<T>& g) override {
        // An empty polyline gives 0.
        scale = 0;
        for (const qxTPoint2d<T>& p : g.GetPoints()) scale = std::max(scale, SizeOf(p));
    }
    void Visit(const qx2dContour<T>& g) override {
        T largest = 0;
        for (const auto& element : g.GetElements()) largest = std::max(largest, Calculate(*element));
        scale = largest;
    }
    // An upper bound, which a short arc need not reach: center (3, -4) with radius 2 gives 4 + 2 =
    // 6.
    void Visit(const qx2dArc<T>& g) override { scale = SizeOf(g.GetCenter()) + g.GetRadius(); }
    void Visit(const qx2dLine<T>& g) override {
        scale = std::max(SizeOf(g.GetStartPoint()), SizeOf(g.GetEndPoint()));
    }
    void Visit(const qx2dPoint<T>& g) override { scale = SizeOf(g.GetPoint()); }

    T scale = -1;

private:
    static T SizeOf(const qxTPoint2d<T>& p) { return std::max(std::abs(p.x), std::abs(p.y)); }
};

template<class T> T qxScaleCalculator::Calculate(const qx2dGeometry<T>& geometry) {
    qx2dScaleVisitor<T> visitor;
    geometry.AcceptVisitor(visitor);
    return visitor.scale;
}

template float qxScaleCalculator::Calculate(const qx2dGeometry<float>&);
template double qxScaleCalculator::Calculate(const qx2dGeometry<double>&);

} // namespace cadcam
