/*
 * Searches a box tree with one element and tells whether, and where, it meets what is stored
 * there. A functor for each sort of question supplies the box to search with, receives candidates
 * from the traversal and does the exact test on them. Hits on a segment are found as parameters
 * and turned into points afterwards; hits on an arc are found as points and turned into
 * parameters. Polylines and contours are taken apart, and the results of their parts are appended
 * one after the other.
 */
#include "geometry/contour/TreeIntersections.h"

#include "geometry/contour/ArcOrLineVisitors.h"
#include "geometry/contour/IntersectionQueries.h"
#include "geometry/contour/qxGeometryEvaluator.h"

namespace cadcam {
namespace {

// Base of the functors below, which set found from Process. The flag isn't reset between runs, so
// an object serves for one search.
template<class T, class Tree> class TreeSearch : public Tree::qxBoundingBoxTreeTraverserFunctor {
public:
    explicit TreeSearch(const qx2dBoundingBox<T>& box) : mBox(box) {}
    const qx2dBoundingBox<T>& GetBox() const override { return mBox; }
    bool Run(const Tree& tree) {
        tree.Traverse(Tree::Root, *this);
        return found;
    }

protected:
    bool found = false;

private:
    qx2dBoundingBox<T> mBox;
};

template<class T, class Tree> class GeometryChecker : public TreeSearch<T, Tree> {
public:
    explicit GeometryChecker(const qx2dGeometry<T>& geometry)
        : TreeSearch<T, Tree>(geometry.GetBoundingBox()), mGeometry(geometry) {}
    void Process(typename Tree::Reached& element) override {
        // After the first hit the exact test is skipped for the elements that still arrive.
        this->found = this->found || DoGeometriesIntersect<T>(element, mGeometry);
    }

private:
    const qx2dGeometry<T>& mGeometry;
};

template<class T, class Tree> class qxIntersectionParameterForSegmentAdder : public TreeSearch<T, Tree> {
public:
    qxIntersectionParameterForSegmentAdder(const qxTPoint2d<T>& start, const qxTPoint2d<T>& end,
                                           std::vector<T>& parameters)
        : TreeSearch<T, Tree>({start, end}), mStart(start), mEnd(end), mParameters(parameters) {}
    void Process(typename Tree::Reached& line) override {
        // Has no value until DoSegmentsIntersect reports a hit, so it is read only after that
        // check.
        T parameter;
        if (!DoSegmentsIntersect(mStart, mEnd, line.GetStartPoint(), line.GetEndPoint(), parameter)) return;
        mParameters.push_back(parameter);
        this->found = true;
    }

private:
    const qxTPoint2d<T>&mStart, &mEnd;
    std::vector<T>& mParameters;
};

template<class T, class Tree> class qxIntersectionParameterForArcAdder : public TreeSearch<T, Tree> {
public:
    qxIntersectionParameterForArcAdder(const qx2dArc<T>& arc, std::vector<qxTPoint2d<T>>& points)
        : TreeSearch<T, Tree>(arc.GetBoundingBox()), mArc(arc), mPoints(points) {}
    void Process(typename Tree::Reached& line) override {
        // The operator |= evaluates its right side even after a hit, which is needed because
        // further lines may add points of their own.
        this->found |= AppendIntersectionPoints(line, mArc, mPoints);
    }

private:
    const qx2dArc<T>& mArc;
    std::vector<qxTPoint2d<T>>& mPoints;
};

template<class T, class Tree>
bool AppendSegmentParameters(const qxTPoint2d<T>& start, const qxTPoint2d<T>& end, const Tree& tree,
                             std::vector<T>& parameters) {
    // The functor keeps references to the points and the vector, and lives only for this
    // expression, so they outlast it.
    return qxIntersectionParameterForSegmentAdder<T, Tree>(start, end, parameters).Run(tree);
}

template<class T, class Element>
bool AppendPointsAt(const Element& element, const std::vector<T>& parameters,
                    std::vector<qxTPoint2d<T>>& points) {
    for (const T parameter : parameters)
        points.push_back(qxGeometryEvaluator::GetPointFromParameter(element, parameter));
    // The answer rests on the parameters alone, so the caller must pass only those of the current
    // search; points may already hold older results.
    return !parameters.empty();
}

} // namespace

template<class T, class Container>
bool DoesGeometryIntersectTree(const qx2dGeometry<T>& element, const qx2dElementsTree<T, Container>& tree) {
    return GeometryChecker<T, qx2dElementsTree<T, Container>>(element).Run(tree);
}
template<class T, class Container>
bool DoesContourIntersectTree(const qx2dContour<T>& contour, const qx2dElementsTree<T, Container>& tree) {
    const auto& elements = contour.GetElements();
    // Stops at the first element with a hit. A contour without elements gives false.
    return std::any_of(elements.begin(), elements.end(), [&tree](const auto& element) {
        return DoesGeometryIntersectTree<T, Container>(*element, tree);
    });
}

template<class T, class Container>
bool CheckLineIntersection(const qx2dLine<T>& line, const qx2dLinesTree<T, Container>& tree,
                           std::vector<T>& parameters) {
    return AppendSegmentParameters(line.GetStartPoint(), line.GetEndPoint(), tree, parameters);
}
template<class T, class Container>
bool CheckArcIntersection(const qx2dArc<T>& arc, const qx2dLinesTree<T, Container>& tree,
                          std::vector<T>& parameters) {
    // The tree search yields points for an arc. Each is then projected back onto the arc, so the
    // parameters come in the order in which the points were found.
    std::vector<qxTPoint2d<T>> points;
    const bool found = CheckArcIntersection(arc, tree, points);
    for (const qxTPoint2d<T>& point : points)
        parameters.push_back(qxGeometryEvaluator::GetProjectionPointParameter(arc, point));
    return found;
}
template<class T, class Container>
bool CheckIntersection(const qx2dGeometry<T>& lineOrArc, const qx2dLinesTree<T, Container>& tree,
                       std::vector<T>& parameters) {
    // The actual kind is known only at run time; the visitor leaves a pointer to the line or the
    // arc it met. With neither set, the call throws and parameters stays as it was.
    qx2dArcOrLineConstVisitor<T> visitor;
    lineOrArc.AcceptVisitor(visitor);
    if (visitor.line) return CheckLineIntersection(*visitor.line, tree, parameters);
    if (visitor.arc) return CheckArcIntersection(*visitor.arc, tree, parameters);
    throw misc::qxException(0, u"`anonymous-namespace'::CheckIntersection: Wrong geometry type.");
}
template<class T, class Container>
bool AppendPolyLineTreeIntersectionParameters(const qx2dPolyLine<T>& polyLine,
                                              const qx2dLinesTree<T, Container>& tree,
                                              std::vector<T>& parameters) {
    const auto& points = polyLine.GetPoints();
    // Parameters on one segment become shares of the whole length. For points (0, 0), (3, 0) and
    // (3, 4) that is 7, and a hit halfway along the second segment gives (3 + 4 * 0.5) / 7, about
    // 0.71.
    const T wholeLength = polyLine.GetLength();
    T lengthBefore = 0;
    bool found = false;
    for (std::size_t i = 1; i < points.size(); ++i) {
        // A new vector for each segment, because its values still refer to that segment and
        // mustn't mix with the converted ones in parameters.
        std::vector<T> onSegment;
        found |= AppendSegmentParameters(points[i - 1], points[i], tree, onSegment);
        const T length = (points[i] - points[i - 1]).Length();
        for (const T parameter : onSegment)
            parameters.push_back(wholeLength > 0 ? (lengthBefore + length * parameter) / wholeLength : 0);
        // Added even when the segment had no hit, since the later segments count from here.
        lengthBefore += length;
    }
    return found;
}

template<class T, class Container>
bool CheckLineIntersection(const qx2dLine<T>& line, const qx2dLinesTree<T, Container>& tree,
                           std::vector<qxTPoint2d<T>>& points) {
    std::vector<T> parameters;
    CheckLineIntersection(line, tree, parameters);
    return AppendPointsAt(line, parameters, points);
}
template<class T, class Container>
bool CheckLineIntersection(const qx2dPoint<T>& point, const qx2dLinesTree<T, Container>& tree,
                           std::vector<qxTPoint2d<T>>& points) {
    // The point is searched for as a line whose start and end are equal.
    return CheckLineIntersection(qx2dLine<T>(point.GetPoint(), point.GetPoint()), tree, points);
}
template<class T, class Container>
bool CheckLineIntersection(const qx2dPolyLine<T>& polyLine, const qx2dLinesTree<T, Container>& tree,
                           std::vector<qxTPoint2d<T>>& points) {
    const auto& corners = polyLine.GetPoints();
    bool found = false;
    // Each segment runs from the later corner to the earlier one. Only points leave this method,
    // so the reversed parameters don't show. With fewer than two corners there is nothing to test
    // and the answer is false.
    for (std::size_t i = 1; i < corners.size(); ++i)
        found |= CheckLineIntersection(qx2dLine<T>(corners[i], corners[i - 1]), tree, points);
    return found;
}
template<class T, class Container>
bool CheckArcIntersection(const qx2dArc<T>& arc, const qx2dLinesTree<T, Container>& tree,
                          std::vector<qxTPoint2d<T>>& points) {
    return qxIntersectionParameterForArcAdder<T, qx2dLinesTree<T, Container>>(arc, points).Run(tree);
}
template<class T, class Container>
bool CheckIntersection(const qx2dGeometry<T>& lineOrArc, const qx2dLinesTree<T, Container>& tree,
                       std::vector<qxTPoint2d<T>>& points) {
    // An arc takes the way from points to parameters and back here, so the results are evaluated
    // on the arc, while CheckArcIntersection hands on the points as they were found.
    std::vector<T> parameters;
    CheckIntersection(lineOrArc, tree, parameters);
    return AppendPointsAt(lineOrArc, parameters, points);
}
template<class T, class Container>
bool CheckIntersection(const qx2dContour<T>& contour, const qx2dLinesTree<T, Container>& tree,
                       std::vector<qxTPoint2d<T>>& points) {
    bool found = false;
    // An element that is neither a line nor an arc makes the call throw; points found for earlier
    // elements then remain in the output.
    for (const auto& element : contour.GetElements())
        found |= CheckIntersection<T, Container>(std::as_const(*element), tree, points);
    return found;
}

// The bodies are only in this file, so each pair of scalar and container has to be instantiated
// here. The header declares the same four as extern.
QX_TREE_INTERSECTIONS(, float, qxBBoxTreeContainer)
QX_TREE_INTERSECTIONS(, float, qxBBoxTreeConstContainer)
QX_TREE_INTERSECTIONS(, double, qxBBoxTreeContainer)
QX_TREE_INTERSECTIONS(, double, qxBBoxTreeConstContainer)

} // namespace cadcam
