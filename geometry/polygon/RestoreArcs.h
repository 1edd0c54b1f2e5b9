#pragma once
#include "geometry/core/qx2dGeometry.h"

namespace cadcam::qx2dContourUtils {

// Polygons that were made from outlines with arcs get them back: runs of chords become pieces of the arcs
// that they were cut from, and everything else stays a line. No chord was further from its arc than the
// tolerance.
template<class T>
std::vector<qx2dContour<T>> RestoreArcs(std::vector<qx2dContour<T>> polygons,
                                        const std::vector<qx2dContour<T>>& sources, T chordTolerance);
template<class T>
qx2dContour<T> RestoreArcs(const qx2dContour<T>& polygon, const std::vector<qx2dContour<T>>& sources,
                           T chordTolerance) {
    return std::move(RestoreArcs(std::vector<qx2dContour<T>>{polygon}, sources, chordTolerance).front());
}

} // namespace cadcam::qx2dContourUtils
