#pragma once
#include "geometry/core/qx3dGeometry.h"
#include "geometry/fitting/qxContourArcFitter.h"

namespace cadcam {

// Lines and arcs in place of a polyline of space. It is taken apart into runs that are flat, and each of them
// is fitted in its own plane. Where two planes meet, the result can have a step as high as the planarity
// tolerance.
class qxPolyLineArcFitter {
public:
    explicit qxPolyLineArcFitter(double maximumRadius) : mContourFitter(maximumRadius) {}

    qx3dContour<double> Fit(const qx3dPolyLine<double>&, double planarityTolerance, double fitTolerance,
                            bool inAnyPlane) const;
    // Stays within the tolerance altogether.
    qx3dContour<double> FitInAnyPlane(const qx3dPolyLine<double>&, double tolerance) const;
    // Only runs in planes across a coordinate axis, which machines can follow with arcs.
    qx3dContour<double> FitInCoordinatePlanes(const qx3dPolyLine<double>&, double tolerance) const;

private:
    qx3dContour<double> FitPlanarRun(const qx3dPolyLine<double>&, double tolerance) const;

    qxContourArcFitter mContourFitter;
};

} // namespace cadcam
