#pragma once
#include "geometry/core/qxTPoint.h"

#include <optional>

namespace cadcam {

// The directions between two boundaries, less than half a turn apart, as seen from the apex.
template<class T> struct DirectionSector {
    using Point = qxTPoint2d<T>;
    Point apex, clockwise, counterClockwise; // the boundaries keep their lengths
};

// All directions that pass the end of the vector at no more than the given part of its length.
template<class T>
DirectionSector<T> MakeSector(const qxTPoint2d<T>& apex, const qxTPoint2d<T>& direction, T part);
template<class T> bool IsPointInSector(const DirectionSector<T>&, const qxTPoint2d<T>& point);

// Where the line of a ray enters and leaves a circle. A ray from within begins with its own origin and goes
// as far as the radius.
template<class T> struct RayCrossing { qxTPoint2d<T> near, far; };
template<class T>
std::optional<RayCrossing<T>> CrossRayWithCircle(const qxTPoint2d<T>& origin, const qxTPoint2d<T>& direction,
                                                 const qxTPoint2d<T>& center, T radius);

} // namespace cadcam
