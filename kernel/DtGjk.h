#pragma once
#include "kernel/DtConvex.h"

// The search loops over the Minkowski difference A - B, as templates: where the compiler knows the shapes, as
// in the walk through two meshes, it resolves their support mappings.

// The points of the last step are kept only when the caller asks for them.
template<bool KeepPoints, class A, class B>
bool FindOverlap(const A& a, const B& b, DT_Vec3& v, DT_Simplex& simplex) {
    double dist2 = DT_Infinite;
    for (;;) {
        const DT_Vec3 p = a.SupportPoint(-v), q = b.SupportPoint(v), w = p - q;
        if (Dot(v, w) > 0) return false;
        if constexpr (KeepPoints)
            simplex.addVertex(w, p, q);
        else
            simplex.addVertex(w);
        if (!simplex.closest(v)) return false;
        const double previous = dist2;
        dist2 = v.length2();
        if (previous - dist2 <= DT_Epsilon * previous) return false;
        if (simplex.isFull() || dist2 <= DT_settings.tolerance * simplex.maxLength2()) return true;
    }
}

template<class A, class B> bool Intersect(const A& a, const B& b, DT_Vec3& v) {
    DT_Simplex simplex;
    if (!FindOverlap<false>(a, b, v, simplex)) return false;
    v = {};
    return true;
}

template<class A, class B>
double ClosestPoints(const A& a, const B& b, double maxDist2, DT_Vec3& pa, DT_Vec3& pb) {
    DT_Simplex simplex;
    DT_Vec3 v;
    double dist2 = DT_Infinite;
    for (;;) {
        const DT_Vec3 p = a.SupportPoint(-v), q = b.SupportPoint(v), w = p - q;
        const double delta = Dot(v, w);
        if (delta > 0 && delta * delta > dist2 * maxDist2) return DT_Infinite;
        if (simplex.contains(w) || dist2 - delta <= DT_settings.accuracy2 * dist2) break;
        simplex.addVertex(w, p, q);
        if (!simplex.closest(v)) break;
        const double previous = dist2;
        dist2 = v.length2();
        if (previous - dist2 <= DT_Epsilon * previous) {
            simplex.backupClosest(v);
            dist2 = v.length2();
            break;
        }
        if (simplex.isFull() || dist2 <= DT_settings.tolerance * simplex.maxLength2()) break;
    }
    if (maxDist2 >= dist2) simplex.computePoints(pa, pb);
    return dist2;
}
