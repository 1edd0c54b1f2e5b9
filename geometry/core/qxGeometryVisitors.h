/*
 * Abstract visitor interfaces with one Visit overload per geometry kind, so the static type of the
 * argument picks the handler at compile time and the virtual call picks the visitor. Planar and
 * spatial geometry have separate interfaces for const and mutable access, and neither converts to
 * the other; the object visitor joins both forms in one class. The kinds are only declared here,
 * since references need no complete type. A new pure overload stops concrete visitors from
 * compiling until they handle it, whereas the overloads for lists have empty bodies.
 */
#pragma once
namespace cadcam {
template<class T> class qx2dGeometry;
template<class T> class qx2dCurve;
template<class T> class qx2dPolyLine;
template<class T> class qx2dContour;
template<class T> class qx2dArc;
template<class T> class qx2dLine;
template<class T> class qx2dPoint;
template<class T> class qx3dObject;
template<class T> class qx3dGeometry;
template<class T> class qx3dPolyLine;
template<class T> class qx3dContour;
template<class T> class qx3dHelix;
template<class T> class qx3dArc;
template<class T> class qx3dLine;
template<class T> class qx3dPoint;
template<class T> class qx3dShape;
template<class T> class qxTMesh;
template<class T> class qxTOrderedPntCloud; // last one: never defined
template<class T> class qx2dGeometryList;
template<class T> class qx3dGeometryList; // list-based kinds: never defined

// A derived class that declares some Visit overloads hides the rest for calls through its own
// type; calls through a reference to this base still find them all.
template<class T> class qx2dGeometryConstVisitor {
public:
    virtual void Visit(const qx2dCurve<T>&) = 0;
    virtual void Visit(const qx2dPolyLine<T>&) = 0;
    // Not pure: a visitor that doesn't override this passes over a list silently, and nothing here
    // descends into the elements.
    virtual void Visit(const qx2dGeometryList<T>&) {}
    virtual void Visit(const qx2dContour<T>&) = 0;
    virtual void Visit(const qx2dArc<T>&) = 0;
    virtual void Visit(const qx2dLine<T>&) = 0;
    virtual void Visit(const qx2dPoint<T>&) = 0;
    virtual ~qx2dGeometryConstVisitor() = default;
};
template<class T> class qx2dGeometryVisitor {
public:
    virtual void Visit(qx2dCurve<T>&) = 0;
    virtual void Visit(qx2dPolyLine<T>&) = 0;
    virtual void Visit(qx2dGeometryList<T>&) {}
    virtual void Visit(qx2dContour<T>&) = 0;
    virtual void Visit(qx2dArc<T>&) = 0;
    virtual void Visit(qx2dLine<T>&) = 0;
    virtual void Visit(qx2dPoint<T>&) = 0;
    virtual ~qx2dGeometryVisitor() = default;
};
template<class T> class qx3dGeometryConstVisitor {
public:
    virtual void Visit(const qx3dPolyLine<T>&) = 0;
    virtual void Visit(const qx3dGeometryList<T>&) {}
    virtual void Visit(const qx3dContour<T>&) = 0;
    virtual void Visit(const qx3dHelix<T>&) = 0;
    virtual void Visit(const qx3dArc<T>&) = 0;
    virtual void Visit(const qx3dLine<T>&) = 0;
    virtual void Visit(const qx3dPoint<T>&) = 0;
    virtual ~qx3dGeometryConstVisitor() = default;
};
// Unlike the planar interfaces, the spatial ones take a helix and have no curve overload.
template<class T> class qx3dGeometryVisitor {
public:
    virtual void Visit(qx3dPolyLine<T>&) = 0;
    virtual void Visit(qx3dGeometryList<T>&) {}
    virtual void Visit(qx3dContour<T>&) = 0;
    virtual void Visit(qx3dHelix<T>&) = 0;
    virtual void Visit(qx3dArc<T>&) = 0;
    virtual void Visit(qx3dLine<T>&) = 0;
    virtual void Visit(qx3dPoint<T>&) = 0;
    virtual ~qx3dGeometryVisitor() = default;
};
// One const form per kind; the mutable form forwards to it unless a visitor needs to change the object.
template<class T> class qx3dObjectVisitor {
public:
    virtual void Visit(const qx3dShape<T>&) = 0;
    // The cast selects the const overload; without it the call would resolve to this function
    // again and recurse without end. The inner call is virtual too, so overriding the const form
    // is enough for both.
    virtual void Visit(qx3dShape<T>& o) { Visit(static_cast<const qx3dShape<T>&>(o)); }
    virtual void Visit(const qxTMesh<T>&) = 0;
    virtual void Visit(qxTMesh<T>& o) { Visit(static_cast<const qxTMesh<T>&>(o)); }
    virtual void Visit(const qxTOrderedPntCloud<T>&) = 0;
    virtual void Visit(qxTOrderedPntCloud<T>& o) { Visit(static_cast<const qxTOrderedPntCloud<T>&>(o)); }
    virtual void Visit(const qx3dGeometry<T>&) = 0;
    virtual void Visit(qx3dGeometry<T>& o) { Visit(static_cast<const qx3dGeometry<T>&>(o)); }
    virtual ~qx3dObjectVisitor() = default;
};
} // namespace cadcam
using cadcam::qx2dGeometryConstVisitor;
using cadcam::qx2dGeometryVisitor;
using cadcam::qx3dGeometryConstVisitor;
using cadcam::qx3dGeometryVisitor;
using cadcam::qx3dObjectVisitor;
