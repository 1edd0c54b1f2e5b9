/*
 * Implements a cone frustum for collision checks. At rest, closed forms answer first and the
 * general solver test of qxCollSolid comes last; along a move the solver goes first, and a check
 * in steps replaces a contact without a usable interval. PrepareSweepBound computes an enlarged
 * hull of the cone's straight move and stores it in mSweepBound.
 */
#include "collision/primitives/ClosedForms.h"
#include "collision/primitives/MovingConeHitsTriangle.h"
#include "collision/primitives/SolverShape.h"
#include "collision/primitives/qxCollSolids.h"

namespace cc {

// A height from 0 to 1e-9 is raised to the least that MakeConeProfile takes. A negative one or NaN
// is kept, and that function refuses it.
qxCollCone::qxCollCone(double bottomZ, double bottomRadius, double topRadius, double height,
                       std::uint32_t offsetType, const qxTolerance& tolerance)
    : qxCollSolidOf(bottomZ, tolerance), mBottomRadius(bottomRadius), mTopRadius(topRadius),
      mHeight(height >= 0 ? std::max(height, 1e-9) : height), mOffsetType(offsetType) {
    GetShape();
}

SolverShape qxCollCone::MakeShape() const {
    return SolverShape(MakeConeProfile(mHeight, mBottomRadius, mTopRadius, 0));
}

double qxCollCone::GetConeAngle() const {
    return std::atan((mTopRadius - mBottomRadius) / mHeight);
}

double qxCollCone::GetBoundingRadius() const {
    // The point farthest from the origin on the axis lies on one of the two rims.
    return std::max(std::hypot(GetBottomZ(), mBottomRadius), std::hypot(GetTopZ(), mTopRadius));
}

bool qxCollCone::TouchesAtPlacement(const Point& point) {
    const Point toPoint = point - GetBottomCenter(), &axis = GetPosition().axis;
    const double height = Dot(toPoint, axis);
    if (height < 0 || height > mHeight) return false;
    // With radii 2 and 4 and height 10, the radius halfway up is 3. The cross product with the
    // unit axis is the distance from it, compared squared to save the root.
    const double radius = mBottomRadius + height * (mTopRadius - mBottomRadius) / mHeight;
    return Cross(toPoint, axis).Length2() <= radius * radius;
}

bool qxCollCone::TouchesAtPlacement(const collTri& triangle) {
    const Point bottom = GetBottomCenter(), &axis = GetPosition().axis;
    const double slope = Dot(triangle.normal, axis);
    // A slope of 0 means that the axis runs parallel to the triangle's plane, where the division
    // would fail.
    if (slope != 0) {
        const double height = Dot(triangle[0] - bottom, triangle.normal) / slope;
        if (height >= 0 && height <= mHeight && IsPointInTriangle(triangle, bottom + height * axis))
            return true;
    }
    return TouchesDisc(triangle, bottom, mBottomRadius) ||
           TouchesDisc(triangle, bottom + mHeight * axis, mTopRadius) ||
           qxCollSolid::TouchesAtPlacement(triangle);
}

// A triangle in the plane of an end touches it.
bool qxCollCone::TouchesDisc(const collTri& triangle, const Point& center, double radius) const {
    const Point& axis = GetPosition().axis;
    for (int i = 0; i < 3; ++i) {
        const Point start = triangle[i] - center, edge = triangle[(i + 1) % 3] - triangle[i];
        const double height = Dot(start, axis), rise = Dot(edge, axis);
        // An edge parallel to the disc's plane matters just when it lies in it; then its whole
        // length is clipped to the disc.
        if (rise == 0 && height != 0) continue;
        Stretch inPlane;
        if (rise != 0) {
            // An edge that starts 2 below the plane and rises by 8 crosses it at 0.25 of its
            // length.
            const double crossing = -height / rise;
            inPlane.Clip({crossing, crossing});
        }
        inPlane.ClipToBall(start, edge, radius);
        if (!inPlane.IsEmpty()) return true;
    }
    // No edge meets the disc, but it may still cut through the inside of the face.
    return IsDiscPiercedByFace(center, axis, radius, triangle);
}

qxCheckRes qxCollCone::CheckAlongMove(const collTri& triangle) {
    const qxCheckRes result = qxCollSolid::CheckAlongMove(triangle);
    if (!result.collides || result.entry <= result.exit) return result;
    // The solver found a contact, but not where it begins and ends.
    return GetSteps().Check(triangle, [&](const MoveStep& step) {
        return MovingConeHitsTriangle(*this, GetShape(), step, triangle);
    });
}

// Callers must look at the flags first: for a stationary bound the direction isn't set, and for
// that or a move along the axis the side planes aren't either.
void qxCollCone::PrepareSweepBound(double factor, const qxCollFramePair& move, const Point& axis) {
    constexpr double rounding = 1e-12;
    SweepBound& bound = mSweepBound;
    const double margin = bound.margin = factor * GetBoundingRadius();
    bound.startBottom = move.StartAxisPoint(GetBottomZ()) - margin * axis;
    bound.endBottom = move.EndAxisPoint(GetBottomZ()) - margin * axis;

    // Grown by the margin on all sides, with the same slope.
    const double slope = (mTopRadius - mBottomRadius) / mHeight, length = std::hypot(1, slope);
    const double outwards = margin / length, upwards = margin * slope / length;
    // For slope 0.75 and margin 1, outwards is 0.8 and upwards 0.6. The bottom radius grows by 0.5
    // and the top one by 2, which keeps the slope over the 2 of added height.
    bound.bottomRadius = mBottomRadius + outwards - (margin - upwards) * slope;
    bound.topRadius = mTopRadius + outwards + (margin + upwards) * slope;
    bound.height = mHeight + 2 * margin;

    const Point way = bound.endBottom - bound.startBottom;
    bound.isStationary = way.Length() <= rounding;
    bound.isAlongAxis = false;
    if (bound.isStationary) return;
    const Point& u = bound.direction = way.GetNormalized();
    // Compares with both axes in either sense. A move along the axis would leave no cross product
    // to normalize below.
    for (const Point& along : {move.start.axis, axis})
        if ((u - along).Length() <= rounding || (u + along).Length() <= rounding) bound.isAlongAxis = true;
    if (bound.isAlongAxis) return;

    // The sides lean as the cone does across the move. Aslant to it another point of a rim is the outermost.
    const Point across = Cross(way, axis).GetNormalized();
    const Point rise = bound.height * axis, widening = (bound.topRadius - bound.bottomRadius) * across;
    const auto findOutermost = [&](const Point& normal) {
        const Point inwards = (normal - Dot(normal, axis) * axis).GetNormalized();
        const Point bottom = bound.startBottom - bound.bottomRadius * inwards,
                    top = bound.startBottom + rise - bound.topRadius * inwards;
        // The side normals point into the hull, so the smaller product is the point farther out.
        return Dot(top, normal) < Dot(bottom, normal) ? top : bottom;
    };
    bound.sideNormal1 = Cross(rise + widening, u).GetNormalized();
    bound.sideNormal2 = Cross(u, rise - widening).GetNormalized();
    bound.sidePoint1 = findOutermost(bound.sideNormal1);
    bound.sidePoint2 = findOutermost(bound.sideNormal2);
}

} // namespace cc
