#pragma once
#include "geometry/core/qx2dGeometry.h"

#include <limits>

namespace cadcam {

// Arcs of the plane between points and between elements. Sweeps are counter-clockwise when positive.
struct qxArcCreator {
    template<class T> using ArcPtr = misc::qxAutoPointer<qx2dArc<T>>;
    template<class T> using PointPtr = misc::qxAutoPointer<qx2dPoint<T>>;

    // Equal ends give the full circle on the diameter to the middle point.
    template<class T>
    static ArcPtr<T> CreateArcThroughPoints(const qxTPoint2d<T>& start, const qxTPoint2d<T>& middle,
                                            const qxTPoint2d<T>& end);
    // A line when the points lie nearly on one, and none farther from it than the tolerance. Nothing when the
    // middle one isn't between the others.
    template<class T>
    static misc::qxAutoPointer<qx2dGeometry<T>>
    CreateArcOrLine(const qxTPoint2d<T>& start, const qxTPoint2d<T>& middle, const qxTPoint2d<T>& end,
                    T tolerance = std::numeric_limits<T>::infinity());
    // A positive height gives the counter-clockwise arc.
    template<class T>
    static ArcPtr<T> CreateArcByHeight(const qxTPoint2d<T>& start, const qxTPoint2d<T>& end, T height);
    // A negative radius gives the longer arc. Counter-clockwise unless reversed.
    template<class T>
    static ArcPtr<T> CreateArcByRadius(const qxTPoint2d<T>& start, const qxTPoint2d<T>& end, T radius,
                                       bool reverse);

    // Leaves the first element along it at its end, and meets the second one along it at its start. Without
    // a centre the one where the normals meet is taken. Nothing when the elements join already.
    template<class T>
    static ArcPtr<T> CreateTangentArc(const qx2dLine<T>& first, const qx2dLine<T>& second,
                                      PointPtr<T> center);
    template<class T>
    static ArcPtr<T> CreateTangentArc(const qx2dGeometry<T>& first, const qx2dGeometry<T>& second,
                                      PointPtr<T> center) {
        return CreateTangentArc(GetTangentLine(first, true), GetTangentLine(second, false), center);
    }
    // Throws when the radius isn't the given one.
    template<class T>
    static ArcPtr<T> CreateTangentArcWithRadius(const qx2dLine<T>& first, const qx2dLine<T>& second, T radius,
                                                T tolerance, PointPtr<T> center, bool allowClockwise);
    template<class T>
    static PointPtr<T> GetTangentArcCenter(PointPtr<T> center, const qx2dLine<T>& first,
                                           const qx2dLine<T>& second);
    // Of facing points on parallel lines, the middle; nothing for other parallels.
    template<class T>
    static PointPtr<T> GetNormalsIntersection(const qxTPoint2d<T>& direction1,
                                              const qxTPoint2d<T>& direction2, const qxTPoint2d<T>& point1,
                                              const qxTPoint2d<T>& point2);
    template<class T> static qx2dLine<T> GetTangentLine(const qx2dGeometry<T>& element, bool atEnd);
    // Arrives at the end along the direction.
    template<class T>
    static ArcPtr<T> CreateArcToPointWithTangent(const qxTPoint2d<T>& start, const qxTPoint2d<T>& end,
                                                 const qxTPoint2d<T>& direction);
    // From one vector to the other around the centre. Nothing when they point the same way.
    template<class T>
    static ArcPtr<T> CreateMinorArc(const qxTPoint2d<T>& from, const qxTPoint2d<T>& to, T radius,
                                    const qxTPoint2d<T>& center);
    template<class T>
    static ArcPtr<T> CreateArcFromVectors(const qxTPoint2d<T>& from, const qxTPoint2d<T>& to, T radius,
                                          const qxTPoint2d<T>& center, bool clockwise);
};

template<class T>
qxTPoint2d<T> GetCircleCenter(const qxTPoint2d<T>& p1, const qxTPoint2d<T>& p2, const qxTPoint2d<T>& p3);
// The mean of the circles through a, b and each of the points; false when there is none.
template<class T>
bool GetAverageCircleCenter(const std::vector<qxTPoint2d<T>>& points, const qxTPoint2d<T>& a,
                            const qxTPoint2d<T>& b, qxTPoint2d<T>& center);

} // namespace cadcam
