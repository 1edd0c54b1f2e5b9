/*
 * Sets up the classes that shapes are built from and the way in which callers find out what they
 * hold. A geometry keeps its numbers in a base and its place in a cloned system, and ToSpace
 * brings the two together. Visiting takes two steps: AcceptVisitor tells 2d from 3d, then
 * Accept2dVisitor or Accept3dVisitor on the reference received leads to the concrete class.
 * Overrides of GetBaseGeometry narrow the return type, so that a caller who knows the shape needs
 * no cast.
 */
#pragma once
#include "geometry/core/geoDef/qxTCoordSystem.h"
#include "geometry/core/qxTPoint.h"

// Analytic curves and solids in two layers: a base holds the numbers of the shape in a frame of its own, a
// placed geometry adds the coordinate system that it lies in.
namespace geoDef {

template<class T> class qxTBaseGeometry {
public:
    virtual ~qxTBaseGeometry() = default;

protected:
    // Protected, so that copying through a reference to this root, which would lose the numbers,
    // does not compile. The default constructor has to be named because a declared copy
    // constructor suppresses it.
    qxTBaseGeometry() = default;
    qxTBaseGeometry(const qxTBaseGeometry&) = default;
    qxTBaseGeometry& operator=(const qxTBaseGeometry&) = default;
};
template<class T> class qxTBaseGeometry2d : public qxTBaseGeometry<T> {};
template<class T> class qxTBaseGeometry3d : public qxTBaseGeometry<T> {};

// Declared ahead because the visitors need the names for their references, while the classes in
// turn need the visitors.
template<class T, class CS> class qxTGeometry2d;
template<class T, class CS> class qxTGeometry3d;
template<class T, class CS> class qxTSegment;
template<class T, class CS> class qxTEllipse;
template<class T, class CS> class qxTCircle;
template<class T, class CS> class qxTArcCircle;
template<class T, class CS> class qxTHelix;

template<class T, class CS> class qxTGeometryVisitor {
public:
    virtual void Visit(const qxTGeometry3d<T, CS>&) = 0;
    virtual void Visit(const qxTGeometry2d<T, CS>&) = 0;
    virtual ~qxTGeometryVisitor() = default;
};
template<class T, class CS> class qxTGeometry3dVisitor {
public:
    virtual void Visit(const qxTHelix<T, CS>&) = 0;
    virtual ~qxTGeometry3dVisitor() = default;
};
// A new plane curve needs an overload here, and concrete visitors then have to implement it, since
// the functions are pure.
template<class T, class CS> class qxTGeometry2dVisitor {
public:
    virtual void Visit(const qxTSegment<T, CS>&) = 0;
    virtual void Visit(const qxTEllipse<T, CS>&) = 0;
    virtual void Visit(const qxTCircle<T, CS>&) = 0;
    virtual void Visit(const qxTArcCircle<T, CS>&) = 0;
    virtual ~qxTGeometry2dVisitor() = default;
};

// Something that a caller wants to live as long as a geometry.
class qxAttachedReference {
public:
    virtual ~qxAttachedReference() = default;
};
using qxAttachedReferencePtr = misc::qxAutoPointer<qxAttachedReference>;

// Holds a copy of its own of the system that it was given.
template<class CS> class qxTSpaceLocation {
public:
    using CoordSystemPtr = misc::qxAutoPointer<CS>;

    const CoordSystemPtr& GetCoordSystem() const { return mCoordSystem; }

protected:
    // The argument may be a temporary, as some constructors of the shapes pass one. Clone also
    // keeps the number of axes, which CS itself does not tell.
    explicit qxTSpaceLocation(const CS& system) : mCoordSystem(system.Clone()) {}

private:
    CoordSystemPtr mCoordSystem;
};

// The location is inherited as protected, so from outside a geometry does not convert to it; the
// using line opens its getter again.
template<class T, class CS> class qxTGeometry : protected qxTSpaceLocation<CS> {
public:
    using Vector = typename CS::Vector;
    using qxTSpaceLocation<CS>::GetCoordSystem;

    virtual const qxTBaseGeometry<T>& GetBaseGeometry() const = 0;
    virtual void AcceptVisitor(qxTGeometryVisitor<T, CS>&) = 0;
    virtual void AcceptVisitor(qxTGeometryVisitor<T, CS>&) const = 0;
    virtual ~qxTGeometry() = default;

protected:
    qxTGeometry(const CS& system, const qxAttachedReferencePtr& attachedReference)
        : qxTSpaceLocation<CS>(system), mAttachedReference(attachedReference) {}
    // From the geometry's own frame, where the third coordinate counts in space only.
    Vector ToSpace(T x, T y, T z = 0) const {
        // Sets each coordinate itself, so nothing depends on how the vector starts out. In the
        // plane z is dropped at compile time, as there is no third element to write to.
        Vector local;
        local[0] = x;
        local[1] = y;
        if constexpr (std::is_same_v<Vector, mathdef::qxTVector3<T>>) local[2] = z;
        return GetCoordSystem()->TransformPoint(local);
    }

private:
    qxAttachedReferencePtr mAttachedReference;
};

template<class T, class CS> class qxTGeometry3d : public qxTGeometry<T, CS> {
public:
    const qxTBaseGeometry<T>& GetBaseGeometry() const override { return GetBaseGeometry3d(); }
    // Can't move up into the common class: the static type of *this picks the overload, and there
    // neither would fit.
    void AcceptVisitor(qxTGeometryVisitor<T, CS>& visitor) override { visitor.Visit(*this); }
    void AcceptVisitor(qxTGeometryVisitor<T, CS>& visitor) const override { visitor.Visit(*this); }
    virtual const qxTBaseGeometry3d<T>& GetBaseGeometry3d() const = 0;
    virtual void Accept3dVisitor(qxTGeometry3dVisitor<T, CS>&) = 0;
    virtual void Accept3dVisitor(qxTGeometry3dVisitor<T, CS>&) const = 0;

protected:
    using qxTGeometry<T, CS>::qxTGeometry;
};

template<class T, class CS> class qxTGeometry2d : public qxTGeometry<T, CS> {
public:
    const qxTBaseGeometry<T>& GetBaseGeometry() const override { return GetBaseGeometry2d(); }
    void AcceptVisitor(qxTGeometryVisitor<T, CS>& visitor) override { visitor.Visit(*this); }
    void AcceptVisitor(qxTGeometryVisitor<T, CS>& visitor) const override { visitor.Visit(*this); }
    virtual const qxTBaseGeometry2d<T>& GetBaseGeometry2d() const = 0;
    virtual void Accept2dVisitor(qxTGeometry2dVisitor<T, CS>&) = 0;
    virtual void Accept2dVisitor(qxTGeometry2dVisitor<T, CS>&) const = 0;

protected:
    using qxTGeometry<T, CS>::qxTGeometry;
};

// What the placed kinds have in common: they hold their base and visit under their own class.
template<class Derived, class Base, class T, class CS> class qxTPlaced2d : public qxTGeometry2d<T, CS> {
public:
    using typename qxTGeometry<T, CS>::Vector;

    const Base& GetBaseGeometry() const override { return mBase; }
    // The narrowed return type compiles only if Base derives from qxTBaseGeometry2d<T>.
    const Base& GetBaseGeometry2d() const override { return mBase; }
    // Exchanges the numbers alone; the system and the attached reference stay.
    void SetBaseGeometry(const Base& base) { mBase = base; }
    void Accept2dVisitor(qxTGeometry2dVisitor<T, CS>& visitor) override {
        // Valid only if Derived is the very class that inherits from this one. Without the cast no
        // overload would fit, since the visitor knows the concrete classes only.
        visitor.Visit(static_cast<const Derived&>(*this));
    }
    void Accept2dVisitor(qxTGeometry2dVisitor<T, CS>& visitor) const override {
        visitor.Visit(static_cast<const Derived&>(*this));
    }

protected:
    qxTPlaced2d(const Base& base, const CS& system, const qxAttachedReferencePtr& attachedReference)
        : qxTGeometry2d<T, CS>(system, attachedReference), mBase(base) {}

    // Protected, since the placed classes read it directly when they work out points.
    Base mBase;
};

} // namespace geoDef
