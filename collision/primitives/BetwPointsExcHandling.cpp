#include "collision/primitives/BetwPointsExcHandling.h"

#include "collision/primitives/AppendRoughOffset.h"
#include "collision/primitives/qxCollPrimitiveRadiusVisitor.h"
#include "collision/primitives/qxPrimitiveVector.h"

namespace cc {

namespace {

using Point = qxCollFrame::Point;

// How the move of each retry is shifted and tilted.
const Point kRetryDirections[] = {{1, 1, 1}, {1, 0, 0}, {0, 1, 0},  {0, 0, 1},  {1, 1, 0},
                                  {1, 0, 1}, {0, 1, 1}, {-1, 1, 1}, {1, -1, 1}, {1, 1, -1}};
constexpr int kMostRetries = int(std::size(kRetryDirections));

// Placements along the move, with no point of the solid moving farther than the accuracy between two.
int GetSampleCount(const qxCollPrimitiveGeo& solid) {
    constexpr double most = 1e6; // takes a good part of a second
    const qxCollFramePair& move = solid.GetMovement();
    const double turn = std::acos(std::clamp(Dot(move.start.axis, move.end.axis), -1.0, 1.0));
    const double way = (move.end.origin - move.start.origin).Length() + turn * solid.GetBoundingRadius();
    return int(std::min(way / solid.GetToleranceValues().GetLengthAccuracy(), most)) + 1;
}

} // namespace

qxCheckRes BetwPointsExcHandling::Settle(qxCollPrimitiveGeo& solid) {
    qxCheckRes result;
    if (!VerifyByOffsets(solid, result)) result = CheckBetweenPoints(solid);
    if (result.HasException()) result.exception->Raise();
    return result;
}

// The smaller solid's answer holds when the larger one's agrees with it.
bool BetwPointsExcHandling::VerifyByOffsets(const qxCollPrimitiveGeo& solid, qxCheckRes& result) const {
    const double distance = 9 * solid.GetToleranceValues().GetLengthAccuracy();
    qxCheckRes ofLarger;
    if (!CheckOffsetCopies(solid, -distance, result) || !CheckOffsetCopies(solid, distance, ofLarger))
        return false;
    if (!result.collides) return true;
    return ofLarger.collides && ofLarger.entry <= result.entry && result.exit <= ofLarger.exit;
}

// False when a copy can't be checked either, or when nothing is left of the solid.
bool BetwPointsExcHandling::CheckOffsetCopies(const qxCollPrimitiveGeo& solid, double distance,
                                              qxCheckRes& result) const {
    qxPrimitiveVector copies(solid.GetTolerance());
    AppendRoughOffset(copies, solid, distance);
    copies.SetMovement(solid.GetMovement());
    for (std::size_t i = 0; i < copies.GetCount(); ++i) {
        const qxCheckRes ofCopy = copies.GetPrimitive(i).CheckTriangle(mTriangle);
        if (ofCopy.HasException()) return false;
        if (!ofCopy.collides) continue;
        result.collides = true;
        result.entry = std::min(result.entry, ofCopy.entry);
        result.exit = std::max(result.exit, ofCopy.exit);
    }
    return copies.GetCount() > 0;
}

qxCheckRes BetwPointsExcHandling::CheckBetweenPoints(qxCollPrimitiveGeo& solid) {
    constexpr int mostSamplesOfShortMove = 50, attempts = 9;
    const int sampleCount = GetSampleCount(solid);
    if (sampleCount > mostSamplesOfShortMove && mRetries < kMostRetries) return CheckWithToolOffset(solid);

    // At first about as long as the solid is wide.
    const qxCollPrimitiveRadiusVisitor radii(solid);
    const double radius = std::max(radii.GetTopRadius(), radii.GetBottomRadius());
    const double way = (solid.GetMovement().end.origin - solid.GetMovement().start.origin).Length();
    double stepCount = radius > 0 ? std::floor(way / radius) + 1 : sampleCount;
    for (int i = 0; i < attempts && stepCount <= sampleCount; ++i, stepCount *= 2) {
        if (!solid.NeedsSubSteps(int(stepCount))) continue;
        const qxCheckRes result = solid.CheckTriangle(mTriangle);
        if (!result.HasException()) return result;
    }
    return SampleTriangleCheck(solid, sampleCount);
}

// A slightly larger solid on a slightly different way hardly ever meets the same difficulty.
qxCheckRes BetwPointsExcHandling::CheckWithToolOffset(const qxCollPrimitiveGeo& solid) {
    const double distance = solid.GetToleranceValues().GetLengthAccuracy() / 2;
    qxPrimitiveVector copies(solid.GetTolerance());
    AppendRoughOffset(copies, solid, distance);
    qxCheckRes result;
    if (copies.GetCount() != 1) {
        result.SetException(7001, "tool offset exception in BetwPointsExcHandling");
        return result;
    }

    const qxCollFramePair& move = solid.GetMovement();
    const Point shift = distance * kRetryDirections[mRetries++];
    const double length = std::max(solid.GetTopZ(), 1.0); // so that the top is shifted as far as the tip
    qxCollPrimitiveGeo& copy = copies.GetPrimitive(0);
    copy.SetMovement({move.start.origin + shift,
                      move.end.origin - shift,
                      length * move.start.axis + shift,
                      length * move.end.axis - shift,
                      {1, 0, 0},
                      {1, 0, 0}});
    result = copy.CheckTriangle(mTriangle);
    return result.HasException() ? Settle(copy) : result;
}

// Until the first contact ends.
qxCheckRes BetwPointsExcHandling::SampleTriangleCheck(qxCollPrimitiveGeo& solid, int count) const {
    const qxCollFramePair move = solid.GetMovement();
    qxCheckRes result;
    for (int i = 0; i <= count; ++i) {
        const double t = double(i) / count;
        const Point origin = move.start.origin + t * (move.end.origin - move.start.origin);
        solid.SetPosition({origin, move.AxisAt(t), {1, 0, 0}});
        if (solid.CheckTriangle(mTriangle).collides) {
            result.collides = true;
            result.entry = std::min(result.entry, t);
            result.exit = t;
        } else if (result.collides)
            break;
    }
    return result;
}

} // namespace cc
