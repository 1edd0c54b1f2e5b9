/*
 * Replaces arcs by the tangents at their ends, as far as a limit on the length of these tangents
 * allows. An arc whose corner is out of reach is either kept whole or cut down to a smaller arc
 * between two lines, depending on a flag. Random arcs are checked against the formula for the
 * corner, and fixed ones show what happens exactly at the borders.
 */
#include "geometry/utilities/EliminateArcs.h"

#include "tests/Thrown.h"
#include "tests/geometry/joining/OutlinePieces.h"

using namespace cadcam;

namespace {

template<class T> class ArcElimination : public OutlinePieces<T> {
protected:
    using ContourPtr = misc::qxAutoPointer<qx2dContour<T>>;
    // Source and target are the same contour, so each test also covers working in place.
    static ContourPtr Eliminate(const std::vector<typename OutlinePieces<T>::Element>& elements, T limit,
                                bool keep) {
        ContourPtr contour(new qx2dContour<T>(OutlinePieces<T>::ContourOf(elements)));
        // Copied first, because the contour is about to be overwritten.
        const typename OutlinePieces<T>::Contour::Elements old = contour->GetElements();
        EliminateArcs(ExtensionLimit<T>{limit}, contour, contour, keep); // into itself
        // A lone arc that is kept must be the same object, not an equal copy.
        if (keep && contour->GetElements().size() == 1 && dynamic_cast<const qx2dArc<T>*>(&*old.front())) {
            EXPECT_EQ(&*contour->GetElements().front(), &*old.front());
        }
        return contour;
    }
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(ArcElimination, Precisions);

} // namespace

// The tangents of an arc meet at r tan(sweep / 2) from its ends.
TYPED_TEST(ArcElimination, MakesCornersUpToTheLimit) {
    using T = TypeParam;
    const T radius = 7;
    for (int i = 0; i < 500; ++i) {
        const qxTPoint2d<T> center(this->Random(-50, 50), this->Random(-50, 50));
        // Each fifth arc is an exact half circle, whose tangents are parallel and never meet.
        const T turn = i % 5 ? this->Random(10, 359) : T(180), start = this->Random(0, 360),
                limit = this->Random(T(0.5), 20);
        const auto arc = this->Arc(center, radius, start, i % 2 ? turn : -turn);
        // M_PI / 360 turns degrees into half the angle in radians. A quarter gives 7 * tan(45°) =
        // 7.
        const T toCorner = radius * std::tan(turn * T(M_PI / 360));
        const bool hasCorner = turn <= 180, isReached = turn < 180 && toCorner <= limit;

        const auto kept = this->Eliminate({arc}, limit, true);
        ASSERT_EQ(kept->GetElements().size(), isReached ? 2u : 1u) << turn;
        if (isReached) {
            EXPECT_NEAR(kept->GetLength(), 2 * toCorner, T(1e-4) * (1 + toCorner));
        }

        const auto limited = this->Eliminate({arc}, limit, false);
        // Two lines if they reach the corner, otherwise line, arc and line. Beyond a half turn the
        // tangents move apart, and the arc stays alone.
        ASSERT_EQ(limited->GetElements().size(), isReached ? 2u : hasCorner ? 3u : 1u);
        EXPECT_TRUE(limited->IsValid(0));
        EXPECT_EQ(limited->GetStartPoint(), arc->GetStartPoint());
        EXPECT_EQ(limited->GetEndPoint(), arc->GetEndPoint());
        if (hasCorner && !isReached) { // what is left of the arc turns as far, but closer to the corner
            // What is left is the same figure on a smaller scale. For a quarter and a limit of 3
            // the radius becomes 7 * (1 - 3 / 7) = 4. Between parallel tangents it doesn't shrink.
            const T rest = turn == 180 ? radius : radius * (1 - limit / toCorner);
            EXPECT_NEAR(limited->GetLength(), 2 * limit + rest * turn * T(M_PI / 180), 0.002);
        }
    }
}

TYPED_TEST(ArcElimination, KnowsItsBorders) {
    using T = TypeParam;
    // The default value stands for no limit at all.
    const T none = ExtensionLimit<T>().value;
    const auto quarter = this->Arc({0, 0}, 3, 0, 90), half = this->Arc({0, 0}, 3, 0, 180),
               circle = this->Arc({0, 0}, 3, 0, -360), line = this->Line({0, 0}, {1, 0});
    const auto count = [this](const auto& element, T limit, bool keep) {
        return this->Eliminate({element}, limit, keep)->GetElements().size();
    };
    // The corner is exactly 3 from both ends, and a limit that just reaches it is enough.
    EXPECT_EQ(count(quarter, 3, true), 2u);
    EXPECT_EQ(count(quarter, T(2.999), true), 1u);
    EXPECT_EQ(count(quarter, none, true), 2u);
    // Negative limits give the same counts as 1 and 5 would.
    EXPECT_EQ(count(quarter, -1, true), 1u);
    EXPECT_EQ(count(quarter, -1, false), 3u);
    EXPECT_EQ(count(quarter, -5, false), 2u);
    // A circle has no corner, so it stays even without a limit.
    EXPECT_EQ(count(circle, none, true), 1u);
    EXPECT_EQ(count(circle, 5, false), 1u);
    // Parallel tangents would have to run on forever, so a half circle needs a limit.
    EXPECT_EQ(MessageOf([&] { count(half, none, true); }), "Parallel lines with no extension limit found");
    const typename TestFixture::Element polyLine(new qx2dPolyLine<T>({{0, 0}, {1, 1}}));
    const auto lines = this->Eliminate({polyLine, line}, 1, true);
    // The polyline and the line become one new element, even though keep is set.
    ASSERT_EQ(lines->GetElements().size(), 1u);
    EXPECT_NE(&*lines->GetElements().front(), &*line);
    EXPECT_TRUE(this->Eliminate({}, 1, true)->GetElements().empty());
}
