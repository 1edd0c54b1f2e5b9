/*
 * Checks offsets whose corners are extended to a point instead of being rounded, mostly by
 * comparing areas that follow from simple geometry. The limits hold an extension length and a
 * range of corner angles, and the tests show how far a corner gets under them, when it has to stay
 * back from a neighbour or from the input, and which limits are refused. The same limits are used
 * for replacing arcs of a given radius in finished contours.
 */
#include "geometry/offset/SharpCorners.h"

#include "tests/Thrown.h"
#include "tests/geometry/joining/OutlinePieces.h"

using namespace cadcam;

namespace {

template<class T> class SharpCorners : public OutlinePieces<T> {
protected:
    using Contours = std::vector<qx2dContour<T>>;
    using Point = qxTPoint2d<T>;

    // The corners come by value because the first one is appended again to close the outline.
    static qx2dContour<T> Polygon(std::vector<Point> corners) {
        corners.push_back(corners.front());
        return qx2dContour<T>(qx2dPolyLine<T>(std::move(corners)));
    }
    static qx2dContour<T> Square(T x, T y) {
        return Polygon({{x, y}, {x + 10, y}, {x + 10, y + 10}, {x, y + 10}});
    }
    // Signed areas are added, so clockwise outlines count negative.
    static T AreaOf(const Contours& contours) {
        T area = 0;
        for (const auto& contour : contours) area += GetContourSignedArea(contour);
        return area;
    }
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(SharpCorners, Precisions);

// What a corner of two tangents gains over a quarter circle of radius 1, if it reaches that far beyond it.
double GetCornerGain(double reach) {
    // The full corner lies sqrt(2) - 1, about 0.414, beyond the arc. If it ends earlier, the
    // missing area has the shape of the whole gain shrunk by 1 - part, so it goes with the square.
    // A reach of 0.2 gives part 0.48 and a gain of 0.157 instead of 0.215.
    const double part = std::min(1., reach / (std::sqrt(2.) - 1)), lost = (1 - part) * (1 - part);
    return (1 - M_PI / 4) * (1 - lost);
}

} // namespace

TYPED_TEST(SharpCorners, ReachAsFarAsTheyMay) {
    using T = TypeParam;
    const typename TestFixture::Contours square{this->Square(0, 0)},
        angle{this->Polygon({{0, 0}, {10, 0}, {10, 4}, {4, 4}, {4, 10}, {0, 10}})},
        neighbours{this->Square(0, 0), this->Square(T(11.6), T(11.6))};
    const struct {
        const char* name;
        typename TestFixture::Contours outlines;
        T distance;
        qxSharpCornerLimits<T> limits;
        double area;
    } cases[] = {
        {"sharp", square, 1, {T(0.01)}, 144},
        {"a thousand times as far", square, 1, {T(0.0002)}, 140 + M_PI + 4 * GetCornerGain(0.2)},
        {"not for this angle", square, 1, {T(0.1), 100}, 140 + M_PI + 4 * GetCornerGain(0.1)},
        {"inner corners when shrinking", angle, -1, {T(0.01)}, -(64 - 36 + 0.)},
        {"too near to each other",
         neighbours,
         1,
         {T(0.01)},
         288 - 2 * (1 - M_PI / 4) + 2 * GetCornerGain(0.01)},
    };
    for (const auto& c : cases) {
        const auto offsets = SharpCornersOffsetContourOutside(c.outlines, c.distance, c.limits);
        EXPECT_NEAR(this->AreaOf(offsets), c.area, 1e-3) << c.name;
        for (const auto& offset : offsets) EXPECT_TRUE(offset.IsClosed()) << c.name;
    }
}

TYPED_TEST(SharpCorners, OfOpenOutlinesKeepClearOfTheInput) {
    using T = TypeParam;
    // The way turns right at (10, 0), so its left offset goes round the outside and would have its
    // sharp corner at (11, -1).
    const typename TestFixture::Contours input{
        this->ContourOf({this->Line({10, 10}, {10, 0}), this->Line({10, 0}, {0, 0})}),
        this->ContourOf({this->Line({12, -1}, {11, -2})})}; // 0.7 beyond the sharp corner
    for (const T clearance : {T(0.6), T(0.8)}) {
        const auto offsets = SharpCornersOffsetContourLeft<T>(input, 1, {T(0.01)}, clearance);
        ASSERT_EQ(offsets.size(), 2u);
        // The order of the results isn't relied on. The offset of the short line is only about 1.4
        // long, so the longer one belongs to the corner.
        const T length = std::max(offsets[0].GetLength(), offsets[1].GetLength());
        // The sharp corner makes two sides of 11. Rounded, they are two of 10 and a quarter
        // circle.
        EXPECT_NEAR(length, clearance < T(0.7) ? 22 : 20 + M_PI / 2, 0.02);
    }
}

TYPED_TEST(SharpCorners, MoveHalfCirclesOutwards) {
    using T = TypeParam;
    // Two half circles of radius 1 joined by lines of length 5, with the area 10 + pi.
    const typename TestFixture::Contours slot{
        this->ContourOf({this->Arc({0, 0}, 1, 90, 180), this->Line({0, -1}, {5, -1}),
                         this->Arc({5, 0}, 1, 270, 180), this->Line({5, 1}, {0, 1})})};
    // The tangents at the ends of a half circle are parallel and never meet in a corner. Each half
    // circle moves out by 0.5 instead, which adds 2 * 0.5 = 1 at both ends.
    EXPECT_NEAR(this->AreaOf(ReplaceArcsWithSharpCorners<T>(slot, 1, false, {T(0.5), 10})), 14 - 2 + M_PI,
                1e-4);
    // Arcs of another direction or radius stay as they are, even if the radius differs by just
    // 0.01.
    for (const auto& [radius, areClockwise] : {std::pair(T(1), true), {T(1.01), false}})
        EXPECT_NEAR(this->AreaOf(ReplaceArcsWithSharpCorners<T>(slot, radius, areClockwise, {1})), 10 + M_PI,
                    1e-4);
}

TYPED_TEST(SharpCorners, RefuseSenselessLimits) {
    using T = TypeParam;
    // The square has no arcs, so the limits are checked whether or not there is something to
    // replace.
    const typename TestFixture::Contours square{this->Square(0, 0)};
    const std::string name = "cadcam::qx2dContourOffsetterImpl::";
    const auto getMessage = [&](T radius, const qxSharpCornerLimits<T>& limits) {
        return MessageOf([&] { ReplaceArcsWithSharpCorners(square, radius, false, limits); });
    };
    const std::string replacing = name + "ReplaceArcsWithSharpCorners: ";
    EXPECT_EQ(getMessage(0, {1}), replacing + "Arc radius must be greater than zero.");
    EXPECT_EQ(getMessage(1, {1, 4}), replacing + "Start angle must be greater or equal to 5 degrees.");
    EXPECT_EQ(getMessage(1, {1, 5, 180}), replacing + "End angle must be lower or equal to 179 degrees.");
    EXPECT_EQ(getMessage(1, {0}), replacing + "Extension length must be greater than zero.");
    EXPECT_EQ(MessageOf([&] { SharpCornersOffsetContourOutside<T>({}, 1, {-1}); }),
              name + "SharpCornersOffsetContourOutside: Extension length must be greather or equal to zero");
    // A length of 0 is allowed for offsets, though not for replacing arcs.
    EXPECT_TRUE(SharpCornersOffsetContourOutside<T>({}, 1, {0}).empty());
}
