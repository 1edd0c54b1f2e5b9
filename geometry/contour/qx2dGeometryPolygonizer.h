#pragma once
#include "geometry/core/qx2dGeometry.h"

namespace cadcam {

// Appends any element of the plane to a polyline, whose chords stay within the tolerance of every arc. A
// closed contour ends exactly where it began.
template<class T> class qx2dGeometryPolygonizer : public qx2dGeometryConstVisitor<T> {
public:
    using PolyLine = qx2dPolyLine<T>;

    qx2dGeometryPolygonizer(PolyLine& output, T tolerance) : mOutput(output), mTolerance(tolerance) {}

    static void Polygonize(const qx2dGeometry<T>&, PolyLine&, T tolerance);
    static PolyLine Polygonize(const qx2dGeometry<T>&, T tolerance);
    // Leaves out what shrinks to a point.
    static void Polygonize(const std::vector<qx2dContour<T>>&, std::vector<PolyLine>&, T tolerance);
    static std::vector<PolyLine> Polygonize(const std::vector<qx2dContour<T>>&, T tolerance);

    using qx2dGeometryConstVisitor<T>::Visit;
    void Visit(const qx2dCurve<T>&) override;
    void Visit(const qx2dPolyLine<T>&) override;
    void Visit(const qx2dContour<T>&) override;
    void Visit(const qx2dArc<T>& arc) override { CompileArc(arc); }
    void Visit(const qx2dLine<T>&) override;
    void Visit(const qx2dPoint<T>&) override;

private:
    void CompileArc(const qx2dArc<T>&);

    PolyLine& mOutput;
    T mTolerance;
    int mDepth = 0; // of nested contours
};

extern template class qx2dGeometryPolygonizer<float>;
extern template class qx2dGeometryPolygonizer<double>;

} // namespace cadcam
using cadcam::qx2dGeometryPolygonizer;
