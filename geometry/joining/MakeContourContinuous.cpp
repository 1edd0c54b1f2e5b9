/*
 * Closes small gaps by moving one side of a joint onto the other. MakeContourContinuous redraws
 * the lines first and then the arcs; FitArcToEndPoints cuts an arc back where its end has to move
 * and bridges the rest with short lines, or gives the arc up for a single line. CloseRoundingGaps
 * derives the tolerance from the widest gap it finds. Gaps wider than the tolerance stay open.
 */
#include "geometry/joining/MakeContourContinuous.h"

#include "geometry/contour/ArcOrLineVisitors.h"
#include "geometry/contour/qx2dContourUtils.h"
#include "geometry/core/qxScalarMath.h"
#include "misc/src/AngleFunctions.h"

#include <algorithm>
#include <numbers>

namespace cadcam::qx2dContourUtils {
namespace {

template<class T> using Element = misc::qxAutoPointer<qx2dGeometry<T>>;

// Null for a line. The pointer looks into the element, so it mustn't be used once the element is
// replaced.
template<class T> const qx2dArc<T>* AsArc(const qx2dGeometry<T>& lineOrArc) {
    qx2dArcOrLineConstVisitor<T> kind;
    lineOrArc.AcceptVisitor(kind);
    return kind.arc;
}

template<class T> void CloseNearlyFullCircle(qx2dContour<T>& contour, T tolerance) {
    constexpr T eps = qxTraits<T>::Eps;
    const qx2dArc<T>* arc = AsArc(*contour.GetElements().front());
    if (!arc) return;
    const T radius = arc->GetRadius(), sweep = arc->GetSweepAngle();
    if (radius <= eps) {
        contour.EditElements().clear();
        return;
    }
    const T gap = (arc->GetEndPoint() - arc->GetStartPoint()).Length(),
            missing = std::abs(std::abs(sweep) - 360);
    // An arc as long as the tolerance may be missing, here in degrees: 0.1 at radius 100 is about
    // 0.057. The gap is tested as well, since an arc can be given end points that don't follow
    // from its angles.
    if (missing <= tolerance * qxTraits<T>::RadToDeg / radius + eps && gap <= tolerance + eps)
        contour.EditElements().front() = Element<T>(
            new qx2dArc<T>(arc->GetCenter(), radius, arc->GetStartAngle(), sweep < -eps ? -360 : 360));
}

// False when there is nothing to move, or when the gap is too wide.
template<class T> bool MoveTo(const qxTPoint2d<T>& neighbour, qxTPoint2d<T>& point, T tolerance) {
    if (point == neighbour || SquaredDistance(point, neighbour) > tolerance * tolerance) return false;
    point = neighbour;
    return true;
}

template<class T> void RedrawBetweenNeighbours(qx2dContour<T>& contour, bool redrawsArcs, T tolerance) {
    auto& elements = contour.EditElements();
    for (auto element = elements.begin(), next = element; element != elements.end(); element = next) {
        ++next;
        // The list is taken as a ring. Earlier elements are already redrawn: of two lines ending
        // at (1, 0) and beginning at (1.01, 0), the first moves its end and the second then finds
        // no gap.
        const auto& before = element == elements.begin() ? elements.back() : *std::prev(element);
        const auto& after = next == elements.end() ? elements.front() : *next;
        qxTPoint2d<T> start = (*element)->GetStartPoint(), end = (*element)->GetEndPoint();
        const bool isStartMoved = MoveTo(before->GetEndPoint(), start, tolerance),
                   isEndMoved = MoveTo(after->GetStartPoint(), end, tolerance);
        const qx2dArc<T>* arc = AsArc<T>(**element);
        if (redrawsArcs != bool(arc) || (!isStartMoved && !isEndMoved)) continue;
        if (arc) {
            // Made before the erase, while the arc still exists. The pieces go in front of it and
            // next was advanced beforehand, so they aren't visited in this pass.
            const auto pieces = FitArcToEndPoints(*arc, start, end, tolerance);
            elements.insert(element, pieces.begin(), pieces.end());
            elements.erase(element);
        } else {
            *element = Element<T>(new qx2dLine<T>(start, end));
        }
    }
}

} // namespace

template<class T> bool GetChordAngle(T chord, T radius, T& angle) {
    if (radius <= 0 || chord < 0)
        throw misc::qxException(0, "Incorrect input parameters for chorde length calculation");
    constexpr T tolerance = T(1e-10);
    const T diameter = 2 * radius;
    // Half the chord is the radius times the sine of half the angle: a chord equal to the radius
    // gives 2 * asin(0.5), or 60 degrees. A chord longer than the diameter gives 0 and false.
    angle =
        chord > diameter ? 0
        : chord == diameter
            ? 180
            : std::min(T(180), 2 * qxTraits<T>::RadToDeg * mathdef::SafeAsinTol(chord / diameter, tolerance));
    return chord <= diameter;
}

template<class T>
std::vector<Element<T>> FitArcToEndPoints(const qx2dArc<T>& arc, const qxTPoint2d<T>& start,
                                          const qxTPoint2d<T>& end, T tolerance) {
    const auto line = [](const qxTPoint2d<T>& from, const qxTPoint2d<T>& to) {
        return Element<T>(new qx2dLine<T>(from, to));
    };
    if (arc.GetLength() <= 2 * std::numbers::pi_v<T> * tolerance) return {line(start, end)};

    const qxTPoint2d<T>& center = arc.GetCenter();
    const T radius = arc.GetRadius(), startAngle = arc.GetStartAngle(), sweep = arc.GetSweepAngle();
    const T startGap = (start - arc.GetStartPoint()).Length(), endGap = (end - arc.GetEndPoint()).Length();
    const T rounding = (radius + 1) * qxTraits<T>::Eps;
    const bool isStartMoved = startGap >= rounding, isEndMoved = endGap >= rounding;
    if (!isStartMoved && !isEndMoved)
        return {Element<T>(new qx2dArc<T>(center, radius, startAngle, sweep, start, end))};

    T startCut, endCut;
    // Each cut spans a chord of gap plus tolerance, so that the bridging line can't become tiny.
    // With radius 10 and 0.1 for both, that is 1.15 degrees. The arc must have room for both cuts,
    // even if one of them is then set to 0.
    if (!GetChordAngle(startGap + tolerance, radius, startCut) ||
        !GetChordAngle(endGap + tolerance, radius, endCut) || startCut + endCut >= std::abs(sweep))
        return {line(start, end)};
    if (!isStartMoved) startCut = 0;
    if (!isEndMoved) endCut = 0;
    const T direction = sweep < 0 ? -1 : 1, rest = sweep - direction * (startCut + endCut);
    T restStart = startAngle + direction * startCut;
    const qx2dArc<T> cut(center, radius, misc::WrapAngle360(restStart), rest);

    // An unmoved end takes the given point, not the computed one, so that the joint is exact.
    const qxTPoint2d<T>&cutStart = isStartMoved ? cut.GetStartPoint() : start,
          &cutEnd = isEndMoved ? cut.GetEndPoint() : end;
    std::vector<Element<T>> pieces;
    if (isStartMoved) pieces.push_back(line(start, cutStart));
    pieces.emplace_back(new qx2dArc<T>(center, radius, restStart, rest, cutStart, cutEnd));
    if (isEndMoved) pieces.push_back(line(cutEnd, end));
    return pieces;
}

template<class T> void MakeContourContinuous(qx2dContour<T>& contour, T tolerance) {
    if (tolerance <= 0) throw misc::qxException(0, "Can`t use zero or negative tolerance");
    if (contour.GetElements().empty()) return;
    const T allowed = std::max(tolerance, qxTraits<T>::Eps);
    if (contour.GetElements().size() == 1) {
        CloseNearlyFullCircle(contour, allowed);
        return;
    }
    // Lines can follow their neighbours anywhere, so that only joints between two arcs are left for the arcs.
    for (const bool redrawsArcs : {false, true}) RedrawBetweenNeighbours(contour, redrawsArcs, allowed);
}

template<class T> void CloseRoundingGaps(qx2dContour<T>& contour) {
    qx2dContour<T> flat = FlattenContour(contour);
    if (flat.GetElements().empty()) return;
    T widest = 0;
    // Starting from the last end measures the closing gap, too, so an outline left wide open fails
    // the limit below and stays as it is.
    qxTPoint2d<T> end = flat.GetEndPoint();
    for (const auto& element : flat.GetElements()) {
        widest = std::max(widest, (element->GetStartPoint() - end).Length());
        end = element->GetEndPoint();
    }
    // Numbers with two decimals leave gaps of up to 0.02 in small outlines, too, and wider ones beside arcs
    // of large radius.
    const T length = flat.GetLength(),
            widestRounding = std::max(T(1e-3) * length, std::min(T(0.02), T(1e-2) * length));
    // For length 10 the limit is 0.02, for 100 it is 0.1. Without a gap the contour isn't even
    // replaced by its flattened copy.
    if (!(0 < widest && widest <= widestRounding)) return;
    // Slightly more than the widest gap, so that rounding in the squared comparison doesn't leave
    // it open.
    MakeContourContinuous(flat, T(1.01) * widest);
    contour = std::move(flat);
}

template<class T> void ReplaceFlatArcsWithLines(qx2dContour<T>& contour, T tolerance) {
    for (auto& element : contour.EditElements()) {
        const qx2dArc<T>* arc = AsArc<T>(*element);
        if (!arc) continue;
        const qxTPoint2d<T> start = arc->GetStartPoint(), end = arc->GetEndPoint();
        const T length = arc->GetLength();
        // For a shallow arc the difference of the squares is about 16/3 of its squared height, so
        // heights up to some 0.43 of the tolerance pass. A full circle has chord 0 and passes only
        // if it is no longer than the tolerance.
        if (std::abs(length * length - SquaredDistance(start, end)) <= tolerance * tolerance)
            element = Element<T>(new qx2dLine<T>(start, end));
    }
}

#define QX_PRECISION(T)                                                                                      \
    template void MakeContourContinuous(qx2dContour<T>&, T);                                                 \
    template void CloseRoundingGaps(qx2dContour<T>&);                                                        \
    template std::vector<Element<T>> FitArcToEndPoints(const qx2dArc<T>&, const qxTPoint2d<T>&,              \
                                                       const qxTPoint2d<T>&, T);                             \
    template bool GetChordAngle(T, T, T&);                                                                   \
    template void ReplaceFlatArcsWithLines(qx2dContour<T>&, T);
QX_PRECISION(float)
QX_PRECISION(double)

} // namespace cadcam::qx2dContourUtils
