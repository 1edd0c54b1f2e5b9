/*
 * Checks the classes of moves: how they are built, compared, visited, marked and interpolated.
 * Much of it concerns six-axis moves, whose side direction is perpendicular to the tool axis and
 * can also be given as an angle; a move may do without a side, and then has NoAngle. The random
 * tests compare the conversion with an independent formula and walk through interpolated moves in
 * small steps to find jumps.
 */
#include "tests/Thrown.h"
#include "toolpath/MoveInterpolation.h"
#include "toolpath/qxMoveMarker.h"
#include "toolpath/qxMoveVisitors.h"
#include "toolpath/qxMovesCompMethods.h"

#include <gtest/gtest.h>
#include <numbers>
#include <random>

using namespace cadcam;
using Point = qxTPoint3d<double>;
using misc::MakeAuto;
constexpr double Pi = std::numbers::pi;

// Three normal deviates favour no direction, so the normalized vector is spread evenly over the
// sphere.
static Point RandomUnit(std::mt19937& random) {
    std::normal_distribution<double> normal;
    return Point(normal(random), normal(random), normal(random)).GetNormalized();
}

static qx6axMove SixAxis(const Point& axis, const Point& side) {
    return qx6axMove(qxCNCMove({}, axis, 0, false, 0, 0), side);
}

static double Distance(const Point& a, const Point& b) {
    return (a - b).Length();
}

TEST(qx6axMove, AngleIsAzimuthOfUprightSide) {
    std::mt19937 random(1);
    std::uniform_real_distribution<double> angles(-Pi, Pi);
    const Point up(0, 0, 1);
    for (int i = 0; i < 2000; ++i) {
        const Point axis = RandomUnit(random), hinge = Cross(up, axis);
        const double angle = angles(random);
        const Point flat(std::cos(angle), std::sin(angle), 0), turned = Cross(hinge, flat);
        // The expected side is flat, turned by the smallest rotation that takes up to axis. For
        // axis x and angle 0, hinge is y, turned is -z and the last term is -x, which leaves (0,
        // 0, -1). The divisor 1 + axis.z nears zero for axes close to -z, which magnifies
        // rounding.
        const Point side = qx6axMove::SideFromAngle(axis, angle);
        ASSERT_LT(Distance(side, flat + turned + Cross(hinge, turned) / (1 + axis.z)), 1e-9);
        ASSERT_NEAR(qx6axMove::AngleFromSide(axis, side), angle, 1e-12);
    }
    // For an axis straight down the smallest rotation isn't unique; here side x has the angle 0. A
    // side of length zero has no angle.
    EXPECT_EQ(qx6axMove::AngleFromSide({0, 0, -1}, {1, 0, 0}), 0);
    EXPECT_EQ(qx6axMove::AngleFromSide({0, 0, 2}, {}), qx6axMove::NoAngle);
    EXPECT_EQ(qx6axMove().GetSide(), Point());
}

TEST(qx6axMove, RefusesBadSides) {
    const Point z(0, 0, 1), x(1, 0, 0);
    EXPECT_EQ(MessageOf([&] { SixAxis(z * 2, x); }), "up not normalized");
    EXPECT_EQ(MessageOf([&] { SixAxis(z, x * 2); }), "side not normalized");
    EXPECT_EQ(MessageOf([&] { SixAxis(z, (x + z).GetNormalized()); }), "up and side don't have right angle");
    EXPECT_EQ(MessageOf([&] { qx6axMove::SideFromAngle(z, 3.2); }), "angle bigger than pi");
    EXPECT_EQ(MessageOf([&] { qx6axMove::SideFromAngle(z, -3.2); }), "angle smaller than -pi");
    // An empty text means that nothing was thrown: -Pi itself is still in range.
    EXPECT_EQ(MessageOf([&] { qx6axMove::SideFromAngle(z, -Pi); }), "");
}

TEST(qx6axMove, KeepsSideWhenTilted) {
    qx6axMove move = SixAxis({0, 0, 1}, {1, 0, 0});
    // The new axis is normalized, and the side tilts along with it so that the two stay
    // perpendicular.
    move.SetOrientation({1, 0, 1});
    EXPECT_LT(Distance(move.GetOrientation(), Point(1, 0, 1) / std::sqrt(2)), 1e-15);
    EXPECT_LT(Distance(move.GetSide(), Point(1, 0, -1) / std::sqrt(2)), 1e-15);
    EXPECT_EQ(Thrown([&] { move.SetOrientation({}); }).code, 2189u);
    qx6axMove free;
    free.SetOrientation({0, 3, 0});
    EXPECT_EQ(free.GetOrientation(), Point(0, 1, 0));
    EXPECT_EQ(free.GetAngle(), qx6axMove::NoAngle);
}

TEST(qxMovesCompMethods, ComparesMovesOfOneKind) {
    const qxCNCMove plain({1, 2, 3}, {0, 0, 1}, 100, false, 0, 5);
    const qx5axMove five(plain);
    const auto changed = [&](auto change) {
        qxCNCMove move = plain;
        change(move);
        return move;
    };
    const qxCNCMove other = changed([](auto&m) { m.SetMoveType(MOVE_OFFSET); }),
                    faster = changed([](auto&m) { m.SetFeedrate(100 + 2e-12); }),
                    longAxis = changed([](auto&m) {
                        m.SetOrientation({0, 0, 2});
                    }),
                    aside = changed([](auto&m) {
                        m.SetPosition({1, 2, 3.25});
                    });
    // The last argument tells whether the auxiliary data are in use; if not, they don't count in
    // the comparison.
    const qx5axMove withPoint(plain, {7, 0, 0}, {}, 1, true), unusedPoint(plain, {7, 0, 0}, {}, 1, false);
    const qx6axMove six(five, 0.), freeSix(five, qx6axMove::NoAngle);
    struct Case {
        const qxCNCMove &a, &b;
        bool equal, samePlace;
    };
    const qx5axMarkedMove marked(five, MakeAuto<qxGenericMarkers>());
    const qx3axMove threeAxis({1, 2, 3}, {0, 0, 1}, 100, false, 0, 5);
    // Compare ignores the move type, but not a feedrate off by 2e-12 or an axis of another length.
    // ExactCompare looks at the poses, and its distance limit is exclusive: 0.25 apart fails at
    // 0.25 and passes at 0.2500001. Moves of different classes fail both, except that a marked
    // five-axis move may meet a plain one.
    const Case cases[] = {{plain, other, true, true},        {plain, faster, false, true},
                          {plain, longAxis, false, true},    {plain, aside, false, false},
                          {plain, five, false, false},       {plain, threeAxis, false, false},
                          {five, marked, true, true},        {marked, five, true, true},
                          {five, six, false, false},         {six, six, true, true},
                          {five, withPoint, false, true},    {five, unusedPoint, true, true},
                          {threeAxis, threeAxis, true, true}};
    for (const Case& c : cases) {
        EXPECT_EQ(qxMovesCompMethods::Compare(c.a, c.b), c.equal) << &c - cases;
        EXPECT_EQ(qxMovesCompMethods::ExactCompare(c.a, c.b, 0.25, 0.99), c.samePlace) << &c - cases;
    }
    EXPECT_TRUE(qxMovesCompMethods::ExactCompare(plain, aside, 0.2500001, 0.99));
    EXPECT_TRUE(qxMovesCompMethods::Compare(freeSix, freeSix));
    // Without a side there is no direction to compare, so this throws although Compare accepts the
    // same move. An axis of length zero ends the same way.
    EXPECT_EQ(Thrown([&] { qxMovesCompMethods::ExactCompare(freeSix, freeSix, 1, 0); }).code, 2189u);
    const qx6axMove noAxis(qx5axMove(changed([](auto& m) { m.SetOrientation({}); })), 1.);
    EXPECT_EQ(Thrown([&] { qxMovesCompMethods::ExactCompare(noAxis, noAxis, 1, 0); }).code, 2189u);
    // The axes agree, but the sides are 1 radian apart, with a cosine of about 0.54.
    EXPECT_FALSE(qxMovesCompMethods::ExactCompare(six, qx6axMove(five, 1.), 1, 0.99));
}

TEST(qxCNCMoveVisitor, SeesMovesByTheirClass) {
    // Overriding one Visit hides the other overloads of the base class, and the using declaration
    // brings them back.
    struct FiveAxisOnly : qxCNCMoveVisitor {
        using qxCNCMoveVisitor::Visit;
        void Visit(const qx5axMove&) override {}
    } visitor;
    const qx5axMarkedMove marked(qx5axMove(), MakeAuto<qxGenericMarkers>());
    qx5axMove().AcceptVisitor(visitor);
    EXPECT_EQ(Thrown([&] { qx6axMove().AcceptVisitor(visitor); }).code, 2022u);
    // A marked move is also a five-axis move, yet it doesn't fall back on that overload.
    EXPECT_EQ(Thrown([&] { marked.AcceptVisitor(visitor); }).code, 2022u);

    const qxCNCMovePtr copy = DeepCopy(marked);
    EXPECT_EQ(dynamic_cast<qx5axMarkedMove&>(*copy).GetMarkers(), marked.GetMarkers());
    // Holds the kind of the move visited last, and 0 before the first visit. Asking for another
    // class throws, so a marked move isn't handed out as a five-axis one.
    qxMoveTypeAndDataVisitor data;
    EXPECT_EQ(data.GetType(), 0u);
    SixAxis({0, 0, 1}, {0, 1, 0}).AcceptVisitor(data);
    EXPECT_EQ(data.GetType(), 4u);
    EXPECT_EQ(data.Get6axMove().GetAngle(), Pi / 2);
    marked.AcceptVisitor(data);
    EXPECT_EQ(data.GetType(), 5u);
    EXPECT_EQ(MessageOf([&] { data.Get5axMove(); }), "Invalid Move Type");
}

TEST(qxCNCMove, TakesItsFieldsOneByOne) {
    const Point position(1, 2, 3), axis(0, 0, 1), point(4, 5, 6), vector(7, 8, 9), side(0, 1, 0);
    const qx5axMove five(position, axis, point, vector, 10, true, 11, true, 12, 13);
    // The class can't be deduced from the arguments, so the calls name it through operator(). The
    // last argument is the side, the angle or the markers.
    const auto make = [&]<class Move>(const auto& last) {
        return Move(position, axis, point, vector, 10, true, 11, true, 12, 13, last);
    };
    const auto bySide = make.operator()<qx6axMove>(side), byAngle = make.operator()<qx6axMove>(Pi / 2);
    EXPECT_EQ(static_cast<const qx5axMove&>(bySide), five);
    EXPECT_EQ(bySide, byAngle);
    EXPECT_EQ(bySide.GetAngle(), Pi / 2);
    const auto markers = MakeAuto<qxGenericMarkers>();
    const auto marked = make.operator()<qx5axMarkedMove>(markers);
    EXPECT_EQ(static_cast<const qx5axMove&>(marked), five);
    EXPECT_EQ(marked.GetMarkers(), markers);
}

TEST(qxMoveGenericMarker, OwnsItsObject) {
    // The value comes first, then the type. Type 4 belongs to markers that hold an object, so a
    // number can't take it, neither through SetType nor in the constructor.
    const qxMoveGenericMarker number(7, 3), object(std::make_unique<qxToolPathDifferenceMarker>());
    qxMoveGenericMarker copy(number);
    EXPECT_EQ(copy, number);
    copy = object;
    EXPECT_EQ(copy.GetType(), 4u);
    EXPECT_FALSE(copy == object);
    // Copying clones the object. As the value of such a marker is the address of its object, a
    // copy is unequal to its source.
    EXPECT_NE(copy.GetMarker(), object.GetMarker());
    EXPECT_EQ(copy.GetValue(), reinterpret_cast<std::uintptr_t>(copy.GetMarker()));
    EXPECT_THROW(copy.SetType(1), misc::qxException);
    EXPECT_THROW(copy.SetValue(1), misc::qxException);
    copy = number;
    EXPECT_EQ(copy.GetMarker(), nullptr);
    EXPECT_THROW(copy.SetType(4), misc::qxException);
    EXPECT_THROW(qxMoveGenericMarker(1, 4), misc::qxException);

    qx5axMarkedMove move;
    move.AddMarker(MakeAuto<qxMoveGenericMarker>(number));
    EXPECT_EQ(move.GetMarkers()->size(), 1u);
}

TEST(MoveInterpolation, WeighsMoves) {
    const qxCNCMove plain1({0, 0, 0}, {0, 0, 1}, 10, false, 1, 2),
        plain2({4, 0, 0}, {1, 0, 0}, 20, true, 3, 4);
    const auto five = [](const qxCNCMove& move, std::uint64_t id, bool flag) {
        return MakeAuto<qx5axMove>(move, Point(2, 0, 0), Point(0, 4, 0), id, flag);
    };
    const auto middle =
        InterpolateMoves({MakeAuto<qxCNCMove>(plain1), MakeAuto<qxCNCMove>(plain2)}, 0.5, 0.5);
    // Position, axis and the last field are weighed, the latter as (2 + 4) / 2 = 3. Feedrate,
    // rapid flag and the fifth field come from the second move; weighed, the fifth would be 2.
    EXPECT_EQ(*middle, qxCNCMove({2, 0, 0}, Point(1, 0, 1).GetNormalized(), 20, true, 3, 3));

    // Step 1 of 4 gives the second move a weight of 0.25, so x is 0.25 * 4 = 1. The ids 7 and 9
    // differ, which leaves 0.
    const qxCNCMovePtr quarter = InterpolateMoveAt(1, 4, {five(plain1, 7, true), five(plain2, 9, true)});
    EXPECT_EQ(quarter->GetPosition(), Point(1, 0, 0));
    const auto& withData = dynamic_cast<qx5axMove&>(*quarter);
    EXPECT_TRUE(withData.HasAuxiliaryData());
    EXPECT_EQ(withData.GetAuxiliaryId(), 0u);
    EXPECT_EQ(withData.GetAuxiliaryVector(), Point(0, 4, 0));
    // Both moves need auxiliary data for the result to have them; otherwise the vector is z.
    const qx5axMove without(0.5, *five(plain1, 7, true), 0.5, *five(plain2, 7, false));
    EXPECT_FALSE(without.HasAuxiliaryData());
    EXPECT_EQ(without.GetAuxiliaryVector(), Point(0, 0, 1));

    const auto interpolate = [](const qxCNCMovePtr& a, const qxCNCMovePtr& b) {
        return Thrown([&] { InterpolateMoves({a, b}, 0.5, 0.5); });
    };
    // At equal weights this axis cancels the upward one of a default move, and a sum of zero can't
    // be normalized.
    const auto down = MakeAuto<qxCNCMove>(Point(), Point(0, 0, -1), 0, false, 0, 0);
    EXPECT_EQ(interpolate(MakeAuto<qxCNCMove>(), MakeAuto<qx3axMove>()).message, "Mixed move type defined");
    EXPECT_EQ(interpolate(MakeAuto<qx6axMove>(), MakeAuto<qx6axMove>()).message, "Undefined move type");
    EXPECT_EQ(interpolate(MakeAuto<qxCNCMove>(), down).code, 2189u);
    EXPECT_EQ(interpolate(MakeAuto<qxCNCMove>(), nullptr).message, "Accessing QX_NULL pointer");
}

// Whatever the poses, the tool starts and ends as the moves say and doesn't jump on the way.
TEST(MoveInterpolation, SixAxisToolsArriveSteadily) {
    const Point x(1, 0, 0), y(0, 1, 0), z(0, 0, 1);
    std::vector<std::pair<qx6axMove, qx6axMove>> pairs = {
        {SixAxis(z, x), SixAxis(z, x)},      {SixAxis(z, x), SixAxis(z, y)},
        {SixAxis(z, x), SixAxis(z, x * -1)}, {SixAxis(z, x), SixAxis(x, y)},
        {SixAxis(z, x), SixAxis(x, z)},      {SixAxis(z, x), SixAxis(x, z * -1)},
        {SixAxis(z, x), SixAxis(y, x)},      {SixAxis(z, x), SixAxis(y, x * -1)}};
    std::mt19937 random(2);
    for (int i = 0; i < 500; ++i) {
        // tilted is axis turned about normal by angle, up to 0.006 * 499 = 2.994, just short of
        // opposite. The side paired with it is the reverse of the one carried along: at angle 0 it
        // is -side. The tool thus makes a half turn about itself while it tilts.
        const Point axis = RandomUnit(random), normal = Cross(axis, RandomUnit(random)).GetNormalized(),
                    side = Cross(normal, axis), anySide = Cross(axis, RandomUnit(random)).GetNormalized();
        const double angle = 0.006 * i;
        const Point tilted = axis * std::cos(angle) + side * std::sin(angle);
        pairs.emplace_back(SixAxis(axis, side), SixAxis(axis * -1, anySide));
        pairs.emplace_back(SixAxis(axis, side), SixAxis(tilted, Cross(tilted, normal).GetNormalized()));
    }
    for (const auto& [first, last] : pairs) {
        constexpr int steps = 400;
        Point before = first.GetSide();
        for (int i = 0; i <= steps; ++i) {
            const double part = double(i) / steps;
            const qx6axMove move(1 - part, first, part, last);
            // A half turn spread evenly over 400 steps moves the side by about 0.008 per step. The
            // limit of 0.5 leaves room for faster stretches, while a flip, a distance of 2, fails.
            ASSERT_LT(Distance(move.GetSide(), before), 0.5);
            before = move.GetSide();
            const qx6axMove* const end = i == 0 ? &first : i == steps ? &last : nullptr;
            if (!end) continue;
            ASSERT_LT(Distance(move.GetOrientation(), end->GetOrientation()), 1e-9);
            ASSERT_LT(Distance(move.GetSide(), end->GetSide()), 1e-9);
        }
    }
    const qx6axMove slow(qx5axMove(qxCNCMove({}, z, 10, false, 0, 0)), x),
        rapid(qx5axMove(qxCNCMove({}, z, 99, true, 0, 0)), x);
    // Feedrate and rapid flag come from the second move here as well.
    const qx6axMove between(0.5, rapid, 0.5, slow);
    EXPECT_EQ(between.GetFeedrate(), 10);
    EXPECT_FALSE(between.IsRapid());
    // One move without a side leaves the result without one.
    EXPECT_EQ(qx6axMove(0.5, slow, 0.5, qx6axMove()).GetAngle(), qx6axMove::NoAngle);
}
