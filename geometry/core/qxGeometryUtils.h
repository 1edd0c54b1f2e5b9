#pragma once
#include "geometry/core/qx2dGeometry.h"
#include "geometry/core/qx3dGeometry.h"
#include "geometry/core/qxGeometryConstVisitorParam.h"

#include <algorithm>

// Small questions about elements of the plane and of space.
namespace cadcam::qxGeometryUtils {

// Found stays set once an element of the kind was visited; the elements of a contour aren't.
template<class Kind, class VisitorBase> class qxIsGeometryVisitor : public VisitorBase {
public:
    qxIsGeometryVisitor() : VisitorBase([] {}) {}
    using VisitorBase::Visit;
    virtual void Visit(const Kind&) { found = true; }

    bool found = false;
};

template<class Kind, class VisitorBase, class Element> bool IsGeometry(const Element& element) {
    qxIsGeometryVisitor<Kind, VisitorBase> visitor;
    element.AcceptVisitor(visitor);
    return visitor.found;
}
template<class T> bool IsArc(const qx2dGeometry<T>& element) {
    return IsGeometry<qx2dArc<T>, qx2dGeometryConstVisitorParam<T>>(element);
}
template<class T> bool IsArc(const qx3dGeometry<T>& element) {
    return IsGeometry<qx3dArc<T>, qx3dGeometryConstVisitorParam<T>>(element);
}
template<class T> bool IsLine(const qx2dGeometry<T>& element) {
    return IsGeometry<qx2dLine<T>, qx2dGeometryConstVisitorParam<T>>(element);
}
template<class T> bool IsLine(const qx3dGeometry<T>& element) {
    return IsGeometry<qx3dLine<T>, qx3dGeometryConstVisitorParam<T>>(element);
}
// Contours within the contour aren't searched.
template<class Contour> bool HasArc(const Contour& contour) {
    const auto& elements = contour.GetElements();
    return std::any_of(elements.begin(), elements.end(), [](const auto& element) { return IsArc(*element); });
}

// Of an element that lies in a plane across the machining direction; any other throws.
template<class T> double GetAverageHeight(const qx3dGeometry<T>& element, T tolerance) {
    const qx3dBoundingBox<T> box = element.GetBoundingBox();
    if (!(tolerance >= std::abs(box.min.z - box.max.z)))
        throw misc::qxException(0,
                                u"cadcam::qxGeometryUtils::GetAverageHeight: Geometry should be planar and "
                                u"normal to machining direction.");
    return (box.max.z + box.min.z) * 0.5;
}

template<class T> bool IsClosed(const qx2dGeometry<T>& element, T tolerance) {
    return element.IsValid(tolerance) &&
           SquaredDistance(element.GetEndPoint(), element.GetStartPoint()) <= tolerance * tolerance;
}
template<class T> bool IsClosed(const qx3dGeometry<T>& element, T tolerance) {
    return element.IsValid(tolerance) &&
           SquaredDistance(element.GetEndPoint(), element.GetStartPoint()) <= tolerance * tolerance;
}
// Unlike an empty contour that is passed as an element, an empty one throws here.
template<class T> bool IsClosed(const qx2dContour<T>& contour, T tolerance) {
    if (contour.GetElements().empty())
        throw misc::qxException(
            0, u"cadcam::qxGeometryUtils::IsClosed: Can't define if empty contour is closed.");
    return IsClosed(static_cast<const qx2dGeometry<T>&>(contour), tolerance);
}
template<class Contours, class T>
requires requires(const Contours& c) {
    c.begin();
}
bool IsClosed(const Contours& contours, T tolerance) {
    return std::all_of(contours.begin(), contours.end(),
                       [tolerance](const auto& contour) { return IsClosed(contour, tolerance); });
}
template<class Contours, class T> bool IsValid(const Contours& contours, T tolerance) {
    return std::all_of(contours.begin(), contours.end(),
                       [tolerance](const auto& contour) { return contour.IsValid(tolerance); });
}

template<class T>
bool AreBoundingBoxesEqual(const qx2dBoundingBox<T>& a, const qx2dBoundingBox<T>& b, T tolerance) {
    const auto isNear = [tolerance](T p, T q) { return std::abs(p - q) <= tolerance; };
    return isNear(a.min.x, b.min.x) && isNear(a.max.x, b.max.x) && isNear(a.min.y, b.min.y) &&
           isNear(a.max.y, b.max.y);
}
template<class T>
bool AreBoundingBoxesEqual(const qx3dBoundingBox<T>& a, const qx3dBoundingBox<T>& b, T tolerance) {
    const auto isNear = [tolerance](T p, T q) { return std::abs(p - q) <= tolerance; };
    return isNear(a.min.x, b.min.x) && isNear(a.max.x, b.max.x) && isNear(a.min.y, b.min.y) &&
           isNear(a.max.y, b.max.y) && isNear(a.min.z, b.min.z) && isNear(a.max.z, b.max.z);
}

template<class T> T LargestCoordinate(const qxTPoint2d<T>& p) {
    return std::max(std::abs(p.x), std::abs(p.y));
}
template<class T> T LargestCoordinate(const qxTPoint3d<T>& p) {
    return std::max({std::abs(p.x), std::abs(p.y), std::abs(p.z)});
}
template<class Box> auto LargestCoordinate(const Box& box) -> decltype(LargestCoordinate(box.min)) {
    return std::max(LargestCoordinate(box.min), LargestCoordinate(box.max));
}

// True when the element bulges on no side beyond its two ends.
template<class Element>
requires requires(const Element& e) {
    e.GetStartPoint();
}
bool IsBoundingBoxSpannedByEndPoints(const Element& element) {
    const auto box = element.GetBoundingBox();
    const decltype(box) spanned(element.GetStartPoint(), element.GetEndPoint());
    const auto scale = std::max(LargestCoordinate(box), LargestCoordinate(spanned));
    return AreBoundingBoxesEqual(spanned, box, scale * qxTraits<std::remove_const_t<decltype(scale)>>::Eps);
}
template<class Pointer>
requires requires(const Pointer& p) {
    (*p).GetStartPoint();
}
bool IsBoundingBoxSpannedByEndPoints(const Pointer& element) {
    return IsBoundingBoxSpannedByEndPoints(*element);
}
template<class Pointers> bool AllBoundingBoxesSpannedByEndPoints(const Pointers& elements) {
    return std::all_of(elements.begin(), elements.end(),
                       [](const auto& element) { return IsBoundingBoxSpannedByEndPoints(element); });
}

} // namespace cadcam::qxGeometryUtils
