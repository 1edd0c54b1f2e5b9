#pragma once
#include "collision/contact/Werkzeug.h"

namespace prof {

// All points within r of a level disc of radius R at height zc: a torus with its hole filled. With r = 0 it
// is the disc itself, which has no inside.
class RoundedDisc : public Werkzeug {
public:
    const double R, r, zc;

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
    bool PlaneSectionPoint(const Vec3& n, double k, Vec3& point) const override;
    void ExtremeFeatures(const Vec3& v, double offset, Feature& plus, Feature& minus) const override;
    void EdgeTranslationInterval(const Kante& edge, const EdgeQuery& query, EdgeEnd& in, EdgeEnd& out,
                                 const VertexHint& a, const VertexHint& b) const override;

protected:
    RoundedDisc(double R, double r, double zc);

    Vec3 NearestOfDisc(const Vec3& p) const;

private:
    // False on the disc itself, where all of its normal directions are equally near.
    bool MeasurePoint(const Vec3& p, Vec3& n, double& dist, Vec3* witness) const;
    bool PointDistance(const Vec3& p, const Vec3* u, int& su, const Vec3* w, int& sw, Vec3& n, double& dist,
                       Vec3* witness) const;
    Vec3 NearestOfLine(const Vec3& p, const Vec3& d) const;
    bool LineDistance(const Vec3& p, const Vec3& d, const Vec3* u, Vec3& n, double& dist,
                      Vec3* witness) const;
    double PlaneDistance(const Vec3& a, const Vec3& n, Vec3& dir, Vec3* witness) const;

    Vec3 Farthest(const Vec3& unitDirection) const;
};

} // namespace prof
