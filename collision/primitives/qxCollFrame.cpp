/*
 * Describes where a solid stands by an origin, an axis and a reference direction, and a move by
 * the frames at its start and end. Frames normalize their directions on construction, and pairs
 * are validated on construction, so the interpolating methods can rely on both. Places between are
 * blended linearly and normalized again.
 */
#include "collision/primitives/qxCollFrame.h"

#include "collision/primitives/qxCheckRes.h"

namespace cc {

namespace {

constexpr double kParallel = 1e-24; // squared distance of two directions that count as the same

// Opposite axes would cancel out halfway, at t = 0.5, and leave no direction to normalize there.
void Validate(const qxCollFramePair& move) {
    constexpr double shortest = 1e-12; // squared
    const auto &axis0 = move.start.axis, &axis1 = move.end.axis;
    if ((axis0 + axis1).Length2() <= shortest)
        throw CollCoreException(0, "Consecutive antiparallel orientations");
    if (axis0.Length2() < shortest || axis1.Length2() < shortest)
        throw CollCoreException(0, "Degenerate axis");
}

} // namespace

qxCollFrame::qxCollFrame(const Point& origin, const Point& axis, const Point& reference)
    : origin(origin), axis(axis.GetNormalized()), reference(reference.GetNormalized()) {}

// The columns are across, y, axis and origin, a right-handed system. The axis (0, 0, 1) with the
// reference (1, 0, 0) gives y = (0, 1, 0) and across = (1, 0, 0), so no rotation.
cadcam::qxMatrix4<double> qxCollFrame::ToMatrix() const {
    const Point x{1, 0, 0};
    Point y;
    // Here the cross product with the reference would vanish, so y is set by hand. For the axis
    // (1, 0, 0) this makes across (0, -1, 0).
    if (reference == x && (axis - x).Length2() <= kParallel)
        y = {0, 0, -1};
    else if (reference == x && (axis + x).Length2() <= kParallel)
        y = {0, 0, 1};
    else
        y = Cross(axis, reference).GetNormalized();
    const Point across = Cross(y, axis).GetNormalized();

    cadcam::qxMatrix4<double> matrix;
    for (int row = 0; row < 3; ++row) {
        matrix(row, 0) = across[row];
        matrix(row, 1) = y[row];
        matrix(row, 2) = axis[row];
        matrix(row, 3) = origin[row];
    }
    return matrix;
}

qxCollFramePair::qxCollFramePair(const qxCollFrame& start, const qxCollFrame& end) : start(start), end(end) {
    Validate(*this);
}

qxCollFramePair::qxCollFramePair(const Point& origin0, const Point& origin1, const Point& axis,
                                 const Point& reference)
    : qxCollFramePair(origin0, origin1, axis, axis, reference, reference) {}

qxCollFramePair::qxCollFramePair(const Point& origin0, const Point& origin1, const Point& axis0,
                                 const Point& axis1, const Point& reference0, const Point& reference1)
    : start(origin0, axis0, reference0), end(origin1, axis1, reference1) {
    Validate(*this);
}

qxCollFramePair::Point qxCollFramePair::AxisAt(double t) const {
    return (start.axis + t * (end.axis - start.axis)).GetNormalized();
}

qxCollFrame qxCollFramePair::FrameAt(double t) const {
    return {start.origin + t * (end.origin - start.origin), start.axis + t * (end.axis - start.axis),
            start.reference + t * (end.reference - start.reference)};
}

// The origins run as in the whole move, but the axes only nearly so, because the blend starts from
// normalized ends. The halfway axis of SubPair(0, 0.5) in a 90 degree turn is at 22.5 degrees,
// where the whole move has 18.4.
qxCollFramePair qxCollFramePair::SubPair(double from, double to) const {
    return {FrameAt(from), FrameAt(to)};
}

} // namespace cc
