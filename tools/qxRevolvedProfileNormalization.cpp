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
#include <compare>
#include <vector>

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

// Where the numbers of arcs were rounded, their ends miss those of their neighbours. The widest such gap,
// whatever the order and direction of the elements.
template<class T> T FindGapOfRoundedArcs(const qx2dContour<T>& flatProfile, T tolerance) {
    struct End {
        qxTPoint2d<T> point;
        bool isOfArc;
        T position; // along a slanted line, as many ends can lie at one height or one radius
    };
    std::vector<End> ends;
    for (const auto& element : flatProfile.GetElements())
        for (const auto& point : {element->GetStartPoint(), element->GetEndPoint()})
            ends.push_back({point, qxGeometryUtils::IsArc(*element), T(0.6) * point.x + T(0.8) * point.y});
    std::ranges::sort(ends, [](const End& a, const End& b) { // also what isn't a number
        return std::strong_order(a.position, b.position) < 0;
    });

    const T tooWide = T(1e-3) * flatProfile.GetLength(); // for rounding
    // Where an outline ends there is no gap, though the other end of a small arc may be near.
    const bool isOpen =
        !IsEmpty(flatProfile) && flatProfile.IsValid(tooWide) && !flatProfile.IsClosed(tooWide);
    const auto isFree = [&](const qxTPoint2d<T>& end) {
        return end.x <= tolerance ||
               (isOpen && (end == flatProfile.GetStartPoint() || end == flatProfile.GetEndPoint()));
    };
    T widest = 0;
    for (auto end = ends.begin(); end != ends.end(); ++end) {
        if (!end->isOfArc || isFree(end->point)) continue;
        T gap = tooWide; // to the nearest other end, which may be that of a tiny arc itself
        const auto measure = [&](const End& other) {
            gap = std::min(gap, (other.point - end->point).Length());
        };
        for (auto other = end + 1; other != ends.end() && other->position - end->position < gap; ++other)
            measure(*other);
        for (auto other = end; other != ends.begin() && end->position - (other - 1)->position < gap;)
            measure(*--other);
        if (gap < tooWide) widest = std::max(widest, gap);
    }
    return widest;
}

// What isn't longer than the tolerance gets lost, and with many short lines in a row their whole curve.
template<class T> bool HasFineCurve(const qx2dContour<T>& flatProfile, T tolerance) {
    T shortLines = 0;
    for (const auto& element : flatProfile.GetElements()) {
        const T length = element->GetLength();
        shortLines = length <= tolerance ? shortLines + length : 0;
        if (shortLines > 2 * tolerance) return true;
    }
    return false;
}

// Gaps beside rounded arcs are wider than the tolerance. Left open they become slits, and hollows get filled.
// False when there are none or when closing them does harm; the profile is unchanged then.
template<class T> bool NormalizeAcrossRoundingGaps(qx2dContour<T>& profile, T tolerance) {
    const qx2dContour<T> flat = qx2dContourUtils::FlattenContour(profile);
    const T gap = FindGapOfRoundedArcs(flat, tolerance);
    const T wideTolerance = gap + tolerance; // no more than needed, as smaller details get lost
    if (gap <= tolerance || HasFineCurve(flat, wideTolerance)) return false;
    try {
        qx2dContour<T> joined = profile;
        if (!NormalizeProfile(joined, wideTolerance) || IsEmpty(joined) || IsSelfIntersecting(joined))
            return false;
        profile = joined;
        return true;
    } catch (const misc::qxException&) {
        return false;
    }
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
    if (!NormalizeAcrossRoundingGaps(copy, tolerance) && !Normalize(copy, tolerance))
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
