/*
 * Answers whether a standing cylinder touches a point or a triangle in closed form, without the
 * contact solver. For a moving cylinder, MakeShape gives the profile that the solver works with.
 * The closed forms measure heights along the axis from the bottom centre and rely on the axis
 * having length 1, which qxCollFrame sees to.
 */
#include "collision/primitives/ClosedForms.h"
#include "collision/primitives/SolverShape.h"
#include "collision/primitives/qxCollSolids.h"

namespace cc {

qxCollCylinder::qxCollCylinder(double bottomZ, double radius, double height, std::uint32_t offsetType,
                               const qxTolerance& tolerance)
    : qxCollSolidOf(bottomZ, tolerance), mRadius(radius), mHeight(height), mOffsetType(offsetType) {
    SetMovement(GetMovement()); // a new cylinder moves
}

SolverShape qxCollCylinder::MakeShape() const {
    return SolverShape(MakeCylinderProfile(mHeight, mRadius, 0));
}

// The length of the cross product is the distance from the axis, so squares are compared and no
// root is needed. Points exactly on the side or on a cap count as contact.
bool qxCollCylinder::TouchesAtPlacement(const Point& point) {
    const Point toPoint = point - GetBottomCenter(), &axis = GetPosition().axis;
    const double height = Dot(toPoint, axis);
    return height >= 0 && height <= mHeight && Cross(toPoint, axis).Length2() <= mRadius * mRadius;
}

// Also true for a triangle wholly beyond a cap. With height 10, corners at heights 10, 10 and 12
// give a minimum of 10, which is above 10 - 1e-12, so resting on the top is no contact.
bool qxCollCylinder::LiesOnCap(const collTri& triangle) const {
    constexpr double rounding = 1e-12;
    const Point bottom = GetBottomCenter(), &axis = GetPosition().axis;
    const double a = Dot(triangle[0] - bottom, axis), b = Dot(triangle[1] - bottom, axis),
                 c = Dot(triangle[2] - bottom, axis);
    return std::max({a, b, c}) < rounding || std::min({a, b, c}) > mHeight - rounding;
}

bool qxCollCylinder::TouchesAtPlacement(const collTri& triangle) {
    if (LiesOnCap(triangle)) return false;
    const Point bottom = GetBottomCenter(), &axis = GetPosition().axis;

    // Where the axis line meets the triangle's plane. A slope near zero means that the axis runs
    // along the plane, and the division must be skipped.
    const double slope = Dot(triangle.normal, axis);
    if (std::abs(slope) >= 1e-12) {
        const double height = Dot(triangle[0] - bottom, triangle.normal) / slope;
        if (height >= 0 && height <= mHeight && IsPointInTriangle(triangle, bottom + height * axis))
            return true;
    }
    if (IsDiscPiercedByFace(bottom, axis, mRadius, triangle) ||
        IsDiscPiercedByFace(bottom + mHeight * axis, axis, mRadius, triangle))
        return true;

    // What is left is an edge that passes through the inside. Its parameter range is cut down to
    // the part between the caps, then to the part within the radius, using the components across
    // the axis.
    for (int i = 0; i < 3; ++i) {
        const Point start = triangle[i] - bottom, edge = triangle[(i + 1) % 3] - triangle[i];
        const double height = Dot(start, axis), rise = Dot(edge, axis);
        Stretch inside;
        inside.ClipToSide(height, rise);
        inside.ClipToSide(mHeight - height, -rise);
        inside.ClipToBall(start - height * axis, edge - rise * axis, mRadius);
        if (!inside.IsEmpty()) return true;
    }
    return false;
}

} // namespace cc
