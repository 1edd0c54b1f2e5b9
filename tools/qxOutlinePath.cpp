/*
 * Builds an outline element by element from a current end point, which each drawing step moves on.
 * StringTogether uses such a path to link separate profiles along the axis x = 0.
 */
#include "tools/qxOutlinePath.h"

#include "geometry/joining/CloseContour.h"

#include <algorithm>

namespace cadcam {

qxOutlinePath& qxOutlinePath::LineTo(const Point& end) {
    // The end stays where it is when a step is skipped, so that many tiny steps still add up to a
    // line.
    if (SquaredDistance(mEnd, end) <= qxTraits<double>::Eps2) return *this;
    mContour.AddGeometry(misc::MakeAuto<qx2dLine<double>>(mEnd, end));
    mEnd = end;
    return *this;
}

qxOutlinePath& qxOutlinePath::LinesTo(std::initializer_list<Point> points) {
    for (const Point& point : points) LineTo(point);
    return *this;
}

qxOutlinePath& qxOutlinePath::ArcTo(const Point& center, const Point& end, bool clockwise) {
    mContour.AddGeometry(misc::MakeAuto<qx2dArc<double>>(center, mEnd, end, clockwise));
    // Set after the arc was made: when that throws, contour and end are as before.
    mEnd = end;
    return *this;
}

qxOutlinePath& qxOutlinePath::Follow(const qx2dContour<double>& outline) {
    LineTo(outline.GetStartPoint());
    mContour.AppendContour(outline);
    mEnd = outline.GetEndPoint();
    return *this;
}

qxOutlinePath& qxOutlinePath::Close() {
    if (!mContour.GetElements().empty()) qx2dContourUtils::CloseContour(mContour);
    mEnd = mStart;
    return *this;
}

qx2dContour<double> StringTogether(std::vector<qx2dContour<double>> profiles) {
    if (profiles.empty()) return {};
    if (profiles.size() == 1) return profiles.front();
    // Open profiles come before closed ones, each group from the bottom up.
    std::ranges::stable_sort(profiles, {}, [](const auto& profile) {
        return std::pair(profile.IsClosed(), profile.GetBoundingBox().min.y);
    });
    // The first profile needn't be the lowest, as a ring may lie below the open ones. With an open
    // profile from y = 2 to 5 and a ring from 0 to 1, the path starts at 0, visits the ring last
    // and returns to 5.
    double low = profiles.front().GetBoundingBox().min.y, high = low;
    for (const auto& profile : profiles) {
        low = std::min(low, profile.GetBoundingBox().min.y);
        high = std::max(high, profile.GetBoundingBox().max.y);
    }
    qxOutlinePath path({0, low});
    for (const auto& profile : profiles)
        path.LineTo({0, profile.GetStartPoint().y}).Follow(profile).LineTo({0, profile.GetEndPoint().y});
    return path.LineTo({0, high}).GetContour();
}

} // namespace cadcam
