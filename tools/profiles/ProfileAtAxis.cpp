#include "geometry/splitting/qx2dContourSplit.h"
#include "tools/profiles/ProfileElements.h"
#include "tools/profiles/RevolvedProfileSteps.h"
#include "tools/qxRevolvedProfileValidation.h"

#include <algorithm>

namespace cadcam::qxRevolvedProfileNormalization {

using namespace qxRevolvedProfileValidation;

namespace {

template<class T>
misc::qxAutoPointer<qx2dGeometry<T>> Line(const qxTPoint2d<T>& start, const qxTPoint2d<T>& end) {
    return misc::MakeAuto<qx2dLine<T>>(start, end);
}

} // namespace

template<class T> qx2dContour<T> CutProfileAtAxis(const qx2dContour<T>& profile) {
    const auto& box = profile.GetBoundingBox();
    const qx2dLine<T> axis({0, box.min.y - 1}, {0, box.max.y + 1}); // upwards: x > 0 lies on its right
    qx2dContour<T> left, right;
    intersect::qx2dContourSplit<T> split(left, right, axis, intersect::ImpossibleSplitOption::ToSecond);
    profile.AcceptVisitor(split);
    if (!right.IsValid(0) && profile.IsValid(0)) ConnectProfile(right, T(1e-5));
    return right;
}

template<class T> void CloseProfileAtAxis(qx2dContour<T>& profile, T tolerance) {
    if (profile.GetElements().empty()) return;
    const qxTPoint2d<T> start = profile.GetStartPoint(), end = profile.GetEndPoint();
    if (SquaredDistance(end, start) <= tolerance * tolerance) return;
    if (std::abs(start.y - end.y) <= tolerance) {
        profile.AddGeometry(Line(end, start));
        RotateToLowestInnerStart(profile, tolerance);
        if (HasLineOnAxis(profile, tolerance)) OpenProfileAtAxis(profile, tolerance);
        return;
    }
    if (std::abs(start.x) > tolerance) profile.EditElements().push_front(Line({0, start.y}, start));
    if (std::abs(end.x) > tolerance) profile.AddGeometry(Line(end, {0, end.y}));
    SnapProfileEndsToAxis(profile, tolerance);
    SimplifyProfile(profile, tolerance, false);
}

template<class T> void SnapProfileEndsToAxis(qx2dContour<T>& profile, T tolerance) {
    if (profile.GetElements().empty()) return;
    const auto snap = [tolerance](const qxTPoint2d<T>& p) {
        return qxTPoint2d<T>(std::abs(p.x) <= tolerance ? 0 : p.x, std::abs(p.y) <= tolerance ? 0 : p.y);
    };
    const qxTPoint2d<T> start = snap(profile.GetStartPoint()), end = snap(profile.GetEndPoint());
    if (start == profile.GetStartPoint() && end == profile.GetEndPoint()) return;
    // The elements next to the points are led to them.
    profile.EditElements().push_front(misc::MakeAuto<qx2dPoint<T>>(start));
    profile.AddGeometry(misc::MakeAuto<qx2dPoint<T>>(end));
    CloseProfileGaps(profile, tolerance);
}

template<class T> void OpenProfileAtAxis(qx2dContour<T>& profile, T tolerance) {
    if (profile.GetElements().empty() || !profile.IsClosed() ||
        std::abs(profile.GetBoundingBox().max.x) <= qxTraits<T>::Eps)
        return;
    RotateToLowestInnerStart(profile, tolerance);
    auto& elements = profile.EditElements();
    while (!elements.empty() && IsLineOnAxis(*elements.front(), tolerance)) elements.pop_front();
    while (!elements.empty() && IsLineOnAxis(*elements.back(), tolerance)) elements.pop_back();
    if (elements.empty()) return;
    if (HasLineOnAxis(profile, tolerance)) RemoveAxisLines(profile, tolerance);
    SnapProfileEndsToAxis(profile, tolerance);
    RemoveFoldedLines(profile, tolerance, false);
}

template<class T> void RemoveAxisLines(qx2dContour<T>& profile, T tolerance) {
    if (!HasLineOnAxis(profile, tolerance)) return;
    const auto removed = std::erase_if(profile.EditElements(), [tolerance](const auto& element) {
        return IsLineOnAxis(*element, tolerance);
    });
    if (removed == 0) return;
    std::vector<qx2dContour<T>> parts = SplitIntoClosedProfiles(profile, tolerance);
    for (qx2dContour<T>& part : parts) SnapProfileEndsToAxis(part, tolerance);
    if (parts.size() == 1) {
        // Closing the gaps may bring the line back.
        CloseProfileGaps(profile, tolerance);
        if (HasLineOnAxis(profile, tolerance) && !HasLineOnAxis(parts.front(), tolerance))
            profile = std::move(parts.front());
        return;
    }
    SortSubContours(parts);
    if (!ComposeParts(profile, parts, tolerance)) ConnectProfile(profile, tolerance);
}

template<class T> void SortSubContours(std::vector<qx2dContour<T>>& contours) {
    std::sort(contours.begin(), contours.end(),
              [](const auto& a, const auto& b) { return a.GetStartPoint().y < b.GetStartPoint().y; });
    std::stable_partition(contours.begin(), contours.end(),
                          [](const auto& contour) { return !contour.IsClosed(qxTraits<T>::Eps); });
}

#define QX_PROFILE_AT_AXIS(T)                                                                                \
    template qx2dContour<T> CutProfileAtAxis(const qx2dContour<T>&);                                         \
    template void CloseProfileAtAxis(qx2dContour<T>&, T);                                                    \
    template void SnapProfileEndsToAxis(qx2dContour<T>&, T);                                                 \
    template void OpenProfileAtAxis(qx2dContour<T>&, T);                                                     \
    template void RemoveAxisLines(qx2dContour<T>&, T);                                                       \
    template void SortSubContours(std::vector<qx2dContour<T>>&);
QX_PROFILE_AT_AXIS(float)
QX_PROFILE_AT_AXIS(double)

} // namespace cadcam::qxRevolvedProfileNormalization
