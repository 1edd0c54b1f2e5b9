#pragma once
#include "collision/contact/ConeOutline.h"
#include "collision/contact/Werkzeug.h"

namespace prof {

// A truncated cone about the axis, from height z0 with radius r1 to height z0 + h with radius r2, or a
// cylinder where these are equal. The classes share the work: links grows with the height and rechts shrinks;
// hoch is steep, which is h > 2 * sqrt(r1 * r2), and flach is not. Each throws WerkzeugFehler for the
// measures of another.
class Konus : public Werkzeug_irreg {
public:
    const double h, r1, r2, z0, z1;
    const double slope; // of the radius over the height

    bool PointDistance(const Vec3& p, const Vec3* u, int& su, const Vec3* w, int& sw, Vec3& n,
                       double& dist) const override;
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
    void EdgeTranslationInterval(const Kante& edge, const EdgeQuery& query, EdgeEnd& in, EdgeEnd& out,
                                 const VertexHint& a, const VertexHint& b) const override;

protected:
    enum class Flank { Upright, Grows, Shrinks };
    Konus(double h, double r1, double r2, double z0, Flank flank, bool steep);

private:
    // The distances are those of a cone that doesn't shrink upwards; one that does is its image in the plane
    // z = 0.
    const double unit; // of the outline's lengths
    const ConeOutline outline;

    Vec3 Upright(const Vec3& v) const { return {v.x, v.y, slope >= 0 ? v.z : -v.z}; }
    Vec3 ToOutline(const Vec3& v) const { return Upright(v) * (1 / unit); }
    Vec3 FromOutline(const Vec3& v) const { return Upright(v) * unit; }
    ConeOutline::Side MeasurePoint(const Vec3& p, Vec3& n, double& dist, Vec3* witness) const;
    bool PointDistance(const Vec3& p, const Vec3* u, int& su, const Vec3* w, int& sw, Vec3& n, double& dist,
                       Vec3* witness) const;
    Vec3 NearestOfLine(const Vec3& p, const Vec3& d) const;
    bool LinePointDistance(const Vec3& x, const Vec3* u, const Vec3* w, Vec3& n, double& dist,
                           Vec3* witness) const;
    double PlaneDistance(const Vec3& a, const Vec3& n, Vec3& dir, Vec3* witness) const;
};

class Konus_links_hoch : public Konus {
public:
    Konus_links_hoch(double h, double r1, double r2, double z0) : Konus(h, r1, r2, z0, Flank::Grows, true) {}
};
class Konus_rechts_hoch : public Konus {
public:
    Konus_rechts_hoch(double h, double r1, double r2, double z0)
        : Konus(h, r1, r2, z0, Flank::Shrinks, true) {}
};
class Konus_links_flach : public Konus {
public:
    Konus_links_flach(double h, double r1, double r2, double z0)
        : Konus(h, r1, r2, z0, Flank::Grows, false) {}
};
class Konus_rechts_flach : public Konus {
public:
    Konus_rechts_flach(double h, double r1, double r2, double z0)
        : Konus(h, r1, r2, z0, Flank::Shrinks, false) {}
};

} // namespace prof
