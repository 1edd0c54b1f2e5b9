#pragma once
#include "geometry/core/qx2dGeometry.h"

namespace cadcam {

// Whether outlines meet themselves or each other. Neighbouring elements may share their common end, all
// others may not even touch. Contours of other elements than lines and arcs throw, and so do lengths that
// are too different to compare.
struct qx2dSelfIntersectionChecker {
    template<class T> static bool HasSelfIntersections(const qx2dContour<T>& contour) {
        return HasSelfIntersections(std::vector<qx2dContour<T>>{contour});
    }
    template<class T> static bool HasSelfIntersections(const qx2dPolyLine<T>& polyLine) {
        return polyLine.GetPoints().size() >= 3 && CheckSet(std::vector<qx2dPolyLine<T>>{polyLine});
    }
    template<class T> static bool HasSelfIntersections(const std::vector<qx2dContour<T>>& contours) {
        return CheckSet(contours);
    }
    template<class T> static bool HasSelfIntersections(const std::vector<qx2dPolyLine<T>>& polyLines);

    // Every pair of elements, and only those whose boxes meet. The same answers as a sweep over the lines,
    // which is what many of them are given to.
    template<class Outline> static bool HasSelfIntersectionsByPairs(const std::vector<Outline>&);
    template<class Outline> static bool HasSelfIntersectionsByTree(const std::vector<Outline>&);

    // Whether they meet away from their ends.
    template<class T> static bool DoNeighboursIntersect(const qx2dGeometry<T>& a, const qx2dGeometry<T>& b);

private:
    template<class Outline> static bool CheckSet(const std::vector<Outline>&);
};

#define QX_SELF_INTERSECTION(PREFIX, Outline)                                                                \
    PREFIX template bool qx2dSelfIntersectionChecker::HasSelfIntersectionsByPairs(                           \
        const std::vector<Outline>&);                                                                        \
    PREFIX template bool qx2dSelfIntersectionChecker::HasSelfIntersectionsByTree(                            \
        const std::vector<Outline>&);                                                                        \
    PREFIX template bool qx2dSelfIntersectionChecker::CheckSet(const std::vector<Outline>&);
#define QX_SELF_INTERSECTIONS(PREFIX, T)                                                                     \
    QX_SELF_INTERSECTION(PREFIX, qx2dContour<T>)                                                             \
    QX_SELF_INTERSECTION(PREFIX, qx2dPolyLine<T>)                                                            \
    PREFIX template bool qx2dSelfIntersectionChecker::DoNeighboursIntersect(const qx2dGeometry<T>&,          \
                                                                            const qx2dGeometry<T>&);         \
    PREFIX template bool qx2dSelfIntersectionChecker::HasSelfIntersections(                                  \
        const std::vector<qx2dPolyLine<T>>&);
QX_SELF_INTERSECTIONS(extern, float)
QX_SELF_INTERSECTIONS(extern, double)

} // namespace cadcam
