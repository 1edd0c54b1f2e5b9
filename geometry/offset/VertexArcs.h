#pragma once
#include "geometry/offset/RawOffsets.h"

namespace cadcam {

// Appends the arcs around the points of the graph that close the gaps between the offsets. With a list of
// cutting elements it gets the arcs of the other side, and those around loose ends.
template<class T, template<class> class Ptr>
void AddVertexArcs(const qx2dContourOffsetGraph<T, Ptr>& graph, qxOffsetRecords<T, Ptr>& offsets,
                   std::type_identity_t<qxOffsetRecords<T, Ptr>>* cuttingOffsets, T distance, T tolerance);

} // namespace cadcam
