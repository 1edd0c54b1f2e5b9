/*
 * Turns a profile into one level of lines and arcs with fewer joints and without lines that double
 * back. SimplifyProfile leads: it flattens nesting, removes folds in the profile's own element
 * list, then lets a visitor write a new contour, in which a pending line grows through joints
 * until an arc or a bend ends it. Folds go first because a growing line refuses to turn back. The
 * fold pass and the separate pass for horizontal lines share PairReplacement, which swaps two
 * neighbours for one line and tells the loop where to go on.
 */
#include "geometry/contour/qx2dContourUtils.h"
#include "geometry/contour/qxMinSquaredDistance.h"
#include "geometry/core/qxGeometryUtils.h"
#include "tools/profiles/ProfileElements.h"
#include "tools/profiles/RevolvedProfileSteps.h"

#include <optional>

namespace cadcam::qxRevolvedProfileNormalization {

using qxGeometryUtils::IsLine;
using namespace qxRevolvedProfileValidation;

namespace {

// The passes below look only at the direct elements of a profile, so nesting has to be dissolved
// first.
template<class T> void FlattenNested(qx2dContour<T>& profile) {
    if (HasNestedElements(profile)) profile = qx2dContourUtils::FlattenContour(profile);
}

// Measures to the segment, not to the endless line through it: beyond an end, the distance to that
// end counts.
template<class T>
T GetSquaredDistanceToLine(const qxTPoint2d<T>& point, const qxTPoint2d<T>& start, const qxTPoint2d<T>& end) {
    return qxMinSquaredDistance::SquaredDistancePointToSegment(point, start, end);
}

// A line that grows through the joints on its way. Each joint limits the directions that it may still take,
// so that the errors of many joints don't add up.
template<class T> class GrowingLine {
public:
    explicit GrowingLine(T tolerance) : mTolerance(tolerance) {}

    const qxTPoint2d<T>& GetStart() const { return mStart; }
    const qxTPoint2d<T>& GetEnd() const { return mEnd; }
    // The old limits are directions from another start and no longer apply.
    void Start(const qxTPoint2d<T>& start, const qxTPoint2d<T>& end) {
        mStart = start;
        mEnd = end;
        mIsLimited = false;
    }
    // Tests no joint and leaves the limits alone, unlike TryToGrow.
    void MoveEnd(const qxTPoint2d<T>& end) { mEnd = end; }
    // False when one of the joints would lie too far from the longer line.
    bool TryToGrow(const qxTPoint2d<T>& newEnd) {
        // The old end becomes a joint and must lie near the longer line. This also refuses a line
        // that turns back: from 0 to 10 and then to 5, the old end is 5 away from the new segment.
        if (GetSquaredDistanceToLine(mEnd, mStart, newEnd) >= mTolerance * mTolerance) return false;
        const qxTPoint2d<T> toJoint = mEnd - mStart, direction = newEnd - mStart;
        const T distance = toJoint.Length();
        // A joint nearer to the start than this limits no direction, and its sine would exceed 1.
        if (distance > mTolerance) {
            // The directions that pass the joint within the tolerance form a wedge. With a
            // tolerance of 0.01, a start at (0, 0) and a joint at (10, 0), the slopes from about
            // -0.001 to 0.001 remain.
            const T sine = mTolerance / distance, cosine = std::sqrt((1 - sine) * (1 + sine));
            const qxTPoint2d<T> across(-toJoint.y, toJoint.x);
            const qxTPoint2d<T> right = toJoint * cosine - across * sine,
                                left = toJoint * cosine + across * sine;
            // Of the old and the new bound the narrower one counts. Growing on to (20, 0.015) and
            // then to (30, 0.036), the last joint would be only 0.009 off, but the slope of 0.0012
            // leaves the wedge of the joint at (10, 0), so the line ends at (20, 0.015).
            const qxTPoint2d<T> rightmost = mIsLimited && Cross(mRight, right) < 0 ? mRight : right,
                                leftmost = mIsLimited && Cross(mLeft, left) > 0 ? mLeft : left;
            if (Cross(rightmost, direction) < 0 || Cross(direction, leftmost) < 0) return false;
            // Stored only after acceptance: when growth is refused, the caller still writes the
            // line as it was.
            mRight = rightmost;
            mLeft = leftmost;
            mIsLimited = true;
        }
        mEnd = newEnd;
        return true;
    }

private:
    const T mTolerance;
    qxTPoint2d<T> mStart, mEnd;
    bool mIsLimited = false;
    qxTPoint2d<T> mRight, mLeft; // the outermost directions that still meet every joint
};

// Writes a profile anew: without tiny elements, with one line in place of several in a row, and with lines
// that join its arcs.
template<class T> class qx2dContourSegmentsMerger : public qx2dGeometryConstVisitor<T> {
public:
    explicit qx2dContourSegmentsMerger(T tolerance) : mTolerance(tolerance), mLine(tolerance) {}

    // The visit can leave a last line pending, which Finish writes. The output is moved out, so a
    // merger serves for one profile.
    qx2dContour<T> Merge(const qx2dContour<T>& profile) {
        profile.AcceptVisitor(*this);
        if (!profile.GetElements().empty()) Finish(profile);
        return std::move(mOutput);
    }

    using qx2dGeometryConstVisitor<T>::Visit;
    void Visit(const qx2dCurve<T>&) override {
        throw misc::qxException(0, u"Merging of abstract qx2dCurve is not implemented.");
    }
    void Visit(const qx2dPolyLine<T>& polyLine) override {
        const auto& points = polyLine.GetPoints();
        for (std::size_t i = 1; i < points.size(); ++i) AddLine(points[i - 1], points[i]);
    }
    void Visit(const qx2dContour<T>& contour) override {
        // Nested contours write to the same output, which therefore has one level.
        for (const auto& element : contour.GetElements()) std::as_const(*element).AcceptVisitor(*this);
    }
    void Visit(const qx2dArc<T>& arc) override {
        const auto& start = arc.GetStartPoint();
        // Comes before the size test, so that a waiting point is led even to an arc that is then
        // dropped.
        LeadPointTo(start);
        if (HasDegeneratedSegments<T>(arc, mTolerance)) return;
        if (mIsPending) {
            // A line that ends near the arc is shifted to meet it exactly. A wider gap gets a line
            // of its own below.
            if (IsNear(start, mLine.GetEnd())) mLine.MoveEnd(start);
            FlushPendingLine();
        }
        if (!mOutput.GetElements().empty()) Append(mOutput.GetEndPoint(), start);
        mOutput.AddGeometry(misc::MakeAuto<qx2dArc<T>>(arc));
    }
    void Visit(const qx2dLine<T>& line) override { AddLine(line.GetStartPoint(), line.GetEndPoint()); }
    // A point becomes the end of a line from wherever the chain has got to. With nothing before
    // it, it waits as a line of zero length.
    void Visit(const qx2dPoint<T>& point) override {
        const auto& position = point.GetPoint();
        if (mIsPending)
            AddLine(mLine.GetEnd(), position);
        else if (!mOutput.GetElements().empty())
            AddLine(mOutput.GetEndPoint(), position);
        else
            StartLine(position, position);
    }

private:
    void AddLine(const qxTPoint2d<T>& start, const qxTPoint2d<T>& end) {
        LeadPointTo(start);
        // A tiny line isn't written, but a pending line takes over its end.
        if ((end - start).Length() <= mTolerance) {
            if (mIsPending) mLine.MoveEnd(end);
        } else if (!mIsPending) {
            // Starting at the output's end bridges what was dropped in between. After an arc to
            // (5, 0) and a tiny line to (5, 0.001), a line on to (5, 10) is written from (5, 0).
            StartLine(mOutput.GetElements().empty() ? start : mOutput.GetEndPoint(), end);
        } else if (!IsNear(start, mLine.GetEnd()) || !mLine.TryToGrow(end)) {
            FlushPendingLine();
            StartLine(start, end);
        }
    }
    // A point at the beginning waits for the element that it leads to.
    void LeadPointTo(const qxTPoint2d<T>& start) {
        // Equal ends are the mark of a waiting point, hence the exact comparison.
        if (mIsPending && mLine.GetStart() == mLine.GetEnd()) mLine.MoveEnd(start);
    }
    void StartLine(const qxTPoint2d<T>& start, const qxTPoint2d<T>& end) {
        mLine.Start(start, end);
        mIsPending = true;
    }
    void FlushPendingLine() {
        Append(mLine.GetStart(), mLine.GetEnd());
        mIsPending = false;
    }
    void Finish(const qx2dContour<T>& profile) {
        const bool isEmpty = mOutput.GetElements().empty();
        if (mIsPending) {
            // The last line is led to the first point exactly. The first and last line aren't
            // merged, so a profile that starts in the middle of a line keeps that joint.
            if (!isEmpty && profile.IsClosed(mTolerance)) mLine.MoveEnd(mOutput.GetStartPoint());
            FlushPendingLine();
        } else if (!isEmpty && profile.IsClosed()) {
            // Without a pending line the output ends in an arc, and tiny elements dropped after it
            // may have left a gap to the start.
            Append(mOutput.GetEndPoint(), mOutput.GetStartPoint());
        }
    }
    void Append(const qxTPoint2d<T>& start, const qxTPoint2d<T>& end) {
        // Drops only lines of zero length. A bridge shorter than the tolerance is written, which
        // SimplifyProfile looks for afterwards.
        if (start != end) mOutput.AddGeometry(misc::MakeAuto<qx2dLine<T>>(start, end));
    }
    bool IsNear(const qxTPoint2d<T>& a, const qxTPoint2d<T>& b) const {
        return SquaredDistance(a, b) <= mTolerance * mTolerance;
    }

    const T mTolerance;
    qx2dContour<T> mOutput;
    GrowingLine<T> mLine;
    bool mIsPending = false; // the line isn't written yet
};

// Whether one line lies on the other, so that a chain which holds both runs back over itself.
template<class T>
bool IsPointWithinExtent(const qxTPoint2d<T>& p, const qxTPoint2d<T>& a, const qxTPoint2d<T>& b,
                         T tolerance) {
    const auto isWithin = [tolerance](T value, T end1, T end2) {
        return std::min(end1, end2) - tolerance <= value && value <= std::max(end1, end2) + tolerance;
    };
    return isWithin(p.x, a.x, b.x) || isWithin(p.y, a.y, b.y);
}
template<class T>
bool AreLinesOverlapping(const qx2dGeometry<T>& first, const qx2dGeometry<T>& second, T tolerance) {
    const auto &a0 = first.GetStartPoint(), &a1 = first.GetEndPoint(), &b0 = second.GetStartPoint(),
               &b1 = second.GetEndPoint();
    const auto isNear = [tolerance](const auto& point, const auto& start, const auto& end) {
        return GetSquaredDistanceToLine(point, start, end) < tolerance * tolerance;
    };
    // The line from (0, 0) to (10, 0) and the one back to (4, 0) overlap, as both ends of the
    // second lie on the first. Going on to (20, 0) instead, neither line holds both ends of the
    // other. A line shorter than the tolerance that starts at its neighbour's end counts as
    // overlapping too.
    const bool areOnOneAnother =
        (isNear(b0, a0, a1) && isNear(b1, a0, a1)) || (isNear(a0, b0, b1) && isNear(a1, b0, b1));
    return areOnOneAnother &&
           (IsPointWithinExtent(b0, a0, a1, tolerance) || IsPointWithinExtent(b1, a0, a1, tolerance));
}

} // namespace

template<class T> void SimplifyProfile(qx2dContour<T>& profile, T tolerance, bool allowShrinking) {
    FlattenNested(profile);
    if (HasDegeneratedSegments<T>(profile, tolerance)) CloseProfileGaps(profile, tolerance);
    RemoveFoldedLines(profile, tolerance, allowShrinking);
    profile = MergeProfileSegments(profile, tolerance);
    const auto& elements = profile.GetElements();
    // Merging can leave short bridges beside arcs, where elements were dropped.
    if (std::any_of(elements.begin(), elements.end(),
                    [tolerance](const auto& element) { return element->GetLength() <= tolerance; }))
        CloseProfileGaps(profile, tolerance);
}

template<class T> qx2dContour<T> MergeProfileSegments(const qx2dContour<T>& profile, T tolerance) {
    return qx2dContourSegmentsMerger<T>(tolerance).Merge(profile);
}

namespace {

// Exchanges two neighbours for the line past them, and can take that back.
template<class T> class PairReplacement {
public:
    using Position = typename qx2dContour<T>::Elements::iterator;

    // The first element must have a successor. Both are moved, not copied, into a list of this
    // object, so iterators to them stay valid and Undo can put the same elements back.
    PairReplacement(qx2dContour<T>& profile, Position first, T shortestLine) : mProfile(profile) {
        auto& elements = profile.EditElements();
        mAfter = std::next(first, 2);
        mRemoved.splice(mRemoved.end(), elements, first, mAfter);
        const auto &start = mRemoved.front()->GetStartPoint(), &end = mRemoved.back()->GetEndPoint();
        // When the pair leads back to where it began, nothing takes its place.
        if (SquaredDistance(start, end) > shortestLine * shortestLine)
            mLine = elements.insert(mAfter, misc::MakeAuto<qx2dLine<T>>(start, end));
    }
    // Must come before other edits around the gap. The position of the erased line is still
    // stored, so GetPlaceToGoOn can't be asked afterwards.
    void Undo() {
        auto& elements = mProfile.EditElements();
        if (mLine) elements.erase(*mLine);
        elements.splice(mAfter, mRemoved);
    }
    // The line, or without one, the neighbour before the gap.
    Position GetPlaceToGoOn() const {
        // Going on at the new line lets it be compared with its next neighbour. Without one, the
        // element before the gap has a new neighbour to be compared with.
        if (mLine) return *mLine;
        return mAfter == mProfile.EditElements().begin() ? mAfter : std::prev(mAfter);
    }

private:
    qx2dContour<T>& mProfile;
    typename qx2dContour<T>::Elements mRemoved;
    Position mAfter;
    std::optional<Position> mLine;
};

// A horizontal line that runs outwards to a radius that nothing else reaches at its height.
template<class T, class Position>
bool MakesRadius(const qx2dContour<T>& profile, Position first, Position second, T tolerance) {
    const auto &start = (*first)->GetStartPoint(), &end = (*first)->GetEndPoint();
    if (std::abs(end.y - start.y) > tolerance || end.x <= start.x + tolerance) return false;
    const auto& elements = profile.GetElements();
    // Compares boxes, not the elements themselves. For a line that ends at (8, 10), a slanted one
    // from (2, 0) to (9, 20) counts as reaching that radius, though at height 10 it is only at
    // 5.5.
    return std::none_of(elements.begin(), elements.end(), [&](const auto& element) {
        if (element == *first || element == *second) return false;
        const auto& box = std::as_const(*element).GetBoundingBox();
        return box.min.y <= end.y + tolerance && end.y <= box.max.y + tolerance &&
               box.max.x >= end.x - tolerance;
    });
}

// Touching the outer box counts as contact, since such an element may be what makes the extent.
template<class T> bool IsWithoutContact(const qx2dBoundingBox<T>& inner, const qx2dBoundingBox<T>& outer) {
    return outer.min.x < inner.min.x && inner.max.x < outer.max.x && outer.min.y < inner.min.y &&
           inner.max.y < outer.max.y;
}

} // namespace

template<class T> void RemoveFoldedLines(qx2dContour<T>& profile, T tolerance, bool allowShrinking) {
    FlattenNested(profile);
    if (profile.GetElements().size() < 2) return;
    // Gaps that were there before are left alone at the end; only those made here are closed.
    const bool wasContinuous = profile.IsValid(0);
    qx2dBoundingBox<T> box = profile.GetBoundingBox();
    // Taken from the original box and not updated later, so that small losses of many replacements
    // can't add up.
    const T smallestDiagonal = box.GetDiagonalLength() - T(2e-5);

    const auto end = profile.EditElements().end();
    auto first = profile.EditElements().begin();
    while (first != end && std::next(first) != end) {
        const auto second = std::next(first);
        if (!IsLine(**first) || !IsLine(**second) || !AreLinesOverlapping(**first, **second, tolerance) ||
            (!allowShrinking && MakesRadius(profile, first, second, tolerance))) {
            first = second;
            continue;
        }
        // Elements clear of the border can't change the extent, which spares measuring the profile
        // anew.
        const bool mayShrink = !IsWithoutContact((*first)->GetBoundingBox(), box) ||
                               !IsWithoutContact((*second)->GetBoundingBox(), box);
        PairReplacement<T> replacement(profile, first, tolerance);
        if (!allowShrinking && mayShrink) {
            // Two lines there and back may be the whole profile. Removing them would leave no box
            // to measure, so this is tested first.
            if (profile.GetElements().empty() ||
                profile.GetBoundingBox().GetDiagonalLength() < smallestDiagonal) {
                replacement.Undo();
                // Still valid, because Undo has put the same element back.
                first = second;
                continue;
            }
            box = profile.GetBoundingBox();
        }
        // Lines from 0 to 10, to 4 and to 2 first become one from 0 to 4, which is then compared
        // with the last and becomes 0 to 2.
        first = replacement.GetPlaceToGoOn();
    }
    if (wasContinuous && !profile.IsValid(0)) ConnectProfile(profile, T(1e-5));
}

// A distance of exactly the tolerance is no longer near.
template<class T> bool IsPointNearLine(const qx2dLine<T>& line, const qxTPoint2d<T>& point, T tolerance) {
    return GetSquaredDistanceToLine(point, line.GetStartPoint(), line.GetEndPoint()) < tolerance * tolerance;
}

template<class T> void MergeHorizontalLines(qx2dContour<T>& profile) {
    FlattenNested(profile);
    const bool wasContinuous = profile.IsValid(0);
    const auto isLevel = [](const qxTPoint2d<T>& a, const qxTPoint2d<T>& b) {
        return std::abs(a.y - b.y) <= qxTraits<T>::Eps;
    };
    const auto isHorizontal = [isLevel](const qx2dGeometry<T>& element) {
        return IsLine(element) && isLevel(element.GetStartPoint(), element.GetEndPoint());
    };
    const auto end = profile.EditElements().end();
    auto first = profile.EditElements().begin();
    while (first != end && std::next(first) != end) {
        const auto second = std::next(first);
        // Only the heights have to agree. Lines from (0, 5) to (4, 5) and from (6, 5) to (9, 5)
        // become one from (0, 5) to (9, 5), across the gap.
        if (isHorizontal(**first) && isHorizontal(**second) &&
            isLevel((*first)->GetEndPoint(), (*second)->GetStartPoint()))
            first = PairReplacement<T>(profile, first, qxTraits<T>::Eps).GetPlaceToGoOn();
        else
            first = second;
    }
    if (wasContinuous && !profile.IsValid(0)) ConnectProfile(profile, T(1e-5));
}

// The templates are defined in this source file alone, so other files can link only to what is
// instantiated here. A new function needs its line in this list.
#define QX_PROFILE_SIMPLIFICATION(T)                                                                         \
    template void SimplifyProfile(qx2dContour<T>&, T, bool);                                                 \
    template void RemoveFoldedLines(qx2dContour<T>&, T, bool);                                               \
    template qx2dContour<T> MergeProfileSegments(const qx2dContour<T>&, T);                                  \
    template bool IsPointNearLine(const qx2dLine<T>&, const qxTPoint2d<T>&, T);                              \
    template void MergeHorizontalLines(qx2dContour<T>&);
QX_PROFILE_SIMPLIFICATION(float)
QX_PROFILE_SIMPLIFICATION(double)

} // namespace cadcam::qxRevolvedProfileNormalization
