/*
 * Checks the conversion of flat profiles, with x as the radius and y as the height, into lists of
 * solids of revolution. Random and hand-made profiles go through the fixture's Convert overloads.
 * The lists are then judged by asking HasMaterial whether sample points lie in some solid, by
 * comparing MeasureRadius at chosen heights with the profile, or by the kinds and number of the
 * solids. The expected values come from the profile itself, through point location, interpolation
 * along its edges or plain circle geometry, so they do not depend on how the conversion splits a
 * profile.
 */
#include "collision/conversion/qxContour2PrimitiveConversion.h"

#include "collision/conversion/qxCollPrimitiveTypeTeller.h"
#include "collision/primitives/VisitPrimitive.h"
#include "geometry/contour/PointLocation.h"
#include "geometry/contour/qx2dGeometryPolygonizer.h"
#include "tests/Thrown.h"
#include "tests/collision/primitives/MeasureRadius.h"

#include <gtest/gtest.h>
#include <random>

using namespace cc;

namespace {

using Point = cadcam::qxTPoint2d<double>;
using PolyLine = cadcam::qx2dPolyLine<double>;
using Contour = cadcam::qx2dContour<double>;
using Line = cadcam::qx2dLine<double>;
using Arc = cadcam::qx2dArc<double>;
using Type = qxCollPrimitiveType;

// GoogleTest builds a new fixture for each test, so the generator starts from the same seed each
// time, and a run number printed by a failure leads to the same profile again, whichever tests ran
// before.
class ContourConversion : public testing::Test {
protected:
    double Random(double low, double high) { return std::uniform_real_distribution(low, high)(random); }

    // The profile's heights are shifted by z: a line that starts at y = 1, converted with z = 30,
    // gives a solid whose bottom is at 31.
    qxPrimitiveVector Convert(const cadcam::qx2dGeometry<double>& profile, double z = 0,
                              bool rejectsWideArcs = true) {
        qxPrimitiveVector list(tolerance);
        qxContour2PrimitiveConversion::ConvertContour(profile, z, 0, list, 0.001, rejectsWideArcs);
        return list;
    }
    // An exact match for a PolyLine, so such an argument goes through ConvertPolyLine. Wrap it in
    // a Contour to send the same points through ConvertContour instead.
    qxPrimitiveVector Convert(const PolyLine& profile) {
        qxPrimitiveVector list(tolerance);
        qxContour2PrimitiveConversion::ConvertPolyLine(profile, 0, 0, list, 0.001, true);
        return list;
    }
    static std::vector<Type> GetTypes(const qxPrimitiveVector& list) {
        std::vector<Type> types;
        for (std::size_t i = 0; i < list.GetCount(); ++i)
            types.push_back(qxCollPrimitiveTypeTeller::GetType(list.GetPrimitive(i)));
        return types;
    }

    const qxTolerance tolerance{measures::qxMetric, 0.001};
    std::mt19937 random{5};
};

// Each raw pointer is handed to a Contour::Ptr, so pass newly allocated elements and don't use one
// element in two contours.
Contour MakeContour(std::initializer_list<cadcam::qx2dGeometry<double>*> elements) {
    Contour contour;
    for (auto* element : elements) contour.AddGeometry(Contour::Ptr(element));
    return contour;
}

// Of cones, cylinders and bored ones.
bool HasMaterial(const qxCollPrimitiveGeo& solid, const Point& point) {
    // Measured from the bottom of the solid, since the radii of cones are interpolated over their
    // own height. A cone of radius 10 below and 20 above, 20 high, is 12.5 wide at height 5.
    const double height = point.y - solid.GetBottomZ();
    if (height < 0 || point.y > solid.GetTopZ()) return false;
    // With inner left at -1 a solid without a bore holds every point from the axis out to its
    // outer radius.
    double outer = -1, inner = -1;
    const auto readOuter = [&](const qxCollPrimitiveGeo& primitive) {
        // FAIL() returns from the function around it and so needs one that returns void. That is
        // why it sits in a lambda and not in HasMaterial itself, which returns bool.
        VisitPrimitive(
            primitive, [](const qxCollPrimitiveGeo&) { FAIL() << "neither cone nor cylinder"; },
            [&](const qxCollCylinder& cylinder) { outer = cylinder.GetRadius(); },
            [&](const qxCollCone& cone) {
                outer = std::lerp(cone.GetBottomRadius(), cone.GetTopRadius(), height / cone.GetHeight());
            });
    };
    if (const auto* hollow = dynamic_cast<const CollisionHollowGeometry*>(&solid)) {
        readOuter(hollow->GetOuter());
        // The pointer cast merely asks for a cone. The reference cast below throws std::bad_cast
        // if the interior is no cylinder either, so a new kind of interior ends the test instead
        // of being read wrongly. Both use the height above the bottom of the whole solid, which
        // takes the bore to be as high as its shell.
        if (const auto* cone = dynamic_cast<const CollisionInteriorCone*>(&hollow->GetInterior()))
            inner = std::lerp(cone->bottomRadius, cone->topRadius, height / cone->height);
        else
            inner = dynamic_cast<const CollisionInteriorCylinder&>(hollow->GetInterior()).radius;
    } else {
        readOuter(solid);
    }
    return inner <= point.x && point.x <= outer;
}

} // namespace

// Sleeves and blind bores, with chambers and steps on either side.
TEST_F(ContourConversion, KeepsTheMaterialOfBoredProfiles) {
    for (int run = 0; run < 1500; ++run) {
        const int count = 2 + run % 5;
        const double height = 20;
        // Both ends, 0 and 20, are always present. The heights between are multiples of 0.5 from
        // 0.5 to 19.5, so the same one can be drawn twice, which makes a level step.
        const auto getHeights = [&] {
            std::vector<double> heights{0, height};
            for (int i = 0; i < count; ++i) heights.push_back(std::round(Random(1, 2 * height - 1)) / 2);
            std::sort(heights.begin(), heights.end());
            return heights;
        };
        std::vector<Point> points;
        // Going up the outer side and down the inner one makes a single outline that runs
        // counterclockwise. Each side draws its own heights, so steps of the bore need not meet
        // steps of the outside. The ranges of the radii, 10 to 20 and 2 to 9, keep the sides from
        // crossing.
        const auto addSide = [&](double low, double high, bool isUpwards) {
            auto heights = getHeights();
            if (!isUpwards) std::reverse(heights.begin(), heights.end());
            for (const double y : heights) points.emplace_back(Random(low, high), y);
        };
        const bool isBlind = run % 3 == 0;
        // A blind profile starts on the axis below the floor of its bore, which gives it a conical
        // bottom from -5 to 0, and later ends on the axis at 0. A sleeve repeats its first point
        // instead.
        if (isBlind) points.emplace_back(0, -5);
        addSide(10, 20, true);
        addSide(2, 9, false);
        if (isBlind)
            points.emplace_back(0, 0);
        else
            points.push_back(points.front());
        const PolyLine profile(points);
        // Odd runs take the way of polylines and even ones that of contours. Blind profiles come
        // at every third run and so meet both.
        const qxPrimitiveVector list = run % 2 ? Convert(profile) : Convert(Contour(profile));

        // Only the copy is closed, as the point location needs an area. The conversion has been
        // given the profile as it was, open along the axis if the bore is blind.
        PolyLine polygon = profile;
        polygon.Close();
        for (int i = 0; i < 60; ++i) {
            const Point point(Random(0, 21), Random(-6, 21));
            // Points within 0.001 of the outline, the tolerance of the conversion, could fall on
            // either side and are left out. The much finer tolerance below then decides between
            // inside and outside.
            if (cadcam::GetPointLocation(point, polygon, 1e-3) == cadcam::qxOnBoundary) continue;
            const bool isInside = cadcam::GetPointLocation(point, polygon, 1e-9) == cadcam::qxInside;
            // One solid that holds the point is enough. Gaps and filled bores are thus noticed,
            // but overlapping solids are not.
            bool hasMaterial = false;
            for (std::size_t k = 0; k < list.GetCount(); ++k)
                hasMaterial |= HasMaterial(list.GetPrimitive(k), point);
            ASSERT_EQ(hasMaterial, isInside) << run << ": " << point.x << ' ' << point.y;
        }
    }
}

// Holders with rounded edges, fillets and ledges, as they are drawn and in chords.
TEST_F(ContourConversion, IsAsWideAsRoundedProfiles) {
    for (int run = 0; run < 60; ++run) {
        Contour profile;
        Point last(0, 0);
        // Keeps last at the end of the profile, from which the next element is built, so the
        // elements join without gaps.
        const auto add = [&](cadcam::qx2dGeometry<double>* element) {
            profile.AddGeometry(Contour::Ptr(element));
            last = element->GetEndPoint();
        };
        add(new Line(last, {Random(5, 15), 0}));
        for (int i = 0; i < 5; ++i) {
            const double radius = Random(0.5, 4);
            switch (random() % 5) {
            case 0:
                add(new Line(last, {Random(5, 15), last.y + Random(0.5, 6)}));
                break;
            case 1:
                add(new Line(last, {Random(5, 15), last.y}));
                break;
            case 2: // lower rounded edge
                // From (10, 0) with radius 2 this ends at (12, 2), as the fillet of case 4 does.
                // This one bulges outwards below the chord, the fillet lies inside above it.
                add(new Arc({last.x, last.y + radius}, radius, 270, 90));
                break;
            case 3: // upper one
                // Starts at the widest place and draws in: from (10, 0) with radius 2 it ends at
                // (8, 2).
                add(new Arc({last.x - radius, last.y}, radius, 0, 90));
                break;
            case 4: // fillet between a wall and a ledge
                add(new Arc({last.x + radius, last.y}, radius, 180, -90));
                break;
            }
        }
        add(new Line(last, {last.x, last.y + 5}));
        add(new Line(last, {0, last.y}));
        // Polygonized with 1e-4, a tenth of the 0.001 given to the conversion, so that its chords
        // can serve as the reference for both passes below.
        PolyLine polygon = cadcam::qx2dGeometryPolygonizer<double>::Polygonize(profile, 1e-4);

        for (const bool asPolyLine : {false, true}) {
            qxPrimitiveVector list = asPolyLine ? Convert(polygon) : Convert(profile);
            for (double height = 0.0123; height < last.y; height += 0.37) {
                double radius = 0; // the widest place near this height
                double narrowest = 1e9;
                // At a ledge the radius jumps, and the conversion may place the jump slightly
                // higher or lower. With a step from 8 to 12 at height 3, a measurement at 3.001
                // sees 8 and 12 and accepts whatever lies between, give or take 0.005. A probe
                // above the top finds no edge and leaves 0, which only loosens the lower bound.
                for (const auto& segment : {-0.003, 0., 0.003}) {
                    double here = 0;
                    const auto& points = polygon.GetPoints();
                    for (std::size_t i = 1; i < points.size(); ++i) {
                        const Point &a = points[i - 1], &b = points[i];
                        const double y = height + segment;
                        // Level edges are passed over, which also keeps the division below from
                        // having a zero divisor.
                        if (a.y < b.y && a.y <= y && y <= b.y)
                            here = std::max(here, std::lerp(a.x, b.x, (y - a.y) / (b.y - a.y)));
                    }
                    radius = std::max(radius, here);
                    narrowest = std::min(narrowest, here);
                }
                const double measured = MeasureRadius(list, height);
                ASSERT_LE(measured, radius + 0.005) << run << ' ' << asPolyLine << ' ' << height;
                ASSERT_GE(measured, narrowest - 0.005) << run << ' ' << asPolyLine << ' ' << height;
            }
        }
    }
}

TEST_F(ContourConversion, TakesSidesThatHardlyBulge) {
    for (const double radius : {1e4, 1e5, 1e6, 1e7})
        for (const double top : {20., 35.}) {
            // The centre lies on the perpendicular through the middle of the chord, on the side of
            // the axis, at the distance Pythagoras gives. The bulge is about the squared chord
            // over eight radii: at most 369 / 80000, or 0.005, for the slanted side with radius
            // 1e4. A straight side is therefore a fair reference within 0.01.
            const Point start(20, 0), end(top, 12), half = (end - start) / 2.;
            const Point toCenter =
                Point(-half.y, half.x).GetNormalized() * std::sqrt(radius * radius - half.Length2());
            qxPrimitiveVector list = Convert(
                MakeContour({new Line({0, 0}, start), new Arc(start + half + toCenter, start, end, false),
                             new Line(end, {0, 12})}));
            for (const double part : {0.2, 0.5, 0.9})
                EXPECT_NEAR(MeasureRadius(list, 12 * part), std::lerp(20, top, part), 0.01) << radius;
        }
}

TEST_F(ContourConversion, RoundsTheMouthsOfBores) {
    const qxPrimitiveVector list =
        Convert(MakeContour({new Line({0, 0}, {20, 0}), new Line({20, 0}, {20, 30}),
                             new Line({20, 30}, {12, 30}), new Arc({12, 22}, {12, 30}, {4, 22}, false),
                             new Line({4, 22}, {4, 10}), new Line({4, 10}, {0, 10})}));
    // HasMaterial fails on solids other than cones, cylinders and hollow ones, so the rounded
    // mouth has to arrive as one of these.
    const auto isHeld = [&list](const Point& point) {
        for (std::size_t i = 0; i < list.GetCount(); ++i)
            if (HasMaterial(list.GetPrimitive(i), point)) return true;
        return false;
    };
    for (const double height : {23.0, 25.6, 29.0}) {
        // The rounding has its centre at (12, 22) and radius 8. At height 25.6 the bore is 12 -
        // sqrt(64 - 12.96), about 4.86, wide; 0.01 further out there must be material, 0.01
        // further in there must be none.
        const double bore = 12 - std::sqrt(64 - (height - 22) * (height - 22));
        EXPECT_TRUE(isHeld({bore + 0.01, height})) << height;
        EXPECT_FALSE(isHeld({bore - 0.01, height})) << height;
    }
}

// Such an arc has its centre between its ends, as a ball has.
TEST_F(ContourConversion, KeepsHalfRoundGroovesOpen) {
    // The last argument makes the arc run clockwise from (10, 3) over (7, 6) to (10, 9). Were it
    // taken to bulge outwards, height 6 would measure 13 instead of 7.
    const Contour pulley = MakeContour({new Line({0, 0}, {10, 0}), new Line({10, 0}, {10, 3}),
                                        new Arc({10, 6}, {10, 3}, {10, 9}, true), new Line({10, 9}, {10, 12}),
                                        new Line({10, 12}, {0, 12})});
    qxPrimitiveVector list = Convert(pulley);
    EXPECT_NEAR(MeasureRadius(list, 2), 10, 1e-6);
    EXPECT_NEAR(MeasureRadius(list, 6), 7, 0.002);
}

TEST_F(ContourConversion, ChoosesTheKindsOfSolids) {
    struct Case {
        const char* name;
        Contour profile;
        std::vector<Type> types;
    };
    // The kinds are listed from the bottom up, and their order counts. The face off level drops by
    // 4.5e-7, far less than the tolerance, and must add no solid of its own. The whole torus would
    // reach up to height 4, hidden in a collar of radius 10 that goes on to 9. The one that would
    // stand out would reach 6 while its profile ends at 4, so it has to be cut.
    const Case cases[] = {
        {"cylinder", MakeContour({new Line({5, 0}, {5, 10})}), {Type::Cylinder}},
        {"cone", MakeContour({new Line({0, 0}, {5, 10})}), {Type::Cone}},
        {"level and on the axis", MakeContour({new Line({0, 0}, {5, 0}), new Line({0, 0}, {0, 9})}), {}},
        {"sleeve", Contour(PolyLine({{6, 0}, {10, 0}, {10, 20}, {6, 20}, {6, 0}})), {Type::Hollow}},
        {"half a sleeve",
         Contour(PolyLine({{0, 0}, {10, 0}, {10, 20}, {6, 20}, {6, 12}, {0, 12}})),
         {Type::Cylinder, Type::Hollow}},
        {"face a hair off level",
         Contour(PolyLine({{0, 0}, {20, 0}, {20, 5}, {3, 5 - 4.5e-7}, {3, 9}, {20, 9}, {20, 12}, {0, 12}})),
         {Type::Cylinder, Type::Cylinder, Type::Cylinder}},
        {"whole torus", // where the collar above is as wide
         MakeContour({new Line({0, 0}, {8, 0}), new Arc({8, 2}, 2, 270, 90), new Line({10, 2}, {10, 9})}),
         {Type::Torus, Type::Cylinder}},
        {"torus that would stand out",
         MakeContour({new Line({0, 0}, {7, 0}), new Arc({7, 3}, 3, 270, 90), new Line({10, 3}, {10, 4})}),
         {Type::TruncatedTorus, Type::Cylinder}},
        {"falling arc alone", MakeContour({new Arc({0, 0}, 5, 90, -90)}), {}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        EXPECT_EQ(GetTypes(Convert(c.profile)), c.types);
    }
    EXPECT_EQ(Convert(Line({5, 1}, {5, 10}), 30).GetPrimitive(0).GetBottomZ(), 31);

    // One chord for each degree, from the axis at (0, 0) to (5, 5). The count of two below demands
    // that these 90 chords be recognized as one round solid, not turned into a stack of cones.
    std::vector<Point> chords; // of a half ball on a cylinder
    for (int i = 0; i <= 90; ++i)
        chords.emplace_back(5 * std::sin(i * M_PI / 180), 5 - 5 * std::cos(i * M_PI / 180));
    chords.emplace_back(5, 20);
    EXPECT_EQ(Convert(PolyLine(chords)).GetCount(), 2);
}

TEST_F(ContourConversion, MakesChordsOfWideArcsOrRefusesThem) {
    // The arc starts at (4, 0) and sweeps 200 degrees, past the limit of 180. Its widest place is
    // 4 + 5 = 9, at height 5.
    const Contour ball = MakeContour({new Line({0, 0}, {4, 0}), new Arc({4, 5}, 5, 270, 200)});
    EXPECT_EQ(Thrown([&] { Convert(ball); }).message,
              u"Sweep angle more than 180 degrees is not supported in conversion");
    qxPrimitiveVector list = Convert(ball, 0, false);
    EXPECT_NEAR(MeasureRadius(list, 5), 9, 0.01);
    // A lone point is an element that the conversion refuses with an exception, rather than
    // skipping it.
    EXPECT_ANY_THROW(Convert(MakeContour({new cadcam::qx2dPoint<double>({1, 1})})));
}
