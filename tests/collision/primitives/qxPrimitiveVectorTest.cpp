/*
 * Builds stacks of solids of revolution and checks which kinds come out, and that appending,
 * joining, boring and converting them keep the outline. The outline is mostly sampled as the
 * radius at a height, where -1 means that there is no solid; bores are probed with tiny triangles
 * instead. Many inputs lie just beside a limit or far from the origin, since rounding decides
 * there. Solids are added first, then joined or converted, and then measured.
 */
#include "collision/primitives/qxPrimitiveVector.h"

#include "collision/conversion/qxCollPrimitiveTypeTeller.h"
#include "collision/primitives/VisitPrimitive.h"
#include "collision/primitives/collTri.h"
#include "collision/primitives/qxCollPrimitiveRadiusVisitor.h"
#include "tests/Thrown.h"
#include "tests/collision/primitives/EachKind.h"
#include "tests/collision/primitives/MeasureRadius.h"

#include <gtest/gtest.h>
#include <random>

using namespace cc;

namespace {

using Point = qxCollFrame::Point;
using Type = qxCollPrimitiveType;

Type GetType(const qxPrimitiveVector& list, std::size_t index = 0) {
    return qxCollPrimitiveTypeTeller::GetType(list.GetPrimitive(index));
}

bool Touches(qxPrimitiveVector& list, const collTri& triangle) {
    for (std::size_t i = 0; i < list.GetCount(); ++i)
        if (list.GetPrimitive(i).TestTriangle(triangle).collides) return true;
    return false;
}

} // namespace

TEST(PrimitiveVector, BuildersChooseTheKind) {
    qxPrimitiveVector list(Tolerance);
    // A difference in radius of 5e-7 still makes a cylinder, one of 2e-6 a cone.
    list.AddConeOrCylinder(5, 5.0000005, 2, 0, 0);
    list.AddConeOrCylinder(5, 5.000002, 2, 0, 0);
    // The first radius is the outermost one, so the circle's centre lies at the first minus the
    // second: 3 - 3 = 0 gives a sphere, 3 - 1 = 2 a torus, and 1 - 3 = -2 is refused.
    list.AddTorusOrSphere(3, 3, 0);
    list.AddTorusOrSphere(3, 1, 0);
    EXPECT_EQ(Thrown([&] { list.AddTorusOrSphere(1, 3, 0); }),
              (misc::qxExceptionRecord{7003, "torus majorRad == 0"}));
    EXPECT_EQ(Thrown([&] { list.AddTruncatedTorusSphereOrBarrel(1, 3, 0, 0, 3, 0); }),
              (misc::qxExceptionRecord{7003, "torus majorRad == 0"}));
    list.AddTruncatedTorusSphereOrBarrel(3, 1, 0, 0.2, 1, 0);
    list.AddTruncatedTorusSphereOrBarrel(3, 3, 0, 1, 3, 0);
    // With the centre at 2 - 3 = -1, the part from 2 to 4 lies evenly about the widest height 3
    // and is a Barrel; the part from 3 to 4 is a TruncatedBarrel.
    list.AddTruncatedTorusSphereOrBarrel(2, 3, 0, 2, 4, 0);
    list.AddTruncatedTorusSphereOrBarrel(2, 3, 0, 3, 4, 0);

    const Type types[] = {Type::Cylinder, Type::Cone,           Type::Sphere,
                          Type::Torus,    Type::TruncatedTorus, Type::TruncatedSphere,
                          Type::Barrel,   Type::TruncatedBarrel};
    // The refused calls must have left nothing behind, or the count and the order would be off.
    ASSERT_EQ(list.GetCount(), std::size(types));
    for (std::size_t i = 0; i < std::size(types); ++i) EXPECT_EQ(GetType(list, i), types[i]) << i;
}

TEST(PrimitiveVector, CombinesOnlyEqualTolerances) {
    qxPrimitiveVector list(Tolerance), finer({measures::qxMetric, 0.005}), inch({measures::qxInch, 0.01});
    list.AddSphere(1, 0);
    for (const auto* other : {&finer, &inch})
        EXPECT_EQ(MessageOf([&] { list.Append(*other); }), "Combining geometries of different tolerances");
    // Appending a list to itself has to stop at the old count, although the list grows meanwhile.
    list.Append(list);
    EXPECT_EQ(list.GetCount(), 2u);

    qxPrimitiveVector copy = list;
    // Copies own their primitives: moving one must not move the other.
    copy.SetPosition({{7, 0, 0}, {0, 0, 1}, {1, 0, 0}});
    EXPECT_EQ(list.GetPrimitive(0).GetPosition().origin.x, 0);
}

// Every arc of a profile makes a solid with its radii, also one that starts or ends on the axis.
TEST(PrimitiveVector, ArcsKeepTheirRadii) {
    // The fixed seed makes a failure repeatable.
    std::mt19937 random(1);
    const auto draw = [&random](double low, double high) {
        return std::uniform_real_distribution(low, high)(random);
    };
    for (int i = 0; i < 500; ++i) {
        const double radius = std::pow(10, draw(-0.5, 2.4)), center = radius * draw(-0.95, 1);
        // With the centre beyond the axis the arc ends where it meets the axis: for radius 10 and
        // centre -6 at sqrt(100 - 36) = 8 above or below the centre.
        const double reach = center < 0 ? std::sqrt(radius * radius - center * center) : radius;
        double from = draw(-reach, reach), to = draw(-reach, reach);
        // Random draws would hardly ever hit the very ends of the arc, so every fifth case starts
        // there and another fifth ends there.
        if (i % 5 == 1) from = -reach;
        if (i % 5 == 2) to = reach;
        if (from > to) std::swap(from, to);
        if (to - from < 1e-3 * radius) continue;

        qxPrimitiveVector list(Tolerance);
        // The arc's limits count from the lowest point of the full circle, hence radius + from.
        // The piece itself starts at height 5.
        list.AddTruncatedTorusSphereOrBarrel(center + radius, radius, 5, radius + from, radius + to, 0);
        for (const double part : {0.02, 0.3, 0.6, 0.98}) {
            const double height = std::lerp(from, to, part);
            EXPECT_NEAR(MeasureRadius(list, 5 + height - from),
                        center + std::sqrt(radius * radius - height * height), 1e-6 * radius)
                << center << " " << radius << " " << from << " " << to;
        }
    }
}

// From the radius 27 up to the radius 38.
TEST(PrimitiveVector, ArcsMayBeNearlyStraight) {
    for (const double radius : {3e3, 3e4, 3e5}) {
        for (double height = 0.5; height < 20; height += 0.1) {
            // The centre lies on the perpendicular through the middle of the chord, at the
            // distance back. For radius 3000 and height 11 it is at about -2089, 2127 above the
            // start, so the piece begins 873 above the circle's lowest point.
            const double chord = std::hypot(height, 11),
                         back = std::sqrt(radius * radius - chord * chord / 4);
            const double center = 32.5 - back * height / chord, centerZ = height / 2 + back * 11 / chord,
                         bottom = radius - centerZ;
            qxPrimitiveVector list(Tolerance);
            ASSERT_NO_THROW(
                list.AddTruncatedTorusSphereOrBarrel(center + radius, radius, 0, bottom, height + bottom, 0))
                << radius << " " << height;
            EXPECT_NEAR(MeasureRadius(list, height / 2),
                        center + std::sqrt(radius * radius - std::pow(height / 2 - centerZ, 2)), 1e-3)
                << radius << " " << height;
        }
    }
}

// But for rounding, as those do that lead into a straight side.
TEST(PrimitiveVector, LargeArcsMayEndWhereTheyAreWidest) {
    for (double radius = 1e3; radius < 1e7; radius *= 2.3) {
        for (double excess = 1e-12; excess < 1e-3; excess *= 10) {
            qxPrimitiveVector rising(Tolerance), falling(Tolerance);
            // One piece ends a hair past the widest height, the other begins a hair before it.
            // Halfway up, both are 2.5 from that height, where the arc has drawn in by about 2.5 *
            // 2.5 / (2 * radius), or 0.003 for a radius of 1000.
            ASSERT_NO_THROW(
                rising.AddTruncatedTorusSphereOrBarrel(20, radius, 0, radius - 5, radius + excess, 0);
                falling.AddTruncatedTorusSphereOrBarrel(20, radius, 0, radius - excess, radius + 5, 0))
                << radius << " " << excess;
            for (auto* list : {&rising, &falling})
                EXPECT_NEAR(MeasureRadius(*list, 2.5), 20 - 2.5 * 2.5 / (2 * radius), 1e-4)
                    << radius << " " << excess;
        }
    }
}

// Rounding has moved their centre off the axis, and away from the height where the side begins.
TEST(PrimitiveVector, TipsMayBeRoundAboutAPointBesideTheAxis) {
    for (const double radius : {1.0, 10.0, 250.0}) {
        for (double aside = 1e-8; aside < 1e-3; aside *= 1.7) {
            for (double excess = 1e-8; excess < 1e-3; excess *= 1.7) {
                // The centre is at -aside, so the arc meets the axis slightly above its lowest
                // point. Starting any lower would give a negative radius.
                const double bottom = radius - std::sqrt(radius * radius - aside * aside);
                qxPrimitiveVector tip(Tolerance);
                ASSERT_NO_THROW(tip.AddTruncatedTorusSphereOrBarrel(radius - aside, radius, 0, bottom,
                                                                    radius + excess, 0))
                    << radius << " " << aside << " " << excess;
                EXPECT_NEAR(MeasureRadius(tip, radius / 2), std::sqrt(0.75) * radius, 2 * aside + 1e-6)
                    << radius << " " << aside << " " << excess;
            }
        }
    }
}

// Whatever stands above whatever, there is no way between them. The edge of a ring stays round.
TEST(PrimitiveVector, GapsAreClosed) {
    const auto getEndRadius = [](const qxCollPrimitiveGeo& primitive, bool isTop) {
        const qxCollPrimitiveRadiusVisitor radius(primitive);
        const auto* ring = dynamic_cast<const qxCollTorus*>(&primitive);
        // A ring narrows towards its top and bottom, down to the circle through the centre of its
        // tube, so that is the width to expect there.
        return ring ? ring->GetCenterRadius() : isTop ? radius.GetTopRadius() : radius.GetBottomRadius();
    };
    const auto kinds = MakeEachKind(0);
    // A slight overlap, exact contact and a real gap.
    for (const double gap : {-5e-7, 0.0, 0.3}) {
        for (std::size_t lower = 0; lower < kinds.size(); ++lower) {
            const double top = kinds[lower].GetHighestPrimitive()->GetTopZ();
            for (auto& upper : MakeEachKind(top + gap)) {
                const double narrower = std::min(getEndRadius(kinds[lower].GetPrimitive(0), true),
                                                 getEndRadius(upper.GetPrimitive(0), false));
                qxPrimitiveVector joined = kinds[lower];
                joined.CloseGapTo(upper);
                joined.AppendClones(upper);
                // A missing solid measures -1, which fails even if the narrower end is a tip of
                // radius 0, as the limit is then -0.5. The heights lie just outside, on and
                // between the two ends.
                for (const double height : {top - 4e-7, top, top + gap / 2, top + gap, top + gap + 4e-7})
                    EXPECT_GT(MeasureRadius(joined, height), narrower - 0.5)
                        << "kind " << lower << " with a gap of " << gap << " at " << height;
            }
        }
    }
}

TEST(PrimitiveVector, BoresStayInsideWhereGapsAreClosed) {
    // The bore meets the side in an edge.
    qxPrimitiveVector list(Tolerance), upper(Tolerance);
    list.AddConeOrCylinder(10, 5, 0.2, 0, 0);
    // At the top only 1e-9 is left between bore and side. Closing the gap must not disturb the
    // side, which is at (10 + 5) / 2 = 7.5 halfway up.
    list.AddInteriorCone(1, 5 - 1e-9, 0.2);
    upper.AddCylinder(20, 10, 0.2, 0);
    list.CloseGapTo(upper);
    EXPECT_NEAR(MeasureRadius(list, 0.1), 7.5, 0.1);
}

// There rounding takes some of the overlap of two solids, or all of it.
TEST(PrimitiveVector, GapsAreClosedHighAboveTheTip) {
    // At 1e13 neighbouring doubles are about 0.002 apart, more than the whole height of the cone
    // below.
    for (const double height : {9000.0, 9050.0, 100000.0, 1e7, 1e10, 1e13}) {
        qxPrimitiveVector list(Tolerance);
        list.AddCylinder(10, 10, height - 10, 0);
        list.AddConeOrCylinder(9, 5, 1e-3, height, 0);
        list.AddCylinder(20, 3, height + 1e-3, 0);
        list.JoinPrimitives();
        // The three solids added above and two more from joining, whatever the rounding.
        EXPECT_EQ(list.GetCount(), 5u);
        EXPECT_NEAR(MeasureRadius(list, height), 10, 1e-3);
    }
}

// A face that is a hair off level would soon be very wide.
TEST(PrimitiveVector, FacesDontGrowWhereGapsAreClosed) {
    qxPrimitiveVector list(Tolerance);
    // This side widens by 15 within 1e-5. Lengthening it by just 1e-6 to overlap its neighbour
    // would add 1.5 to the radius.
    list.AddConeOrCylinder(5, 20, 1e-5, 0, 0);
    list.AddCylinder(30, 10, 1e-5, 0);
    list.JoinPrimitives();
    EXPECT_NEAR(qxCollPrimitiveRadiusVisitor(list.GetPrimitive(0)).GetTopRadius(), 20, 1e-3);
}

TEST(PrimitiveVector, WideGapsStayOpenWhenAsked) {
    qxPrimitiveVector list(Tolerance);
    list.AddCylinder(3, 10, 0, 1);
    // Added out of order: the third cylinder stands between the first two, 0.5 above the first and
    // 0.5 into the second.
    list.AddCylinder(5, 5, 20, 1);
    list.AddCylinder(4, 10, 10.5, 1);
    auto wide = list;
    // A gap as wide as the limit is still closed, with the narrower radius 3; with 0.4 it stays
    // open. Where solids overlap, the wider one counts.
    wide.JoinPrimitives(0.5);
    EXPECT_NEAR(MeasureRadius(wide, 10.25), 3, 1e-6);
    EXPECT_NEAR(MeasureRadius(wide, 20.2), 5, 1e-6);
    auto narrow = list;
    narrow.JoinPrimitives(0.4);
    EXPECT_EQ(MeasureRadius(narrow, 10.25), -1);
    // Joining also sorts by height, so the cylinder added second is now the third.
    EXPECT_EQ(narrow.GetPrimitive(2).GetBottomZ(), 20);
}

// A bore starts at the top and may end within any solid of the list.
TEST(PrimitiveVector, BoresAreEmpty) {
    // The solids meet at 10.1 and end at 20.1. A depth of 10 stops right at the joint, 10.3 just
    // past it, 20 at the very bottom, and 25 would go beyond it.
    for (const double depth : {0.3, 4.0, 10.0, 10.3, 14.0, 20.0, 25.0}) {
        for (const bool isConical : {false, true}) {
            qxPrimitiveVector list(Tolerance);
            list.AddCylinder(10, 10, 0.1, 0);
            list.AddConeOrCylinder(10, 12, 10, 10.1, 0);
            if (isConical)
                list.AddInteriorCone(5, 6, depth);
            else
                list.AddInteriorCylinder(5, depth);
            list.SetPosition({});
            const double bottom = std::max(0.1, 20.1 - depth);
            const auto touches = [&list](double radius, double height) {
                // A triangle of 1e-3 stands for a point, small enough not to reach the wall from
                // 0.1 away.
                const Point a(radius, 0, height), b(radius, 1e-3, height), c(radius, 0, height + 1e-3);
                return Touches(list, {a, b, c});
            };
            // 4.9 is inside either bore, 6.1 outside even the wide end of the conical one, and 9.9
            // just within the outer side.
            for (const double height : {bottom + 0.1, (bottom + 20) / 2, 20.0}) {
                EXPECT_FALSE(touches(4.9, height)) << depth << " " << height;
                EXPECT_TRUE(touches(6.1, height)) << depth << " " << height;
                EXPECT_TRUE(touches(9.9, height)) << depth << " " << height;
            }
            // Below the floor of the bore there is material, unless the bore goes right through.
            EXPECT_EQ(touches(1, bottom - 0.05), depth < 20) << depth;
        }
    }
}

// A collar with rounded edges: whole rings take the place of cut ones, unless they stand out of it.
TEST(PrimitiveVector, WholeSolidsReplaceTruncatedOnesThatFit) {
    // A whole ring is twice its edge high: with an edge of 2 it needs 4 and fits into 6.5 and 4.5,
    // but with 3 it needs 6 and would stand out of a height of 4.
    struct {
        double edge, height; // the upper edge is sharp when there is no room
        Type type;
    } cases[] = {{2, 6.5, Type::Torus}, {2, 4.5, Type::Torus}, {3, 4, Type::TruncatedTorus}};
    for (const auto& c : cases) {
        const double upperEdge = c.height > 2 * c.edge ? c.edge : 0;
        qxPrimitiveVector list(Tolerance);
        list.AddTruncatedTorusSphereOrBarrel(20, c.edge, 0, 0, c.edge, 0);
        list.AddCylinder(20, c.height - c.edge - upperEdge, c.edge, 0);
        if (upperEdge > 0)
            list.AddTruncatedTorusSphereOrBarrel(20, c.edge, c.height - c.edge, c.edge, 2 * c.edge, 0);
        // The outline is recorded before the conversion, as the list is changed in place.
        // Afterwards it must be the same at the same heights, with nothing above the old top.
        std::vector<double> radii;
        for (double height = 0.05; height < c.height; height += 0.1)
            radii.push_back(MeasureRadius(list, height));
        list.ConvertTruncatedPrimitives();
        EXPECT_EQ(GetType(list, 0), c.type) << c.edge;
        EXPECT_EQ(MeasureRadius(list, c.height + 0.01), -1);
        for (std::size_t i = 0; i < radii.size(); ++i)
            EXPECT_NEAR(MeasureRadius(list, 0.05 + 0.1 * double(i)), radii[i], 1e-5);
    }
}
