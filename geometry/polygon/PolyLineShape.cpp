#include "geometry/polygon/PolyLineShape.h"

#include "geometry/contour/PointLocation.h"
#include "geometry/core/qxScalarMath.h"

namespace cadcam {

template<class T> bool IsConvexPolyLine(const qx2dPolyLine<T>& polyLine) {
    // At a repeated point there is no turn, so that the corner there would be missed.
    qx2dPolyLine<T> ring;
    for (const qxTPoint2d<T>& point : polyLine.GetPoints()) ring.AddPointIfDistinct(point);
    auto& corners = ring.GetPoints();
    while (corners.size() > 1 && SquaredDistance(corners.front(), corners.back()) <= qxTraits<T>::Eps2)
        corners.pop_back();

    bool turnsLeft = false, turnsRight = false;
    for (std::size_t i = 0, count = corners.size(); i < count; ++i) {
        const qxTPoint2d<T>&before = corners[(i + count - 1) % count], &corner = corners[i],
              &after = corners[(i + 1) % count];
        const T turn = Cross(after - corner, before - corner);
        turnsLeft |= turn > 0;
        turnsRight |= turn < 0;
    }
    return !turnsLeft || !turnsRight;
}

template<class T> void RotatePolyLine(qx2dPolyLine<T>& polyLine, T angleDeg) {
    if (std::abs(angleDeg) <= qxTraits<T>::Eps) return;
    const T angle = angleDeg * qxTraits<T>::DegToRad, cosine = T(mathdef::Cos(angle)),
            sine = T(mathdef::Sin(angle));
    for (qxTPoint2d<T>& p : polyLine.GetPoints())
        p = qxTPoint2d<T>(p.x * cosine - p.y * sine, p.y * cosine + p.x * sine);
}

template<class T>
bool IsPointInsidePolyLines(const std::vector<qx2dPolyLine<T>>& polyLines, const qxTPoint2d<T>& point,
                            T tolerance) {
    return GetPointLocation(point, polyLines, tolerance) != qxOutside;
}

#define QX_PRECISION(T)                                                                                      \
    template bool IsConvexPolyLine(const qx2dPolyLine<T>&);                                                  \
    template void RotatePolyLine(qx2dPolyLine<T>&, T);                                                       \
    template bool IsPointInsidePolyLines(const std::vector<qx2dPolyLine<T>>&, const qxTPoint2d<T>&, T);
QX_PRECISION(float)
QX_PRECISION(double)

} // namespace cadcam
