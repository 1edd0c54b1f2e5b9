/*
 * Declares queries of one element against a tree of many, answered with yes or no, with parameters
 * on the element or with points. Two generic functions after them accept a tree of polyline
 * segments and choose the fitting query at compile time from the static type of the element. The
 * macros at the end list the instantiations once, so that the extern declarations here and the
 * definitions in the source file can't drift apart.
 */
#pragma once
#include "geometry/contour/GeometryTraits.h"
#include "geometry/contour/qx2dPolyLineSegmentsTree.h"

// Whether and where an element meets any of the many in a tree. Results are appended in the order of the
// tree's elements, and the answer is true when there were any new ones.
namespace cadcam {

// Holds elements of mixed kinds through pointers, while the queries for parameters and points take
// a tree of lines. Container stays open so that both containers instantiated below can be used.
template<class T, class Container>
using qx2dElementsTree = qxBoundingBoxesTree<qx2dGeometry<T>, misc::qxAutoPointer, Container>;

// Only elements that the search reaches with the bounding box of the given one are tested exactly,
// so that box has to enclose it fully.
template<class T, class Container>
bool DoesGeometryIntersectTree(const qx2dGeometry<T>& element, const qx2dElementsTree<T, Container>& tree);
// One hit is enough, and the remaining elements of the contour aren't tested. An empty contour
// gives false.
template<class T, class Container>
bool DoesContourIntersectTree(const qx2dContour<T>& contour, const qx2dElementsTree<T, Container>& tree);

// Parameters on the element that is asked for, which has to be a line or an arc. Each line of the tree gives
// one with a line, and up to two with an arc.
template<class T, class Container>
bool CheckLineIntersection(const qx2dLine<T>& line, const qx2dLinesTree<T, Container>& tree,
                           std::vector<T>& parameters);
// The parameters come from projecting the intersection points onto the arc.
template<class T, class Container>
bool CheckArcIntersection(const qx2dArc<T>& arc, const qx2dLinesTree<T, Container>& tree,
                          std::vector<T>& parameters);
// Picks one of the two queries above by the kind that the element has at run time.
template<class T, class Container>
bool CheckIntersection(const qx2dGeometry<T>& lineOrArc, const qx2dLinesTree<T, Container>& tree,
                       std::vector<T>& parameters);
// Along the whole polyline.
template<class T, class Container>
bool AppendPolyLineTreeIntersectionParameters(const qx2dPolyLine<T>& polyLine,
                                              const qx2dLinesTree<T, Container>& tree,
                                              std::vector<T>& parameters);

// Evaluates the parameters of the hits on the line, so the points lie on it and not on the lines
// of the tree.
template<class T, class Container>
bool CheckLineIntersection(const qx2dLine<T>& line, const qx2dLinesTree<T, Container>& tree,
                           std::vector<qxTPoint2d<T>>& points);
// Treats the point as a line with equal ends.
template<class T, class Container>
bool CheckLineIntersection(const qx2dPoint<T>& point, const qx2dLinesTree<T, Container>& tree,
                           std::vector<qxTPoint2d<T>>& points);
// Goes segment by segment, and keeps to the tree's order only within each. A hit in a corner may
// be appended twice, once for either segment that ends there.
template<class T, class Container>
bool CheckLineIntersection(const qx2dPolyLine<T>& polyLine, const qx2dLinesTree<T, Container>& tree,
                           std::vector<qxTPoint2d<T>>& points);
// Hands on the points as they were found, without a detour through parameters.
template<class T, class Container>
bool CheckArcIntersection(const qx2dArc<T>& arc, const qx2dLinesTree<T, Container>& tree,
                          std::vector<qxTPoint2d<T>>& points);
// Finds parameters first, for arcs too, and evaluates them on the element. It throws for what is
// neither a line nor an arc, as the query for parameters does.
template<class T, class Container>
bool CheckIntersection(const qx2dGeometry<T>& lineOrArc, const qx2dLinesTree<T, Container>& tree,
                       std::vector<qxTPoint2d<T>>& points);
// Goes through the contour in the order of its elements. If one of them is neither a line nor an
// arc, the call throws, and the points appended before that stay in the vector.
template<class T, class Container>
bool CheckIntersection(const qx2dContour<T>& contour, const qx2dLinesTree<T, Container>& tree,
                       std::vector<qxTPoint2d<T>>& points);

// The same for the segments of polylines. A contour or a point has points, but no parameters: it throws.
template<class E, class T = typename E::Scalar>
bool AppendIntersectionParameters(const E& element, const qx2dPolyLineSegmentsTree<T>& segments,
                                  std::vector<T>& parameters) {
    // Polylines and lines are told apart by type. Anything else, an arc included, goes to
    // CheckIntersection, which finds out the kind at run time.
    if constexpr (qxIsPolyLineKind<E>)
        return AppendPolyLineTreeIntersectionParameters(element, segments.GetTree(), parameters);
    else if constexpr (qxIsLineKind<E>)
        return CheckLineIntersection(element, segments.GetTree(), parameters);
    else
        return CheckIntersection(element, segments.GetTree(), parameters);
}
template<class E, class T = typename E::Scalar>
bool AppendIntersectionPoints(const E& element, const qx2dPolyLineSegmentsTree<T>& segments,
                              std::vector<qxTPoint2d<T>>& points) {
    // The requires expression asks whether an overload of CheckLineIntersection that gives points
    // accepts the element, as there is for a line, a point and a polyline. In the last branch a
    // contour gets its own overload, the closer match, and a plain qx2dGeometry the one that
    // decides at run time.
    if constexpr (requires { CheckLineIntersection(element, segments.GetTree(), points); })
        return CheckLineIntersection(element, segments.GetTree(), points);
    else if constexpr (qxIsArcKind<E>)
        return CheckArcIntersection(element, segments.GetTree(), points);
    else
        return CheckIntersection(element, segments.GetTree(), points);
}

// For the functions that share one shape: an element, a tree of lines and a vector to append to.
// Result is T where they give parameters and qxTPoint2d<T> where they give points. PREFIX is
// extern in this header and empty in the source file.
#define QX_TREE_INTERSECTION(PREFIX, T, Container, FUNCTION, Element, Result)                                \
    PREFIX template bool FUNCTION(const Element<T>&, const qx2dLinesTree<T, Container>&,                     \
                                  std::vector<Result>&);
// A further query whose body is in the source file needs its entry here, or calls from other files
// won't link.
#define QX_TREE_INTERSECTIONS(PREFIX, T, Container)                                                          \
    PREFIX template bool DoesGeometryIntersectTree(const qx2dGeometry<T>&,                                   \
                                                   const qx2dElementsTree<T, Container>&);                   \
    PREFIX template bool DoesContourIntersectTree(const qx2dContour<T>&,                                     \
                                                  const qx2dElementsTree<T, Container>&);                    \
    QX_TREE_INTERSECTION(PREFIX, T, Container, CheckLineIntersection, qx2dLine, T)                           \
    QX_TREE_INTERSECTION(PREFIX, T, Container, CheckArcIntersection, qx2dArc, T)                             \
    QX_TREE_INTERSECTION(PREFIX, T, Container, CheckIntersection, qx2dGeometry, T)                           \
    QX_TREE_INTERSECTION(PREFIX, T, Container, AppendPolyLineTreeIntersectionParameters, qx2dPolyLine, T)    \
    QX_TREE_INTERSECTION(PREFIX, T, Container, CheckLineIntersection, qx2dLine, qxTPoint2d<T>)               \
    QX_TREE_INTERSECTION(PREFIX, T, Container, CheckLineIntersection, qx2dPoint, qxTPoint2d<T>)              \
    QX_TREE_INTERSECTION(PREFIX, T, Container, CheckLineIntersection, qx2dPolyLine, qxTPoint2d<T>)           \
    QX_TREE_INTERSECTION(PREFIX, T, Container, CheckArcIntersection, qx2dArc, qxTPoint2d<T>)                 \
    QX_TREE_INTERSECTION(PREFIX, T, Container, CheckIntersection, qx2dGeometry, qxTPoint2d<T>)               \
    QX_TREE_INTERSECTION(PREFIX, T, Container, CheckIntersection, qx2dContour, qxTPoint2d<T>)
// Since the bodies aren't in this header, other scalars or containers compile against the
// declarations but find nothing to link with.
QX_TREE_INTERSECTIONS(extern, float, qxBBoxTreeContainer)
QX_TREE_INTERSECTIONS(extern, float, qxBBoxTreeConstContainer)
QX_TREE_INTERSECTIONS(extern, double, qxBBoxTreeContainer)
QX_TREE_INTERSECTIONS(extern, double, qxBBoxTreeConstContainer)

} // namespace cadcam
