/*
 * Visitors that recover the concrete type of a geometry element without casts. The caller passes
 * one to an element's AcceptVisitor and then looks at which of the two pointers is set. They point
 * at the visited element itself, so they are valid only while it lives.
 */
#pragma once
#include "geometry/contour/GeometryTraits.h"

namespace cadcam {

// Tell lines from arcs: after a visit one of the two is set. Any other element throws.
template<class Traits> class qxArcOrLineConstVisitor : public Traits::Visitor {
public:
    // The handler given to the base runs for each kind that has no override here.
    qxArcOrLineConstVisitor() : Traits::Visitor(ThrowNotImplemented) {}
    using Traits::Visitor::Visit;
    void Visit(const typename Traits::Arc& visited) override {
        arc = &visited;
        // Cleared so that a visitor can be used again without keeping the element of an earlier
        // visit.
        line = nullptr;
    }
    void Visit(const typename Traits::Line& visited) override {
        line = &visited;
        arc = nullptr;
    }

    const typename Traits::Line* line = nullptr;
    const typename Traits::Arc* arc = nullptr;
};
template<class T> using qx2dArcOrLineConstVisitor = qxArcOrLineConstVisitor<qx2dTraits<T>>;
// Despite the shorter name this one is for constant elements as well.
template<class T> using qx3dArcOrLineVisitor = qxArcOrLineConstVisitor<qx3dTraits<T>>;

// The same for elements that are to be changed.
template<class T> class qx2dGeometryVisitorParam : public qx2dGeometryVisitor<T> {
public:
    explicit qx2dGeometryVisitorParam(std::function<void(qx2dGeometry<T>&)> handler)
        : mHandler(std::move(handler)) {}
    using qx2dGeometryVisitor<T>::Visit;
    // All kinds meet in VisitOther. A derived class can override single Visit functions, or
    // VisitOther to replace the handler for the rest.
    void Visit(qx2dCurve<T>& g) override { VisitOther(g); }
    void Visit(qx2dPolyLine<T>& g) override { VisitOther(g); }
    void Visit(qx2dContour<T>& g) override { VisitOther(g); }
    void Visit(qx2dArc<T>& g) override { VisitOther(g); }
    void Visit(qx2dLine<T>& g) override { VisitOther(g); }
    void Visit(qx2dPoint<T>& g) override { VisitOther(g); }
    virtual void VisitOther(qx2dGeometry<T>& g) { mHandler(g); }

private:
    std::function<void(qx2dGeometry<T>&)> mHandler;
};

template<class T> class qx2dArcOrLineVisitor : public qx2dGeometryVisitorParam<T> {
public:
    qx2dArcOrLineVisitor() : qx2dGeometryVisitorParam<T>([](qx2dGeometry<T>&) { ThrowNotImplemented(); }) {}
    using qx2dGeometryVisitorParam<T>::Visit;
    void Visit(qx2dArc<T>& visited) override {
        arc = &visited;
        line = nullptr;
    }
    void Visit(qx2dLine<T>& visited) override {
        line = &visited;
        arc = nullptr;
    }

    qx2dLine<T>* line = nullptr;
    qx2dArc<T>* arc = nullptr;
};

} // namespace cadcam
