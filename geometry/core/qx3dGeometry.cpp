/*
 * Supplies the out-of-line members of the 3D elements and two functions that cut lines into short
 * steps. The arc constructor checks its data once; after that sweep, length and box read the arc
 * as traversed, so a reversal needs no change to the stored vectors. Lines, arcs and contours
 * measure their box only when it is stale, while points and polylines work it out on each query.
 * Contours get their box and length by asking each element through the base class. The
 * instantiations at the end must follow all definitions, since they only cover what has been
 * defined by then.
 */
#include "geometry/core/qx3dGeometry.h"

#include "geometry/core/ContourSteps.h"
#include "geometry/core/qxScalarMath.h"

#include <cmath>
#include <limits>
#include <numbers>

namespace cadcam {

using namespace detail_;

namespace {

// The arc constructor throws this for unequal radii and also for an end point that lies too far
// from its vector.
constexpr std::uint32_t ArcRadiiDiffer = 2021;

} // namespace

template<class T> const qx3dBoundingBox<T>& qx3dPoint<T>::GetBoundingBox() const {
    // The box is built from mPoint on each call, because SetPoint raises no flag.
    return StoreIfDifferent(mBox, {mPoint, mPoint});
}
template<class T> const qxTPoint3d<T>& qx3dPoint<T>::GetStartPoint() const {
    return mPoint;
}
template<class T> const qxTPoint3d<T>& qx3dPoint<T>::GetEndPoint() const {
    return mPoint;
}
template<class T> bool qx3dPoint<T>::IsValid(T) const {
    return true;
}
template<class T> T qx3dPoint<T>::GetLength() const {
    return 0;
}

template<class T> const qx3dBoundingBox<T>& qx3dLine<T>::GetBoundingBox() const {
    if (mBoxStale) {
        mBox = {mStart, mEnd};
        mBoxStale = false;
    }
    return mBox;
}
template<class T> const qxTPoint3d<T>& qx3dLine<T>::GetStartPoint() const {
    return mStart;
}
template<class T> const qxTPoint3d<T>& qx3dLine<T>::GetEndPoint() const {
    return mEnd;
}
template<class T> bool qx3dLine<T>::IsValid(T) const {
    return true;
}
template<class T> T qx3dLine<T>::GetLength() const {
    return (mStart - mEnd).Length();
}
template<class T> void qx3dLine<T>::Reverse() {
    // Swapping the ends leaves the extent unchanged, so a cached box stays right and the flag is
    // not raised.
    std::swap(mStart, mEnd);
}

template<class T>
qx3dArc<T>::qx3dArc(const qxTPoint3d<T>& center, const qxTPoint3d<T>& startVector,
                    const qxTPoint3d<T>& endVector, const qxTPoint3d<T>& normal,
                    const qxTPoint3d<T>& startPoint, const qxTPoint3d<T>& endPoint, T tolerance)
    : mCenter(center), mStartVector(startVector), mEndVector(endVector), mNormal(normal) {
    // The radius is the length of the start vector; the end vector must match it within the
    // tolerance below.
    const T radius = startVector.Length(),
            largest = std::max({std::abs(center.x), std::abs(center.y), std::abs(center.z)});
    // Rounding error grows with the size of the coordinates, so the tolerance gets a floor that
    // grows with them. For a radius of 10 and a largest center coordinate of 989 the floor is 1000
    // * Eps, even if the caller passes 0. The added 1 keeps it from vanishing for a tiny arc near
    // the origin.
    tolerance = std::max((radius + largest + 1) * qxTraits<T>::Eps, tolerance);
    // The lambda copies the tolerance, so it must be created after the floor has been applied. It
    // compares squares to save a root.
    const auto agree = [tolerance](const qxTPoint3d<T>& a, const qxTPoint3d<T>& b) {
        return SquaredDistance(a, b) <= tolerance * tolerance;
    };
    if (std::abs(radius - endVector.Length()) > tolerance || !agree(center + startVector, startPoint) ||
        !agree(center + endVector, endPoint))
        throw qxcadcamException(ArcRadiiDiffer);
    // Keeps the given points instead of center plus vector, so that callers get back exactly the
    // coordinates they passed, without a rounding difference. Clearing the flags stops the getters
    // from computing over them.
    mStart = startPoint;
    mEnd = endPoint;
    mStartStale = mEndStale = false;
}

template<class T> const qxTPoint3d<T>& qx3dArc<T>::GetStartPoint() const {
    if (mStartStale) {
        mStart = mCenter + StartVector();
        mStartStale = false;
    }
    return mStart;
}
template<class T> const qxTPoint3d<T>& qx3dArc<T>::GetEndPoint() const {
    if (mEndStale) {
        mEnd = mCenter + EndVector();
        mEndStale = false;
    }
    return mEnd;
}
template<class T> bool qx3dArc<T>::IsValid(T) const {
    return true;
}

// A cross product's length is never negative, so atan2 yields 0 to 180 degrees; the side of the
// normal then decides between that angle and the rest of the circle. From (1,0,0) to (0,1,0) the
// cross product is (0,0,1): with normal (0,0,1) the sweep is 90, with (0,0,-1) it is 270. Only the
// sign of the last dot product counts, so the normal need not have unit length.
template<class T> T qx3dArc<T>::GetSweepAngleDeg() const {
    const qxTPoint3d<T> across = Cross(StartVector(), EndVector());
    const T along = Dot(StartVector(), EndVector());
    const T angle = along != 0 ? std::atan2(across.Length(), along) * qxTraits<T>::RadToDeg : T(90);
    return Dot(Normal(), across) < 0 ? 360 - angle : angle;
}

// Radius times the sweep in radians: a radius of 2 over 90 degrees gives pi.
template<class T> T qx3dArc<T>::GetLength() const {
    return StartVector().Length() * GetSweepAngleDeg() * qxTraits<T>::DegToRad;
}

// Only the flag and the cached ends change. The private accessors then swap the vectors and negate
// the normal, which flips the cross product and the normal together, so sweep and length stay the
// same. The curve covers the same points, so the box stays valid. The stale flags are swapped with
// the points they describe.
template<class T> void qx3dArc<T>::Reverse() {
    mReversed = !mReversed;
    std::swap(mStart, mEnd);
    std::swap(mStartStale, mEndStale);
}

// Along each axis the arc runs as s cos t + w sin t, which has its extremes half a turn apart.
template<class T> const qx3dBoundingBox<T>& qx3dArc<T>::GetBoundingBox() const {
    if (!mBoxStale) return mBox;
    constexpr T pi = std::numbers::pi_v<T>;
    // Everything up to the last step is measured from the center, beginning with the two ends.
    qx3dBoundingBox<T> extent(mStartVector, mEndVector);
    qxTPoint3d<T> axis = Normal();
    // With a unit axis and a start vector at right angles to it, w is as long as s; otherwise the
    // extremes would be scaled wrongly. Normal() returns a copy, so the stored normal keeps its
    // length.
    axis.Normalize();
    const T sweep = GetSweepAngleDeg() * qxTraits<T>::DegToRad;
    const qxTPoint3d<T> s = StartVector(), w = Cross(axis, s);
    for (int k = 0; k < 3; ++k) {
        T angle = std::atan2(w[k], s[k]);
        // Moves a negative angle on by half a turn, which lands on the opposite extreme. With s[k]
        // = 0 and w[k] = -1, atan2 gives -90 degrees; the angle becomes 90 and the extreme there
        // is -1, the minimum. Either kind may come out, so widen tests both sides.
        if (angle < 0) angle += pi;
        const T extreme = T(mathdef::Cos(angle)) * s[k] + T(mathdef::Sin(angle)) * w[k];
        const auto widen = [&](T value) {
            extent.min[k] = std::min(extent.min[k], value);
            extent.max[k] = std::max(extent.max[k], value);
        };
        // An extreme counts only if the arc gets that far. A half turn from (1,0,0) about (0,0,1)
        // reaches y = 1 at 90 degrees.
        if (sweep >= angle) widen(extreme);
        // The opposite extreme lies half a turn away, kept within one turn from the start. In the
        // same half turn, y = -1 would come at 270 degrees, past the sweep of 180, so the lowest y
        // stays 0.
        if (sweep >= (angle >= pi ? angle - pi : angle + pi)) widen(-extreme);
    }
    mBox.min = mCenter + extent.min;
    mBox.max = mCenter + extent.max;
    mBoxStale = false;
    return mBox;
}

template<class T>
qx3dHelix<T>::qx3dHelix(const qxTPoint3d<T>& center, const qxTPoint3d<T>& startVector,
                        const qxTPoint3d<T>& axis, T sweepDeg, T height)
    : mCenter(center), mStartVector(startVector), mAxis(axis), mSweepDeg(sweepDeg), mHeight(height),
      mStart(center + startVector) {
    qxTPoint3d<T> unit = axis;
    unit.Normalize();
    const T angle = sweepDeg * qxTraits<T>::DegToRad;
    // Splits the start vector into a part along the axis, which rotation leaves alone, and a part
    // across it, which turns.
    const qxTPoint3d<T> along = unit * Dot(startVector, unit), across = startVector - along;
    // Rotates the part across the axis, then climbs by the height. With center 0, start vector
    // (1,0,0), axis (0,0,2), a sweep of 90 and a height of 5, the end is (0,1,5).
    mEnd = center + along + across * T(mathdef::Cos(angle)) + Cross(unit, across) * T(mathdef::Sin(angle)) +
           unit * height;
}

template<class T> const qx3dBoundingBox<T>& qx3dHelix<T>::GetBoundingBox() const {
    if (mBoxStale) throw misc::qxException(0, "Bounding box for 3d Helix not implemented");
    return mBox;
}
template<class T> const qxTPoint3d<T>& qx3dHelix<T>::GetStartPoint() const {
    return mStart;
}
template<class T> const qxTPoint3d<T>& qx3dHelix<T>::GetEndPoint() const {
    return mEnd;
}
template<class T> bool qx3dHelix<T>::IsValid(T) const {
    return true;
}
// The climb per full turn: a height of 10 over 720 degrees gives 5. The sweep is the divisor, so
// it must not be zero.
template<class T> T qx3dHelix<T>::GetPitch() const {
    return mHeight * 360 / mSweepDeg;
}
// Unrolled, one turn is the slanted side of a right triangle with the pitch and the circumference
// as its other sides; the result is that side times the number of turns. A pitch of 3 and a
// circumference of 4 give 5 per turn, so 10 for 720 degrees. GetPitch is virtual, so an override
// changes the length too.
template<class T> T qx3dHelix<T>::GetLength() const {
    const T pitch = GetPitch(), circle = 2 * std::numbers::pi_v<T> * mStartVector.Length();
    return std::sqrt(std::max(T(0), pitch * pitch + circle * circle)) * mSweepDeg / 360;
}

template<class T> const qx3dBoundingBox<T>& qx3dPolyLine<T>::GetBoundingBox() const {
    // Goes through the points on each call, since they can be edited through GetPoints() without
    // notice. Keep the result when asking repeatedly about a long polyline.
    return StoreIfDifferent(mBox, GetBoxOfPoints<qx3dBoundingBox<T>>(mPoints));
}
template<class T> const qxTPoint3d<T>& qx3dPolyLine<T>::GetStartPoint() const {
    return GetEndOfPolyLine(mPoints, true);
}
template<class T> const qxTPoint3d<T>& qx3dPolyLine<T>::GetEndPoint() const {
    return GetEndOfPolyLine(mPoints, false);
}
template<class T> bool qx3dPolyLine<T>::IsValid(T) const {
    return !mPoints.empty();
}
template<class T> T qx3dPolyLine<T>::GetLength() const {
    return GetLengthOfPolyLine<T>(mPoints);
}
template<class T> void qx3dPolyLine<T>::Reverse() {
    std::reverse(mPoints.begin(), mPoints.end());
}
template<class T> void qx3dPolyLine<T>::AddPoint(const qxTPoint3d<T>& point) {
    AddDistinctPoint<T>(mPoints, point);
}
template<class T> bool qx3dPolyLine<T>::IsClosed() const {
    return IsPolyLineClosed(mPoints);
}
template<class T> void qx3dPolyLine<T>::Close() {
    ClosePolyLine<T>(mPoints);
}
template<class T> void qx3dPolyLine<T>::SetBegin(typename std::vector<qxTPoint3d<T>>::iterator position) {
    // An open polyline has two fixed ends, so starting it elsewhere would change its shape; it is
    // refused before the position is looked at.
    if (!IsClosed()) throw misc::qxException(0, u"Can't cycle begin point on open polyline");
    // The position must be an iterator into mPoints, since comparing iterators of different
    // vectors is undefined. end() names no point and is refused.
    if (position == mPoints.end())
        throw misc::qxException(0, u"Invalid input iterator for qx3dPolyLine::SetBegin().");
    detail_::RotateClosedPolyLine(mPoints, position);
}
template<class T>
std::vector<qx3dPolyLine<T>> qx3dPolyLine<T>::CopyDeep(const std::vector<qx3dPolyLine>& sources) {
    return CopyEach(sources);
}

template<class T> qx3dContour<T>::qx3dContour(const qx3dPolyLine<T>& polyLine) {
    detail_::AppendSegments<qx3dPoint<T>, qx3dLine<T>>(mElements, polyLine.GetPoints());
}
template<class T>
qx3dContour<T>::qx3dContour(const qx3dContour& o) : qx3dGeometry<T>(o), mBox(o.mBox), mBoxStale(o.mBoxStale) {
    // The copies cover the same space as the source, so its box and flag are taken over in the
    // initializer list rather than measured again.
    qxGeometryCopy::qx3dGeometryCopyVisitor<T, misc::qxAutoPointer> visitor;
    AppendCopies(mElements, o.mElements, visitor);
}
template<class T>
qx3dContour<T>::qx3dContour(const qx3dContour& o,
                            qxGeometryCopy::qx3dGeometryCopyVisitor<T, misc::qxAutoPointer>& visitor) {
    // The box stays empty and stale here, so the first query measures the elements that the
    // caller's visitor produced.
    AppendCopies(mElements, o.mElements, visitor);
}
template<class T> const qx3dBoundingBox<T>& qx3dContour<T>::GetBoundingBox() const {
    if (mBoxStale) {
        // Collects into a local box first. If an element throws, mBox and its flag are unchanged
        // and the next query tries again.
        qx3dBoundingBox<T> box;
        for (const auto& element : mElements) box.Add(element->GetBoundingBox());
        mBox = box;
        mBoxStale = false;
    }
    return mBox;
}
template<class T> const qxTPoint3d<T>& qx3dContour<T>::GetStartPoint() const {
    return GetEndOfContour(mElements, true);
}
template<class T> const qxTPoint3d<T>& qx3dContour<T>::GetEndPoint() const {
    return GetEndOfContour(mElements, false);
}
template<class T> bool qx3dContour<T>::IsValid(T tolerance) const {
    return IsContourValid(mElements, tolerance);
}
template<class T> T qx3dContour<T>::GetLength() const {
    T length = 0;
    for (const auto& element : mElements) length += element->GetLength();
    return length;
}
template<class T> void qx3dContour<T>::Reverse() {
    qxGeometryCopy::qx3dGeometryCopyVisitor<T, misc::qxAutoPointer> copier;
    // Going through EditElements marks the box stale along with the reversal.
    ReverseContour(EditElements(), copier);
}
template<class T>
std::vector<qx3dContour<T>> qx3dContour<T>::CopyDeep(const std::vector<qx3dContour>& sources) {
    return CopyEach(sources);
}

// Places the points on the straight segment between the two ends but takes the count from
// GetLength, so the element passed in should be straight.
template<class T> qx3dPolyLine<T> qxSubdivideLine(const qx3dGeometry<T>& line, T maxStep) {
    // Written as a negation so that a NaN step is refused along with zero and negative ones.
    if (!(maxStep > 0)) throw misc::qxException(0, "The step of a subdivision must be positive");
    // Rounding up keeps the pieces within the step: length 10 with step 3 gives 4 pieces of 2.5.
    const T count = std::ceil(line.GetLength() / maxStep);
    // Must come before the cast, because converting a floating value that doesn't fit the integer
    // is undefined. The negated form also catches NaN.
    if (!(count < T(std::numeric_limits<std::int32_t>::max())))
        throw misc::qxException(0, "The step of a subdivision is too small for the line");
    const auto pieces = std::int32_t(count);
    const qxTPoint3d<T> start = line.GetStartPoint(), end = line.GetEndPoint(), whole = end - start;
    qx3dPolyLine<T> points;
    // Each point is computed from the start, so rounding errors don't add up along the line. For 4
    // pieces the fractions are 0, 0.25, 0.5 and 0.75.
    for (std::int32_t i = 0; i < pieces; ++i) points.AddPoint(start + whole * (T(i) / T(pieces)));
    // The end is added as it stands, not computed, so it is exact. A line of zero length has no
    // pieces and yields just this point.
    points.AddPoint(end);
    return points;
}

template<class T> qx3dPolyLine<T> qxSubdividePolyLine(const qx3dPolyLine<T>& polyLine, T maxStep) {
    qx3dPolyLine<T> points;
    for (auto line = polyLine.GetLinesBegin(); !(line == polyLine.GetLinesEnd()); ++line) {
        const qx3dPolyLine<T> pieces = qxSubdivideLine<T>(*line, maxStep);
        // Neighbouring segments share a corner, which ends one set of pieces and begins the next;
        // AddPoint drops the repeat.
        for (const auto& point : pieces.GetPoints()) points.AddPoint(point);
    }
    return points;
}

// The empty prefix turns the header's extern list into the actual instantiations.
QX_3D_ELEMENTS(, float)
QX_3D_ELEMENTS(, double)

} // namespace cadcam
