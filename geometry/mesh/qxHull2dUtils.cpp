/*
 * Finds the convex hull of 2D points as a lower and an upper chain, and from it the rectangle of
 * least area or a closed outline. Points well inside are dropped first, the rest are sorted by x
 * and then y, and one scan in each direction builds a chain. The rectangle search relies on that
 * order, because its four calipers start at extreme points and roll along the chains.
 */
#include "geometry/mesh/qxHull2dUtils.h"

#include <algorithm>

namespace cadcam {
namespace {

// Replaces what the chain held. A point goes when the path over it to the next one turns right or
// runs straight, so points on an edge go too: with (0,0) and (1,1) on the chain, (2,0) gives a
// cross product of -2 and removes (1,1).
template<class Iterator, class Points> void AppendChain(Iterator begin, Iterator end, Points& chain) {
    chain.clear();
    for (Iterator p = begin; p != end; ++p) {
        while (chain.size() >= 2 &&
               Cross(chain.back() - chain[chain.size() - 2], *p - chain[chain.size() - 2]) <= 0)
            chain.pop_back();
        chain.push_back(*p);
    }
}

// Most points of a mesh lie inside the polygon of the eight that reach farthest, and needn't be sorted.
template<class T> void RemoveInnerPoints(std::vector<qxTPoint2d<T>>& points) {
    constexpr std::size_t fewest = 100;
    if (points.size() < fewest) return;
    const qxTPoint2d<T> directions[8] = {{1, 0},  {1, 1},   {0, 1},  {-1, 1},
                                         {-1, 0}, {-1, -1}, {0, -1}, {1, -1}};
    qxTPoint2d<T> corners[8];
    T reach[8];
    std::fill_n(corners, 8, points[0]);
    for (int i = 0; i < 8; ++i) reach[i] = Dot(directions[i], points[0]);
    for (const qxTPoint2d<T>& p : points) {
        // Four sums serve all eight directions, since direction i + 4 is the opposite of i and its
        // reach is the negated sum.
        const T r[4] = {p.x, p.x + p.y, p.y, p.y - p.x};
        for (int i = 0; i < 4; ++i) {
            if (r[i] > reach[i]) {
                reach[i] = r[i];
                corners[i] = p;
            }
            if (-r[i] > reach[i + 4]) {
                reach[i + 4] = -r[i];
                corners[i + 4] = p;
            }
        }
    }
    struct Edge {
        qxTPoint2d<T> normal;
        T offset;
    } edges[8];
    int count = 0;
    for (int i = 0; i < 8; ++i) {
        const qxTPoint2d<T> a = corners[i], way = corners[(i + 1) % 8] - a;
        if (way.x == 0 && way.y == 0) continue;
        const qxTPoint2d<T> normal(-way.y, way.x); // inwards
        // Shifts the edge inwards by an allowance for rounding, so that points on it or next to it
        // stay. From (0,0) to (4,0) the normal is (0,4) and the slack 4 * 4 * 16 = 256 epsilon;
        // (1,1) yields 4 and counts as inside this edge.
        const T slack = (std::abs(way.x) + std::abs(way.y)) *
                        (std::abs(a.x) + std::abs(a.y) + std::abs(way.x) + std::abs(way.y)) *
                        std::numeric_limits<T>::epsilon() * 16;
        edges[count++] = {normal, Dot(normal, a) + slack};
    }
    if (count < 3) return;
    std::erase_if(points, [&](const qxTPoint2d<T>& p) {
        bool inside = true;
        for (int i = 0; i < count; ++i)
            inside &= edges[i].normal.x * p.x + edges[i].normal.y * p.y > edges[i].offset;
        return inside;
    });
}

// Swaps coordinates and so adds no rounding. The mask admits negative counts: -1 becomes 3, which
// takes (1,0) to (0,-1).
template<class T> qxTPoint2d<T> Turned(const qxTPoint2d<T>& v, int quarterTurns) {
    qxTPoint2d<T> turned = v;
    for (int i = 0; i < (quarterTurns & 3); ++i) turned = {-turned.y, turned.x};
    return turned;
}

// One side of a rectangle that is turned around the hull; it rolls over its part of a chain.
template<class T> struct Caliper {
    const std::vector<qxTPoint2d<T>>& chain;
    std::size_t current, end;
    bool HasEdge() const { return current < end; }
    const qxTPoint2d<T>& Support() const { return chain[current]; }
    qxTPoint2d<T> Edge() const { return chain[current + 1] - chain[current]; }
    // The squared cosine of the turn to the next edge: the largest is reached first.
    T NearnessOfEdge(const qxTPoint2d<T>& direction) const {
        const qxTPoint2d<T> edge = Edge();
        const T along = Dot(direction, edge);
        // Squaring loses the sign, so an edge more than a quarter turn away gets -1. Seen from
        // (1,0), edge (4,3) gives 16/25 = 0.64 and (3,4) gives 0.36, so (4,3) is reached first.
        return along < 0 ? T(-1) : along * along / Dot(edge, edge);
    }
};

} // namespace

template<class T> void qxHull2dUtils<T>::ComputeConvexHull(Points& points, qxConvexHull2d<T>& hull) {
    std::erase_if(points,
                  [](const auto& p) { return std::isnan(p.x) || std::isnan(p.y); }); // can't be sorted
    RemoveInnerPoints(points);
    std::sort(points.begin(), points.end(),
              [](const auto& p, const auto& q) { return p.x < q.x || (p.x == q.x && p.y < q.y); });
    AppendChain(points.begin(), points.end(), hull.lower);
    AppendChain(points.rbegin(), points.rend(), hull.upper);
}

// Inner points are measured against the last one kept, so small steps add up: of x = 0, 4e-7, 8e-7
// and 1.2e-6 the middle two go. The last point stays; the first goes only if just these two remain
// and are near each other.
template<class T> void qxHull2dUtils<T>::RemoveNearDuplicates(Points& chain) {
    constexpr double tolerance = 1e-6;
    const auto areNear = [&chain](std::size_t i) {
        const qxTPoint2d<T> step = chain[i] - chain[i - 1];
        return std::abs(step.x) + std::abs(step.y) < tolerance;
    };
    for (std::size_t i = 1; i + 1 < chain.size();) {
        if (areNear(i))
            chain.erase(chain.begin() + std::ptrdiff_t(i));
        else
            ++i;
    }
    if (chain.size() >= 2 && areNear(chain.size() - 1)) chain.erase(chain.end() - 2);
}

// The smallest rectangle has a side on an edge of the hull, so four calipers turn from edge to edge.
template<class T>
qxOrientedRectangle2d<T> qxHull2dUtils<T>::ComputeMinimalAreaRectangle(const qxConvexHull2d<T>& hull) {
    const Points &upper = hull.upper, &lower = hull.lower;
    qxOrientedRectangle2d<T> best;
    if (upper.size() < 2 || lower.size() < 2) return best;
    if (upper.size() == 2 && lower.size() == 2) {
        best.u = (lower[1] - lower[0]).GetNormalized();
        best.v = Turned(best.u, 1);
        best.corner = lower[0];
        best.lengths[0] = (lower[1] - lower[0]).Length();
        return best;
    }
    // Ties go to the later point, the leftmost of the highest and the rightmost of the lowest. A
    // level edge there already lies on the starting rectangle and is left to the side before,
    // which reaches it last.
    std::size_t top = 0, bottom = 0;
    for (std::size_t i = 0; i < upper.size(); ++i)
        if (upper[i].y >= upper[top].y) top = i;
    for (std::size_t i = 0; i < lower.size(); ++i)
        if (lower[i].y <= lower[bottom].y) bottom = i;
    best.u = {1, 0};
    best.v = {0, 1};
    best.corner = {lower[0].x, lower[bottom].y};
    best.lengths[0] = upper[0].x - lower[0].x;
    best.lengths[1] = upper[top].y - lower[bottom].y;

    Caliper<T> calipers[4] = {{lower, 0, bottom}, // left, bottom, right, top
                              {lower, bottom, lower.size() - 1},
                              {upper, 0, top},
                              {upper, top, upper.size() - 1}};
    qxTPoint2d<T> direction(0, -1); // of the left side
    while (true) {
        int next = -1;
        // Lower than the -1 of a far edge, so that a side is still chosen when only such edges
        // remain.
        T nearest = -2;
        for (int k = 0; k < 4; ++k) {
            if (!calipers[k].HasEdge()) continue;
            const T nearness = calipers[k].NearnessOfEdge(Turned(direction, k));
            if (nearness > nearest || (k >= 2 && nearness == nearest)) {
                nearest = nearness;
                next = k;
            }
        }
        if (next < 0) return best;
        // Turning the edge back by its side's number of quarter turns gives the direction of the
        // left side, from which the other three follow.
        direction = Turned(calipers[next].Edge().GetNormalized(), -next);
        const auto foot = [&direction](const qxTPoint2d<T>& p, const qxTPoint2d<T>& base) {
            return base + Dot(p - base, direction) / Dot(direction, direction) * direction;
        };
        // The corner is the bottom support dropped onto the left side; side1 runs from there to
        // the right side, side2 to the top. For the diamond (1,0), (0,1), (-1,0), (0,-1) the
        // starting rectangle has area 4, the first turned one sides of about 1.414 and area 2.
        const qxTPoint2d<T> corner = foot(calipers[1].Support(), calipers[0].Support()),
                            side1 = foot(calipers[1].Support(), calipers[2].Support()) - corner,
                            side2 = foot(calipers[3].Support(), calipers[0].Support()) - corner;
        const T length1 = side1.Length(), length2 = side2.Length();
        if (length1 * length2 < best.GetArea() && length1 > 0 && length2 > 0)
            best = {side1 / length1, side2 / length2, corner, {length1, length2}};
        // Each round uses up one edge, so the loop ends after as many rounds as the chains have
        // edges.
        ++calipers[next].current;
    }
}

template<class T>
void qxHull2dUtils<T>::GetConvexHullPolyline(const Points& points, qx2dPolyLine<T>& polyLine) {
    // ComputeConvexHull reorders and thins out its input, so it gets a copy.
    Points sorted(points);
    qxConvexHull2d<T> hull;
    ComputeConvexHull(sorted, hull);
    polyLine.GetPoints().clear();
    for (const Points* chain : {&hull.lower, &hull.upper})
        for (const qxTPoint2d<T>& p : *chain) polyLine.AddPointIfDistinct(p);
    polyLine.Close();
}

template struct qxHull2dUtils<float>;
template struct qxHull2dUtils<double>;

} // namespace cadcam
