#pragma once
#include "geometry/core/qx2dGeometry.h"

// Where the centre of an arc may lie that replaces a run of elements. Its circle goes through the start of
// the run and one more point, so the centre lies on the bisector between them, at middle + t * normal. Each
// element allows certain t; what all of them allow is left.
namespace cadcam::qxContourArcFitterInternal {

struct qxBisector {
    qxBisector(const qxTPoint2d<double>& start, const qxTPoint2d<double>& other);
    qxTPoint2d<double> GetCenter(double t) const { return middle + t * normal; }

    qxTPoint2d<double> start, middle, normal; // the normal has length 1 and points left
};

struct qxInterval {
    double low, high; // both belong to it
    bool operator==(const qxInterval&) const = default;
};
using qxIntervals = std::vector<qxInterval>; // in ascending order, apart from each other

extern const qxIntervals AllCenters;

void Intersect(qxIntervals&, const qxIntervals& other);
void Unite(qxIntervals&, const qxIntervals& other);
qxIntervals SolveLinearInequality(double a1, double a0);            // a1 t + a0 >= 0
qxIntervals SolveSquareInequality(double a2, double a1, double a0); // a2 t^2 + a1 t + a0 >= 0

qxIntervals GetCentersForMaxRadius(const qxBisector&, double maximumRadius);
// The circle passes the point within the tolerance.
qxIntervals GetCentersForPoint(const qxTPoint2d<double>&, const qxBisector&, double tolerance);
// The segment comes no closer to the centre between its ends than the circle does, less the tolerance.
qxIntervals GetCentersForSegmentInterior(const qxTPoint2d<double>& start, const qxTPoint2d<double>& end,
                                         const qxBisector&, double tolerance);
qxIntervals GetCentersForLine(const qx2dLine<double>&, const qxBisector&, double maximumRadius,
                              double tolerance);
qxIntervals GetCentersForArc(const qx2dArc<double>&, const qxBisector&, double maximumRadius,
                             double tolerance);

} // namespace cadcam::qxContourArcFitterInternal
