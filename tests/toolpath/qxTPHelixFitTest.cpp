/*
 * Checks a section whose moves lie on a helix, which is built from a start move, an axis, a bulge
 * and a list of moves. Points computed from the helix itself are inserted as they are, moved aside
 * or tilted, to see that just those within the tolerances get in. Further tests cover which moves
 * may be added or erased, how the fit behaves inside a tool path that is copied and scaled, and
 * what the info getters read from it. Refusals are compared by their full message, and an empty
 * message stands for success.
 */
#include "geometry/core/qxVectorAngles.h"
#include "tests/Thrown.h"
#include "toolpath/qxHelixFitInfoGetter.h"
#include "toolpath/qxSectionFitInfoGetter.h"

#include <gtest/gtest.h>
#include <numbers>
#include <random>

using namespace cadcam;
using Point = qxTPoint3d<double>;
using Helix = qxTPHelixFit::Helix;
using misc::MakeAuto;
constexpr double Pi = std::numbers::pi;

static qxCNCMovePtr MoveTo(const Point& position, const Point& axis = {0, 0, 1}) {
    return MakeAuto<qxCNCMove>(position, axis, 0, false, 0, 0);
}

static Point PointAt(const Helix& helix, double angle) {
    const auto p = helix.GetPoint(angle);
    return {p[0], p[1], p[2]};
}

// The bulge is the tangent of a quarter of the sweep angle, so 1 gives half a turn and the sign
// gives the direction. The first move also serves as the start move.
static qxTPHelixFit MakeFit(const Point& start, const Point& axis, double bulge, const Point& end,
                            double distanceTolerance = 0.01) {
    const qxCNCMoveList moves = {MoveTo(start), MoveTo(end)};
    return qxTPHelixFit(moves.front(), axis, bulge, distanceTolerance, 1, moves.begin(), moves.end());
}

TEST(qxTPHelixFit, IsMadeFromArcAndHeight) {
    for (const double sign : {1, -1}) {
        const qxTPHelixFit fit = MakeFit({10, 0, 0}, {0, 0, 1}, sign, {-10, 0, 5});
        const auto& base = fit.GetHelix()->GetBaseGeometry3d();
        EXPECT_NEAR(base.GetRadius(), 10, 1e-12);
        EXPECT_NEAR(base.GetSweepAngle(), sign * Pi, 1e-12);
        // The rise takes the sign of the sweep, so that their product, the height, is 5 both ways:
        // -5 / Pi * -Pi = 5.
        EXPECT_NEAR(base.GetRisePerRadian(), sign * 5 / Pi, 1e-12);
        const Point middle = PointAt(*fit.GetHelix(), sign * Pi / 2);
        EXPECT_TRUE(middle.IsEqualTol({0, 10 * sign, 2.5}, 1e-12)) << ToAnsi(middle.ToString());
    }
    const qxCNCMoveList none;
    EXPECT_EQ(MessageOf([&] {
                  qxTPHelixFit(MoveTo({}), {0, 0, 1}, 1, 1, 1, none.begin(), none.end());
              }),
              "cadcam::qxTPHelixFit::qxTPHelixFit: Invalid helix fit parameters, empty list of points is not "
              "allowed");
}

// Far from the origin, in both directions, flat and steep, with up to ten turns.
TEST(qxTPHelixFit, AcceptsItsOwnPointsOnly) {
    std::mt19937 random(4);
    std::uniform_real_distribution<double> unit(-1, 1);
    const auto randomPoint = [&] { return Point(unit(random), unit(random), unit(random)); };
    const std::string refused =
        "cadcam::qxTPHelixFit::InsertMove: Move insertion does not approximate anymore to "
        "the helix parameters";
    for (int round = 0; round < 5000; ++round) {
        const Point axis = randomPoint().GetNormalized(), start = randomPoint() * 50000;
        const double rise = round % 3 == 0 ? 0 : unit(random) * 20;
        const Point end = start + 10 * GetNormalToVector(axis) + rise * axis;
        qxTPHelixFit::HelixPtr helix = MakeFit(start, axis, unit(random) * 2, end).GetHelix();
        if (round % 3 == 1) { // more turns than an arc has
            // Up to ten turns either way, rising by 1 to 3 per radian, which keeps neighbouring
            // turns at least 6.28 apart.
            const geoDef::qxTHelixBase<double> longer(10, 20 * Pi * unit(random), 2 + unit(random));
            helix = MakeAuto<Helix>(longer, *helix->GetCoordSystem());
        }
        const double sweep = helix->GetBaseGeometry3d().GetSweepAngle();
        const Point firstAxis = randomPoint().GetNormalized(),
                    lastAxis = (firstAxis + 0.5 * randomPoint()).GetNormalized();
        const auto axisAt = [&](double part) { return (1 - part) * firstAxis + part * lastAxis; };
        const auto moveAt = [&](double part) { return MoveTo(PointAt(*helix, part * sweep), axisAt(part)); };

        // The chords between neighbours have to stay within the tolerance, too.
        const double step = std::sqrt(0.01 / helix->GetBaseGeometry3d().GetRadius()) / std::abs(sweep);
        // For a step below a third this gives a part from step to 1 - 2 * step, so both neighbours
        // stay between the ends and in order.
        const double part = step + (1 - 3 * step) * std::abs(unit(random));
        const qxCNCMoveList moves = {moveAt(0), moveAt(part - step), moveAt(part + step), moveAt(1)};
        qxTPHelixFit fit(moves.front(), helix, 0.01, 1, moves.begin(), moves.end());
        const auto insert = [&](double aside, double tilt) {
            const Point place = PointAt(*helix, part * sweep) + aside * axis, direction = axisAt(part);
            return MessageOf([&] {
                // Goes in between the two neighbours, which relies on the fit still having its
                // four moves. The refused insertions come first and must leave the list as it was.
                fit.InsertMove(std::next(fit.begin(), 2),
                               MoveTo(place, direction + tilt * GetNormalToVector(direction)));
            });
        };
        // The offset along the axis counts in full: at radius 10 and a rise of 3 per radian the
        // move is only about 0.0097 from the curve, yet it has to be refused.
        ASSERT_EQ(insert(0.0101, 0), refused);
        // Turns the tool by at least 1.7 degrees, with 1 allowed.
        ASSERT_EQ(insert(0, 0.03), refused);
        ASSERT_EQ(insert(0, 0), "") << "round " << round << ", sweep " << sweep;
    }
}

// A tool that tilts along an almost full circle, whose heights tell nothing but the host's rounding.
TEST(qxTPHelixFit, KnowsWhereOnItsOnlyTurnMovesAre) {
    const Point firstAxis(0, 0, 1), lastAxis = Point(0.5, 0, 1).GetNormalized();
    for (const double height : {0., 1e-6, 0.004})
        for (const double sweep : {6.2, -6.2, 1.5}) {
            const geoDef::qxTHelixBase<double> base(10, sweep, height / sweep);
            const auto helix = MakeAuto<Helix>(
                base, *MakeFit({10, 0, 0}, {0, 0, 1}, 1, {-10, 0, 0}).GetHelix()->GetCoordSystem());
            const auto moveAt = [&](double part) {
                Point place = PointAt(*helix, part * sweep);
                // Gives the first half the height of the end and the second half that of the
                // start. Within the tolerance of 0.01 this is no error, but whoever looked up a
                // move by its height would expect the tilt of the wrong end. With a sweep of 6.2
                // both ends also nearly meet, so the angle has to be told apart there.
                place.z = part > 0.5 ? 0 : height;
                return MoveTo(place, (1 - part) * firstAxis + part * lastAxis);
            };
            for (const double part : {0.01, 0.3, 0.7, 0.99}) {
                const qxCNCMoveList moves = {moveAt(0), moveAt(part - 0.005), moveAt(part + 0.005),
                                             moveAt(1)};
                qxTPHelixFit fit(moves.front(), helix, 0.01, 1, moves.begin(), moves.end());
                EXPECT_EQ(MessageOf([&] { fit.InsertMove(std::next(fit.begin(), 2), moveAt(part)); }), "")
                    << height << ", " << sweep << ", " << part;
            }
        }
}

TEST(qxTPHelixFit, KeepsItsEnds) {
    qxTPHelixFit fit = MakeFit({10, 0, 0}, {0, 0, 1}, 0.01, {9.99, 0.4, 0}, 0.1);
    const auto first = *fit.begin(), last = *std::prev(fit.end());
    const auto a = MoveTo(PointAt(*fit.GetHelix(), 0.01)), b = MoveTo(PointAt(*fit.GetHelix(), 0.02));
    fit.AddMove(b);
    fit.AddMoveAtFront(a);
    // Added moves go inside the ends: AddMove puts b before the last move and AddMoveAtFront puts
    // a after the first.
    EXPECT_EQ(fit.GetMoves(), (qxCNCMoveList{first, a, b, last}));
    EXPECT_TRUE(fit.IsRunOnHelix(fit.begin(), fit.end()));
    const qxCNCMoveList corner = {first, MoveTo(PointAt(*fit.GetHelix(), 1))};
    // At an angle of 1 the point is far beyond the sweep of about 0.04 but on the same helix, so
    // alone it passes. Together with the first move the chord counts too, and it leaves the arc by
    // 10 * (1 - cos 0.5), about 1.2.
    EXPECT_TRUE(fit.IsRunOnHelix(std::next(corner.begin()), corner.end()));
    EXPECT_FALSE(fit.IsRunOnHelix(corner.begin(), corner.end()));
    const std::string beforeFirst =
        "cadcam::qxTPHelixFit::InsertMove: Moves can not be inserted before the first move of the helix";
    EXPECT_EQ(MessageOf([&] { fit.InsertMove(fit.begin(), a); }), beforeFirst);
    // Both calls need a first and a last move to go between, so they fail with one move left as
    // well as with none.
    for (int movesLeft : {1, 0}) {
        fit.EraseMoves(std::next(fit.begin(), movesLeft), fit.end());
        EXPECT_EQ(MessageOf([&] { fit.AddMove(a); }), beforeFirst);
        EXPECT_EQ(MessageOf([&] { fit.AddMoveAtFront(a); }), beforeFirst);
    }
    EXPECT_EQ(
        MessageOf([&] { fit.GetHelix(); }),
        "cadcam::qxTPHelixFit::GetHelix: Invalid helix fit parameters, empty list of points is not allowed");
}

TEST(qxTPHelixFit, StaysAsItIsInToolPaths) {
    qxToolPath toolPath(measures::qxMetric);
    toolPath.PrepareForInsertion();
    const auto contour = MakeAuto<qxTPContour>();
    contour->GetChildren().push_back(MakeAuto<qxTPHelixFit>(MakeFit({10, 0, 0}, {0, 0, 1}, 1, {-10, 0, 5})));
    toolPath.GetChildren().front()->PrepareForInsertion();
    toolPath.GetChildren().front()->GetChildren().front()->GetChildren().push_back(contour);
    toolPath.AddMove(MoveTo({}));
    // The new move gets a section of its own behind the fit instead of being added to it.
    EXPECT_EQ(contour->GetChildren().size(), 2u);
    EXPECT_EQ(contour->GetChildren().front()->GetMoves().size(), 2u);

    qxToolPath copy(measures::qxMetric);
    copy.DeepCopy(toolPath);
    EXPECT_EQ(copy, toolPath);
    // Walks down to the first section of the first contour; the cast to a reference throws if that
    // is no helix fit.
    const auto& helixFit = [](const qxToolPath& t) -> qxTPHelixFit& {
        return dynamic_cast<qxTPHelixFit&>(
            *t.begin().GetChildIterator().GetChildIterator().GetChildIterator().GetChild());
    };
    EXPECT_FALSE(helixFit(copy).GetHelix() == helixFit(toolPath).GetHelix());
    EXPECT_FALSE(helixFit(copy).GetHelix()->GetCoordSystem() ==
                 helixFit(toolPath).GetHelix()->GetCoordSystem());
    copy.Scale(measures::qxMetric, 2);
    EXPECT_EQ((*copy.begin())->GetPosition(), Point(20, 0, 0));
    // Scaling reaches the moves of the path but not the start move kept by the fit, so the two
    // differ until the path is scaled back.
    EXPECT_EQ(helixFit(copy).GetStartMove()->GetPosition(), Point(10, 0, 0));
    copy.Scale(measures::qxMetric, 0.5);
    EXPECT_EQ(copy, toolPath);
    // Only the rise changes, from 5 / Pi to 1, so equality has to look at the helix and not just
    // at the moves.
    helixFit(copy).GetHelix()->SetBaseGeometry({10, Pi, 1});
    EXPECT_FALSE(copy == toolPath);

    // Also when nothing is left on the helix.
    helixFit(toolPath).EraseMoves(helixFit(toolPath).begin(), helixFit(toolPath).end());
    // Copying and comparing must do without GetHelix, which throws for an empty fit.
    copy.DeepCopy(toolPath);
    EXPECT_EQ(copy, toolPath);
}

TEST(qxHelixFitInfoGetter, DescribesHelix) {
    const Point tilted = Point(0, 1, 1).GetNormalized();
    const qxCNCMoveList moves = {MoveTo({10, 0, 0}), MoveTo({-10, 0, 5}, tilted)};
    for (const double bulge : {1, -1}) {
        const qxTPHelixFit fit(moves.front(), {0, 0, 1}, bulge, 1, 1, moves.begin(), moves.end());
        const qxHelixFitInfoGetter info(fit);
        const auto isNear = [](const Point& a, const Point& b) { return a.IsEqualTol(b, 1e-12); };
        EXPECT_TRUE(isNear(info.GetStartPoint(), {10, 0, 0}));
        EXPECT_TRUE(isNear(info.GetEndPoint(), {-10, 0, 5}));
        EXPECT_TRUE(isNear(info.GetCenter(), {}));
        EXPECT_TRUE(isNear(info.GetAxis(), {0, 0, 1}));
        EXPECT_EQ(info.GetStartOrientation(), Point(0, 0, 1));
        EXPECT_EQ(info.GetEndOrientation(), tilted);
        EXPECT_NEAR(info.GetHeight(), 5, 1e-12);
        EXPECT_NEAR(info.GetSweepAngle(), bulge * Pi, 1e-12);

        qxSectionFitInfoGetter copier(true);
        EXPECT_EQ(MessageOf([&] { copier.GetHelix(); }),
                  "cadcam::qxTPSection::qxSectionFitInfoGetter::GetHelix: Helix is not initialized!");
        fit.AcceptVisitor(copier);
        EXPECT_EQ(*copier.GetHelix()->GetHelix(), *fit.GetHelix());
        // Equal in value but another object, so the copier's helix can be changed without touching
        // the fit.
        EXPECT_FALSE(copier.GetHelix()->GetHelix() == fit.GetHelix());
    }
    // Braces are needed, since with parentheses the statement would declare a function instead of
    // making a getter.
    EXPECT_EQ(Thrown([] { qxHelixFitInfoGetter{qxTPPolyLineFit()}; }).code, 2247u);
}
