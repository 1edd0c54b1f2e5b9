#pragma once
#include "geometry/core/qxTPoint.h"

#include <cmath>

namespace cadcam {

// Where a line is on a circle, as multiples of its direction. Both are the same where it touches the circle.
template<class T> struct qxLineCircleIntersection {
    bool found = false;
    T t1 = 0, t2 = 0; // t1 <= t2
};

template<class T>
qxLineCircleIntersection<T> qxIntersectLineWithCircle(const qxTPoint2d<T>& point,
                                                      const qxTPoint2d<T>& direction,
                                                      const qxTPoint2d<T>& center, T radius) {
    const qxTPoint2d<T> fromCenter = point - center;
    const T a = Dot(direction, direction), b = 2 * Dot(direction, fromCenter),
            c = Dot(fromCenter, fromCenter) - radius * radius, discriminant = b * b - 4 * a * c;
    if (a == 0 || !(discriminant >= 0)) return {};
    const T root = std::sqrt(discriminant);
    return {true, (-b - root) / (2 * a), (root - b) / (2 * a)};
}

} // namespace cadcam
