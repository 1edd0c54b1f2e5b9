#include "kernel/DtComplex.h"
#include "kernel/DtGjk.h"
#include "kernel/DtPenetration.h"

#include <emmintrin.h>

namespace {

// The lanes x, y and z count; the fourth holds anything.
struct Boxes4 {
    __m128 center, extent;
};

Boxes4 Load(const DT_TreeBox& box) {
    // The second load begins inside the center, so as not to read beyond the box.
    const __m128 tail = _mm_loadu_ps(box.center + 2);
    return {_mm_loadu_ps(box.center), _mm_shuffle_ps(tail, tail, _MM_SHUFFLE(0, 3, 2, 1))};
}

__m128 ToFloat4(const DT_Vec3& v) {
    return _mm_setr_ps(float(v.x), float(v.y), float(v.z), 0);
}

__m128 Abs(__m128 v) {
    return _mm_andnot_ps(_mm_set1_ps(-0.0f), v);
}

template<int Lane> __m128 Spread(__m128 v) {
    return _mm_shuffle_ps(v, v, _MM_SHUFFLE(Lane, Lane, Lane, Lane));
}

__m128 Multiply(const __m128 (&columns)[3], __m128 v) {
    return _mm_add_ps(_mm_add_ps(_mm_mul_ps(columns[0], Spread<0>(v)), _mm_mul_ps(columns[1], Spread<1>(v))),
                      _mm_mul_ps(columns[2], Spread<2>(v)));
}

double LargestCoordinate(const DT_Vec3& v) {
    return std::max({std::abs(v.x), std::abs(v.y), std::abs(v.z)});
}

double GetReach(const DT_CenterBox& box) {
    return LargestCoordinate(box.center) + LargestCoordinate(box.extent);
}

// The sums of the lanes of both.
struct Sums {
    float first, second;
};
Sums AddLanes(__m128 a, __m128 b) {
    const __m128 halves = _mm_add_ps(_mm_unpacklo_ps(a, b), _mm_unpackhi_ps(a, b));
    const __m128 sums = _mm_add_ps(halves, _mm_movehl_ps(halves, halves));
    return {_mm_cvtss_f32(sums), _mm_cvtss_f32(_mm_shuffle_ps(sums, sums, 1))};
}

// Where all below a child lies along a direction. The part of the direction along the normal meets the slab,
// only the rest meets the box.
struct Reach {
    float middle, halfWidth;
};
Reach GetReach(__m128 direction, const Boxes4& box, const DT_Slab& slab) {
    const __m128 normal = _mm_loadu_ps(slab.normal);
    const float along = AddLanes(_mm_mul_ps(direction, normal), normal).first;
    const __m128 rest = _mm_sub_ps(direction, _mm_mul_ps(_mm_set1_ps(along), normal));
    const Sums across = AddLanes(_mm_mul_ps(rest, box.center), _mm_mul_ps(Abs(rest), box.extent));
    return {along * slab.middle + across.first, std::abs(along) * slab.halfWidth + across.second};
}

// Compares boxes of one frame with boxes of another. The numbers have single precision, so a slack makes up
// for its rounding: no pair of boxes is ever missed.
class RelativeFrame {
public:
    RelativeFrame(const DT_Placement& otherToOwn, const DT_Vec3& ownMargin, const DT_Vec3& otherMargin,
                  double ownReach, double otherReach) {
        DT_Vec3 slack = ownMargin;
        double scale = 0;
        for (int i = 0; i < 3; ++i) {
            m_column[i] = ToFloat4(otherToOwn.column(i));
            m_absColumn[i] = Abs(m_column[i]);
            for (int j = 0; j < 3; ++j) slack[j] += std::abs(otherToOwn.basis[j][i]) * otherMargin[i];
            scale = std::max(scale, LargestCoordinate(otherToOwn.column(i)));
        }
        double stretch2 = 0; // no vector grows by more on its way
        for (int i = 0; i < 3; ++i) {
            double sum = 0;
            for (int j = 0; j < 3; ++j) sum += std::abs(Dot(otherToOwn.column(i), otherToOwn.column(j)));
            stretch2 = std::max(stretch2, sum);
        }
        const double rounding = 1e-10 + 1.5e-6 * (ownReach + LargestCoordinate(otherToOwn.origin) +
                                                  3 * scale * otherReach + LargestCoordinate(slack));
        m_translation = ToFloat4(otherToOwn.origin);
        for (int i = 0; i < 3; ++i) m_row[i] = ToFloat4(otherToOwn.row(i));
        m_reachOfMargins = float(LargestCoordinate(ownMargin) +
                                 std::sqrt(stretch2) * LargestCoordinate(otherMargin) + 2 * rounding);
        m_slack = ToFloat4(slack + DT_Vec3{rounding, rounding, rounding});
    }

    // By how much the boxes are apart on each axis, negative where they overlap.
    __m128 getGaps(const Boxes4& own, const Boxes4& other) const {
        const __m128 reach = _mm_add_ps(_mm_add_ps(Multiply(m_absColumn, other.extent), own.extent), m_slack);
        return _mm_sub_ps(Abs(getOffset(own, other)), reach);
    }
    bool areApart(const Boxes4& own, const Boxes4& other) const {
        return _mm_movemask_ps(_mm_cmpgt_ps(getGaps(own, other), _mm_setzero_ps())) & 7;
    }
    // The same along the normal of the own slab.
    float getGapAcross(const DT_Slab& own, const Boxes4& otherBox, const DT_Slab& other) const {
        const __m128 normal = _mm_loadu_ps(own.normal);
        const Reach reach = GetReach(Multiply(m_row, normal), otherBox, other);
        const float offset =
            reach.middle + AddLanes(_mm_mul_ps(normal, m_translation), normal).first - own.middle;
        return std::abs(offset) - own.halfWidth - reach.halfWidth - m_reachOfMargins;
    }
    // And along the line between the middles of the boxes.
    float getGapBetween(const Boxes4& ownBox, const DT_Slab& own, const Boxes4& otherBox,
                        const DT_Slab& other) const {
        const __m128 way = getOffset(ownBox, otherBox);
        const float length2 = AddLanes(_mm_mul_ps(way, way), way).first;
        if (!(length2 > 0)) return 0;
        const __m128 direction = _mm_mul_ps(way, _mm_set1_ps(1 / std::sqrt(length2)));
        const Reach ownReach = GetReach(direction, ownBox, own),
                    otherReach = GetReach(Multiply(m_row, direction), otherBox, other);
        return AddLanes(_mm_mul_ps(direction, m_translation), direction).first + otherReach.middle -
               ownReach.middle - ownReach.halfWidth - otherReach.halfWidth - m_reachOfMargins;
    }
    double getDistance2(const Boxes4& own, const Boxes4& other) const {
        alignas(16) float gap[4];
        _mm_store_ps(gap, _mm_max_ps(getGaps(own, other), _mm_setzero_ps()));
        return double(gap[0]) * gap[0] + double(gap[1]) * gap[1] + double(gap[2]) * gap[2];
    }

private:
    __m128 getOffset(const Boxes4& own, const Boxes4& other) const {
        const __m128 offset =
            _mm_sub_ps(_mm_add_ps(Multiply(m_column, other.center), m_translation), own.center);
        return _mm_and_ps(offset, _mm_castsi128_ps(_mm_setr_epi32(-1, -1, -1, 0)));
    }

    __m128 m_column[3], m_absColumn[3], m_row[3], m_translation, m_slack;
    float m_reachOfMargins;
};

// How far lengths may shrink on the way from the world into the frame, as a factor to divide by; 0 when the
// placement distorts more than matrices in single precision do.
double GetShrinkage(const DT_Placement& placement) {
    double deviation = 0;
    for (int i = 0; i < 3; ++i)
        for (int j = 0; j < 3; ++j)
            deviation =
                std::max(deviation, std::abs(Dot(placement.column(i), placement.column(j)) - (i == j)));
    return deviation < 1e-3 ? 1 - 3 * deviation : 0;
}

bool AreTurned(const DT_Placement& a, const DT_Placement& b) {
    return !std::equal(&a.basis[0][0], &a.basis[0][0] + 9, &b.basis[0][0]);
}

// The boxes of a walk: of both trees, or of one tree and the box of a convex shape.
class BoxPair {
public:
    BoxPair(const DT_Side& a, const DT_Placement& placementB, const DT_Vec3& marginB,
            const DT_CenterBox& boxB)
        : m_inA(a.placement.inverse() * placementB, a.margin.values(), marginB,
                GetReach(a.complex().rootBox()), GetReach(boxB)),
          m_inB(placementB.inverse() * a.placement, marginB, a.margin.values(), GetReach(boxB),
                GetReach(a.complex().rootBox())),
          m_isTurned(AreTurned(a.placement, placementB)) {
        const double shrinkage = std::min(GetShrinkage(a.placement), GetShrinkage(placementB));
        m_shrinkage2 = shrinkage * shrinkage;
        const double rounding =
            8 * DT_Epsilon *
            (LargestCoordinate(a.placement.origin) + LargestCoordinate(placementB.origin) +
             GetReach(a.complex().rootBox()) + GetReach(boxB));
        m_zeroDistance2 = rounding * rounding;
    }

    bool areApart(const DT_BoxTreeRef& a, const DT_BoxTreeRef& b) const {
        const Boxes4 boxA = Load(*a.box), boxB = Load(*b.box);
        // Parallel boxes that overlap on their axes overlap in every direction.
        return m_inA.areApart(boxA, boxB) || (m_isTurned && m_inB.areApart(boxB, boxA)) ||
               m_inA.getGapAcross(*a.slab, boxB, *b.slab) > 0 ||
               m_inB.getGapAcross(*b.slab, boxA, *a.slab) > 0;
    }
    // Never exceeds the squared distance of what the boxes hold; as exact as it must be to tell whether that
    // can be below the bound. Under placements that distort, 0 leaves the pruning to the parts.
    double Box_lower_bound(const DT_BoxTreeRef& a, const DT_BoxTreeRef& b, double bound) const {
        const Boxes4 boxA = Load(*a.box), boxB = Load(*b.box);
        double distance2 = m_inA.getDistance2(boxA, boxB);
        if (m_isTurned) distance2 = std::max(distance2, m_inB.getDistance2(boxB, boxA));
        if (distance2 * m_shrinkage2 < bound) {
            const double gap = std::max({m_inA.getGapAcross(*a.slab, boxB, *b.slab),
                                         m_inB.getGapAcross(*b.slab, boxA, *a.slab),
                                         m_inA.getGapBetween(boxA, *a.slab, boxB, *b.slab)});
            if (gap > 0) distance2 = std::max(distance2, gap * gap);
        }
        return distance2 * m_shrinkage2;
    }
    // Squared distances up to this one come from rounding: the shapes meet.
    double zeroDistance2() const { return m_zeroDistance2; }

private:
    RelativeFrame m_inA, m_inB;
    bool m_isTurned; // otherwise the boxes of both frames stand parallel, and one comparison tells all
    double m_shrinkage2, m_zeroDistance2;
};

bool DescendsSecond(const DT_BoxTreeRef& a, const DT_BoxTreeRef& b) {
    const auto largest = [](const DT_TreeBox& box) {
        return std::max({box.extent[0], box.extent[1], box.extent[2]});
    };
    return a.isPart() || (!b.isPart() && largest(*b.box) > largest(*a.box));
}

// A convex shape takes part in a walk as a tree of one part.
struct Tree {
    const DT_Complex* shape; // null for a convex shape

    DT_BoxTreeRef child(const DT_BoxTreeRef& ref, int side) const { return shape->child(ref.index(), side); }
};

template<class LeafTest> class ContactWalk {
public:
    ContactWalk(const BoxPair& boxes, Tree a, Tree b, LeafTest& test)
        : m_boxes(boxes), m_a(a), m_b(b), m_test(test) {}

    int operator()(const DT_BoxTreeRef& a, const DT_BoxTreeRef& b) {
        if (m_boxes.areApart(a, b)) return 0;
        if (a.isPart() && b.isPart()) return m_test(a.index(), b.index());
        const bool second = DescendsSecond(a, b);
        for (int side = 0; side < 2; ++side)
            if (second ? (*this)(a, m_b.child(b, side)) : (*this)(m_a.child(a, side), b)) return 1;
        return 0;
    }

private:
    const BoxPair& m_boxes;
    Tree m_a, m_b;
    LeafTest& m_test;
};

template<class LeafDistance> class ClosestWalk {
public:
    ClosestWalk(const BoxPair& boxes, Tree a, Tree b, LeafDistance& distance)
        : m_boxes(boxes), m_a(a), m_b(b), m_distance(distance) {}

    double operator()(const DT_BoxTreeRef& a, const DT_BoxTreeRef& b, double bound) {
        if (a.isPart() && b.isPart()) return m_distance(a.index(), b.index(), bound);
        const bool second = DescendsSecond(a, b);
        DT_BoxTreeRef child[2];
        double lowest[2];
        for (int side = 0; side < 2; ++side) {
            child[side] = second ? m_b.child(b, side) : m_a.child(a, side);
            lowest[side] = second ? m_boxes.Box_lower_bound(a, child[side], bound)
                                  : m_boxes.Box_lower_bound(child[side], b, bound);
        }
        double found = DT_Infinite;
        const int nearer = lowest[1] <= lowest[0];
        for (int side : {nearer, 1 - nearer}) {
            const double rest = std::min(found, bound);
            if (rest > lowest[side] && found > m_boxes.zeroDistance2())
                found =
                    std::min(found, second ? (*this)(a, child[side], rest) : (*this)(child[side], b, rest));
        }
        return found;
    }

private:
    const BoxPair& m_boxes;
    Tree m_a, m_b;
    LeafDistance& m_distance;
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
        if (side.margin.isUniform() && GetShrinkage(side.placement) > 0)
            return function(RoundedTriangle(side));
    }
    return function(PlacedPart(side));
}

template<class LeafTest> int WalkComplexPair(const DT_Side& a, const DT_Side& b, LeafTest test) {
    const DT_Complex &shapeA = a.complex(), &shapeB = b.complex();
    if (!shapeA.partCount() || !shapeB.partCount()) return 0;
    const BoxPair boxes(a, b.placement, b.margin.values(), shapeB.rootBox());
    return ContactWalk<LeafTest>(boxes, {&shapeA}, {&shapeB}, test)(shapeA.root(), shapeB.root());
}

// The box of a convex shape that stands in the world, seen from the frame of a complex one.
struct ConvexBox {
    ConvexBox(const DT_Convex& shape, const DT_Placement& frame) {
        DT_BBox bounds;
        shape.GetBBox(frame.inverse(), DT_Margin(), bounds);
        box = DT_CenterBox::of(bounds.minimum(), bounds.maximum());
        for (int i = 0; i < 3; ++i) {
            treeBox.center[i] = float(box.center[i]);
            treeBox.extent[i] = float(box.extent[i]); // the slack of the walk covers the rounding
        }
    }
    DT_BoxTreeRef root() const { return {&treeBox, &DT_Complex::NoSlab, DT_BoxTreeNode::Part}; }

    DT_CenterBox box;
    DT_TreeBox treeBox{};
};

template<class LeafTest>
int WalkComplexConvex(const DT_Side& a, const DT_Convex& b, const DT_Vec3& marginB, LeafTest test) {
    const DT_Complex& shapeA = a.complex();
    if (!shapeA.partCount()) return 0;
    const ConvexBox boxB(b, a.placement);
    const BoxPair boxes(a, a.placement, marginB, boxB.box);
    return ContactWalk<LeafTest>(boxes, {&shapeA}, {nullptr}, test)(shapeA.root(), boxB.root());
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
        return WalkComplexConvex(a, placedB, {}, MakeIntersectTest(partsA, wholeB, context));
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
    return WalkComplexConvex(a, placedB, {}, MakeCommonPointTest(partsA, wholeB, context));
}

int Complex_penetration_depth(const DT_Side& a, const DT_Side& b, DT_TestContext& context) {
    return WalkComplexPair(a, b, [&](uint32_t i, uint32_t j) {
        const DT_Transform partA(a.placement, a.complex().part(i)), partB(b.placement, b.complex().part(j));
        DT_Vec3 pa, pb;
        return Convex_margin_penetration_depth(partA, a.margin, partB, b.margin, context.encounter->v, pa, pb)
                   ? DT_ReportContact(context, i, j, pa, pb)
                   : 0;
    });
}

int Complex_convex_penetration_depth(const DT_Side& a, const DT_Side& b, DT_TestContext& context) {
    const DT_Transform placedB(b.placement, b.convex());
    // The margin turns with b; its largest component covers every direction.
    const double marginB = LargestCoordinate(b.margin.values());
    return WalkComplexConvex(a, placedB, {marginB, marginB, marginB}, [&](uint32_t i, uint32_t) {
        const DT_Transform partA(a.placement, a.complex().part(i));
        DT_Vec3 pa, pb;
        return Convex_margin_penetration_depth(partA, a.margin, placedB, b.margin, context.encounter->v, pa,
                                               pb)
                   ? DT_ReportContact(context, i, 0, pa, pb)
                   : 0;
    });
}

double Complex_closest_points(const DT_Side& a, const DT_Side& b, double maxDist2, DT_Vec3& pa, DT_Vec3& pb) {
    const DT_Complex &shapeA = a.complex(), &shapeB = b.complex();
    if (!shapeA.partCount() || !shapeB.partCount()) return DT_Infinite;
    const BoxPair boxes(a, b.placement, b.margin.values(), shapeB.rootBox());
    return WithParts(a, [&](auto partsA) {
        return WithParts(b, [&](auto partsB) {
            auto distance = [&](uint32_t i, uint32_t j, double bound) {
                partsA.moveTo(i);
                partsB.moveTo(j);
                return ClosestPoints(partsA, partsB, bound, pa, pb);
            };
            return ClosestWalk<decltype(distance)>(boxes, {&shapeA}, {&shapeB},
                                                   distance)(shapeA.root(), shapeB.root(), maxDist2);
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
        return ClosestWalk<decltype(distance)>(boxes, {&shapeA}, {nullptr}, distance)(shapeA.root(),
                                                                                      boxB.root(), maxDist2);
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

    template<class Function> int operator()(const DT_BoxTreeRef& ref, Function& visit) const {
        if (isMissed(*ref.box)) return 0;
        if (ref.isPart()) return visit(ref.index());
        for (int side = 0; side < 2; ++side)
            if ((*this)(Tree{&m_shape}.child(ref, side), visit)) return 1;
        return 0;
    }

private:
    // A segment against a box that is grown by the moving one: on the axes, and across the segment.
    bool isMissed(const DT_TreeBox& box) const {
        DT_Vec3 p, extent;
        for (int i = 0; i < 3; ++i) {
            p[i] = box.center[i] - m_middle[i];
            extent[i] = box.extent[i] + m_extent[i];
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
    return SweptBoxWalk(a, box.box, source, target)(a.complex().root(), visit);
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
    SweptBoxWalk(a, point, source, end)(a.complex().root(), visit);
    return hit;
}
