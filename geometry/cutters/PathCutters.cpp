/*
 * Turns reference paths into cutters that cover what lies within a radius of them, and tests
 * whether a path vanishes under such cutters. A contour or polyline gets a band for each of its
 * elements, and discs at the joints and ends fill the wedges that the bands leave open on the
 * outer side of a corner. The tests trim an element against a tree of cutters and ask whether
 * anything of it remains.
 */
#include "geometry/cutters/PathCutters.h"

#include "geometry/contour/ArcOrLineVisitors.h"
#include "geometry/cutters/qx2dArcStripCutter.h"
#include "geometry/cutters/qx2dCircleCutter.h"
#include "geometry/cutters/qx2dCutterUtils.h"
#include "geometry/cutters/qx2dRectangleCutter.h"

namespace intersect {

template<class T> void AddCutters(qx2dCutters<T>& cutters, const qx2dContour<T>& path, T radius) {
    // An empty contour has no start point to put the first disc on.
    if (path.GetElements().empty())
        throw misc::qxException(0, "intersect::AddCutters: Contour should not be empty!");
    const auto addDisc = [&](const qxTPoint2d<T>& center) {
        cutters.emplace_back(new qx2dCircleCutter<T>(center, radius));
    };
    addDisc(path.GetStartPoint());
    for (const auto& element : path.GetElements()) {
        // With the disc at the start, n elements get n + 1 discs. A closed contour gets its shared
        // point twice, which covers nothing more.
        addDisc(std::as_const(*element).GetEndPoint());
        cadcam::qx2dArcOrLineConstVisitor<T> kind;
        std::as_const(*element).AcceptVisitor(kind);
        if (kind.arc)
            AddCutters(cutters, *kind.arc, radius);
        else
            cutters.emplace_back(new qx2dRectangleCutter<T>(*kind.line, radius));
    }
}

template<class T> void AddCutters(qx2dCutters<T>& cutters, const qx2dPolyLine<T>& path, T radius) {
    for (auto line = path.LinesBegin(); line != path.LinesEnd(); ++line)
        cutters.emplace_back(new qx2dRectangleCutter<T>(*line, radius));
    for (const auto& disc : qx2dCutterUtils<T>::CreateCircleCutters(path.GetPoints(), radius))
        cutters.push_back(disc);
}

template<class T> void AddCutters(qx2dCutters<T>& cutters, const qx2dArc<T>& path, T radius) {
    cutters.emplace_back(new qx2dArcStripCutter<T>(path, radius));
}

template<class T> bool IsWithinCutters(const qx2dGeometry<T>& lineOrArc, const qx2dCutterTree<T>& cutters) {
    // An element without length passes before the tree is searched. For others, an empty list
    // means that no stretch from parameter 0 to 1 is left uncut.
    return lineOrArc.GetLength() <= qxTraits<T>::Eps ||
           qx2dCutterUtils<T>::GetUncutIntervals(lineOrArc, cutters).empty();
}

template<class T> bool IsWithinCutters(const qx2dPolyLine<T>& polyLine, const qx2dCutterTree<T>& cutters) {
    for (auto line = polyLine.LinesBegin(); line != polyLine.LinesEnd(); ++line)
        if (!IsWithinCutters<T>(*line, cutters)) return false;
    // A polyline without lines has nothing uncovered and passes too.
    return true;
}

template<class T> bool IsWithinCutters(const qx2dContour<T>& contour, const qx2dCutterTree<T>& cutters) {
    const auto& elements = contour.GetElements();
    return std::all_of(elements.begin(), elements.end(), [&](const auto& element) {
        return IsWithinCutters(std::as_const(*element), cutters);
    });
}

// The templates are defined here and not in the header, so another coordinate type must be
// instantiated below before it links.
#define QX_PATH_CUTTERS(T)                                                                                   \
    template void AddCutters(qx2dCutters<T>&, const qx2dContour<T>&, T);                                     \
    template void AddCutters(qx2dCutters<T>&, const qx2dPolyLine<T>&, T);                                    \
    template void AddCutters(qx2dCutters<T>&, const qx2dArc<T>&, T);                                         \
    template bool IsWithinCutters(const qx2dGeometry<T>&, const qx2dCutterTree<T>&);                         \
    template bool IsWithinCutters(const qx2dPolyLine<T>&, const qx2dCutterTree<T>&);                         \
    template bool IsWithinCutters(const qx2dContour<T>&, const qx2dCutterTree<T>&);
QX_PATH_CUTTERS(float)
QX_PATH_CUTTERS(double)

} // namespace intersect
