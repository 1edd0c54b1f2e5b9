#pragma once
#include "collision/primitives/qxCollPrimitiveGeo.h"
#include "geometry/core/qx2dGeometry.h"

#include <vector>

namespace cc {

// How wide solids on one axis are together, at every height.
class ProfileOutline {
public:
    using Contour = cadcam::qx2dContour<double>;
    using Point = cadcam::qxTPoint2d<double>;

    ProfileOutline() = default;
    explicit ProfileOutline(const Contour& sides) { Add(sides); }
    void Add(const Contour& sides);
    void Add(const qxCollPrimitiveGeo&); // bores don't count, and a mesh is as wide as its box

    double GetRadius(double height) const; // negative where there is nothing
    // Of all that is deeper than the distance, on every side.
    double GetShrunkRadius(double height, double distance) const;
    // Whether everything within the distance of a point of the profile lies inside, but for a little.
    bool HoldsDisc(const Point&, double distance) const;
    // What matters between two heights.
    ProfileOutline GetBand(double low, double high) const;

private:
    struct Side {
        Point start, end; // from the lower to the upper one
        Point center;
        double radius = 0; // of an arc; 0 for a line
    };

    std::vector<Side> mSides;
};

} // namespace cc
