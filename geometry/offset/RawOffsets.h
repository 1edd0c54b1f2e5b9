#pragma once
#include "geometry/offset/qx2dContourOffsetGraph.h"

namespace cadcam {

// Offset lines and arcs remember what made them: the source index is that of a unique piece of the graph, the
// index that of a point, for the arcs around it.
template<class T, template<class> class Ptr>
using qxOffsetRecords = std::vector<qx2dGeometryWithIndex<T, Ptr>>;

// Moves every element of the graph to its right by the distance, and appends it to the offsets. Arcs that are
// used up are missing. What isn't there in both directions is moved to its left too, for the other list; that
// may be the same one. Lines that overlap in the inner corner of two lines are cut there.
template<class T, template<class> class Ptr>
void GetOffsetEdges(const qx2dContourOffsetGraph<T, Ptr>& graph, qxOffsetRecords<T, Ptr>& offsets,
                    qxOffsetRecords<T, Ptr>& oppositeOffsets, T distance);

// Empty when an arc is used up.
template<template<class> class Ptr, class T>
Ptr<qx2dGeometry<T>> GetEdgeOffset(const qx2dGeometry<T>& element, T distance);

// Of unit length, at the start of an element or at its end.
template<class T> qxTPoint2d<T> GetRightNormal(const qx2dGeometry<T>& element, bool atEnd = false);

} // namespace cadcam
