#pragma once
#include "kernel/DtConvex.h"

// The search loops over the Minkowski difference A - B, as templates: where the compiler knows the shapes, as
// in the walk through two meshes, it resolves their support mappings.

// Does the plane across v through the origin leave all of A - B on one side? w is its farthest point against
// v. Where shapes touch, rounding alone may place it on the wrong side.
inline bool IsSeparated(const DT_Vec3& v, const DT_Vec3& w) {
    constexpr double rounding = 8 * DT_Epsilon;
    const double reach = Dot(v, w);
    return reach > 0 && reach * reach > rounding * rounding * v.length2() * w.length2();
}

// A second look at shapes that the quick search could neither separate nor bring together. They are apart
// only when a plane separates them.
template<class A, class B>
[[gnu::noinline]] bool FindOverlapCarefully(const A& a, const B& b, DT_Vec3& v, DT_Simplex& simplex) {
    simplex.clear();
    v = {};
    double dist2 = DT_Infinite;
    for (;;) {
        const DT_Vec3 p = a.SupportPoint(-v), q = b.SupportPoint(v), w = p - q;
        if (IsSeparated(v, w)) return false;
        if (dist2 < DT_Infinite && simplex.contains(w)) return true;
        simplex.addVertex(w, p, q);
        if (!simplex.projectClosest(v)) return true;
        const double previous = dist2;
        dist2 = v.length2();
        if (previous - dist2 <= DT_Epsilon * previous || simplex.isFull() ||
            dist2 <= DT_settings.tolerance * simplex.maxLength2())
            return true;
    }
}

// The points of the last step are kept only when the caller asks for them.
template<bool KeepPoints, class A, class B>
bool FindOverlap(const A& a, const B& b, DT_Vec3& v, DT_Simplex& simplex) {
    double dist2 = DT_Infinite;
    for (;;) {
        const DT_Vec3 p = a.SupportPoint(-v), q = b.SupportPoint(v), w = p - q;
        if (IsSeparated(v, w)) return false;
        if constexpr (KeepPoints)
            simplex.addVertex(w, p, q);
        else
            simplex.addVertex(w);
        if (!simplex.closest(v)) return FindOverlapCarefully(a, b, v, simplex);
        const double previous = dist2;
        dist2 = v.length2();
        if (previous - dist2 <= DT_Epsilon * previous) return FindOverlapCarefully(a, b, v, simplex);
        if (simplex.isFull() || dist2 <= DT_settings.tolerance * simplex.maxLength2()) return true;
    }
}

template<class A, class B> bool Intersect(const A& a, const B& b, DT_Vec3& v) {
    DT_Simplex simplex;
    if (!FindOverlap<false>(a, b, v, simplex)) return false;
    v = {};
    return true;
}

// v is a guess of the way from the point of b to that of a. A good one tells at once that shapes lie beyond
// the bound.
template<class A, class B>
double ClosestPoints(const A& a, const B& b, double maxDist2, DT_Vec3& pa, DT_Vec3& pb, DT_Vec3 v = {}) {
    DT_Simplex simplex;
    double dist2 = DT_Infinite, length2 = v.length2();
    bool isStalled = false; // by rounding: from then on the careful search goes on
    for (;;) {
        const DT_Vec3 p = a.SupportPoint(-v), q = b.SupportPoint(v), w = p - q;
        const double delta = Dot(v, w);
        if (delta > 0 && delta * delta > length2 * maxDist2) return DT_Infinite;
        if (simplex.contains(w) || dist2 - delta <= DT_settings.accuracy2 * dist2) break;
        simplex.addVertex(w, p, q);
        const double previous = dist2;
        isStalled = isStalled || !simplex.closest(v) || previous - v.length2() <= DT_Epsilon * previous;
        if (isStalled && !simplex.projectClosest(v)) break;
        dist2 = length2 = v.length2();
        if (simplex.isFull()) dist2 = 0; // what rounding left of it
        if (previous - dist2 <= DT_Epsilon * previous) break;
        if (dist2 <= DT_settings.tolerance * simplex.maxLength2()) break;
    }
    if (maxDist2 >= dist2) simplex.computePoints(pa, pb);
    return dist2;
}
