#pragma once
#include "geometry/core/qx2dGeometry.h"

#include <optional>
#include <span>

// Single elements for a run of points. They start at its first point and end at its last one.
namespace cadcam::qxPolyLineArcFitterInternal {

using qxPointRun = std::span<const qxTPoint2d<double>>;
using qxElements = std::list<misc::qxAutoPointer<qx2dGeometry<double>>>;

bool CanFitLineToPoints(qxPointRun, double tolerance);
// The shortest way round the centre is preferred to be counter-clockwise.
std::optional<qx2dArc<double>> FitArcToPoints(qxPointRun, double tolerance, double maximumRadius);
// Whether the points and all between them lie beside the arc, not beyond its ends.
bool IsArcWithinPointsTolerance(const qx2dArc<double>&, qxPointRun, double tolerance);

// These append the element when the run allows it.
bool AddLineForPoints(qxPointRun, double tolerance, qxElements&);
bool AddArcForPoints(qxPointRun, double tolerance, double maximumRadius, qxElements&);
// For closed runs: turns the way they do.
bool AddCircleForPoints(qxPointRun, double tolerance, const qxTPoint2d<double>& center, double radius,
                        qxElements&);

} // namespace cadcam::qxPolyLineArcFitterInternal
