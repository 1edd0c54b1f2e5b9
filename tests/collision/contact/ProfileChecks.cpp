/*
 * Compares a profile's answers with an independent reference, its outline, for random points,
 * lines, planes, triangles and motions. Each check starts a generator with the same seed, so a
 * failing case comes back on the next run, and its loop ends at the first failure with the inputs
 * in the trace. Negative distances mean overlap. The general moves have no outline to compare with
 * and are measured against the triangle distances instead.
 */
#include "tests/collision/contact/ProfileChecks.h"

#include "collision/contact/Bewegung.h"
#include "collision/contact/Dreieck.h"
#include "collision/contact/Kante.h"
#include "collision/contact/ProfErrors.h"
#include "collision/contact/Punkt.h"

#include <gtest/gtest.h>
#include <random>

using namespace prof;

namespace prof {
static std::ostream& operator<<(std::ostream& out, const Vec3& v) {
    return out << '(' << v.x << ", " << v.y << ", " << v.z << ')';
}
} // namespace prof

namespace {

class Samples {
public:
    double Number(double lo, double hi) { return std::uniform_real_distribution<>(lo, hi)(engine); }
    bool Chance(double p) { return Number(0, 1) < p; }
    // Starts a case, of round or of any numbers.
    void Next() { round = Chance(0.5); }
    // Round cases snap the coordinates to multiples of 0.5: 1.3 doubles to 2.6, rounds to 3 and
    // becomes 1.5. Zeros and equal heights, which free numbers hardly ever hit, become common.
    Vec3 Point(double size) {
        const auto coordinate = [&] {
            const double x = Number(-size, size);
            return round ? std::round(2 * x) / 2 : x;
        };
        return {coordinate(), coordinate(), coordinate()};
    }
    // Draws again until the vector is at least 0.1 long, so that callers may divide by its length.
    // With a size below 0.25 a round case would give nothing but zeros and the loop would not end.
    Vec3 Vector(double size) {
        Vec3 v;
        do v = Point(size);
        while (len3(v) < 0.1);
        return v;
    }
    Vec3 Direction() {
        Vec3 v = Vector(2);
        norm3(v);
        return v;
    }

private:
    std::mt19937 engine{7};
    bool round = false;
};

constexpr double kTolerance = 1e-7;

// The surface point that a normal leads back to.
void ExpectNormal(const Outline& outline, const Vec3& measured, const Vec3& normal, double distance) {
    EXPECT_NEAR(len3(normal), 1, 1e-9);
    EXPECT_NEAR(outline.Distance(measured - distance * normal), 0, kTolerance);
    // On a convex profile the nearest surface point stays the same on the way out along the
    // normal, so one more unit adds exactly 1 to the distance.
    EXPECT_NEAR(outline.Distance(measured + normal), distance + 1, kTolerance);
}

} // namespace

void ExpectDistances(Werkzeug& profile, const Outline& outline, int count) {
    Samples samples;
    for (int i = 0; i < count && !testing::Test::HasFailure(); ++i) {
        samples.Next();
        const Vec3 p = samples.Point(6), d = samples.Vector(4);
        SCOPED_TRACE(testing::Message() << "point " << p << " direction " << d);
        Vec3 normal;
        int none = 0;
        double distance = 0, again = 0;
        EXPECT_TRUE(profile.PointDistance(p, nullptr, none, nullptr, none, normal, distance));
        EXPECT_NEAR(distance, outline.Distance(p), kTolerance);
        // Inside, several surface points can be equally near, as on the axis of a cylinder, so the
        // normal is checked only outside.
        if (distance > 0) ExpectNormal(outline, p, normal, distance);
        profile.PointDistanceWitness(p, nullptr, none, nullptr, none, normal, again);
        EXPECT_EQ(again, distance);
        EXPECT_NEAR(len3(profile.witness - p), std::max(distance, 0.0), kTolerance);
        if (distance > 0) {
            EXPECT_NEAR(outline.Distance(profile.witness), 0, kTolerance);
        }

        // A level line stands for the stretch of the length of d, so the point nearest to the axis lies in
        // it.
        const Vec3 start =
            std::abs(d.z) < 1e-6 ? p - (dot2(p, d) / dot2(d, d) + samples.Number(0, 1)) * d : p;
        // With u as the random number, the point nearest to the axis is start + u * d. For p = (3,
        // 1, 0), d = (2, 0, 0) and u = 0.25 the factor is 6 / 4 + 0.25 = 1.75, start is (-0.5, 1,
        // 0), and a quarter of d leads to (0, 1, 0).
        EXPECT_TRUE(profile.LineDistance(start, d, nullptr, nullptr, normal, distance));
        EXPECT_NEAR(distance, outline.LineDistance(start, d), kTolerance);
        profile.LineDistanceWitness(start, d, nullptr, nullptr, normal, again);
        EXPECT_NEAR(again, distance, kTolerance);
        // Gives the distance of the witness from the line. If the line passes at 0.7, the witness
        // is on the surface and 0.7 from the line; at -0.3 it is on the line and 0.3 deep.
        const Vec3 aside = cross3(profile.witness - start, d) * (1 / len3(d));
        EXPECT_NEAR(len3(aside), std::max(distance, 0.0), kTolerance);
        EXPECT_NEAR(outline.Distance(profile.witness), std::min(distance, 0.0), kTolerance);

        if (i % 10 != 0) continue; // the search over a plane takes long
        Vec3 n = d;
        norm3(n);
        distance = profile.PlaneDistance(p, n, normal);
        EXPECT_NEAR(distance, outline.PlaneDistance(p, n), kTolerance);
        if (distance > 0) {
            EXPECT_NEAR(std::abs(dot3(normal, n)), 1, kTolerance);
        }
        EXPECT_NEAR(profile.PlaneDistanceWitness(p, n, normal), distance, kTolerance);
        EXPECT_NEAR(std::abs(dot3(profile.witness - p, n)), std::max(distance, 0.0), kTolerance);
        EXPECT_NEAR(outline.Distance(profile.witness), std::min(distance, 0.0), kTolerance);
    }
}

void ExpectTriangleDistances(Werkzeug& profile, const Outline& outline, int count) {
    Samples samples;
    const Tippunkt frame({}, {0, 0, 1});
    for (int i = 0; i < count && !testing::Test::HasFailure(); ++i) {
        samples.Next();
        const double size = samples.Number(0.5, 8);
        Vec3 a = samples.Point(6), b = a + samples.Vector(size), c = a + samples.Vector(size);
        if (i % 5 == 0) { // a wall through the axis, with an edge that is level but for rounding
            // b is a turned half around the axis. With a = (2, 1, 3) and i = 5 it is (-2, -1, 3 +
            // 1e-8), and c = (1, 0.5, 3 + size) stays in the same upright plane.
            b = {-a.x, -a.y, a.z + (i % 2 ? 1e-8 : -1e-8)};
            c = {a.x / 2, a.y / 2, a.z + (i % 3 ? size : -size)};
        }
        // This length is twice the area. A wall collapses to a line when a lies on the axis.
        if (len3(cross3(b - a, c - a)) < 1e-3) continue;
        SCOPED_TRACE(testing::Message() << "triangle " << a << ' ' << b << ' ' << c);
        Dreieck triangle(a, b, c);
        Vec3 normal, witness;
        const double distance = triangle.Distance(frame, profile, normal);
        EXPECT_NEAR(distance, outline.TriangleDistance(a, b, c), kTolerance);
        EXPECT_NEAR(triangle.DistanceWitness(frame, profile, witness), distance, kTolerance);
        EXPECT_NEAR(triangle.DistanceToPoint(witness), std::max(distance, 0.0), kTolerance);
        Kante edge(a, b);
        EXPECT_NEAR(edge.Distance(frame, profile, normal), outline.EdgeDistance(a, b), kTolerance);
    }
}

void ExpectTrianglesAtRim(Werkzeug& profile, const Outline& outline, double z, double r, int count) {
    Samples samples;
    const Tippunkt frame({}, {0, 0, 1});
    for (int i = 0; i < count && !testing::Test::HasFailure(); ++i) {
        samples.Next();
        const double angle = samples.Number(0, 6.3), x = i % 2 ? 1 : std::cos(angle),
                     y = i % 2 ? 0 : std::sin(angle);
        const Vec3 touch{r * x, r * y, z}, along{-y, x, 0};
        Vec3 a = touch, b = samples.Point(8), c = samples.Point(8);
        // A third of the triangles have an edge of length 2 along the tangent with its midpoint on
        // the rim, a third have a vertex just off the rim, and the rest keep a exactly on it.
        if (i % 3 == 0) {
            a = touch - along;
            b = touch + along;
        } else if (i % 3 == 1) {
            a = touch + 0.9e-9 * samples.Direction();
        }
        if (len3(cross3(b - a, c - a)) < 1e-3) continue;
        SCOPED_TRACE(testing::Message() << "triangle " << a << ' ' << b << ' ' << c);
        Dreieck triangle(a, b, c);
        Vec3 normal;
        EXPECT_NEAR(triangle.Distance(frame, profile, normal), outline.TriangleDistance(a, b, c), 1e-6);
    }
}

void ExpectTranslations(Werkzeug& profile, const Outline& outline, int count) {
    Samples samples;
    const Tippunkt frame({}, {0, 0, 1});
    for (int i = 0; i < count && !testing::Test::HasFailure(); ++i) {
        samples.Next();
        const Vec3 a = samples.Point(6), b = a + samples.Vector(4), d = samples.Vector(4);
        SCOPED_TRACE(testing::Message() << "edge " << a << ' ' << b << " moves by " << d);
        Punkt point(a);
        Kante edge(a, b);
        // distance(t) is the reference, with t in multiples of d. A failed ASSERT leaves only this
        // lambda, so the edge is still checked after a failure of the point.
        const auto check = [&](Simplex& obstacle, auto distance) {
            double deepest = 0, iv[2] = {-100, 100};
            const double least = Outline::Minimum(-100, 100, distance, &deepest);
            if (std::abs(least) < 1e-6) return; // either answer is right
            const int found = obstacle.TranslationInterval(frame, profile, d, iv);
            ASSERT_EQ(found, least < 0 ? 2 : 0);
            if (found == 0) return;
            // Along a straight path the distance to a convex profile falls and then rises, so
            // zeros on both sides of the deepest time bound the whole contact.
            EXPECT_LE(iv[0], deepest + kTolerance);
            EXPECT_GE(iv[1], deepest - kTolerance);
            EXPECT_NEAR(distance(iv[0]), 0, kTolerance);
            EXPECT_NEAR(distance(iv[1]), 0, kTolerance);
        };
        check(point, [&](double t) { return outline.Distance(a - t * d); });
        check(edge, [&](double t) { return outline.EdgeDistance(a - t * d, b - t * d); });
    }
}

void ExpectMoves(Werkzeug& profile, int count) {
    constexpr int kSteps = 50;
    Samples samples;
    int hits = 0;
    for (int i = 0; i < count && !testing::Test::HasFailure(); ++i) {
        samples.Next();
        const Vec3 start = samples.Point(8), startAxis = samples.Direction();
        Vec3 endAxis = startAxis;
        if (samples.Chance(0.7)) endAxis = startAxis + samples.Number(0, 0.4) * samples.Direction();
        norm3(endAxis);
        const Bewegung motion(start, startAxis, start + samples.Vector(8), endAxis);
        const Vec3 a = samples.Point(8), b = a + samples.Vector(4), c = a + samples.Vector(4);
        if (len3(cross3(b - a, c - a)) < 1e-3) continue;
        SCOPED_TRACE(testing::Message() << "move " << i << " past " << a << ' ' << b << ' ' << c);
        Dreieck triangle(a, b, c);

        double iv[2] = {-1, -1};
        const int found = motion.ContactInterval(profile, triangle, iv, 0, 1);
        Vec3 normal;
        // Each call overwrites normal, so it has to be used before the distance at another time is
        // asked for.
        const auto distanceTo = [&](Dreieck& obstacle, double t) {
            Tippunkt frame;
            motion.FrameAt(t, frame);
            return obstacle.Distance(frame, profile, normal);
        };
        const auto distance = [&](double t) { return distanceTo(triangle, t); };
        double nearest = std::numeric_limits<double>::infinity(), tNearest = 0;
        Vec3 shift;
        for (int step = 0; step <= kSteps; ++step) {
            const double t = double(step) / kSteps, d = distance(t);
            if (d < nearest) {
                nearest = d;
                tNearest = t;
                // Moves the triangle against the normal by its clearance plus 1e-5: a miss by 0.02
                // gives a shift of 0.02001, which should just dip into the profile.
                shift = -(d + 1e-5) * normal;
            }
            if (d >= -1e-6) continue;
            ASSERT_EQ(found, 2) << "misses the contact at " << t;
            EXPECT_LE(iv[0], t);
            EXPECT_GE(iv[1], t);
        }
        // Turns a clear miss into a very shallow hit, which a search in coarse steps could
        // overlook.
        if (found == 0 && nearest > 1e-3) {
            Dreieck grazed(a + shift, b + shift, c + shift);
            // Past a sharp rim it can be clear again.
            if (distanceTo(grazed, tNearest) < -1e-6) {
                EXPECT_EQ(motion.ContactInterval(profile, grazed, iv, 0, 1), 2)
                    << "misses it moved by " << shift;
            }
        }
        if (found == 0) continue;
        ++hits;
        EXPECT_LE(iv[0], iv[1]);
        EXPECT_LT(distance(iv[0]), 1e-8);
        EXPECT_LT(distance(iv[1]), 1e-8);
        // An end within the move has to touch to 1e-8. At 0 or 1 the move itself may cut the
        // contact off, with the profile already 0.3 deep, so there only the upper bound applies.
        if (iv[0] > 0) {
            EXPECT_GT(distance(iv[0]), -1e-8);
        }
        if (iv[1] < 1) {
            EXPECT_GT(distance(iv[1]), -1e-8);
        }
    }
    // With too few hits the checks above would prove little; 1000 moves must give more than 20.
    EXPECT_GT(hits, count / 50);
}
