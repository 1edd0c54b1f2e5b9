/*
 * Declares the sphere as a profile whose queries need only its radius and the height of its
 * centre. The plain queries are const and return their results through references, while the
 * witness variants also store a point in the inherited witness, which the next such query
 * overwrites.
 */
#pragma once
#include "collision/contact/Werkzeug.h"

namespace prof {

// A sphere on the axis, its lowest point at height z0. Throws WerkzeugFehler for a radius below 1e-9.
class Kugel : public Werkzeug {
public:
    Kugel(double r, double z0);

    bool PointDistance(const Vec3& p, const Vec3* u, int& su, const Vec3* w, int& sw, Vec3& n,
                       double& dist) const override;
    // Measures the unbounded line through p along d; w has no influence.
    bool LineDistance(const Vec3& p, const Vec3& d, const Vec3* u, const Vec3* w, Vec3& n,
                      double& dist) const override;
    double PlaneDistance(const Vec3& a, const Vec3& n, Vec3& dir) const override;
    bool PointDistanceWitness(const Vec3& p, const Vec3* u, int& su, const Vec3* w, int& sw, Vec3& n,
                              double& dist) override;
    bool LineDistanceWitness(const Vec3& p, const Vec3& d, const Vec3* u, const Vec3* w, Vec3& n,
                             double& dist) override;
    double PlaneDistanceWitness(const Vec3& a, const Vec3& n, Vec3& dir) override;
    double RadiusAt(double z) const override;
    int PointTranslationInterval(const Punkt& q, const Vec3& d, double iv[2]) const override;
    bool PlaneSectionPoint(const Vec3& n, double k, Vec3& point) const override;
    void ExtremeFeatures(const Vec3& v, double offset, Feature& plus, Feature& minus) const override;
    int SurfaceSide(const Vec3& p, const Vec3& v, const Vec3& d, int contactSign) const override;
    // The hints are ignored, since the section is a circle and its outermost points follow
    // directly.
    void EdgeTranslationInterval(const Kante& edge, const EdgeQuery& query, EdgeEnd& in, EdgeEnd& out,
                                 const VertexHint& a, const VertexHint& b) const override;

private:
    // The constructor derives ztop and zc from r and z0, so a change to either must renew both,
    // and boundRadius too.
    double r, z0, ztop, zc;
};

} // namespace prof
