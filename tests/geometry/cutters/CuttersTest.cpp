/*
 * Checks the cutters, regions that remove the parts of 2D lines and arcs lying inside them. A
 * cutter reports what it leaves as a sorted list of parameters from 0 to 1, read in pairs as start
 * and end of a remaining piece. Random tests compare these lists, and whole contours trimmed with
 * several cutters, with a depth computed separately from the cutter's defining data. Hand-made
 * cases cover what random ones hardly hit: elements along a border, tangents, corners and empty
 * regions. The remaining tests check how cutters are created along outlines.
 */
#include "geometry/contour/qxGeometryEvaluator.h"
#include "geometry/contour/qxMinSquaredDistance.h"
#include "geometry/cutters/ParameterIntervals.h"
#include "geometry/cutters/qx2dArcStripCutter.h"
#include "geometry/cutters/qx2dCircleCutter.h"
#include "geometry/cutters/qx2dCutterUtils.h"
#include "geometry/cutters/qx2dRectangleCutter.h"
#include "geometry/cutters/qx2dTrapezeCutter.h"
#include "tests/Thrown.h"

#include <functional>
#include <gtest/gtest.h>
#include <random>

using namespace intersect;

namespace {

// Supplies random elements and cutters from one generator with a fixed seed. Each draw advances
// it, so an added or moved call changes the cases that follow.
template<class T> class Cutters : public testing::Test {
protected:
    using Point = qxTPoint2d<T>;
    using Line = qx2dLine<T>;
    using Arc = qx2dArc<T>;
    using Ptr = misc::qxAutoPointer<qx2dGeometry<T>>;
    using CutterPtr = misc::qxAutoPointer<qx2dCutter<T>>;
    // How deep a point lies in the region; negative outside.
    using Depth = std::function<double(const qxTPoint2d<double>&)>;
    static constexpr bool isFloat = std::is_same_v<T, float>;
    static constexpr double unclear = isFloat ? 1e-3 : 1e-8; // so near the border anything goes

    T Random(double low, double high) { return T(std::uniform_real_distribution<double>(low, high)(random)); }
    Point RandomPoint() { return {Random(-10, 10), Random(-10, 10)}; }
    Arc RandomArc() {
        // One arc in four is a full circle. The others stop at 350 degrees, clear of the change
        // from an open to a closed arc.
        Arc arc(RandomPoint(), Random(1, 8), Random(0, 360), random() % 4 ? Random(-350, 350) : T(-360));
        if (random() % 3 == 0) arc.Reverse();
        return arc;
    }
    Ptr RandomElement() {
        if (random() % 2) return misc::MakeAuto<Arc>(RandomArc());
        return misc::MakeAuto<Line>(RandomPoint(), RandomPoint());
    }

    // Returns a cutter together with a function for the depth in the same region. The depth is
    // calculated in double from the defining line or arc and doesn't ask the cutter, so the two
    // can be compared.
    std::pair<CutterPtr, Depth> RandomCutter() {
        using P = qxTPoint2d<double>;
        const T width = Random(0.5, 4), otherWidth = Random(0.5, 4);
        const Line line(RandomPoint(), RandomPoint());
        const P start(line.GetStartPoint()), along = P(line.GetEndPoint()) - start;
        const double length = along.Length();
        // Depth in a band around the line whose half width changes evenly from one end to the
        // other. It is the smallest of the distances to both ends and to the side. With length 10
        // and half widths 1 and 3, a point at s = 5 and 1.5 off the axis has half width 2 there
        // and depth 0.5. The side is measured across the axis, so for a trapeze the amount is
        // approximate, but its sign is right.
        const auto inBand = [=](const P& p, double from, double to) {
            const double s = Dot(p - start, along) / length,
                         side = std::abs(Cross(along, p - start)) / length;
            return std::min({s, length - s, from + (to - from) * s / length - side});
        };
        switch (random() % 4) {
        case 0:
            return {CutterPtr(new qx2dCircleCutter<T>(line.GetStartPoint(), width)),
                    [=](const P& p) { return width - (p - start).Length(); }};
        case 1:
            // A negative width describes the same region as a positive one.
            return {CutterPtr(new qx2dRectangleCutter<T>(line, random() % 2 ? width : -width)),
                    [=](const P& p) { return inBand(p, width, width); }};
        case 2:
            return {CutterPtr(new qx2dTrapezeCutter<T>(width, otherWidth, line)),
                    [=](const P& p) { return inBand(p, width, otherWidth); }};
        }
        const Arc arc = RandomArc();
        return {CutterPtr(new qx2dArcStripCutter<T>(arc, width)), [=](const P& p) {
                    const P offset = p - P(arc.GetCenter());
                    const double distance = offset.Length(), sweep = std::abs(arc.GetSweepAngle());
                    // The angle is counted from the start of the arc in its direction of sweep and
                    // brought into 0 to 360. For a start of 90 and a sweep of -60, a point at 30
                    // degrees gives -60, flipped to 60, which is just the end of the arc. The 1080
                    // keeps the operand of fmod positive.
                    double angle = std::atan2(offset.y, offset.x) * 180 / M_PI - arc.GetStartAngle();
                    if (arc.GetSweepAngle() < 0) angle = -angle;
                    angle = std::fmod(angle + 1080, 360);
                    // The distance to the nearer end of the arc, measured along the circle through
                    // the point.
                    const double beyondEnd = std::min(std::abs(angle - sweep), std::min(angle, 360 - angle)) *
                                             distance * M_PI / 180;
                    const double depth = width - std::abs(distance - arc.GetRadius());
                    // A full circle has no ends, so only the distance from its line counts.
                    if (sweep == 360) return depth;
                    return angle <= sweep ? std::min(depth, beyondEnd) : -beyondEnd;
                }};
    }

    std::mt19937 random{5};
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(Cutters, Precisions);

} // namespace

TYPED_TEST(Cutters, LeaveWhatLiesOutside) {
    using T = TypeParam;
    for (int i = 0; i < 8000; ++i) {
        const auto [cutter, getDepth] = this->RandomCutter();
        const auto element = this->RandomElement();
        const std::vector<T> uncut = cutter->GetUncutIntervals(std::as_const(*element));
        ASSERT_TRUE(std::is_sorted(uncut.begin(), uncut.end()));
        // Starting half a step in keeps the samples off the ends of the element.
        for (T parameter = T(0.005); parameter < 1; parameter += T(0.01)) {
            const auto point =
                cadcam::qxGeometryEvaluator::GetPointFromParameter(std::as_const(*element), parameter);
            const double depth = getDepth(qxTPoint2d<double>(point.x, point.y));
            if (std::abs(depth) < this->unclear) continue;
            // An odd number of borders up to the parameter means that it lies in a remaining
            // piece. For {0, 0.25, 0.75, 1}, 0.1 has one border before it and stays, while 0.5 has
            // two and is cut.
            const auto after = std::upper_bound(uncut.begin(), uncut.end(), parameter);
            ASSERT_EQ((after - uncut.begin()) % 2 == 1, depth < 0) << i << ' ' << parameter;
            if (depth > 0) {
                // The box may be larger than the region, but must not leave out a point inside it.
                const auto& box = cutter->GetBoundingBox();
                ASSERT_TRUE(box.min.x <= point.x && point.x <= box.max.x && box.min.y <= point.y &&
                            point.y <= box.max.y)
                    << i;
            }
        }
    }
}

TYPED_TEST(Cutters, TrimContours) {
    using T = TypeParam;
    for (int i = 0; i < 300; ++i) {
        qx2dCutters<T> cutters;
        std::vector<typename TestFixture::Depth> depths;
        for (int k = 0; k < 5; ++k) {
            const auto [cutter, getDepth] = this->RandomCutter();
            cutters.push_back(cutter);
            depths.push_back(getDepth);
        }
        qx2dContour<T> contour;
        for (int k = 0; k < 4; ++k) contour.AddGeometry(this->RandomElement());
        // Trimming changes the contour in place, and the untrimmed one is still needed for
        // sampling.
        qx2dContour<T> trimmed = contour;
        qx2dCutterUtils<T>::TrimContourWithCutters(trimmed, qx2dCutterTree<T>(cutters));

        // Two checks complement each other: the distance of sampled points finds pieces that are
        // missing, the total length finds pieces that should have been cut.
        double length = 0, expected = 0;
        for (const auto& piece : trimmed.GetElements()) length += piece->GetLength();
        // The longest element is a circle of radius 8, about 50 long, so a sample stands for at
        // most 0.13.
        const int steps = 400;
        for (const auto& element : contour.GetElements())
            for (int step = 0; step < steps; ++step) {
                const auto point = cadcam::qxGeometryEvaluator::GetPointFromParameter(
                    std::as_const(*element), T((step + 0.5) / steps));
                // A point is removed as soon as one cutter covers it, so the largest depth
                // decides.
                double deepest = -1e9;
                for (const auto& getDepth : depths)
                    deepest = std::max(deepest, getDepth(qxTPoint2d<double>(point.x, point.y)));
                if (deepest >= 0) continue;
                // Has to come before the check for unclear points, as their length belongs to the
                // sum even though their distance isn't tested.
                expected += element->GetLength() / steps;
                if (deepest > -this->unclear) continue;
                // The distance is squared, so the limits mean about 3e-4 for float and 1e-9 for
                // double.
                ASSERT_LT(cadcam::qxMinSquaredDistance::CalculateToGeometry(point, trimmed),
                          this->isFloat ? 1e-7 : 1e-18)
                    << i;
            }
        ASSERT_NEAR(length, expected, 0.8) << i; // a step for each cut
    }
}

TYPED_TEST(Cutters, LeaveTheirSides) {
    using T = TypeParam;
    using Point = qxTPoint2d<T>;
    using Line = qx2dLine<T>;
    using Arc = qx2dArc<T>;
    using Ptr = misc::qxAutoPointer<qx2dGeometry<T>>;
    // Along this axis the band covers x from 0 to 10 and y from -2 to 2, and the half height of
    // the trapeze grows from 1 to 3.
    const Line base({0, 0}, {10, 0});
    const qx2dRectangleCutter<T> band(base, 2);
    const qx2dTrapezeCutter<T> trapeze(1, 3, base);
    // The disc of radius 0 must cut nothing, not even a line through its centre.
    const qx2dCircleCutter<T> disc({0, 0}, 2), dot({0, 0}, 0);
    // The sector's width equals its radius, so its inner border shrinks to the centre and points
    // right next to that are cut.
    const qx2dArcStripCutter<T> strip(Arc({0, 0}, 10, 0, -90), 2), sector(Arc({0, 0}, 2, 0, 90), 2);
    // A line without length spans no region: it cuts nothing, and its box stays uninitialised.
    const qx2dRectangleCutter<T> nothing(Line({3, 3}, {3, 3}), 2);
    // The axis has direction (0.6, 0.8), so one end corner is (-1, 3) + 2 * (0.8, -0.6) = (0.6,
    // 1.8). The element passes through it at parameter 0.6.
    const qx2dTrapezeCutter<T> slanted(2, 2, Line({-4, -1}, {-1, 3}));
    // The element runs along the end of this band and beyond it on both sides. It is about 4.472
    // long with the axis end at its middle, so the half width of 1.5 cuts 0.5 - 0.335 to 0.5 +
    // 0.335.
    const qx2dRectangleCutter<T> slantedBand(Line({-3, -3}, {-1, -2}), T(1.5));
    // The strip ends at 270 degrees, along x = 2 from y = 3 down to -1. The circle around (4, 2)
    // with radius 2 meets that edge only at (2, 2).
    const qx2dArcStripCutter<T> openRing(Arc({2, 6}, 5, 330, 300), 2);
    // The axis is 5 long, just the radius of the arc around its start, so the arc touches the far
    // end from inside at (-2, 0). That touch must not split the cut, which runs from one slanted
    // side to the other.
    const qx2dTrapezeCutter<T> narrowing(4, 3, Line({1, -4}, {-2, 0}));
    const std::vector<T> whole{0, 1}, none;
    // Elements on a border show the rule for each shape. The rectangle leaves a line that covers
    // its complete side, in either direction, but cuts one that covers only a part of the side or
    // lies on its end. The trapeze leaves its sides and its end, the disc an arc on its circle.
    // The strip leaves its outer arc and its straight end.
    const struct {
        const qx2dCutter<T>& cutter;
        Ptr element;
        std::vector<T> uncut;
    } cases[] = {
        {band, Ptr(new Line({10, 2}, {0, 2})), whole}, // in the other direction
        {band, Ptr(new Line({9, 2}, {0, 2})), none},   // only a part of the side
        {band, Ptr(new Line({10, 2}, {10, -2})), none},
        {band, Ptr(new Line({-5, 0}, {15, 0})), {0, T(0.25), T(0.75), 1}},
        {trapeze, Ptr(new Line({0, 1}, {10, 3})), whole},
        {trapeze, Ptr(new Line({10, -3}, {0, -1})), whole},
        {trapeze, Ptr(new Line({10, -3}, {10, 3})), whole}, // its border is outside
        {trapeze, Ptr(new Line({5, 0}, {15, 0})), {T(0.5), 1}},
        {disc, Ptr(new Arc({0, 0}, 2, 30, 70)), whole},
        {disc, Ptr(new Arc({0, 0}, 1, 30, 70)), none},
        {disc, Ptr(new Arc({0, 0}, 3, 30, 360)), whole},
        {disc, Ptr(new Line({-5, 2}, {5, 2})), whole}, // touches it
        {dot, Ptr(new Line({-5, 0}, {5, 0})), whole},
        {strip, Ptr(new Arc({0, 0}, 12, 0, 360)), whole},
        {strip, Ptr(new Arc({0, 0}, 11, 0, -360)), {T(0.25), 1}},
        {strip, Ptr(new Line({12, 0}, {8, 0})), whole},
        {sector, Ptr(new Line({T(0.5), T(0.5)}, {1, 1})), none}, // next to the centre
        {sector, Ptr(new Line({-1, 1}, {1, 1})), {0, T(0.5)}},
        {nothing, Ptr(new Line({0, 3}, {5, 3})), whole},
        {slanted, Ptr(new Line({-3, 3}, {3, 1})), {T(0.6), 1}}, // leaves it through a corner
        {slantedBand, Ptr(new Line({-2, 0}, {0, -4})), {0, T(0.16459), T(0.83541), 1}}, // along its end
        {openRing, Ptr(new Arc({4, 2}, 2, 330, -300)), whole}, // only touches its end
        {narrowing, Ptr(new Arc({1, -4}, 5, 270, -210)), {0, T(0.4893755), T(0.8737683), 1}}, // from within
    };
    for (const auto& c : cases) {
        const std::vector<T> uncut = c.cutter.GetUncutIntervals(std::as_const(*c.element));
        SCOPED_TRACE(&c - cases);
        // Must stop the test on failure, as the loop below indexes both lists with one size.
        ASSERT_EQ(uncut.size(), c.uncut.size());
        for (std::size_t i = 0; i < uncut.size(); ++i) EXPECT_NEAR(uncut[i], c.uncut[i], 1e-6);
    }
    EXPECT_FALSE(nothing.GetBoundingBox().IsInitialized());
    EXPECT_EQ(MessageOf([&] { disc.GetUncutIntervals(qx2dPoint<T>(Point(0, 0))); }), "Not implemented");
    EXPECT_EQ(IntersectIntervals<T>({0, T(0.4), T(0.6), 1}, {T(0.3), T(0.7)}),
              (std::vector<T>{T(0.3), T(0.4), T(0.6), T(0.7)}));
    // Intervals that meet only in their end points give nothing, rather than pieces of length 0.
    EXPECT_EQ(IntersectIntervals<T>({0, T(0.4), T(0.6), 1}, {T(0.4), T(0.6)}), none);
}

// Each line leaves the strip at its inner corner, where rounding can hide the crossing from both sides.
TYPED_TEST(Cutters, SeeLinesThroughTheirCorners) {
    using T = TypeParam;
    for (int i = 0; i < 10000; ++i) {
        const T radius = this->Random(3, 9), start = this->Random(0, 360);
        // The corner lies on the inner border at the end of the sweep, and outwards is the tangent
        // that continues the turn there. The line starts 2 before the corner, inside the strip,
        // and ends 6 after it, so it leaves at 2 / 8 = 0.25.
        const qxTPoint2d<T> corner = qx2dArc<T>({0, 0}, radius - 1, start, 90).GetEndPoint(),
                            outwards = qxTPoint2d<T>(-corner.y, corner.x).GetNormalized();
        const qx2dLine<T> line(corner - outwards * T(2), corner + outwards * T(6));
        const std::vector<T> uncut =
            qx2dArcStripCutter<T>({{0, 0}, radius, start, 90}, 1).GetUncutIntervals(line);
        ASSERT_EQ(uncut.size(), 2u) << i;
        ASSERT_NEAR(uncut[0], 0.25, 1e-5) << i;
    }
}

TYPED_TEST(Cutters, AreMadeAlongOutlines) {
    using T = TypeParam;
    using Utils = qx2dCutterUtils<T>;
    using Box = qx2dBoundingBox<T>;
    // The boxes identify the cutters, and comparing them in a list checks the order of creation as
    // well.
    const auto getBoxes = [](const qx2dCutters<T>& cutters) {
        std::vector<Box> boxes;
        for (const auto& cutter : cutters) boxes.push_back(std::as_const(*cutter).GetBoundingBox());
        return boxes;
    };
    // The repeated point makes a segment without length. Its cutter is still created, with an
    // uninitialised box, so the list keeps its regular order.
    const qx2dPolyLine<T> open({{0, 0}, {4, 0}, {4, 0}, {4, 3}});
    qx2dPolyLine<T> closed({{0, 0}, {4, 0}, {4, 3}});
    closed.Close();
    const Box along({0, -1}, {4, 1}), up({3, 0}, {5, 3}), first({-1, -1}, {1, 1}), corner({3, -1}, {5, 1}),
        last({3, 2}, {5, 4});
    // Each segment gives a rectangle and then a circle around its start; the last circle closes
    // the open end.
    EXPECT_EQ(getBoxes(Utils::CreateCutters(open, 1)),
              (std::vector<Box>{along, first, Box(), corner, up, corner, last}));
    // The closed outline needs no final circle, since the one at its start covers that point:
    // three segments give 3 * 2 cutters. Without an offset only the rectangles remain.
    EXPECT_EQ(Utils::CreateCutters(closed, 1).size(), 6);
    EXPECT_EQ(Utils::CreateCutters(closed, 0).size(), 3);
    // The offsets belong to the points, so a trapeze goes from the offset of its first point to
    // that of its second, and four points need four offsets.
    EXPECT_EQ(getBoxes(Utils::CreateTrapezeCutters(open, {1, 2, 1, 1})),
              (std::vector<Box>{Box({0, -2}, {4, 2}), Box(), up}));
    EXPECT_EQ(MessageOf([&] { Utils::CreateTrapezeCutters(open, {1, 2, 1}); }), "Invalid number of offsets");
    EXPECT_TRUE(Utils::CreateTrapezeCutters({}, {}).empty());

    qx2dContour<T> mixed;
    mixed.AddGeometry(misc::MakeAuto<qx2dLine<T>>(qxTPoint2d<T>(0, 0), qxTPoint2d<T>(4, 0)));
    mixed.AddGeometry(misc::MakeAuto<qx2dArc<T>>(qxTPoint2d<T>(4, 4), T(4), T(270), T(90)));
    mixed.AddGeometry(misc::MakeAuto<qx2dPoint<T>>(qxTPoint2d<T>(4, 3)));
    // A contour gives one cutter per element, with no circles at the joints: a rectangle for the
    // line, a strip for the arc and a circle for the point.
    EXPECT_EQ(getBoxes(Utils::CreateCutters(std::vector{mixed, mixed}, 1)),
              (std::vector<Box>{along, Box({4, -1}, {9, 4}), last, along, Box({4, -1}, {9, 4}), last}));
    // The closing point repeats the first one, and so does its circle.
    EXPECT_EQ(getBoxes(Utils::CreateCircleCutters(std::vector{qx2dContour<T>(closed)}, 1)),
              (std::vector<Box>{first, corner, last, first}));
    // An arc becomes the circle around its centre with its own radius, whatever its angles.
    EXPECT_EQ(getBoxes(Utils::CreateCircleCutters(
                  {misc::MakeAuto<qx2dArc<T>>(qxTPoint2d<T>(0, 0), T(1), T(7), T(9))})),
              std::vector<Box>{first});
    mixed.AddGeometry(misc::MakeAuto<qx2dPolyLine<T>>());
    EXPECT_EQ(MessageOf([&] { Utils::CreateCutters(mixed, 1); }), "Not implemented");
    // An empty polyline is an error here, though CreateTrapezeCutters accepts it.
    EXPECT_EQ(Thrown([&] { Utils::CreateCutters(qx2dPolyLine<T>(), 1); }).code, 2190);
}

TYPED_TEST(Cutters, LeaveCirclesThatTheyDontTouch) {
    using T = TypeParam;
    qx2dContour<T> circle;
    circle.AddGeometry(misc::MakeAuto<qx2dArc<T>>(qxTPoint2d<T>(1, 2), T(3), T(90), T(-360)));
    circle.AddGeometry(misc::MakeAuto<qx2dLine<T>>(qxTPoint2d<T>(5, 5), qxTPoint2d<T>(5, 5)));
    // One disc lies wholly inside the circle, 2 away from its line, and the other far outside. The
    // circle must therefore keep its start and sweep and not be split, while the line without
    // length is dropped.
    const qx2dCutterTree<T> far(qx2dCutterUtils<T>::CreateCircleCutters({{1, 2}, {9, 9}}, 1));
    qx2dCutterUtils<T>::TrimContourWithCutters(circle, far);
    ASSERT_EQ(circle.GetElements().size(), 1);
    const auto& arc = dynamic_cast<const qx2dArc<T>&>(*circle.GetElements().front());
    EXPECT_EQ(arc.GetStartAngle(), 90);
    EXPECT_EQ(arc.GetSweepAngle(), -360);
    // A disc of radius 4 around the same centre covers the whole circle of radius 3.
    qx2dCutterUtils<T>::TrimContourWithCutters(
        circle, qx2dCutterTree<T>(qx2dCutterUtils<T>::CreateCircleCutters({{1, 2}}, 4)));
    EXPECT_TRUE(circle.GetElements().empty());

    // The point is far from both cutters and is rejected all the same. The contour must still hold
    // it after the exception.
    circle.AddGeometry(misc::MakeAuto<qx2dPoint<T>>(qxTPoint2d<T>(50, 50)));
    EXPECT_EQ(MessageOf([&] { qx2dCutterUtils<T>::TrimContourWithCutters(circle, far); }), "Not implemented");
    EXPECT_EQ(circle.GetElements().size(), 1);
}
