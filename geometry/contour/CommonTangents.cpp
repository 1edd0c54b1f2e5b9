/*
 * Computes tangent lines shared by two circles or two arcs, and those from a point to a circle.
 * For circles the touching points follow from the angle between the line of centres and the radius
 * to the tangent. The functions for arcs try combinations of sides through AddCommonTangent.
 */
#include "geometry/contour/CommonTangents.h"

namespace cadcam {

namespace {

using Point = qxTPoint2d<double>;
using Lines = std::vector<qx2dLine<double>>;
constexpr double eps = qxTraits<double>::Eps;

void AddCommonTangent(Lines& tangents, const qx2dArc<double>& first, const qx2dArc<double>& second,
                      bool leftOfFirst, bool leftOfSecond) {
    const auto [start, end] = CommonTangentOfArcs(first, second, leftOfFirst, leftOfSecond);
    // Ends that coincide within eps give no usable line and are dropped.
    if ((end - start).Length() > eps) tangents.emplace_back(start, end);
}

} // namespace

Lines GetCommonTangents(const Point& center1, double radius1, const Point& center2, double radius2) {
    // From here on the first circle is the larger one, so the difference of the radii is not
    // negative.
    if (radius2 > radius1) return GetCommonTangents(center2, radius2, center1, radius1);
    const Point between = center2 - center1;
    const double distance = between.Length(), difference = radius1 - radius2;
    if (difference - eps > distance)
        throw misc::qxException(0, "cadcam::qx2dGeometryTangentCalc<double>::GetCommonTangents: Circles have "
                                   "no common tangent.");
    const Point along = between.GetNormalized(), left(-along.y, along.x);
    // The circles touch from inside. Their one tangent is returned as a line of no length at the
    // touching point.
    if (distance - difference <= eps) {
        const Point touching = center1 + along * radius1;
        return {{touching, touching}};
    }

    Lines tangents;
    // The touching points lie in the same direction from both centres, or in opposite ones when the second
    // radius is negative.
    const auto addPair = [&](double signedRadius2) {
        // Radii 5 and 1 at a distance of 10 give a cosine of 0.4 for the outer pair and, with -1,
        // of 0.6 for the inner pair. Rounding can lift the quotient above 1 when the circles just
        // touch, which would make the root below NaN.
        const double cosine = std::min((radius1 - signedRadius2) / distance, 1.0),
                     sine = std::sqrt((1 - cosine) * (1 + cosine));
        for (const double side : {-sine, sine}) {
            const Point toTangent = along * cosine + left * side;
            tangents.emplace_back(center2 + toTangent * signedRadius2, center1 + toTangent * radius1);
        }
    };
    addPair(radius2);
    if (difference <= eps) { // no circle is the smaller one: from the first to the second, on the left first
        std::swap(tangents[0], tangents[1]);
        for (auto& tangent : tangents) tangent.Reverse();
    }
    // Added after the swap, so these run from the second circle to the first even for equal radii.
    // Circles that touch from outside give two lines shrunk to the touching point.
    if (radius1 + radius2 - eps <= distance) addPair(-radius2);
    return tangents;
}

Lines GetTangentsFromPoint(const Point& center, double radius, const Point& point) {
    return {{point, TangentPointOnCircle(point, center, radius, true)},
            {point, TangentPointOnCircle(point, center, radius, false)}};
}

Lines GetArcsCommonTangents(const qx2dArc<double>& first, const qx2dArc<double>& second) {
    Lines tangents;
    for (const bool leftOfSecond : {false, true})
        for (const bool leftOfFirst : {false, true})
            AddCommonTangent(tangents, first, second, leftOfFirst, leftOfSecond);
    return tangents;
}

Lines GetArcsOuterCommonTangents(const qx2dArc<double>& first, const qx2dArc<double>& second) {
    Lines tangents;
    // These are the middle two of the four combinations in GetArcsCommonTangents, in the same
    // order.
    for (const bool leftOfSecond : {false, true})
        AddCommonTangent(tangents, first, second, !leftOfSecond, leftOfSecond);
    return tangents;
}

} // namespace cadcam
