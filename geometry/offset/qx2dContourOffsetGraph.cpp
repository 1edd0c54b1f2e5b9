/*
 * Outlines become a graph of points and directed edges. MakeContourGraph cuts them into pieces,
 * gives points and pieces to the constructor, then finds by a ray test which way each element has
 * to run before AddEdge stores it with its reverse. The constructor also keeps a set of pieces
 * without regard to direction, numbered independently of the edges. Points are found by exact
 * comparison in sorted order, so they have to stay as the constructor leaves them.
 * RemoveCollapsingChains empties edge lists but leaves the edges themselves, so edge numbers stay
 * valid.
 */
#include "geometry/offset/qx2dContourOffsetGraph.h"

#include "geometry/contour/NegligibleLength.h"
#include "geometry/contour/PointLocation.h"
#include "geometry/contour/TwinGeometry.h"
#include "geometry/contour/qx2dContourUtils.h"
#include "geometry/contour/qx2dGeometryTangentCalc.h"
#include "geometry/contour/qxGeometryEvaluator.h"
#include "geometry/contour/qxScaleCalculator.h"
#include "geometry/core/qxGeometryUtils.h"
#include "geometry/core/qxVectorAngles.h"
#include "misc/src/AngleFunctions.h"

#include <algorithm>
#include <limits>

namespace cadcam {
namespace {

// Both the sort of the points and the binary search in GetPointIdx rely on this order, so they
// have to change together.
template<class T> bool IsLower(const qxTPoint2d<T>& a, const qxTPoint2d<T>& b) {
    return a.y < b.y || (a.y == b.y && a.x < b.x);
}

// A vertical element counts as leftwards when it runs down, so of an element and its reverse just
// one qualifies, unless it ends where it starts.
template<class T> bool RunsLeftwards(const qx2dGeometry<T>& element) {
    const qxTPoint2d<T>&start = element.GetStartPoint(), &end = element.GetEndPoint();
    return start.x > end.x || (start.x == end.x && start.y > end.y);
}

} // namespace

template<class T, template<class> class Ptr>
qx2dContourOffsetGraph<T, Ptr>::qx2dContourOffsetGraph(std::vector<Point> vertices,
                                                       const std::vector<Piece>& pieces, T tolerance)
    : tolerance(tolerance), points(std::move(vertices)) {
    std::sort(points.begin(), points.end(), IsLower<T>);
    points.erase(std::unique(points.begin(), points.end()), points.end());
    outEdges.resize(points.size());
    inEdges.resize(points.size());
    removedVertices.resize(points.size());
    // Every point starts out isolated, and AddEdge takes away those that it connects.
    for (std::uint64_t i = 0; i < points.size(); ++i) isolatedVertices.insert(isolatedVertices.end(), i);

    RemoveTwinGeometries(pieces);
    // The tree stores positions in uniquePieces, so the twins have to be gone before it is built.
    pieceTree = Tree(MakeIndexedGeometries<T, Ptr>(uniquePieces));
    for (const Piece& piece : uniquePieces)
        scale = std::max(scale, qxScaleCalculator::Calculate(std::as_const(*piece.geometry)));
}

template<class T, template<class> class Ptr>
auto qx2dContourOffsetGraph<T, Ptr>::GetEnds(const qx2dGeometry<T>& element) -> Ends {
    // The coordinates are a map key and compared exactly; twins are found only if their end points
    // agree to the last bit.
    const Point &start = element.GetStartPoint(), &end = element.GetEndPoint();
    return {start.x, start.y, end.x, end.y};
}

template<class T, template<class> class Ptr>
void qx2dContourOffsetGraph<T, Ptr>::RemoveTwinGeometries(const std::vector<Piece>& pieces) {
    for (const Piece& piece : pieces) {
        // A copy, because it may be turned around and the caller's piece has to keep its
        // direction.
        const Geometry copy = CopyGeometryTo<Ptr>(std::as_const(*piece.geometry));
        if (IsGeometryLengthNegligible(std::as_const(*copy))) continue;
        // Turned before the search, so that a line from (5, 0) to (0, 0) gets the same key as one
        // from (0, 0) to (5, 0).
        if (RunsLeftwards<T>(*copy)) copy->Reverse();
        if (FindTwin(*copy)) continue;
        // The size before the insertion is the position that the piece gets in the next line.
        mUniquePiecesByEnds[GetEnds(*copy)].push_back(uniquePieces.size());
        uniquePieces.push_back({copy, piece.sourceIndex});
    }
}

template<class T, template<class> class Ptr>
std::optional<std::uint64_t> qx2dContourOffsetGraph<T, Ptr>::FindTwin(const qx2dGeometry<T>& element) const {
    const auto found = mUniquePiecesByEnds.find(GetEnds(element));
    if (found == mUniquePiecesByEnds.end()) return {};
    // A line and an arc can share both ends, so the shapes are compared too.
    for (const std::uint64_t position : found->second)
        if (IsTwinGeometry<T>(*uniquePieces[position].geometry, element)) return position;
    return {};
}

template<class T, template<class> class Ptr>
std::uint64_t qx2dContourOffsetGraph<T, Ptr>::FindUniquePiece(std::uint64_t edge) const {
    // Unique pieces run rightwards, so an edge that runs leftwards is looked up by its reverse,
    // its partner in the pair.
    const auto position =
        FindTwin(*edges[RunsLeftwards<T>(*edges[edge].geometry) ? edge ^ 1 : edge].geometry);
    if (!position) Fail("GetOffsetEdges", "Generating geometry not found.");
    return *position;
}

template<class T, template<class> class Ptr>
void qx2dContourOffsetGraph<T, Ptr>::AddEdge(const Geometry& element) {
    // Both ends are looked up before anything changes, so an unknown point throws and leaves the
    // graph as it was.
    const std::uint64_t from = GetPointIdx(element->GetStartPoint()),
                        to = GetPointIdx(element->GetEndPoint());
    isolatedVertices.erase(from);
    isolatedVertices.erase(to);
    // This looks at the same direction only; the opposite one is an edge of its own and may be
    // added as well.
    if (HasEdge(from, to, *element)) return;
    outEdges[from].push_back(edges.size());
    // The element and its reverse have to be appended one right after the other, starting at an
    // even number, since e ^ 1 depends on it. The first call makes edge 0, listed in outEdges of
    // its start, and edge 1, listed in inEdges of its end.
    edges.push_back({from, to, element});
    const Geometry reverse = CopyGeometryTo<Ptr>(std::as_const(*element));
    reverse->Reverse();
    inEdges[to].push_back(edges.size());
    edges.push_back({to, from, reverse});
}

template<class T, template<class> class Ptr>
std::uint64_t qx2dContourOffsetGraph<T, Ptr>::GetPointIdx(const Point& point) const {
    const auto found = std::lower_bound(points.begin(), points.end(), point, IsLower<T>);
    // The search yields the first point that isn't lower, which may be a different one; there is
    // no tolerance here.
    if (found == points.end() || *found != point) Fail("GetPointIdx", "Unknown point provided");
    return found - points.begin();
}

template<class T, template<class> class Ptr>
bool qx2dContourOffsetGraph<T, Ptr>::HasEdge(std::uint64_t from, std::uint64_t to,
                                             const qx2dGeometry<T>& element) const {
    return std::any_of(outEdges[from].begin(), outEdges[from].end(), [&](std::uint64_t edge) {
        return edges[edge].to == to && IsTwinGeometry<T>(element, *edges[edge].geometry);
    });
}

template<class T, template<class> class Ptr>
void qx2dContourOffsetGraph<T, Ptr>::ValidateVerticesDegrees() const {
    // Points with both lists empty pass, as isolated points are allowed. The numbers of edges
    // aren't compared.
    for (std::size_t i = 0; i < points.size(); ++i)
        if (outEdges[i].empty() != inEdges[i].empty())
            Fail("ValidateVerticesDegrees", "Graph vertex has only out edges or only in edges.");
}

template<class T, template<class> class Ptr>
auto qx2dContourOffsetGraph<T, Ptr>::GetOutEdgeGeometries() const -> std::vector<Geometry> {
    std::vector<Geometry> geometries;
    geometries.reserve(edges.size() / 2);
    // Goes by the lists and not by edges, which still holds what RemoveCollapsingChains took out,
    // and the reverses.
    for (const auto& ofPoint : outEdges)
        for (const std::uint64_t edge : ofPoint) geometries.push_back(edges[edge].geometry);
    return geometries;
}

// The first that doesn't lead back.
template<class T, template<class> class Ptr>
std::uint64_t qx2dContourOffsetGraph<T, Ptr>::GetNextEdge(const std::vector<std::uint64_t>& edgesOfPoint,
                                                          std::uint64_t previous) const {
    for (const std::uint64_t edge : edgesOfPoint)
        if (edges[edge].to != previous) return edge;
    // At a dead end only the way back is left. The caller sees that it leads to the previous point
    // and stops there. The list must not be empty.
    return edgesOfPoint.back();
}

// The chain is followed from its tip for as long as it comes and goes by the same elements, and nothing else
// meets it. Then it depends on the side of the outline at its base that it lies on.
template<class T, template<class> class Ptr>
std::optional<std::uint64_t> qx2dContourOffsetGraph<T, Ptr>::FindBaseOfCollapsingChain(std::uint64_t tip,
                                                                                       T distance) const {
    // A tip is a point with one way in and one way out.
    if (outEdges[tip].size() != 1 || inEdges[tip].size() != 1) return {};
    std::uint64_t leaving = outEdges[tip][0], arriving = inEdges[tip][0], base = tip,
                  back = leaving ^ 1; // along the chain
    const auto goesOn = [&] {
        const std::uint64_t next = edges[leaving].to;
        // Two edges each way are what a point within the chain has: one towards the tip and one
        // onwards. A third means that something else meets there. Both compared elements begin at
        // base, as arriving is a reverse, so twins run the same way.
        return outEdges[base].size() <= 2 && inEdges[base].size() <= 2 && next != edges[back].to &&
               next != base && IsTwinGeometry<T>(*edges[leaving].geometry, *edges[arriving].geometry);
    };
    while (goesOn()) {
        base = edges[leaving].to;
        back = leaving ^ 1;
        // GetNextEdge needs at least one edge in each list.
        if (outEdges[base].empty() || inEdges[base].empty()) return {};
        leaving = GetNextEdge(outEdges[base], edges[back].to);
        arriving = GetNextEdge(inEdges[base], edges[back].to);
    }
    // The first element already isn't run both ways, so there is no chain.
    if (base == tip) return {};

    const auto angleOf = [this](std::uint64_t edge) {
        // The edges passed in all begin at the base, so parameter 0 gives their directions there.
        return GetDirectionAngleDeg(qx2dGeometryTangentCalc<T>::CalcDirection(*edges[edge].geometry, 0));
    };
    const bool isOnTheRight = misc::IsAngleInRangeDeg(angleOf(arriving), angleOf(leaving), angleOf(back));
    return isOnTheRight == (distance >= 0) ? std::optional(base) : std::nullopt;
}

template<class T, template<class> class Ptr>
void qx2dContourOffsetGraph<T, Ptr>::RemoveCollapsingChains(T distance) {
    const auto eraseEdgeTo = [this](std::vector<std::uint64_t>& edgesOfPoint, std::uint64_t point) {
        // Takes out one edge, so a different element between the same two points stays. One has to
        // exist, which the chain found before guarantees.
        edgesOfPoint.erase(std::find_if(edgesOfPoint.begin(), edgesOfPoint.end(),
                                        [&](std::uint64_t edge) { return edges[edge].to == point; }));
    };
    for (std::uint64_t tip = 0; tip < outEdges.size(); ++tip) {
        const auto base = FindBaseOfCollapsingChain(tip, distance);
        if (!base) continue;
        for (std::uint64_t point = tip; point != *base;) {
            // Read before the lists are cleared. Along a chain of 0, 1 and base 2, clearing 0 also
            // takes its edges from 1, so what is left at 1 leads on to 2.
            const std::uint64_t next = edges[outEdges[point].front()].to;
            outEdges[point].clear();
            inEdges[point].clear();
            eraseEdgeTo(outEdges[next], point);
            eraseEdgeTo(inEdges[next], point);
            // Without this mark the point would look like an isolated one to AddVertexArcs.
            removedVertices[point] = true;
            point = next;
        }
    }
}

template<class T, template<class> class Ptr>
void qx2dContourOffsetGraph<T, Ptr>::Fail(const std::string& operation, const std::string& message) {
    const bool isShared = std::is_same_v<Ptr<T>, boost::shared_ptr<T>>;
    throw misc::qxException(0, misc::qxstring("cadcam::qx2dContourOffsetGraph<" +
                                              std::string(qxTraits<T>::Word) + ",class " +
                                              (isShared ? "boost::shared_ptr" : "misc::qxAutoPointer") +
                                              ">::" + operation + ": " + message));
}

template<class T, template<class> class Ptr>
qx2dContourOffsetGraph<T, Ptr> MakeContourGraph(const std::vector<qx2dContour<T>>& contours, T tolerance,
                                                bool keepOrientation) {
    std::vector<qxTPoint2d<T>> points;
    const auto pieces = qxSplitGeometries::SplitGeometries(qx2dContourUtils::CopyGeometries<Ptr>(contours),
                                                           tolerance, &points);
    qx2dContourOffsetGraph<T, Ptr> graph(std::move(points), pieces, tolerance);
    const auto geometries = qxSplitGeometries::GetGeometries(pieces);
    // The direction test below judges an element by its ends alone, which holds only if it doesn't
    // turn back in x or y between them.
    if (!qxGeometryUtils::AllBoundingBoxesSpannedByEndPoints(geometries))
        throw misc::qxException(0,
                                u"cadcam::qx2dContourOffsetterImpl::MakeContourGraph: Bad input geomteries. "
                                u"Extremum points of every geometry must be in the endpoints.");

    const qx2dGeometryTree<T, Ptr> tree(geometries);
    for (const auto& element : geometries) {
        const qxTPoint2d<T>&start = element->GetStartPoint(), &end = element->GetEndPoint();
        const bool runsDown = IsLower(end, start);
        // From the lower end to the upper one, or to the right if level. Turned clockwise below,
        // it points to the element's right, or downwards for a level one.
        const qxTPoint2d<T> upwards = runsDown ? start - end : end - start;
        const T step =
            qxScaleCalculator::Calculate(std::as_const(*element)) * std::numeric_limits<T>::epsilon();
        // The probe must stay within the tolerance of its element. For floats with coordinates
        // near 1000 the step is about 0.00012, so a tolerance of 0.0001 throws. This applies with
        // keepOrientation as well.
        if (step > tolerance)
            throw misc::qxException(0, u"cadcam::qx2dContourOffsetterImpl::MakeContourGraph: "
                                       u"MakeContourGraph: provided tolerance is too small.");
        const qxTPoint2d<T> justRight =
            qxGeometryEvaluator::GetPointFromParameter(std::as_const(*element), T(0.5)) +
            qxTPoint2d<T>(upwards.y, -upwards.x).GetNormalized() * step;
        std::uint64_t crossings, touches;
        CountRightRayIntersections<T, Ptr>(justRight, tree, tolerance / 2, crossings, touches);

        // The probe touches its own element, so a second touch means another one lies there. An
        // odd number of crossings means that the area to the right is enclosed.
        const bool liesOnAnother = touches > 1, isInsideRight = crossings % 2 == 1;
        // In a square from (0, 0) to (10, 10), the ray from the left side crosses the right side
        // once, so the left side has to run down; from the right side it crosses nothing, so that
        // one runs up. This has to precede AddEdge, which reads the ends.
        if (!liesOnAnother && !keepOrientation && runsDown != isInsideRight) element->Reverse();
        graph.AddEdge(element);
        // With area possibly on both sides, such an element is added both ways. When its twin
        // comes up, HasEdge drops the repeats.
        if (liesOnAnother && !keepOrientation) {
            const auto reverse = CopyGeometryTo<Ptr>(std::as_const(*element));
            reverse->Reverse();
            graph.AddEdge(reverse);
        }
    }
    // Elements that keep their direction may form open outlines, which this would reject.
    if (!keepOrientation) graph.ValidateVerticesDegrees();
    return graph;
}

// Covers the class and MakeContourGraph, whose definitions are here, for the pairings listed
// below.
#define QX_GRAPH(T, Ptr)                                                                                     \
    template class qx2dContourOffsetGraph<T, Ptr>;                                                           \
    template qx2dContourOffsetGraph<T, Ptr> MakeContourGraph(const std::vector<qx2dContour<T>>&, T, bool);
QX_GRAPH(float, misc::qxAutoPointer)
QX_GRAPH(double, misc::qxAutoPointer)
QX_GRAPH(float, boost::shared_ptr)
QX_GRAPH(double, boost::shared_ptr)

} // namespace cadcam
