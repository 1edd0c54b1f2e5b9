#pragma once
#include "kernel/DtShapes.h"

// Finds the point of up to four vertices' hull that is nearest to the origin, by Johnson's algorithm: the
// sub-determinants of all subsets are kept and only those with the newest vertex are computed anew. Subsets
// are bit masks over the four slots.
class DT_Simplex {
public:
    DT_Simplex() {}
    void clear() { m_bits = m_allBits = 0; }
    // w is a point of A - B, p and q the points of A and B that it comes from.
    void addVertex(const DT_Vec3& w, const DT_Vec3& p = {}, const DT_Vec3& q = {});
    // Takes every vertex anew as the difference between x and its point of A.
    void moveTo(const DT_Vec3& x);
    bool closest(DT_Vec3& v);       // false when rounding leaves no valid subset
    void backupClosest(DT_Vec3& v); // tries every subset
    // The same by projections. Slower than closest, and right where the determinants of long thin simplices
    // cancel out. It leaves no determinants that closest could go on with.
    bool projectClosest(DT_Vec3& v);
    bool contains(const DT_Vec3& w) const;
    void computePoints(DT_Vec3& pa, DT_Vec3& pb) const;
    bool isFull() const { return m_bits == 15; }
    double maxLength2() const { return m_maxLength2; }

private:
    void computeDeterminants();
    bool isValid(uint32_t subset) const;
    bool isProper(uint32_t subset) const;
    DT_Vec3 computeVector(uint32_t subset);

    // The unions leave the vectors unset until a vertex comes. Most searches end before they hold any.
    union {
        DT_Vec3 m_edge[4][4];
    };
    union {
        DT_Vec3 m_p[4];
    };
    union {
        DT_Vec3 m_q[4];
    };
    union {
        DT_Vec3 m_y[4];
    };
    double m_det[16][4], m_length2[4], m_maxLength2 = 0;
    uint32_t m_bits = 0, m_last = 0, m_lastBit = 0, m_allBits = 0;
};

// The shapes are given as they stand in the world. v is the direction in which the last search found them
// apart, and the start of the next; it becomes zero when they meet.
bool Convex_intersect(const DT_Convex& a, const DT_Convex& b, DT_Vec3& v);
bool Convex_common_point(const DT_Convex& a, const DT_Convex& b, DT_Vec3& v, DT_Vec3& pa, DT_Vec3& pb);
// The squared distance, or DT_Infinite as soon as it is known to exceed the bound; the points are written
// only when it doesn't.
double Convex_closest_points(const DT_Convex& a, const DT_Convex& b, double maxDist2, DT_Vec3& pa,
                             DT_Vec3& pb);

// The part of a motion in which a moving shape touches a resting one.
struct DT_CastInterval {
    double entry, exit;
};
bool GetCastInterval(const DT_Convex& resting, const DT_Convex& moving, const DT_Vec3& source,
                     const DT_Vec3& target, DT_CastInterval& interval);
