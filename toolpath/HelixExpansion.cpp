#include "toolpath/HelixExpansion.h"

#include "geometry/contour/ArcChords.h"
#include "geometry/core/qxVectorAngles.h"
#include "toolpath/HelixVectors.h"
#include "toolpath/MoveInterpolation.h"
#include "toolpath/qxMoveVisitors.h"

#include <limits>
#include <numbers>

namespace cadcam {
namespace {

using Helix = qxTPHelixFit::Helix;
using Point = qxTPoint3d<double>;
using Point2d = qxTPoint2d<double>;
constexpr double Pi = std::numbers::pi, Tolerance = qxTraits<double>::Eps;

double GetChordStep(const Helix& helix, double distanceTolerance) {
    const double radius = helix.GetBaseGeometry3d().GetRadius();
    return radius > 0 ? GetArcSegmentStepAngle(distanceTolerance, radius) : Pi;
}

// The tool axis turns by the change in radians while the helix turns by its sweep.
double GetAxisStep(const Helix& helix, double angleToleranceDeg, double change) {
    if (std::abs(change) <= Tolerance)
        throw misc::qxException(0, "Max angle allowed can not be computed for same orienteations");
    return angleToleranceDeg * qxTraits<double>::DegToRad *
           std::abs(helix.GetBaseGeometry3d().GetSweepAngle()) / std::abs(change);
}

double GetWeight(std::size_t index, const qxHelixSamples& samples) {
    return double(index) / double(samples.size() - 1);
}

// A tool axis as a helix sees it: where it leans to in the plane of the turns, and the part along the helix.
struct Lean {
    Point2d inPlane;
    double along;

    Lean(const Point& orientation, const qxHelixFrame& frame) {
        const Point axis = orientation.GetNormalized();
        inPlane = {Dot(axis, frame.i), Dot(axis, frame.j)};
        along = Dot(axis, frame.k);
    }
};

// How far the axis swings to end where it has to: of all such turns the nearest to the helix's own. From half
// a turn apart it takes the shorter one, also when rounded points make an arc of half a turn a bit longer.
double GetSwing(const Lean& first, const Lean& last, double sweep) {
    constexpr double rounding = 0.01; // in turns
    const double shortest = GetSignedAngle(first.inPlane, last.inPlane);
    const double turns = (sweep - shortest) / (2 * Pi);
    return shortest + 2 * Pi * std::copysign(std::ceil(std::abs(turns) - 0.5 - rounding), turns);
}

Point SwingAxis(const Lean& first, const Lean& last, double swing, double part, const qxHelixFrame& frame) {
    const double azimuth = GetSignedAngle(Point2d(1, 0), first.inPlane) + part * swing;
    const double length = (1 - part) * first.inPlane.Length() + part * last.inPlane.Length();
    const double along = (1 - part) * first.along + part * last.along;
    return (length * (std::cos(azimuth) * frame.i + std::sin(azimuth) * frame.j) + along * frame.k)
        .GetNormalized();
}

// How far the tool axis reaches from the height of the helix's origin.
double GetOffsetAlongAxis(const qxCNCMove& move, const qxHelixFrame& frame) {
    return Dot(move.GetPosition() - frame.origin, move.GetOrientation());
}

} // namespace

qxHelixSamples SampleHelix(const Helix& helix, double step) {
    constexpr double leastStep = 1e-5; // a tolerance of 0 would ask for more moves than there is memory
    constexpr double mostSteps = std::numeric_limits<std::int32_t>::max() - 1; // toolpaths count moves so far
    const double sweep = helix.GetBaseGeometry3d().GetSweepAngle();
    const double steps = std::max(1., std::ceil(std::abs(sweep) / std::max(leastStep, std::abs(step))));
    if (!(steps <= mostSteps)) throw misc::qxException(0, "The helix needs too many moves");
    qxHelixSamples samples;
    for (std::int32_t i = 0; i <= std::int32_t(steps); ++i) {
        const double angle = i * sweep / steps;
        samples.push_back({angle, ToPoint(helix.GetPoint(angle))});
    }
    return samples;
}

qxHelixSamples SampleHelixSpan(const Helix& helix, double distanceTolerance, double angleToleranceDeg,
                               const Point& firstOrientation, const Point& lastOrientation) {
    const Point first = firstOrientation.GetNormalized(), last = lastOrientation.GetNormalized();
    double step = GetChordStep(helix, distanceTolerance);
    if (std::abs(Dot(first, last) - 1) > Tolerance)
        step = std::min(step, GetAxisStep(helix, angleToleranceDeg, GetAngleBetween(first, last)));
    return SampleHelix(helix, step);
}

qxCNCMoveList ExpandHelixByInterpolation(const qxHelixSpan& span, double distanceTolerance,
                                         double angleToleranceDeg) {
    const qxHelixSamples samples = SampleHelixSpan(span.helix, distanceTolerance, angleToleranceDeg,
                                                   span.first->GetOrientation(), span.last->GetOrientation());
    qxCNCMoveList moves;
    for (std::size_t i = 0; i < samples.size(); ++i) {
        const double part = GetWeight(i, samples);
        moves.push_back(InterpolateMoves({span.first, span.last}, 1 - part, part));
        moves.back()->SetPosition(samples[i].point);
        moves.back()->SetFeedrate(span.last->GetFeedrate());
    }
    return moves;
}

qxCNCMoveList ExpandHelix(const qxHelixSpan& span, double distanceTolerance, double angleToleranceDeg) {
    const qxHelixFrame frame(span.helix);
    const Lean first(span.first->GetOrientation(), frame), last(span.last->GetOrientation(), frame);
    const bool leans = first.inPlane.Length() > Tolerance && last.inPlane.Length() > Tolerance;
    if (!leans ||
        std::abs(GetOffsetAlongAxis(*span.first, frame) * GetOffsetAlongAxis(*span.last, frame)) <= Tolerance)
        return ExpandHelixByInterpolation(span, distanceTolerance, angleToleranceDeg);

    const double swing = GetSwing(first, last, span.helix.GetBaseGeometry3d().GetSweepAngle());
    const double tilt = GetAngleBetween(span.first->GetOrientation(), span.last->GetOrientation());
    const double change = std::max(std::abs(swing), tilt);
    double step = GetChordStep(span.helix, distanceTolerance);
    if (change > Tolerance) step = std::min(step, GetAxisStep(span.helix, angleToleranceDeg, change));

    const qxHelixSamples samples = SampleHelix(span.helix, step);
    qxCNCMoveList moves;
    for (std::size_t i = 0; i < samples.size(); ++i) {
        moves.push_back(DeepCopyWithMarkers(*span.last)); // which also gives the feedrate
        moves.back()->SetPosition(samples[i].point);
        moves.back()->SetOrientation(SwingAxis(first, last, swing, GetWeight(i, samples), frame));
    }
    return moves;
}

} // namespace cadcam
