#pragma once
#include "geometry/contour/GeometryTraits.h"

namespace cadcam {

// The direction of travel at a parameter from 0 to 1. Its length is that of the line or segment, or the arc's
// radius. A polyline knows it at its ends only.
template<class T> struct qx2dGeometryTangentCalc {
    class qxDirectionCalcVisitor : public qx2dTraits<T>::Visitor {
    public:
        explicit qxDirectionCalcVisitor(T parameter);
        using qx2dTraits<T>::Visitor::Visit;
        void Visit(const qx2dPolyLine<T>&) override;
        void Visit(const qx2dContour<T>&) override;
        void Visit(const qx2dArc<T>&) override;
        void Visit(const qx2dLine<T>&) override;

        qxTPoint2d<T> direction;
        qx2dLine<T> tangentLine; // along the direction, from the point of the first half or to it

    private:
        bool IsAtStart() const { return std::abs(mParameter) <= qxTraits<T>::Eps; }
        bool IsAtEnd() const { return std::abs(mParameter - 1) <= qxTraits<T>::Eps; }
        void UseElement(const qx2dGeometry<T>&, T parameter);

        T mParameter;
    };

    static qxTPoint2d<T> CalcDirection(const qx2dGeometry<T>&, T parameter);
    static qxTPoint2d<T> CalcStartDirection(const qx2dGeometry<T>& g) { return CalcDirection(g, 0); }
    static qxTPoint2d<T> CalcEndDirection(const qx2dGeometry<T>& g) { return CalcDirection(g, 1); }
    // Throws for a point that doesn't lie on the element.
    static qxTPoint2d<T> CalcDirectionAtPoint(const qx2dGeometry<T>&, const qxTPoint2d<T>& point);
    static qx2dLine<T> GetStartTangentLine(const qx2dGeometry<T>&);
    static qx2dLine<T> GetEndTangentLine(const qx2dGeometry<T>&);
};

extern template struct qx2dGeometryTangentCalc<float>;
extern template struct qx2dGeometryTangentCalc<double>;

} // namespace cadcam
