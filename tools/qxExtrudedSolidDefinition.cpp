#include "tools/qxExtrudedSolidDefinition.h"

#include "geometry/contour/qx2dContourUtils.h"
#include "geometry/contour/qx2dGeometryPolygonizer.h"
#include "geometry/contour/qxIsEqual.h"
#include "geometry/joining/CloseContour.h"
#include "geometry/joining/MakeContourContinuous.h"
#include "geometry/joining/qx2dContourGapCloser.h"
#include "tools/qxOwnContour.h"

namespace cadcam {

namespace {

// Assigning a profile would share its contours.
template<class T> qxExtrudedContourProfile<T> CopyProfile(const qxExtrudedContourProfile<T>& profile) {
    qxExtrudedContourProfile<T> copy;
    copy.planeOffset = profile.planeOffset;
    copy.planeNormal = profile.planeNormal;
    for (const qx2dContour<T>& contour : profile.contours)
        copy.contours.push_back(qxOwnContour<T>(contour).Get());
    return copy;
}

// Several threads may ask for the boxes at once: they are computed now.
template<class T> qxExtrudedPolylineProfile<T> CopyProfile(const qxExtrudedPolylineProfile<T>& profile) {
    qxExtrudedPolylineProfile<T> copy(profile);
    for (const qx2dPolyLine<T>& polyline : copy.contours) polyline.GetBoundingBox();
    return copy;
}

template<class T> qxExtrudedContourProfile<T> ConvertProfile(const qxExtrudedPolylineProfile<T>& profile) {
    qxExtrudedContourProfile<T> converted;
    converted.planeOffset = profile.planeOffset;
    converted.planeNormal = profile.planeNormal;
    for (const qx2dPolyLine<T>& polyline : profile.contours)
        converted.contours.push_back(qx2dContourUtils::ConvertPolyLineToContour(polyline));
    return converted;
}

template<class T>
qxExtrudedContourProfile<T> RepairContours(const std::vector<qx2dContour<T>>& contours, T tolerance,
                                           T planeOffset) {
    qxExtrudedContourProfile<T> profile;
    profile.planeOffset = planeOffset;
    for (const qx2dContour<T>& contour : contours) {
        if (contour.GetElements().empty()) continue;
        qx2dContour<T> repaired(contour);
        qx2dContourUtils::CloseRoundingGaps(repaired); // keeps lines that are shorter than the tolerance
        if (!repaired.IsValid(0)) repaired = qx2dContourGapCloser::CloseGaps(contour, tolerance, true);
        if (repaired.GetElements().empty()) continue; // nothing of it is longer than the tolerance
        qx2dContourUtils::CloseContour(repaired);
        if (!repaired.IsClosed()) throw misc::qxException(0, "The contour is invalid, repairing it failed!");
        profile.contours.push_back(std::move(repaired));
    }
    return profile;
}

// The chords of small outlines are as fine in proportion as those of large ones.
template<class T> qx2dPolyLine<T> PolygonizeOutline(const qx2dContour<T>& contour) {
    constexpr double relativeTolerance = 1e-4;
    const T tolerance = T(contour.GetBoundingBox().GetDiagonalLength() * relativeTolerance);
    qx2dPolyLine<T> polyline = qx2dGeometryPolygonizer<T>::Polygonize(contour, tolerance);
    if (polyline.GetPoints().empty()) throw qxcadcamException(2190);
    if (!polyline.IsClosed()) polyline.Close();
    return polyline;
}

template<class T> bool HasArea(const qx2dPolyLine<T>& polyline) {
    return polyline.GetPoints().size() >= (polyline.IsClosed() ? 4u : 3u);
}

template<class T> qxExtrudedPolylineProfile<T> PolygonizeProfile(const qxExtrudedContourProfile<T>& profile) {
    qxExtrudedPolylineProfile<T> polygons;
    polygons.planeOffset = profile.planeOffset;
    polygons.planeNormal = profile.planeNormal;
    for (const qx2dContour<T>& contour : profile.contours) {
        if (contour.GetElements().empty()) continue;
        qx2dPolyLine<T> polygon = PolygonizeOutline(contour);
        if (HasArea(polygon)) polygons.contours.push_back(std::move(polygon));
    }
    return polygons;
}

} // namespace

template<class T>
qxExtrudedSolidDefinition<T>::qxExtrudedSolidDefinition(std::int32_t units) : qxSolidDefinition<T>(units) {}

template<class T>
qxExtrudedSolidDefinition<T>::qxExtrudedSolidDefinition(const qxExtrudedContourProfile<T>& profile,
                                                        const qx3dPoint<T>& direction, std::int32_t units)
    : qxSolidDefinition<T>(units), mDirection(direction) {
    SetProfile(profile);
}

template<class T>
qxExtrudedSolidDefinition<T>::qxExtrudedSolidDefinition(const qxExtrudedPolylineProfile<T>& profile,
                                                        const qx3dPoint<T>& direction, std::int32_t units)
    : qxSolidDefinition<T>(units), mDirection(direction) {
    SetProfile(profile);
}

template<class T>
qxExtrudedSolidDefinition<T>::qxExtrudedSolidDefinition(const std::vector<qx2dContour<T>>& contours,
                                                        const T& tolerance, const qx3dPoint<T>& direction,
                                                        const T& planeOffset, std::int32_t units)
    : qxExtrudedSolidDefinition(RepairContours(contours, tolerance, planeOffset), direction, units) {}

template<class T>
qxExtrudedSolidDefinition<T>::qxExtrudedSolidDefinition(const std::vector<qx2dContour<T>>& contours,
                                                        const T& tolerance, const T& length,
                                                        const T& planeOffset, std::int32_t units)
    : qxExtrudedSolidDefinition(contours, tolerance, qx3dPoint<T>(0, 0, length), planeOffset, units) {}

template<class T>
qxExtrudedSolidDefinition<T>::qxExtrudedSolidDefinition(const qxExtrudedSolidDefinition& other)
    : qxSolidDefinition<T>(other), mProfile(CopyProfile(other.mProfile)),
      mPolylineProfile(CopyProfile(other.mPolylineProfile)), mDirection(other.mDirection) {}

template<class T>
qxExtrudedSolidDefinition<T>&
qxExtrudedSolidDefinition<T>::operator=(const qxExtrudedSolidDefinition& other) {
    mProfile = CopyProfile(other.mProfile);
    mPolylineProfile = CopyProfile(other.mPolylineProfile);
    mDirection = other.mDirection;
    qxSolidDefinition<T>::operator=(other);
    return *this;
}

template<class T>
bool qxExtrudedSolidDefinition<T>::operator==(const qxExtrudedSolidDefinition& other) const {
    return this == &other ||
           (this->HasSameUnits(other) &&
            std::equal(mProfile.contours.begin(), mProfile.contours.end(), other.mProfile.contours.begin(),
                       other.mProfile.contours.end(),
                       [](const auto& a, const auto& b) { return qxIsEqual::AreEqual<T>(a, b, false); }) &&
            mDirection.GetPoint() == other.mDirection.GetPoint());
}

template<class T> void qxExtrudedSolidDefinition<T>::Scale(std::int32_t, const double& factor) {
    qxExtrudedContourProfile<T> scaled;
    scaled.planeOffset = mProfile.planeOffset * T(factor);
    scaled.planeNormal = mProfile.planeNormal;
    for (const qx2dContour<T>& contour : mProfile.contours)
        scaled.contours.push_back(ScaleContour(contour, factor));
    mProfile = CopyProfile(scaled);

    qxExtrudedPolylineProfile<T> polylines = mPolylineProfile;
    polylines.planeOffset = scaled.planeOffset;
    for (qx2dPolyLine<T>& polyline : polylines.contours)
        for (qxTPoint2d<T>& point : polyline.GetPoints()) point = point * T(factor);
    mPolylineProfile = CopyProfile(polylines);
    mDirection.SetPoint(mDirection.GetPoint() * T(factor));
}

template<class T> qx3dBoundingBox<T> qxExtrudedSolidDefinition<T>::GetBoundingBox() const {
    qx2dBoundingBox<T> outline;
    for (const qx2dContour<T>& contour : mProfile.contours) outline.Add(contour.GetBoundingBox());
    if (!outline.IsInitialized()) return {};

    const qxTPoint3d<T> low(outline.min.x, outline.min.y, mProfile.planeOffset),
        high(outline.max.x, outline.max.y, mProfile.planeOffset), sweep = mDirection.GetPoint();
    qx3dBoundingBox<T> box(low, high);
    box.Add(low + sweep);
    box.Add(high + sweep);

    const auto turn = [&](auto place) { return qx3dBoundingBox<T>(place(box.min), place(box.max)); };
    const qxTPoint3d<T>& normal = mProfile.planeNormal.GetPoint();
    if (normal.x == 1) return turn([](const auto& p) { return qxTPoint3d<T>(p.z, p.x, p.y); });
    if (normal.y == 1) return turn([](const auto& p) { return qxTPoint3d<T>(p.x, p.z, p.y); });
    if (normal.z == 1) return box;
    return {};
}

template<class T> void qxExtrudedSolidDefinition<T>::SetProfile(const qxExtrudedContourProfile<T>& profile) {
    qxExtrudedContourProfile<T> copy = CopyProfile(profile);
    mPolylineProfile = CopyProfile(PolygonizeProfile(copy));
    mProfile = std::move(copy);
}

template<class T> void qxExtrudedSolidDefinition<T>::SetProfile(const qxExtrudedPolylineProfile<T>& profile) {
    qxExtrudedPolylineProfile<T> copy = CopyProfile(profile);
    mProfile = CopyProfile(ConvertProfile(copy));
    mPolylineProfile = std::move(copy);
}

template class qxExtrudedSolidDefinition<float>;
template class qxExtrudedSolidDefinition<double>;

} // namespace cadcam
