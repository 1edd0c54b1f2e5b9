/*
 * Supplies the fallbacks of the two move visitors and the comparisons of the move classes. Each
 * Visit overload hands its move to Default, which throws, so a move type that a visitor doesn't
 * handle ends in an error instead of passing unnoticed. The 5-axis and 6-axis comparisons first
 * ask their base class and then look at their own fields.
 */
#include "toolpath/qxCNCMove.h"

#include "toolpath/AreNear.h"
#include "toolpath/qxMoveMarker.h"

namespace cadcam {
namespace {

constexpr double Tolerance = qxTraits<double>::Eps;

[[noreturn]] void ThrowNotImplemented() {
    constexpr std::uint32_t visitNotImplemented = 2022;
    throw qxcadcamException(visitNotImplemented);
}

} // namespace

// Goes straight to Default rather than to the overload for the base class, so a visitor that
// handles only qx5axMove still throws for a qx6axMove.
void qxCNCMoveVisitor::Visit(const qx6axMove& move) {
    Default(move);
}
void qxCNCMoveVisitor::Visit(const qx5axMarkedMove& move) {
    Default(move);
}
void qxCNCMoveVisitor::Visit(const qx5axMove& move) {
    Default(move);
}
void qxCNCMoveVisitor::Visit(const qx3axMove& move) {
    Default(move);
}
void qxCNCMoveVisitor::Visit(const qxCNCMove& move) {
    Default(move);
}
void qxCNCMoveVisitor::Default(const qxCNCMove&) {
    ThrowNotImplemented();
}

void qxCNCMoveVisitorSetter::Visit(qx6axMove& move) {
    Default(move);
}
void qxCNCMoveVisitorSetter::Visit(qx5axMarkedMove& move) {
    Default(move);
}
void qxCNCMoveVisitorSetter::Visit(qx5axMove& move) {
    Default(move);
}
void qxCNCMoveVisitorSetter::Visit(qx3axMove& move) {
    Default(move);
}
void qxCNCMoveVisitorSetter::Visit(qxCNCMove& move) {
    Default(move);
}
void qxCNCMoveVisitorSetter::Default(qxCNCMove&) {
    ThrowNotImplemented();
}

bool qxCNCMove::operator==(const qxCNCMove& other) const {
    return mPosition.IsWithinDistance(other.mPosition, Tolerance) &&
           mOrientation.IsWithinDistance(other.mOrientation, Tolerance) &&
           AreNear(mFeedrate, other.mFeedrate) && mRapid == other.mRapid &&
           mCollisionState == other.mCollisionState && AreNear(mParameterization, other.mParameterization);
}

bool qx5axMove::operator==(const qx5axMove& other) const {
    if (!qxCNCMove::operator==(other) || mHasAuxiliaryData != other.mHasAuxiliaryData) return false;
    // The flags are equal by now. Without auxiliary data, whatever the auxiliary fields hold is
    // ignored.
    return !mHasAuxiliaryData || (mAuxiliaryPoint.IsWithinDistance(other.mAuxiliaryPoint, Tolerance) &&
                                  mAuxiliaryVector.IsWithinDistance(other.mAuxiliaryVector, Tolerance) &&
                                  mAuxiliaryId == other.mAuxiliaryId);
}

void qx5axMarkedMove::AddMarker(const qxMoveGenericMarkerPtr& marker) {
    // A move without markers may have no list at all; the first marker creates it.
    if (!mMarkers) mMarkers = misc::MakeAuto<qxGenericMarkers>();
    mMarkers->push_back(marker);
}

bool qx6axMove::operator==(const qx6axMove& other) const {
    // The angle must match exactly, unlike position and orientation: pi and -pi are unequal here
    // although they give practically the same side.
    return qx5axMove::operator==(other) && mAngle == other.mAngle;
}

} // namespace cadcam
