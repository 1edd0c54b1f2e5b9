/*
 * Keeps a simplex of up to four vertices for a GJK search and finds its point nearest the origin,
 * then builds ray and shape casts on it. Adding a vertex fills a table of determinants, a step
 * such as closest picks the subset spanning the nearest point and records it in m_bits, and
 * computePoints turns that subset's weights into a point on each shape. The general casts share
 * one loop that alternates such steps with moves along the segment, while box, sphere and triangle
 * solve their ray casts directly. A cast interval comes from casting once from each end.
 */
#include "kernel/DtGjk.h"

#include <bit>

// Puts the vertex in the lowest free slot, so m_bits must not be 15 on entry. With m_bits 0b0101
// the new vertex takes slot 1 and m_allBits becomes 0b0111. m_bits itself stays as it was until a
// nearest-point step chooses a subset.
void DT_Simplex::addVertex(const DT_Vec3& w, const DT_Vec3& p, const DT_Vec3& q) {
    m_last = std::countr_one(m_bits);
    m_lastBit = 1u << m_last;
    m_y[m_last] = w;
    m_length2[m_last] = w.length2();
    m_p[m_last] = p;
    m_q[m_last] = q;
    m_allBits = m_bits | m_lastBit;
    for (uint32_t i = 0; i < 4; ++i)
        if (m_bits >> i & 1) {
            m_edge[i][m_last] = m_y[i] - w;
            m_edge[m_last][i] = -m_edge[i][m_last];
        }
    computeDeterminants();
}

// Each vertex is the difference x - p, so a new x changes all of them, and the edges and
// determinants must be rebuilt. Kept points are packed downwards, for example from slots 1 and 3
// to 0 and 1; the slot written never lies above the one being read, so no point is lost before its
// turn.
void DT_Simplex::moveTo(const DT_Vec3& x) {
    const uint32_t kept = m_bits;
    clear();
    for (uint32_t i = 0; i < 4; ++i)
        if (kept >> i & 1) {
            const DT_Vec3 p = m_p[i];
            addVertex(x - p, p);
            // Accepts the vertex at once, so that the next addVertex takes a fresh slot instead of
            // overwriting this one.
            m_bits = m_allBits;
        }
}

// m_det[S][i] is the weight of vertex i, not yet divided by the sum, in the point nearest the
// origin on the line, plane or space through S. Rows holding the newest vertex are filled here;
// the others are reused from earlier calls.
void DT_Simplex::computeDeterminants() {
    const uint32_t last = m_last, lastBit = m_lastBit;
    m_det[lastBit][last] = 1;
    for (uint32_t i = 0; i < 4; ++i) {
        if (!(m_bits >> i & 1)) continue;
        const uint32_t pair = 1u << i | lastBit;
        // On one axis, with vertex i at -1 and the newest at 3, these give 4 * 3 = 12 and -4 * -1
        // = 4. The weights are then 0.75 and 0.25, which put the nearest point at 0.
        m_det[pair][i] = Dot(m_edge[last][i], m_y[last]);
        m_det[pair][last] = Dot(m_edge[i][last], m_y[i]);
        // Keeping j below i means that the row for j and the newest vertex was already filled when
        // the outer loop stood at j.
        for (uint32_t j = 0; j < i; ++j) {
            if (!(m_bits >> j & 1)) continue;
            const uint32_t triple = 1u << j | pair, jLast = 1u << j | lastBit, ji = 1u << j | 1u << i;
            m_det[triple][j] =
                m_det[pair][i] * Dot(m_edge[i][j], m_y[i]) + m_det[pair][last] * Dot(m_edge[i][j], m_y[last]);
            m_det[triple][i] = m_det[jLast][j] * Dot(m_edge[j][i], m_y[j]) +
                               m_det[jLast][last] * Dot(m_edge[j][i], m_y[last]);
            m_det[triple][last] =
                m_det[ji][j] * Dot(m_edge[j][last], m_y[j]) + m_det[ji][i] * Dot(m_edge[j][last], m_y[i]);
        }
    }
    if (m_allBits != 15) return;
    for (uint32_t i = 0; i < 4; ++i) {
        // The edge may start at any vertex except i, so the lowest one is taken: 1 for i = 0,
        // otherwise 0.
        const uint32_t others = 15 & ~(1u << i), from = i == 0 ? 1 : 0;
        double sum = 0;
        for (uint32_t k = 0; k < 4; ++k)
            if (k != i) sum += m_det[others][k] * Dot(m_edge[from][i], m_y[k]);
        m_det[15][i] = sum;
    }
}

// A subset holds the nearest point of the whole simplex if its own weights are positive and no
// other present vertex would gain a positive weight by joining. The negated comparisons also
// reject NaN. Slots outside m_allBits are skipped because their rows may be stale.
bool DT_Simplex::isValid(uint32_t subset) const {
    for (uint32_t i = 0, bit = 1; i < 4; ++i, bit <<= 1) {
        if (!(m_allBits & bit)) continue;
        if (subset & bit ? !(m_det[subset][i] > 0) : !(m_det[subset | bit][i] <= 0)) return false;
    }
    return true;
}

// Checks the subset's own weights alone: the nearest point lies inside it, but another subset may
// come nearer.
bool DT_Simplex::isProper(uint32_t subset) const {
    for (uint32_t i = 0; i < 4; ++i)
        if (subset >> i & 1 && !(m_det[subset][i] > 0)) return false;
    return true;
}

// Needs a non-empty subset whose determinants have a positive sum, since it divides by that sum.
// It also resets m_maxLength2 to the longest vertex of this subset.
DT_Vec3 DT_Simplex::computeVector(uint32_t subset) {
    double sum = 0;
    DT_Vec3 v;
    m_maxLength2 = 0;
    for (uint32_t i = 0; i < 4; ++i)
        if (subset >> i & 1) {
            sum += m_det[subset][i];
            v = v + m_y[i] * m_det[subset][i];
            m_maxLength2 = std::max(m_maxLength2, m_length2[i]);
        }
    return v * (1 / sum);
}

bool DT_Simplex::closest(DT_Vec3& v) {
    double sum = 0;
    for (uint32_t i = 0; i < 4; ++i)
        if (m_allBits >> i & 1) sum += m_det[m_allBits][i];
    // The sum vanishes when the vertices are affinely dependent, as when a vertex is added twice.
    // v and m_bits then keep their previous values.
    if (!(sum > 0)) return false;
    // Walks the non-empty subsets of the old vertices downwards, 0b101 giving 5, 4 and 1. The
    // newest vertex is joined to each, and the case of that vertex alone follows the loop.
    for (uint32_t subset = m_bits; subset; subset = (subset - 1) & m_bits)
        if (isValid(subset | m_lastBit)) {
            m_bits = subset | m_lastBit;
            v = computeVector(m_bits);
            return true;
        }
    if (!isValid(m_lastBit)) return false;
    m_bits = m_lastBit;
    m_maxLength2 = m_length2[m_last];
    v = m_y[m_last];
    return true;
}

// Compares all subsets by distance, including those without the newest vertex, and so does not
// depend on the outward test of isValid. A single vertex has a positive weight, which leaves at
// least one candidate.
void DT_Simplex::backupClosest(DT_Vec3& v) {
    double best = DT_Infinite;
    for (uint32_t subset = m_allBits; subset; subset = (subset - 1) & m_allBits) {
        if (!isProper(subset)) continue;
        const DT_Vec3 u = computeVector(subset);
        if (const double dist2 = u.length2(); dist2 < best) {
            best = dist2;
            m_bits = subset;
            v = u;
        }
    }
}

// Works out each subset's weights afresh from the vertices rather than from the determinant table.
// Subsets are visited in rising order and must be strictly nearer to win, so on a tie a smaller
// subset beats one that contains it.
bool DT_Simplex::projectClosest(DT_Vec3& v) {
    double least = DT_Infinite, weightOfSlot[4] = {};
    uint32_t found = 0;
    for (uint32_t subset = 1; subset <= m_allBits; ++subset) {
        if (subset & ~m_allBits) continue;
        uint32_t slot[4], count = 0;
        for (uint32_t i = 0; i < 4; ++i)
            if (subset >> i & 1) slot[count++] = i;
        const DT_Vec3 y = m_y[slot[0]];
        DT_Vec3 e[4], nearest = y;
        for (uint32_t k = 1; k < count; ++k) e[k] = m_y[slot[k]] - y;

        // The weights of the corners, still multiplied by the size.
        double size = 1, weight[4] = {1, 0, 0, 0};
        // With y = (-1, 2, 0) and e[1] = (4, 0, 0), size is 16 and weight[1] is 4 / 16 = 0.25, so
        // the nearest point is (0, 2, 0).
        if (count == 2) {
            size = e[1].length2();
            weight[1] = -Dot(y, e[1]);
        } else if (count == 3) {
            const DT_Vec3 normal = Cross(e[1], e[2]);
            size = normal.length2();
            weight[1] = -Dot(normal, Cross(y, e[2]));
            weight[2] = -Dot(normal, Cross(e[1], y));
            if (size > 0) nearest = normal * (Dot(y, normal) / size);
        } else if (count == 4) {
            // This size is a signed volume. The weights carry the same sign, which the division
            // cancels, so either orientation of the corners works.
            size = Dot(e[1], Cross(e[2], e[3]));
            weight[1] = -Dot(y, Cross(e[2], e[3]));
            weight[2] = -Dot(e[1], Cross(y, e[3]));
            weight[3] = -Dot(e[1], Cross(e[2], y));
            nearest = {};
        }
        if (!(std::abs(size) > 0)) continue; // flat
        bool holdsNearest = true;
        for (uint32_t k = 1; k < count; ++k) {
            weight[k] /= size;
            weight[0] -= weight[k];
            holdsNearest = holdsNearest && weight[k] >= 0;
        }
        // Has to wait until weight[1] has been divided by the size.
        if (count == 2) nearest = y + e[1] * weight[1];
        if (!holdsNearest || !(weight[0] >= 0) || !(nearest.length2() < least)) continue;
        least = nearest.length2();
        found = subset;
        v = nearest;
        for (uint32_t k = 0; k < count; ++k) weightOfSlot[slot[k]] = weight[k];
    }
    if (!found) return false;
    m_bits = found;
    m_maxLength2 = 0;
    for (uint32_t i = 0; i < 4; ++i)
        if (m_bits >> i & 1) {
            // These weights are already normalized, unlike determinants, but computePoints divides
            // by their sum and so accepts either.
            m_det[m_bits][i] = weightOfSlot[i];
            m_maxLength2 = std::max(m_maxLength2, m_length2[i]);
        }
    return true;
}

// Looks through m_allBits, so a vertex that the last step dropped still counts. The comparison is
// exact.
bool DT_Simplex::contains(const DT_Vec3& w) const {
    for (uint32_t i = 0; i < 4; ++i)
        if (m_allBits >> i & 1 && m_y[i] == w) return true;
    return false;
}

// Needs a nearest-point step first, to set m_bits and its row of weights. Both shapes get the same
// weights, so pa - pb is the same weighted mean of the differences p - q.
void DT_Simplex::computePoints(DT_Vec3& pa, DT_Vec3& pb) const {
    double sum = 0;
    DT_Vec3 a, b;
    for (uint32_t i = 0; i < 4; ++i)
        if (m_bits >> i & 1) {
            const double weight = m_det[m_bits][i];
            sum += weight;
            a = a + m_p[i] * weight;
            b = b + m_q[i] * weight;
        }
    pa = a * (1 / sum);
    pb = b * (1 / sum);
}

bool Convex_intersect(const DT_Convex& a, const DT_Convex& b, DT_Vec3& v) {
    return Intersect(a, b, v);
}

bool Convex_common_point(const DT_Convex& a, const DT_Convex& b, DT_Vec3& v, DT_Vec3& pa, DT_Vec3& pb) {
    DT_Simplex simplex;
    if (!FindOverlap<true>(a, b, v, simplex)) return false;
    simplex.computePoints(pa, pb);
    v = {};
    return true;
}

double Convex_closest_points(const DT_Convex& a, const DT_Convex& b, double maxDist2, DT_Vec3& pa,
                             DT_Vec3& pb) {
    return ClosestPoints(a, b, maxDist2, pa, pb);
}

// Moves a point along the segment for as long as a plane separates it from the shape, which is given by its
// support mapping. The simplex moves along: begun anew at each step, some searches would creep towards the
// shape for ever.
template<class Support>
static bool AdvanceToShape(Support support, const DT_Vec3& source, const DT_Vec3& target, double maxParameter,
                           double& parameter, DT_Vec3& normal) {
    const DT_Vec3 r = target - source;
    DT_Vec3 x = source, v, hitNormal;
    double t = 0, dist2 = DT_Infinite;
    DT_Simplex simplex;
    for (;;) {
        // v is zero in the first pass, so vw is zero too: nothing advances and the first support
        // point just starts the simplex.
        const DT_Vec3 p = support(v);
        const double vw = Dot(v, x - p);
        bool advances = false;
        if (vw > 0) {
            const double vr = Dot(v, r);
            // The plane through p with normal v separates x from the shape. Unless the segment
            // runs against v it can never cross that plane, which makes this a miss.
            if (!(vr < 0)) return false;
            // Goes exactly to the plane: vw = 2 and vr = -8 give a step of 0.25.
            const double step = -vw / vr;
            advances = step >= DT_Epsilon * t; // smaller ones vanish beside the parameter
            if (advances) {
                t += step;
                if (t > maxParameter) return false;
                x = source + r * t;
                hitNormal = v;
                simplex.moveTo(x);
            }
        }
        simplex.addVertex(x - p, p);
        const double previous = dist2;
        if (advances)
            simplex.backupClosest(v); // from the new place any subset may be the nearest
        else if (!simplex.closest(v))
            break;
        dist2 = v.length2();
        // Distances are comparable only while x stays put, so lack of progress ends the search
        // only in a pass without an advance. Every break reports a hit; misses leave through the
        // returns above.
        if (!advances && previous - dist2 <= DT_Epsilon * previous) break;
        if (simplex.isFull() || dist2 <= DT_settings.tolerance * simplex.maxLength2()) break;
    }
    parameter = t;
    // The normal belongs to the last plane crossed and is not of unit length. It stays zero if the
    // point never advanced.
    normal = hitNormal;
    return true;
}

// On entry parameter is the furthest hit allowed, on a hit it becomes the place of contact, and on
// a miss it is unchanged.
bool DT_Convex::RayCast(const DT_Vec3& source, const DT_Vec3& target, double& parameter,
                        DT_Vec3& normal) const {
    return AdvanceToShape([this](const DT_Vec3& v) { return SupportPoint(v); }, source, target, parameter,
                          parameter, normal);
}

// Casts a point against the difference of the two shapes, whose support point is the one along v
// less the other's along -v. The limit is 1, whatever parameter held before.
bool DT_Convex::ConvexCast(const DT_Convex& other, const DT_Vec3& source, const DT_Vec3& target,
                           double& parameter, DT_Vec3& normal) const {
    return AdvanceToShape([&](const DT_Vec3& v) { return SupportPoint(v) - other.SupportPoint(-v); }, source,
                          target, 1, parameter, normal);
}

// Clips the segment against the six face planes of a box centred on the origin, keeping the latest
// entry and the earliest exit. A source inside gives parameter 0 and a zero normal.
bool DT_Box::RayCast(const DT_Vec3& source, const DT_Vec3& target, double& parameter, DT_Vec3& normal) const {
    double enter = 0, exit = parameter;
    DT_Vec3 face;
    for (int axis = 0; axis < 3; ++axis)
        for (int sign : {-1, 1}) {
            const double s = source[axis] * sign, t = target[axis] * sign, plane = half[axis];
            const bool startsOutside = s > plane, endsOutside = t > plane;
            if (startsOutside && endsOutside) return false;
            if (!startsOutside && !endsOutside) continue;
            // The ends lie on different sides here, so t - s is not zero. With the plane at 1, s =
            // 3 and t = -1, tau is -2 / -4 = 0.5.
            const double tau = (plane - s) / (t - s);
            if (!startsOutside) {
                exit = std::min(exit, tau);
            } else if (tau > enter) {
                enter = tau;
                face = {};
                face[axis] = sign;
            }
        }
    if (!(exit >= enter)) return false;
    parameter = enter;
    normal = face;
    return true;
}

// Solves a t² - 2 b t + k = 0 for a sphere about the origin. Radius 1 and a segment from x = 3 to
// x = -1 give a = 16, b = 12, k = 8, a root of 4 and t = 8 / 16 = 0.5.
bool DT_Sphere::RayCast(const DT_Vec3& source, const DT_Vec3& target, double& parameter,
                        DT_Vec3& normal) const {
    const DT_Vec3 r = target - source;
    const double a = r.length2(), b = -Dot(r, source), k = source.length2() - radius * radius;
    const double discriminant = b * b - k * a;
    if (!(discriminant >= 0)) return false;
    const double root = std::sqrt(discriminant);
    if (!(b + root >= 0)) return false;
    if (k <= 0) { // the source lies inside, whatever the segment's length
        parameter = 0;
        normal = {};
        return true;
    }
    const double t = (b - root) / a;
    // A segment of zero length outside the sphere makes t NaN, which this negated test turns into
    // a miss.
    if (!(t <= parameter)) return false;
    parameter = std::max(t, 0.);
    normal = t > 0 ? (source + r * t) * (1 / radius) : DT_Vec3();
    return true;
}

bool DT_Triangle::RayCast(const DT_Vec3& source, const DT_Vec3& target, double& parameter,
                          DT_Vec3& normal) const {
    const DT_Vec3 p0 = (*base)[index[0]], e1 = (*base)[index[1]] - p0, e2 = (*base)[index[2]] - p0;
    const DT_Vec3 r = target - source, n = Cross(e1, e2);
    const double d = Dot(r, n);
    // Rejects a segment parallel to the plane and a triangle without area, before anything is
    // divided by d.
    if (!(std::abs(d) > DT_Epsilon * std::max({std::abs(n.x), std::abs(n.y), std::abs(n.z)}))) return false;
    const DT_Vec3 q = source - p0, m = Cross(q, r);
    const double t = -Dot(q, n) / d;
    if (!(t >= 0 && t <= parameter)) return false;
    // u and w are the weights of the second and third corners; the first has the remainder, hence
    // the limit on their sum.
    const double u = -Dot(m, e2) / d, w = Dot(m, e1) / d;
    if (!(u >= 0 && u <= 1 && w >= 0 && u + w <= 1)) return false;
    parameter = t;
    // Both sides can be hit, and the normal is turned against the ray. Its length is twice the
    // triangle's area, not 1.
    normal = d < 0 ? n : -n;
    return true;
}

bool GetCastInterval(const DT_Convex& resting, const DT_Convex& moving, const DT_Vec3& source,
                     const DT_Vec3& target, DT_CastInterval& interval) {
    // Rounding may place the exit of a momentary contact just before its entry.
    constexpr double slack = 1e-12;
    double forwards, backwards;
    DT_Vec3 normal;
    if (!resting.ConvexCast(moving, source, target, forwards, normal) ||
        !resting.ConvexCast(moving, target, source, backwards, normal) ||
        !(forwards + backwards <= 1 + slack))
        return false;
    // The second cast measures from the target, so its result is taken from 1: 0.25 forwards and
    // 0.5 backwards give the interval 0.25 to 0.5. The maximum keeps the exit from preceding the
    // entry within the slack.
    interval = {forwards, std::max(forwards, 1 - backwards)};
    return true;
}
