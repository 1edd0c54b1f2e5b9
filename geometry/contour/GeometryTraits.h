/*
 * Maps an element type to the family of types it belongs to, at compile time. FindTraits chooses
 * plane or space by overload resolution, the aliases read the scalar and point types from the
 * answer, and the flags compare the element with the kinds of its family. Templates use them to
 * branch without naming a dimension.
 */
#pragma once
#include "geometry/core/qx2dGeometry.h"
#include "geometry/core/qx3dGeometry.h"
#include "geometry/core/qxGeometryConstVisitorParam.h"

// Lets one piece of code serve the elements of the plane and of space.
namespace cadcam {

// The member names have to match those of qx3dTraits, because templates use them without knowing
// which of the two they were given.
template<class T> struct qx2dTraits {
    using Scalar = T;
    using Point = qxTPoint2d<T>;
    using Geometry = qx2dGeometry<T>;
    using PointElement = qx2dPoint<T>;
    using Line = qx2dLine<T>;
    using Arc = qx2dArc<T>;
    using PolyLine = qx2dPolyLine<T>;
    using Contour = qx2dContour<T>;
    using Visitor = qx2dGeometryConstVisitorParam<T>;
};

template<class T> struct qx3dTraits {
    using Scalar = T;
    using Point = qxTPoint3d<T>;
    using Geometry = qx3dGeometry<T>;
    using PointElement = qx3dPoint<T>;
    using Line = qx3dLine<T>;
    using Arc = qx3dArc<T>;
    using PolyLine = qx3dPolyLine<T>;
    using Contour = qx3dContour<T>;
    using Visitor = qx3dGeometryConstVisitorParam<T>;
};

// These are declared without a body, since they are called inside decltype and never run. Taking
// the base class by reference lets derived elements match: a qx3dArc<float> is deduced as
// qx3dGeometry<float>, so its traits are qx3dTraits<float> and its point is qxTPoint3d<float>.
template<class T> qx2dTraits<T> FindTraits(const qx2dGeometry<T>&);
template<class T> qx3dTraits<T> FindTraits(const qx3dGeometry<T>&);
// For a type that is no element this is ill-formed, which removes an overload that uses it in its
// signature instead of raising an error.
template<class Element> using qxTraitsOf = decltype(FindTraits(std::declval<const Element&>()));
template<class Element> using qxScalarOf = typename qxTraitsOf<Element>::Scalar;
template<class Element> using qxPointOf = typename qxTraitsOf<Element>::Point;

// The comparison is exact. For the base class, and for a const-qualified type, all four flags are
// false, so code that branches on them needs a case for the rest.
template<class E> constexpr bool qxIsLineKind = std::is_same_v<E, typename qxTraitsOf<E>::Line>;
template<class E> constexpr bool qxIsArcKind = std::is_same_v<E, typename qxTraitsOf<E>::Arc>;
template<class E> constexpr bool qxIsPolyLineKind = std::is_same_v<E, typename qxTraitsOf<E>::PolyLine>;
template<class E> constexpr bool qxIsContourKind = std::is_same_v<E, typename qxTraitsOf<E>::Contour>;

// What visitors do with kinds that they can't handle.
[[noreturn]] inline void ThrowNotImplemented() {
    // As this never returns, a function with a result can end in it without a return statement.
    throw misc::qxException(0, u"Not implemented");
}

} // namespace cadcam

// Instantiates MACRO(kind, scalar) for every element that has a length.
#define QX_FOR_EACH_ELEMENT(MACRO, T)                                                                        \
    MACRO(qx2dGeometry, T)                                                                                   \
    MACRO(qx2dLine, T)                                                                                       \
    MACRO(qx2dArc, T)                                                                                        \
    MACRO(qx2dPolyLine, T)                                                                                   \
    MACRO(qx2dContour, T)                                                                                    \
    MACRO(qx3dGeometry, T)                                                                                   \
    MACRO(qx3dLine, T)                                                                                       \
    MACRO(qx3dArc, T)                                                                                        \
    MACRO(qx3dPolyLine, T)                                                                                   \
    MACRO(qx3dContour, T)
