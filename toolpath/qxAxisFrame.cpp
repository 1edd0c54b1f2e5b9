/*
 * Carries points, directions and axes between world coordinates and the frame spanned by mOrigin,
 * mX, mY and mZ. Going local takes dot products with the frame axes and going back sums the scaled
 * axes, which undo each other only for perpendicular axes of unit length. Axes pass through
 * MapAxis, which maps their two points and then works out the axis code afresh.
 */
#include "toolpath/qxAxisFrame.h"

namespace {

using Point = qxAxisFrame::Point;
constexpr double Tolerance = qxTraits<double>::Eps;

// Axis codes index this array, so its order must match theirs.
constexpr Point UnitAxes[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};

// A direction is kept as an axis through the origin.
template<class MapPoint, class MapDirection>
qxAxisFrame::Axis MapAxis(const qxAxisFrame::Axis& axis, bool isDirection, MapPoint mapPoint,
                          MapDirection mapDirection) {
    const qxAxisFrame::Axis points = qxAxisFrame::AxisFromCode(axis);
    qxAxisFrame::Axis mapped;
    mapped.p = isDirection ? Point() : mapPoint(points.p);
    mapped.q = isDirection ? mapDirection(points.q) : mapPoint(points.q);
    mapped.code = qxAxisFrame::CodeOfAxis(mapped.p, mapped.q);
    return mapped;
}

} // namespace

bool qxAxisFrame::IsValid() const {
    constexpr double leastDeviation = 1e-6f, leastSquare = leastDeviation * leastDeviation;
    // Lengths are left out of the test: (2, 0, 0) does as well as (1, 0, 0).
    const Point x = mX.GetNormalized(), y = mY.GetNormalized(), z = mZ.GetNormalized();
    // The negated comparison also rejects a cosine that is NaN.
    for (const double cosine : {Dot(x, y), Dot(y, z), Dot(x, z)})
        if (!(std::abs(cosine) <= leastDeviation)) return false;
    // A left-handed frame fails here, as its cross product is -z, at a squared distance of 4.
    return SquaredDistance(Cross(x, y).GetNormalized(), z) <= leastSquare;
}

Point qxAxisFrame::DirectionToLocal(const Point& d) const {
    return {Dot(d, mX), Dot(d, mY), Dot(d, mZ)};
}
Point qxAxisFrame::DirectionToWorld(const Point& d) const {
    return d.x * mX + d.y * mY + d.z * mZ;
}
Point qxAxisFrame::PointToLocal(const Point& p) const {
    return DirectionToLocal(p - mOrigin);
}
Point qxAxisFrame::PointToWorld(const Point& p) const {
    return mOrigin + DirectionToWorld(p);
}
Point qxAxisFrame::UnitDirectionToLocal(const Point& d) const {
    return DirectionToLocal(d).GetNormalized();
}
Point qxAxisFrame::UnitDirectionToWorld(const Point& d) const {
    return DirectionToWorld(d).GetNormalized();
}

auto qxAxisFrame::AxisFromCode(const Axis& axis) -> Axis {
    return axis.code < GeneralAxis ? Axis{axis.code, Point(), UnitAxes[axis.code]} : axis;
}

// Only an axis from the origin to a unit point gets a code. A Z axis moved to start at (0, 0, 5)
// becomes general although it still lies on Z.
auto qxAxisFrame::CodeOfAxis(const Point& p, const Point& q) -> AxisCode {
    if (p.Length() > Tolerance) return GeneralAxis;
    for (const AxisCode code : {XAxis, YAxis, ZAxis})
        if (q.IsWithinDistance(UnitAxes[code], Tolerance)) return code;
    return GeneralAxis;
}

auto qxAxisFrame::AxisToLocal(const Axis& axis, bool isDirection) const -> Axis {
    return MapAxis(
        axis, isDirection, [&](const Point& p) { return PointToLocal(p); },
        [&](const Point& d) { return UnitDirectionToLocal(d); });
}
auto qxAxisFrame::AxisToWorld(const Axis& axis, bool isDirection) const -> Axis {
    return MapAxis(
        axis, isDirection, [&](const Point& p) { return PointToWorld(p); },
        [&](const Point& d) { return UnitDirectionToWorld(d); });
}
