#include "geometry/utilities/qxPlaneIntersector.h"

#include <cmath>

namespace intersect {

template<class T>
bool qxPlaneIntersector<T>::IntersectThreePlanes(const Plane& a, const Plane& b, const Plane& c,
                                                 Point& point) {
    const Point bc = Cross(b.normal, c.normal);
    const T determinant = Dot(a.normal, bc);
    if (!(std::abs(determinant) > cadcam::qxTraits<T>::Eps)) return false;
    point = (a.offset * bc + b.offset * Cross(c.normal, a.normal) + c.offset * Cross(a.normal, b.normal)) /
            determinant;
    return true;
}

template<class T>
typename qxPlaneIntersector<T>::Point&
qxPlaneIntersector<T>::IntersectThreePlanes(Point& point, const Plane& a, const Plane& b, const Plane& c) {
    point = {0, 0, 0};
    if (!IntersectThreePlanes(a, b, c, point))
        throw misc::qxException(0,
                                std::is_same_v<T, float>
                                    ? "intersect::qxPlaneIntersector<float>::IntersectThreePlanes: failed"
                                    : "intersect::qxPlaneIntersector<double>::IntersectThreePlanes: failed");
    return point;
}

template struct qxPlaneIntersector<float>;
template struct qxPlaneIntersector<double>;

} // namespace intersect

namespace cadcam {

// On the line the form is a polynomial in the distance from the origin: a t^2 + b t + c.
template<class T>
bool IntersectLineQuadric(const qxMatrix<T, 4, 4>& quadric, const qxTPoint3d<T>& direction,
                          const qxTPoint3d<T>& origin, qxTPoint3d<T>& point) {
    const T step[]{direction.x, direction.y, direction.z, 0}, start[]{origin.x, origin.y, origin.z, 1};
    T a = 0, b = 0, c = 0;
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column) {
            const T q = quadric(row, column);
            a += q * step[row] * step[column];
            b += q * (step[row] * start[column] + start[row] * step[column]);
            c += q * start[row] * start[column];
        }

    T t;
    if (a != 0) {
        const T half = b / a / 2, discriminant = half * half - c / a;
        if (!(discriminant >= 0)) return false;
        t = -half - std::sqrt(discriminant);
    } else {
        if (b == 0) return false;
        t = -c / b;
    }
    point = origin + t * direction;
    return true;
}
template bool IntersectLineQuadric(const qxMatrix<float, 4, 4>&, const qxTPoint3d<float>&,
                                   const qxTPoint3d<float>&, qxTPoint3d<float>&);
template bool IntersectLineQuadric(const qxMatrix<double, 4, 4>&, const qxTPoint3d<double>&,
                                   const qxTPoint3d<double>&, qxTPoint3d<double>&);

} // namespace cadcam
