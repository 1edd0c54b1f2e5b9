/*
 * Checks that the direction of an outline follows from the area it encloses, whether it consists
 * of arcs, points or a polyline nested in a contour. Each contour is turned both ways from a fresh
 * copy, and its length must survive. Polylines are then compared point by point, and open ones
 * must be refused.
 */
#include "geometry/polygon/ContourOrientation.h"

#include <gtest/gtest.h>

using namespace cadcam;
using namespace cadcam::qx2dContourUtils;

namespace {

template<class T> class Orientation : public testing::Test {
protected:
    using Element = misc::qxAutoPointer<qx2dGeometry<T>>;
    static qx2dPolyLine<T> Square(T x, T y, T size, bool isClockwise = false) {
        qx2dPolyLine<T> square({{x, y}, {x + size, y}, {x + size, y + size}, {x, y + size}, {x, y}});
        if (isClockwise) square.Reverse();
        return square;
    }
    // The sign of the sweep, in degrees, sets the direction: 360 runs counter-clockwise, -360
    // clockwise.
    static qx2dContour<T> Circle(T radius, T sweep) {
        qx2dContour<T> circle;
        circle.AddGeometry(Element(new qx2dArc<T>({3, 4}, radius, 0, sweep)));
        return circle;
    }
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(Orientation, Precisions);

} // namespace

TYPED_TEST(Orientation, IsThatOfTheEnclosedArea) {
    using T = TypeParam;
    qx2dContour<T> nested;
    nested.AddGeometry(misc::qxAutoPointer<qx2dGeometry<T>>(new qx2dPolyLine<T>(this->Square(0, 0, 1))));
    const std::pair<qx2dContour<T>, bool> cases[] = {
        {this->Circle(10, 360), false},
        {this->Circle(10, -360), true},
        {this->Circle(T(0.004), -360), true}, // smaller than the chords would show
        {qx2dContour<T>(this->Square(0, 0, 1, true)), true},
        {nested, false}};
    for (const auto& [contour, isClockwise] : cases) {
        EXPECT_EQ(IsClockwise(contour), isClockwise);
        for (const bool wanted : {false, true}) {
            // Orient works in place, so each direction starts from a copy.
            auto turned = contour;
            Orient(turned, wanted);
            EXPECT_EQ(turned.GetLength(), contour.GetLength());
            EXPECT_EQ(IsClockwise(turned), wanted);
        }
    }
    // A line there and back has no area and doesn't count as clockwise.
    EXPECT_FALSE(IsClockwise(qx2dContour<T>(qx2dPolyLine<T>({{0, 0}, {1, 1}, {0, 0}}))));
    auto square = this->Square(0, 0, 1);
    const auto original = square.GetPoints();
    // It runs counter-clockwise already, so not even the starting point may change.
    Orient(square, false);
    EXPECT_EQ(square.GetPoints(), original);
    Orient(square, true);
    EXPECT_EQ(square.GetPoints(), this->Square(0, 0, 1, true).GetPoints());
    qx2dPolyLine<T> open({{0, 0}, {1, 1}});
    EXPECT_THROW(Orient(open, true), misc::qxException);
}
