#include "geometry/contour/SignedArea.h"
#include "geometry/contour/qxArcCreator.h"
#include "geometry/contour/qxGeometryEvaluator.h"
#include "geometry/contour/qxMinSquaredDistance.h"
#include "geometry/core/qxGeometryUtils.h"
#include "geometry/fitting/FeasibleCenters.h"
#include "geometry/fitting/qxContourArcFitter.h"

#include <gtest/gtest.h>
#include <random>

using namespace cadcam;

namespace {

using Point = qxTPoint2d<double>;
using Contour = qx2dContour<double>;
using Line = qx2dLine<double>;
using Arc = qx2dArc<double>;

Contour MakeContour(std::initializer_list<qx2dGeometry<double>*> elements) {
    Contour contour;
    for (auto* element : elements) contour.AddGeometry(misc::qxAutoPointer<qx2dGeometry<double>>(element));
    return contour;
}

// How far one outline leaves the other.
double GetLargestDistance(const Contour& from, const Contour& to) {
    double distance2 = 0;
    for (const auto& element : from.GetElements())
        for (double t = 0; t <= 1; t += 1. / 16)
            distance2 = std::max(
                distance2, qxMinSquaredDistance::CalculateToGeometry(
                               qxGeometryEvaluator::GetPointFromParameter(std::as_const(*element), t), to));
    return std::sqrt(distance2);
}

class ArcFitter : public testing::Test {
protected:
    double Random(double low, double high) { return std::uniform_real_distribution(low, high)(random); }
    Point RandomPoint(double size) { return {Random(-size, size), Random(-size, size)}; }

    // A closed chain of lines, arcs, and circles in chords.
    Contour MakeOutline(int corners) {
        std::vector<Point> points;
        for (int i = 0; i < corners; ++i) points.push_back(RandomPoint(i % 3 ? 0.1 : 20));
        for (int i = 1; i < corners; ++i)
            if (i % 3) points[i] += points[i - 1];
        points.push_back(points[0]);
        Contour outline;
        for (int i = 0; i < corners; ++i) {
            const Point &from = points[i], &to = points[i + 1];
            if (random() % 2) {
                outline.AddGeometry(misc::qxAutoPointer<qx2dGeometry<double>>(new Line(from, to)));
                continue;
            }
            const double height = (to - from).Length() * std::pow(10, Random(-4, 0.5));
            const auto arc = qxArcCreator::CreateArcByHeight(from, to, random() % 2 ? height : -height);
            if (random() % 2) {
                outline.AddGeometry(arc);
                continue;
            }
            Point last = from;
            for (int k = 1; k <= 40; ++k) {
                const Point next = k == 40 ? to : qxGeometryEvaluator::GetPointFromParameter(*arc, k / 40.);
                outline.AddGeometry(misc::qxAutoPointer<qx2dGeometry<double>>(new Line(last, next)));
                last = next;
            }
        }
        return outline;
    }

    std::mt19937 random{3};
};

} // namespace

TEST_F(ArcFitter, StaysWithinTheTolerance) {
    std::size_t before = 0, after = 0;
    for (int i = 0; i < 1500; ++i) {
        const Contour outline = MakeOutline(3 + i % 5);
        const double tolerance = std::pow(10, Random(-4, -1));
        const Contour fitted = qxContourArcFitter::Fit(outline, 1000, tolerance);
        ASSERT_TRUE(fitted.IsValid(0)) << i;
        ASSERT_EQ(fitted.GetStartPoint(), outline.GetStartPoint());
        ASSERT_EQ(fitted.GetEndPoint(), outline.GetEndPoint());
        ASSERT_LE(GetLargestDistance(outline, fitted), tolerance * 1.01 + 1e-6) << i;
        ASSERT_LE(GetLargestDistance(fitted, outline), tolerance * 1.01 + 1e-6) << i;
        ASSERT_NEAR(GetContourSignedArea(fitted), GetContourSignedArea(outline),
                    tolerance * outline.GetLength())
            << i;
        before += outline.GetElements().size();
        after += fitted.GetElements().size();
    }
    EXPECT_LT(after, before / 4);
}

TEST_F(ArcFitter, FindsLinesAndArcs) {
    const auto makeChords = [](double start, double sweep, int count) {
        std::vector<Point> points;
        for (int i = 0; i <= count; ++i)
            points.push_back(
                qxGeometryEvaluator::GetPointFromParameter(Arc({0, 0}, 10, start, sweep), double(i) / count));
        return Contour(qx2dPolyLine<double>(points));
    };
    Contour rounded = makeChords(0, 90, 100); // a quarter, a line, and a quarter that turns back
    rounded.AddGeometry(misc::qxAutoPointer<qx2dGeometry<double>>(new Line({0, 10}, {-20, 10})));
    rounded.AddGeometry(misc::qxAutoPointer<qx2dGeometry<double>>(new Arc({-20, 15}, 5, 270, -90)));
    struct Case {
        const char* name;
        Contour outline;
        double tolerance;
        std::vector<double> sweeps; // 0 for a line
    };
    const Case cases[] = {
        {"nothing", {}, 0.1, {}},
        {"quarters", rounded, 0.001, {90, 0, -90}},
        {"circle", makeChords(30, 360, 500), 0.001, {360}},
        {"clockwise circle", makeChords(30, -360, 500), 0.001, {-360}},
        {"halves", MakeContour({new Arc({1, 2}, 3, 0, 180), new Arc({1, 2}, 3, 180, 180)}), 0.01, {360}},
        {"spike", Contour(qx2dPolyLine<double>({{0, 0}, {10, 0}, {5, 0}, {2, 0}})), 0.001, {0, 0}},
        {"straight", Contour(qx2dPolyLine<double>({{0, 0}, {3, 0}, {2, 0}, {9, 0}})), 0.001, {0}},
        {"slight bulge",
         MakeContour({new Line({0, 0}, {10, 0}), new Line({10, 0}, {10, 10}),
                      new Arc(*qxArcCreator::CreateArcByRadius<double>({10, 10}, {0, 10}, 100, false)),
                      new Line({0, 10}, {0, 0})}),
         0.001,
         {0, 0, 5.7319679651977, 0}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const Contour fitted = qxContourArcFitter::Fit(c.outline, 20, c.tolerance);
        ASSERT_EQ(fitted.GetElements().size(), c.sweeps.size());
        auto sweep = c.sweeps.begin();
        for (const auto& element : fitted.GetElements()) {
            const auto* arc = dynamic_cast<const Arc*>(element.Get());
            EXPECT_NEAR(arc ? arc->GetSweepAngle() : 0, *sweep++, 0.05);
        }
    }
}

TEST_F(ArcFitter, LeavesShortPolyLinesAndCrossingResultsAlone) {
    const auto makeBow = [](double radius, int count) {
        std::vector<Point> points;
        for (int i = 0; i < count; ++i)
            points.push_back(
                {radius * std::cos(M_PI * i / (count - 1)), radius * std::sin(M_PI * i / (count - 1))});
        return qx2dPolyLine<double>(points);
    };
    const qxContourArcFitter fitter(1000);
    const auto getCount = [](const Contour& contour) { return contour.GetElements().size(); };
    EXPECT_EQ(getCount(fitter.FitPolyLine(makeBow(1, 4), 10)), 3);
    EXPECT_EQ(getCount(fitter.FitPolyLine(makeBow(1, 30), 0)), 29);
    EXPECT_EQ(getCount(fitter.FitPolyLine(makeBow(1, 30), 0.01)), 1);
    EXPECT_EQ(getCount(fitter.FitContour(Contour(makeBow(1, 30)), 0)), 29);

    // The inner bow has few corners: only a close fit keeps it clear of the outer one.
    const auto fitted = fitter.FitPolyLines({makeBow(1.01, 200), makeBow(1, 200)}, 0.1);
    ASSERT_EQ(fitted.size(), 2);
    EXPECT_EQ(getCount(fitted[0]), 1);
    EXPECT_LT(GetLargestDistance(Contour(makeBow(1, 200)), fitted[1]), 0.01);
    const auto crossing = fitter.FitPolyLines({makeBow(1, 200), qx2dPolyLine<double>({{0, 0}, {0, 2}})}, 0.1);
    EXPECT_EQ(getCount(crossing[0]), 199);
}

// Each condition is asked for again at random centres.
TEST_F(ArcFitter, KnowsTheCentersThatSuitAnElement) {
    using namespace qxContourArcFitterInternal;
    int insideCount = 0;
    for (int i = 0; i < 4000; ++i) {
        const qxBisector bisector(RandomPoint(5), RandomPoint(5));
        const double tolerance = Random(0.01, 2), maximumRadius = Random(1, 50);
        const Line line(RandomPoint(8), RandomPoint(8));
        const Arc arc(RandomPoint(8), Random(0.1, 9), Random(0, 360), Random(-360, 360));
        const auto ofLine = GetCentersForLine(line, bisector, maximumRadius, tolerance),
                   ofArc = GetCentersForArc(arc, bisector, maximumRadius, tolerance);
        for (int k = 0; k < 40; ++k) {
            const double t = k % 2 ? Random(-10, 10) : Random(-60, 60);
            const Point center = bisector.GetCenter(t);
            const double radius = (center - bisector.start).Length();
            // How far the conditions are met; negative when one isn't.
            double margin = maximumRadius - radius;
            const auto beInBand = [&](double distance) {
                margin = std::min(
                    {margin, radius + tolerance - distance, distance - std::abs(radius - tolerance)});
            };
            const auto check = [&](const qxIntervals& centers) {
                if (std::abs(margin) < 1e-6) return;
                const bool isInside =
                    std::any_of(centers.begin(), centers.end(), [t](const qxInterval& interval) {
                        return interval.low <= t && t <= interval.high;
                    });
                ASSERT_EQ(isInside, margin > 0) << i << ' ' << k;
                insideCount += isInside;
            };
            const double byRadius = margin;
            beInBand((line.GetStartPoint() - center).Length());
            beInBand((line.GetEndPoint() - center).Length());
            margin = std::min(margin, std::sqrt(qxMinSquaredDistance::SquaredDistancePointToSegment(
                                          center, line.GetStartPoint(), line.GetEndPoint())) -
                                          (radius - tolerance));
            check(ofLine);

            margin = byRadius;
            beInBand((arc.GetStartPoint() - center).Length());
            beInBand((arc.GetEndPoint() - center).Length());
            const double farthest = (arc.GetCenter() - center).Length() + arc.GetRadius();
            margin = std::min({margin, farthest + tolerance - radius, radius + tolerance - farthest});
            if (arc.GetRadius() <= tolerance) margin = -1;
            check(ofArc);
        }
    }
    EXPECT_GT(insideCount, 1000);
}
