/*
 * Answers distance, motion and section queries for a truncated cone or cylinder about the z axis.
 * The distance queries map their input with ToOutline into a scaled frame, mirrored for a cone
 * that shrinks upwards, ask the outline in a half plane through the axis, and map the distance,
 * normal and witness back. The motion and section queries use the cone's own measures instead: at
 * time t the obstacle's point is at p - t * d. The witness variants also overwrite the inherited
 * witness, so they aren't const.
 */
#include "collision/contact/Konus.h"

#include "collision/contact/Kante.h"
#include "collision/contact/ProfErrors.h"
#include "collision/contact/Punkt.h"

#include <algorithm>
#include <boost/container/static_vector.hpp>
#include <limits>

namespace prof {

namespace {

constexpr double kTolerance = 1e-9;

// The outline's tolerances suit cones of a few millimetres, so a larger one is measured in larger units. A
// power of two changes no digit.
double UnitFor(double size) {
    // Sizes below 16 keep the unit 1. A size of 100 gives 12.5, whose logarithm 3.64 is floored to
    // 3, so the unit is 8 and the outline gets 12.5.
    return std::exp2(std::floor(std::log2(std::max(size / 8, 1.0))));
}

using SectionPoints = boost::container::static_vector<Vec3, 6>;

// Where a plane cuts the rim of a face.
void AddRimPoints(const EdgeQuery& plane, double z, double r, SectionPoints& points) {
    const double tilt = len2(plane.n);
    // A level plane has no single line in common with the plane of the rim, and the divisions by
    // tilt would fail.
    if (tilt < kTolerance) return;
    const double fromAxis = -(z * plane.n.z + plane.k) / tilt;
    if (std::abs(fromAxis) > r + kTolerance) return;
    const double half = std::sqrt(std::max(r * r - fromAxis * fromAxis, 0.0));
    const double x = plane.n.x / tilt, y = plane.n.y / tilt;
    points.push_back({fromAxis * x + half * y, fromAxis * y - half * x, z});
    points.push_back({fromAxis * x - half * y, fromAxis * y + half * x, z});
}

// The outermost of a section's points in the direction m, or the middle of the outermost stretch along the
// edge.
EdgeContact Outermost(const SectionPoints& points, const Vec3& m, const Vec3& along) {
    // One pass finds the farthest value, the next the two ends of all that comes within the
    // tolerance of it. The list must not be empty, or first and last would stay null;
    // EdgeTranslationInterval checks this before it calls.
    double farthest = -std::numeric_limits<double>::infinity();
    for (const Vec3& p : points) farthest = std::max(farthest, dot3(m, p));
    const Vec3 *first = nullptr, *last = nullptr;
    for (const Vec3& p : points) {
        if (dot3(m, p) < farthest - kTolerance) continue;
        if (!first || dot3(along, p) < dot3(along, *first)) first = &p;
        if (!last || dot3(along, p) > dot3(along, *last)) last = &p;
    }
    return {0.5 * (*first + *last), len3(*last - *first) / 2};
}

} // namespace

Konus::Konus(double h, double r1, double r2, double z0, Flank flank, bool steep)
    : h(h), r1(r1), r2(r2), z0(z0), z1(z0 + h), slope((r2 - r1) / h),
      unit(UnitFor(std::max({std::abs(z0), std::abs(z1), r1, r2}))),
      outline(r1 <= r2 ? ConeOutline(z0 / unit, z1 / unit, r1 / unit, r2 / unit)
                       : ConeOutline(-z1 / unit, -z0 / unit, r2 / unit, r1 / unit)) {
    // Written as negations, the checks also turn away NaN.
    if (!(r1 >= kTolerance && r2 >= kTolerance && h >= kTolerance)) throw WerkzeugFehler();
    if (flank != (r1 == r2 ? Flank::Upright : r1 < r2 ? Flank::Grows : Flank::Shrinks))
        throw WerkzeugFehler();
    // With radii 1 and 4 the limit is 4, so a height of 5 is steep and one of 4 is not.
    if (steep != (h > 2 * std::sqrt(r1 * r2))) throw WerkzeugFehler();
    // The point farthest from the origin lies on one of the rims, so the sphere of this radius
    // about the origin holds the whole cone.
    boundRadius = std::max(std::hypot(r2, z1), std::hypot(r1, z0));
}

// The side of the cone that a point is nearest to, with the distance and the normal there.
ConeOutline::Side Konus::MeasurePoint(const Vec3& p, Vec3& n, double& dist, Vec3* witness) const {
    const Vec3 q = ToOutline(p);
    const Meridian meridian(q);
    const ConeOutline::Nearest nearest = outline.NearestSide({len2(q), q.z});
    // A normal is only mirrored back, while lengths and points are scaled as well. A point inside
    // or on the surface is its own witness.
    n = Upright(meridian.ToLocal(nearest.normal));
    dist = nearest.distance * unit;
    if (witness) *witness = dist > 0 ? FromOutline(meridian.ToLocal(nearest.witness)) : p;
    return nearest.side;
}

bool Konus::PointDistance(const Vec3& p, const Vec3* u, int& su, const Vec3* w, int& sw, Vec3& n,
                          double& dist, Vec3* witness) const {
    const ConeOutline::Side side = MeasurePoint(p, n, dist, witness);
    if (side == ConeOutline::Side::Single) return IsNearestPoint(n, u, su, w, sw);
    // Where several sides are equally near there is no single normal, so n is cleared. The deepest
    // place is accepted whatever the neighbours are, and su and sw are then left as they were.
    n = {};
    if (side == ConeOutline::Side::Deepest) return true;

    // ToOutline changes only the sign of z and a positive scale, so p lies in the same half plane
    // as its image. The pointers u and w are turned to local copies in the outline's frame, where
    // the slope is never negative; a null one stays null.
    const Meridian meridian(p);
    Vec3 arriving, leaving;
    if (u) u = &(arriving = meridian.PartsOf(ToOutline(*u)));
    if (w) w = &(leaving = meridian.PartsOf(ToOutline(*w)));
    if (side == ConeOutline::Side::BottomRidge) return SlopeWedgeTestLeft(outline.slope, u, su, w, sw);
    if (side == ConeOutline::Side::TopRidge) return SlopeWedgeTestRight(outline.slope, u, su, w, sw);
    return RadialWedgeTestLeft(outline.slope, u, su, w, sw);
}

// The point of a line that is nearest to the cone, or deepest inside it.
Vec3 Konus::NearestOfLine(const Vec3& p, const Vec3& d) const {
    // The parameter of a height is a ratio of two lengths in the outline's frame, so scale and
    // mirroring cancel and it fits p and d as they are: from 2 with a rise of 4, height 4 gives
    // 0.5, and so do -2, -4 and -4.
    const Vec3 start = ToOutline(p), along = ToOutline(d);
    const auto pointAt = [&](double height) { return p + ((height - start.z) / along.z) * d; };
    if (len2(along) < kTolerance) return pointAt(outline.HeightOfParallel(len2(start)));

    const AxisPassage passage(start, along);
    // pointAt divides by the rise of the line, so a level one is placed by its parameter instead,
    // kept between p and p + d.
    if (passage.level) return p + std::clamp(passage.t, 0.0, 1.0) * d;
    const bool meetsAxis = passage.line.m < kTolerance;
    return pointAt(meetsAxis ? outline.HeightOfCrossing(passage.line) : outline.HeightOfSkew(passage.line));
}

bool Konus::LinePointDistance(const Vec3& x, const Vec3* u, const Vec3* w, Vec3& n, double& dist,
                              Vec3* witness) const {
    const ConeOutline::Side side = MeasurePoint(x, n, dist, witness);
    // Without u there are no neighbours to check. Whoever passes u must pass w too, since the
    // ridge cases read both.
    if (!u || side == ConeOutline::Side::Deepest) return true;
    if (side == ConeOutline::Side::Single) return SideOfNormal(*u, n) >= 0;

    if (side == ConeOutline::Side::FlankAxis)
        return ConeSideTestLeft(outline.slope, Upright(*u), Upright(*w));
    // Both normals are those of the outline's frame, so u and w are mirrored to match. Their scale
    // doesn't matter for a side.
    const Vec3 face{0, 0, side == ConeOutline::Side::TopRidge ? 1.0 : -1.0};
    const Vec3 flank = Meridian(x).ToLocal(outline.FlankNormal());
    return AxisSideTest(face, flank, Upright(*u), Upright(*w));
}

double Konus::PlaneDistance(const Vec3& a, const Vec3& n, Vec3& dir, Vec3* witness) const {
    dir = n;
    const double tilt = len2(n);
    if (tilt < kTolerance) {
        if (witness) *witness = {0, 0, std::clamp(a.z, z0, z1)};
        // A level plane between the faces is measured from its point on the axis, and dir stays n.
        // Beyond a face, dir points from the cone to the plane.
        if (a.z >= z0 && a.z <= z1) return outline.NearestSide({0, ToOutline(a).z}).distance * unit;
        dir.z = a.z > z1 ? 1 : -1;
        return a.z > z1 ? a.z - z1 : z0 - a.z;
    }

    // The plane's trace in the half plane of its normal, on the side of the axis where it is at the height of
    // the deepest points.
    const double offset = dot3(n, a);
    // Solves n * x = offset for the radius on the side facing against n, in the outline's units.
    // The plane x = 3 with n = (1, 0, 0) gives -3, so the other side of the axis is taken, with
    // radius 3 and outward along x.
    double growth = Upright(n).z / tilt, radius = growth * outline.zDeepest - offset / (tilt * unit);
    Vec3 outward{-n.x, -n.y, 0};
    if (radius < 0) {
        growth = -growth;
        radius = -radius;
        outward = -outward;
    }
    const Meridian meridian(outward);
    const ConeOutline::PlaneContact contact = outline.NearestToPlane(radius, growth);
    const Vec3 point = FromOutline(meridian.ToLocal(contact.point));
    if (witness) *witness = point;
    if (contact.touch == ConeOutline::Touch::Rim) {
        // At a rim the gap is measured again from the plane itself. If the point is 2 beyond the
        // plane on the side of n, dir becomes -n and the result is 2.
        const double over = dot3(n, point) - offset;
        if (over > 0) dir = -n;
        return std::abs(over);
    }
    if (contact.touch == ConeOutline::Touch::Flank) {
        const Vec3 normal = Upright(meridian.ToLocal(outline.FlankNormal()));
        dir = contact.distance > 0 ? normal : -normal;
    }
    return contact.distance * unit;
}

bool Konus::PointDistance(const Vec3& p, const Vec3* u, int& su, const Vec3* w, int& sw, Vec3& n,
                          double& dist) const {
    return PointDistance(p, u, su, w, sw, n, dist, nullptr);
}
bool Konus::PointDistanceWitness(const Vec3& p, const Vec3* u, int& su, const Vec3* w, int& sw, Vec3& n,
                                 double& dist) {
    return PointDistance(p, u, su, w, sw, n, dist, &witness);
}
bool Konus::LineDistance(const Vec3& p, const Vec3& d, const Vec3* u, const Vec3* w, Vec3& n,
                         double& dist) const {
    return LinePointDistance(NearestOfLine(p, d), u, w, n, dist, nullptr);
}
bool Konus::LineDistanceWitness(const Vec3& p, const Vec3& d, const Vec3* u, const Vec3* w, Vec3& n,
                                double& dist) {
    return LinePointDistance(NearestOfLine(p, d), u, w, n, dist, &witness);
}
double Konus::PlaneDistance(const Vec3& a, const Vec3& n, Vec3& dir) const {
    return PlaneDistance(a, n, dir, nullptr);
}
double Konus::PlaneDistanceWitness(const Vec3& a, const Vec3& n, Vec3& dir) {
    return PlaneDistance(a, n, dir, &witness);
}

double Konus::RadiusAt(double z) const {
    return z < z0 || z > z1 ? 0 : r1 + (z - z0) / h * (r2 - r1);
}

int Konus::PointTranslationInterval(const Punkt& q, const Vec3& d, double iv[2]) const {
    // Between the heights of the faces.
    const Vec3& p = q.p;
    double in = -std::numeric_limits<double>::infinity(), out = -in;
    // With z1 = 10, z0 = 0, p.z = 14 and d.z = 2 the point is between the faces from t = 2 to t =
    // 7. For a level motion the limits stay infinite here.
    if (d.z != 0) {
        in = (p.z - (d.z > 0 ? z1 : z0)) / d.z;
        out = (p.z - (d.z > 0 ? z0 : z1)) / d.z;
    } else if (p.z < z0 || p.z > z1) {
        return 0;
    }

    // Within the flank, and its image beyond the apex, where a * t * t - 2 * b * t + c <= 0.
    const double radius = r1 + slope * (p.z - z0), shrinking = slope * d.z;
    // Follows from setting the squared distance from the axis, of p - t * d, against the square of
    // the flank's radius at that height, which is radius - shrinking * t.
    const double a = dot2(d, d) - shrinking * shrinking;
    const double b = dot2(d, p) - shrinking * radius;
    const double c = dot2(p, p) - radius * radius;
    const double speed = len3(d);
    if (speed == 0 && c <= 0) throw WerkzeugFehler(); // inside for ever
    if (std::abs(a) <= 1e-8 * speed * speed && std::abs(b) <= 1e-8 * speed) {
        if (c > 1e-8) return 0; // it runs along the flank, outside
    } else {
        const double discriminant = b * b - a * c;
        if (a > 0 && discriminant < 0) return 0;
        // In this form a path nearly parallel to the flank has one accurate root, and one far away.
        const double sum = b + std::copysign(std::sqrt(std::max(discriminant, 0.0)), b);
        // Since the root takes the sign of b, sum suffers no cancellation: a = 1, b = 5, c = 9
        // give sum 9 and the roots 1 and 9. If a is 0, the second root is infinite and leaves that
        // end open.
        const auto [first, second] = std::minmax({sum == 0 ? 0 : c / sum, sum / a});
        // With a below 0 the path is steeper than the flank, and the condition holds outside the
        // roots: one part belongs to the cone, the other to its image beyond the apex.
        if (a >= 0) {
            in = std::max(in, first);
            out = std::min(out, second);
        } else if ((d.z > 0) == (slope > 0)) { // it comes from within the flank and leaves towards the apex
            out = std::min(out, first);
        } else {
            in = std::max(in, second);
        }
    }
    // An interval of a single moment counts as contact; NaN is refused.
    if (!(in <= out)) return 0;
    iv[0] = in;
    iv[1] = out;
    return 2;
}

void Konus::ExtremeFeatures(const Vec3& v, double, Feature& plus, Feature& minus) const {
    const double tilt = len2(v);
    if (tilt < kTolerance) {
        plus = {2, {0, 0, z0}, {}, r1};
        minus = {2, {0, 0, z1}, {}, r2};
        return;
    }
    // Up the flank v * x changes by this on the side of v, and on the other one.
    const auto extreme = [this](double x, double y, double change) -> Feature {
        const Vec3 bottom{r1 * x, r1 * y, z0}, top{r2 * x, r2 * y, z1};
        if (std::abs(change) < kTolerance) return {1, bottom, top};
        return {0, change > 0 ? top : bottom, {}};
    };
    plus = extreme(v.x / tilt, v.y / tilt, slope + v.z / tilt);
    // On this side the change is that of -v * x, so a rising one puts the feature on the top rim.
    // For a cylinder and v = (0.8, 0, 0.6) the changes are 0.75 and -0.75: plus is on top, minus
    // at the bottom.
    minus = extreme(-v.x / tilt, -v.y / tilt, slope - v.z / tilt);
}

bool Konus::PlaneSectionPoint(const Vec3& n, double k, Vec3& point) const {
    Feature plus, minus;
    ExtremeFeatures(n, k, plus, minus);
    const auto middle = [](const Feature& f) { return f.kind == 1 ? 0.5 * (f.p1 + f.p2) : f.p1; };
    const Vec3 from = middle(plus), across = middle(minus) - from;
    // The cone is convex, so the segment between the two features stays in it. If n * x is 5 at
    // one and -3 at the other, a plane with k = -1 cuts it at t = 0.5; a t beyond the ends means a
    // miss.
    const double t = (-k - dot3(n, from)) / dot3(n, across);
    if (!(t >= -kTolerance && t <= 1 + kTolerance)) return false;
    point = from + t * across;
    return true;
}

int Konus::SurfaceSide(const Vec3& p, const Vec3& v, const Vec3& d, int contactSign) const {
    const double r = len2(p);
    const bool bottom = std::abs(p.z - z0) < kTolerance;
    const bool onFlank = p.z >= z0 + kTolerance && p.z <= z1 - kTolerance;
    const Vec3 faceNormal{0, 0, bottom ? -1.0 : 1.0};
    if (!onFlank && r < (bottom ? r1 : r2) - kTolerance) return SideOfNormal(v, faceNormal);

    // Perpendicular to the flank's line through p: at (3, 4) with slope 1 it is (3, 4, -5) before
    // scaling. On a rim both normals count, and the motion decides with them.
    Vec3 flankNormal{p.x, p.y, -r * slope};
    norm3(flankNormal);
    return onFlank ? SideOfNormal(v, flankNormal) : SideOfRim(v, faceNormal, flankNormal, d, contactSign);
}

void Konus::EdgeTranslationInterval(const Kante& edge, const EdgeQuery& query, EdgeEnd& in, EdgeEnd& out,
                                    const VertexHint&, const VertexHint&) const {
    // The outermost points of the section lie on a rim or where the flank runs along the edge.
    SectionPoints points;
    AddRimPoints(query, z0, r1, points);
    AddRimPoints(query, z1, r2, points);
    const Vec3& e = edge.e;
    // Finds the two lines of the flank whose tangent planes contain the edge's direction. Slope
    // 0.5 and e = (3, 4, 6) give cosine 0.6 and sine 0.8, so one line is at (-0.28, 0.96). A
    // vertical edge makes the cosine infinite or NaN and skips this.
    const double run = len2(e), cosine = slope * e.z / run;
    if (std::abs(cosine) <= 1) {
        const double sine = std::sqrt(1 - cosine * cosine);
        for (const double side : {sine, -sine}) {
            const double x = (cosine * e.x - side * e.y) / run, y = (cosine * e.y + side * e.x) / run;
            const Vec3 bottom{r1 * x, r1 * y, z0}, top{r2 * x, r2 * y, z1};
            const double below = dot3(query.n, bottom) + query.k, above = dot3(query.n, top) + query.k;
            // If the line runs parallel to the plane or in it, t is infinite or NaN and fails the
            // test.
            const double t = below / (below - above);
            if (t >= -kTolerance && t <= 1 + kTolerance) points.push_back(bottom + t * (top - bottom));
        }
    }
    if (points.empty()) throw WerkzeugFehler();
    SetEdgeEnds(edge, query, Outermost(points, query.m, e), Outermost(points, -query.m, e), in, out);
}

} // namespace prof
