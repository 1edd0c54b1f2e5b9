/*
 * Converts the side vector to an angle and back by rotating the tool axis upright, where the side
 * lies in the XY plane and its angle runs from X towards Y. Tilt holds that rotation for one axis
 * and serves both directions. SetOrientation uses both conversions, so the side follows the tool
 * when the axis changes.
 */
#include "toolpath/qxCNCMove.h"

#include <numbers>

// How the side vector of a six-axis move and its angle go together.
namespace cadcam {
namespace {

using Point = qxCNCMove::Point;
constexpr double Tolerance = qxTraits<double>::Eps;

[[noreturn]] void Throw(const char* text) {
    throw misc::qxException(0, text);
}

// The smallest rotation between the upright direction and a tool axis. An axis that points straight up or
// down counts as upright.
class Tilt {
public:
    explicit Tilt(const Point& axis) {
        const Point hinge(-axis.y, axis.x, 0);
        // An almost vertical axis gives no usable hinge, so the defaults stay and both rotations
        // leave vectors unchanged.
        if (hinge.Length2() <= Tolerance) return;
        mHinge = hinge.GetNormalized();
        mAhead = {mHinge.y, -mHinge.x, 0};
        mSine = Dot(mAhead, axis);
        mCosine = axis.z;
    }
    Point FromUpright(const Point& v) const { return Turn(v, mSine); }
    Point ToUpright(const Point& v) const { return Turn(v, -mSine); }

private:
    // The part along the hinge stays and the rest turns in the plane of mAhead and Z. For the axis
    // (0.6, 0, 0.8) the sine is 0.6 and the cosine 0.8, so FromUpright takes (1, 0, 0) to (0.8, 0,
    // -0.6).
    Point Turn(const Point& v, double sine) const {
        const double ahead = Dot(mAhead, v);
        return Dot(mHinge, v) * mHinge + (ahead * mCosine + v.z * sine) * mAhead +
               Point(0, 0, v.z * mCosine - ahead * sine);
    }

    Point mHinge{1, 0, 0}, mAhead{0, 1, 0};
    double mSine = 0, mCosine = 1;
};

void CheckUp(const Point& axis) {
    if (std::abs(axis.Length2() - 1) > Tolerance) Throw("up not normalized");
}

} // namespace

double qx6axMove::AngleFromSide(const Point& axis, const Point& side) {
    if (side.Length() <= Tolerance) return NoAngle;
    CheckUp(axis);
    if (std::abs(side.Length2() - 1) > Tolerance) Throw("side not normalized");
    if (std::abs(Dot(axis, side)) > Tolerance) Throw("up and side don't have right angle");
    const Point flat = Tilt(axis).ToUpright(side);
    return std::atan2(flat.y, flat.x);
}

Point qx6axMove::SideFromAngle(const Point& axis, const double& angle) {
    constexpr double mostAngle = std::numbers::pi + Tolerance;
    CheckUp(axis);
    if (angle < -mostAngle) Throw("angle smaller than -pi");
    if (angle > mostAngle) Throw("angle bigger than pi");
    const Point side = Tilt(axis).FromUpright({std::cos(angle), std::sin(angle), 0});
    // Tilt ignores a very slight lean, so the double cross product removes what is left of the
    // side along the axis.
    return Cross(Cross(axis, side), axis).GetNormalized();
}

Point qx6axMove::GetSide() const {
    return mAngle == NoAngle ? Point() : SideFromAngle(GetOrientation(), mAngle);
}

void qx6axMove::SetOrientation(const Point& axis) {
    // Must be read before the base class stores the new axis, because GetSide works from the
    // current orientation.
    const Point oldSide = GetSide();
    qx5axMove::SetOrientation(axis.GetNormalized());
    if (oldSide.IsZero()) return;
    const Point& up = GetOrientation();
    // The cross products project the old side onto the plane perpendicular to the new axis, as
    // AngleFromSide demands a right angle.
    mAngle = AngleFromSide(up, Cross(up, Cross(oldSide, up).GetNormalized()));
}

} // namespace cadcam
