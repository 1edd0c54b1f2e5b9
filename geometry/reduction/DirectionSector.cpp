/*
 * Works out which directions from an apex pass close enough to a point, and where a ray meets a
 * circle. MakeSector turns a direction into two boundaries, and IsPointInSector judges a point by
 * the signs of its cross products with them. That test depends on the order of the boundaries,
 * which MakeSector sets up. CrossRayWithCircle stands apart from both, and no function keeps any
 * state.
 */
#include "geometry/reduction/DirectionSector.h"

#include <algorithm>

namespace cadcam {

// The part is the sine of half the opening and has to lie between 0 and 1, or the root fails.
// Direction (10,0) with 0.6 gives the boundaries (8,-6) and (8,6), and (10,0) lies 6 away from the
// line of either.
template<class T>
DirectionSector<T> MakeSector(const qxTPoint2d<T>& apex, const qxTPoint2d<T>& direction, T part) {
    const qxTPoint2d<T> along = direction * std::sqrt(1 - part * part),
                        aside = qxTPoint2d<T>(-direction.y, direction.x) * part;
    DirectionSector<T> sector{apex, along + aside, along - aside};
    if (Cross(sector.clockwise, sector.counterClockwise) < -qxTraits<T>::Eps)
        std::swap(sector.clockwise, sector.counterClockwise);
    return sector;
}

template<class T> bool IsPointInSector(const DirectionSector<T>& sector, const qxTPoint2d<T>& point) {
    constexpr T eps = qxTraits<T>::Eps;
    const qxTPoint2d<T> toPoint = point - sector.apex;
    const T fromClockwise = Cross(sector.clockwise, toPoint),
            fromCounterClockwise = Cross(sector.counterClockwise, toPoint);
    // Either strictly between the boundaries or on one of them. The dot product keeps out points
    // behind the apex: for (8,-6) and (8,6), the point (-8,6) is in line with the first, but its
    // product is -100. The apex itself counts as inside.
    return (fromClockwise > eps && fromCounterClockwise < -eps) ||
           (std::abs(fromClockwise) <= eps && Dot(toPoint, sector.clockwise) >= -eps) ||
           (std::abs(fromCounterClockwise) <= eps && Dot(toPoint, sector.counterClockwise) >= -eps);
}

template<class T>
std::optional<RayCrossing<T>> CrossRayWithCircle(const qxTPoint2d<T>& origin, const qxTPoint2d<T>& direction,
                                                 const qxTPoint2d<T>& center, T radius) {
    if (direction == qxTPoint2d<T>(0, 0)) throw misc::qxException(0, "Can`t use zero length crossing ray");
    constexpr T eps = qxTraits<T>::Eps;
    const qxTPoint2d<T> unit = direction / direction.Length(), toCenter = center - origin;
    const T distance = toCenter.Length();
    if (radius > distance) return RayCrossing<T>{origin, origin + unit * radius};
    const T fromLine = std::abs(Cross(unit, toCenter));
    if (fromLine > radius + eps) return {};

    // Through the centre the way there is more exact than the ray.
    const bool isThroughCenter = fromLine <= eps;
    // The foot of the perpendicular from the centre, relative to the origin. For origin (0,0),
    // direction (1,0), centre (10,3) and radius 5 it is (10,0), half the chord is 4, and the
    // crossings are (6,0) and (14,0). A circle behind the origin is met too, as the foot then
    // points backwards.
    const qxTPoint2d<T> foot = isThroughCenter ? toCenter : unit * Dot(unit, toCenter);
    // A line that just misses the circle, by no more than eps, counts as touching, and the root
    // must not get a negative number then.
    const T length = foot.Length(),
            halfChord =
                isThroughCenter ? radius : std::sqrt(std::max(T(0), radius * radius - fromLine * fromLine));
    // The ratios below divide by this length.
    if (length <= eps) return isThroughCenter ? std::optional(RayCrossing<T>{center, center}) : std::nullopt;
    return RayCrossing<T>{origin + foot * ((length - halfChord) / length),
                          origin + foot * ((length + halfChord) / length)};
}

#define QX_PRECISION(T)                                                                                      \
    template DirectionSector<T> MakeSector(const qxTPoint2d<T>&, const qxTPoint2d<T>&, T);                   \
    template bool IsPointInSector(const DirectionSector<T>&, const qxTPoint2d<T>&);                          \
    template std::optional<RayCrossing<T>> CrossRayWithCircle(const qxTPoint2d<T>&, const qxTPoint2d<T>&,    \
                                                              const qxTPoint2d<T>&, T);
QX_PRECISION(float)
QX_PRECISION(double)

} // namespace cadcam
