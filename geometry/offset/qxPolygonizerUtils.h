#pragma once
#include "geometry/contour/GeometryTraits.h"

namespace cadcam {

// Outlines of lines and arcs as polylines.
struct qxPolygonizerUtils {
    // No polyline crosses itself, and no two cross each other. Where chords or the outlines themselves do,
    // they are taken apart; throws when that takes more than an eighth of the tolerance. Outlines that cross
    // each other may be allowed to stay so.
    template<class T>
    static std::vector<qx2dPolyLine<T>> PolygonizeIntersectionFree(const std::vector<qx2dContour<T>>&,
                                                                   T tolerance, bool removeParallelSegments,
                                                                   bool mayCrossEachOther);
    // Without needless points and without what encloses nothing.
    template<class T>
    static std::vector<qx2dPolyLine<T>> PolygonizeAndClean(const std::vector<qx2dContour<T>>&, T tolerance,
                                                           bool removeParallelSegments);

    template<class T> static void Polygonize(const qx2dArc<T>&, qx2dPolyLine<T>& output, T tolerance);
    // Outlines of the plane or of space, or groups of them. To contours they are only copied. What becomes
    // empty is left out.
    template<class Input, class Output>
    static void Polygonize(const std::vector<Input>& input, std::vector<Output>& output, double tolerance) {
        output.clear();
        for (const Input& element : input) {
            Output result;
            if (PolygonizeElement(element, result, tolerance)) output.push_back(std::move(result));
        }
    }

private:
    template<class Input, class Output>
    static bool PolygonizeElement(const std::vector<Input>& group, std::vector<Output>& output,
                                  double tolerance) {
        Polygonize(group, output, tolerance);
        return !output.empty();
    }
    static bool PolygonizeElement(const qx2dContour<double>&, qx2dPolyLine<double>&, double tolerance);
    static bool PolygonizeElement(const qx3dContour<double>&, qx3dPolyLine<double>&, double tolerance);
    static bool PolygonizeElement(const qx2dContour<double>&, qx2dContour<double>&, double);
    static bool PolygonizeElement(const qx3dContour<double>&, qx3dContour<double>&, double);
};

} // namespace cadcam
