#pragma once
#include "geometry/core/qx2dGeometry.h"
#include "geometry/core/qxMatrix.h"

// Copies moved, turned, mirrored or scaled in the plane. An arc has to stay an arc, and a contour may not
// hold points; all else throws.
namespace cadcam {

template<class T> qxTPoint2d<T> Transform2dPoint(const qxTPoint2d<T>&, const qxMatrix<T, 3, 3>&);
template<class T> qx2dLine<T> Transform2dLine(const qx2dLine<T>&, const qxMatrix<T, 3, 3>&);
template<class T> qx2dArc<T> Transform2dArc(const qx2dArc<T>&, const qxMatrix<T, 3, 3>&);
template<class T> qx2dPolyLine<T> Transform2dPolyLine(const qx2dPolyLine<T>&, const qxMatrix<T, 3, 3>&);
template<class T> qx2dContour<T> Transform2dContour(const qx2dContour<T>&, const qxMatrix<T, 3, 3>&);

// Appends the transformed elements to a contour.
template<class T> class qx2dContourTransformationVisitor : public qx2dGeometryConstVisitor<T> {
public:
    qx2dContourTransformationVisitor(qx2dContour<T>& target, const qxMatrix<T, 3, 3>& matrix)
        : mTarget(target), mMatrix(matrix) {}
    using qx2dGeometryConstVisitor<T>::Visit;
    void Visit(const qx2dCurve<T>&) override { Refuse(); }
    void Visit(const qx2dPolyLine<T>& g) override { Append(Transform2dPolyLine(g, mMatrix)); }
    void Visit(const qx2dContour<T>& g) override { Append(Transform2dContour(g, mMatrix)); }
    void Visit(const qx2dArc<T>& g) override { Append(Transform2dArc(g, mMatrix)); }
    void Visit(const qx2dLine<T>& g) override { Append(Transform2dLine(g, mMatrix)); }
    void Visit(const qx2dPoint<T>&) override { Refuse(); }

private:
    template<class E> void Append(E element) {
        mTarget.AddGeometry(misc::qxAutoPointer<qx2dGeometry<T>>(new E(std::move(element))));
    }
    [[noreturn]] static void Refuse() { throw misc::qxException(0, u"Not implemented"); }

    qx2dContour<T>& mTarget;
    const qxMatrix<T, 3, 3> mMatrix;
};

} // namespace cadcam
