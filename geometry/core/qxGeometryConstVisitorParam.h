#pragma once
#include "geometry/core/qxGeometryVisitors.h"

#include <functional>

namespace cadcam {

// Bases for visitors that care for some kinds of element: for all others the handler runs. An empty handler
// throws.
template<class T> class qx2dGeometryConstVisitorParam : public qx2dGeometryConstVisitor<T> {
public:
    explicit qx2dGeometryConstVisitorParam(std::function<void()> handler) : mHandler(std::move(handler)) {}
    using qx2dGeometryConstVisitor<T>::Visit;
    void Visit(const qx2dCurve<T>&) override { VisitOther(); }
    void Visit(const qx2dPolyLine<T>&) override { VisitOther(); }
    void Visit(const qx2dContour<T>&) override { VisitOther(); }
    void Visit(const qx2dArc<T>&) override { VisitOther(); }
    void Visit(const qx2dLine<T>&) override { VisitOther(); }
    void Visit(const qx2dPoint<T>&) override { VisitOther(); }
    virtual void VisitOther() { mHandler(); }

private:
    std::function<void()> mHandler;
};

template<class T> class qx3dGeometryConstVisitorParam : public qx3dGeometryConstVisitor<T> {
public:
    explicit qx3dGeometryConstVisitorParam(std::function<void()> handler) : mHandler(std::move(handler)) {}
    using qx3dGeometryConstVisitor<T>::Visit;
    void Visit(const qx3dPolyLine<T>&) override { VisitOther(); }
    void Visit(const qx3dContour<T>&) override { VisitOther(); }
    void Visit(const qx3dHelix<T>&) override { VisitOther(); }
    void Visit(const qx3dArc<T>&) override { VisitOther(); }
    void Visit(const qx3dLine<T>&) override { VisitOther(); }
    void Visit(const qx3dPoint<T>&) override { VisitOther(); }
    virtual void VisitOther() { mHandler(); }

private:
    std::function<void()> mHandler;
};

} // namespace cadcam
