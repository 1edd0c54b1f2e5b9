#pragma once
#include "geometry/core/qx2dGeometry.h"

namespace cadcam {

// A convex hull as two chains, each from one extreme point in x to the other. Together they run
// counter-clockwise. Points on the edges are left out.
template<class T> struct qxConvexHull2d {
    std::vector<qxTPoint2d<T>> upper; // from right to left
    std::vector<qxTPoint2d<T>> lower; // from left to right
};

template<class T> struct qxOrientedRectangle2d {
    qxTPoint2d<T> u, v; // unit axes, v a quarter turn ahead of u; zero when there is no rectangle
    qxTPoint2d<T> corner;
    T lengths[2] = {0, 0};
    T GetArea() const { return lengths[0] * lengths[1]; }
};

template<class T> struct qxHull2dUtils {
    using Points = std::vector<qxTPoint2d<T>>;

    static void ComputeConvexHull(Points& points, qxConvexHull2d<T>& hull); // sorts the points
    static void RemoveNearDuplicates(Points& chain);
    static qxOrientedRectangle2d<T> ComputeMinimalAreaRectangle(const qxConvexHull2d<T>&);
    static void GetConvexHullPolyline(const Points& points, qx2dPolyLine<T>& polyLine); // closed
};

extern template struct qxHull2dUtils<float>;
extern template struct qxHull2dUtils<double>;

} // namespace cadcam
