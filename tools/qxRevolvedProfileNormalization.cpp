#include "tools/qxRevolvedProfileNormalization.h"

#include "geometry/contour/qx2dContourUtils.h"
#include "geometry/core/qxGeometryCopy.h"
#include "geometry/core/qxGeometryUtils.h"
#include "tools/profiles/ProfileElements.h"
#include "tools/profiles/ProfileShape.h"
#include "tools/profiles/ProfileWarning.h"
#include "tools/profiles/RevolvedProfileSteps.h"
#include "tools/qxRevolvedProfileValidation.h"

#include <algorithm>

namespace cadcam::qxRevolvedProfileNormalization {

using namespace qxRevolvedProfileValidation;

namespace {

template<class T> bool IsEmpty(const qx2dContour<T>& profile) {
    return profile.GetElements().empty();
}

void Warn(const char* function, const char* text) {
    WriteProfileWarning(std::string("cadcam::qxRevolvedProfileNormalization::") + function, text);
}

template<class T> bool IsTooSmall(const qx2dContour<T>& profile, T tolerance) {
    return profile.GetBoundingBox().GetSize().y <= tolerance || profile.GetBoundingBox().max.x <= tolerance;
}

template<class T> void RemoveWhatLiesLeftOfAxis(qx2dContour<T>& profile, T tolerance) {
    if (profile.IsClosed()) RotateToLowestInnerStart(profile, tolerance);
    profile = CutProfileAtAxis(profile);
    if (NeedsConnecting(profile, tolerance)) ConnectProfile(profile, tolerance);
}

// Bodies that lie apart stay side by side, each in its own normal form.
template<class T> void NormalizePieces(qx2dContour<T>& profile, T tolerance) {
    std::vector<qx2dContour<T>> pieces = SplitAtGaps(profile);
    profile = qx2dContour<T>();
    for (qx2dContour<T>& piece : pieces) {
        NormalizeBody(piece, tolerance);
        profile.AppendContour(piece);
    }
}

// From the axis to the axis, or closed and away from it.
template<class T> void LeadToAxis(qx2dContour<T>& profile, T tolerance) {
    if (profile.IsClosed()) {
        RotateToLowestInnerStart(profile, tolerance);
        if (HasLineOnAxis(profile, tolerance)) OpenProfileAtAxis(profile, tolerance);
    } else {
        CloseProfileAtAxis(profile, tolerance);
        if (HasLineOnAxis(profile, tolerance)) RemoveAxisLines(profile, tolerance);
    }
}

// Where the numbers of arcs were rounded, their ends miss those of their neighbours. The widest such gap.
template<class T> T FindGapOfRoundedArcs(const qx2dContour<T>& profile) {
    const T tooWide = T(1e-4) * profile.GetLength();
    T widest = 0;
    const qx2dContour<T> flat = qx2dContourUtils::FlattenContour(profile);
    const qx2dGeometry<T>* previous = IsEmpty(flat) ? nullptr : flat.GetElements().back().Get();
    for (const auto& element : flat.GetElements()) {
        const qx2dGeometry<T>* next = element.Get();
        const T gap = (next->GetStartPoint() - previous->GetEndPoint()).Length();
        if ((qxGeometryUtils::IsArc(*previous) || qxGeometryUtils::IsArc(*next)) && gap < tooWide)
            widest = std::max(widest, gap);
        previous = next;
    }
    return widest;
}

} // namespace

template<class T> bool Normalize(qx2dContour<T>& profile, T tolerance) {
    if (IsSelfIntersecting(profile)) Warn("Normalize", "Warning: input profile is self intersecting !!");
    const bool isConnected = NormalizeProfile(profile, tolerance);
    if (!IsSelfIntersecting(profile)) return isConnected;
    Warn("Normalize", "Warning: returning self intersecting profile !!");
    return false;
}

template<class T> bool NormalizeProfile(qx2dContour<T>& profile, T tolerance) {
    if (IsEmpty(profile)) return true;
    if (IsTooSmall(profile, tolerance))
        Warn("NormalizeProfile", "Warning: degenerated input profile with size below tolerance !!");
    profile = qxGeometryCopy::CopyGeometry2d(profile); // others may share the elements

    if (!IsProfileConnected(profile, tolerance) && ContainsPoints(profile))
        profile = ConnectProfilePoints(profile);
    if (ConnectLoops(profile, tolerance)) return NormalizeBody(profile, tolerance);
    NormalizePieces(profile, tolerance);
    return false;
}

template<class T> bool NormalizeBody(qx2dContour<T>& profile, T tolerance) {
    if (NeedsConnecting(profile, tolerance)) ConnectProfile(profile, tolerance);
    if (IsEmpty(profile)) return true;
    SimplifyProfile(profile, tolerance, false);
    if (IsEmpty(profile)) return true;
    if (ExtendsBelowAxis<T>(profile, tolerance)) RemoveWhatLiesLeftOfAxis(profile, tolerance);
    if (IsEmpty(profile)) return true;
    if (IsClockwiseProfile(profile)) OrientProfile(profile);
    LeadToAxis(profile, tolerance);
    // Only now the direction of a profile is certain whose ends were off the axis.
    if (IsClockwiseProfile(profile)) {
        OrientProfile(profile);
        RotateToLowestInnerStart(profile, tolerance);
    }
    profile = MergeProfileSegments(profile, tolerance); // the first element may have begun within a line
    return IsProfileConnected(profile, tolerance);
}

template<class T> qx2dContour<T> ToNormedProfile(const qx2dContour<T>& profile, T tolerance) {
    qx2dContour<T> copy = qxGeometryCopy::CopyGeometry2d(profile);
    if (Normalize(copy, tolerance)) return copy;
    // Details that are smaller than the gap can get lost, so that only outlines which fail are joined so
    // widely.
    if (const T gap = FindGapOfRoundedArcs(profile); gap > tolerance) {
        try {
            qx2dContour<T> joined = qxGeometryCopy::CopyGeometry2d(profile);
            if (NormalizeProfile(joined, 2 * gap) && !IsSelfIntersecting(joined)) return joined;
        } catch (const misc::qxException&) { // the result above is all there is
        }
    }
    Warn("ToNormedProfile", "Warning: the profile could not be normalized !!");
    return copy;
}

#define QX_PROFILE_NORMALIZATION(T)                                                                          \
    template bool Normalize(qx2dContour<T>&, T);                                                             \
    template bool NormalizeProfile(qx2dContour<T>&, T);                                                      \
    template bool NormalizeBody(qx2dContour<T>&, T);                                                         \
    template qx2dContour<T> ToNormedProfile(const qx2dContour<T>&, T);
QX_PROFILE_NORMALIZATION(float)
QX_PROFILE_NORMALIZATION(double)

} // namespace cadcam::qxRevolvedProfileNormalization
