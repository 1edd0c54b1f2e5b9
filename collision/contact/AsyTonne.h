#pragma once
#include "collision/contact/ArcProfile.h"

namespace prof {

// A barrel about the axis, from height z0 with radius r0 to height z0 + h with radius r1. Its side is an arc
// of radius R that bulges outwards. The classes share the work: in a wide one (flach) the deepest points are
// equally near to both faces, in a tall one (hoch) to the side. Each throws WerkzeugFehler for the measures
// of the other, and both for an arc that doesn't join the rims or would overhang them.
class AsyTonne : public ArcProfile<Werkzeug_irreg> {
public:
    const double h, r0, r1, R, z0, zm, z1;

    double RadiusAt(double z) const override;

protected:
    AsyTonne(double r0, double r1, double h, double R, double z0, bool tall);

    NearestSide SideNearestTo(const MeridianPoint& p, double atRim) const override;
    double HeightOfNearest(const AxialLine& line) const override;
    MeridianPoint Farthest(const MeridianPoint& direction) const override;

private:
    MeridianPoint centre; // of the arc; beyond the axis its r is negative

    MeridianPoint Rim(bool top) const { return top ? MeridianPoint{r1, z1} : MeridianPoint{r0, z0}; }
    double FaceDistance(bool top, double z) const { return top ? z - z1 : z0 - z; }
    double SideDistance(const MeridianPoint& p) const;
    bool IsBetweenRims(const MeridianPoint& p) const;
};

class AsyTonne_flach : public AsyTonne {
public:
    AsyTonne_flach(double r0, double r1, double h, double R, double z0) : AsyTonne(r0, r1, h, R, z0, false) {}
};
class AsyTonne_hoch : public AsyTonne {
public:
    AsyTonne_hoch(double r0, double r1, double h, double R, double z0) : AsyTonne(r0, r1, h, R, z0, true) {}
};

} // namespace prof
