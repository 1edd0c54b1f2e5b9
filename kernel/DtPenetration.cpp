#include "kernel/DtPenetration.h"

#include "kernel/DtGjk.h"

#include <algorithm>
#include <array>
#include <optional>

namespace {

// A point of A - B with the two points that it comes from.
struct SupportPair {
    DT_Vec3 y, p, q;
};

// Approaches the boundary of A - B, which holds the origin, from within: the face nearest to the origin is
// pushed out to a new support point until that gains nothing.
class ExpandingPolytope {
public:
    ExpandingPolytope(const DT_Convex& a, const DT_Convex& b) : m_a(a), m_b(b) {}

    bool Polytope_penetration_depth(DT_Vec3& v, DT_Vec3& pa, DT_Vec3& pb) {
        if (!makeTetrahedron()) return false;
        DT_HullTriangle nearest = findNearest();
        while (m_supportCount < MaxSupports) {
            const SupportPair next = support(nearest.normal);
            const double reach = Dot(nearest.normal, next.y), gain = reach - nearest.distance;
            if (gain <= std::max({m_rounding, DT_settings.tolerance * m_size,
                                  DT_settings.accuracy2 * std::abs(reach)}))
                break;
            if (!expand(next)) break;
            nearest = findNearest();
        }
        if (!(nearest.distance > DT_Epsilon * m_size)) return false;
        v = nearest.normal * nearest.distance;
        computePoints(v, pa, pb);
        return true;
    }

private:
    // Enough to find the depth of concentric balls, where no direction is better than another, to 2.5%.
    static constexpr int MaxSupports = 200;
    // A closed hull has fewer than two faces for each point; a new point adds its own before others go.
    static constexpr int MaxTriangles = 3 * MaxSupports;

    struct DT_HullTriangle {
        int index[3];
        DT_Vec3 normal;  // outwards, of unit length
        double distance; // of its plane from the origin, negative when the origin lies outside
    };
    struct DT_HullEdge {
        int source, target;
    };

    SupportPair support(const DT_Vec3& direction) const {
        const DT_Vec3 p = m_a.SupportPoint(direction), q = m_b.SupportPoint(-direction);
        return {p - q, p, q};
    }

    // Any one that isn't flat will do: faces that have the origin outside are the first to be pushed out.
    bool makeTetrahedron() {
        std::array<SupportPair, 6> extremes;
        for (int i = 0; i < 3; ++i) {
            DT_Vec3 axis;
            axis[i] = 1;
            extremes[2 * i] = support(axis);
            extremes[2 * i + 1] = support(-axis);
        }
        double longest = 0;
        for (const SupportPair& s : extremes)
            for (const SupportPair& t : extremes)
                if (const double length2 = (t.y - s.y).length2(); length2 > longest) {
                    longest = length2;
                    m_supports[0] = s;
                    m_supports[1] = t;
                }
        m_size = std::sqrt(longest);
        if (!(m_size > 0)) return false;
        double reach = 0;
        for (const SupportPair& s : extremes) reach = std::max({reach, s.p.length(), s.q.length()});
        m_rounding = 64 * DT_Epsilon * reach;

        const DT_Vec3 along = m_supports[1].y - m_supports[0].y;
        const auto farthestFrom = [&](const DT_Vec3& direction) {
            const SupportPair up = support(direction), down = support(-direction);
            const double base = Dot(direction, m_supports[0].y);
            return Dot(direction, up.y) - base >= base - Dot(direction, down.y) ? up : down;
        };
        double widest = 0;
        for (int i = 0; i < 3; ++i) {
            DT_Vec3 axis;
            axis[i] = 1;
            const SupportPair candidate = farthestFrom(Cross(along, axis));
            if (const double area2 = Cross(along, candidate.y - m_supports[0].y).length2(); area2 > widest) {
                widest = area2;
                m_supports[2] = candidate;
            }
        }
        const double flat = 1e-10 * m_size; // thinner bodies count as flat
        if (!(std::sqrt(widest) > flat * m_size)) return false;

        const DT_Vec3 normal = Cross(along, m_supports[2].y - m_supports[0].y);
        m_supports[3] = farthestFrom(normal);
        const double height = Dot(normal, m_supports[3].y - m_supports[0].y) / std::sqrt(normal.length2());
        if (!(std::abs(height) > flat)) return false;
        if (height > 0)
            std::swap(m_supports[1], m_supports[2]); // faces turn counter-clockwise seen from outside
        m_supportCount = 4;
        return add(0, 1, 2) && add(0, 3, 1) && add(1, 3, 2) && add(2, 3, 0);
    }

    bool add(int i0, int i1, int i2) {
        if (m_triangleCount == MaxTriangles) return false;
        const DT_Vec3 &y0 = m_supports[i0].y, n = Cross(m_supports[i1].y - y0, m_supports[i2].y - y0);
        const double length = n.length();
        if (!(length > 0)) return false;
        const DT_Vec3 normal = n * (1 / length);
        m_triangles[m_triangleCount++] = {{i0, i1, i2}, normal, Dot(normal, y0)};
        return true;
    }

    // It becomes the last one, where expand looks for it.
    const DT_HullTriangle& findNearest() {
        const auto last = m_triangles.begin() + m_triangleCount - 1;
        std::iter_swap(
            last, std::min_element(m_triangles.begin(), last + 1,
                                   [](const auto& s, const auto& t) { return s.distance < t.distance; }));
        return *last;
    }

    // Replaces the nearest face, and all that the new point sees around it, by faces between the point and
    // their outline. By rounding it may see others, too: taken out apart from the rest, they would tear the
    // polytope. When there is no room, or the outline is torn all the same, the polytope stays as it was.
    bool expand(const SupportPair& point) {
        const auto end = m_triangles.begin() + m_triangleCount;
        const auto firstSeen = std::partition(m_triangles.begin(), end - 1, [&](const DT_HullTriangle& t) {
            return Dot(t.normal, point.y) - t.distance <= m_rounding;
        });
        auto seen = end - 1;
        for (auto t = end; t != seen;) {
            --t;
            seen = std::partition(firstSeen, seen,
                                  [&](const DT_HullTriangle& other) { return !ShareEdge(*t, other); });
        }
        int edges = 0;
        for (auto t = seen; t != end; ++t)
            for (int k = 0; k < 3; ++k) toggleEdge({t->index[k], t->index[(k + 1) % 3]}, edges);
        if (edges < 3) return false;

        const int countBefore = m_triangleCount;
        m_supports[m_supportCount] = point;
        for (int i = 0; i < edges; ++i)
            if (!add(m_outline[i].source, m_outline[i].target, m_supportCount)) {
                m_triangleCount = countBefore;
                return false;
            }
        ++m_supportCount;
        m_triangleCount = std::copy(end, m_triangles.begin() + m_triangleCount, seen) - m_triangles.begin();
        return true;
    }

    static bool ShareEdge(const DT_HullTriangle& s, const DT_HullTriangle& t) {
        for (int i = 0; i < 3; ++i)
            for (int k = 0; k < 3; ++k)
                if (s.index[i] == t.index[(k + 1) % 3] && s.index[(i + 1) % 3] == t.index[k]) return true;
        return false;
    }

    // An edge that two faces share isn't part of their outline.
    void toggleEdge(DT_HullEdge edge, int& edges) {
        for (int i = 0; i < edges; ++i)
            if (m_outline[i].source == edge.target && m_outline[i].target == edge.source) {
                m_outline[i] = m_outline[--edges];
                return;
            }
        m_outline[edges++] = edge;
    }

    // Flat sides consist of several faces, of which the nearest one need not hold the nearest point.
    void computePoints(const DT_Vec3& nearest, DT_Vec3& pa, DT_Vec3& pb) const {
        const double tolerance = 1e-9 * m_size;
        double best = -DT_Infinite;
        const DT_HullTriangle* holder = nullptr;
        DT_Vec3 weights;
        for (int i = 0; i < m_triangleCount; ++i) {
            const DT_HullTriangle& t = m_triangles[i];
            if (std::abs(Dot(t.normal, nearest) - t.distance) > tolerance) continue;
            const DT_Vec3 w = getWeights(t, nearest);
            if (const double least = std::min({w.x, w.y, w.z}); !holder || least > best) {
                best = least;
                holder = &t;
                weights = w;
            }
        }
        for (int k = 0; k < 3; ++k) weights[k] = std::max(0., weights[k]); // rounding
        weights = weights * (1 / (weights.x + weights.y + weights.z));
        pa = pb = {};
        for (int k = 0; k < 3; ++k) {
            pa = pa + m_supports[holder->index[k]].p * weights[k];
            pb = pb + m_supports[holder->index[k]].q * weights[k];
        }
    }

    // Of the corners of the triangle, for a point of its plane.
    DT_Vec3 getWeights(const DT_HullTriangle& t, const DT_Vec3& point) const {
        const DT_Vec3 &y0 = m_supports[t.index[0]].y, &y1 = m_supports[t.index[1]].y,
                      &y2 = m_supports[t.index[2]].y;
        const double area = Dot(t.normal, Cross(y1 - y0, y2 - y0));
        const double w1 = Dot(t.normal, Cross(point - y0, y2 - y0)) / area,
                     w2 = Dot(t.normal, Cross(y1 - y0, point - y0)) / area;
        return {1 - w1 - w2, w1, w2};
    }

    const DT_Convex &m_a, &m_b;
    std::array<SupportPair, MaxSupports> m_supports;
    std::array<DT_HullTriangle, MaxTriangles> m_triangles;
    std::array<DT_HullEdge, 3 * MaxTriangles> m_outline;
    int m_supportCount = 0, m_triangleCount = 0;
    double m_size = 0;
    // How far points of one flat side may seem to lie from its plane.
    double m_rounding = 0;
};

// While the bodies themselves are apart, their distance tells how deep the margins meet.
std::optional<bool> FindShallowContact(const DT_Convex& a, double marginA, const DT_Convex& b, double marginB,
                                       DT_Vec3& v, DT_Vec3& pa, DT_Vec3& pb) {
    const double reach = marginA + marginB;
    const double dist2 = ClosestPoints(a, b, reach * reach, pa, pb);
    if (dist2 > reach * reach) return false;
    const DT_Vec3 apart = pa - pb;
    const double distance = apart.length(), size = std::max(pa.length(), pb.length());
    if (!(distance > 1e-9 * (size + reach))) return std::nullopt; // they overlap
    v = apart;
    pa = pa - apart * (marginA / distance);
    pb = pb + apart * (marginB / distance);
    return true;
}

} // namespace

bool Convex_penetration_depth(const DT_Convex& a, const DT_Convex& b, DT_Vec3& v, DT_Vec3& pa, DT_Vec3& pb) {
    DT_Simplex simplex;
    if (!FindOverlap<false>(a, b, v, simplex)) return false;
    return ExpandingPolytope(a, b).Polytope_penetration_depth(v, pa, pb);
}

bool Convex_margin_penetration_depth(const DT_Side& a, const DT_Side& b, DT_Vec3& v, DT_Vec3& pa,
                                     DT_Vec3& pb) {
    const auto isEven = [](const DT_Side& side) {
        return side.margin.isZero() || (side.margin.isUniform() && side.placement.isRigid());
    };
    const double marginA = a.margin.values().x, marginB = b.margin.values().x;
    if (v.length2() > 0 && isEven(a) && isEven(b) && marginA + marginB > 0) {
        const DT_Transform coreA(a.placement, a.convex()), coreB(b.placement, b.convex());
        if (const auto met = FindShallowContact(coreA, marginA, coreB, marginB, v, pa, pb)) return *met;
    }
    const DT_PlacedConvex grownA(a.convex(), a.placement, a.margin),
        grownB(b.convex(), b.placement, b.margin);
    return Convex_penetration_depth(grownA, grownB, v, pa, pb);
}
