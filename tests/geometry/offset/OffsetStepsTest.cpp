/*
 * Checks the single steps from which offsets of 2D outlines are built, on inputs small enough to
 * work out the results by hand. Outlines are joined into a graph, turned and freed of spikes;
 * further tests cover the offset of one arc, the search for overlapping pieces, the removal of
 * loops at joints and the merging of short pieces. The typed tests run for float and double with
 * two kinds of smart pointer, as both are template arguments of the graph. Errors are compared by
 * their whole message, so changing a text or the class name in it breaks these tests.
 */
#include "geometry/contour/qx2dSelfIntersectionChecker.h"
#include "geometry/contour/qxArcCreator.h"
#include "geometry/offset/FixContourJoints.h"
#include "geometry/offset/OffsetPieces.h"
#include "geometry/offset/qx2dOverlapSegmentsFinder.h"
#include "tests/Thrown.h"
#include "tests/geometry/joining/OutlinePieces.h"

using namespace cadcam;

namespace {

// A typed test takes one type per run, so the scalar and the pointer template travel together in
// this one.
template<class T, template<class> class P> struct Kind {
    using Scalar = T;
    template<class G> using Ptr = P<G>;
    // NameOf puts this into the expected messages. Whatever isn't boost::shared_ptr gets the
    // second name, so a third kind of pointer would need a branch of its own.
    static constexpr const char* name =
        std::is_same_v<P<T>, boost::shared_ptr<T>> ? "class boost::shared_ptr" : "class misc::qxAutoPointer";
};

template<class K> class OffsetSteps : public OutlinePieces<typename K::Scalar> {
protected:
    using T = typename K::Scalar;
    using Point = qxTPoint2d<T>;
    using Graph = qx2dContourOffsetGraph<T, K::template Ptr>;
    using Geometry = typename Graph::Geometry;

    static constexpr T tolerance = std::is_same_v<T, float> ? T(1e-4) : T(1e-8);
    // Each list of points becomes one contour. Nothing is closed here: a closed outline has to
    // repeat its first point at the end.
    static Graph MakeGraph(const std::vector<std::vector<Point>>& polyLines, bool keepOrientation = false) {
        std::vector<qx2dContour<T>> contours;
        for (const auto& points : polyLines) contours.emplace_back(qx2dPolyLine<T>(points));
        return MakeContourGraph<T, K::template Ptr>(contours, tolerance, keepOrientation);
    }
    // Of closed outlines, from the graph's edges.
    static T AreaOf(const Graph& graph) {
        T area = 0;
        // Shoelace sum: for a counter-clockwise square from (0, 0) to (10, 10) the right and the
        // upper side give 50 each, and the two sides through the origin give 0. An arc would count
        // like its chord, so this fits straight edges only.
        for (const auto& element : graph.GetOutEdgeGeometries())
            area += Cross(element->GetStartPoint(), element->GetEndPoint()) / 2;
        return area;
    }
    // Rebuilds the start of a thrown message. Both template arguments are in it, so the expected
    // text differs from run to run.
    static std::string NameOf(const char* operation) {
        return "cadcam::qx2dContourOffsetGraph<" + std::string(qxTraits<T>::Word) + "," + K::name +
               ">::" + operation + ": ";
    }
};
using Kinds = testing::Types<Kind<float, misc::qxAutoPointer>, Kind<double, misc::qxAutoPointer>,
                             Kind<float, boost::shared_ptr>, Kind<double, boost::shared_ptr>>;
TYPED_TEST_SUITE(OffsetSteps, Kinds);

} // namespace

TYPED_TEST(OffsetSteps, OutlinesAreTurnedAndJoined) {
    using Points = std::vector<typename TestFixture::Point>;
    const Points clockwise{{0, 0}, {0, 10}, {10, 10}, {10, 0}, {0, 0}},
        hole{{3, 3}, {7, 3}, {7, 7}, {3, 7}, {3, 3}},
        neighbour{{10, 0}, {20, 0}, {20, 10}, {10, 10}, {10, 0}}, open{{0, 0}, {5, 0}, {5, 5}};
    struct Case {
        std::vector<Points> outlines;
        bool keepOrientation;
        double area;
        std::size_t edges, uniquePieces;
    };
    // Each piece has two entries in edges, so 4 sides make 8, while uniquePieces counts a side
    // once however often it occurs: two neighbouring squares have 8 sides but 7 unique ones.
    // Unless the orientation is kept, the outer outline ends up counter-clockwise and the hole
    // clockwise, hence 100 - 16. The same square taken twice gives 0 because the two copies then
    // run in opposite directions.
    const Case cases[] = {
        {{clockwise}, false, 100, 8, 4},
        {{clockwise}, true, -100, 8, 4},
        {{clockwise, hole}, false, 100 - 16, 16, 8},
        {{clockwise, neighbour}, false, 200, 16, 7}, // their common side is there in both directions
        {{clockwise, clockwise}, false, 0, 16, 4},
        {{open}, true, 12.5, 4, 2},
        {{}, false, 0, 0, 0},
    };
    for (const Case& c : cases) {
        const auto graph = this->MakeGraph(c.outlines, c.keepOrientation);
        EXPECT_NEAR(this->AreaOf(graph), c.area, 1e-3);
        EXPECT_EQ(graph.edges.size(), c.edges);
        EXPECT_EQ(graph.uniquePieces.size(), c.uniquePieces);
    }

    // An open path passes only with its orientation kept, as in the table. Otherwise it is
    // refused, since its first point has no edge coming in and its last one none going out.
    EXPECT_EQ(MessageOf([&] { this->MakeGraph({open}); }),
              this->NameOf("ValidateVerticesDegrees") + "Graph vertex has only out edges or only in edges.");
    const auto graph = this->MakeGraph({clockwise});
    // A vertex index isn't the place in the input: (10, 10) has index 2 in the list but 3 in the
    // graph.
    EXPECT_EQ(graph.GetPointIdx({10, 10}), 3u);
    // The point is off by 0.00001, less than the float tolerance of 0.0001, and still unknown. The
    // lookup doesn't forgive what the building of the graph does.
    EXPECT_EQ(MessageOf([&] {
                  graph.GetPointIdx({10, typename TypeParam::Scalar(10.00001)});
              }),
              this->NameOf("GetPointIdx") + "Unknown point provided");
}

// A spike goes out from way[1] to way[2] and straight back. It has to disappear for one sign of
// the distance and stay for the other.
TYPED_TEST(OffsetSteps, SpikesVanishOnTheSideOfTheOffset) {
    const struct {
        std::vector<qxTPoint2d<typename TypeParam::Scalar>> way; // the spike is in its middle
        bool isOnTheRight;
    } cases[] = {
        {{{0, 0}, {5, 0}, {5, -3}, {5, 0}, {10, 0}}, true},
        {{{0, 0}, {10, 3}, {10, 1}, {10, 3}, {4, -1}}, false}, // outside a sharp turn to the right
    };
    for (const auto& c : cases) {
        // The ways are open, so the graph can be built only with the orientation kept.
        const auto graph = this->MakeGraph({c.way}, true);
        const std::uint64_t tip = graph.GetPointIdx(c.way[2]), base = graph.GetPointIdx(c.way[1]);
        for (const int distance : {1, -1}) {
            // Pruning changes the graph, so each distance starts from a fresh copy.
            auto pruned = graph;
            pruned.RemoveCollapsingChains(distance);
            // A positive distance removes spikes on the right of the way, a negative one those on
            // the left.
            const bool vanishes = c.isOnTheRight == (distance > 0);
            EXPECT_EQ(pruned.removedVertices[tip], vanishes);
            EXPECT_FALSE(pruned.removedVertices[base]);
            // With the spike, the base has one edge to the tip and one onwards. Without it only
            // the way onwards is left, and 2 of the 4 pieces.
            EXPECT_EQ(pruned.outEdges[base].size(), vanishes ? 1u : 2u);
            EXPECT_EQ(pruned.GetOutEdgeGeometries().size(), vanishes ? 2u : 4u);
        }
    }
}

TYPED_TEST(OffsetSteps, ArcsAreUsedUp) {
    using T = typename TypeParam::Scalar;
    struct Case {
        T sweep, distance, radius;
    };
    // The arc has radius 2. The distance is added to it when the arc runs counter-clockwise and
    // subtracted when it runs clockwise: 2 + 0.5 = 2.5, but 2 - 0.5 = 1.5. At 2 - 2 = 0 and 2 - 3
    // = -1 nothing of the arc is left, which the table writes as radius 0 and the function as an
    // empty pointer.
    for (const Case& c : {Case{90, T(0.5), T(2.5)}, {-90, T(0.5), T(1.5)}, {90, -2, 0}, {-90, 3, 0}}) {
        const qx2dArc<T> arc({1, 1}, 2, 30, c.sweep);
        const auto offset = GetEdgeOffset<TypeParam::template Ptr, T>(arc, c.distance);
        ASSERT_EQ(bool(offset), c.radius > 0);
        if (offset) {
            EXPECT_NEAR(offset->GetLength(), c.radius * M_PI / 2, 1e-5);
        }
    }
}

TYPED_TEST(OffsetSteps, OverlapsAreFound) {
    using T = typename TypeParam::Scalar;
    using Geometry = typename TestFixture::Geometry;
    const auto line = [](T from, T to, T y = 0) { return Geometry(new qx2dLine<T>({from, y}, {to, y})); };
    const auto arc = [](T start, T sweep) { return Geometry(new qx2dArc<T>({0, 0}, 10, start, sweep)); };
    struct Case {
        std::vector<Geometry> elements;
        std::vector<std::vector<T>> parts;
    };
    const std::vector<T> whole{0, 1};
    // The parts are pairs of start and end between 0 and 1, measured in the element's own
    // direction, of what no other element covers. The arcs from 0 to 90 and from 120 back to 60
    // degrees share 60 to 90, so the first keeps 0 to 60 / 90 and the second 0 to 30 / 60.
    // Touching at an end isn't an overlap. A single element gives an empty result, not one entry
    // with the whole.
    const Case cases[] = {
        {{line(0, 10)}, {}},
        {{line(0, 10), line(10, 0)}, {{}, {}}},
        {{line(0, 10), line(5, 15)}, {{0, T(0.5)}, {T(0.5), 1}}},
        {{line(2, 3), line(0, 10)}, {{}, {0, T(0.2), T(0.3), 1}}},
        {{line(0, 10), line(7, 8), line(2, 1)}, {{0, T(0.1), T(0.2), T(0.7), T(0.8), 1}, {}, {}}},
        {{line(0, 10), line(10, 20), line(0, 10, 1)}, {whole, whole, whole}},
        {{arc(0, 180), arc(180, 180)}, {whole, whole}},
        {{arc(0, 90), arc(120, -60)}, {{0, T(2. / 3)}, {0, T(0.5)}}},
        {{arc(0, 90), Geometry(new qx2dLine<T>({10, 0}, {0, 10}))}, {whole, whole}},
    };
    for (const Case& c : cases) {
        const auto parts = qx2dOverlapSegmentsFinder::GetNonOverlappingIntervals(c.elements, this->tolerance);
        ASSERT_EQ(parts.size(), c.parts.size());
        for (std::size_t i = 0; i < parts.size(); ++i) {
            ASSERT_EQ(parts[i].size(), c.parts[i].size());
            for (std::size_t k = 0; k < parts[i].size(); ++k) EXPECT_NEAR(parts[i][k], c.parts[i][k], 1e-5);
        }
    }
}

// An arc runs on past a crossing to the joint, and the next element comes back through it.
TEST(ContourJoints, LoseTheirLoops) {
    using Point = qxTPoint2d<double>;
    using Element = misc::qxAutoPointer<qx2dGeometry<double>>;
    const auto onCircle = [](double angle) { return Point(std::cos(angle), std::sin(angle)) * 10; };
    // The point far is the joint mirrored at the crossing, so a line from the joint to far meets
    // the circle again exactly halfway.
    const Point joint = onCircle(-0.1), crossing = onCircle(-1), far = crossing + (crossing - joint),
                corner(-20, -20), start(-10, 0);
    const Element arc(new qx2dArc<double>({0, 0}, start, joint, false)),
        below(new qx2dLine<double>(far, corner)), closing(new qx2dLine<double>(corner, start));
    const Element nexts[] = {Element(new qx2dLine<double>(joint, far)),
                             qxArcCreator::CreateArcThroughPoints(joint, crossing + Point(0.1, 0.1), far)};
    for (const Element& next : nexts)
        for (const bool isReversed : {false, true}) {
            qx2dContour<double> contour;
            for (const Element& element : {arc, next, below, closing}) contour.AddGeometry(element);
            if (isReversed) contour.Reverse();
            const auto hasLoop = [&contour] {
                const auto& elements = contour.GetElements();
                // Starting with the last element includes the joint where the contour closes. The
                // exchange below then hands over each element as the predecessor of the next.
                auto previous = elements.back();
                return std::any_of(elements.begin(), elements.end(), [&](const Element& element) {
                    return qx2dSelfIntersectionChecker::DoNeighboursIntersect<double>(
                        *std::exchange(previous, element), *element);
                });
            };
            EXPECT_TRUE(hasLoop());
            FixContourJoints(contour);
            EXPECT_FALSE(hasLoop());
            ASSERT_TRUE(contour.IsClosed());
            // The arc ends near the crossing now.
            const auto& shortened = isReversed ? contour.GetElements().back() : contour.GetElements().front();
            // The arc now spans from pi to 2 pi - 1 instead of 2 pi - 0.1, about 21.4 instead of
            // 30.4. The wide tolerance is for the second kind of neighbour, which passes 0.1
            // beside the crossing. Elements are shortened, not dropped, so there are still four.
            EXPECT_NEAR(shortened->GetLength(), 10 * (M_PI - 1), 0.2);
            EXPECT_EQ(contour.GetElements().size(), 4u);
        }
}

TEST(ShortPieces, BecomeLinesOfTheLength) {
    // A square of side 4 whose sides consist of pieces as long as the step, which must divide 4.
    const auto square = [](double step) {
        qx2dContour<double> contour;
        qxTPoint2d<double> at(0, 0);
        for (const auto& side : {qxTPoint2d<double>(1, 0), {0, 1}, {-1, 0}, {0, -1}})
            for (double done = 0; done < 4; done += step) {
                contour.AddGeometry(misc::MakeAuto<qx2dLine<double>>(at, at + side * step));
                at += side * step;
            }
        return contour;
    };
    // Pieces of length 1 are gathered until they reach 1.5, so two of them make one line and 16
    // become 8.
    EXPECT_EQ(PolygonizeByLength(square(1), 1.5).GetElements().size(), 8u);
    // A length equal to the whole perimeter leaves the number of pieces as it was.
    EXPECT_EQ(PolygonizeByLength(square(1), 16.).GetElements().size(), 16u);
    const std::string name = "cadcam::qx2dContourOffsetterImpl::PolygonizeByLength: ";
    // A piece exactly as long as the threshold is refused already.
    EXPECT_EQ(MessageOf([&] { PolygonizeByLength(square(1), 1.); }),
              name + "Geometry must be shorter than threshold");
    EXPECT_EQ(MessageOf([&] { PolygonizeByLength(qx2dContour<double>(), 1.); }),
              name + "Contour must not be empty.");
    // Without its second piece the contour jumps from (1, 0) to (2, 0). The pieces are too long
    // for this threshold as well, so the message also shows that continuity is checked first.
    auto torn = square(1);
    torn.EditElements().erase(std::next(torn.GetElements().begin()));
    EXPECT_EQ(MessageOf([&] { PolygonizeByLength(torn, 1.); }), name + "Contour must be continuous.");
}
