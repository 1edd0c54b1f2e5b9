/*
 * Tests a ball against points and triangles, both where it is placed and along a movement. A
 * movement is handled in straight steps, and for each the code looks for the stretch of the way,
 * as a share between start and end, where the ball's centre is within the radius of the target.
 * Such stretches come from clipping the way to balls and half spaces. At rest, the same clipping
 * serves to test the triangle's edges.
 */
#include "collision/contact/Kugel.h"
#include "collision/primitives/ClosedForms.h"
#include "collision/primitives/MoveSteps.h"
#include "collision/primitives/SolverShape.h"
#include "collision/primitives/qxCollSolids.h"

namespace cc {

namespace {

using Point = qxCollFrame::Point;

// When a ball on a straight way touches a triangle. What it touches are points within its radius of the face,
// of an edge or of a corner; all these together are convex, so the way leaves them only once.
class BallContact {
public:
    BallContact(const MoveStep& step, double radius, const collTri& triangle)
        : mStart(step.start), mWay(step.end - step.start), mRadius(radius) {
        // A cheap test first: a way that stays farther from the triangle's bounding sphere than
        // both radii together can't touch. mContact then stays empty.
        Stretch nearby;
        nearby.ClipToBall(mStart - Point(triangle.sphereCenter), mWay, radius + triangle.sphereRadius);
        if (nearby.IsEmpty()) return;

        AddFace(triangle);
        for (int i = 0; i < 3; ++i) {
            AddEdge(triangle[i], triangle[(i + 1) % 3]);
            Stretch atCorner;
            atCorner.ClipToBall(mStart - triangle[i], mWay, mRadius);
            Add(atCorner);
        }
    }

    // A ball that grazes the triangle for a single moment doesn't touch it.
    qxCheckRes GetResult() const {
        return mContact.from < mContact.to ? qxCheckRes{true, mContact.from, mContact.to, {}} : qxCheckRes();
    }

private:
    void AddFace(const collTri& triangle) {
        const Point& n = triangle.normal;
        // Triangles without an area have no normal. Their edges and corners still get tested.
        if (n.IsZero()) return;
        Stretch atFace;
        // The normal has length 1, so these are distances from the plane. Starting 5 above it with
        // a rise of -10 and a radius of 2, the two clips below keep the way from 0.3 to 0.7.
        const double height = Dot(mStart - triangle[0], n), rise = Dot(mWay, n);
        atFace.ClipToSide(mRadius - height, -rise);
        atFace.ClipToSide(mRadius + height, rise);
        for (int i = 0; i < 3; ++i) {
            // Points into the triangle if the corners run counterclockwise around the normal. Its
            // length doesn't matter, as only the sign of the products counts.
            const Point inwards = Cross(n, triangle[(i + 1) % 3] - triangle[i]);
            atFace.ClipToSide(Dot(mStart - triangle[i], inwards), Dot(mWay, inwards));
        }
        Add(atFace);
    }

    void AddEdge(const Point& from, const Point& to) {
        const Point edge = to - from, start = mStart - from;
        const double squaredLength = edge.Length2();
        // Would divide by 0 below; the corners cover this case.
        if (squaredLength == 0) return;
        const double along = Dot(start, edge), change = Dot(mWay, edge);
        Stretch atEdge;
        // Keeps the part of the way that is beside the edge, between its two ends. Beyond them the
        // corners take over.
        atEdge.ClipToSide(along, change);
        atEdge.ClipToSide(squaredLength - along, -change);
        // Taking away the share along the edge leaves the distance from its line. For an edge (4,
        // 0, 0) and a start at (2, 3, 0), along is 8 of 16 and (0, 3, 0) remains.
        atEdge.ClipToBall(start - along / squaredLength * edge, mWay - change / squaredLength * edge,
                          mRadius);
        Add(atEdge);
    }

    void Add(const Stretch& part) {
        // The ends of an empty stretch mean nothing and would widen the contact.
        if (part.IsEmpty()) return;
        mContact.from = std::min(mContact.from, part.from);
        mContact.to = std::max(mContact.to, part.to);
    }

    Point mStart, mWay;
    double mRadius;
    // Starts out empty and reversed, so that the first part added sets both ends.
    Stretch mContact{1, 0};
};

qxCheckRes MovingSphereHitsPoint(const MoveStep& step, double radius, const Point& point) {
    Stretch inside;
    inside.ClipToBall(step.start - point, step.end - step.start, radius);
    if (inside.IsEmpty()) return {};
    // Contact for a single moment is an error here, while BallContact takes it for no contact.
    if (inside.from == inside.to)
        throw CollCoreException(7003, "cc::Sphere point collision check between points");
    return {true, inside.from, inside.to, {}};
}

} // namespace

qxCollSphere::qxCollSphere(double bottomZ, double radius, const qxTolerance& tolerance)
    : qxCollSolidOf(bottomZ, tolerance), mRadius(radius) {}

SolverShape qxCollSphere::MakeShape() const {
    // The profile starts one radius below 0, unlike that of the truncated sphere, which starts at
    // 0 to suit its cut heights.
    return SolverShape(std::make_unique<prof::Kugel>(mRadius, -mRadius));
}

double qxCollSphere::GetBoundingRadius() const {
    // The centre is on the axis, so the ball's farthest point from the frame's origin is one of
    // its poles. From -1 to 5 this gives 5.
    return std::max(std::abs(GetBottomZ()), std::abs(GetTopZ()));
}

bool qxCollSphere::TouchesAtPlacement(const Point& point) {
    return SquaredDistance(point, GetCenter()) <= mRadius * mRadius;
}

bool qxCollSphere::TouchesAtPlacement(const collTri& triangle) {
    const Point center = GetCenter();
    // Signed distance to the plane, so that adding it along the normal leads to the foot of the
    // perpendicular. If the foot is outside the triangle, the nearest point is on an edge.
    const double toPlane = Dot(triangle[0] - center, triangle.normal);
    if (std::abs(toPlane) > mRadius) return false;
    if (IsPointInTriangle(triangle, center + toPlane * triangle.normal)) return true;
    for (int i = 0; i < 3; ++i) {
        Stretch inside;
        // Treats the edge as the way of a point from corner to corner and asks if a part of it is
        // inside the ball. This includes the corners.
        inside.ClipToBall(triangle[i] - center, triangle[(i + 1) % 3] - triangle[i], mRadius);
        if (!inside.IsEmpty()) return true;
    }
    return false;
}

qxCheckRes qxCollSphere::CheckAlongMove(const Point& point) {
    return GetSteps().Check(
        point, [&](const MoveStep& step) { return MovingSphereHitsPoint(step, mRadius, point); });
}

qxCheckRes qxCollSphere::CheckAlongMove(const collTri& triangle) {
    return GetSteps().Check(
        triangle, [&](const MoveStep& step) { return BallContact(step, mRadius, triangle).GetResult(); });
}

} // namespace cc
