#pragma once
#include "geometry/cutters/qx2dCutter.h"

// Whether a path lies within a distance of another one.
namespace intersect {

// Append what covers the path up to the radius: a band for each element, and discs at their ends. An arc
// alone gets its strip without discs.
template<class T> void AddCutters(qx2dCutters<T>&, const qx2dContour<T>& path, T radius);
template<class T> void AddCutters(qx2dCutters<T>&, const qx2dPolyLine<T>& path, T radius);
template<class T> void AddCutters(qx2dCutters<T>&, const qx2dArc<T>& path, T radius);
template<class T, class Path>
void AddCutters(qx2dCutters<T>& cutters, const std::vector<Path>& paths, T radius) {
    for (const Path& path : paths) AddCutters(cutters, path, radius);
}

// Whether the cutters together cover all of it. Elements without length don't count, as their neighbours hold
// the same point.
template<class T> bool IsWithinCutters(const qx2dGeometry<T>& lineOrArc, const qx2dCutterTree<T>&);
template<class T> bool IsWithinCutters(const qx2dPolyLine<T>&, const qx2dCutterTree<T>&);
template<class T> bool IsWithinCutters(const qx2dContour<T>&, const qx2dCutterTree<T>&);
template<class T, class Path>
bool IsWithinCutters(const std::vector<Path>& paths, const qx2dCutterTree<T>& cutters) {
    return std::all_of(paths.begin(), paths.end(),
                       [&](const Path& path) { return IsWithinCutters(path, cutters); });
}

// Paths are lines, arcs, polylines and contours, and vectors of the last two. The reference can't be a line.
template<class Path, class Reference, class T>
bool IsWithinOffset(const Path& path, const Reference& reference, T radius) {
    qx2dCutters<T> cutters;
    AddCutters(cutters, reference, radius);
    return IsWithinCutters(path, qx2dCutterTree<T>(std::move(cutters)));
}

} // namespace intersect
