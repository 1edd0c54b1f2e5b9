/*
 * Moves the ends of lines and arcs by making new elements, and uses this to close the gaps of
 * whole contours. ReconstructWithGapMidpoints walks the elements once and carries each joint over
 * as the next start, AppendReconstructed splits circles whose ends come apart, and ReconstructArc
 * chooses between circle, line, copy and three-point arc. The input contours stay unchanged.
 */
#include "geometry/joining/GapMidpoints.h"

#include "geometry/contour/ArcOrLineVisitors.h"
#include "geometry/contour/NegligibleLength.h"
#include "geometry/contour/qxArcCreator.h"
#include "geometry/core/qxVectorAngles.h"
#include "geometry/joining/NearlyFullArc.h"

namespace cadcam {
namespace {

template<class T> using Element = misc::qxAutoPointer<qx2dGeometry<T>>;

template<class T>
Element<T> MakeCircle(const qx2dArc<T>& arc, const qxTPoint2d<T>& middle, const qxTPoint2d<T>& end) {
    const bool isPoint = std::abs(arc.GetSweepAngle()) <= qxTraits<T>::Eps;
    // The middle of a nearly full arc lies opposite its ends, so the new centre is halfway
    // between. For radius 1 around (0, 0) from 5 to 355 degrees, middle (-1, 0) and joint (0.996,
    // 0) give centre (-0.002, 0) and radius 0.998.
    const qxTPoint2d<T> center = isPoint ? arc.GetCenter() : (middle + end) / T(2), toEnd = end - center;
    const T sweep = isPoint ? 0 : arc.IsClockwise() ? -360 : 360;
    return Element<T>(new qx2dArc<T>(center, toEnd.Length(), GetDirectionAngleDeg(toEnd), sweep, end, end));
}

// Whether rounding alone could have moved the middle point off the chord.
template<class T>
bool IsFlat(const qxTPoint2d<T>& start, const qxTPoint2d<T>& middle, const qxTPoint2d<T>& end) {
    const qxTPoint2d<T> chord = end - start;
    // The cross product is the height of the middle over the chord times the chord's length. So
    // that height is compared with Eps times the summed distances of both ends from the origin, as
    // rounding grows with the coordinates.
    return std::abs(Cross(middle - start, chord)) <=
           qxTraits<T>::Eps * (start.Length() + end.Length()) * chord.Length();
}

template<class T>
Element<T> ReconstructArc(const qx2dArc<T>& arc, const qxTPoint2d<T>& start, const qxTPoint2d<T>& end) {
    const qxTPoint2d<T> middle = qxGeometryEvaluator::GetPointFromParameter(arc, T(0.5));
    if (start == end) return MakeCircle(arc, middle, end);
    const T chord = (arc.GetEndPoint() - arc.GetStartPoint()).Length();
    // The gap can be so wide that a short arc now ends before its middle.
    const bool isPassed = std::abs(arc.GetSweepAngle()) <= 90 && Dot(start - middle, end - middle) > 0;
    // On an arc of at most 90 degrees the middle sees the old ends at 135 degrees or more, so a
    // positive dot product means that an end has moved past it. Beyond 180 degrees that angle is
    // acute anyway, hence the limit.
    if (std::abs(chord - arc.GetLength()) <= qxTraits<T>::Eps || IsFlat(start, middle, end) || isPassed)
        return Element<T>(new qx2dLine<T>(start, end));
    // Copying avoids the rounding of a needless three-point construction. The tests above come
    // first, so even an unmoved arc can turn into a line.
    if (start == arc.GetStartPoint() && end == arc.GetEndPoint()) return Element<T>(new qx2dArc<T>(arc));
    return Element<T>(qxArcCreator::CreateArcThroughPoints(start, middle, end));
}

} // namespace

template<class T>
misc::qxAutoPointer<qx2dGeometry<T>> ReconstructGeometry(const qx2dGeometry<T>& element,
                                                         const qxTPoint2d<T>& newStart,
                                                         const qxTPoint2d<T>& newEnd) {
    qx2dArcOrLineConstVisitor<T> kind;
    element.AcceptVisitor(kind);
    return kind.arc ? ReconstructArc(*kind.arc, newStart, newEnd)
                    : Element<T>(new qx2dLine<T>(newStart, newEnd));
}

template<class T>
void AppendReconstructed(const qx2dGeometry<T>& element, const qxTPoint2d<T>& start, const qxTPoint2d<T>& end,
                         qx2dContour<T>& output) {
    qx2dArcOrLineConstVisitor<T> kind;
    element.AcceptVisitor(kind);
    const bool isMoved = start != element.GetStartPoint() || end != element.GetEndPoint();
    // Equal new ends are left to MakeCircle, and an unmoved circle needs no split. Of the two
    // halves only the outer ends are moved.
    if (kind.arc && isMoved && start != end &&
        (IsNearlyFullArc(*kind.arc) || element.GetStartPoint() == element.GetEndPoint())) {
        const auto [first, second] = HalveArc(*kind.arc);
        output.AddGeometry(ReconstructArc(first, start, first.GetEndPoint()));
        output.AddGeometry(ReconstructArc(second, second.GetStartPoint(), end));
    } else {
        output.AddGeometry(ReconstructGeometry(element, start, end));
    }
}

template<class T> qx2dContour<T> ReconstructWithGapMidpoints(const qx2dContour<T>& contour, T tolerance) {
    const qxTPoint2d<T>&contourStart = contour.GetStartPoint(), &contourEnd = contour.GetEndPoint();
    const bool isClosed = SquaredDistance(contourStart, contourEnd) <= tolerance * tolerance;
    const qxTPoint2d<T> closingJoint = (contourEnd + contourStart) / T(2);

    qx2dContour<T> output;
    qxTPoint2d<T> start = isClosed ? closingJoint : contourStart;
    const auto& elements = contour.GetElements();
    for (auto element = elements.begin(), next = element; element != elements.end(); element = next) {
        ++next;
        // Ends at (1, 0) and (1.2, 0) meet at (1.1, 0). A closed contour of one element gets
        // closingJoint on both sides, so that an arc goes to MakeCircle.
        const qxTPoint2d<T> end = next != elements.end()
                                      ? ((*element)->GetEndPoint() + (*next)->GetStartPoint()) / T(2)
                                  : isClosed ? closingJoint
                                             : contourEnd;
        AppendReconstructed<T>(**element, start, end, output);
        start = end;
    }
    return output;
}

template<class T>
std::vector<qx2dContour<T>> ReconstructAndDropNegligible(const std::vector<qx2dContour<T>>& contours,
                                                         T tolerance) {
    std::vector<qx2dContour<T>> kept;
    for (const qx2dContour<T>& contour : contours) {
        qx2dContour<T> reconstructed = ReconstructWithGapMidpoints(contour, tolerance);
        // Tested after the rebuilding, which can shrink a contour: a lone line of length 0.05 with
        // tolerance 0.1 counts as closed and collapses to its midpoint.
        if (!IsContourLengthNegligible(reconstructed, tolerance)) kept.push_back(std::move(reconstructed));
    }
    return kept;
}

#define QX_PRECISION(T)                                                                                      \
    template misc::qxAutoPointer<qx2dGeometry<T>> ReconstructGeometry(                                       \
        const qx2dGeometry<T>&, const qxTPoint2d<T>&, const qxTPoint2d<T>&);                                 \
    template void AppendReconstructed(const qx2dGeometry<T>&, const qxTPoint2d<T>&, const qxTPoint2d<T>&,    \
                                      qx2dContour<T>&);                                                      \
    template qx2dContour<T> ReconstructWithGapMidpoints(const qx2dContour<T>&, T);                           \
    template std::vector<qx2dContour<T>> ReconstructAndDropNegligible(const std::vector<qx2dContour<T>>&, T);
QX_PRECISION(float)
QX_PRECISION(double)

} // namespace cadcam
