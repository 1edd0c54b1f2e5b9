/*
 * Keeps polylines together with a bounding box tree of their segments. The constructor takes the
 * polylines over, makes a line for each pair of neighbouring points and builds the tree from these
 * lines. Both are handed out as const references, so that polylines and tree stay in step.
 */
#pragma once
#include "geometry/contour/qxBoundingBoxesTree.h"
#include "geometry/core/qx2dGeometry.h"

namespace cadcam {

template<class T, class Container = qxBBoxTreeContainer>
using qx2dLinesTree = qxBoundingBoxesTree<qx2dLine<T>, misc::qxAutoPointer, Container>;

// Polylines with a tree of their segments, which are numbered polyline by polyline.
template<class T> class qx2dPolyLineSegmentsTree {
public:
    explicit qx2dPolyLineSegmentsTree(std::vector<qx2dPolyLine<T>> polyLines = {})
        : mPolyLines(std::move(polyLines)), mTree(CreateSegments(mPolyLines)) {}
    const std::vector<qx2dPolyLine<T>>& GetPolyLines() const { return mPolyLines; }
    const qx2dLinesTree<T>& GetTree() const { return mTree; }

private:
    // Polylines of 3 and 2 points give segments 0 and 1 for the first and 2 for the second. One
    // with fewer than two points takes up no number.
    static typename qx2dLinesTree<T>::Elements CreateSegments(const std::vector<qx2dPolyLine<T>>& polyLines) {
        typename qx2dLinesTree<T>::Elements segments;
        for (const qx2dPolyLine<T>& polyLine : polyLines) {
            const auto& points = polyLine.GetPoints();
            for (std::size_t i = 1; i < points.size(); ++i)
                segments.emplace_back(new qx2dLine<T>(points[i - 1], points[i]));
        }
        return segments;
    }

    // Must stay declared before the tree: members are initialized in this order, and the tree is
    // built from the polylines already moved in here.
    std::vector<qx2dPolyLine<T>> mPolyLines;
    qx2dLinesTree<T> mTree;
};

} // namespace cadcam
