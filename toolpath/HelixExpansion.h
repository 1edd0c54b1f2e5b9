#pragma once
#include "toolpath/qxTPHelixFit.h"

#include <vector>

// Turns a stretch along a helix into single moves. Tolerances are a distance from the helix and, in degrees,
// how far the tool axis may turn from one move to the next.
namespace cadcam {

struct qxHelixSpan {
    const qxTPHelixFit::Helix& helix;
    qxCNCMovePtr first, last;
};

struct qxHelixSample {
    double angle;
    qxTPoint3d<double> point;
};
using qxHelixSamples = std::vector<qxHelixSample>; // from one end to the other, both included

qxHelixSamples SampleHelix(const qxTPHelixFit::Helix&, double step);
qxHelixSamples SampleHelixSpan(const qxTPHelixFit::Helix&, double distanceTolerance, double angleToleranceDeg,
                               const qxTPoint3d<double>& firstOrientation,
                               const qxTPoint3d<double>& lastOrientation);

// The tool axis goes straight from the first to the last.
qxCNCMoveList ExpandHelixByInterpolation(const qxHelixSpan&, double distanceTolerance,
                                         double angleToleranceDeg);
// A tool axis that leans towards the helix swings around with it. One that is the same at both ends stays as
// it is for up to half a turn. Beyond that it swings around, too.
qxCNCMoveList ExpandHelix(const qxHelixSpan&, double distanceTolerance, double angleToleranceDeg);

} // namespace cadcam
