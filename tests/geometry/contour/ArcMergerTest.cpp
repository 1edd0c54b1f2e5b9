/*
 * Checks, in float and in double, that neighbouring arcs of one circle are joined into one arc and
 * that others stay apart. The fixture cuts a circle into arcs at given angles, MergeArcs gets them
 * as a contour, and the tests compare the number of elements, the ends, the sweep and the radius.
 * Whether the contour may begin somewhere else afterwards is up to the second argument of
 * MergeArcs.
 */
#include "geometry/contour/qx2dArcMerger.h"

#include <gtest/gtest.h>
#include <random>

using namespace cadcam;

namespace {

template<class T> class ArcMerger : public testing::Test {
protected:
    using Point = qxTPoint2d<T>;
    using Contour = qx2dContour<T>;

    T Random(double low, double high) { return T(std::uniform_real_distribution<>(low, high)(random)); }
    // Works in double and rounds once at the end, so float points lie as close to the circle as
    // they can.
    static Point PointAt(Point center, T radius, T angle) {
        return {T(center.x + double(radius) * std::cos(double(angle) * M_PI / 180)),
                T(center.y + double(radius) * std::sin(double(angle) * M_PI / 180))};
    }
    // Arcs one after another that end where the next one begins.
    static Contour CreateArcs(Point center, T radius, const std::vector<T>& angles, bool isClosed) {
        Contour contour;
        for (std::size_t i = 1; i < angles.size(); ++i) {
            // A closed contour ends at the very point where it starts. Computed from an angle 360
            // degrees further on, it could differ by rounding.
            const bool isLast = isClosed && i + 1 == angles.size();
            // The last argument is true for falling angles, that is, for arcs that run clockwise.
            contour.AddGeometry(misc::MakeAuto<qx2dArc<T>>(
                center, PointAt(center, radius, angles[i - 1]),
                PointAt(center, radius, isLast ? angles[0] : angles[i]), angles[i] < angles[i - 1]));
        }
        return contour;
    }
    static std::size_t CountMerged(const Contour& contour, bool keepStart = false) {
        return qx2dArcMerger::MergeArcs(contour, keepStart).GetElements().size();
    }

    std::mt19937 random{1};
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(ArcMerger, Precisions);

} // namespace

TYPED_TEST(ArcMerger, JoinsRunsOfOneCircle) {
    using T = TypeParam;
    int apart = 0;
    for (int i = 0; i < 2000; ++i) {
        const qxTPoint2d<T> center(this->Random(-100, 100), this->Random(-100, 100));
        const T radius = this->Random(1, 100), direction = i % 2 ? T(1) : T(-1);
        const bool isClosed = i % 3 == 0;
        std::vector<T> angles{this->Random(0, 360)};
        const int count = int(this->Random(2, 6));
        // At most 60 degrees are added at a time, so an open run stays below a full turn.
        for (int k = 0; k < count; ++k) angles.push_back(angles.back() + direction * this->Random(20, 60));
        // The last arc takes whatever the others leave of the circle: after steps of 30 and 50 it
        // sweeps 280 degrees.
        if (isClosed) angles.back() = angles.front() + direction * 360;
        const auto contour = this->CreateArcs(center, radius, angles, isClosed);
        // The start is kept, so that the ends can be compared exactly below.
        const auto merged = qx2dArcMerger::MergeArcs(contour, true);
        if (merged.GetElements().size() > 1) {
            // Rounded points may keep a run from being joined, which is accepted in fewer than 20
            // of the 2000 rounds.
            ++apart;
            continue;
        }
        // The cast to a reference throws if the remaining element is no arc.
        const auto& arc = dynamic_cast<const qx2dArc<T>&>(*merged.GetElements().front());
        EXPECT_EQ(arc.GetStartPoint(), contour.GetStartPoint());
        EXPECT_EQ(arc.GetEndPoint(), contour.GetEndPoint());
        EXPECT_NEAR(arc.GetSweepAngle(), angles.back() - angles.front(), sizeof(T) == 4 ? 0.05 : 1e-9);
        EXPECT_NEAR(arc.GetRadius(), radius, radius * (sizeof(T) == 4 ? 1e-4 : 1e-11));
    }
    EXPECT_LT(apart, 2000 * 0.01);
}

TYPED_TEST(ArcMerger, LeavesOtherArcsAlone) {
    using T = TypeParam;
    // The second arc returns over the first one, so one arc can't stand for both.
    auto contour = this->CreateArcs({0, 0}, 5, {0, 90, 45}, false); // and back
    EXPECT_EQ(this->CountMerged(contour), 2u);
    // Together they sweep 450 degrees, more than one arc can.
    contour = this->CreateArcs({0, 0}, 5, {0, 250, 450}, false); // more than a turn
    EXPECT_EQ(this->CountMerged(contour), 2u);
    contour = this->CreateArcs({0, 0}, 5, {0, 90, 180}, false);
    EXPECT_EQ(this->CountMerged(contour), 1u);
    // The same two arcs were joined above; an element between them keeps them apart.
    contour.EditElements().insert(std::next(contour.GetElements().begin()), misc::MakeAuto<qx2dLine<T>>());
    EXPECT_EQ(this->CountMerged(contour), 3u);
    qx2dContour<T> smooth; // one direction where they meet, but two radii
    // This arc ends at (5, 5) and the next one starts at (5.01, 5).
    smooth.AddGeometry(misc::MakeAuto<qx2dArc<T>>(qxTPoint2d<T>(0, 5), T(5), T(270), T(90)));
    smooth.AddGeometry(misc::MakeAuto<qx2dArc<T>>(qxTPoint2d<T>(0, 5), T(5.01), T(0), T(90)));
    EXPECT_EQ(this->CountMerged(smooth), 2u);
    // Both turn to the right, but the second one runs back from where they meet.
    const qx2dArc<T> there({T(-5.938), T(-5.12)}, T(4.169), T(241.67), -179),
        back({T(-3.055), T(2.395)}, T(3.932), T(255.74), T(-10.8));
    qx2dArc<T> merged;
    EXPECT_FALSE(qx2dArcMerger::IsPossibleToMergeArcs(there, back, T(0.07), merged));
}

// A half disc whose contour starts in the middle of the half circle.
TYPED_TEST(ArcMerger, MayMoveTheStart) {
    using T = TypeParam;
    auto contour = this->CreateArcs({0, 0}, 5, {45, 90, 180}, false);
    const qxTPoint2d<T> right = this->PointAt({0, 0}, 5, 0);
    contour.AddGeometry(misc::MakeAuto<qx2dLine<T>>(contour.GetEndPoint(), right));
    contour.AddGeometry(
        misc::MakeAuto<qx2dArc<T>>(qxTPoint2d<T>(0, 0), right, contour.GetStartPoint(), false));
    ASSERT_TRUE(contour.IsClosed());
    // With the start kept at 45 degrees, the arc from 0 to 45 can't join the one from 45 to 180
    // across it. Otherwise one half circle and the line remain.
    EXPECT_EQ(this->CountMerged(contour, true), 3u);
    const auto merged = qx2dArcMerger::MergeArcs(contour, false);
    EXPECT_EQ(merged.GetElements().size(), 2u);
    EXPECT_TRUE(merged.IsClosed());
}

TEST(ArcMergerPoints, FartherPointIsTheLastOfEquals) {
    using Points = std::vector<qxTPoint2d<double>>;
    // Both (3, 0) and (0, 3) are 3 away, and the later one wins.
    EXPECT_EQ(qx2dArcMerger::GetFartherPoint({0, 0}, Points{{1, 0}, {3, 0}, {0, 3}, {2, 0}}),
              Points::value_type(0, 3));
    EXPECT_THROW(qx2dArcMerger::GetFartherPoint({0, 0}, Points{}), misc::qxException);
}
