#pragma once
#include "collision/contact/ProfMath.h"

namespace prof {

class Punkt;
class Kante;

struct Feature {
    int kind = 0;
    Vec3 p1, p2;
    double radius = 0;
};
// One end of the contact interval of an edge: the motion's parameter and where on the edge it touches.
struct EdgeEnd {
    double t = 0;
    bool known = false;
    double s = 0;
};
struct EdgeQuery {
    Vec3 d; // motion
    Vec3 n; // plane of the edge and the motion
    double k;
    Vec3 m; // line of the edge in that plane
    double k2;
    Vec3 section; // where the plane cuts the profile
};
// The contact interval of an end vertex, as far as it is known: 0, 1 or 2 entries.
struct VertexHint {
    int found = 0;
    double t[2] = {0, 0};
};

// A tool's profile revolved about the z axis, in its own coordinates.
class Werkzeug {
public:
    double boundRadius = 0;
    Vec3 witness;

    virtual ~Werkzeug() = default;
    virtual bool PointDistance(const Vec3& p, const Vec3* u, int& su, const Vec3* w, int& sw, Vec3& n,
                               double& dist) const = 0;
    virtual bool LineDistance(const Vec3& p, const Vec3& d, const Vec3* u, const Vec3* w, Vec3& n,
                              double& dist) const = 0;
    virtual double PlaneDistance(const Vec3& a, const Vec3& n, Vec3& dir) const = 0;
    virtual bool PointDistanceWitness(const Vec3& p, const Vec3* u, int& su, const Vec3* w, int& sw, Vec3& n,
                                      double& dist) = 0;
    virtual bool LineDistanceWitness(const Vec3& p, const Vec3& d, const Vec3* u, const Vec3* w, Vec3& n,
                                     double& dist) = 0;
    virtual double PlaneDistanceWitness(const Vec3& a, const Vec3& n, Vec3& dir) = 0;
    virtual double RadiusAt(double z) const = 0;
    virtual int PointTranslationInterval(const Punkt& q, const Vec3& d, double iv[2]) const = 0;
    virtual bool PlaneSectionPoint(const Vec3& n, double k, Vec3& point) const = 0;
    virtual void ExtremeFeatures(const Vec3& v, double offset, Feature& plus, Feature& minus) const = 0;
    virtual int SurfaceSide(const Vec3& p, const Vec3& v, const Vec3& d, int contactSign) const = 0;
    virtual void EdgeTranslationInterval(const Kante& edge, const EdgeQuery& query, EdgeEnd& in, EdgeEnd& out,
                                         const VertexHint& a, const VertexHint& b) const = 0;
};

class Werkzeug_irreg : public Werkzeug {}; // cylinders, cones, barrels

// The point of a profile's section that the line of a moving edge reaches first or last. Where a whole
// stretch does, this is its middle and half its length.
struct EdgeContact {
    Vec3 point;
    double halfLength = 0;
};
// The last step of every EdgeTranslationInterval: gives each end that isn't known yet its parameter, from the
// two extreme contacts in any order. Throws WerkzeugFehler when the edge doesn't reach as far as its contact.
void SetEdgeEnds(const Kante&, const EdgeQuery&, EdgeContact a, EdgeContact b, EdgeEnd& in, EdgeEnd& out);

// 1 when the vector points out of a surface with this normal, -1 when it points in, 0 when it runs along.
inline int SideOfNormal(const Vec3& v, const Vec3& normal) {
    const double along = dot3(v, normal);
    return along > 1e-8 ? 1 : along < -1e-8 ? -1 : 0;
}
// The same on a rim between two surfaces, where leaving past either is leaving. d and contactSign are those
// of SurfaceSide: a point that only touches the rim enters through one surface and leaves through the other.
int SideOfRim(const Vec3& v, const Vec3& normalA, const Vec3& normalB, const Vec3& d, int contactSign);
// Whether an obstacle that arrives at a point along u and leaves it along w, each optional, comes no nearer
// to the profile there, by the sides of these vectors.
inline bool IsNearestPoint(const Vec3* u, int su, const Vec3* w, int sw) {
    return (!u || su <= 0) && (!w || sw >= 0);
}
// The same with the sides, which it writes for the vectors given.
inline bool IsNearestPoint(const Vec3& normal, const Vec3* u, int& su, const Vec3* w, int& sw) {
    if (u) su = SideOfNormal(*u, normal);
    if (w) sw = SideOfNormal(*w, normal);
    return IsNearestPoint(u, su, w, sw);
}

} // namespace prof
