/*
 * Expands helixes about the z axis, with a tool pose at either end, into lists of moves and checks
 * these against the exact curve and the tolerances. The helpers build a helix, take the end
 * positions of a span from the helix itself, and pull the tool axes out of the result. One test
 * runs both expansion functions on random spans; the others pin down how the tool swings and how
 * many moves come out.
 */
#include "toolpath/HelixExpansion.h"

#include "geometry/core/qxVectorAngles.h"
#include "tests/Thrown.h"

#include <gtest/gtest.h>
#include <numbers>
#include <random>

using namespace cadcam;
using Point = qxTPoint3d<double>;
using Helix = qxTPHelixFit::Helix;
using misc::MakeAuto;
constexpr double Pi = std::numbers::pi, Degree = Pi / 180;

static Point PointAt(const Helix& helix, double angle) {
    const auto p = helix.GetPoint(angle);
    return {p[0], p[1], p[2]};
}

// About the z axis, from some height on.
static Helix MakeHelix(double radius, double sweep, double rise, double height = 0) {
    using Vector = mathdef::qxTVector3<double>;
    const geoDef::qxTijkCoordSystem3d<double> system(Vector(0, 0, height), Vector(1, 0, 0), Vector(0, 1, 0),
                                                     Vector(0, 0, 1));
    return Helix({radius, sweep, rise}, system);
}

static qxHelixSpan MakeSpan(const Helix& helix, const Point& firstAxis, const Point& lastAxis) {
    const auto moveAt = [&](double angle, const Point& axis, double feedrate) {
        return MakeAuto<qx5axMove>(qxCNCMove(PointAt(helix, angle), axis, feedrate, false, 0, 0));
    };
    // The feedrates differ so that a test can tell which one the expanded moves take over: it is
    // the 20 of the last move, even for the first one.
    return {helix, moveAt(0, firstAxis, 10), moveAt(helix.GetBaseGeometry3d().GetSweepAngle(), lastAxis, 20)};
}

static Point TurnAboutZ(const Point& p, double angle) {
    const double c = std::cos(angle), s = std::sin(angle);
    return {c * p.x - s * p.y, s * p.x + c * p.y, p.z};
}

static std::vector<Point> AxesOf(const qxCNCMoveList& moves) {
    std::vector<Point> axes;
    for (const qxCNCMovePtr& move : moves) axes.push_back(move->GetOrientation());
    return axes;
}

TEST(HelixExpansion, KeepsTolerancesAndEnds) {
    std::mt19937 random(5);
    std::uniform_real_distribution<double> unit(-1, 1);
    for (int round = 0; round < 300; ++round) {
        const double sweep = unit(random) * 15, angleTolerance = 5;
        const Helix helix = MakeHelix(20, sweep, unit(random) * 3, 7);
        // With z at 1 and x and y within 1, no axis leans more than about 55 degrees, so first and
        // last can't be opposite.
        const Point first = Point(unit(random), unit(random), 1).GetNormalized(),
                    last = Point(unit(random), unit(random), 1).GetNormalized();
        const qxHelixSpan span = MakeSpan(helix, first, last);
        for (const auto expand : {ExpandHelix, ExpandHelixByInterpolation}) {
            const qxCNCMoveList moves = expand(span, 0.01, angleTolerance);
            const std::vector<Point> axes = AxesOf(moves);
            EXPECT_LT((axes.front() - first).Length(), 1e-12);
            EXPECT_LT((axes.back() - last).Length(), 1e-12);
            EXPECT_LT((moves.back()->GetPosition() - span.last->GetPosition()).Length(), 1e-12);
            const double step = sweep / double(moves.size() - 1);
            // For radius 20 this is the height of the arc over its chord, the largest distance of
            // a straight move from the circle.
            EXPECT_LE(20 * (1 - std::cos(step / 2)), 0.01 + 1e-12);
            std::size_t i = 0;
            for (const qxCNCMovePtr& move : moves) {
                EXPECT_LT((move->GetPosition() - PointAt(helix, step * double(i))).Length(), 1e-12);
                EXPECT_EQ(move->GetFeedrate(), 20);
                // The turn is spread evenly over azimuths or chords, not over angles.
                EXPECT_LT(GetAngleBetween(axes[i ? i - 1 : 0], axes[i]), 1.5 * angleTolerance * Degree);
                ++i;
            }
        }
    }
}

TEST(HelixExpansion, ToolsSwingWithTheHelix) {
    const Point leaning = Point(1, -5, 10).GetNormalized();
    // The end axis alone doesn't tell the turn: after 5 * Pi it is the same as after Pi, yet the
    // tool has to make all two and a half turns with the helix.
    for (const double sweep :
         {0.5 * Pi, Pi, 1.001 * Pi, 1.5 * Pi, 5 * Pi, -0.5 * Pi, -Pi, -1.001 * Pi, -7 * Pi}) {
        const Helix helix = MakeHelix(10, sweep, 0.5, 3);
        const std::vector<Point> axes =
            AxesOf(ExpandHelix(MakeSpan(helix, leaning, TurnAboutZ(leaning, sweep)), 0.01, 5));
        for (std::size_t i = 0; i < axes.size(); ++i) {
            const double angle = sweep * double(i) / double(axes.size() - 1);
            ASSERT_LT((axes[i] - TurnAboutZ(leaning, angle)).Length(), 1e-12) << sweep;
        }
        if (std::abs(sweep) > 1.01 * Pi) continue;
        for (const Point& axis : AxesOf(ExpandHelix(MakeSpan(helix, leaning, leaning), 0.01, 5)))
            ASSERT_LT((axis - leaning).Length(), 1e-12) << sweep;
    }
}

TEST(HelixExpansion, TakesPlainWorkAndBadTolerances) {
    const Point up(0, 0, 1);
    const Helix quarter = MakeHelix(10, Pi / 2, 1, -5);
    const auto count = [&](double distanceTolerance) {
        return ExpandHelix(MakeSpan(quarter, up, up), distanceTolerance, 1).size();
    };
    // Radius 10 and tolerance 0.01 give a cosine of 1 - 0.01 / 10 = 0.999 for half a step. A step
    // is then about 0.0894, and a quarter turn takes 18 steps, that is 19 moves.
    EXPECT_EQ(count(0.01), 1 + std::size_t(std::ceil(Pi / 2 / (2 * std::acos(0.999)))));
    // A tolerance of zero would ask for endless steps, so the step stops shrinking at 1e-5.
    EXPECT_EQ(count(0), 1 + std::size_t(std::ceil(Pi / 2 / 1e-5)));
    // Without a sweep just the two ends remain, though their axes are 90 degrees apart.
    EXPECT_EQ(ExpandHelix(MakeSpan(MakeHelix(10, 0, 1), up, Point(1, 0, 0)), 0.01, 1).size(), 2u);
    EXPECT_EQ(MessageOf([] { SampleHelix(MakeHelix(10, 1e5, 0), 0); }), "The helix needs too many moves");
}
