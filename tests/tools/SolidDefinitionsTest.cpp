/*
 * Checks the solids that tool parts are made of: their boxes and heights, conversion between
 * units, comparison, extraction through visitors and the checks on their data. Short builders make
 * outlines, a one-triangle mesh and a swept block, and the tests wrap these in solids, often as
 * rows of a table that one loop walks through. Refused input is compared by the numeric codes that
 * GetFailures collects, or by the exception thrown. The tests build their own solids and share no
 * mutable state, so their order doesn't matter. The typed tests run once for float and once for
 * double.
 */
#include "tests/tools/Failures.h"
#include "tools/qxSolidDefinitionVisitors.h"
#include "tools/qxToolPartDefinition.h"

#include <gtest/gtest.h>
#include <limits>

using namespace cadcam;
using measures::qxInch;
using measures::qxMetric;

namespace {

using P2 = qxTPoint2d<double>;
using P3 = qxTPoint3d<double>;
using Box = qx3dBoundingBox<double>;
using Revolved = qxRevolvedSolidDefinition<double>;
using Extruded = qxExtrudedSolidDefinition<double>;
using Mesh = qxMeshSolidDefinition<double>;
using Wire = qxWireSolidDefinition<double>;
using Turning = qxTurningSolidDefinition<double>;
using ContourTurning = qxContourTurningSolidDefinition<double>;
using Part = qxHolderDefinition<double>;

qx2dContour<double> Outline(const std::vector<P2>& points) {
    return qx2dContour<double>(qx2dPolyLine<double>(points));
}
// The first point is repeated at the end because Outline joins just the points it gets. Without it
// the shape would have three sides and count as open.
qx2dContour<double> Rectangle(double width, double height) {
    return Outline({{0, 0}, {width, 0}, {width, height}, {0, height}, {0, 0}});
}
// Only the second and third corner index are written. The first relies on its default, which must
// be 0 for the box from (0, 0, 1) to (3, 4, 6) that the tests expect.
qxTMesh<double> Triangle(std::int32_t units) {
    qxTMesh<double>::Triangle triangle;
    triangle.point[1] = 1;
    triangle.point[2] = 2;
    return qxTMesh<double>({{0, 0, 1}, {3, 0, 1}, {0, 4, 6}}, {triangle}, units);
}
// The sweep of -3 is given in the profile's own frame, where z runs along the plane normal. With
// the normal (0, 1, 0) the 10 by 4 outline spans x and z and the sweep takes y from 0 to -3; an
// offset of 2 moves that range to -1..2.
Extruded Block(const P3& normal, double offset = 0) {
    qxExtrudedContourProfile<double> profile;
    profile.contours = {Rectangle(10, 4)};
    profile.planeNormal = qx3dPoint<double>(normal);
    profile.planeOffset = offset;
    return Extruded(profile, qx3dPoint<double>(0, 0, -3), qxMetric);
}

// The default tolerance only covers rounding, as after a unit conversion. Shapes that are
// approximated need a wider one from the caller.
void ExpectNear(const Box& actual, const Box& expected, double tolerance = 1e-12) {
    for (int i = 0; i < 3; ++i) {
        EXPECT_NEAR(actual.min[i], expected.min[i], tolerance);
        EXPECT_NEAR(actual.max[i], expected.max[i], tolerance);
    }
}

TEST(SolidDefinitions, Boxes) {
    constexpr double infinity = std::numeric_limits<double>::infinity();
    const std::vector<P2> cylinder{{5, 0}, {5, 20}};
    // Pointers to the base type let one loop ask every kind through the same interface. A solid
    // without a usable shape, such as a revolved one without a profile or a block with a slanted
    // normal, must give a default box and height 0. A negative wire length turns the wire
    // downwards, yet its height stays positive: -50 gives z from -50 to 0 and height 50.
    const struct {
        misc::qxAutoPointer<qxSolidDefinition<double>> solid;
        Box box;
        double height;
    } cases[] = {
        {CloneSolid<double>(Revolved(qx2dPolyLine<double>(cylinder), qxMetric)),
         {{-5, -5, 0}, {5, 5, 20}},
         20},
        {CloneSolid<double>(Revolved(qxMetric)), {}, 0},
        {CloneSolid<double>(Wire(0.2, 50, qxMetric, false)), {{-0.1, -0.1, 0}, {0.1, 0.1, 50}}, 50},
        {CloneSolid<double>(Wire(-0.2, -50, qxMetric, false)), {{-0.1, -0.1, -50}, {0.1, 0.1, 0}}, 50},
        {CloneSolid<double>(Mesh(Triangle(qxMetric))), {{0, 0, 1}, {3, 4, 6}}, 5},
        {CloneSolid<double>(Block({0, 1, 0})), {{0, -3, 0}, {10, 0, 4}}, 4},
        {CloneSolid<double>(Block({0, 1, 0}, 2)), {{0, -1, 0}, {10, 2, 4}}, 4},
        {CloneSolid<double>(Block({0, 0, 1})), {{0, 0, -3}, {10, 4, 0}}, 3},
        {CloneSolid<double>(Block({1, 0, 0})), {{-3, 0, 0}, {0, 10, 4}}, 4},
        {CloneSolid<double>(Block({0.5, 0.5, 0})), {}, 0},
        {CloneSolid<double>(Turning(qxMetric)), {{0, 0, 0}, {0, 10, 0}}, 10},
        {CloneSolid<double>(ContourTurning(Rectangle(10, 20), 3, 1, 0, qxMetric)),
         {{0, 0, 0}, {10, 3, 20}},
         3},
    };
    for (const auto& c : cases) {
        // The loop variable is a reference into the array, so the difference of addresses is the
        // row's index and names the failing row.
        SCOPED_TRACE(&c - cases);
        EXPECT_EQ(c.solid->GetBoundingBox(), c.box);
        EXPECT_EQ(c.solid->GetHeight(), c.height);
    }
    // The last flag makes the wire endless, and the length of 5 then has no effect on its box or
    // height.
    const Wire endless(1, 5, qxMetric, true);
    EXPECT_EQ(endless.GetBoundingBox().min.z, -infinity);
    EXPECT_EQ(endless.GetHeight(), infinity);
    // The 2D box of an empty profile has its maximum at 1e308, unlike the 3D box above, which
    // equals a default one. It can't be taken for a size.
    EXPECT_EQ(Revolved(qxMetric).Get2dBoundingBox().max, P2(1e308, 1e308));
}

// A profile may be given from the bottom or from the top, with an arc at its lowest point.
TEST(SolidDefinitions, ABallStandsOnItsPolygon) {
    qx2dContour<double> ball;
    // A half circle of radius 10 around (0, 10), given from its top (0, 20) down to (0, 0).
    ball.AddGeometry(misc::MakeAuto<qx2dArc<double>>(P2(0, 10), P2(0, 20), P2(0, 0), true));
    const Revolved solid(ball, qxMetric);
    // The arc is replaced by a polygon, whose widest point may fall slightly short of the radius,
    // hence the tolerance of 0.01. The height is exact because both ends of the arc are corners of
    // the polygon.
    ExpectNear(solid.GetBoundingBox(), {{-10, -10, 0}, {10, 10, 20}}, 0.01);
    EXPECT_DOUBLE_EQ(solid.GetHeight(), 20);
    EXPECT_EQ(solid.GetMaxX(), solid.GetBoundingBox().max.x);
    // The arc was given from the top, so a start at (0, 0) shows that the solid has turned its
    // contour round.
    EXPECT_EQ(solid.GetContour().GetStartPoint(), P2(0, 0));
}

// Every kind: converting a copy to inches and back leaves the original alone and loses nothing.
TEST(SolidDefinitions, CopiesChangeTheirUnitsAlone) {
    // The mesh enters its part by pointer. If a conversion worked on the shared mesh instead of a
    // copy, the comparison at the end of the test would show it.
    const auto mesh = misc::MakeAuto<qxTMesh<double>>(Triangle(qxMetric));
    const std::vector<Part> parts{Part(Revolved(Rectangle(10, 20), qxMetric)),
                                  Part(Block({0, 1, 0}, 2)),
                                  Part(Mesh(mesh)),
                                  Part(Wire(1, 20, qxMetric, false)),
                                  Part(Turning(qxMetric, 1, 8)),
                                  Part(ContourTurning(Rectangle(3, 4), 3, 0, 0, qxMetric))};
    for (const Part& part : parts) {
        SCOPED_TRACE(&part - parts.data());
        const Box box = part.GetSolidDefinition()->GetBoundingBox();
        // The assigned part starts in inches, so the assignment has to replace its units as well
        // as its solid.
        Part copy(part), assigned(qxInch);
        assigned = part;
        // Both copies go to inches and back. A length of 10 becomes about 0.3937 and must return
        // to 10 within the tolerance.
        for (Part* p : {&copy, &assigned}) {
            EXPECT_TRUE(*p == part);
            p->SetUnits(qxInch, false);
            ExpectNear(p->GetSolidDefinition()->GetBoundingBox(), Box(box.min / 25.4, box.max / 25.4));
            EXPECT_EQ(p->GetSolidDefinition()->GetUnits(), qxInch);
            // The copy still has the same physical size here, but different units are enough to
            // make parts unequal.
            EXPECT_FALSE(*p == part);
            // Asked while the copy is in inches: a solid shared between the two parts would show
            // the converted box here.
            EXPECT_EQ(part.GetSolidDefinition()->GetBoundingBox(), box);
            p->SetUnits(qxMetric, false);
            ExpectNear(p->GetSolidDefinition()->GetBoundingBox(), box);
        }
    }
    EXPECT_EQ(*mesh, Triangle(qxMetric)); // the host's own
}

TEST(SolidDefinitions, APartConvertsItsSolidByTheSolidsUnits) {
    Part part(qxMetric);
    part.AssignSolidDefinition(Revolved(Rectangle(1, 2), qxInch));
    EXPECT_EQ(part.GetUnits(), qxMetric);
    // The part is metric but its solid is in inches. The height of 2 becomes 2 * 25.4 = 50.8, so
    // the factor between the solid's units and the requested ones is applied, not the 2 passed in.
    part.Scale(qxMetric, 2);
    EXPECT_DOUBLE_EQ(part.GetHeight(), 50.8);
    part.Scale(qxInch, 1); // keeps the numbers
    EXPECT_DOUBLE_EQ(part.GetHeight(), 50.8);
    EXPECT_EQ(part.GetSolidDefinition()->GetUnits(), qxInch);
}

TEST(SolidDefinitions, Equality) {
    const Revolved cylinder(Rectangle(5, 20), qxMetric), wider(Rectangle(5.1, 20), qxMetric),
        inch(Rectangle(5, 20), qxInch);
    const Mesh mesh(Triangle(qxMetric));
    const Wire wire(1, 2, qxMetric, false);
    // The rows hold references. Brace initialisation of an aggregate keeps the temporaries bound
    // to them alive as long as the array, so the loop may still use them. Mixed kinds are asked in
    // both orders, since either solid may come first. Equal numbers in different units are
    // unequal, while turning holders of the same units compare equal even when one names its
    // types.
    const struct {
        const qxSolidDefinition<double>&a, &b;
        bool equal;
    } cases[] = {
        {cylinder, Revolved(Rectangle(5, 20), qxMetric), true},
        {cylinder, wider, false},
        {cylinder, inch, false},
        {cylinder, mesh, false},
        {mesh, cylinder, false},
        {mesh, Mesh(Triangle(qxMetric)), true},
        {wire, Wire(1, 2, qxMetric, true), false},
        {Block({0, 1, 0}), Block({0, 1, 0}, 2), true}, // the place doesn't count
        {Turning(qxMetric), Turning(qxMetric, 4, 8), true},
        {Turning(qxMetric), Turning(qxInch), false},
        {Turning(qxMetric), ContourTurning(qxMetric), false},
    };
    for (const auto& c : cases)
        EXPECT_EQ(qxSolidDefinitionComparer::AreEqual(c.a, c.b), c.equal) << &c - cases;
}

TEST(SolidDefinitions, ExtractorsTakeOneKind) {
    const Revolved cylinder(Rectangle(5, 20), qxInch);
    // The extractor keeps the last solid of its own kind. Another kind is reported as a failure
    // and must leave the kept solid as it was.
    qxRevolvedSolidExtractor extractor;
    cylinder.Accept(extractor);
    EXPECT_TRUE(extractor.GetDefinition() == cylinder);
    const misc::qxAutoPointer<qxSolidDefinition<double>> others[] = {
        CloneSolid<double>(Block({0, 1, 0})), CloneSolid<double>(Mesh(qxMetric)),
        CloneSolid<double>(Wire(1, 1, qxMetric, true)), CloneSolid<double>(Turning(qxMetric)),
        CloneSolid<double>(ContourTurning(qxMetric))};
    // In the order of the solids above. The code tells which kind was visited, not which extractor
    // refused it: a mesh extractor also answers a wire with 2173.
    const std::uint32_t codes[] = {2171, 2172, 2173, 2030, 3414};
    for (int i = 0; i < 5; ++i)
        EXPECT_EQ(GetFailures([&] { others[i]->Accept(extractor); }), std::vector{codes[i]});
    EXPECT_TRUE(extractor.GetDefinition() == cylinder);
    qxMeshSolidExtractor meshes;
    EXPECT_EQ(GetFailures([&] { cylinder.Accept(meshes); }), std::vector{2170u});
}

template<class T> class SolidExtractors : public testing::Test {};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(SolidExtractors, Precisions);

TYPED_TEST(SolidExtractors, HaveASolidBeforeTheirFirstVisit) {
    using T = TypeParam;
    // An extractor that has visited nothing must still return a valid definition. For a wire that
    // is an endless one of diameter and length 0.
    const qxSolidExtractor<qxWireSolidDefinition<T>> wires;
    EXPECT_TRUE(wires.GetDefinition() == qxWireSolidDefinition<T>(0, 0, qxMetric, true));
    const qxSolidExtractor<qxTurningSolidDefinition<T>> holders;
    EXPECT_EQ(holders.GetDefinition().GetThickness(), 10);
    EXPECT_EQ(holders.GetDefinition().GetParameterA(), 100);
    const qxSolidExtractor<qxRevolvedSolidDefinition<T>> profiles;
    EXPECT_TRUE(profiles.GetDefinition().GetContour().GetElements().empty());
    qxSolidExtractor<qxMeshSolidDefinition<T>> meshes;
    EXPECT_EQ(meshes.GetDefinition().GetMesh().GetTrianglesCount(), 0u);
    EXPECT_EQ(GetFailures([&] { wires.GetDefinition().Accept(meshes); }), std::vector{2173u});
}

TEST(MeshSolid, ItsMeshIsCopiedOut) {
    // The getter takes any solid, but one without a mesh doesn't change what it holds. Before the
    // first mesh it returns an empty metric one, afterwards the mesh of an earlier call, so the
    // result alone doesn't tell whether the solid had a mesh.
    qxMeshSolidDefinitionGetMesh<double> getter;
    const Wire wire(1, 1, qxInch, false);
    EXPECT_TRUE(getter.GetMesh(wire) == qxTMesh<double>(qxMetric));

    const Mesh solid(Triangle(qxInch));
    qxTMesh<double> copy = getter.GetMesh(solid);
    EXPECT_TRUE(copy == Triangle(qxInch));
    EXPECT_TRUE(getter.GetMesh(wire) == Triangle(qxInch)); // still the last one
    // Converting the returned mesh must not reach the one inside the solid.
    copy.SetUnits(qxMetric, false);
    EXPECT_TRUE(solid.GetMesh() == Triangle(qxInch));
}

TEST(ExtrudedSolid, OutlinesWithGapsAreClosed) {
    qx2dContour<double> open;
    // Each line ends 0.005 to the right of the corner where the next one starts: the first runs to
    // (10.005, 0), the second begins at (10, 0). The gaps are smaller than the 0.01 passed to the
    // constructor, so they are closed. The empty second contour is dropped.
    const std::vector<P2> corners{{0, 0}, {10, 0}, {10, 4}, {0, 4}};
    for (std::size_t i = 0; i < 4; ++i)
        open.AddGeometry(misc::MakeAuto<qx2dLine<double>>(corners[i], corners[(i + 1) % 4] + P2(0.005, 0)));
    const Extruded repaired({open, qx2dContour<double>()}, 0.01, 3, 0, qxMetric);
    ASSERT_EQ(repaired.GetProfile().contours.size(), 1u);
    EXPECT_TRUE(repaired.GetProfile().contours[0].IsClosed());
    ExpectNear(repaired.GetBoundingBox(), {{0, 0, 0}, {10, 3, 4}}, 0.01);
    // Four corners and the first one again, which closes the polyline.
    EXPECT_EQ(repaired.GetPolylineProfile().contours.at(0).GetPoints().size(), 5u);
}

TEST(ExtrudedSolid, KeepsItsPolylines) {
    using Points = std::vector<P2>;
    // Polylines that are handed over directly are kept as they are, even an open one or one of two
    // points. Only contours are turned into closed polylines.
    qxExtrudedPolylineProfile<double> given;
    given.planeOffset = 2;
    for (const Points& points : {Points{{0, 0}, {3, 0}, {3, 4}}, Points{{0, 0}, {1, 0}}})
        given.contours.emplace_back(points);
    Extruded solid(given, qx3dPoint<double>(0, 0, 1), qxMetric);
    // Copied before the conversions, so that the polylines must survive both copying and a change
    // of units and back.
    const Extruded copy(solid);
    solid.SetUnits(qxInch, false);
    solid.SetUnits(qxMetric, false);
    for (const Extruded* each : std::initializer_list<const Extruded*>{&solid, &copy}) {
        const auto& polylines = each->GetPolylineProfile();
        ASSERT_EQ(polylines.contours.size(), 2u); // neither closed nor left out
        EXPECT_EQ(polylines.contours[1].GetPoints().size(), 2u);
        EXPECT_NEAR(polylines.contours[0].GetPoints().at(2).y, 4, 1e-12);
        EXPECT_NEAR(polylines.planeOffset, 2, 1e-12);
    }

    qxExtrudedContourProfile<double> contours;
    for (const Points& points : {Points{{0, 0}, {3, 0}, {3, 4}}, Points{{0, 0}, {1, 0}}})
        contours.contours.push_back(Outline(points));
    // The new contours replace the polylines given before. The open triangle is closed by
    // repeating (0, 0), and the two-point outline is left out because it encloses nothing. The
    // contour profile itself still holds both.
    solid.SetProfile(contours);
    ASSERT_EQ(solid.GetPolylineProfile().contours.size(), 1u);
    EXPECT_EQ(solid.GetPolylineProfile().contours[0].GetPoints(), (Points{{0, 0}, {3, 0}, {3, 4}, {0, 0}}));
    EXPECT_EQ(solid.GetProfile().contours.size(), 2u);
}

TEST(MeshSolid, MayLoseItsMesh) {
    Mesh solid(Triangle(qxMetric));
    // A mesh solid can't be constructed from a null pointer, but its mesh can be taken away later.
    // After that, whatever needs the mesh throws, so callers have to check GetMeshPointer first.
    solid.SetMeshPointer({});
    EXPECT_FALSE(solid.GetMeshPointer());
    EXPECT_THROW(solid.GetBoundingBox(), misc::qxException);
    EXPECT_THROW(solid.SetUnits(qxInch, false), misc::qxException);
    EXPECT_THROW(Mesh(Mesh::MeshPointer()), misc::qxException);
}

TEST(ContourTurningSolid, RefusesOutlinesThatAreNone) {
    const auto create = [](const qx2dContour<double>& outline, double thickness = 1, std::uint32_t hand = 0,
                           std::uint32_t shank = 0) {
        return GetFailures([&] { ContourTurning(outline, thickness, hand, shank, qxMetric); });
    };
    using Codes = std::vector<std::uint32_t>;
    // No outline at all is accepted; one that is present has to be closed and free of crossings.
    EXPECT_EQ(create({}), Codes{});
    EXPECT_EQ(create(Rectangle(1, 2)), Codes{});
    EXPECT_EQ(create(Outline({{0, 0}, {1, 0}, {1, 1}})), Codes{3415});
    // Closed, but its two diagonals cross at (1, 1).
    EXPECT_EQ(create(Outline({{0, 0}, {2, 2}, {2, 0}, {0, 2}, {0, 0}})), Codes{3415});
    // Both numbers are out of place, yet only the hand is reported.
    EXPECT_EQ(create({}, 1, 2, 1), Codes{2266});
    EXPECT_EQ(create({}, 1, 0, 1), Codes{2259});
    EXPECT_EQ(create({}, 1, 0, 2), Codes{2265});
    // A thickness this small counts as none. NaN is refused too, although a plain comparison with
    // a limit is false for it.
    EXPECT_EQ(create({}, 1e-12), Codes{2036});
    EXPECT_EQ(create({}, std::nan("")), Codes{2036});
}

template<class T> class TurningParameters : public testing::Test {};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(TurningParameters, Precisions);

TYPED_TEST(TurningParameters, EachTypeHasDefaultsOfItsUnits) {
    using Record = qxTurningSolidDefinitionParameters<TypeParam>;
    int count = 0;
    // Both loops run past the valid numbers on purpose, so that the refusals are covered as well.
    for (std::uint32_t insertType = 0; insertType < 10; ++insertType)
        for (std::uint32_t type = 0; type < 12; ++type) {
            const auto failures = GetFailures([&] {
                Record metric(qxMetric, insertType, type), inch(qxInch, insertType, type);
                qxTurningSolidDefinition<TypeParam> holder(metric);
                // The inch defaults are rounded figures of their own, not converted ones: 3.94
                // inches are 100.076 mm, hence the wide tolerance.
                EXPECT_NEAR(inch.parameters[0] * 25.4, metric.parameters[0], 0.2);
                holder.Scale(qxInch, 1 / 25.4);
                for (int i = 0; i < 9; ++i) // lengths become those of the other units, angles stay
                    EXPECT_NEAR(holder.GetParameter(char('A' + i)), inch.parameters[i], 0.006)
                        << insertType << " " << type << " " << i;
                // Reached only when nothing above has thrown, so it counts the combinations that
                // have a meaning.
                ++count;
            });
            if (!failures.empty()) {
                EXPECT_EQ(failures, std::vector{insertType == 9 ? 2264u : 2267u});
            }
        }
    // 50 of the 120 combinations tried.
    EXPECT_EQ(count, 5 + 3 * 10 + 4 * 3 + 3);
    // Seven values are listed for nine places; the last two are zero. The holder made from units
    // alone has a thickness of 0.393, not the record's 0.39.
    const Record inch(qxInch, 0, 8);
    EXPECT_EQ(inch.parameters,
              (std::array<TypeParam, 9>{TypeParam(3.94), TypeParam(2.76), TypeParam(1.02), TypeParam(1.18),
                                        TypeParam(0.39), TypeParam(0.39), TypeParam(0.39)}));
    EXPECT_EQ(inch.thickness, TypeParam(0.39));
    EXPECT_EQ(qxTurningSolidDefinition<TypeParam>(qxInch).GetThickness(), TypeParam(0.393));
}

TYPED_TEST(TurningParameters, AreTakenOverUnchecked) {
    using Record = qxTurningSolidDefinitionParameters<TypeParam>;
    qxTurningSolidDefinition<TypeParam> holder(qxMetric);
    Record record(qxMetric, 1, 8);
    record.parameters = {1, 2, 3, 4, 5, 6, 7, 8, 9};
    record.thickness = 99;
    const auto expectHolder = [&](TypeParam thickness, const std::array<TypeParam, 9>& parameters) {
        EXPECT_EQ(holder.GetThickness(), thickness);
        for (int i = 0; i < 9; ++i) EXPECT_EQ(holder.GetParameter(char('A' + i)), parameters[i]) << i;
    };
    holder.SetParameters(record);
    EXPECT_EQ(holder.GetInsertType(), 1u);
    EXPECT_EQ(holder.GetType(), 8u);
    // The record's thickness of 99 isn't taken over; the holder keeps its 10.
    expectHolder(10, record.parameters);
    holder.Scale(qxMetric, 2);
    expectHolder(20, {2, 4, 6, 4, 10, 12, 7, 8, 9});

    // What has no meaning can't be scaled.
    for (const auto& [insertType, type, failure] : {std::array{9u, 0u, 2264u}, {1u, 7u, 2267u}}) {
        record.insertType = insertType;
        record.type = type;
        holder.SetParameters(record);
        EXPECT_EQ(GetFailures([&] { holder.Scale(qxMetric, 2); }), std::vector{failure});
        // A refused scaling leaves the parameters and the thickness as they were.
        expectHolder(20, record.parameters);
    }
}

TYPED_TEST(TurningParameters, AreCheckedInOrder) {
    // Each row changes one parameter of an otherwise valid record, and 0 stands for no failure.
    // The same letter has a different meaning from type to type: E = 30 gives 2274 for type 0 but
    // 2047 for type 8. Limits may be included, as 360 passes where 360.1 fails.
    const struct {
        std::uint32_t insertType, type;
        char parameter;
        double value;
        std::uint32_t failure;
    } cases[] = {
        {0, 0, 'A', 30, 2271},           {0, 0, 'D', 26, 2046},    {0, 0, 'F', 26, 2044},
        {0, 0, 'E', 30, 2274},           {0, 0, 'B', 0, 2268},     {0, 0, 'G', 1, 2040},
        {0, 1, 'E', 90.01, 2269},        {0, 1, 'E', 0, 2269},     {0, 3, 'F', 361, 2270},
        {0, 8, 'G', 30, 2048},           {0, 8, 'E', 30, 2047},    {1, 1, 'G', -1, 2056},
        {2, 5, 'D', 91, 2275},           {3, 8, 'D', 360.1, 2055}, {3, 8, 'D', 360, 0},
        {4, 0, 'D', 30, 2272},           {5, 1, 'F', 30, 2049},    {5, 1, 'F', 8, 2049},
        {7, 8, 'I', 91, 2054},           {8, 2, 'D', 100, 2273},   {8, 0, 'E', 90, 0},
        {8, 1, 'C', std::nan(""), 2268},
    };
    for (const auto& c : cases) {
        qxTurningSolidDefinitionParameters<TypeParam> record(qxMetric, c.insertType, c.type);
        record.parameters[c.parameter - 'A'] = TypeParam(c.value);
        const auto failures = GetFailures([&] { record.Validate(); });
        EXPECT_EQ(failures, c.failure ? std::vector{c.failure} : std::vector<std::uint32_t>()) << &c - cases;
    }
}

TYPED_TEST(TurningParameters, TellHowFarTheHolderReaches) {
    const auto boxOf = [](std::uint32_t insertType, std::uint32_t type) {
        return qxTurningSolidDefinitionHelper::Get2dBoundingBox(
            qxTurningSolidDefinition<TypeParam>(qxMetric, insertType, type));
    };
    const auto defaultsOf = [](std::uint32_t insertType, std::uint32_t type) {
        return qxTurningSolidDefinitionParameters<TypeParam>(qxMetric, insertType, type).parameters;
    };
    // The expected boxes are built from the defaults, so they hold in both precisions. The holder
    // reaches from -A to 0 in y; in x it takes B + C for the first and the larger of C and D for
    // the second.
    const auto groove = defaultsOf(8, 2), square = defaultsOf(3, 0);
    EXPECT_EQ(boxOf(8, 2), (qx2dBoundingBox<TypeParam>({0, -groove[0]}, {groove[1] + groove[2], 0})));
    EXPECT_EQ(boxOf(3, 0),
              (qx2dBoundingBox<TypeParam>({0, -square[0]}, {std::max(square[2], square[3]), 0})));
    // Insert type 1 with type 8 is a valid holder, but its reach isn't available, so callers have
    // to expect an exception.
    EXPECT_THROW(boxOf(1, 8), misc::qxException);
    EXPECT_THROW(boxOf(3, 10), misc::qxException);
}

} // namespace
