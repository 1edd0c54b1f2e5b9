#pragma once
#include "collision/contact/MeridianLine.h"
#include "collision/contact/Werkzeug.h"

namespace prof {

// The side of a half section that is nearest to a point. On a ridge inside the solid, and at a sharp rim, two
// sides are equally near; on the axis it can be an arc all round. At the deepest points no direction leads
// deeper.
struct NearestSide {
    enum Kind { Single, Ridge, Axis, Deepest } kind;
    double distance;          // negative inside
    MeridianPoint normal;     // none at the deepest points
    MeridianPoint other = {}; // that of the second side of a ridge
};

// What barrels and lenses share: convex solids of revolution with arcs in their outline. A class answers for
// its half section, and the answers are turned about the axis here.
template<class Base> class ArcProfile : public Base {
public:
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
    int PointTranslationInterval(const Punkt& q, const Vec3& d, double iv[2]) const override;
    bool PlaneSectionPoint(const Vec3& n, double k, Vec3& point) const override;
    void ExtremeFeatures(const Vec3& v, double offset, Feature& plus, Feature& minus) const override;
    int SurfaceSide(const Vec3& p, const Vec3& v, const Vec3& d, int contactSign) const override;
    void EdgeTranslationInterval(const Kante& edge, const EdgeQuery& query, EdgeEnd& in, EdgeEnd& out,
                                 const VertexHint& a, const VertexHint& b) const override;

protected:
    // A point that is as near to a sharp rim as atRim is on it.
    virtual NearestSide SideNearestTo(const MeridianPoint& p, double atRim = 1e-9) const = 0;
    // The height of the line's point that is nearest to the solid or deepest inside it. The line may be
    // parallel to the axis (a = 0) or meet it (m = 0).
    virtual double HeightOfNearest(const AxialLine& line) const = 0;
    // The farthest point in a unit direction that doesn't lead towards the axis.
    virtual MeridianPoint Farthest(const MeridianPoint& direction) const = 0;

    // How far from the origin the solid gets on an arc about this centre, or at the end of the arc that is
    // farthest in the direction of the centre.
    double ReachOfArc(const MeridianPoint& centre) const;

private:
    NearestSide MeasurePoint(const Vec3& p, Vec3& n, double& dist, Vec3* witness) const;
    bool PointDistance(const Vec3& p, const Vec3* u, int& su, const Vec3* w, int& sw, Vec3& n, double& dist,
                       Vec3* witness) const;
    Vec3 NearestOfLine(const Vec3& p, const Vec3& d) const;
    bool LinePointDistance(const Vec3& x, const Vec3* u, const Vec3* w, Vec3& n, double& dist,
                           Vec3* witness) const;
    double PlaneDistance(const Vec3& a, const Vec3& n, Vec3& dir, Vec3* witness) const;
    Vec3 FarthestPoint(const Vec3& unitDirection) const;
};

extern template class ArcProfile<Werkzeug>;
extern template class ArcProfile<Werkzeug_irreg>;

// The height at which a line that passes a point outside is nearest to it. Serves lines parallel to the axis
// and those that meet it too.
double HeightNearestTo(const MeridianPoint& p, const AxialLine& line);

} // namespace prof
