/*
 * Builds outlines whose nesting is known beforehand and compares it with the parents, depths,
 * holes, directions and areas that the library finds. The fixture fills three parallel vectors in
 * which one index means one outline, and an outline with nothing around it names itself as its
 * parent. AddSquares has to run before Shuffle, which permutes all three together, so that no
 * result can rest on the order of creation. The later tests use small sets made by hand for
 * selections, errors, directions and the inclusion numbers that a set keeps.
 */
#include "geometry/polygon/ContourNesting.h"

#include "geometry/contour/PointLocation.h"
#include "geometry/contour/SignedArea.h"
#include "geometry/polygon/ContourOrientation.h"
#include "geometry/polygon/ContourSelection.h"
#include "geometry/polygon/qx2dMultipleClosedPolyLine.h"
#include "tests/Thrown.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <numeric>
#include <random>

using namespace cadcam;
using namespace cadcam::qx2dContourUtils;

namespace {

// Runs counter-clockwise and repeats the first corner to be closed. The sides are 2 * half long,
// so a half of 3 gives an area of 36.
template<class T> qx2dPolyLine<T> Square(T x, T y, T half) {
    return qx2dPolyLine<T>({{x - half, y - half},
                            {x + half, y - half},
                            {x + half, y + half},
                            {x - half, y + half},
                            {x - half, y - half}});
}

// The recursion appends to the vectors, so a test that builds several sets must clear all three
// first.
template<class T> class Nesting : public testing::Test {
protected:
    // Squares in the corners of squares, to a random depth. Children may touch their parents.
    void AddSquares(T x, T y, T half, std::uint64_t parent, std::uint64_t depth) {
        // Taken before the square is appended, this is its own position, which the children get as
        // their parent.
        const std::uint64_t index = squares.size();
        squares.push_back(Square(x, y, half));
        if (random() % 2) squares.back().Reverse();
        // At depth 0 the argument is ignored and the square becomes its own parent.
        parents.push_back(depth ? parent : index);
        depths.push_back(depth);
        // Children sit in the middle of the four quarters. In a square of half 32 around 0, one of
        // half 16 reaches from 0 to 32 and touches both the parent and its neighbours, while one
        // of half 8 reaches from 8 to 24 and stays clear. Recursion ends at depth 5.
        for (const T dx : {-1, 1})
            for (const T dy : {-1, 1})
                if (depth < 5 && random() % 9 < 4)
                    AddSquares(x + dx * half / 2, y + dy * half / 2, half / (random() % 2 ? 2 : 4), index,
                               depth + 1);
    }
    void Shuffle() {
        std::vector<std::uint64_t> order(squares.size()), place(squares.size());
        std::iota(order.begin(), order.end(), 0);
        std::shuffle(order.begin(), order.end(), random);
        // The inverse of order: order names the old position for a new one, place the new position
        // for an old one. With order {2, 0, 1}, place becomes {1, 2, 0}.
        for (std::uint64_t i = 0; i < order.size(); ++i) place[order[i]] = i;
        // The loop overwrites entries that later rounds still have to read, so it needs copies.
        const auto oldSquares = squares;
        const auto oldParents = parents, oldDepths = depths;
        for (std::uint64_t i = 0; i < order.size(); ++i) {
            squares[i] = oldSquares[order[i]];
            // Parents are positions themselves and need two steps: order finds the old entry,
            // place tells where that parent has gone. With the order above, old parents {0, 0, 1}
            // become {2, 1, 1}. Depths are plain numbers and just move.
            parents[i] = place[oldParents[order[i]]];
            depths[i] = oldDepths[order[i]];
        }
    }

    // The fixed seed gives the same sequence on each run, so that a failure can be repeated.
    std::mt19937 random{1};
    std::vector<qx2dPolyLine<T>> squares;
    qxContourIndices parents, depths;
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(Nesting, Precisions);

} // namespace

TYPED_TEST(Nesting, IsFoundWhateverTheOrder) {
    using T = TypeParam;
    for (int i = 0; i < 50; ++i) {
        this->squares.clear();
        this->parents.clear();
        this->depths.clear();
        // The two roots span -32 to 32 and 48 to 112 in x, so they neither touch nor share
        // children.
        this->AddSquares(0, 0, 32, 0, 0);
        this->AddSquares(80, 0, 32, 0, 0);
        this->Shuffle();
        const auto& squares = this->squares;
        EXPECT_EQ(CalculateParents(squares), this->parents);
        EXPECT_EQ(CalculateInclusionNumbers(squares, true), this->depths);
        std::vector<qx2dContour<T>> contours(squares.begin(), squares.end());
        EXPECT_EQ(CalculateParents(contours), this->parents);

        // Clockwise outlines have negative areas.
        T covered = 0;
        // Even depths add material and odd ones take it away: 4096 for a half of 32, less 1024 for
        // a child of half 16, is 3072. The sides are powers of two, so these sums are exact even
        // in float and can be compared with EXPECT_EQ.
        for (std::size_t j = 0; j < squares.size(); ++j)
            covered += std::abs(GetPolygonSignedArea(squares[j])) * (this->depths[j] % 2 ? -1 : 1);
        // Outer outlines now run clockwise and holes the other way, so a plain sum of signed areas
        // subtracts the holes and comes out negative.
        Orient(contours, true);
        T sum = 0;
        for (const auto& contour : contours) sum += GetContourSignedArea(contour);
        EXPECT_EQ(sum, -covered);
        // With 0, each root forms one set with all that lies in it, hence two. Regrouping by 2
        // starts a new set at each even depth, which leaves an outer outline with the holes
        // directly in it.
        auto sets = qx2dMultipleClosedPolyLine<T>::CreateFromPolyLines(squares, 0, false);
        EXPECT_EQ(sets.size(), 2u);
        qx2dMultipleClosedPolyLine<T>::RegroupByInclusionModulus(sets, 2);
        EXPECT_EQ(GetMultiplePolyLinesSignedArea(sets), covered);
        EXPECT_EQ(GetPolygonsSignedArea(qx2dMultipleClosedPolyLine<T>::CollectPolyLines(sets)), -covered);
        EXPECT_EQ(sets.size(), GetOuterContours(squares).size());
        for (int j = 0; j < 100; ++j) {
            // Corners lie on multiples of 1/32, and fractions of 0.3 and 0.7 stay 0.0125 away from
            // those. So no point comes within the tolerance of a side, where the two answers might
            // differ.
            const qxTPoint2d<T> point(T(this->random() % 64) - T(31.7), T(this->random() % 64) - T(31.3));
            EXPECT_EQ(GetPointLocation(point, sets, T(1e-3)), GetPointLocation(point, squares, T(1e-3)));
        }
    }
}

// Each circle touches the one around it from within, along a side that both have.
TYPED_TEST(Nesting, IsFoundForFineCurves) {
    using T = TypeParam;
    constexpr int sides = 1000;
    std::vector<qx2dPolyLine<T>> circles;
    qxContourIndices parents;
    for (const T radius : {32, 16, 8, 4}) {
        qx2dPolyLine<T> circle;
        for (int i = 0; i < sides; ++i) {
            // The first and last angles are first and -first, so both points have x = 0 and the
            // closing side lies on the y axis for each radius. It reaches radius * sin(first) up
            // and down, about 0.1005 for 32 and 0.0126 for 4, so the smaller side lies on the
            // larger.
            const double first = M_PI / sides, angle = (2 * i + 1) * first;
            circle.AddPointIfDistinct(
                {radius * T(std::cos(first) - std::cos(angle)), radius * T(std::sin(angle))});
        }
        circle.Close();
        // Circles are made from the outside in, so the previous one is the parent.
        parents.push_back(circles.empty() ? 0 : circles.size() - 1);
        circles.push_back(circle);
    }
    EXPECT_EQ(CalculateParents(circles, true), parents);
}

TYPED_TEST(Nesting, MakesPolygonsWithHoles) {
    using T = TypeParam;
    std::vector<qx2dPolyLine<T>> squares;
    // From the inside out, which gives the depths 3, 2, 1 and 0.
    for (const T half : {1, 2, 3, 4}) squares.push_back(Square<T>(0, 0, half));
    std::vector<qxContourIndices> numbers;
    auto groups = CreatePolygonsWithHoles(squares, 2, numbers, true);
    // Counting starts again at every second depth: halves 1 and 2 make one group, 3 and 4 the
    // other. The hole, with number 1, stands first as it did in the input.
    EXPECT_EQ(numbers, (std::vector<qxContourIndices>{{1, 0}, {1, 0}}));
    ASSERT_EQ(groups.size(), 2u);
    EXPECT_EQ(groups[1][1].GetPoints(), squares[3].GetPoints());
    groups = CreatePolygonsWithHoles(squares, 0, numbers);
    EXPECT_EQ(numbers, (std::vector<qxContourIndices>{{3, 2, 1, 0}}));
    EXPECT_TRUE(CreatePolygonsWithHoles(std::vector<qx2dPolyLine<T>>(), 2).empty());

    const auto getSizes = [](const std::vector<qx2dPolyLine<T>>& selected) {
        std::vector<T> sizes;
        // Around the origin, max.x is the half of a square and thus tells which one was selected.
        for (const auto& square : selected) sizes.push_back(square.GetBoundingBox().max.x);
        return sizes;
    };
    EXPECT_EQ(getSizes(GetOuterContours(squares)), (std::vector<T>{2, 4}));
    EXPECT_EQ(getSizes(GetHoles(squares)), (std::vector<T>{1, 3}));
    EXPECT_EQ(getSizes(GetInnerContours(squares)), (std::vector<T>{1, 2, 3}));
    EXPECT_EQ(getSizes(GetTopLevelContours(squares)), (std::vector<T>{4}));
    // Numbers that are passed in replace the calculated ones, so with zeros there are no holes
    // despite the nesting.
    EXPECT_TRUE(GetHoles(squares, {0, 0, 0, 0}).empty());
    EXPECT_EQ(GetHolePolygons(squares).size(), 2u);
}

TYPED_TEST(Nesting, IsRefusedForOutlinesThatCross) {
    using T = TypeParam;
    using PolyLine = qx2dPolyLine<T>;
    const auto outer = Square<T>(5, 5, 5);
    struct Case {
        std::vector<PolyLine> outlines;
        const char* error;
    };
    // The outer square spans 0 to 10. The one around (13, 5) begins at x = 10 and only touches it,
    // the one around (10, 10) spans 8 to 12 and crosses it, and the last outline crosses itself at
    // (1, 1).
    const Case cases[] = {
        {{outer, Square<T>(3, 3, 1), Square<T>(20, 20, 1), Square<T>(13, 5, 3)}, ""}, // one touches it
        {{outer, Square<T>(10, 10, 2)}, "Contours must not have intersection."},
        {{outer, PolyLine({{0, 0}, {2, 2}, {2, 0}, {0, 2}, {0, 0}})},
         "Input polygon must not have selfintersections."}};
    for (const auto& [outlines, error] : cases) {
        // A lambda can't portably capture a structured binding by its name, hence the new
        // reference. An empty message means that nothing was thrown.
        EXPECT_EQ(MessageOf([&outlines = outlines] { CalculateParents(outlines, true); }), error);
        const std::vector<qx2dContour<T>> contours(outlines.begin(), outlines.end());
        EXPECT_EQ(MessageOf([&] { CalculateParents(contours, true); }), error);
    }
    // Squares 1 and 2 overlap between 3 and 6. They are refused as children of the same parent,
    // but once square 2 names itself it is no sibling of square 1 any more.
    const std::vector holes{outer, Square<T>(4, 4, 2), Square<T>(5, 5, 2), Square<T>(5, 9, 1)};
    EXPECT_THROW(ValidateSiblingsDisjoint(holes, {0, 0, 0, 0}), misc::qxException);
    EXPECT_NO_THROW(ValidateSiblingsDisjoint(holes, {0, 0, 2, 0}));
    EXPECT_THROW(ValidateSiblingsDisjoint(std::vector{outer, holes[2], PolyLine()}, {0, 0, 0}),
                 qxcadcamException);
    // An empty inner outline passes even when the outer one is open, but a real one needs a closed
    // outline around it.
    EXPECT_NO_THROW(ValidateOuterAndInner(PolyLine({{0, 0}, {1, 1}}), PolyLine()));
    EXPECT_THROW(ValidateOuterAndInner(PolyLine({{0, 0}, {1, 1}}), outer), misc::qxException);
    EXPECT_THROW(CalculateParents(std::vector{PolyLine({{0, 0}, {1, 1}, {2, 0}})}), qxcadcamException);
}

TYPED_TEST(Nesting, DecidesDirections) {
    using T = TypeParam;
    const qx2dPolyLine<T> open({{0, 0}, {1, 1}});
    // Open outlines are skipped, so four outlines give three directions.
    const auto areClockwise = [](const std::vector<qx2dPolyLine<T>>& outlines) {
        std::vector<bool> directions;
        for (const auto& outline : outlines)
            if (outline.IsClosed()) directions.push_back(GetPolygonSignedArea(outline) < 0);
        return directions;
    };
    std::vector outlines{Square<T>(0, 0, 9), open, Square<T>(0, 0, 6), Square<T>(0, 0, 3)};
    // The outermost keeps its direction and those inside alternate: 9 stays counter-clockwise, 6
    // is turned and 3 stays. After OrientClosed has made 9 clockwise, aligning again changes
    // nothing.
    AlignClosedOrientation(outlines);
    EXPECT_EQ(areClockwise(outlines), (std::vector<bool>{false, true, false}));
    OrientClosed(outlines, true);
    EXPECT_EQ(areClockwise(outlines), (std::vector<bool>{true, false, true}));
    AlignClosedOrientation(outlines);
    EXPECT_EQ(areClockwise(outlines), (std::vector<bool>{true, false, true}));
    EXPECT_EQ(outlines[1].GetPoints(), open.GetPoints());
    EXPECT_THROW(Orient(outlines, true), misc::qxException);

    std::vector<qx2dContour<T>> contours(outlines.begin(), outlines.end()), openOnes, closedOnes;
    SeparateOpenAndClosed(contours, openOnes, closedOnes);
    EXPECT_EQ(openOnes.size(), 1u);
    EXPECT_EQ(closedOnes.size(), 3u);
}

TYPED_TEST(Nesting, OfASetIsKnownOnlyUntilItChanges) {
    using T = TypeParam;
    using Set = qx2dMultipleClosedPolyLine<T>;
    const std::vector squares{Square<T>(0, 0, 2), Square<T>(0, 0, 9), Square<T>(0, 0, 6)};
    // Exactly one contour must have the number 0, and there must be as many numbers as contours.
    EXPECT_THROW(Set(squares, {0, 1, 0}), misc::qxException);
    EXPECT_THROW(Set(squares, {1, 1, 1}), misc::qxException);
    EXPECT_THROW(Set(squares, {0, 1}), misc::qxException);
    Set set(squares, {2, 0, 1});
    EXPECT_EQ(set.GetOuter().GetPoints(), squares[1].GetPoints());
    EXPECT_EQ(set.GetMaxInclusionNumber(), 2u);
    EXPECT_TRUE(set.IsHole(2));
    EXPECT_EQ(set.GetHoles().size(), 1u);
    EXPECT_EQ(set.GetInners().size(), 2u);
    EXPECT_EQ(GetMultiplePolyLineSignedArea(set), 324 - 144 + 16);

    // The last contour fills the gap, so halves {2, 9, 6} become {6, 9}. The numbers no longer
    // hold after that, and GetOuter throws until they are calculated again.
    set.RemoveContour(0);
    EXPECT_EQ(set.GetContour(0).GetPoints(), squares[2].GetPoints());
    EXPECT_THROW(set.GetOuter(), misc::qxException);
    set.CalculateInclusionNumbers();
    EXPECT_TRUE(set.IsHole(0));
    // Adding through the reference makes the numbers outdated as well. OrientContours works
    // nevertheless and gives -324 + 144 - 16 = -196.
    set.GetContours().push_back(squares[0]);
    EXPECT_THROW(set.GetInclusionNumber(2), misc::qxException);
    EXPECT_THROW(set.GetContour(3), misc::qxException);
    set.OrientContours(true);
    EXPECT_EQ(GetPolygonsSignedArea(set.GetContours()), -196);

    std::vector sets{set, Set(Square<T>(20, 0, 1))};
    // The limit itself is removed too: the contour of 16 goes, while 324 and 144 stay. The other
    // set loses its only contour of 4 and disappears.
    Set::RemoveSmallContours(sets, 16);
    ASSERT_EQ(sets.size(), 1u);
    EXPECT_EQ(sets[0].GetContoursCount(), 2u);
}

TYPED_TEST(Nesting, SetsAreEqualWhateverTheStart) {
    using T = TypeParam;
    using Set = qx2dMultipleClosedPolyLine<T>;
    // The same corners, but from the opposite one and clockwise. IsEqual accepts that, operator==
    // does not.
    const qx2dPolyLine<T> square({{0, 0}, {1, 0}, {1, 1}, {0, 1}, {0, 0}}),
        turned({{1, 1}, {1, 0}, {0, 0}, {0, 1}, {1, 1}});
    EXPECT_TRUE(Set(square).IsEqual(Set(turned)));
    EXPECT_FALSE(Set(square) == Set(turned));
    EXPECT_FALSE(Set(square).IsEqual(Set(Square<T>(0, 0, 1))));
    EXPECT_TRUE(Set() == Set());
    Set twice(square), other(square);
    twice.AddContour(square);
    other.AddContour(turned);
    EXPECT_TRUE(twice == other);
    EXPECT_FALSE(other == twice);
}
