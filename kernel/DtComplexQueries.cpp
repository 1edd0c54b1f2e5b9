#include "kernel/DtComplex.h"
#include "kernel/DtGjk.h"
#include "kernel/DtPenetration.h"

#include <bit>
#include <emmintrin.h>

namespace {

// Four vectors side by side.
struct Vectors {
    __m128 v[3];

    Vectors operator-(const Vectors& b) const { return {v[0] - b.v[0], v[1] - b.v[1], v[2] - b.v[2]}; }
    Vectors operator*(__m128 s) const { return {v[0] * s, v[1] * s, v[2] * s}; }
};
__m128 Dot(const Vectors& a, const Vectors& b) {
    return a.v[0] * b.v[0] + a.v[1] * b.v[1] + a.v[2] * b.v[2];
}
__m128 Abs(__m128 v) {
    return _mm_andnot_ps(_mm_set1_ps(-0.0f), v);
}
Vectors Abs(const Vectors& a) {
    return {Abs(a.v[0]), Abs(a.v[1]), Abs(a.v[2])};
}
Vectors Repeat(const DT_Vec3& v) {
    return {_mm_set1_ps(float(v.x)), _mm_set1_ps(float(v.y)), _mm_set1_ps(float(v.z))};
}

// Reads the values of four children, or one child's four times.
struct AllLanes {
    __m128 operator()(const float (&values)[4]) const { return _mm_load_ps(values); }
};
struct OneLane {
    uint32_t lane;
    __m128 operator()(const float (&values)[4]) const { return _mm_set1_ps(values[lane]); }
};

struct Slabs4 {
    Slabs4() : normal{}, middle{}, halfWidth{} {}
    template<class Lanes>
    Slabs4(const DT_Slabs& slabs, Lanes read)
        : normal{read(slabs.normal[0]), read(slabs.normal[1]), read(slabs.normal[2])},
          middle(read(slabs.middle)), halfWidth(read(slabs.halfWidth)) {}

    Vectors normal;
    __m128 middle, halfWidth;
};

// The bounds of four children.
struct Hulls {
    template<class Lanes>
    Hulls(const DT_BoxTreeNode& node, const DT_Slabs* secondSlabs, Lanes read)
        : center{read(node.center[0]), read(node.center[1]), read(node.center[2])},
          extent{read(node.extent[0]), read(node.extent[1]), read(node.extent[2])}, slabs(node.slabs, read) {
        if (secondSlabs) across = Slabs4(*secondSlabs, read);
    }

    // Where all below a child lies along a direction, as a middle and half a width. The parts of the
    // direction along the normals meet the slabs, only the rest meets the box.
    template<bool WithAcross> void project(const Vectors& direction, __m128& along, __m128& half) const {
        const __m128 part = Dot(direction, slabs.normal);
        Vectors rest = direction - slabs.normal * part;
        along = part * slabs.middle;
        half = Abs(part) * slabs.halfWidth;
        if constexpr (WithAcross) {
            const __m128 second = Dot(direction, across.normal);
            rest = rest - across.normal * second;
            along += second * across.middle;
            half += Abs(second) * across.halfWidth;
        }
        along += Dot(rest, center);
        half += Dot(Abs(rest), extent);
    }

    Vectors center, extent;
    Slabs4 slabs, across;
};

double LargestCoordinate(const DT_Vec3& v) {
    return std::max(std::max(std::abs(v.x), std::abs(v.y)), std::abs(v.z));
}

double GetReach(const DT_CenterBox& box) {
    return LargestCoordinate(box.center) + LargestCoordinate(box.extent);
}

// No squared length grows by a larger factor on its way through the placement. Exact for a rotation before or
// after scales along the axes.
double GetStretch2(const DT_Placement& placement) {
    double byColumns = 0, byRows = 0;
    for (int i = 0; i < 3; ++i) {
        double columns = 0, rows = 0;
        for (int j = 0; j < 3; ++j) {
            columns += std::abs(Dot(placement.column(i), placement.column(j)));
            rows += std::abs(Dot(placement.row(i), placement.row(j)));
        }
        byColumns = std::max(byColumns, columns);
        byRows = std::max(byRows, rows);
    }
    return std::min(byColumns, byRows);
}

// Compares bounds of one frame with bounds of another. The numbers have single precision, so a slack makes up
// for its rounding: no pair is ever missed.
class RelativeFrame {
public:
    RelativeFrame(const DT_Placement& worldToOwn, const DT_Placement& other, const DT_Vec3& ownMargin,
                  const DT_Vec3& otherMargin, double ownReach, double otherReach) {
        const DT_Placement otherToOwn = worldToOwn * other;
        DT_Vec3 slack = ownMargin;
        double scale = 0;
        for (int i = 0; i < 3; ++i) {
            m_row[i] = Repeat(otherToOwn.row(i));
            m_column[i] = Repeat(otherToOwn.column(i));
            for (int j = 0; j < 3; ++j) slack[j] += std::abs(otherToOwn.basis[j][i]) * otherMargin[i];
            scale = std::max(scale, LargestCoordinate(otherToOwn.column(i)));
        }
        const double rounding = 1e-10 + 1.5e-6 * (ownReach + LargestCoordinate(otherToOwn.origin) +
                                                  3 * scale * otherReach + LargestCoordinate(slack));
        m_translation = Repeat(otherToOwn.origin);
        m_reachOfMargins = _mm_set1_ps(
            float(LargestCoordinate(ownMargin) +
                  std::sqrt(GetStretch2(otherToOwn)) * LargestCoordinate(otherMargin) + 2 * rounding));
        m_slack = Repeat(slack + DT_Vec3{rounding, rounding, rounding});
        // A flat placement has no inverse. Its gaps are no numbers and count as none, whatever the unit.
        m_unitInWorld = _mm_set1_ps(float(std::min((1 - 1e-6) / std::sqrt(GetStretch2(worldToOwn)), 1e30)));
    }

    // By how much the boxes are apart on each axis, negative where they overlap.
    Vectors getGaps(const Hulls& own, const Hulls& other) const {
        Vectors gaps;
        for (int i = 0; i < 3; ++i)
            gaps.v[i] = Abs(Dot(m_row[i], other.center) + m_translation.v[i] - own.center.v[i]) -
                        (Dot(Abs(m_row[i]), other.extent) + own.extent.v[i] + m_slack.v[i]);
        return gaps;
    }
    // The same along the normals of own slabs.
    template<bool WithAcross> __m128 getGapAcross(const Slabs4& own, const Hulls& other) const {
        __m128 middle, half;
        other.project<WithAcross>(turn(own.normal), middle, half);
        return Abs(middle + Dot(own.normal, m_translation) - own.middle) - own.halfWidth - half -
               m_reachOfMargins;
    }
    // No length of this frame is shorter in the world than times this.
    __m128 unitInWorld() const { return m_unitInWorld; }

private:
    Vectors turn(const Vectors& direction) const {
        return {Dot(m_column[0], direction), Dot(m_column[1], direction), Dot(m_column[2], direction)};
    }

    Vectors m_row[3], m_column[3], m_translation, m_slack; // all four lanes alike
    __m128 m_reachOfMargins, m_unitInWorld;
};

bool AreTurned(const DT_Placement& a, const DT_Placement& b) {
    return !std::equal(&a.basis[0][0], &a.basis[0][0] + 9, &b.basis[0][0]);
}

// The boxes of a walk: of both trees, or of one tree and the box of a convex shape.
class BoxPair {
public:
    BoxPair(const DT_Side& a, const DT_Placement& placementB, const DT_Vec3& marginB,
            const DT_CenterBox& boxB, const DT_Complex* shapeB = nullptr)
        : m_inA(a.placement.inverse(), placementB, a.margin.values(), marginB,
                GetReach(a.complex().rootBox()), GetReach(boxB)),
          m_inB(placementB.inverse(), a.placement, marginB, a.margin.values(), GetReach(boxB),
                GetReach(a.complex().rootBox())),
          m_hasThinTriangles(a.complex().across() || (shapeB && shapeB->across())),
          m_isTurned(AreTurned(a.placement, placementB)) {
        const double rounding =
            8 * DT_Epsilon *
            (LargestCoordinate(a.placement.origin) + LargestCoordinate(placementB.origin) +
             GetReach(a.complex().rootBox()) + GetReach(boxB));
        m_zeroDistance2 = rounding * rounding;
    }

    // By how much four pairs are apart, in the direction that tells most. Above zero they don't meet.
    __m128 getGaps(const Hulls& a, const Hulls& b) const {
        __m128 gaps = getLargest(m_inA.getGaps(a, b));
        // Parallel boxes that overlap on their axes overlap in every direction.
        if (m_isTurned) gaps = _mm_max_ps(getLargest(m_inB.getGaps(b, a)), gaps);
        if (_mm_movemask_ps(_mm_cmpgt_ps(gaps, _mm_setzero_ps())) == 15) return gaps;
        const auto [acrossA, acrossB] = getGapsAcross(a, b);
        return _mm_max_ps(_mm_max_ps(acrossA, acrossB), gaps);
    }
    // Never exceeds the squared distances of what the four pairs hold; as exact as it must be to tell whether
    // those can be below the bound.
    __m128 Box_lower_bound(const Hulls& a, const Hulls& b, double bound) const {
        const __m128 unitA = m_inA.unitInWorld(), unitB = m_inB.unitInWorld(),
                     largest = _mm_set1_ps(std::numeric_limits<float>::max());
        __m128 distance2 = getLength2(m_inA.getGaps(a, b) * unitA);
        if (m_isTurned) distance2 = _mm_max_ps(getLength2(m_inB.getGaps(b, a) * unitB), distance2);
        distance2 = _mm_min_ps(distance2, largest);
        if (_mm_movemask_ps(_mm_cmpgt_ps(distance2, _mm_set1_ps(float(std::min(bound, 1e38))))) == 15)
            return distance2;
        const auto [acrossA, acrossB] = getGapsAcross(a, b);
        const __m128 gap = _mm_max_ps(acrossA * unitA, _mm_max_ps(acrossB * unitB, _mm_setzero_ps()));
        return _mm_max_ps(_mm_min_ps(gap * gap, largest), distance2);
    }
    // Squared distances up to this one come from rounding: the shapes meet.
    double zeroDistance2() const { return m_zeroDistance2; }

private:
    // Along the normals of all slabs, each in the frame of its side.
    struct GapsAcross {
        __m128 inA, inB;
    };
    GapsAcross getGapsAcross(const Hulls& a, const Hulls& b) const {
        if (!m_hasThinTriangles)
            return {m_inA.getGapAcross<false>(a.slabs, b), m_inB.getGapAcross<false>(b.slabs, a)};
        return {_mm_max_ps(m_inA.getGapAcross<true>(a.slabs, b), m_inA.getGapAcross<true>(a.across, b)),
                _mm_max_ps(m_inB.getGapAcross<true>(b.slabs, a), m_inB.getGapAcross<true>(b.across, a))};
    }
    static __m128 getLargest(const Vectors& gaps) {
        return _mm_max_ps(_mm_max_ps(gaps.v[0], gaps.v[1]), gaps.v[2]);
    }
    static __m128 getLength2(const Vectors& gaps) {
        const __m128 zero = _mm_setzero_ps();
        const Vectors positive{_mm_max_ps(gaps.v[0], zero), _mm_max_ps(gaps.v[1], zero),
                               _mm_max_ps(gaps.v[2], zero)};
        return Dot(positive, positive);
    }

    RelativeFrame m_inA, m_inB;
    bool m_hasThinTriangles;
    bool m_isTurned; // otherwise the boxes of both frames stand parallel, and one comparison tells all
    double m_zeroDistance2;
};

// The branches of a shape by their places: four times the number of a node, plus that of its child. A convex
// shape takes part in a walk as a tree of one part.
class Tree {
public:
    explicit Tree(const DT_Complex& shape) : m_nodes(shape.nodes().data()), m_across(shape.across()) {}
    explicit Tree(const DT_BoxTreeNode& part) : m_nodes(&part), m_across(nullptr) {}

    bool isPart(uint32_t place) const { return child(place) & DT_BoxTreeNode::Part; }
    uint32_t part(uint32_t place) const { return child(place) & ~DT_BoxTreeNode::Part; }
    Hulls hull(uint32_t place) const { return getHulls(place / 4, OneLane{place % 4}); }
    Hulls hullsBelow(uint32_t place) const { return getHulls(child(place), AllLanes()); }
    uint32_t placeBelow(uint32_t place) const { return 4 * child(place); }
    // One bit for each child.
    uint32_t lanesBelow(uint32_t place) const {
        const __m128i children =
            _mm_load_si128(reinterpret_cast<const __m128i*>(m_nodes[child(place)].child));
        const __m128i missing = _mm_cmpeq_epi32(children, _mm_set1_epi32(int32_t(DT_BoxTreeNode::None)));
        return 15 & ~uint32_t(_mm_movemask_ps(_mm_castsi128_ps(missing)));
    }
    float getSurface(uint32_t place) const {
        const auto& extent = m_nodes[place / 4].extent;
        const float x = extent[0][place % 4], y = extent[1][place % 4], z = extent[2][place % 4];
        return x * y + y * z + z * x;
    }

private:
    template<class Lanes> Hulls getHulls(uint32_t node, Lanes read) const {
        return Hulls(m_nodes[node], m_across ? m_across + node : nullptr, read);
    }
    uint32_t child(uint32_t place) const { return m_nodes[place / 4].child[place % 4]; }

    const DT_BoxTreeNode* m_nodes;
    const DT_Slabs* m_across;
};

// Of two branches the one with the larger surface is opened first. By their lengths, long thin parts would
// meet every part of the other shape.
bool OpensSecond(const Tree& treeA, uint32_t a, const Tree& treeB, uint32_t b) {
    return treeA.isPart(a) || (!treeB.isPart(b) && treeB.getSurface(b) > treeA.getSurface(a));
}

uint32_t FindLeast(const float (&value)[4], uint32_t lanes) {
    uint32_t least = uint32_t(std::countr_zero(lanes));
    for (uint32_t lane = least + 1; lane < 4; ++lane)
        if (lanes >> lane & 1 && value[lane] < value[least]) least = lane;
    return least;
}

// Looks first where the bounds reach deepest into each other.
template<class LeafTest> class ContactWalk {
public:
    ContactWalk(const BoxPair& boxes, Tree a, Tree b, LeafTest& test)
        : m_boxes(boxes), m_a(a), m_b(b), m_test(test) {}

    int operator()(uint32_t a = 0, uint32_t b = 0) {
        if (m_a.isPart(a) && m_b.isPart(b)) return m_test(m_a.part(a), m_b.part(b));
        const bool second = OpensSecond(m_a, a, m_b, b);
        const Hulls hullsA = second ? m_a.hull(a) : m_a.hullsBelow(a),
                    hullsB = second ? m_b.hullsBelow(b) : m_b.hull(b);
        const __m128 gaps = m_boxes.getGaps(hullsA, hullsB);
        alignas(16) float gap[4];
        _mm_store_ps(gap, gaps);
        uint32_t lanes = (second ? m_b.lanesBelow(b) : m_a.lanesBelow(a)) &
                         ~uint32_t(_mm_movemask_ps(_mm_cmpgt_ps(gaps, _mm_setzero_ps())));
        while (lanes) {
            const uint32_t lane = FindLeast(gap, lanes);
            lanes &= ~(1u << lane);
            if (second ? (*this)(a, m_b.placeBelow(b) + lane) : (*this)(m_a.placeBelow(a) + lane, b))
                return 1;
        }
        return 0;
    }

private:
    const BoxPair& m_boxes;
    Tree m_a, m_b;
    LeafTest& m_test;
};

// Opens the pair first whose bounds come nearest, which soon finds a short distance. Where much lies equally
// near, ever more pairs would wait: after some steps each is followed to its end.
template<class LeafDistance> class ClosestWalk {
public:
    ClosestWalk(const BoxPair& boxes, Tree a, Tree b, LeafDistance& distance, double maxDist2)
        : m_boxes(boxes), m_a(a), m_b(b), m_distance(distance), m_bound(maxDist2) {}

    double operator()() {
        constexpr int steps = 128;
        Pair waiting[3 * steps + 4];
        waiting[0] = {0, 0, 0};
        int count = 1;
        for (int step = 0; count > 0 && step < steps; ++step) {
            const Pair nearest = waiting[0];
            if (nearest.lowest > m_bound) return m_found;
            std::pop_heap(waiting, waiting + count--);
            if (measure(nearest)) continue;
            const int end = count + open(nearest, waiting + count);
            while (count < end) std::push_heap(waiting, waiting + ++count);
        }
        for (int i = 0; i < count; ++i) follow(waiting[i]);
        return m_found;
    }

private:
    struct Pair {
        float lowest; // the squared distance is no less
        uint32_t a, b;
        bool operator<(const Pair& other) const { return lowest > other.lowest; } // the nearest comes first
    };

    void follow(const Pair& pair) {
        if (pair.lowest > m_bound || measure(pair)) return;
        Pair below[4];
        for (int count = open(pair, below); count > 0; --count) {
            std::swap(*std::max_element(below, below + count), below[count - 1]);
            follow(below[count - 1]);
        }
    }

    // Does nothing unless both are parts.
    bool measure(const Pair& pair) {
        if (!m_a.isPart(pair.a) || !m_b.isPart(pair.b)) return false;
        const double distance2 = m_distance(m_a.part(pair.a), m_b.part(pair.b), m_bound);
        if (distance2 < m_found) {
            m_found = distance2;
            // Parts that lie just as far apart needn't be measured, and none is nearer than two that meet.
            constexpr double rounding = 1e-12;
            m_bound = m_found > m_boxes.zeroDistance2() ? std::min(m_bound, m_found * (1 - rounding)) : -1;
        }
        return true;
    }

    // Gives up to four pairs that may be nearer than what has been found.
    int open(const Pair& pair, Pair* below) const {
        const auto& [_, a, b] = pair;
        const bool second = OpensSecond(m_a, a, m_b, b);
        const Hulls hullsA = second ? m_a.hull(a) : m_a.hullsBelow(a),
                    hullsB = second ? m_b.hullsBelow(b) : m_b.hull(b);
        alignas(16) float lowest[4];
        _mm_store_ps(lowest, m_boxes.Box_lower_bound(hullsA, hullsB, m_bound));
        const uint32_t lanes = second ? m_b.lanesBelow(b) : m_a.lanesBelow(a);
        int count = 0;
        for (uint32_t lane = 0; lane < 4; ++lane)
            if (lanes >> lane & 1 && !(lowest[lane] > m_bound))
                below[count++] = second ? Pair{lowest[lane], a, m_b.placeBelow(b) + lane}
                                        : Pair{lowest[lane], m_a.placeBelow(a) + lane, b};
        return count;
    }

    const BoxPair& m_boxes;
    Tree m_a, m_b;
    LeafDistance& m_distance;
    double m_bound, m_found = DT_Infinite;
};

// A triangle whose corners have been moved into the world, which happens once for all the partners that it
// meets in a row.
class PlacedTriangle final : public DT_Convex {
public:
    explicit PlacedTriangle(const DT_Side& side)
        : m_placement(side.placement), m_triangles(side.complex().triangles()) {}

    void moveTo(uint32_t part) {
        if (part == m_part) return;
        m_part = part;
        const DT_Triangle& triangle = m_triangles[part];
        for (int i = 0; i < 3; ++i) m_corner[i] = m_placement.apply((*triangle.base)[triangle.index[i]]);
    }
    DT_Vec3 SupportPoint(const DT_Vec3& v) const override {
        const double d0 = Dot(v, m_corner[0]), d1 = Dot(v, m_corner[1]), d2 = Dot(v, m_corner[2]);
        return m_corner[d1 > d0 ? (d2 > d1 ? 2 : 1) : (d2 > d0 ? 2 : 0)];
    }

private:
    const DT_Placement& m_placement;
    const DT_Triangle* m_triangles;
    uint32_t m_part = ~0u;
    DT_Vec3 m_corner[3];
};

// The same with a margin that no turn changes.
class RoundedTriangle final : public DT_Convex {
public:
    explicit RoundedTriangle(const DT_Side& side) : m_triangle(side), m_ball(side.margin.values().x) {}

    void moveTo(uint32_t part) { m_triangle.moveTo(part); }
    DT_Vec3 SupportPoint(const DT_Vec3& v) const override {
        return m_triangle.SupportPoint(v) + m_ball.SupportPoint(v);
    }

private:
    PlacedTriangle m_triangle;
    DT_Sphere m_ball;
};

// Any part with any margin.
class PlacedPart final : public DT_Convex {
public:
    explicit PlacedPart(const DT_Side& side) : m_side(side) {}

    void moveTo(uint32_t part) { m_part = part; }
    DT_Vec3 SupportPoint(const DT_Vec3& v) const override {
        const DT_PlacedConvex placed(m_side.complex().part(m_part), m_side.placement, m_side.margin);
        return static_cast<const DT_Convex&>(placed).SupportPoint(v);
    }

private:
    const DT_Side& m_side;
    uint32_t m_part = 0;
};

// Stands where a walk expects parts.
struct WholeShape {
    const DT_Convex& shape;
    void moveTo(uint32_t) {}
    DT_Vec3 SupportPoint(const DT_Vec3& v) const { return shape.SupportPoint(v); }
};

// Calls the function with the parts of a side in the form that serves it fastest.
template<class Function> auto WithParts(const DT_Side& side, Function function) {
    if (side.complex().triangles()) {
        if (side.margin.isZero()) return function(PlacedTriangle(side));
        if (side.margin.isUniform() && side.placement.isRigid()) return function(RoundedTriangle(side));
    }
    return function(PlacedPart(side));
}

template<class LeafTest> int WalkComplexPair(const DT_Side& a, const DT_Side& b, LeafTest test) {
    const DT_Complex &shapeA = a.complex(), &shapeB = b.complex();
    if (!shapeA.partCount() || !shapeB.partCount()) return 0;
    const BoxPair boxes(a, b.placement, b.margin.values(), shapeB.rootBox(), &shapeB);
    return ContactWalk<LeafTest>(boxes, Tree(shapeA), Tree(shapeB), test)();
}

// The box of a convex shape that stands in the world, seen from the frame of a complex one.
struct ConvexBox {
    ConvexBox(const DT_Convex& shape, const DT_Placement& frame) {
        DT_BBox bounds;
        shape.GetBBox(frame.inverse(), DT_Margin(), bounds);
        box = DT_CenterBox::of(bounds.minimum(), bounds.maximum());
        for (int i = 0; i < 3; ++i) {
            node.center[i][0] = float(box.center[i]);
            node.extent[i][0] = float(box.extent[i]); // the slack of the walk covers the rounding
        }
        node.child[0] = DT_BoxTreeNode::Part;
    }

    DT_CenterBox box;
    DT_BoxTreeNode node;
};

template<class LeafTest> int WalkComplexConvex(const DT_Side& a, const DT_Convex& b, LeafTest test) {
    const DT_Complex& shapeA = a.complex();
    if (!shapeA.partCount()) return 0;
    const ConvexBox boxB(b, a.placement);
    const BoxPair boxes(a, a.placement, {}, boxB.box);
    return ContactWalk<LeafTest>(boxes, Tree(shapeA), Tree(boxB.node), test)();
}

template<class PartsA, class PartsB>
auto MakeIntersectTest(PartsA& partsA, PartsB& partsB, DT_TestContext& context) {
    return [&](uint32_t i, uint32_t j) {
        partsA.moveTo(i);
        partsB.moveTo(j);
        return Intersect(partsA, partsB, context.encounter->v) ? DT_ReportContact(context, i, j, {}, {}) : 0;
    };
}

template<class PartsA, class PartsB>
auto MakeCommonPointTest(PartsA& partsA, PartsB& partsB, DT_TestContext& context) {
    return [&](uint32_t i, uint32_t j) {
        partsA.moveTo(i);
        partsB.moveTo(j);
        DT_Simplex simplex;
        if (!FindOverlap<true>(partsA, partsB, context.encounter->v, simplex)) return 0;
        context.encounter->v = {};
        DT_Vec3 pa, pb;
        simplex.computePoints(pa, pb);
        return DT_ReportContact(context, i, j, pa, pb);
    };
}

} // namespace

int Complex_intersect(const DT_Side& a, const DT_Side& b, DT_TestContext& context) {
    return WithParts(a, [&](auto partsA) {
        return WithParts(b, [&](auto partsB) {
            return WalkComplexPair(a, b, MakeIntersectTest(partsA, partsB, context));
        });
    });
}

int Complex_convex_intersect(const DT_Side& a, const DT_Side& b, DT_TestContext& context) {
    const DT_PlacedConvex placedB(b.convex(), b.placement, b.margin);
    return WithParts(a, [&](auto partsA) {
        WholeShape wholeB{placedB};
        return WalkComplexConvex(a, placedB, MakeIntersectTest(partsA, wholeB, context));
    });
}

int Complex_common_point(const DT_Side& a, const DT_Side& b, DT_TestContext& context) {
    return WithParts(a, [&](auto partsA) {
        PlacedPart partsB(b);
        return WalkComplexPair(a, b, MakeCommonPointTest(partsA, partsB, context));
    });
}

int Complex_convex_common_point(const DT_Side& a, const DT_Side& b, DT_TestContext& context) {
    const DT_PlacedConvex placedB(b.convex(), b.placement, b.margin);
    PlacedPart partsA(a);
    WholeShape wholeB{placedB};
    return WalkComplexConvex(a, placedB, MakeCommonPointTest(partsA, wholeB, context));
}

int Complex_penetration_depth(const DT_Side& a, const DT_Side& b, DT_TestContext& context) {
    return WalkComplexPair(a, b, [&](uint32_t i, uint32_t j) {
        const DT_Side partA{a.complex().part(i), a.placement, a.margin},
            partB{b.complex().part(j), b.placement, b.margin};
        DT_Vec3 pa, pb;
        return Convex_margin_penetration_depth(partA, partB, context.encounter->v, pa, pb)
                   ? DT_ReportContact(context, i, j, pa, pb)
                   : 0;
    });
}

int Complex_convex_penetration_depth(const DT_Side& a, const DT_Side& b, DT_TestContext& context) {
    const DT_PlacedConvex grownB(b.convex(), b.placement, b.margin);
    return WalkComplexConvex(a, grownB, [&](uint32_t i, uint32_t) {
        const DT_Side partA{a.complex().part(i), a.placement, a.margin};
        DT_Vec3 pa, pb;
        return Convex_margin_penetration_depth(partA, b, context.encounter->v, pa, pb)
                   ? DT_ReportContact(context, i, 0, pa, pb)
                   : 0;
    });
}

double Complex_closest_points(const DT_Side& a, const DT_Side& b, double maxDist2, DT_Vec3& pa, DT_Vec3& pb) {
    const DT_Complex &shapeA = a.complex(), &shapeB = b.complex();
    if (!shapeA.partCount() || !shapeB.partCount()) return DT_Infinite;
    const BoxPair boxes(a, b.placement, b.margin.values(), shapeB.rootBox(), &shapeB);
    return WithParts(a, [&](auto partsA) {
        return WithParts(b, [&](auto partsB) {
            DT_Vec3 way;
            auto distance = [&](uint32_t i, uint32_t j, double bound) {
                partsA.moveTo(i);
                partsB.moveTo(j);
                // Neighbours lie apart in the same direction, or on the other side of a wall.
                if (Dot(way, partsA.SupportPoint(way) - partsB.SupportPoint(way)) < 0) way = -way;
                const double distance2 = ClosestPoints(partsA, partsB, bound, pa, pb, way);
                if (distance2 <= bound) way = pa - pb;
                return distance2;
            };
            return ClosestWalk<decltype(distance)>(boxes, Tree(shapeA), Tree(shapeB), distance, maxDist2)();
        });
    });
}

double Complex_convex_closest_points(const DT_Side& a, const DT_Side& b, double maxDist2, DT_Vec3& pa,
                                     DT_Vec3& pb) {
    const DT_Complex& shapeA = a.complex();
    if (!shapeA.partCount()) return DT_Infinite;
    const DT_PlacedConvex placedB(b.convex(), b.placement, b.margin);
    const DT_Convex& shapeB = placedB;
    const ConvexBox boxB(shapeB, a.placement);
    const BoxPair boxes(a, a.placement, {}, boxB.box);
    return WithParts(a, [&](auto partsA) {
        auto distance = [&](uint32_t i, uint32_t, double bound) {
            partsA.moveTo(i);
            return ClosestPoints(partsA, shapeB, bound, pa, pb);
        };
        return ClosestWalk<decltype(distance)>(boxes, Tree(shapeA), Tree(boxB.node), distance, maxDist2)();
    });
}

namespace {

// Visits the parts whose boxes a moving box may touch, until the function returns something else than zero.
class SweptBoxWalk {
public:
    SweptBoxWalk(const DT_Side& a, const DT_CenterBox& moving, const DT_Vec3& source, const DT_Vec3& target)
        : m_shape(a.complex()), m_extent(moving.extent) {
        const DT_Placement inverse = a.placement.inverse();
        m_half = inverse.turn(target - source) * 0.5;
        m_middle = moving.center + inverse.turn(source) + m_half;
    }

    template<class Function> int operator()(Function& visit, uint32_t number = 0) const {
        const DT_BoxTreeNode& node = m_shape.nodes()[number];
        for (int lane = 0; lane < 4 && node.child[lane] != DT_BoxTreeNode::None; ++lane) {
            if (isMissed(node, lane)) continue;
            const uint32_t child = node.child[lane];
            if (child & DT_BoxTreeNode::Part ? visit(child & ~DT_BoxTreeNode::Part) : (*this)(visit, child))
                return 1;
        }
        return 0;
    }

private:
    // A segment against a box that is grown by the moving one: on the axes, and across the segment.
    bool isMissed(const DT_BoxTreeNode& node, int lane) const {
        DT_Vec3 p, extent;
        for (int i = 0; i < 3; ++i) {
            p[i] = node.center[i][lane] - m_middle[i];
            extent[i] = node.extent[i][lane] + m_extent[i];
            if (std::abs(p[i]) > extent[i] + std::abs(m_half[i])) return true;
        }
        const DT_Vec3 across = Cross(p, m_half),
                      h{std::abs(m_half.x), std::abs(m_half.y), std::abs(m_half.z)};
        return std::abs(across.x) > h.z * extent.y + h.y * extent.z ||
               std::abs(across.y) > h.z * extent.x + h.x * extent.z ||
               std::abs(across.z) > h.y * extent.x + h.x * extent.y;
    }

    const DT_Complex& m_shape;
    DT_Vec3 m_extent, m_half, m_middle;
};

} // namespace

int Complex_shape_cast(const DT_Side& a, const DT_Convex& cast, const DT_Vec3& source, const DT_Vec3& target,
                       DT_CastReport& report) {
    if (!a.complex().partCount()) return 0;
    const ConvexBox box(cast, a.placement);
    // The box holds the frame's translation already; the motion adds to it.
    auto visit = [&](uint32_t i) {
        DT_CastInterval interval;
        if (!GetCastInterval(DT_Transform(a.placement, a.complex().part(i)), cast, source, target, interval))
            return 0;
        ++report.count;
        return report.callback(report.clientData, report.client, i, interval.entry, interval.exit);
    };
    return SweptBoxWalk(a, box.box, source, target)(visit);
}

bool Complex_ray_cast(const DT_Side& a, const DT_Vec3& source, const DT_Vec3& target, double& parameter,
                      DT_Vec3& normal) {
    if (!a.complex().partCount()) return false;
    bool hit = false;
    auto visit = [&](uint32_t i) {
        hit |= DT_Transform(a.placement, a.complex().part(i)).RayCast(source, target, parameter, normal);
        return 0;
    };
    const DT_CenterBox point{a.placement.inverse().origin, {}};
    const DT_Vec3 end = source + (target - source) * parameter;
    SweptBoxWalk(a, point, source, end)(visit);
    return hit;
}
