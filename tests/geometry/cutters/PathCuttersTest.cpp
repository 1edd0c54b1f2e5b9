#include "geometry/cutters/PathCutters.h"

#include "geometry/contour/qxGeometryEvaluator.h"
#include "geometry/contour/qxMinSquaredDistance.h"
#include "tests/Thrown.h"

#include <gtest/gtest.h>
#include <random>

using namespace intersect;

namespace {

template<class T> class PathCutters : public testing::Test {};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(PathCutters, Precisions);

} // namespace

TYPED_TEST(PathCutters, HoldWhatLiesWithinTheRadius) {
    using T = TypeParam;
    using Point = qxTPoint2d<T>;
    std::mt19937 engine(3);
    const auto in = [&](double from, double to) {
        return T(std::uniform_real_distribution<>(from, to)(engine));
    };
    const auto near = [&](const Point& point, double distance) {
        return point + Point(in(-distance, distance), in(-distance, distance));
    };
    const double unclear = std::is_same_v<T, float> ? 1e-3 : 1e-8;
    int within = 0, outside = 0;
    for (int i = 0; i < 2000; ++i) {
        std::vector<Point> points{near({}, 10), near({}, 10), near({}, 10), near({}, 10)};
        points.insert(points.begin() + 2, points[1]); // a repeated point does no harm
        const qx2dPolyLine<T> path(points);
        const T radius = in(0.5, 3);
        std::vector<Point> subjectPoints;
        for (const Point& point : points) subjectPoints.push_back(near(point, radius));
        const qx2dPolyLine<T> subject(subjectPoints);

        double farthest = 0;
        for (auto line = subject.LinesBegin(); line != subject.LinesEnd(); ++line)
            for (int k = 0; k <= 200; ++k) {
                const Point point =
                    line->GetStartPoint() + T(k / 200.0) * (line->GetEndPoint() - line->GetStartPoint());
                farthest = std::max(
                    farthest,
                    std::sqrt(double(cadcam::qxMinSquaredDistance::CalculateToGeometry(point, path))));
            }
        const bool found = IsWithinOffset(subject, path, radius);
        // The samples leave room between them.
        EXPECT_FALSE(found && farthest > radius + unclear) << i;
        EXPECT_FALSE(!found && farthest < radius - 0.05) << i;
        EXPECT_EQ(found, IsWithinOffset(qx2dContour<T>(subject), qx2dContour<T>(path), radius)) << i;
        ++(found ? within : outside);
        EXPECT_TRUE(IsWithinOffset(path, path, radius));
    }
    EXPECT_GT(within, 100);
    EXPECT_GT(outside, 100);
}

TYPED_TEST(PathCutters, TakePathsOfAllKinds) {
    using T = TypeParam;
    const qx2dArc<T> arc({0, 0}, 5, 0, 90);
    qx2dContour<T> arcPath;
    arcPath.AddGeometry(misc::MakeAuto<qx2dArc<T>>(arc));
    const qx2dPolyLine<T> chords({{5, 0}, {T(3.535534), T(3.535534)}, {0, 5}}),
        beyond({{5, 0}, {5, T(-0.5)}}), none;
    using PolyLines = std::vector<qx2dPolyLine<T>>;

    EXPECT_TRUE(IsWithinOffset(chords, arc, T(0.5)));
    EXPECT_FALSE(IsWithinOffset(chords, arc, T(0.3)));
    EXPECT_TRUE(IsWithinOffset(arc, chords, T(0.5)));
    EXPECT_FALSE(IsWithinOffset(arc, chords, T(0.3)));
    // The strip of an arc ends with it, a path has discs at its ends.
    EXPECT_FALSE(IsWithinOffset(beyond, arc, T(1)));
    EXPECT_TRUE(IsWithinOffset(qx2dContour<T>(beyond), arcPath, T(1)));
    EXPECT_TRUE(IsWithinOffset(PolyLines{chords, beyond}, PolyLines{beyond, chords}, T(0.1)));
    EXPECT_FALSE(IsWithinOffset(PolyLines{chords, beyond}, PolyLines{chords}, T(0.1)));

    EXPECT_FALSE(IsWithinOffset(chords, none, T(1)));
    EXPECT_TRUE(IsWithinOffset(none, none, T(1)));
    EXPECT_EQ(MessageOf([&] { IsWithinOffset(arcPath, qx2dContour<T>(), T(1)); }),
              "intersect::AddCutters: Contour should not be empty!");
}
