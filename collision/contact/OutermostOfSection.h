#pragma once
#include "collision/contact/Werkzeug.h"

#include <algorithm>

namespace prof {

// The point of a convex solid's section by a plane that lies farthest along m, a unit direction of the plane.
// farthest gives the solid's farthest point in a unit direction.
template<class Farthest>
EdgeContact OutermostOfSection(const EdgeQuery& plane, const Vec3& m, Farthest farthest) {
    // The farthest point in a direction that turns from n over m to -n sinks from above the plane to below.
    // Where it meets the plane it is the section's outermost. A level face is passed in a jump; then the
    // section runs along the edge between the points before and after it.
    const auto heightOf = [&](const Vec3& p) { return dot3(plane.n, p) + plane.k; };
    Vec3 above = plane.n, below = -plane.n, middle = m;
    for (int halvings = 0; halvings < 50; ++halvings) {
        (heightOf(farthest(middle)) > 0 ? above : below) = middle;
        middle = above + below;
        norm3(middle);
    }
    const Vec3 a = farthest(above), b = farthest(below);
    const double heightA = heightOf(a), drop = heightA - heightOf(b);
    const Vec3 point = drop > 0 ? a + std::clamp(heightA / drop, 0.0, 1.0) * (b - a) : a;
    const bool acrossFace = len3(b - a) > 1e-9;
    return {point, acrossFace ? std::sqrt(std::max(dot2(a, a) - dot2(point, point), 0.0)) : 0};
}

} // namespace prof
