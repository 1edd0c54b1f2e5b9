/*
 * Calculates the parameters at which the infinite lines through two segments cross, by a quotient
 * of cross products, or in a frame turned along the first line when the determinant is small.
 */
#include "geometry/contour/LinesIntersection.h"

namespace cadcam {

template<class T>
bool CalcLinesIntersectionParameters(const qx2dLine<T>& first, const qx2dLine<T>& second, T& onFirst,
                                     T& onSecond) {
    constexpr T nearlyParallel = 10 * qxTraits<T>::Eps;
    const qxTPoint2d<T> d1 = first.GetEndPoint() - first.GetStartPoint(),
                        d2 = second.GetEndPoint() - second.GetStartPoint(),
                        between = first.GetStartPoint() - second.GetStartPoint();
    const T det = Cross(d2, d1);
    if (det == 0) {
        if (Cross(d1, between) != 0) return false;
        onFirst = onSecond = 0;
        return true;
    }
    if (std::abs(det) <= nearlyParallel)
        return CalcNearParallelLinesIntersectionParameters(first, second, onFirst, onSecond);
    // For a line from (0, 0) to (4, 0) and one from (1, -1) to (1, 1), det is -8, and the
    // parameters are -2 / -8 = 0.25 and -4 / -8 = 0.5.
    onFirst = Cross(between, d2) / det;
    onSecond = Cross(between, d1) / det;
    return true;
}

// Seen with the first line upright, the crossing is where the second one reaches its x.
template<class T>
bool CalcNearParallelLinesIntersectionParameters(const qx2dLine<T>& first, const qx2dLine<T>& second,
                                                 T& onFirst, T& onSecond) {
    const qxTPoint2d<T> origin = first.GetStartPoint(), d = first.GetEndPoint() - origin,
                        up = d.GetNormalized();
    // x becomes the distance to the side of the first line and y the way along it.
    const auto turned = [&](const qxTPoint2d<T>& p) -> qxTPoint2d<T> {
        return {Cross(p - origin, up), Dot(p - origin, up)};
    };
    const qxTPoint2d<T> start = turned(second.GetStartPoint()), end = turned(second.GetEndPoint());
    onFirst = onSecond = 0;
    // Equal x means a parallel line, and the division below would be by 0.
    if (start.x == end.x) return false;
    // An x that runs from -1 to 3 reaches 0 at 1 / 4.
    onSecond = -start.x / (end.x - start.x);
    onFirst = (start.y + onSecond * (end.y - start.y)) / d.Length();
    return true;
}

QX_LINES_INTERSECTION(, float)
QX_LINES_INTERSECTION(, double)

} // namespace cadcam
