#pragma once
#include "geometry/contour/GeometryTraits.h"

namespace cadcam::qxGeometryEvaluator {

// In space, or as seen from above.
template<class T> T GetPointDistance(const qxTPoint3d<T>& a, const qxTPoint3d<T>& b, bool isPlanar) {
    const qxTPoint3d<T> way = b - a;
    return isPlanar ? qxTPoint2d<T>(way.x, way.y).Length() : way.Length();
}
template<class T> T GetPointDistance(const qxTPoint2d<T>& a, const qxTPoint2d<T>& b, bool) {
    return (b - a).Length();
}
template<class P> qxScalarOf<P> GetPolylineLength(const P& polyLine, bool isPlanar = false) {
    const auto& points = polyLine.GetPoints();
    qxScalarOf<P> length = 0;
    for (std::size_t i = 1; i < points.size(); ++i)
        length += GetPointDistance(points[i - 1], points[i], isPlanar);
    return length;
}

// For many questions about one polyline: finds points by their share of the length, without a walk along it.
template<class P> class qxPolylineEvaluator {
public:
    using T = qxScalarOf<P>;
    using Point = qxPointOf<P>;

    // A planar one measures lengths as seen from above.
    explicit qxPolylineEvaluator(const P& polyLine, bool isPlanar = false);

    // The point at a parameter from 0 to 1, and the segment that holds it. At a corner the next one begins.
    std::pair<Point, std::uint64_t> GetPointWithIdx(T parameter) const;
    Point Evaluate(T parameter) const { return GetPointWithIdx(parameter).first; }
    // The corners from one parameter to another, with those at the parameters.
    std::vector<std::uint64_t> GetPntsBetween(T from, T to) const;
    T GetParam(std::size_t index) const { return mParameters[index]; }

private:
    static void CheckParameter(T parameter, const char* operation);

    P mPolyLine;
    std::vector<T> mParameters; // of the points; all 0 when the polyline has no length
};

extern template class qxPolylineEvaluator<qx2dPolyLine<float>>;
extern template class qxPolylineEvaluator<qx2dPolyLine<double>>;
extern template class qxPolylineEvaluator<qx3dPolyLine<float>>;
extern template class qxPolylineEvaluator<qx3dPolyLine<double>>;

} // namespace cadcam::qxGeometryEvaluator
