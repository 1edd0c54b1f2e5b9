/*
 * Implements the plane elements, which are point, line, arc and polyline, and the contour that
 * chains them. Ends and boxes come back as references to members: an arc works them out on demand,
 * keeps them and marks them stale when its numbers change, while line and contour do so for their
 * boxes. Arcs store angles in degrees and their direction as a flag, which the getters for start,
 * end and sweep have to take into account. A contour holds its elements by pointer, asks them for
 * boxes and lengths, and edits its list through EditElements.
 */
#include "geometry/core/qx2dGeometry.h"

#include "geometry/core/ContourSteps.h"
#include "geometry/core/qxScalarMath.h"
#include "misc/src/AngleFunctions.h"

#include <string>

namespace cadcam {

using namespace detail_;

// Made from the point at each call, so there is no flag to set when the point changes.
template<class T> const qx2dBoundingBox<T>& qx2dPoint<T>::GetBoundingBox() const {
    return StoreIfDifferent(mBox, {mPoint, mPoint});
}
template<class T> const qxTPoint2d<T>& qx2dPoint<T>::GetStartPoint() const {
    return mPoint;
}
template<class T> const qxTPoint2d<T>& qx2dPoint<T>::GetEndPoint() const {
    return mPoint;
}
template<class T> bool qx2dPoint<T>::IsValid(T) const {
    return true;
}
template<class T> T qx2dPoint<T>::GetLength() const {
    return 0;
}

// Whoever changes an end has to set the flag, or the old box is returned. Though const, the call
// writes to members when the box is stale.
template<class T> const qx2dBoundingBox<T>& qx2dLine<T>::GetBoundingBox() const {
    if (mBoxStale) {
        mBox = {mStart, mEnd};
        mBoxStale = false;
    }
    return mBox;
}
template<class T> const qxTPoint2d<T>& qx2dLine<T>::GetStartPoint() const {
    return mStart;
}
template<class T> const qxTPoint2d<T>& qx2dLine<T>::GetEndPoint() const {
    return mEnd;
}
template<class T> bool qx2dLine<T>::IsValid(T) const {
    return true;
}
template<class T> T qx2dLine<T>::GetLength() const {
    return (mEnd - mStart).Length();
}
// The box of two swapped ends is the same, so the flag can stay.
template<class T> void qx2dLine<T>::Reverse() {
    std::swap(mStart, mEnd);
}

// Takes the end points twice, as numbers and as points. They have to agree within the tolerance,
// and then the given points win over the computed ones.
template<class T>
qx2dArc<T>::qx2dArc(const qxTPoint2d<T>& center, T radius, T startDeg, T sweepDeg,
                    const qxTPoint2d<T>& expectedStart, const qxTPoint2d<T>& expectedEnd)
    : qx2dArc(center, radius, startDeg, sweepDeg) {
    // Grows with the size of the coordinates, as rounding does. The 1 keeps it above zero for a
    // tiny arc near the origin.
    const T tolerance =
        (center.Length() + expectedStart.Length() + 2 * radius + expectedEnd.Length() + 1) * qxTraits<T>::Eps;
    const auto agree = [tolerance](const qxTPoint2d<T>& a, const qxTPoint2d<T>& b) {
        return SquaredDistance(a, b) <= tolerance * tolerance;
    };
    // Reads the members directly, so it relies on the delegated constructor having filled them.
    if (!agree(mStart, expectedStart) || !agree(mEnd, expectedEnd))
        throw misc::qxException(
            0, misc::qxstring("cadcam::qx2dArc<" + std::string(qxTraits<T>::Word) +
                              ">::qx2dArc: Arc end points are in conflict with other data."));
    mStart = expectedStart;
    mEnd = expectedEnd;
    // The box was made from the computed ends and has to follow the given ones. The flags of the
    // ends stay down, otherwise FillCaches would compute the points again and overwrite them.
    mBoxStale = true;
    FillCaches();
}

// Derives the radius and the angles from the points. The points need not lie at exactly the same
// distance from the centre, as the mean of both distances becomes the radius.
template<class T>
qx2dArc<T>::qx2dArc(const qxTPoint2d<T>& center, const qxTPoint2d<T>& start, const qxTPoint2d<T>& end,
                    bool clockwise) {
    const auto angleOf = [](const qxTPoint2d<T>& v) {
        // Brings the result, from -180 to 180, into the range from 0 to 360: -90 becomes 270.
        const T angle = mathdef::Atan2(v.y, v.x) * qxTraits<T>::RadToDeg;
        return angle < 0 ? angle + 360 : angle;
    };
    const T startRadius = (start - center).Length(), endRadius = (end - center).Length(),
            radius = (startRadius + endRadius) / 2;
    const T tolerance = (center.Length() + start.Length() + 2 * radius + end.Length() + 1) * qxTraits<T>::Eps;
    // Both distances are off the mean by half their difference: for 10 and 10.2 the mean is 10.1
    // and each is off by 0.1.
    if (std::abs(startRadius - radius) > tolerance || std::abs(endRadius - radius) > tolerance)
        throw misc::qxException(
            0, "Provided start/end points to Arc constructor are in different distance from center.");
    const T startAngle = angleOf(start - center);
    // The plain difference may have the wrong sign for the direction asked for. From 350 to 10 it
    // is -340: right for clockwise, while counter-clockwise it becomes 20.
    T sweep = angleOf(end - center) - startAngle;
    if (clockwise && sweep >= 0) sweep -= 360;
    if (!clockwise && sweep < 0) sweep += 360;
    Set(center, radius, startAngle, sweep);
    // Has to come after Set, which fills the ends from rounded angles. Neighbouring elements can
    // thus meet in exactly the same point.
    mStart = start;
    mEnd = end;
    mBoxStale = true;
    FillCaches();
}

// Copies the caches together with their flags, so a filled arc stays filled. As the members are
// listed by hand, a new one has to be added here too.
template<class T>
qx2dArc<T>::qx2dArc(const qx2dArc& o)
    : qx2dGeometry<T>(o), mCenter(o.mCenter), mStart(o.mStart), mStartStale(o.mStartStale), mEnd(o.mEnd),
      mEndStale(o.mEndStale), mBox(o.mBox), mBoxStale(o.mBoxStale), mReversed(o.mReversed) {
    mRadius.Set(o.mRadius.Get());
    mStartAngle.Set(o.mStartAngle.Get());
    mSweepAngle.Set(o.mSweepAngle.Get());
}

template<class T> void qx2dArc<T>::Set(const qxTPoint2d<T>& center, T radius, T startDeg, T sweepDeg) {
    mRadius.Check(radius); // all of them before anything changes
    mStartAngle.Check(startDeg);
    mSweepAngle.Check(sweepDeg);
    // Has to precede FillCaches, which skips whatever is not marked. Points given to a constructor
    // are lost here and replaced by computed ones.
    MarkStale();
    mCenter = center;
    mRadius.Set(radius);
    mStartAngle.Set(startDeg);
    mSweepAngle.Set(sweepDeg);
    // The new angles already follow the direction of travel, so an earlier reversal must not turn
    // them round.
    mReversed = false;
    FillCaches();
}

// A reversed arc starts where the stored one ends: a stored start of 350 with a sweep of 20 gives
// 370, wrapped to 10.
template<class T> T qx2dArc<T>::GetStartAngle() const {
    if (!mReversed) return mStartAngle.Get();
    T angle = mStartAngle.Get() + mSweepAngle.Get();
    return mStartAngle.Check(misc::WrapAngle360(angle));
}

// Only the sign changes with the direction: 30 with a sweep of 60, once reversed, reads as 90 with
// -60.
template<class T> T qx2dArc<T>::GetSweepAngle() const {
    return mSweepAngle.Check(mReversed ? -mSweepAngle.Get() : mSweepAngle.Get());
}

// Accepts angles beyond the sweep and beyond one turn; GetBoundingBox and the end points make use
// of that.
template<class T> qxTPoint2d<T> qx2dArc<T>::PointAt(T angleDeg) const {
    return mCenter + qxTPoint2d<T>(mathdef::CosDeg(angleDeg), mathdef::SinDeg(angleDeg)) * mRadius.Get();
}

// After this, const calls only read the caches until something marks them stale again.
template<class T> void qx2dArc<T>::FillCaches() const {
    GetBoundingBox(); // asks for both end points
}

// A full circle ends where it starts, to the bit.
template<class T> const qxTPoint2d<T>& qx2dArc<T>::GetStartPoint() const {
    if (mStartStale) {
        const T start = mStartAngle.Get(), sweep = mSweepAngle.Get();
        // The sum is not wrapped, as PointAt takes 370 as well as 10. For a full circle the sum is
        // avoided, since its point could differ from that of the start by rounding.
        mStart = PointAt(mReversed && std::abs(sweep) != 360 ? start + sweep : start);
        mStartStale = false;
    }
    return mStart;
}

template<class T> const qxTPoint2d<T>& qx2dArc<T>::GetEndPoint() const {
    if (mEndStale) {
        const T start = mStartAngle.Get(), sweep = mSweepAngle.Get();
        // Mirrors the choice in GetStartPoint; the two conditions have to be changed together, or
        // a full circle no longer closes exactly.
        mEnd = PointAt(mReversed || std::abs(sweep) == 360 ? start : start + sweep);
        mEndStale = false;
    }
    return mEnd;
}

// The ends, and the points at the quarter turns between them.
template<class T> const qx2dBoundingBox<T>& qx2dArc<T>::GetBoundingBox() const {
    if (mBoxStale) {
        mBox = {GetStartPoint(), GetEndPoint()};
        // Goes through the getters, which respect the reversal, and not through the stored angles.
        const T start = GetStartAngle(), end = start + GetSweepAngle();
        const auto [low, high] = std::minmax({start, end});
        // With a start from 0 to 360 and at most one turn either way, the end lies between -360
        // and 720. From 30 with a sweep of 100 only 90 lies strictly between, so the topmost point
        // is added. Quarter turns at the ends themselves are already in the box.
        for (T angle = -360; angle <= 720; angle += 90)
            if (low < angle && angle < high) mBox.Add(PointAt(angle));
        mBoxStale = false;
    }
    return mBox;
}

template<class T> bool qx2dArc<T>::IsValid(T) const {
    return true;
}

// Positive for clockwise arcs too: radius 2 and a sweep of -90 give about 3.14.
template<class T> T qx2dArc<T>::GetLength() const {
    return std::abs(mSweepAngle.Get()) * (mRadius.Get() * qxTraits<T>::DegToRad);
}

// The stored angles stay, so reversing twice restores the arc without rounding. The flags travel
// with their points, because one end may be filled while the other is stale. The box covers the
// same curve and remains valid.
template<class T> void qx2dArc<T>::Reverse() {
    mReversed = !mReversed;
    std::swap(mStart, mEnd);
    std::swap(mStartStale, mEndStale);
}

// Worked out from the points at each call, with no stale flag, so a loop does well to ask once.
template<class T> const qx2dBoundingBox<T>& qx2dPolyLine<T>::GetBoundingBox() const {
    return StoreIfDifferent(mBox, GetBoxOfPoints<qx2dBoundingBox<T>>(mPoints));
}
template<class T> const qxTPoint2d<T>& qx2dPolyLine<T>::GetStartPoint() const {
    return GetEndOfPolyLine(mPoints, true);
}
template<class T> const qxTPoint2d<T>& qx2dPolyLine<T>::GetEndPoint() const {
    return GetEndOfPolyLine(mPoints, false);
}
// A single point is enough, and the tolerance plays no part.
template<class T> bool qx2dPolyLine<T>::IsValid(T) const {
    return !mPoints.empty();
}
template<class T> T qx2dPolyLine<T>::GetLength() const {
    return GetLengthOfPolyLine<T>(mPoints);
}
template<class T> void qx2dPolyLine<T>::Reverse() {
    std::reverse(mPoints.begin(), mPoints.end());
}
template<class T> void qx2dPolyLine<T>::AddPointIfDistinct(const qxTPoint2d<T>& point) {
    AddDistinctPoint<T>(mPoints, point);
}
template<class T> bool qx2dPolyLine<T>::IsClosed() const {
    return IsPolyLineClosed(mPoints);
}
template<class T> void qx2dPolyLine<T>::Close() {
    ClosePolyLine<T>(mPoints);
}
// Makes another point of a closed line its first. The iterator has to belong to this line's
// points, since only the end iterator is recognised and refused.
template<class T> void qx2dPolyLine<T>::SetBegin(typename std::vector<qxTPoint2d<T>>::iterator position) {
    const auto fail = [](const char* text) {
        throw misc::qxException(0, std::string("cadcam::qx2dPolyLine<") + qxTraits<T>::Word +
                                       ">::SetBegin: " + text);
    };
    if (!IsClosed()) fail("Can't cycle begin point on open polyline.");
    if (position == mPoints.end()) fail("Invalid input iterator");
    detail_::RotateClosedPolyLine(mPoints, position);
}
template<class T>
typename std::vector<qxTPoint2d<T>>::iterator
qx2dPolyLine<T>::RemovePoint(typename std::vector<qxTPoint2d<T>>::iterator position) {
    // Erasing at the end iterator would be undefined. The iterator returned points behind the
    // removed point, so a loop can go on with it; older ones from that position on are invalid.
    if (position == mPoints.end())
        throw misc::qxException(0, std::string("cadcam::qx2dPolyLine<") + qxTraits<T>::Word +
                                       ">::RemovePoint: End point can't be removed");
    return mPoints.erase(position);
}
template<class T> void qx2dPolyLine<T>::RemovePoint(std::size_t index) {
    // An index equal to the size is refused too, as it would name the end.
    if (index >= mPoints.size())
        throw misc::qxException(0, std::string("cadcam::qx2dPolyLine<") + qxTraits<T>::Word +
                                       ">::RemovePoint: Index of point to remove is out of range");
    mPoints.erase(mPoints.begin() + std::ptrdiff_t(index));
}
template<class T>
std::vector<qx2dPolyLine<T>> qx2dPolyLine<T>::CopyDeep(const std::vector<qx2dPolyLine>& sources) {
    return CopyEach(sources);
}

template<class T> qx2dContour<T>::qx2dContour(const qx2dPolyLine<T>& polyLine) {
    detail_::AppendSegments<qx2dPoint<T>, qx2dLine<T>>(mElements, polyLine.GetPoints());
}
// Copies the elements themselves through the visitor, not just the pointers. The box goes along
// with its flag, since equal elements have an equal box.
template<class T>
qx2dContour<T>::qx2dContour(const qx2dContour& o) : qx2dGeometry<T>(o), mBox(o.mBox), mBoxStale(o.mBoxStale) {
    qxGeometryCopy::qx2dGeometryCopyVisitor<T, misc::qxAutoPointer> visitor;
    AppendCopies(mElements, o.mElements, visitor);
}
template<class T>
qx2dContour<T>::qx2dContour(const qx2dContour& o,
                            qxGeometryCopy::qx2dGeometryCopyVisitor<T, misc::qxAutoPointer>& visitor) {
    AppendCopies(mElements, o.mElements, visitor);
}
// Takes over the other's pointers without copying the elements. Splicing a list into itself is
// undefined, so the nodes come from a local copy, which also leaves the other contour's list as it
// was.
template<class T> void qx2dContour<T>::AppendContour(const qx2dContour& other) {
    Elements shared = other.mElements; // the other may be this one
    EditElements().splice(mElements.end(), shared);
}
template<class T> const qx2dBoundingBox<T>& qx2dContour<T>::GetBoundingBox() const {
    if (mBoxStale) {
        // Gathered in a local first: if an element throws, the member and its flag stay as they
        // were.
        qx2dBoundingBox<T> box;
        for (const auto& element : mElements) box.Add(element->GetBoundingBox());
        mBox = box;
        mBoxStale = false;
    }
    return mBox;
}
template<class T> const qxTPoint2d<T>& qx2dContour<T>::GetStartPoint() const {
    return GetEndOfContour(mElements, true);
}
template<class T> const qxTPoint2d<T>& qx2dContour<T>::GetEndPoint() const {
    return GetEndOfContour(mElements, false);
}
template<class T> bool qx2dContour<T>::IsValid(T tolerance) const {
    return IsContourValid(mElements, tolerance);
}
template<class T> T qx2dContour<T>::GetLength() const {
    T length = 0;
    for (const auto& element : mElements) length += element->GetLength();
    return length;
}
// An empty contour is left alone, without asking for EditElements.
template<class T> void qx2dContour<T>::Reverse() {
    qxGeometryCopy::qx2dGeometryCopyVisitor<T, misc::qxAutoPointer> copier;
    if (!mElements.empty()) ReverseContour(EditElements(), copier);
}
template<class T> bool qx2dContour<T>::IsClosed() const {
    if (mElements.empty()) throw qxcadcamException(ContourNotClosable);
    // Exact on purpose in both parts. The ends of a full circle can pass, because the arc computes
    // both from one angle.
    return IsValid(0) && GetStartPoint() == GetEndPoint();
}
template<class T> bool qx2dContour<T>::IsClosed(T tolerance) const {
    if (mElements.empty()) throw qxcadcamException(ContourNotClosable);
    // Compares squares and so needs no root: with a tolerance of 0.01 a gap of (0.003, 0.004)
    // gives 0.000025 against 0.0001 and counts as closed. The tolerance applies to the validity of
    // the chain as well.
    return IsValid(tolerance) && SquaredDistance(GetEndPoint(), GetStartPoint()) <= tolerance * tolerance;
}
template<class T>
std::vector<qx2dContour<T>> qx2dContour<T>::CopyDeep(const std::vector<qx2dContour>& sources) {
    return CopyEach(sources);
}

// The members above are defined in this source only, so they have to be instantiated here for the
// scalar types that other sources use.
QX_2D_ELEMENTS(, float)
QX_2D_ELEMENTS(, double)

} // namespace cadcam
