#include "geometry/utilities/qxPolylineEvaluator.h"

#include <algorithm>

namespace cadcam::qxGeometryEvaluator {

template<class P>
qxPolylineEvaluator<P>::qxPolylineEvaluator(const P& polyLine, bool isPlanar) : mPolyLine(polyLine) {
    const auto& points = mPolyLine.GetPoints();
    const T length = GetPolylineLength(mPolyLine, isPlanar);
    T walked = 0;
    for (std::size_t i = 0; i < points.size(); ++i) {
        if (i > 0) walked += GetPointDistance(points[i - 1], points[i], isPlanar);
        mParameters.push_back(length > 0 ? walked / length : 0);
    }
}

template<class P>
auto qxPolylineEvaluator<P>::GetPointWithIdx(T parameter) const -> std::pair<Point, std::uint64_t> {
    CheckParameter(parameter, "GetPointWithIdx");
    const auto& points = mPolyLine.GetPoints();
    if (points.size() < 2) return {mPolyLine.GetStartPoint(), 0};
    const auto corner = std::lower_bound(mParameters.begin(), mParameters.end(), parameter);
    std::size_t segment = corner - mParameters.begin();
    if (corner == mParameters.end() || *corner != parameter) --segment;
    segment = std::min(segment, points.size() - 2);

    const T share = mParameters[segment + 1] - mParameters[segment];
    if (share <= qxTraits<T>::Eps) return {points[segment], segment};
    const T s = (parameter - mParameters[segment]) / share;
    return {(1 - s) * points[segment] + s * points[segment + 1], segment};
}

template<class P> std::vector<std::uint64_t> qxPolylineEvaluator<P>::GetPntsBetween(T from, T to) const {
    CheckParameter(from, "GetPntsBetween");
    CheckParameter(to, "GetPntsBetween");
    const auto first = std::lower_bound(mParameters.begin(), mParameters.end(), from - qxTraits<T>::Eps),
               end = std::upper_bound(mParameters.begin(), mParameters.end(), to + qxTraits<T>::Eps);
    std::vector<std::uint64_t> indices;
    for (auto position = first; position < end; ++position) indices.push_back(position - mParameters.begin());
    return indices;
}

template<class P> void qxPolylineEvaluator<P>::CheckParameter(T parameter, const char* operation) {
    if (parameter >= 0 && parameter <= 1) return;
    std::string kind = std::is_same_v<P, qx2dPolyLine<T>> ? "qx2dPolyLine<" : "qx3dPolyLine<";
    kind += std::is_same_v<T, float> ? "float" : "double";
    throw misc::qxException(0, "cadcam::qxGeometryEvaluator::qxPolylineEvaluator<class cadcam::" + kind +
                                   "> >::" + operation + ": Invalid evaluation parameter");
}

template class qxPolylineEvaluator<qx2dPolyLine<float>>;
template class qxPolylineEvaluator<qx2dPolyLine<double>>;
template class qxPolylineEvaluator<qx3dPolyLine<float>>;
template class qxPolylineEvaluator<qx3dPolyLine<double>>;

} // namespace cadcam::qxGeometryEvaluator
