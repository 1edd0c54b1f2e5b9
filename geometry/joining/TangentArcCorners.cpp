/*
 * Walks through a contour once and swaps arcs that join both neighbours smoothly for two lines
 * that run to where the tangents at the arc's ends meet. Each arc is judged against its original
 * neighbours, because the new element list is built aside and put in place only at the end.
 * Contours of fewer than three elements are left alone.
 */
#include "geometry/joining/TangentArcCorners.h"

#include "geometry/contour/qx2dGeometryTangentCalc.h"

#include <optional>

namespace cadcam::qx2dContourUtils {
namespace {

using Point = qxTPoint2d<double>;
using Element = qx2dGeometry<double>;
constexpr double Eps = qxTraits<double>::Eps;

Point GetDirection(const Element& element, bool atEnd) {
    return qx2dGeometryTangentCalc<double>::CalcDirection(element, atEnd ? 1 : 0).GetNormalized();
}

// Where the tangents at the ends of the arc meet; nothing when the arc is to stay.
std::optional<Point> FindCorner(const Element& previous, const Element& element, const Element& next,
                                double distance) {
    const auto* arc = dynamic_cast<const qx2dArc<double>*>(&element);
    // From 180 degrees on the tangents at the ends no longer meet on the arc's side, so there is
    // no corner to find.
    if (!arc || std::abs(arc->GetSweepAngle()) >= 180 - Eps) return {};
    constexpr double largestKink = qxTraits<double>::DegToRad; // of one degree
    const auto isSmooth = [](const Point& a, const Point& b) {
        return SquaredDistance(a, b) <= largestKink * largestKink;
    };
    if (!isSmooth(GetDirection(*arc, false), GetDirection(previous, true)) ||
        !isSmooth(GetDirection(next, false), GetDirection(*arc, true)))
        return {};
    const Point center = arc->GetCenter(), start = arc->GetStartPoint(), end = arc->GetEndPoint(),
                toChord = (start + end) / 2 - center;
    if (4 * toChord.Length2() <= Eps) return {};
    // The corner lies on the line from the center through the middle of the chord. For a quarter
    // circle of radius 10, the squared chord is 200 and the squared length of toChord is 50, so
    // the factor is 2 and the corner is 14.14 from the center, 4.14 beyond the arc.
    const Point corner = center + toChord * (SquaredDistance(start, end) / (4 * toChord.Length2()) + 1);
    if ((corner - center).Length() - arc->GetRadius() > distance + Eps) return {};
    return corner;
}

} // namespace

void ReplaceTangentArcsWithCorners(qx2dContour<double>& contour, double distance) {
    const auto& elements = contour.GetElements();
    if (elements.size() < 3) return;
    const bool isClosed = contour.IsClosed();
    qx2dContour<double>::Elements replaced;
    for (auto element = elements.begin(); element != elements.end(); ++element) {
        const bool isFirst = element == elements.begin(), isLast = std::next(element) == elements.end();
        const auto &previous = isFirst ? elements.back() : *std::prev(element),
                   &next = isLast ? elements.front() : *std::next(element);
        std::optional<Point> corner;
        // The first and last elements of an open contour have just one true neighbour, so they
        // stay.
        if (isClosed || (!isFirst && !isLast))
            corner = FindCorner(std::as_const(*previous), std::as_const(**element), std::as_const(*next),
                                distance);
        if (corner) {
            replaced.emplace_back(new qx2dLine<double>((*element)->GetStartPoint(), *corner));
            replaced.emplace_back(new qx2dLine<double>(*corner, (*element)->GetEndPoint()));
        } else {
            replaced.push_back(*element);
        }
    }
    contour.EditElements() = std::move(replaced);
}

} // namespace cadcam::qx2dContourUtils
