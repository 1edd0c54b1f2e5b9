#include "tools/qxRevolvedToolApproximationHelpers.h"

#include <cmath>

namespace cadcam {

namespace {

template<class T> bool IsOnAxis(const qxTPoint2d<T>& p) {
    return std::abs(p.x) <= qxTraits<T>::Eps;
}

// A closed profile starts at the lowest point that it has on the axis, and doesn't return to it along the
// axis. One that stays away from the axis keeps its start.
template<class T> void StartOnAxis(qx2dPolyLine<T>& profile) {
    auto& points = profile.GetPoints();
    auto lowest = points.begin();
    bool found = false;
    for (auto p = points.begin(); p != points.end(); ++p)
        if (IsOnAxis(*p) && p->y <= lowest->y + qxTraits<T>::Eps) {
            lowest = p;
            found = true;
        }
    if (!found) return;
    if (lowest != points.begin()) profile.SetBegin(lowest);
    constexpr T tolerance = 1e-6f;
    while (points.size() > 2 && std::abs(points.back().x) <= tolerance &&
           std::abs(points[points.size() - 2].x) <= tolerance)
        points.pop_back();
}

} // namespace

template<class T>
void qxCloseAndRebasePolyLine(const qx2dPolyLine<T>& profile, misc::qxAutoPointer<qx2dPolyLine<T>>& section) {
    if (!section) section = misc::MakeAuto<qx2dPolyLine<T>>();
    qx2dPolyLine<T> half(profile), whole;
    const auto& points = half.GetPoints();
    if (!points.empty()) {
        if (points.size() > 1 && SquaredDistance(points.front(), points.back()) <= qxTraits<T>::Eps2)
            half.Close();
        if (half.IsClosed()) StartOnAxis(half);

        for (const auto& p : points) {
            const bool followsAxis = !whole.GetPoints().empty() && IsOnAxis(whole.GetEndPoint());
            if (!followsAxis || !IsOnAxis(p)) whole.AddPointIfDistinct(p);
        }
        for (std::size_t i = points.size(); --i > 0;) whole.AddPointIfDistinct({-points[i].x, points[i].y});
        if (!IsOnAxis(whole.GetEndPoint())) whole.AddPointIfDistinct({-points.front().x, points.front().y});
        whole.Close();
    }
    *section = std::move(whole);
}

template void qxCloseAndRebasePolyLine(const qx2dPolyLine<float>&, misc::qxAutoPointer<qx2dPolyLine<float>>&);
template void qxCloseAndRebasePolyLine(const qx2dPolyLine<double>&,
                                       misc::qxAutoPointer<qx2dPolyLine<double>>&);

} // namespace cadcam
