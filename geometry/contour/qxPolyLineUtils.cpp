#include "geometry/contour/qxPolyLineUtils.h"

#include <algorithm>

namespace cadcam {

template<class T> std::vector<std::uint64_t> FindRedundantHorizontalPoints(const qx2dPolyLine<T>& polyLine) {
    constexpr T eps = qxTraits<T>::Eps;
    const auto& points = polyLine.GetPoints();
    std::vector<std::uint64_t> redundant;
    for (std::size_t start = 0, end; start < points.size(); start = end) {
        end = start + 1;
        while (end < points.size() && std::abs(points[end].y - points[start].y) <= eps) ++end;
        const auto [nearer, farther] = std::minmax({std::abs(points[start].x), std::abs(points[end - 1].x)});
        for (std::size_t i = start + 1; i + 1 < end; ++i) {
            const T x = std::abs(points[i].x);
            if (!(x - eps > nearer && farther - eps > x)) redundant.push_back(i);
        }
    }
    return redundant;
}

template<class T> bool RemoveRedundantHorizontalPoints(qx2dPolyLine<T>& polyLine) {
    const std::vector<std::uint64_t> redundant = FindRedundantHorizontalPoints(polyLine);
    for (auto i = redundant.rbegin(); i != redundant.rend(); ++i) polyLine.RemovePoint(std::size_t(*i));
    return !redundant.empty();
}

template std::vector<std::uint64_t> FindRedundantHorizontalPoints(const qx2dPolyLine<float>&);
template std::vector<std::uint64_t> FindRedundantHorizontalPoints(const qx2dPolyLine<double>&);
template bool RemoveRedundantHorizontalPoints(qx2dPolyLine<float>&);
template bool RemoveRedundantHorizontalPoints(qx2dPolyLine<double>&);

} // namespace cadcam
