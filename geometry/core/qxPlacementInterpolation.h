#pragma once
#include "geometry/core/qxMatrix.h"

#include <vector>

namespace cadcam {

// The placements of a move, both ends included. The axes y and z are blended, not turned at constant speed,
// and y is set upright on z; a step at which one of them vanishes, or both are parallel on the way, is left
// out, so count what comes back.
template<class T>
std::vector<qxMatrix<T, 4, 4>> InterpolateMatrices(const qxMatrix<T, 4, 4>& start,
                                                   const qxMatrix<T, 4, 4>& end, std::uint32_t steps);

// How far such a move would turn, in radians, if it were as fast all the time as it is halfway, where it
// turns fastest. The placements may scale.
template<class T> double GetFastestTurn(const qxMatrix<T, 4, 4>& start, const qxMatrix<T, 4, 4>& end);

} // namespace cadcam
