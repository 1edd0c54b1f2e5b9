/*
 * Stateless steps that work directly on the containers passed in: polylines are sequences of
 * points, contours are sequences of holders that point to elements. A closed polyline repeats its
 * first point exactly at its end. Closing establishes this, and rotating relies on it and restores
 * it.
 */
#pragma once
#include "geometry/core/qxGeometryCopy.h"

#include <algorithm>

// What 2d and 3d contours and polylines have in common.
namespace cadcam::detail_ {

constexpr std::uint32_t ContourNotClosable = 2190, PolyLineNotClosable = 2216, EmptyContour = 2229,
                        EmptyPolyLine = 2230;

// A cache that several threads may read is written only when its value changes.
template<class Box> const Box& StoreIfDifferent(Box& cache, const Box& box) {
    if (!(cache == box)) cache = box;
    // This is the cache and not the argument, so the argument may be a temporary.
    return cache;
}

template<class Box, class Points> Box GetBoxOfPoints(const Points& points) {
    Box box;
    for (const auto& point : points) box.Add(point);
    return box;
}

template<class Points> const auto& GetEndOfPolyLine(const Points& points, bool atStart) {
    if (points.empty()) throw qxcadcamException(EmptyPolyLine);
    return atStart ? points.front() : points.back();
}

// Fewer than two points have the length 0.
template<class T, class Points> T GetLengthOfPolyLine(const Points& points) {
    T length = 0;
    for (std::size_t i = 1; i < points.size(); ++i) length += (points[i] - points[i - 1]).Length();
    return length;
}

template<class Points> bool IsPolyLineClosed(const Points& points) {
    if (points.empty()) throw qxcadcamException(ContourNotClosable);
    // A single point counts as closed, being both first and last.
    return points.front() == points.back();
}

// Last points that coincide with the first one make room for it.
template<class T, class Points> void ClosePolyLine(Points& points) {
    if (points.size() < 2) throw qxcadcamException(PolyLineNotClosable);
    if (points.front() == points.back()) return;
    // {A, B, A'} with A' very near A shrinks to {A, B} and ends as {A, B, A}, without a tiny
    // closing segment. It throws when only the first point would remain.
    while (SquaredDistance(points.front(), points.back()) <= qxTraits<T>::Eps2) {
        points.pop_back();
        if (points.size() < 2) throw qxcadcamException(PolyLineNotClosable);
    }
    points.push_back(points.front());
}

template<class Points> void RotateClosedPolyLine(Points& points, typename Points::iterator newBegin) {
    // Beginning at the last point would change nothing, as it equals the first, and pop_back would
    // invalidate that iterator.
    if (newBegin == points.begin() || newBegin + 1 == points.end()) return;
    points.pop_back(); // it repeats the first one
    // {A, B, C, A} begun at C is {A, B, C} by now, turns into {C, A, B} and ends as {C, A, B, C}.
    std::rotate(points.begin(), newBegin, points.end());
    points.push_back(points.front());
}

template<class PointElement, class Line, class Elements, class Points>
void AppendSegments(Elements& elements, const Points& points) {
    using Holder = typename Elements::value_type;
    // A lone point yields no line and would be lost without an element of its own.
    if (points.size() == 1) elements.push_back(Holder(new PointElement(points.front())));
    for (std::size_t i = 1; i < points.size(); ++i)
        elements.push_back(Holder(new Line(points[i - 1], points[i])));
}

template<class T, class Points, class Point> void AddDistinctPoint(Points& points, const Point& point) {
    // Only the last point is compared, so a path may return to earlier ones.
    if (points.empty() || !(SquaredDistance(points.back(), point) <= qxTraits<T>::Eps2))
        points.push_back(point);
}

template<class Elements> const auto& GetEndOfContour(const Elements& elements, bool atStart) {
    if (elements.empty()) throw qxcadcamException(EmptyContour);
    return atStart ? elements.front()->GetStartPoint() : elements.back()->GetEndPoint();
}

// Every element is valid and starts where the one before it ends.
template<class T, class Elements> bool IsContourValid(const Elements& elements, T tolerance) {
    if (elements.empty()) return false;
    const typename Elements::value_type* previous = nullptr;
    for (const auto& element : elements) {
        if (!element->IsValid(tolerance)) return false;
        if (previous) {
            const auto &end = (*previous)->GetEndPoint(), &start = element->GetStartPoint();
            // A tolerance of 0 asks for equal points. Otherwise squares are compared: 0.1 allows a
            // squared gap of 0.01. The gap from the last element back to the first isn't looked
            // at.
            const bool meets =
                tolerance == 0 ? start == end : SquaredDistance(end, start) <= tolerance * tolerance;
            if (!meets) return false;
        }
        previous = &element;
    }
    return true;
}

template<class Elements, class Visitor>
void AppendCopies(Elements& copies, const Elements& sources, Visitor& visitor) {
    // The visitor's result is fetched before the next visit. Both containers must differ, or the
    // loop would run over what it appends.
    for (const auto& source : sources) {
        std::as_const(*source).AcceptVisitor(visitor);
        copies.push_back(visitor.GetResult());
    }
}

// Assigned contours share their elements. The others must not turn round with this one.
template<class Elements, class Visitor> void ReverseContour(Elements& elements, Visitor& copier) {
    // Order and elements both have to turn: A-B, B-C becomes B-C, A-B here and C-B, B-A after the
    // loop.
    elements.reverse();
    for (auto& element : elements) {
        if (element.UseCount() > 1) {
            std::as_const(*element).AcceptVisitor(copier);
            element = copier.GetResult();
        }
        element->Reverse();
    }
}

template<class Element> std::vector<Element> CopyEach(const std::vector<Element>& sources) {
    std::vector<Element> copies;
    copies.reserve(sources.size());
    for (const Element& source : sources) {
        // Decided at compile time for the element type. What neither copy function accepts is
        // copied by its own constructor.
        if constexpr (requires { qxGeometryCopy::CopyGeometry2d(source); })
            copies.push_back(qxGeometryCopy::CopyGeometry2d(source));
        else if constexpr (requires { qxGeometryCopy::CopyGeometry3d(source); })
            copies.push_back(qxGeometryCopy::CopyGeometry3d(source));
        else
            copies.push_back(source);
    }
    return copies;
}

} // namespace cadcam::detail_
