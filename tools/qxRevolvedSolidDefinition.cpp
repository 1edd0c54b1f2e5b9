/*
 * Keeps the half section of a solid of revolution, with x as the distance from the axis and y as
 * the height, together with extents derived from it. A polyline is first converted to a contour,
 * and SetContour normalizes what it gets before passing it on. Scale hands its scaled contour
 * straight to Store without normalizing again. Since these paths all end in Store, the extents are
 * computed anew whenever the profile changes.
 */
#include "tools/qxRevolvedSolidDefinition.h"

#include "geometry/contour/qx2dContourUtils.h"
#include "geometry/contour/qx2dGeometryPolygonizer.h"
#include "tools/qxRevolvedProfileNormalization.h"

namespace cadcam {

template<class T>
qxRevolvedSolidDefinition<T>::qxRevolvedSolidDefinition(std::int32_t units) : qxSolidDefinition<T>(units) {}

template<class T>
qxRevolvedSolidDefinition<T>::qxRevolvedSolidDefinition(const qx2dContour<T>& profile, std::int32_t units)
    : qxSolidDefinition<T>(units) {
    SetContour(profile);
}

template<class T>
qxRevolvedSolidDefinition<T>::qxRevolvedSolidDefinition(const qx2dPolyLine<T>& profile, std::int32_t units)
    : qxSolidDefinition<T>(units) {
    SetPolyline(profile);
}

template<class T>
bool qxRevolvedSolidDefinition<T>::operator==(const qxRevolvedSolidDefinition& other) const {
    constexpr T tolerance = 1e-6;
    if (this == &other) return true;
    if (!this->HasSameUnits(other) ||
        GetContour().GetElements().size() != other.GetContour().GetElements().size())
        return false;
    const qx2dPolyLine<T> mine = GetProfilePolyline(), theirs = other.GetProfilePolyline();
    // Bounds the comparison by the shorter polyline, so neither range is read past its end.
    const std::size_t count = std::min(mine.GetPoints().size(), theirs.GetPoints().size());
    return std::equal(mine.GetPoints().begin(), mine.GetPoints().begin() + std::ptrdiff_t(count),
                      theirs.GetPoints().begin(), [](const auto& a, const auto& b) {
                          // Compares squares to spare the root: points up to 1e-6 apart count as
                          // equal.
                          return SquaredDistance(a, b) <= tolerance * tolerance;
                      });
}

template<class T> void qxRevolvedSolidDefinition<T>::Scale(std::int32_t, const double& factor) {
    Store(ScaleContour(GetContour(), factor));
}

template<class T> void qxRevolvedSolidDefinition<T>::SetContour(const qx2dContour<T>& profile) {
    constexpr T tolerance = T(1e-5);
    Store(qxRevolvedProfileNormalization::ToNormedProfile(profile, tolerance));
}

template<class T> void qxRevolvedSolidDefinition<T>::SetPolyline(const qx2dPolyLine<T>& profile) {
    SetContour(qx2dContourUtils::ConvertPolyLineToContour(profile));
}

template<class T> qx2dPolyLine<T> qxRevolvedSolidDefinition<T>::GetProfilePolyline(double tolerance) const {
    return qx2dGeometryPolygonizer<T>::Polygonize(GetContour(), T(tolerance));
}

// The box is as wide as the polygon and stands on its lowest point; its height is that of the profile.
template<class T> void qxRevolvedSolidDefinition<T>::Store(const qx2dContour<T>& profile) {
    // The profile has to be in place first, because GetProfilePolyline works on GetContour. The
    // resets come before the early return, so an empty profile leaves zero extents and a default
    // box.
    mProfile = qxOwnContour<T>(profile);
    mMaxX = mMinY = 0;
    mBox = {};
    const qx2dPolyLine<T> polygon = GetProfilePolyline();
    if (polygon.GetPoints().empty()) return;
    const qx2dBoundingBox<T> bounds = polygon.GetBoundingBox();
    // A profile wholly left of the axis would give a negative half width and swap the corners of
    // the box.
    mMaxX = std::max(bounds.max.x, T(0));
    mMinY = bounds.min.y;
    const qx2dBoundingBox<T>& exact = GetContour().GetBoundingBox();
    // A straight profile from (10, 0) to (5, 30) gives mMaxX 10 and mMinY 0, so the box runs from
    // (-10, -10, 0) to (10, 10, 30).
    mBox = {{-mMaxX, -mMaxX, mMinY}, {mMaxX, mMaxX, mMinY + (exact.max.y - exact.min.y)}};
}

template class qxRevolvedSolidDefinition<float>;
template class qxRevolvedSolidDefinition<double>;

} // namespace cadcam
