#pragma once
#include "collision/contact/ProfMath.h"

// What the profiles compute in the half plane of height and radius.
namespace prof {

struct MeridianPoint {
    double r = 0, z = 0;
};

// The half plane from the axis through a point; on the axis the one through the y axis serves.
struct Meridian {
    double x = 0, y = 1; // its direction away from the axis

    explicit Meridian(const Vec3& p) {
        const double r = len2(p);
        if (r >= 1e-9) x = p.x / r, y = p.y / r;
    }
    Vec3 ToLocal(const MeridianPoint& p) const { return {p.r * x, p.r * y, p.z}; }
    // The tangential, radial and axial part of a vector.
    Vec3 PartsOf(const Vec3& v) const { return {y * v.x - x * v.y, x * v.x + y * v.y, v.z}; }
};

// A straight line that isn't level, turned about the axis: the hyperbola r = sqrt(a * (z - zc)^2 + m^2).
struct AxialLine {
    double a;  // the square of its run over its rise
    double zc; // the height of its point nearest to the axis
    double m;  // and the radius there
};

// How the line p + t * d, which isn't parallel to the axis, passes it.
struct AxisPassage {
    double t; // of the point nearest to the axis
    // Too flat to be searched over its height. Such a line stands for the edge from p to p + d, and is judged
    // at the point of that which is nearest to the axis.
    bool level;
    AxialLine line; // of one that isn't level

    AxisPassage(const Vec3& p, const Vec3& d);
};

double RadialDistanceAt(const AxialLine& line, double z);
// From the axis at a height to the line.
double AxisPointDistance(const AxialLine& line, double h, double& zNearest);
// Zero at the height where the line is nearest to the point.
double HyperbolaSlopeResidual(const MeridianPoint& p, const AxialLine& line, double z);
// Throws WerkzeugFehler when the search for the nearest height has no start.
double HyperbolaDistance(const MeridianPoint& p, const AxialLine& line, double& zNearest);
// The heights, ascending, at which the line meets the cone r = s * z + q >= 0. Throws WerkzeugFehler when all
// or none could.
int ConeLineHeights(const AxialLine& line, double s, double q, double heights[2]);

// Verdicts for a point inside a profile that is equally near to two sides: whether an obstacle that arrives
// there along d1 and leaves it along d2, each optional, gets no deeper. A side is 1 where the vector leads
// nearer to the surface, -1 where it leads deeper and 0 between. The vectors have the parts of a Meridian.
//
// Slope: between the bottom face (Left) or the top face (Right) and a flank with the slope k.
bool SlopeWedgeTestLeft(double k, const Vec3* d1, int& side1, const Vec3* d2, int& side2);
bool SlopeWedgeTestRight(double k, const Vec3* d1, int& side1, const Vec3* d2, int& side2);
// Radial: on the axis, equally near to a flank all round that grows (Left) or shrinks (Right) with the
// height.
bool RadialWedgeTestLeft(double k, const Vec3* d1, int& side1, const Vec3* d2, int& side2);
bool RadialWedgeTestRight(double k, const Vec3* d1, int& side1, const Vec3* d2, int& side2);

// The same for the deepest point of a triangle's edge, from the inward normal of the edge and the normal of
// the triangle: between two sides with these outward normals, and on the axis.
bool AxisSideTest(const Vec3& sideA, const Vec3& sideB, const Vec3& inward, const Vec3& normal);
bool ConeSideTestLeft(double k, const Vec3& inward, const Vec3& normal);
bool ConeSideTestRight(double k, const Vec3& inward, const Vec3& normal);

} // namespace prof
