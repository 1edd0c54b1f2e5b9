/*
 * Places points by an origin and a number of axes fixed at compile time. Holders know a system by
 * its abstract class, which hides that number; code that needs the axes themselves sends a visitor
 * through Accept, and the concrete system calls the overload for its own count. Systems are copied
 * by Clone and moved by SetOrigin, while the axes have no setter. MakeCoordSystem replaces a
 * system as a whole.
 */
#pragma once
#include "geometry/core/qxTVector.h"
#include "misc/src/qxAutoPointer.h"

// Where an analytic curve or solid lies: an origin and up to three axes. A system carries its axes as they
// were given, of any length; what it has no axis for is ignored.
namespace geoDef {

template<class T, int N, int Axes> class qxTAxesCoordSystem;
template<class T, int N> class qxTAbstractCoordSystem;

template<class T> using qxTAbstractCoordSystem2d = qxTAbstractCoordSystem<T, 2>;
template<class T> using qxTAbstractCoordSystem3d = qxTAbstractCoordSystem<T, 3>;
template<class T> using qxTijkCoordSystem3d = qxTAxesCoordSystem<T, 3, 3>;
template<class T> using qxTijCoordSystem3d = qxTAxesCoordSystem<T, 3, 2>;
template<class T> using qxTiCoordSystem3d = qxTAxesCoordSystem<T, 3, 1>;
template<class T> using qxTCoordSystem3d = qxTAxesCoordSystem<T, 3, 0>;
template<class T> using qxTijCoordSystem2d = qxTAxesCoordSystem<T, 2, 2>;
template<class T> using qxTiCoordSystem2d = qxTAxesCoordSystem<T, 2, 1>;
template<class T> using qxTCoordSystem2d = qxTAxesCoordSystem<T, 2, 0>;

// One overload per number of axes. The one for the abstract class is a worse match for a concrete
// system, so Accept reaches the exact one.
template<class T> class qxTCSGetter3dIntf {
public:
    virtual void Visit(const qxTijkCoordSystem3d<T>&) = 0;
    virtual void Visit(const qxTijCoordSystem3d<T>&) = 0;
    virtual void Visit(const qxTiCoordSystem3d<T>&) = 0;
    virtual void Visit(const qxTCoordSystem3d<T>&) = 0;
    virtual void Visit(const qxTAbstractCoordSystem3d<T>&) = 0;
    virtual ~qxTCSGetter3dIntf() = default;
};

template<class T> class qxTCSGetter2dIntf {
public:
    virtual void Visit(const qxTijCoordSystem2d<T>&) = 0;
    virtual void Visit(const qxTiCoordSystem2d<T>&) = 0;
    virtual void Visit(const qxTCoordSystem2d<T>&) = 0;
    virtual ~qxTCSGetter2dIntf() = default;
};

template<class V> class qxTCoordSystem {
public:
    // The part of the point along the axes, less the origin, in the axes of the surrounding space.
    virtual V ProjectPoint(const V&) const = 0;
    // From coordinates in the system to the surrounding space.
    virtual V TransformPoint(const V&) const = 0;
    virtual ~qxTCoordSystem() = default;
};

// N also picks the visitor interface: 3 gives the one for space, another value the one for the
// plane.
template<class T, int N> class qxTAbstractCoordSystem : public qxTCoordSystem<mathdef::qxTVector<T, N>> {
public:
    using Scalar = T;
    using Vector = mathdef::qxTVector<T, N>;
    using Ptr = misc::qxAutoPointer<qxTAbstractCoordSystem>;
    using Visitor = std::conditional_t<N == 3, qxTCSGetter3dIntf<T>, qxTCSGetter2dIntf<T>>;

    // The copy belongs to the returned pointer, and its origin can be moved without touching the
    // source.
    virtual Ptr Clone() const = 0;
    virtual void Accept(Visitor&) = 0;
    // Both forms lead to the same Visit, which takes the system as const.
    virtual void Accept(Visitor&) const = 0;
    virtual void SetOrigin(const Vector&) = 0;
    virtual const Vector& GetOrigin() const = 0;
    void Translate(const Vector& displacement) { SetOrigin(GetOrigin() + displacement); }
};

template<class T, int N, int Axes> class qxTAxesCoordSystem final : public qxTAbstractCoordSystem<T, N> {
public:
    using typename qxTAbstractCoordSystem<T, N>::Ptr;
    using typename qxTAbstractCoordSystem<T, N>::Vector;
    using typename qxTAbstractCoordSystem<T, N>::Visitor;

    // The number of axes passed has to match Axes, otherwise the constructor drops out and the
    // call does not compile.
    template<class... V>
    requires(sizeof...(V) == Axes) explicit qxTAxesCoordSystem(const Vector& origin, const V&... axes)
        : mOrigin(origin), mAxes{axes...} {}

    Vector ProjectPoint(const Vector& p) const override {
        // Without axes there is nothing to project on, and the point is taken whole.
        Vector along = Axes ? Vector() : p;
        for (int a = 0; a < Axes; ++a) along += mAxes[a] * p.Dot(mAxes[a]);
        return along - mOrigin;
    }
    Vector TransformPoint(const Vector& local) const override {
        // Without axes the loop would add nothing and only the origin would be left, so the
        // coordinates are added as they are.
        if constexpr (Axes == 0) return local + mOrigin;
        Vector p = mOrigin;
        // For origin (1, 2), axes (2, 0) and (0, 2) and local (3, 1) this gives (1, 2) + (6, 0) +
        // (0, 2) = (7, 4). Coordinates beyond the number of axes are not read.
        for (int a = 0; a < Axes; ++a) p += mAxes[a] * local[a];
        return p;
    }
    Ptr Clone() const override { return Ptr(new qxTAxesCoordSystem(*this)); }
    void Accept(Visitor& visitor) override { visitor.Visit(*this); }
    void Accept(Visitor& visitor) const override { visitor.Visit(*this); }
    void SetOrigin(const Vector& origin) override { mOrigin = origin; }
    const Vector& GetOrigin() const override { return mOrigin; }
    const Vector& GetI() const requires(Axes >= 1) { return mAxes[0]; }
    const Vector& GetJ() const requires(Axes >= 2) { return mAxes[1]; }
    const Vector& GetK() const requires(Axes >= 3) { return mAxes[2]; }

private:
    // An array can't have length 0, so a system without axes keeps one spare element that the
    // loops don't reach.
    Vector mOrigin, mAxes[Axes ? Axes : 1];
};

// Puts a new system of the kind into the pointer.
template<class System, class... V>
void MakeCoordSystem(typename System::Ptr& target, const typename System::Vector& origin, const V&... axes) {
    // The new system is complete before the old one is let go, so the origin and axes may be
    // references into the system that the target holds.
    target = typename System::Ptr(new System(origin, axes...));
}

// Reads the axes of a system that has two, with the third upright on them, or three.
template<class T> class qxTCSijkGetter : public qxTCSGetter3dIntf<T> {
public:
    // Set by a Visit that succeeds; one that throws leaves them as they were.
    mathdef::qxTVector3<T> origin, i, j, k;

    void Visit(const qxTijkCoordSystem3d<T>&) override;
    void Visit(const qxTijCoordSystem3d<T>&) override;
    void Visit(const qxTiCoordSystem3d<T>&) override;
    void Visit(const qxTCoordSystem3d<T>&) override;
    void Visit(const qxTAbstractCoordSystem3d<T>&) override;
};

extern template class qxTCSijkGetter<float>;
extern template class qxTCSijkGetter<double>;

} // namespace geoDef
