/*
 * Turns outlines that cross themselves or each other into rings that at most touch, and can then
 * part the touching corners. Outlines become rings in double without their closing points, Graph
 * cuts these where they meet and holds the pieces between vertices, and ExtractRing takes out one
 * boundary after another until no piece is left. SeparateTouchingPoints comes last, since it looks
 * for exactly equal points, which the shared vertices of the graph give. ResolveToTouching stops
 * before that step.
 */
#include "geometry/joining/qx2dSelfintersectionResolver.h"

#include "geometry/contour/GeometryTraits.h"
#include "geometry/contour/qx2dGeometryPolygonizer.h"
#include "geometry/contour/qx2dSelfIntersectionChecker.h"
#include "geometry/contour/qxMinSquaredDistance.h"
#include "geometry/contour/qxPolyLineUtils.h"
#include "geometry/joining/SeparateTouchingPoints.h"
#include "geometry/splitting/qxSplitGeometries.h"

#include <algorithm>
#include <map>
#include <numeric>

// Everything is computed in double: float has no digits to tell a crossing from a corner beside it.
namespace cadcam {
namespace {

constexpr double SamePoint = 1e-8; // points within this distance become one

using Plan = qxTPoint2d<double>;
template<class Point> Plan GetPlan(const Point& point) {
    return {double(point.x), double(point.y)};
}

template<class PolyLine>
using DoublePointOf =
    std::conditional_t<std::is_same_v<PolyLine, typename qx2dTraits<qxScalarOf<PolyLine>>::PolyLine>,
                       qxTPoint2d<double>, qxTPoint3d<double>>;
template<class Point>
using ElementOf = std::conditional_t<std::is_same_v<Point, Plan>, qx2dGeometry<double>, qx3dGeometry<double>>;

// Whether a corner repeats a neighbour, or one of its sides runs back along the other.
template<class Point> bool IsNeedless(const Point& previous, const Point& corner, const Point& next) {
    const Plan before = GetPlan(previous), at = GetPlan(corner), after = GetPlan(next);
    const double arriving = (at - before).Length(), leaving = (after - at).Length();
    if (arriving <= SamePoint || leaving <= SamePoint) return true;
    // The end of the shorter side is measured against the longer side. With previous (0, 0),
    // corner (5, 0) and next (2, 0), next lies on the arriving side, so the corner goes. With next
    // at (7, 0) the distance is 2, so a corner on a straight run stays.
    const double distance2 = leaving <= arriving
                                 ? qxMinSquaredDistance::SquaredDistancePointToSegment(after, before, at)
                                 : qxMinSquaredDistance::SquaredDistancePointToSegment(before, at, after);
    return distance2 <= SamePoint * SamePoint;
}

template<class Point> void RemoveNeedlessCorners(qxRing<Point>& ring) {
    std::size_t i = 0, checked = 0; // the last ones before i
    while (ring.size() > 2 && checked < ring.size()) {
        const std::size_t count = ring.size();
        if (!IsNeedless(ring[(i + count - 1) % count], ring[i], ring[(i + 1) % count])) {
            ++checked;
            i = (i + 1) % count;
            continue;
        }
        ring.erase(ring.begin() + std::ptrdiff_t(i));
        i = (i == 0 ? count - 1 : i) - 1; // both neighbours have to be looked at again
        // The corner before is open again, and so is the one after. In a ring of 5 with 4 checked,
        // removing the fifth leaves 4 corners, of which min(3, 2) = 2 still count as checked. The
        // subtraction can't wrap, as the loop needs more than 2 corners.
        checked = std::min(checked - (checked > 0), count - 3);
    }
}

template<class PolyLine> auto PrepareInput(const std::vector<PolyLine>& polyLines) {
    std::vector<qxRing<DoublePointOf<PolyLine>>> rings;
    for (const PolyLine& polyLine : polyLines) {
        if (!polyLine.IsClosed())
            throw misc::qxException(
                0, u"cadcam::qx2dSelfintersectionResolver::PrepareInput: Can't process open polyLine.");
        qxRing<DoublePointOf<PolyLine>> ring;
        for (const auto& point : polyLine.GetPoints()) ring.emplace_back(point);
        ring.pop_back();
        RemoveNeedlessCorners(ring);
        if (ring.size() > 2) rings.push_back(std::move(ring));
    }
    return rings;
}

// Without what shrinks to nothing in the polylines' precision.
template<class PolyLine, class Point>
void AppendPolyLines(const std::vector<qxRing<Point>>& rings, std::vector<PolyLine>& output) {
    for (const qxRing<Point>& ring : rings) {
        PolyLine polyLine;
        qxPolyLineAppender<PolyLine> appender(polyLine);
        for (const Point& point : ring) appender.AppendPoint(qxPointOf<PolyLine>(point));
        if (polyLine.GetPoints().size() < 3) continue;
        polyLine.Close();
        output.push_back(std::move(polyLine));
    }
}

// All places where outlines cross or have corners, and the pieces between them.
template<class Point> class Graph {
public:
    explicit Graph(const std::vector<qxRing<Point>>& rings) {
        using Line = std::conditional_t<std::is_same_v<Point, Plan>, qx2dLine<double>, qx3dLine<double>>;
        std::vector<misc::qxAutoPointer<ElementOf<Point>>> lines;
        for (const qxRing<Point>& ring : rings)
            for (std::size_t i = 0; i < ring.size(); ++i)
                lines.emplace_back(new Line(ring[i], ring[(i + 1) % ring.size()]));
        for (const auto& piece : qxSplitGeometries::SplitGeometries(lines, SamePoint)) {
            const std::size_t start = GetPointIndex(std::as_const(*piece.geometry).GetStartPoint()),
                              end = GetPointIndex(std::as_const(*piece.geometry).GetEndPoint());
            if (start == end) continue;
            // This has to look before the count is raised. Twins are two pieces between the same
            // vertices, as where outlines have a side in common.
            mHasTwins |= mVertices[start].pieceCounts.contains(end);
            ++mVertices[start].pieceCounts[end];
            ++mVertices[end].pieceCounts[start];
            // HasCrossings compares this with the number of vertices. A bow tie of 4 sides has 5
            // vertices but 6 pieces. Two squares that touch at one corner have 7 and 8, so
            // touching counts as well.
            ++mPieceCount;
        }
        mFromTheLeft.resize(mVertices.size());
        std::iota(mFromTheLeft.begin(), mFromTheLeft.end(), 0);
        std::stable_sort(mFromTheLeft.begin(), mFromTheLeft.end(), [this](std::size_t a, std::size_t b) {
            return mVertices[a].point.x < mVertices[b].point.x;
        });
    }

    // Separate outlines have as many corners as sides.
    bool HasCrossings() const { return mHasTwins || mVertices.size() != mPieceCount; }
    bool IsEmpty() const { return mPieceCount == 0; }

    // Takes out the outer boundary of what lies leftmost. Empty when it has a loose end.
    qxRing<Point> ExtractRing() {
        while (mVertices[mFromTheLeft[mLeftmost]].pieceCounts.empty()) ++mLeftmost;
        // No vertex that still has pieces lies farther left, so a walk that arrives as if from the
        // left and takes the sharpest right turn each time follows the outside. The search above
        // needs a piece to be left, which ResolveRings ensures through IsEmpty.
        const std::size_t start = mFromTheLeft[mLeftmost];
        std::vector<std::size_t> walk{start};
        do {
            // A dead end gives an empty ring, but the pieces walked so far are gone, so the
            // caller's loop still comes to an end.
            if (mVertices[walk.back()].pieceCounts.empty()) return {};
            const std::size_t next = FindNext(walk);
            RemovePiece(walk.back(), next);
            walk.push_back(next);
        } while (walk.back() != start);
        walk.pop_back();
        // For a bow tie with the corners (0, 0), (2, 2), (2, 0), (0, 2), a walk from (0, 0) gives
        // (0, 0), (1, 1), (2, 0), (2, 2), (1, 1), (0, 2): one ring that passes the crossing twice,
        // which SeparateTouchingPoints can then part.
        qxRing<Point> ring;
        for (const std::size_t vertex : walk) ring.push_back(mVertices[vertex].point);
        return ring;
    }

private:
    struct Vertex {
        Point point;
        std::map<std::size_t, int> pieceCounts; // by the vertex at the other end
    };

    // The pieces share their ends to the bit.
    std::size_t GetPointIndex(const Point& point) {
        // Only x and y make a vertex, so points of space one above the other share one and take
        // the height of the first that came.
        const auto [position, isNew] = mIndices.try_emplace({point.x, point.y}, mVertices.size());
        if (isNew) mVertices.push_back({point, {}});
        return position->second;
    }

    void RemovePiece(std::size_t a, std::size_t b) {
        for (const auto& [from, to] : {std::pair(a, b), std::pair(b, a)}) {
            const auto position = mVertices[from].pieceCounts.find(to);
            // Used up entries are erased because an empty map is how ExtractRing tells that a
            // vertex has no pieces left.
            if (--position->second == 0) mVertices[from].pieceCounts.erase(position);
        }
        --mPieceCount;
    }

    std::size_t FindNext(const std::vector<std::size_t>& walk) const {
        const auto& pieceCounts = mVertices[walk.back()].pieceCounts;
        const bool isFirst = walk.size() == 1;
        const Plan at = GetPlan(mVertices[walk.back()].point),
                   arriving = isFirst ? Plan(1, 0) : at - GetPlan(mVertices[walk[walk.size() - 2]].point);
        std::size_t best = pieceCounts.begin()->first;
        double bestTurn = -qxTraits<double>::Huge;
        for (const auto& [next, count] : pieceCounts) {
            if (!isFirst && next == walk[walk.size() - 2]) continue; // only when there is no other way
            const double turn = RateTurn(arriving, GetPlan(mVertices[next].point) - at);
            if (turn > bestTurn) {
                bestTurn = turn;
                best = next;
            }
        }
        return best;
    }

    // From 2 for the sharpest right turn through 0 for straight on to -2 for the sharpest left turn.
    static double RateTurn(const Plan& arriving, const Plan& leaving) {
        const double lengths = arriving.Length() * leaving.Length(),
                     cosine = Dot(arriving, leaving) / lengths;
        constexpr double straight = 1e-8;
        // The difference grows from 0 for straight on to 2 for straight back: a right turn of 90
        // degrees gives 1, a left one -1. Turning back exactly has no side and gets -2, so that it
        // isn't mistaken for the sharpest right turn.
        return Cross(arriving, leaving) / lengths < -straight ? 1 - cosine : cosine - 1;
    }

    std::vector<Vertex> mVertices;
    std::map<std::pair<double, double>, std::size_t> mIndices;
    std::vector<std::size_t> mFromTheLeft;
    std::size_t mLeftmost = 0, mPieceCount = 0;
    bool mHasTwins = false;
};

// Outlines with a common side leave it behind as a ring that runs out and back.
template<class Point> bool HasArea(const qxRing<Point>& ring) {
    double area = 0, length = 0;
    const Plan origin = GetPlan(ring[0]);
    for (std::size_t i = 0; i < ring.size(); ++i) {
        const Plan from = GetPlan(ring[i]) - origin, to = GetPlan(ring[(i + 1) % ring.size()]) - origin;
        area += Cross(from, to) / 2;
        length += (to - from).Length();
    }
    // Taken relative to the length, this is a limit on the width: a strip 10 long, about 20
    // around, is dropped when it is no wider than about 2e-8.
    return std::abs(area) > SamePoint * length;
}

// False when there was nothing to do.
template<class Point> bool ResolveRings(std::vector<qxRing<Point>>& rings) {
    Graph<Point> graph(rings);
    if (!graph.HasCrossings()) return false;
    rings.clear();
    bool hasLooseEnds = false;
    while (!graph.IsEmpty()) {
        qxRing<Point> ring = graph.ExtractRing();
        hasLooseEnds |= ring.empty();
        if (!ring.empty() && HasArea(ring)) rings.push_back(std::move(ring));
    }
    // Loose ends are dropped silently as long as some ring came out; they are reported only when
    // nothing is left of the outlines.
    if (rings.empty() && hasLooseEnds)
        throw misc::qxException(0,
                                u"cadcam::qx2dSelfintersectionResolver::ResolveToTouching: Can't resolve to "
                                u"touching polylines.");
    return true;
}

template<class PolyLine>
std::vector<PolyLine> ResolvePolyLines(const std::vector<PolyLine>& polyLines, double distance) {
    auto rings = PrepareInput(polyLines);
    ResolveRings(rings);
    // The smallest step comes from the polylines' own scalar type, not from the double used here,
    // since the result goes back to that type.
    if (!SeparateTouchingPoints(rings, distance, qxTraits<qxScalarOf<PolyLine>>::Eps))
        throw misc::qxException(
            0, u"cadcam::qx2dSelfintersectionResolver::Resolve: Cannot shift touching points");
    std::vector<PolyLine> resolved;
    AppendPolyLines(rings, resolved);
    return resolved;
}

} // namespace

template<class Outline, class T>
std::vector<Outline> qx2dSelfintersectionResolver::Resolve(const std::vector<Outline>& outlines, T distance) {
    if constexpr (qxIsContourKind<Outline>) {
        // This keeps the arcs of contours that need no work; polygonizing would turn them into
        // lines for good.
        if (!qx2dSelfIntersectionChecker::HasSelfIntersections(outlines)) return Outline::CopyDeep(outlines);
        constexpr T chordTolerance = T(0.01);
        return qxPolyLineUtils::ToContours(
            ResolvePolyLines(qx2dGeometryPolygonizer<T>::Polygonize(outlines, chordTolerance), distance));
    } else {
        return ResolvePolyLines(outlines, distance);
    }
}

template<class PolyLine, class T>
PolyLine qx2dSelfintersectionResolver::Resolve(const PolyLine& polyLine, T distance) {
    const std::vector<PolyLine> resolved = Resolve(std::vector<PolyLine>{polyLine}, distance);
    // An outline may fall apart into several. Only the first is returned here, and an empty
    // polyline when nothing is left.
    return resolved.empty() ? PolyLine() : resolved.front();
}

template<class PolyLine>
bool qx2dSelfintersectionResolver::ResolveToTouching(const std::vector<PolyLine>& polyLines,
                                                     std::vector<PolyLine>& output) {
    auto rings = PrepareInput(polyLines);
    const bool isResolved = ResolveRings(rings);
    // The rings are added to whatever output already holds, also when the result is false, which
    // only says that there was nothing to cut.
    AppendPolyLines(rings, output);
    return isResolved;
}

// The templates are defined in this .cpp, so another type of outline needs its own line below
// before callers can link. Contours get only the version for several outlines.
#define QX_RESOLVE_OUTLINES(Outline, T)                                                                      \
    template std::vector<Outline> qx2dSelfintersectionResolver::Resolve(const std::vector<Outline>&, T);
#define QX_RESOLVE(PolyLine, T)                                                                              \
    QX_RESOLVE_OUTLINES(PolyLine, T)                                                                         \
    template PolyLine qx2dSelfintersectionResolver::Resolve(const PolyLine&, T);                             \
    template bool qx2dSelfintersectionResolver::ResolveToTouching(const std::vector<PolyLine>&,              \
                                                                  std::vector<PolyLine>&);
QX_RESOLVE(qx2dPolyLine<float>, float)
QX_RESOLVE(qx2dPolyLine<double>, double)
QX_RESOLVE(qx3dPolyLine<double>, double)
QX_RESOLVE_OUTLINES(qx2dContour<float>, float)
QX_RESOLVE_OUTLINES(qx2dContour<double>, double)

} // namespace cadcam
