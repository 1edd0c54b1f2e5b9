#pragma once
#include "collision/contact/ArcProfile.h"

namespace prof {

// A lens of thickness a and diameter b that stands on height z0. Two equal arcs meet at the sharp rim at mid
// height; they end on the axis, or at flat faces of radius rf. Throws WerkzeugFehler when it would be thicker
// than the arcs are wide.
class LensProfile : public ArcProfile<Werkzeug> {
public:
    const double a, b, rf, z0, zm, z1;

    double RadiusAt(double z) const override;

protected:
    LensProfile(double a, double b, double rf, double z0);

    NearestSide SideNearestTo(const MeridianPoint& p, double atRim) const override;
    double HeightOfNearest(const AxialLine& line) const override;
    MeridianPoint Farthest(const MeridianPoint& direction) const override;

private:
    // The centre of the upper arc lies by this below the rim, that of the lower one above it.
    const double offset;
    const double R;

    MeridianPoint Centre(bool upper) const { return {rf, upper ? zm - offset : zm + offset}; }
    bool IsNearestToRim(const MeridianPoint& p) const;
};

// With apexes: the common part of two balls.
class Linse : public LensProfile {
public:
    Linse(double a, double b, double z0);
};
// With flat faces.
class Linse_flach : public LensProfile {
public:
    Linse_flach(double a, double b, double rf, double z0);
};

} // namespace prof
