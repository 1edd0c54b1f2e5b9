/*
 * Rebuilds lines and arcs so that neighbouring ends are equal, not merely close. JoinEndPoints and
 * JoinContours move both sides of a small gap to its midpoint through ChangeEndPoints, while
 * AddContinuousGeometry leaves the contour's end alone and lets the new element start there. Moved
 * elements are replaced by new ones, not altered in place.
 */
#include "geometry/joining/ContinueContour.h"

#include "geometry/contour/ArcOrLineVisitors.h"
#include "geometry/core/qxGeometryCopy.h"
#include "geometry/core/qxVectorAngles.h"
#include "geometry/joining/GapMidpoints.h"

namespace cadcam::qx2dContourUtils {
namespace {

template<class T> using Element = misc::qxAutoPointer<qx2dGeometry<T>>;

// Between equal ends there is a full circle or nothing, and only the old arc tells which.
template<class T>
qx2dArc<T> ContinueArc(const qx2dArc<T>& arc, const qxTPoint2d<T>& start, const qxTPoint2d<T>& end) {
    const qxTPoint2d<T>& center = arc.GetCenter();
    if (start != end) return qx2dArc<T>(center, start, end, arc.IsClockwise());
    const qxTPoint2d<T> toStart = start - center;
    // A short arc shrinks to sweep 0, a longer one fills the circle: 10 degrees gives 0, -350
    // gives -360.
    const T sweep = std::abs(arc.GetSweepAngle()) < 180 ? 0 : arc.IsClockwise() ? -360 : 360;
    return qx2dArc<T>(center, toStart.Length(), GetDirectionAngleDeg(toStart), sweep, start, end);
}

} // namespace

template<class T>
void ChangeEndPoints(Element<T>& element, const qxTPoint2d<T>& start, const qxTPoint2d<T>& end) {
    element = ReconstructGeometry(std::as_const(*element), start, end);
}

template<class T> bool JoinEndPoints(Element<T>& first, Element<T>& second, T tolerance) {
    const qxTPoint2d<T> end = first->GetEndPoint(), start = second->GetStartPoint();
    // The added Eps keeps rounding from failing a gap of just the tolerance. When the tolerance is
    // Eps itself, it outweighs the square, so that gaps up to about the square root of Eps are
    // joined.
    if (SquaredDistance(end, start) > tolerance * tolerance + qxTraits<T>::Eps) return false;
    const qxTPoint2d<T> joint = (end + start) / T(2);
    // The only element of a contour. An arc becomes a circle at once: one through three points of which two
    // nearly coincide would lie anywhere.
    if (&first == &second) {
        ChangeEndPoints(first, joint, joint);
        return true;
    }
    ChangeEndPoints(second, joint, qxTPoint2d<T>(second->GetEndPoint()));
    ChangeEndPoints(first, qxTPoint2d<T>(first->GetStartPoint()), joint);
    return true;
}

template<class T> void JoinContours(qx2dContour<T>& contour, const qx2dContour<T>& continuation) {
    if (continuation.GetElements().empty()) return;
    // JoinEndPoints puts a new first element into this list, which must not happen to the caller's
    // continuation.
    qx2dContour<T> copy(continuation);
    // Tested from left to right: equal ends need nothing, a small gap is closed by moving both
    // ends, and only a failed join adds the line.
    if (!contour.GetElements().empty() && contour.GetEndPoint() != copy.GetStartPoint() &&
        !JoinEndPoints(contour.EditElements().back(), copy.EditElements().front(), qxTraits<T>::Eps))
        contour.AddGeometry(Element<T>(new qx2dLine<T>(contour.GetEndPoint(), copy.GetStartPoint())));
    contour.AppendContour(copy);
}

template<class T> void AddContinuousGeometry(const Element<T>& element, qx2dContour<T>& contour) {
    if (contour.GetElements().empty()) {
        contour.AddGeometry(element);
        return;
    }
    qx2dArcOrLineConstVisitor<T> kind;
    std::as_const(*element).AcceptVisitor(kind);
    const qxTPoint2d<T>&start = contour.GetEndPoint(), &contourStart = contour.GetStartPoint();
    // Taking the start point itself, not the nearby end, closes the contour exactly. If the
    // contour already ends there, ContinueArc gets equal ends and decides between a full circle
    // and nothing.
    const bool isClosing = SquaredDistance(contourStart, element->GetEndPoint()) <= qxTraits<T>::Eps2;
    const qxTPoint2d<T>& end = isClosing ? contourStart : element->GetEndPoint();
    contour.AddGeometry(kind.arc ? Element<T>(new qx2dArc<T>(ContinueArc(*kind.arc, start, end)))
                                 : Element<T>(new qx2dLine<T>(start, end)));
}

#define QX_PRECISION(T)                                                                                      \
    template void ChangeEndPoints(Element<T>&, const qxTPoint2d<T>&, const qxTPoint2d<T>&);                  \
    template bool JoinEndPoints(Element<T>&, Element<T>&, T);                                                \
    template void JoinContours(qx2dContour<T>&, const qx2dContour<T>&);                                      \
    template void AddContinuousGeometry(const Element<T>&, qx2dContour<T>&);
QX_PRECISION(float)
QX_PRECISION(double)

} // namespace cadcam::qx2dContourUtils
