#pragma once
#include "collision/contact/MeridianLine.h"

namespace prof {

// The half section of a truncated cone whose radius grows with the height, or of a cylinder.
//
// Inside it the points equally far from the flank and a face lie on the bisectors of the two rims. In a steep
// cone the bisectors reach the axis, and the piece of axis between them is equally far from the flank all
// round. In a flat one they meet at mid height first, and from there to the axis both faces are equally far.
class ConeOutline {
public:
    double z0, z1, r1, r2;
    double zmid, slope;
    double zDeepest;        // the height of the points deepest inside,
    double midMedialRadius; // which reach from the axis to this radius

    ConeOutline(double z0, double z1, double r1, double r2);

    // The side of the outline nearest to a point. Two are equally near on a ridge, the whole flank on its
    // axis and more than that at the deepest points; these have no normal.
    enum class Side { Single, BottomRidge, TopRidge, FlankAxis, Deepest };
    struct Nearest {
        Side side;
        double distance; // negative inside
        MeridianPoint normal;
        MeridianPoint witness; // the surface point, inside the point itself
    };
    Nearest NearestSide(const MeridianPoint& p) const;

    // The height of a line's point that is nearest to the cone or deepest inside it: for a line parallel to
    // the axis, one that meets the axis and one that passes it.
    double HeightOfParallel(double radius) const;
    double HeightOfCrossing(const AxialLine& line) const;
    double HeightOfSkew(const AxialLine& line) const;

    // The same for a plane with the trace r = radius + growth * (z - zDeepest), radius >= 0.
    enum class Touch { Inside, Flank, Rim };
    struct PlaneContact {
        Touch touch;
        MeridianPoint point;
        double distance; // not of a rim
    };
    PlaneContact NearestToPlane(double radius, double growth) const;

    MeridianPoint FlankNormal() const { return {-flank.r, -flank.z}; }

private:
    struct HalfPlane {
        double r, z, offset;
        double operator()(const MeridianPoint& p) const { return r * p.r + z * p.z + offset; }
    };
    struct Bisector {
        double growth, offset;
        double RadiusAt(double z) const { return growth * z + offset; }
        // Where r = radius + slope * (z - height) crosses it.
        double Crossing(double radius, double slope, double height) const {
            return (radius - slope * height - offset) / (growth - slope);
        }
    };

    MeridianPoint Rim(bool bottom) const { return bottom ? MeridianPoint{r1, z0} : MeridianPoint{r2, z1}; }
    Nearest NearestInside(const MeridianPoint& p) const;
    double HeightAtRim(const AxialLine& line, bool bottom) const;
    double HeightAtBisector(const AxialLine& line, bool bottom) const;

    HalfPlane flank;                // positive inside
    HalfPlane bottomNormalLine;     // positive above the flank's normal through the bottom rim
    HalfPlane topNormalLine;        // positive below the one through the top rim
    double zMedialLow, zMedialHigh; // where the bisectors reach the axis
    Bisector bottomBisector, topBisector;
};

} // namespace prof
