#pragma once
#include "collision/primitives/collTri.h"
#include "collision/primitives/qxPrimitiveVector.h"

#include <algorithm>

// How far from the axis a primitive reaches at a height, told by thin triangles that come from far outside;
// -1 where there is nothing.
inline double MeasureRadius(cc::qxCollPrimitiveGeo& primitive, double height) {
    primitive.SetPosition({});
    const auto touches = [&](double radius) {
        const cc::collTri::Point tip(radius, 0, height), above(2000, 0, height + 0.002),
            below(2000, 0, height - 0.002);
        return primitive.TestTriangle({tip, above, below}).collides;
    };
    if (!touches(0)) return -1;
    double inside = 0, outside = 1000;
    while (outside - inside > 1e-9) {
        const double middle = (inside + outside) / 2;
        (touches(middle) ? inside : outside) = middle;
    }
    return inside;
}

inline double MeasureRadius(cc::qxPrimitiveVector& list, double height) {
    double radius = -1;
    for (std::size_t i = 0; i < list.GetCount(); ++i)
        radius = std::max(radius, MeasureRadius(list.GetPrimitive(i), height));
    return radius;
}
