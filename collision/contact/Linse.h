#pragma once
#include "collision/contact/ArcProfile.h"

namespace prof {

// A lens that stands on height bottomZ. Two equal arcs meet at the sharp rim at mid height; they end on the
// axis, or at flat faces. Throws WerkzeugFehler when it would be thicker than the arcs are wide.
class LensProfile : public ArcProfile<Werkzeug> {
public:
    const double height, diameter, flatRadius, bottomZ, midZ, topZ;

    double RadiusAt(double z) const override;

protected:
    LensProfile(double height, double diameter, double flatRadius, double bottomZ);

    NearestSide SideNearestTo(const MeridianPoint& p, double atRim) const override;
    double HeightOfNearest(const AxialLine& line) const override;
    MeridianPoint Farthest(const MeridianPoint& direction) const override;

private:
    // The centre of the upper arc lies by this below the rim, that of the lower one above it.
    const double offset;
    const double arcRadius;

    MeridianPoint Centre(bool upper) const { return {flatRadius, upper ? midZ - offset : midZ + offset}; }
    bool IsNearestToRim(const MeridianPoint& p) const;
};

// With apexes: the common part of two balls.
class Linse : public LensProfile {
public:
    Linse(double height, double diameter, double bottomZ);
};
// With flat faces.
class Linse_flach : public LensProfile {
public:
    Linse_flach(double height, double diameter, double flatRadius, double bottomZ);
};

} // namespace prof
