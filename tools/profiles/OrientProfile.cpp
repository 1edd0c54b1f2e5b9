#include "geometry/contour/SignedArea.h"
#include "geometry/contour/qx2dGeometryPolygonizer.h"
#include "geometry/polygon/ContourOrientation.h"
#include "tools/profiles/ProfileElements.h"
#include "tools/profiles/RevolvedProfileSteps.h"

namespace cadcam::qxRevolvedProfileNormalization {
namespace {

template<class T> bool IsOnAxis(const qxTPoint2d<T>& point) {
    return std::abs(point.x) <= qxTraits<T>::Eps;
}

// Both ends lie on the axis, which closes the profile.
template<class T> bool EnclosesNegativeArea(const qx2dContour<T>& profile) {
    auto outline = qx2dGeometryPolygonizer<T>::Polygonize(profile, T(0.01f));
    outline.GetPoints().push_back(outline.GetPoints().front());
    return GetPolygonSignedArea(outline) < 0;
}

// Starts on one radius count as equally near. Of those the last one wins that isn't clearly behind the best.
template<class T> ElementPosition<T> FindInnerStart(const qx2dContour<T>& profile, T tolerance, bool lowest) {
    const auto& elements = profile.GetElements();
    auto best = elements.begin();
    for (auto i = best; i != elements.end(); ++i) {
        const auto step = (*i)->GetStartPoint() - (*best)->GetStartPoint();
        const T rise = lowest ? step.y : -step.y;
        if (step.x < -tolerance || (std::abs(step.x) <= tolerance && rise <= tolerance)) best = i;
    }
    return best;
}

template<class T> bool RotateToInnerStart(qx2dContour<T>& profile, T tolerance, bool lowest) {
    if (profile.GetElements().empty() || !profile.IsClosed(tolerance)) return false;
    RotateContourStart(profile, FindInnerStart(profile, tolerance, lowest));
    return true;
}

} // namespace

template<class T> void OrientProfile(qx2dContour<T>& profile) {
    if (profile.GetElements().empty()) return;
    if (profile.IsClosed()) {
        qx2dContourUtils::Orient(profile, false);
    } else if (IsOnAxis(profile.GetStartPoint()) && IsOnAxis(profile.GetEndPoint())) {
        if (EnclosesNegativeArea(profile)) profile.Reverse();
    } else if (profile.IsValid(0) && qxRevolvedProfileValidation::IsDescendingProfile(profile)) {
        profile.Reverse();
    }
}

template<class T> bool RotateToLowestInnerStart(qx2dContour<T>& profile, T tolerance) {
    return RotateToInnerStart(profile, tolerance, true);
}
template<class T> bool RotateToHighestInnerStart(qx2dContour<T>& profile, T tolerance) {
    return RotateToInnerStart(profile, tolerance, false);
}
template<class T> ElementPosition<T> FindLowestInnerStart(const qx2dContour<T>& profile, T tolerance) {
    return FindInnerStart(profile, tolerance, true);
}
template<class T> ElementPosition<T> FindHighestInnerStart(const qx2dContour<T>& profile, T tolerance) {
    return FindInnerStart(profile, tolerance, false);
}

template<class T> void RotateContourStart(qx2dContour<T>& profile, ElementPosition<T> newStart) {
    auto& elements = profile.EditElements();
    elements.splice(elements.end(), elements, elements.begin(), newStart);
}

#define QX_PROFILE_ORIENTATION(T)                                                                            \
    template void OrientProfile(qx2dContour<T>&);                                                            \
    template bool RotateToLowestInnerStart(qx2dContour<T>&, T);                                              \
    template bool RotateToHighestInnerStart(qx2dContour<T>&, T);                                             \
    template ElementPosition<T> FindLowestInnerStart(const qx2dContour<T>&, T);                              \
    template ElementPosition<T> FindHighestInnerStart(const qx2dContour<T>&, T);                             \
    template void RotateContourStart(qx2dContour<T>&, ElementPosition<T>);
QX_PROFILE_ORIENTATION(float)
QX_PROFILE_ORIENTATION(double)

} // namespace cadcam::qxRevolvedProfileNormalization
