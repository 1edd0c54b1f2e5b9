/*
 * Splits single elements and whole contours at a point, and fits arcs into a contour made of
 * chords. The splitting test compares lengths and ends of both parts, then tries a point off the
 * element and the ends of arcs, which must fail. The fitting test turns a plate with round corners
 * into chords and expects about the same plate back.
 */
#include "geometry/splitting/SplitAtPoint.h"

#include "geometry/contour/SignedArea.h"
#include "geometry/contour/qx2dGeometryPolygonizer.h"
#include "tests/Thrown.h"

#include <gtest/gtest.h>

using namespace cadcam;

namespace {

template<class T> class Splitter : public testing::Test {
protected:
    using Element = misc::qxAutoPointer<qx2dGeometry<T>>;
    template<class Geometry> static Element Make(const Geometry& geometry) {
        return Element(new Geometry(geometry));
    }
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(Splitter, Precisions);

} // namespace

TYPED_TEST(Splitter, CutsEveryKindOfElement) {
    using T = TypeParam;
    using Point = qxTPoint2d<T>;
    // Runs 1 to the right, 3 up and then a quarter circle from (1, 3) to (2, 4), so its length is
    // 4 + pi / 2.
    qx2dContour<T> contour(qx2dPolyLine<T>({{0, 0}, {1, 0}, {1, 3}}));
    contour.AddGeometry(this->Make(qx2dArc<T>({1, 4}, 1, 270, 90)));
    const qx2dPolyLine<T> polyLine({{0, 0}, {1, 0}, {2, 0}, {3, 0}});
    struct Case {
        typename Splitter<T>::Element element;
        Point point;
        // The lengths of the two parts. A point at the end of a line, polyline or contour gives a
        // part of length 0 there, which still exists and is valid. The arc turns clockwise from
        // (1, 0), so (0, -1) comes after a quarter and leaves two of its three.
        T before, after;
    };
    const T quarter = T(M_PI / 2);
    const Case cases[] = {{this->Make(qx2dLine<T>({0, 0}, {3, 0})), {1, 0}, 1, 2},
                          {this->Make(qx2dLine<T>({0, 0}, {3, 0})), {0, 0}, 0, 3},
                          {this->Make(qx2dArc<T>({0, 0}, 1, 0, -270)), {0, -1}, quarter, 2 * quarter},
                          {this->Make(qx2dPoint<T>({1, 1})), {1, 1}, 0, 0},
                          {this->Make(polyLine), {T(1.5), 0}, T(1.5), T(1.5)},
                          {this->Make(polyLine), {2, 0}, 2, 1},
                          {this->Make(polyLine), {0, 0}, 0, 3},
                          {this->Make(polyLine), {3, 0}, 3, 0},
                          {this->Make(contour), {1, 1}, 2, 2 + quarter},
                          {this->Make(contour), {1, 0}, 1, 3 + quarter},
                          {this->Make(contour), {0, 0}, 0, 4 + quarter},
                          {this->Make(contour), {2, 4}, 4 + quarter, 0}};
    for (const auto& [element, point, before, after] : cases) {
        typename Splitter<T>::Element first, second;
        SplitAtPoint(element, point, first, second);
        EXPECT_NEAR(first->GetLength(), before, 1e-5);
        EXPECT_NEAR(second->GetLength(), after, 1e-5);
        EXPECT_EQ(first->GetStartPoint(), element->GetStartPoint());
        EXPECT_EQ(first->GetEndPoint(), point);
        EXPECT_EQ(second->GetStartPoint(), point);
        EXPECT_EQ(second->GetEndPoint(), element->GetEndPoint());
        EXPECT_TRUE(first->IsValid(0) && second->IsValid(0));

        // A point that is not on the element must throw and leave the results as they were, so the
        // pointer is compared with the one from before.
        const auto copy = first;
        EXPECT_TRUE(MessageOf([&] { SplitAtPoint(element, Point(7, 7), first, second); }).find("plit") <
                    std::string::npos);
        EXPECT_EQ(first.Get(), copy.Get());
    }
    typename Splitter<T>::Element first, second;
    // Unlike lines, arcs refuse to be cut at their own ends, which are (1, 0) and (0, 1) or (0,
    // -1). For the full circle the second point is (0, 4), which is not on it.
    for (const T sweep : {90, -90, 360})
        for (const Point& end : {Point(1, 0), Point(0, sweep / 90)})
            EXPECT_THROW(SplitAtPoint(this->Make(qx2dArc<T>({0, 0}, 1, 0, sweep)), end, first, second),
                         misc::qxException);
}

// A rounded plate in chords.
TEST(FitArcs, FindsTheCorners) {
    using Element = misc::qxAutoPointer<qx2dGeometry<double>>;
    qx2dContour<double> plate;
    const qxTPoint2d<double> centers[] = {{20, 10}, {-20, 10}, {-20, -10}, {20, -10}};
    for (int i = 0; i < 4; ++i) {
        const Element corner(new qx2dArc<double>(centers[i], 5, 90 * i, 90));
        // The straight side can be added once the next corner is known. Before the first corner
        // there is no end to start from.
        if (i) plate.AddGeometry(Element(new qx2dLine<double>(plate.GetEndPoint(), corner->GetStartPoint())));
        plate.AddGeometry(corner);
    }
    plate.AddGeometry(Element(new qx2dLine<double>(plate.GetEndPoint(), plate.GetStartPoint())));
    qx2dContour<double> chords(qx2dGeometryPolygonizer<double>::Polygonize(plate, 1e-4));
    const auto start = chords.GetStartPoint();
    chords.EditElements().push_front(Element(new qx2dLine<double>(start, start))); // a repeated point
    const auto fitted = FitArcsAndCloseGaps(chords, 1e-3);
    EXPECT_TRUE(fitted.IsClosed());
    // The plate has 4 arcs and 4 lines, so there is room for four more elements.
    EXPECT_LE(fitted.GetElements().size(), 12u);
    EXPECT_GT(chords.GetElements().size(), 100u);
    // The area is 50 * 30 less 25 * (4 - pi) at the corners, about 1478.5. As it has a sign, a
    // result running the other way round would fail.
    EXPECT_NEAR(GetContourSignedArea(fitted), GetContourSignedArea(plate), 0.1);
    EXPECT_THROW(FitArcsAndCloseGaps(qx2dContour<double>(), 1e-3), misc::qxException);
}
