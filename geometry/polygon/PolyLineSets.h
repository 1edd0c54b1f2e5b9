#pragma once
#include "geometry/core/qx2dGeometry.h"

// Sets of closed polylines.
namespace cadcam {

// Appends a group for every outline that lies in no other, with the outline first and all that lies in it
// behind. Groups that were there before are left alone.
template<class T>
void GroupPolyLinesByContainment(const std::vector<qx2dPolyLine<T>>&,
                                 std::vector<std::vector<qx2dPolyLine<T>>>& groups);
// Removes what is empty or encloses nothing. Open ones are kept, or throw when all are to be closed.
template<class T> void RemoveDegeneratePolyLines(std::vector<qx2dPolyLine<T>>&, bool closedOnly);

} // namespace cadcam
