/*
 * Builds test outlines from points and measures them, so that tests can compare corners or volumes
 * before and after a change.
 */
#pragma once
#include "geometry/core/qx2dGeometry.h"

#include <cmath>

// Profiles for the tests, and what their bodies of revolution hold.
namespace profiles {

template<class T> misc::qxAutoPointer<qx2dGeometry<T>> Line(qxTPoint2d<T> start, qxTPoint2d<T> end) {
    return misc::MakeAuto<qx2dLine<T>>(start, end);
}
// Makes one line fewer than there are points; to close a loop, repeat the first point at the end.
template<class T> qx2dContour<T> Chain(std::vector<qxTPoint2d<T>> points) {
    return qx2dContour<T>(qx2dPolyLine<T>(std::move(points)));
}
template<class T> std::vector<qxTPoint2d<T>> Corners(const qx2dContour<T>& contour) {
    std::vector<qxTPoint2d<T>> corners;
    // Only starts are listed, so a gap between neighbours doesn't show.
    for (const auto& element : contour.GetElements()) corners.push_back(element->GetStartPoint());
    if (!corners.empty()) corners.push_back(contour.GetEndPoint());
    return corners;
}

// The volume between the axis and the elements. What runs downwards counts negative.
template<class T> double GetVolume(const qx2dContour<T>& profile) {
    double volume = 0;
    for (const auto& element : profile.GetElements()) {
        if (const auto* arc = dynamic_cast<const qx2dArc<T>*>(element.Get())) {
            const double c = arc->GetCenter().x, r = arc->GetRadius(),
                         from = arc->GetStartAngle() * M_PI / 180,
                         to = from + arc->GetSweepAngle() * M_PI / 180;
            // Antiderivative of x * x * dy along the arc, with x = c + r * cos(a). For c = 0, from
            // -90 to 90 degrees, it yields 4 / 3 * r^3, a ball.
            const auto integral = [c, r](double a) {
                const double s = std::sin(a);
                return r * (c * c * s + c * r * (a + std::sin(2 * a) / 2) + r * r * (s - s * s * s / 3));
            };
            volume += M_PI * (integral(to) - integral(from));
        } else {
            // A truncated cone; anything but an arc counts as straight between its ends.
            const double a = element->GetStartPoint().x, b = element->GetEndPoint().x,
                         height = double(element->GetEndPoint().y) - element->GetStartPoint().y;
            volume += M_PI / 3 * (a * a + a * b + b * b) * height;
        }
    }
    return volume;
}

} // namespace profiles
