/*
 * Answers distance, contact and section queries for convex solids of revolution by reducing them
 * to the half section, where a point is just its distance from the axis and its height. Derived
 * classes supply the shape through SideNearestTo, HeightOfNearest and Farthest, and the results
 * are turned back into space about the axis. Line and plane queries first find their nearest point
 * and then measure it as a point query does. The witness variants share that path and also store
 * the touching point in the object, the only state written here.
 */
#include "collision/contact/ArcProfile.h"

#include "collision/contact/OutermostOfSection.h"
#include "collision/contact/ProfErrors.h"
#include "collision/contact/Punkt.h"

#include <algorithm>

namespace prof {

namespace {

// Serves for lengths across the axis, below which a direction counts as parallel to it, and for
// gaps that still count as contact.
constexpr double kTolerance = 1e-9;

// Whether an obstacle that arrives at a ridge along u and leaves it along w, each optional, gets no deeper
// there. What leads deeper leads away from both sides.
bool IsNearestOnRidge(const Vec3& sideA, const Vec3& sideB, const Vec3* u, int& su, const Vec3* w, int& sw) {
    // A direction counts as leading to one side only if both normals agree; otherwise it gets 0.
    const auto sideOf = [&](const Vec3& v) {
        const int a = SideOfNormal(v, sideA), b = SideOfNormal(v, sideB);
        return a == b ? a : 0;
    };
    if (u) su = sideOf(*u);
    if (w) sw = sideOf(*w);
    if (!IsNearestPoint(u, su, w, sw)) return false;
    if (!u || !w) return true;
    // Between the two directions there may be one that leads away from both sides alike.
    const Vec3 apart = sideA - sideB;
    // The blend (x * w - y * u) / (x + y) has equal products with both normals. It lies between w
    // and the way back along u only if x and y have the same sign, which also keeps the divisor
    // from being 0. With x = 1 and y = 3 it is a quarter of w and three quarters of -u.
    const double x = dot3(*u, apart), y = dot3(*w, apart);
    return x * y <= 0 || (x * dot3(*w, sideA) - y * dot3(*u, sideA)) / (x + y) >= -1e-8;
}

} // namespace

double HeightNearestTo(const MeridianPoint& p, const AxialLine& line) {
    if (line.a == 0) return p.z;
    if (line.m > 0) {
        double z = 0;
        HyperbolaDistance(p, line, z);
        return z;
    }
    // Two straight branches that meet on the axis.
    const double growth = std::copysign(std::sqrt(line.a), p.z - line.zc);
    // Foot of the perpendicular on the branch at the height of p. With a = 1, zc = 0 and p at r =
    // 3, z = 1, this gives 1 - (1 - 3) / 2 = 2. For a negative p.r the foot can fall beyond the
    // axis, and then the meeting point zc is nearest.
    const double z = p.z - (RadialDistanceAt(line, p.z) - p.r) * growth / (1 + line.a);
    return (z - line.zc) * growth < 0 ? line.zc : z;
}

template<class Base> double ArcProfile<Base>::ReachOfArc(const MeridianPoint& centre) const {
    const double distance = std::hypot(centre.r, centre.z);
    if (distance == 0) return std::hypot(Farthest({1, 0}).r, Farthest({1, 0}).z);
    // An arc about (3, 4) is farthest from the origin in the direction (0.6, 0.8), so the centre
    // itself gives the direction. A negative r becomes 0 because Farthest takes no direction
    // towards the axis.
    const MeridianPoint p = Farthest({std::max(centre.r, 0.0) / distance, centre.z / distance});
    return std::hypot(p.r, p.z);
}

template<class Base>
NearestSide ArcProfile<Base>::MeasurePoint(const Vec3& p, Vec3& n, double& dist, Vec3* witness) const {
    const NearestSide side = SideNearestTo({len2(p), p.z});
    // Without a single nearest side n is a zero vector, and the callers work with the normals in
    // the returned side instead.
    n = side.kind == NearestSide::Single ? Meridian(p).ToLocal(side.normal) : Vec3();
    dist = side.distance;
    if (witness) *witness = dist > 0 ? p - dist * n : p;
    return side;
}

template<class Base>
bool ArcProfile<Base>::PointDistance(const Vec3& p, const Vec3* u, int& su, const Vec3* w, int& sw, Vec3& n,
                                     double& dist, Vec3* witness) const {
    const NearestSide side = MeasurePoint(p, n, dist, witness);
    const Meridian meridian(p);
    switch (side.kind) {
    case NearestSide::Single:
        return IsNearestPoint(n, u, su, w, sw);
    case NearestSide::Ridge:
        return IsNearestOnRidge(meridian.ToLocal(side.normal), meridian.ToLocal(side.other), u, su, w, sw);
    case NearestSide::Axis: {
        // The nearest points form a circle round the axis, so the normals form a cone, and its
        // slope replaces a single normal. A normal that points down gives a positive slope.
        const double slope = -side.normal.z / side.normal.r;
        return (slope > 0 ? RadialWedgeTestLeft : RadialWedgeTestRight)(slope, u, su, w, sw);
    }
    // No direction leads deeper from here; su and sw keep the values the caller gave them.
    default:
        return true;
    }
}

// The point of a line that is nearest to the solid, or deepest inside it.
template<class Base> Vec3 ArcProfile<Base>::NearestOfLine(const Vec3& p, const Vec3& d) const {
    if (len2(d) < kTolerance) return {p.x, p.y, HeightOfNearest({0, 0, len2(p)})};
    AxisPassage passage(p, d);
    // At a constant height the nearest point is the one closest to the axis. Only this case keeps
    // the result between p and p + d.
    if (passage.level) return p + std::clamp(passage.t, 0.0, 1.0) * d;
    // A line that all but meets the axis is treated as meeting it, so that HeightNearestTo takes
    // its straight branches instead of the hyperbola.
    if (passage.line.m < kTolerance) passage.line.m = 0;
    return p + ((HeightOfNearest(passage.line) - p.z) / d.z) * d;
}

template<class Base>
bool ArcProfile<Base>::LinePointDistance(const Vec3& x, const Vec3* u, const Vec3* w, Vec3& n, double& dist,
                                         Vec3* witness) const {
    const NearestSide side = MeasurePoint(x, n, dist, witness);
    // Without u there is nothing to test. With u, w must be given too, because the ridge and axis
    // cases dereference it.
    if (!u) return true;
    const Meridian meridian(x);
    switch (side.kind) {
    case NearestSide::Single:
        return SideOfNormal(*u, n) >= 0;
    case NearestSide::Ridge:
        return AxisSideTest(meridian.ToLocal(side.normal), meridian.ToLocal(side.other), *u, *w);
    case NearestSide::Axis: {
        const double slope = -side.normal.z / side.normal.r;
        return (slope > 0 ? ConeSideTestLeft : ConeSideTestRight)(slope, *u, *w);
    }
    default:
        return true;
    }
}

template<class Base>
double ArcProfile<Base>::PlaneDistance(const Vec3& a, const Vec3& n, Vec3& dir, Vec3* witness) const {
    // The plane is nearest in the half plane of its normal, where its trace is a line that meets the axis.
    Vec3 nearest{0, 0, a.z};
    const double tilt = len2(n);
    if (tilt >= kTolerance) {
        const double offset = dot3(n, a), growth = -n.z / tilt;
        const bool upright = std::abs(growth) < 1e-12;
        const double z = HeightOfNearest(upright ? AxialLine{0, 0, std::abs(offset) / tilt}
                                                 : AxialLine{growth * growth, offset / n.z, 0});
        // Solves n * x = offset for the multiple of n's horizontal part. For n = (0.6, 0, 0.8),
        // offset 3 and z = 3 it is 0.6 / 0.36, which puts the point at (1, 0, 3).
        const double fromAxis = (offset - z * n.z) / (tilt * tilt);
        nearest = {fromAxis * n.x, fromAxis * n.y, z};
    }
    double dist;
    const NearestSide side = MeasurePoint(nearest, dir, dist, witness);
    // The result is the plane's own normal, turned to the side the solid's normal points to; a
    // product of 0 leaves n as it is.
    dir = dot3(Meridian(nearest).ToLocal(side.normal), n) < 0 ? -n : n;
    return dist;
}

template<class Base>
bool ArcProfile<Base>::PointDistance(const Vec3& p, const Vec3* u, int& su, const Vec3* w, int& sw, Vec3& n,
                                     double& dist) const {
    return PointDistance(p, u, su, w, sw, n, dist, nullptr);
}
// Not const, because it overwrites the witness inherited from Base.
template<class Base>
bool ArcProfile<Base>::PointDistanceWitness(const Vec3& p, const Vec3* u, int& su, const Vec3* w, int& sw,
                                            Vec3& n, double& dist) {
    return PointDistance(p, u, su, w, sw, n, dist, &this->witness);
}
template<class Base>
bool ArcProfile<Base>::LineDistance(const Vec3& p, const Vec3& d, const Vec3* u, const Vec3* w, Vec3& n,
                                    double& dist) const {
    return LinePointDistance(NearestOfLine(p, d), u, w, n, dist, nullptr);
}
template<class Base>
bool ArcProfile<Base>::LineDistanceWitness(const Vec3& p, const Vec3& d, const Vec3* u, const Vec3* w,
                                           Vec3& n, double& dist) {
    return LinePointDistance(NearestOfLine(p, d), u, w, n, dist, &this->witness);
}
template<class Base> double ArcProfile<Base>::PlaneDistance(const Vec3& a, const Vec3& n, Vec3& dir) const {
    return PlaneDistance(a, n, dir, nullptr);
}
template<class Base> double ArcProfile<Base>::PlaneDistanceWitness(const Vec3& a, const Vec3& n, Vec3& dir) {
    return PlaneDistance(a, n, dir, &this->witness);
}

template<class Base>
int ArcProfile<Base>::PointTranslationInterval(const Punkt& q, const Vec3& d, double iv[2]) const {
    const double speed = len3(d);
    if (speed == 0) {
        if (SideNearestTo({len2(q.p), q.p.z}).distance > 0) return 0;
        throw WerkzeugFehler(); // inside for ever
    }
    const Vec3 along = d * (1 / speed);

    // The way through a ball that leaves a gap around the solid.
    const double middle = dot3(q.p, along), ball = this->boundRadius + 1;
    const Vec3 aside = q.p - middle * along;
    const double half = std::sqrt(std::max(ball * ball - dot3(aside, aside), 0.0));
    if (half == 0) return 0;
    const double in = middle - half, out = middle + half;

    // The distance falls up to one place and then grows. The side surfaces are of the fourth degree, with
    // roots too close together for a closed form where the path grazes them.
    const auto distance = [&](double way) {
        const Vec3 x = q.p - way * along;
        return SideNearestTo({len2(x), x.z}).distance;
    };
    double before = in, after = out;
    for (int halvings = 0; halvings < 55; ++halvings) {
        const double way = (before + after) / 2;
        const Vec3 x = q.p - way * along;
        // The point moves against along, so a normal that points along it means the distance is
        // still falling and the minimum lies further on. 55 halvings shrink the stretch by about
        // 3.6e16, near the limit of a double.
        const Vec3 normal = Meridian(x).ToLocal(SideNearestTo({len2(x), x.z}).normal);
        (dot3(normal, along) > 0 ? before : after) = way;
    }
    const double nearest = (before + after) / 2, depth = distance(nearest);
    if (depth > kTolerance) return 0;
    // By halves, because a point can slide along a face and touch it all the way.
    const double touching = std::max(depth, 0.0);
    const auto end = [&](double outside) {
        double inside = nearest;
        for (int halvings = 0; halvings < 55; ++halvings) {
            const double way = (inside + outside) / 2;
            (distance(way) <= touching ? inside : outside) = way;
        }
        // Returns the last place found touching, as a multiple of d: a way of 6 at a length of 2
        // gives 3. It isn't limited to 0 to 1.
        return inside / speed;
    };
    iv[0] = end(in);
    iv[1] = end(out);
    return 2;
}

template<class Base> Vec3 ArcProfile<Base>::FarthestPoint(const Vec3& direction) const {
    const double tilt = len2(direction);
    const MeridianPoint p = Farthest({tilt, direction.z});
    // Stretches the horizontal part of the direction to the radius found: (0.6, 0, 0.8) with r = 3
    // has scale 5 and gives x = 3. A direction along the axis gives the point on the axis.
    const double scale = tilt > 0 ? p.r / tilt : 0;
    return {scale * direction.x, scale * direction.y, p.z};
}

template<class Base> bool ArcProfile<Base>::PlaneSectionPoint(const Vec3& n, double k, Vec3& point) const {
    const bool level = len2(n) < kTolerance;
    const Vec3 direction = level ? Vec3{0, 0, n.z} : n;
    const Vec3 from = FarthestPoint(direction), across = FarthestPoint(-direction) - from;
    // The plane is n * x + k = 0, and the line between the two extreme points stays inside a
    // convex solid. For a ball of radius 5, n = (0, 0, 1) and k = -2, t is 0.3 and the height 2.
    const double t = (-k - dot3(n, from)) / dot3(n, across);
    // The negated form also turns away a t that is not a number; point is then left unchanged.
    if (!(t >= -kTolerance && t <= 1 + kTolerance)) return false;
    point = from + t * across;
    return true;
}

template<class Base>
void ArcProfile<Base>::ExtremeFeatures(const Vec3& v, double, Feature& plus, Feature& minus) const {
    if (len2(v) >= kTolerance) {
        plus = {0, FarthestPoint(v), {}, 0};
        minus = {0, FarthestPoint(-v), {}, 0};
        return;
    }
    // A flat end is equally far all over, so it is handed on as a disc with its centre on the axis
    // and its radius; an end of radius 0 is a point.
    const auto face = [](const MeridianPoint& rim) -> Feature {
        return {rim.r > 0 ? 2 : 0, {0, 0, rim.z}, {}, rim.r};
    };
    plus = face(Farthest({0, -1}));
    minus = face(Farthest({0, 1}));
}

template<class Base>
int ArcProfile<Base>::SurfaceSide(const Vec3& p, const Vec3& v, const Vec3& d, int contactSign) const {
    // Where a path meets a rim is known less exactly than the surface.
    const NearestSide side = SideNearestTo({len2(p), p.z}, 1e-8);
    const Meridian meridian(p);
    const Vec3 normal = meridian.ToLocal(side.normal);
    // Away from a rim one normal decides; d and contactSign count only where two sides meet.
    if (side.kind != NearestSide::Ridge) return SideOfNormal(v, normal);
    return SideOfRim(v, normal, meridian.ToLocal(side.other), d, contactSign);
}

template<class Base>
void ArcProfile<Base>::EdgeTranslationInterval(const Kante& edge, const EdgeQuery& query, EdgeEnd& in,
                                               EdgeEnd& out, const VertexHint&, const VertexHint&) const {
    const auto farthest = [this](const Vec3& direction) { return FarthestPoint(direction); };
    // Both ends come from the same search with opposite directions; the vertex hints have no
    // influence.
    SetEdgeEnds(edge, query, OutermostOfSection(query, query.m, farthest),
                OutermostOfSection(query, -query.m, farthest), in, out);
}

// The member templates are defined in this source file, so another base class needs its own line
// here and in the header, or linking fails.
template class ArcProfile<Werkzeug>;
template class ArcProfile<Werkzeug_irreg>;

} // namespace prof
