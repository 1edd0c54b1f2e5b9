#pragma once
#include "collision/contact/ArcProfile.h"

namespace prof {

// A barrel about the axis that stands on height bottomZ. Its side is an arc that joins the rims and bulges
// outwards. The classes share the work: in a wide one (flach) the deepest points are equally near to both
// faces, in a tall one (hoch) to the side. Each throws WerkzeugFehler for the measures of the other, and both
// for an arc that doesn't join the rims or would overhang them.
class AsyTonne : public ArcProfile<Werkzeug_irreg> {
public:
    const double height, bottomRadius, topRadius, arcRadius, bottomZ, midZ, topZ;

    double RadiusAt(double z) const override;

protected:
    AsyTonne(double bottomRadius, double topRadius, double height, double arcRadius, double bottomZ,
             bool tall);

    NearestSide SideNearestTo(const MeridianPoint& p, double atRim) const override;
    double HeightOfNearest(const AxialLine& line) const override;
    MeridianPoint Farthest(const MeridianPoint& direction) const override;

private:
    MeridianPoint centre; // of the arc; beyond the axis its r is negative

    MeridianPoint Rim(bool top) const {
        return top ? MeridianPoint{topRadius, topZ} : MeridianPoint{bottomRadius, bottomZ};
    }
    double FaceDistance(bool top, double z) const { return top ? z - topZ : bottomZ - z; }
    double SideDistance(const MeridianPoint& p) const;
    bool IsBetweenRims(const MeridianPoint& p) const;
};

class AsyTonne_flach : public AsyTonne {
public:
    AsyTonne_flach(double bottomRadius, double topRadius, double height, double arcRadius, double bottomZ)
        : AsyTonne(bottomRadius, topRadius, height, arcRadius, bottomZ, false) {}
};
class AsyTonne_hoch : public AsyTonne {
public:
    AsyTonne_hoch(double bottomRadius, double topRadius, double height, double arcRadius, double bottomZ)
        : AsyTonne(bottomRadius, topRadius, height, arcRadius, bottomZ, true) {}
};

} // namespace prof
