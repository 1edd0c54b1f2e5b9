#include "geometry/joining/CloseContour.h"
#include "geometry/joining/ContinueContour.h"
#include "geometry/joining/MakeContourContinuous.h"
#include "tests/Thrown.h"
#include "tests/geometry/joining/OutlinePieces.h"

using namespace cadcam;
using namespace cadcam::qx2dContourUtils;

namespace {

template<class T> class ContinuousContours : public OutlinePieces<T> {
protected:
    using Arc2d = qx2dArc<T>;
    static const Arc2d* AsArc(const typename OutlinePieces<T>::Element& element) {
        return dynamic_cast<const Arc2d*>(&*element);
    }
    static constexpr T rounding = std::is_same_v<T, float> ? T(1e-4) : T(1e-10);
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(ContinuousContours, Precisions);

} // namespace

TYPED_TEST(ContinuousContours, ClosesJointsAndKeepsCircles) {
    using T = TypeParam;
    const T tolerance = T(0.01);
    for (int i = 0; i < 1000; ++i) {
        const auto outline = this->RandomOutline({this->Random(-50, 50), this->Random(-50, 50)}, 20);
        const auto shaken = this->Shake(outline, tolerance / 3);
        qx2dContour<T> joined(shaken);
        MakeContourContinuous(joined, tolerance);
        ASSERT_TRUE(joined.IsClosed());
        EXPECT_NEAR(GetContourSignedArea(joined), GetContourSignedArea(outline), 130 * tolerance);
        for (const auto& element : joined.GetElements())
            if (const auto* arc = this->AsArc(element)) {
                const auto& sources = shaken.GetElements();
                EXPECT_TRUE(std::any_of(sources.begin(), sources.end(), [&](const auto& source) {
                    const auto* old = this->AsArc(source);
                    return old && old->GetCenter() == arc->GetCenter() &&
                           old->GetRadius() == arc->GetRadius();
                }));
            }
    }
}

TYPED_TEST(ContinuousContours, MovesOnlyWhatLiesWithinTheTolerance) {
    using T = TypeParam;
    const T tolerance = T(0.01), gap = T(0.005);
    auto open = this->ContourOf(
        {this->Line({0, 0}, {1, 0}), this->Line({2, gap}, {1, 1}), this->Line({1, 1 + gap}, {0, 1})});
    MakeContourContinuous(open, tolerance);
    const auto& elements = open.GetElements();
    ASSERT_EQ(elements.size(), 3u);
    EXPECT_EQ(elements.front()->GetEndPoint(), qxTPoint2d<T>(1, 0));
    EXPECT_EQ((*std::next(elements.begin()))->GetEndPoint(), qxTPoint2d<T>(1, 1 + gap)); // reached first
    EXPECT_EQ(elements.back()->GetStartPoint(), qxTPoint2d<T>(1, 1 + gap));

    // The first of two arcs gives way, and a line leads on to the second.
    auto arcs = this->ContourOf({this->Arc({0, 0}, 10, 0, 90), this->Arc({-gap, 0}, 10, 90, 90),
                                 this->Line({-10 - gap, 0}, {10, 0})});
    MakeContourContinuous(arcs, tolerance);
    ASSERT_EQ(arcs.GetElements().size(), 4u);
    EXPECT_TRUE(arcs.IsClosed());
    EXPECT_NEAR(this->AsArc(arcs.GetElements().front())->GetSweepAngle(), 90 - 0.0859, 1e-4);
}

// A half circle of lines that are shorter than the gap beside an arc.
TYPED_TEST(ContinuousContours, ClosesRoundingGapsBesideFineCurves) {
    using T = TypeParam;
    std::vector<qxTPoint2d<T>> corners{{0, 28}, {0, 0}, {40, 0}};
    for (int i = 1; i <= 1500; ++i) {
        const double angle = M_PI * i / 1500;
        corners.emplace_back(T(40 + 5 * std::sin(angle)), T(5 - 5 * std::cos(angle)));
    }
    corners.insert(corners.end(), {{40, 30}, {2, 30}});
    for (const auto& [shift, isRounding] : {std::pair(0.02, true), {0.5, false}}) {
        qx2dContour<T> outline{qx2dPolyLine<T>(corners)};
        outline.AddGeometry(this->Arc({2, T(28 - shift)}, 2, 90, 90));
        CloseRoundingGaps(outline);
        EXPECT_EQ(outline.IsClosed(), isRounding);
        if (isRounding) {
            EXPECT_NEAR(GetContourSignedArea(outline), 40 * 30 + M_PI * 12.5 - (4 - M_PI), 1);
        }
    }
    auto small = this->ContourOf({this->Line({0, 0}, {2, 0}), this->Arc({T(2.015), 1}, 1, 270, 180),
                                  this->Line({2, 2}, {0, 2}), this->Line({0, 2}, {0, 0})});
    CloseRoundingGaps(small);
    EXPECT_TRUE(small.IsClosed());
}

TYPED_TEST(ContinuousContours, TurnsSingleArcsIntoCircles) {
    using T = TypeParam;
    struct Case {
        T radius, sweep, tolerance, newSweep;
    };
    const Case cases[] = {{10, T(359.9999), T(1e-4), 360},
                          {10, T(-359.9999), T(1e-4), -360},
                          {10, T(359.999), T(1e-5), T(359.999)},
                          {10, T(0.0001), T(1e-3), T(0.0001)},
                          {10, 180, 10, 180},
                          {qxTraits<T>::Eps / 2, 90, 1, 0}};
    for (const Case& c : cases) {
        auto contour = this->ContourOf({this->Arc({1, 2}, c.radius, 30, c.sweep)});
        MakeContourContinuous(contour, c.tolerance);
        ASSERT_EQ(contour.GetElements().empty(), c.newSweep == 0);
        if (c.newSweep != 0) {
            EXPECT_EQ(this->AsArc(contour.GetElements().front())->GetSweepAngle(), c.newSweep);
        }
    }
}

TYPED_TEST(ContinuousContours, RejectsWhatItCantJoin) {
    using T = TypeParam;
    auto line = this->ContourOf({this->Line({0, 0}, {1, 0})});
    EXPECT_EQ(MessageOf([&] { MakeContourContinuous(line, T(0)); }), "Can`t use zero or negative tolerance");
    line.AddGeometry(misc::qxAutoPointer<qx2dGeometry<T>>(new qx2dPolyLine<T>({{1, 0}, {2, 0}})));
    EXPECT_EQ(MessageOf([&] { MakeContourContinuous(line, T(1)); }), "Not implemented");
    T angle;
    EXPECT_EQ(MessageOf([&] { GetChordAngle(T(1), T(0), angle); }),
              "Incorrect input parameters for chorde length calculation");
}

TYPED_TEST(ContinuousContours, MeasuresChords) {
    using T = TypeParam;
    const std::tuple<T, T, bool> cases[] = {
        {0, 0, true}, {1, 60, true}, {2, 180, true}, {T(2.001), 0, false}};
    for (const auto& [chord, expected, fits] : cases) {
        T angle = -1;
        EXPECT_EQ(GetChordAngle(chord, T(1), angle), fits);
        EXPECT_NEAR(angle, expected, 1e-4);
    }
}

TYPED_TEST(ContinuousContours, FlattensArcs) {
    using T = TypeParam;
    auto contour = this->ContourOf({this->Arc({0, 0}, 100, 0, 1), this->Arc({0, 0}, 100, 1, 90)});
    ReplaceFlatArcsWithLines(contour, T(0.05)); // the first one's squares differ by 8e-5
    EXPECT_FALSE(this->AsArc(contour.GetElements().front()));
    EXPECT_TRUE(this->AsArc(contour.GetElements().back()));
    EXPECT_TRUE(contour.IsValid(0));
}

TYPED_TEST(ContinuousContours, ClosesOpenOnes) {
    using T = TypeParam;
    for (const T gap : {T(0), T(1e-7), T(1e-4), T(1)}) {
        auto contour = this->ContourOf(
            {this->Line({0, 0}, {1, 0}), this->Line({1, 0}, {1, 1}), this->Line({1, 1}, {0, gap})});
        CloseContour(contour);
        EXPECT_TRUE(contour.IsClosed());
        const bool isJoined = gap <= (this->isFloat ? T(1e-3) : T(1e-6));
        EXPECT_EQ(contour.GetElements().size(), isJoined ? 3u : 4u);
        EXPECT_EQ(contour.GetStartPoint(), qxTPoint2d<T>(0, isJoined ? gap / 2 : 0));
    }
    qx2dContour<T> empty;
    EXPECT_EQ(Thrown([&] { CloseContour(empty); }).code, 2229u);
}

// As arcs come that were made from rounded end points.
TYPED_TEST(ContinuousContours, ClosesCirclesWithoutLosingThem) {
    using T = TypeParam;
    const T radius = 10, area = T(M_PI) * radius * radius;
    for (const T gap : {T(1e-14), T(1e-12), T(1e-9), T(1e-7), T(9e-7), T(1e-4), T(1)})
        for (const T direction : {-1, 1}) {
            const T sweep = direction * (360 - gap / radius * T(180 / M_PI));
            auto contour = this->ContourOf({this->Arc({3, 4}, radius, 30, sweep)});
            CloseContour(contour);
            ASSERT_TRUE(contour.IsClosed());
            EXPECT_NEAR(GetContourSignedArea(contour), direction * area, gap > T(0.1) ? 0.1 : 1e-3) << gap;
        }
}

TYPED_TEST(ContinuousContours, RunsBack) {
    using T = TypeParam;
    qx2dPolyLine<T> polyLine({{0, 0}, {1, 0}, {1, 1}});
    const std::vector<qxTPoint2d<T>> there = polyLine.GetPoints();
    qx2dContour<T> contour(polyLine);
    contour.AddGeometry(this->Arc({0, 1}, 1, 0, 90));
    CloseWithReverse(polyLine);
    CloseWithReverse(polyLine); // closed already
    EXPECT_EQ(polyLine.GetPoints(), (std::vector<qxTPoint2d<T>>{{0, 0}, {1, 0}, {1, 1}, {1, 0}, {0, 0}}));
    CloseWithReverse(contour);
    EXPECT_EQ(contour.GetElements().size(), 6u);
    EXPECT_TRUE(contour.IsClosed());
    EXPECT_NEAR(GetContourSignedArea(contour), 0, this->rounding);
    qx2dPolyLine<T> empty;
    EXPECT_EQ(Thrown([&] { CloseWithReverse(empty); }).code, 2190u);
}

TYPED_TEST(ContinuousContours, ContinuesFromItsEnd) {
    using T = TypeParam;
    qx2dContour<T> contour;
    const auto first = this->Line({0, 0}, {1, 0});
    AddContinuousGeometry(first, contour);
    EXPECT_EQ(&*contour.GetElements().front(), &*first);
    for (const T sweep : {90, 360, -360})
        AddContinuousGeometry(this->Arc({1, 1}, 1, sweep == 90 ? 270 : 0, sweep), contour);
    const T sweeps[] = {90, 360, -360};
    int i = 0;
    for (auto element = std::next(contour.GetElements().begin()); element != contour.GetElements().end();
         ++element)
        EXPECT_NEAR(this->AsArc(*element)->GetSweepAngle(), sweeps[i++], this->rounding);
    AddContinuousGeometry(this->Line({5, 5}, {0, qxTraits<T>::Eps / 2}), contour);
    EXPECT_TRUE(contour.IsClosed());
}

TYPED_TEST(ContinuousContours, JoinsTwo) {
    using T = TypeParam;
    for (const T gap : {T(0), T(5e-7), T(0.5)}) {
        const auto source = this->ContourOf({this->Line({gap, 0}, {0, 5})});
        qx2dContour<T> contour;
        JoinContours(contour, qx2dContour<T>());
        EXPECT_TRUE(contour.GetElements().empty());
        JoinContours(contour, source);
        EXPECT_NE(&*contour.GetElements().front(), &*source.GetElements().front());
        contour = this->ContourOf({this->Line({5, 0}, {0, 0})});
        JoinContours(contour, source);
        EXPECT_TRUE(contour.IsValid(0));
        EXPECT_EQ(contour.GetElements().size(), gap > T(0.1) ? 3u : 2u);
        EXPECT_EQ(source.GetStartPoint().x, gap);
        EXPECT_EQ(contour.GetElements().front()->GetEndPoint().x, gap > T(0.1) ? 0 : gap / 2);
    }
}
