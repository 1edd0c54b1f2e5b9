#pragma once
#include "geometry/offset/RawOffsets.h"

// Which parts of the raw offsets make the result.
namespace cadcam {

// For each offset its ends, and where it meets others or one of the cutting elements: the parameter and the
// point, in no order. Ends that lie within the distance of another offset count as meeting it.
template<class T, template<class> class Ptr>
qxMeetingPoints<T> CalculateIntersectionsOnOffsetGeometries(const qxOffsetRecords<T, Ptr>& offsets,
                                                            const qxOffsetRecords<T, Ptr>& cuttingOffsets,
                                                            T distance);

// The offsets, cut at these points, but for what comes nearer to the graph's elements than the distance. What
// is shorter than the tolerance stays only where it adds up.
template<class T, template<class> class Ptr>
qx2dContour<T> SelectOffsetPieces(const qxOffsetRecords<T, Ptr>& offsets, qxMeetingPoints<T> meetings,
                                  const qx2dContourOffsetGraph<T, Ptr>& graph, T distance, T tolerance);

// Keeps the pieces that lie within the outlines, or those outside.
template<class T>
void FilterGeometries(qx2dContour<T>& pieces, const std::vector<qx2dContour<T>>& contours, bool keepInside);

// Lines between points of the contour that are farther apart than the length; its elements have to be
// shorter. What is no longer than that as a whole comes back as it is.
template<class T> qx2dContour<T> PolygonizeByLength(const qx2dContour<T>&, T length);

} // namespace cadcam
