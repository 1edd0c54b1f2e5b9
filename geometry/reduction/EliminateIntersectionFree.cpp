/*
 * Simplifies contours with Eliminate, but takes back replacements that make them cross. Each
 * contour is flattened and a copy of it simplified; SplitIntoPieces then compares the two and
 * yields runs that stayed and runs that were replaced, which keep their old elements.
 * IntersectionReverter checks the pieces of all contours together, as a replacement in one can
 * cross another, and switches back those that do harm. In the end each contour is joined from what
 * its pieces have chosen. Pieces are addressed by index, so none may be added or removed during
 * the check.
 */
#include "geometry/contour/IntersectionQueries.h"
#include "geometry/contour/qx2dContourUtils.h"
#include "geometry/contour/qx2dSelfIntersectionChecker.h"
#include "geometry/contour/qxIsEqual.h"
#include "geometry/reduction/qxParallelSegmentsEliminator.h"

#include <deque>

namespace cadcam {
namespace {

[[noreturn]] void Fail(const char16_t* message) {
    throw misc::qxException(0, u"cadcam::qxParallelSegmentsEliminator::EliminateIntersectionFree: " +
                                   misc::qxstring(message));
}

// A run of elements, and what replaces them.
template<class T> struct SubContourInfo {
    qx2dContour<T> source;
    // Clearing it is all it takes to go back to the old elements, as both versions are kept.
    bool isEliminated = false;
    qx2dContour<T> eliminated;

    const qx2dContour<T>& GetChosen() const { return isEliminated ? eliminated : source; }
};
template<class T> using Pieces = std::vector<SubContourInfo<T>>;

// Begins both contours with the same point.
template<class T> void MatchStart(qx2dContour<T>& source, const qxTPoint2d<T>& start) {
    // The split walks through both contours in step, so they need a common beginning. For a closed
    // contour a, b, c, d and the start of c, the elements before c move to the end: c, d, a, b.
    // The point has to match exactly.
    auto& elements = source.EditElements();
    const auto first = std::find_if(elements.begin(), elements.end(), [&start](const auto& element) {
        return element->GetStartPoint() == start;
    });
    if (first == elements.end()) Fail(u"Cannot find startPoint on source contour");
    elements.splice(elements.end(), elements, elements.begin(), first);
}

// Both contours end in the same place, and every joint of the eliminated one is one of the source, unless an
// arc was cut there.
template<class T> Pieces<T> SplitIntoPieces(const qx2dContour<T>& source, const qx2dContour<T>& eliminated) {
    if (source.GetElements().size() < eliminated.GetElements().size())
        Fail(u"\u2116 of geometries in elimination result is more than in source");
    Pieces<T> pieces;
    // Marks the first source element that no piece has taken yet. With a, b, c, d in the source
    // and a, X, d after elimination, where X ends where c does, the pieces are a, then b and c
    // replaced by X, then d.
    auto old = source.GetElements().begin();
    const auto end = source.GetElements().end();
    bool isComplete = true;
    for (const auto& element : eliminated.GetElements()) {
        if (isComplete && old != end && qxIsEqual::AreEqual<T>(**old, *element, false)) {
            if (pieces.empty() || pieces.back().isEliminated) pieces.emplace_back();
            pieces.back().source.AddGeometry(*old++);
            continue;
        }
        // A new piece begins only if the last one is complete. Otherwise the element belongs to
        // the same replacement.
        if (isComplete) pieces.emplace_back().isEliminated = true;
        pieces.back().eliminated.AddGeometry(element);
        const auto last = std::find_if(old, end, [&element](const auto& candidate) {
            return candidate->GetEndPoint() == element->GetEndPoint();
        });
        // The end of a cut arc is no joint of the source. The piece then stays open and takes
        // further elements until one ends at a joint again, and only then gets its old elements.
        isComplete = last != end;
        if (isComplete)
            for (const auto next = std::next(last); old != next; ++old)
                pieces.back().source.AddGeometry(*old);
    }
    if (!isComplete) Fail(u"Wrong src");
    return pieces;
}

template<class T> class IntersectionReverter {
public:
    explicit IntersectionReverter(std::vector<Pieces<T>>& contours) : mContours(contours) {}

    // Only replaced pieces are queued at first. A piece is queued again when it is reverted, which
    // happens at most once, as no flag is ever set again; so the loop ends.
    void Run() {
        for (std::size_t contour = 0; contour < mContours.size(); ++contour)
            for (std::size_t piece = 0; piece < mContours[contour].size(); ++piece)
                if (mContours[contour][piece].isEliminated) mToCheck.push_back({contour, piece});
        for (; !mToCheck.empty(); mToCheck.pop_front()) Check(mToCheck.front());
    }

private:
    struct Place {
        std::size_t contour, piece;
        bool operator==(const Place&) const = default;
    };
    SubContourInfo<T>& At(const Place& place) { return mContours[place.contour][place.piece]; }
    void Revert(const Place& place) {
        At(place).isEliminated = false;
        mToCheck.push_back(place); // the old elements may cross what others were replaced by
    }

    // Pairs in which both have their old elements are left alone, so crossings that the source had
    // already remain. A replaced piece that crosses something gives way itself and waits for its
    // next turn. A reverted one can't give way any more, so the others do, and the search goes on.
    void Check(const Place place) {
        for (std::size_t contour = 0; contour < mContours.size(); ++contour)
            for (std::size_t piece = 0; piece < mContours[contour].size(); ++piece) {
                const Place other{contour, piece};
                if (other == place || (!At(place).isEliminated && !At(other).isEliminated) ||
                    !DoSubContoursIntersect(place, other))
                    continue;
                if (At(place).isEliminated) return Revert(place);
                Revert(other);
            }
    }

    bool DoSubContoursIntersect(const Place& a, const Place& b) {
        // Neighbours share a joint, which is no crossing. They are therefore joined and checked as
        // one contour, where the joint is an ordinary one.
        if (a.contour == b.contour) {
            const Pieces<T>& pieces = mContours[a.contour];
            const auto [first, last] = std::minmax(a.piece, b.piece);
            if (last - first == 1) return IntersectsItself(pieces[first], pieces[last]);
            // In a closed contour the last piece is also a neighbour of the first. They are joined
            // in that order, so that the end of one meets the start of the other.
            if (first == 0 && last == pieces.size() - 1 &&
                pieces.front().GetChosen().GetStartPoint() == pieces.back().GetChosen().GetEndPoint())
                return IntersectsItself(pieces.back(), pieces.front());
        }
        return DoContoursIntersect(At(a).GetChosen(), At(b).GetChosen());
    }
    static bool IntersectsItself(const SubContourInfo<T>& first, const SubContourInfo<T>& second) {
        qx2dContour<T> joined;
        joined.AppendContour(first.GetChosen());
        joined.AppendContour(second.GetChosen());
        return qx2dSelfIntersectionChecker::HasSelfIntersections(joined);
    }

    std::vector<Pieces<T>>& mContours;
    std::deque<Place> mToCheck;
};

} // namespace

template<class T>
void qxParallelSegmentsEliminator::EliminateIntersectionFree(std::vector<qx2dContour<T>>& contours,
                                                             T tolerance, bool keepStartPoint) {
    std::vector<Pieces<T>> pieces;
    for (const qx2dContour<T>& contour : contours) {
        // Nested contours are dissolved first, since the split compares single elements.
        qx2dContour<T> source = qx2dContourUtils::FlattenContour(contour), eliminated(source);
        Eliminate(eliminated, tolerance, keepStartPoint);
        // Without the start point being kept, Eliminate may let a closed contour begin at another
        // joint.
        if (!source.GetElements().empty() && source.IsClosed() && !keepStartPoint)
            MatchStart(source, eliminated.GetStartPoint());
        pieces.push_back(SplitIntoPieces(source, eliminated));
    }
    // Runs once all contours are split, because every piece is compared with those of the other
    // contours.
    IntersectionReverter<T>(pieces).Run();
    // The contours are overwritten only here, after all steps that call Fail.
    for (std::size_t i = 0; i < contours.size(); ++i) {
        qx2dContour<T> result;
        for (const SubContourInfo<T>& piece : pieces[i]) result.AppendContour(piece.GetChosen());
        contours[i] = std::move(result);
    }
}

template void qxParallelSegmentsEliminator::EliminateIntersectionFree(std::vector<qx2dContour<float>>&, float,
                                                                      bool);
template void qxParallelSegmentsEliminator::EliminateIntersectionFree(std::vector<qx2dContour<double>>&,
                                                                      double, bool);

} // namespace cadcam
