/*
 * Pins down what single and hollow solids promise to their callers, from measures and refused
 * shapes to contacts, parted turns, copies and error texts. The tests mostly build a solid, set a
 * position or a movement and then ask through Touches or TouchesSmallAt; the answer refers to the
 * placement or move set last. Where all kinds matter, they come from MakeSolidKinds, whose
 * formulas serve as the expected values.
 */
#include "collision/contact/ProfErrors.h"
#include "collision/primitives/SolverShape.h"
#include "collision/primitives/collTri.h"
#include "collision/primitives/qxCollPrimitiveRadiusVisitor.h"
#include "tests/Thrown.h"
#include "tests/collision/primitives/SolidKinds.h"

#include <gtest/gtest.h>
#include <random>

using namespace cc;

namespace {

using Point = qxCollFrame::Point;

const qxTolerance kTolerance(measures::qxMetric, 0.01);

bool Touches(qxCollPrimitiveGeo& solid, const Point& a, const Point& b, const Point& c) {
    return solid.TestTriangle({a, b, c}).collides;
}
// The triangle is level and reaches 0.01 from p in x and y, so p should be farther than that from
// any surface for a clear answer.
bool TouchesSmallAt(qxCollPrimitiveGeo& solid, const Point& p) {
    return Touches(solid, p, p + Point(0.01, 0, 0), p + Point(0, 0.01, 0));
}

} // namespace

TEST(Solids, MeasuresFollowTheOutline) {
    for (const SolidKind& kind : MakeSolidKinds())
        for (const double bottomZ : {-20.0, -3.0, 0.0, 7.0}) {
            SCOPED_TRACE(kind.name + " at " + std::to_string(bottomZ));
            const auto solid = kind.make(bottomZ);
            // The bottom must come back exactly as it was passed, while the top may carry rounding
            // from the added height.
            EXPECT_EQ(solid->GetBottomZ(), bottomZ);
            EXPECT_NEAR(solid->GetTopZ(), bottomZ + kind.height, 1e-12);
            // The bounding radius is measured from the frame's origin, not from the middle of the
            // solid. The flat cylinder with its bottom at 7 reaches hypot(10, 4), about 10.8.
            double farthest = 0;
            for (double z = 0; z <= kind.height; z += kind.height / 256)
                farthest = std::max(farthest, std::hypot(bottomZ + z, kind.radiusAt(z)));
            EXPECT_GE(solid->GetBoundingRadius(), farthest - 1e-9);
            // The radius may be a rough bound, but by no more than 30 percent.
            EXPECT_LE(solid->GetBoundingRadius(), 1.3 * farthest);
            // The names decide here. Only a leading sphere or torus is skipped, so the truncated
            // ones are still checked, while lens counts anywhere in the name and covers the flat
            // lens too.
            if (kind.name.find("sphere") == 0 || kind.name.find("torus") == 0 ||
                kind.name.find("lens") != std::string::npos)
                continue; // they count with their widest radius
            const qxCollPrimitiveRadiusVisitor ends(*solid);
            EXPECT_NEAR(ends.GetBottomRadius(), kind.radiusAt(0), 1e-9);
            EXPECT_NEAR(ends.GetTopRadius(), kind.radiusAt(kind.height), 1e-9);
        }
}

TEST(Solids, ImpossibleShapesAreRefused) {
    const auto cone = [](double bottom, double top, double height) {
        qxCollCone(0, bottom, top, height, 0, kTolerance);
    };
    // A height of zero is allowed, a negative one is not.
    EXPECT_NO_THROW(cone(1, 2, 0));
    EXPECT_THROW(cone(1, 2, -1), prof::WerkzeugFehler);
    EXPECT_THROW(cone(5e-10, 2, 1), prof::WerkzeugFehler);
    // Top and widest radius are both 6, so the centre of the arc lies at the top, 12 above the
    // bottom, and its radius of 6 spans half of that.
    EXPECT_THROW(qxCollBarrel(12, 6, 6, 0, 0, kTolerance), prof::WerkzeugFehler); // doesn't reach its bottom
    // Cutting from 3 to 3 leaves no height.
    EXPECT_THROW(qxCollTruncatedSphere(0, 4, kTolerance, 3, 3, 0), prof::WerkzeugFehler);
    EXPECT_THROW(MakeBarrelProfile(1, 1, 10, 4, 0), prof::WerkzeugFehler);
    EXPECT_NO_THROW(MakeBarrelProfile(1, 1.5, 10, 1e12, 0)); // a cone

    // The lens is 12 wide, so its arc must reach 6 from the axis. An arc radius of 6 just does, 5
    // doesn't. A flat part of 6.5 is wider than the lens, and one of 6 leaves no room for the arc.
    const auto lens = [](double arcRadius, double flatness) {
        qxCollLens(arcRadius, 12, 0, 0, kTolerance, flatness, 0, 0);
    };
    EXPECT_NO_THROW(lens(6, 0)); // a ball
    EXPECT_EQ(MessageOf([&] { lens(5, 0); }), "Lens radius(0.5 * H) exceed max possible value.");
    EXPECT_EQ(MessageOf([&] { lens(10, 6.5); }), "Lens flatnessRadius exceed Lens actual radius");
    EXPECT_THROW(lens(10, 6), prof::WerkzeugFehler);
}

TEST(Solids, OnlyEndsOfConesTouchWhatLiesInTheirPlane) {
    qxCollCylinder cylinder(1, 3, 4, 0, kTolerance);
    qxCollCone cone(1, 3, 2, 4, 0, kTolerance);
    // The ends lie at 1 and 1 + 4 = 5. A face exactly in one of these planes leaves the cylinder
    // free but touches the cone; 1e-3 further inwards, it touches the cylinder as well.
    for (const double z : {1.0, 5.0}) {
        const Point a(-9, -9, z), b(9, -9, z), c(0, 9, z);
        cylinder.SetPosition({});
        cone.SetPosition({});
        EXPECT_FALSE(Touches(cylinder, a, b, c));
        EXPECT_TRUE(Touches(cone, a, b, c));
        const Point inwards(0, 0, z == 1 ? 1e-3 : -1e-3);
        EXPECT_TRUE(Touches(cylinder, a + inwards, b + inwards, c + inwards));
    }
    // Nor does the ground touch what slides over it.
    cylinder.SetMovement({{-20, 0, 0}, {20, 0, 0}, {0, 0, 1}});
    EXPECT_FALSE(Touches(cylinder, {-9, -9, 1}, {9, -9, 1}, {0, 9, 1}));
    EXPECT_TRUE(Touches(cylinder, {-9, -9, 1.001}, {9, -9, 1.001}, {0, 9, 1.001}));
}

TEST(Solids, ShortMovesArePlacements) {
    qxCollSphere sphere(0, 1, kTolerance);
    // The limit lies between a way of 1.5e-4, which is still taken as a placement, and 1.6e-4. The
    // tilted frame has no way at all, yet its axis changes by 1e-5, and that alone must count as a
    // move.
    const qxCollFrame start({1, 0, 0}, {0, 0, 1}, {1, 0, 0}), near({1.00015, 0, 0}, {0, 0, 1}, {1, 0, 0}),
        far({1.00016, 0, 0}, {0, 0, 1}, {1, 0, 0}), tilted({1, 0, 0}, {1e-5, 0, 1}, {1, 0, 0});
    EXPECT_FALSE(sphere.IsMoving());
    sphere.SetMovement({start, near});
    EXPECT_FALSE(sphere.IsMoving());
    // A move taken as a placement stands at its start, not at its end.
    EXPECT_EQ(sphere.GetPosition().origin, start.origin);
    sphere.SetMovement({start, far});
    EXPECT_TRUE(sphere.IsMoving());
    // Back to a placement first, so that the next result can't be left over from the move before.
    sphere.SetPosition(start);
    sphere.SetMovement({start, tilted});
    EXPECT_TRUE(sphere.IsMoving());
}

// Rounding may tilt the lower edge of a wall that runs through the axis.
TEST(Solids, CutBarrelsMeetWallsThroughTheirAxis) {
    // The cut leaves heights 5 to 7.5 with radii of about 20. The lower edge of the walls runs
    // from x = -30 to 60 and so crosses the whole solid.
    qxCollTruncatedBarrelAdvanced barrel(5, 7.5, 20, 20, -15, 7.5, kTolerance, 5, 7.5, 0, 0);
    for (const bool isMoving : {false, true}) {
        barrel.SetPosition({});
        // A way of 0.02 along the axis is enough to be checked as a move, but changes next to
        // nothing in what is met.
        if (isMoving) barrel.SetMovement({{0, 0, -0.01}, {0, 0, 0.01}, {0, 0, 1}});
        for (double height = 5.05; height < 7.45; height += 0.01)
            for (const double tilt : {-1e-5, -1e-7, 1e-7, 1e-5})
                EXPECT_TRUE(Touches(barrel, {-30, 0, height}, {60, 0, height + tilt}, {10, 0, height + 50}))
                    << height << " " << tilt << (isMoving ? " moving" : "");
    }
}

// Their flat ends pass such a face all at once, but for its tilt by rounding.
TEST(Solids, CutSolidsMeetLevelFacesOnTheirWay) {
    qxCollTruncatedSphere disc(0, 10, kTolerance, 9, 11, 0);
    for (double angle = 0; angle < 6.3; angle += 0.1)
        for (const double tilt : {-1e-6, -1e-8, 1e-8, 1e-6}) {
            // The bottom comes down to height 0 at t = 14 / 30, with the axis near (-1.3, -0.7).
            // The disc's radius is almost 10 there, so it must meet the corner at the origin,
            // whichever way the face points.
            disc.SetMovement({{-20, -10, 14}, {20, 10, -16}, {0, 0, 1}});
            const Point edge(30 * std::cos(angle), 30 * std::sin(angle), tilt);
            EXPECT_TRUE(Touches(disc, {0, 0, 0}, edge, {0.7, 0.3, 0})) << angle << ' ' << tilt;
        }
}

TEST(Solids, TurningMovesAreTakenInParts) {
    // The axis turns from z to x with no way of the origin, so what moves the solid is its height
    // of 100 over it.
    const qxCollFramePair quarter({0, 0, 0}, {0, 0, 0}, {0, 0, 1}, {1, 0, 0}, {0, 1, 0}, {0, 1, 0});
    qxCollCylinder cylinder(100, 1, 5, 0, {measures::qxMetric, 0.04});
    cylinder.SetMovement(quarter);
    ASSERT_TRUE(cylinder.NeedsSubSteps(0));
    // The first part is the longest that leaves its chord by no more than a quarter of the tolerance.
    const auto bulgeOf = [&](double part) {
        // Height of an arc over its chord, for the bottom's distance of 100 from the origin. A
        // bulge of 0.01 belongs to half an angle of 0.0141, so one part may turn by about 1.6
        // degrees.
        return 100 * (1 - std::cos(std::acos(Dot(quarter.AxisAt(0), quarter.AxisAt(part))) / 2));
    };
    const std::size_t count = cylinder.GetPositions().size();
    EXPECT_LE(bulgeOf(1.0 / count), 0.01);
    // With one part less the bulge would be too large, so count is the smallest number that will
    // do.
    EXPECT_GT(bulgeOf(1.0 / (count - 1)), 0.01);
    // Compared exactly: the last part must end at the move's own end and not at a rounded
    // neighbour.
    EXPECT_EQ(cylinder.GetPositions().back().end.axis, quarter.end.axis);

    // The argument asks for a least number of parts, and it wins when it is larger than what the
    // tolerance needs.
    cylinder.NeedsSubSteps(int(2 * count));
    EXPECT_EQ(cylinder.GetPositions().size(), 2 * count);
    // Later placements and shorter moves don't keep them.
    cylinder.SetPosition({});
    EXPECT_FALSE(cylinder.NeedsSubSteps(0));
    EXPECT_TRUE(cylinder.GetPositions().empty());
    cylinder.SetMovement({{0, 0, 0}, {5, 0, 0}, {0, 0, 1}});
    EXPECT_FALSE(cylinder.NeedsSubSteps(0));

    // With its bottom at the origin the bulge is zero, so the turn needs no parts of its own
    // accord, but still gets them when asked for 3.
    qxCollCylinder onTip(0, 1, 5, 0, kTolerance);
    onTip.SetMovement(quarter);
    EXPECT_FALSE(onTip.NeedsSubSteps(0));
    EXPECT_TRUE(onTip.NeedsSubSteps(3));

    // A tolerance of 1e-13 at this height asks for parts too small to be of use, and with NAN as
    // the bottom no comparison with the tolerance can succeed. Both must end in the error instead
    // of a search without end.
    qxCollCylinder exact(100, 1, 5, 0, {measures::qxMetric, 1e-13}), nowhere(NAN, 1, 5, 0, kTolerance);
    for (auto* endless : {&exact, &nowhere}) {
        endless->SetMovement(quarter);
        EXPECT_EQ(MessageOf([&] { endless->NeedsSubSteps(0); }),
                  "Angle step too large for the desired collision tolerance");
    }
}

TEST(Solids, CopiesAndAssignmentsStandAlone) {
    for (const SolidKind& kind : MakeSolidKinds()) {
        SCOPED_TRACE(kind.name);
        auto solid = kind.make(0);
        solid->SetPosition({{50, 0, 0}, {0, 0, 1}, {1, 0, 0}});
        // The middle of the wall for hollow kinds, (5 + 3) / 2 = 4 for the hollow cylinder, and
        // half the radius for the others, whose bore of -1 is raised to 0.
        const double r = 0.5 * (kind.radiusAt(kind.height / 2) + std::max(0.0, kind.boreAt(kind.height / 2)));
        const Point inside(r, 0, kind.height / 2), shifted = inside + Point(50, 0, 0);
        EXPECT_TRUE(TouchesSmallAt(*solid, shifted));
        const auto copy = solid->Clone();
        // The copy must keep the placement it was made with while its source goes elsewhere, and
        // must outlive the source, too.
        solid->SetPosition({});
        EXPECT_TRUE(TouchesSmallAt(*copy, shifted));
        EXPECT_FALSE(TouchesSmallAt(*solid, shifted));
        solid.reset();
        EXPECT_TRUE(TouchesSmallAt(*copy, shifted));
    }
    // At height 1 the first cone is about 1.3 wide and the second 3.3, so a point at 2.5 tells
    // whether the assignment also replaced the shape used by the checks.
    qxCollCone cone(0, 1, 2, 3, 0, kTolerance);
    EXPECT_FALSE(TouchesSmallAt(cone, {2.5, 0, 1}));
    cone = qxCollCone(0, 3, 4, 3, 0, kTolerance);
    EXPECT_TRUE(TouchesSmallAt(cone, {2.5, 0, 1}));
}

TEST(Solids, FailuresOfTheSolverHaveTexts) {
    qxCollTorus torus(0, 5, 2, kTolerance);
    // The three corners lie on one line and span no area, which must reach the caller as an error
    // and not as a miss.
    const auto failure = Thrown([&] { Touches(torus, {0, 0, 1}, {1, 0, 1}, {2, 0, 1}); });
    EXPECT_EQ(failure.code, 7000u);
    EXPECT_EQ(failure.message, "Invalid triangle operation.");
    EXPECT_EQ(MessageOf([&] {
                  torus.CheckLine({}, {1, 0, 0});
              }),
              "Check for qxCollTorus with a line not implemented yet");
}

TEST(Solids, SpheresThatOnlyGrazeAreFree) {
    qxCollSphere sphere(0, 1, kTolerance);
    sphere.SetMovement({{-5, 0, 0}, {5, 0, 0}, {0, 0, 1}});
    // This is 1 but for 5e-13. The corner in the second check thus dips 1e-6 into the swept
    // sphere, whose widest reach in y is 1 at height 1, while the corner in the first just touches
    // it.
    const double nearly = std::sqrt(1 - 1e-6 * 1e-6);
    EXPECT_FALSE(Touches(sphere, {0, 1, 1}, {1, 3, 1}, {-1, 3, 1}));
    EXPECT_TRUE(Touches(sphere, {0, nearly - 1e-6, 1}, {1, 3, 1}, {-1, 3, 1}));
    // For a single point the same graze is left undecided, so callers of TestPoint have to expect
    // the exception.
    EXPECT_THROW(sphere.TestPoint({0, 1, 1}), CollCoreException);
}

TEST(Solids, ConesStayInTheirSweepBound) {
    std::mt19937 engine(3);
    const auto in = [&](double from, double to) {
        return std::uniform_real_distribution<>(from, to)(engine);
    };
    const auto vector = [&](double size) { return Point(in(-size, size), in(-size, size), in(-size, size)); };
    for (int i = 0; i < 200; ++i) {
        qxCollCone cone(in(-5, 20), in(0.1, 9), in(0.1, 9), in(0.5, 20), 0, kTolerance);
        const Point axis = vector(1).GetNormalized();
        const qxCollFramePair move(vector(20), vector(20), axis);
        // The axis must be the one the move keeps from start to end, as the bound is made of fixed
        // planes.
        cone.PrepareSweepBound(in(0, 0.2), move, axis);
        const auto& bound = cone.GetSweepBound();
        ASSERT_FALSE(bound.isStationary || bound.isAlongAxis);
        for (int k = 0; k < 200; ++k) {
            const double height = in(0, 1);
            const double radius =
                cone.GetBottomRadius() + height * (cone.GetTopRadius() - cone.GetBottomRadius());
            const Point out = Cross(axis, vector(1)).GetNormalized();
            // A point on the cone's side at a random placement, pushed outwards by the margin. It
            // must lie on the inner side of both planes, up to rounding.
            const Point point = move.FrameAt(in(0, 1)).origin + radius * out + bound.margin * out +
                                (cone.GetBottomZ() + height * cone.GetHeight()) * axis;
            EXPECT_GE(Dot(point - bound.sidePoint1, bound.sideNormal1), -1e-9);
            EXPECT_GE(Dot(point - bound.sidePoint2, bound.sideNormal2), -1e-9);
        }
    }

    qxCollCone cone(0, 1, 2, 5, 0, kTolerance);
    cone.PrepareSweepBound(0, {{0, 0, 0}, {9, 0, 0}, {0, 0, 1}}, {0, 0, 1});
    // Stays bound to the cone's own data, so the checks below see the result of each later
    // PrepareSweepBound.
    const auto& bound = cone.GetSweepBound();
    // Travelling along x, the side at negative y runs from (0, -1, 0) to (0, -2, 5). The normal
    // (0, 5, 1) is perpendicular to it, as -1 * 5 + 5 * 1 = 0, points inwards and has the length
    // sqrt(26).
    EXPECT_LT((bound.sideNormal1 - Point(0, 5, 1) / std::sqrt(26)).Length(), 1e-12);
    EXPECT_LT((bound.sidePoint1 - Point(0, -1, 0)).Length(), 1e-12);
    cone.PrepareSweepBound(0, {{0, 0, 0}, {0, 0, 9}, {0, 0, 1}}, {0, 0, 1});
    EXPECT_TRUE(bound.isAlongAxis);
    cone.PrepareSweepBound(0, {{1, 0, 0}, {1, 0, 0}, {0, 0, 1}}, {0, 0, 1});
    EXPECT_TRUE(bound.isStationary);
}

TEST(HollowSolids, AreEmptyInside) {
    // In doubles 0.1 + 0.2 isn't exactly 0.3, so the bore below fits only if heights are compared
    // with some slack.
    const qxCollCylinder outer(2, 5, 0.3, 0, kTolerance);
    // Both heights come from calculations of their own.
    CollisionHollowGeometry ring(outer, std::make_unique<CollisionInteriorCylinder>(3, 0.1 + 0.2));
    ring.SetPosition({});
    EXPECT_FALSE(TouchesSmallAt(ring, {1, 1, 2.1}));
    EXPECT_TRUE(TouchesSmallAt(ring, {4, 0, 2.1}));
    // Reaches from the empty middle across the bore's radius of 3 into the wall, so it collides
    // although one corner is free.
    EXPECT_TRUE(Touches(ring, {0, 0, 2.1}, {4, 0, 2.1}, {0, 1, 2.2}));

    // Lengthened downwards, it is checked where it reaches now.
    auto& cylinder = dynamic_cast<qxCollCylinder&>(ring.GetOuter());
    // The outer cylinder now spans 1.5 to 2.3, and the bore gets the same height of 0.8 before the
    // next placement, since both have to match. The point at height 1.6 was below the old bottom
    // of 2.
    cylinder = qxCollCylinder(1.5, 5, 0.8, 0, kTolerance);
    dynamic_cast<CollisionInteriorCylinder&>(ring.GetInterior()).height = 0.8;
    ring.SetPosition({});
    EXPECT_TRUE(TouchesSmallAt(ring, {4, 0, 1.6}));
    ring.SetMovement({{0, 0, 0}, {0.5, 0, 0}, {0, 0, 1}});
    EXPECT_TRUE(TouchesSmallAt(ring, {4, 0, 1.6}));
    // Height 2.4 lies above the new top of 2.3, and a point at x = 1 stays in the bore all along
    // the way of 0.5.
    EXPECT_FALSE(TouchesSmallAt(ring, {4, 0, 2.4}));
    EXPECT_FALSE(TouchesSmallAt(ring, {1, 0, 1.6}));
    // A move too short to matter takes it to another place, too.
    ring.SetMovement({{90, 0, 0}, {90, 0, 0}, {0, 0, 1}});
    // Both points are those of before, shifted by 90: 4 from the axis is in the wall, 1 is in the
    // bore. Outer solid and bore must have gone there together.
    EXPECT_TRUE(TouchesSmallAt(ring, {94, 0, 1.6}));
    EXPECT_FALSE(TouchesSmallAt(ring, {91, 0, 1.6}));
}

TEST(HollowSolids, TakeOnlyBoresThatFit) {
    const qxCollCylinder outer(0, 5, 10, 0, kTolerance);
    const auto bore = [&](double radius, double height) {
        CollisionHollowGeometry(outer, std::make_unique<CollisionInteriorCylinder>(radius, height));
    };
    // The bore has to be as high as the outer solid and may not be wider than it; a radius of 0 is
    // still accepted.
    EXPECT_THROW(bore(3, 9.9), prof::HohlWerkzeugFehler);
    EXPECT_THROW(bore(5.1, 10), prof::HohlWerkzeugFehler);
    EXPECT_NO_THROW(bore(0, 10));
    // A sphere isn't accepted as the outer solid, even with a bore of matching height.
    EXPECT_EQ(MessageOf([] {
                  CollisionHollowGeometry(qxCollSphere(0, 5, kTolerance),
                                          std::make_unique<CollisionInteriorCylinder>(3, 10));
              }),
              "Incorrect geometry used as hollow geometry");
}
