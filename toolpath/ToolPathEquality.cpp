/*
 * Compares two toolpaths by walking their passes, slices, sections and fits in step down to the
 * moves. The == operators also want equal attributes, links, markers and reports,
 * EqualWithinTolerances goes by the geometry and the fits, and MarkDifferingMoves records which
 * moves of the first toolpath differ. AreListsEqual and MarkInPairs do the walking and take the
 * comparison of two elements as a function, so that each level passes in that of the level below.
 * The former stops at the first difference, the latter goes on to find more.
 */
#include "toolpath/ToolPathEquality.h"

#include "toolpath/AreNear.h"
#include "toolpath/qxMovesCompMethods.h"
#include "toolpath/qxSectionFitInfoGetter.h"
#include "toolpath/qxSectionInfoGetter.h"

#include <algorithm>

namespace cadcam {
namespace {

// In order. What both hold counts as equal without a look.
template<class T, class Equal>
bool AreListsEqual(const std::list<misc::qxAutoPointer<T>>& a, const std::list<misc::qxAutoPointer<T>>& b,
                   const Equal& areEqual) {
    // The sizes come first because std::equal takes as many elements from b as a has.
    return a.size() == b.size() &&
           std::equal(a.begin(), a.end(), b.begin(),
                      [&](const auto& x, const auto& y) { return &*x == &*y || areEqual(*x, *y); });
}

template<class Equal>
bool AreSectionsEqual(const qxToolPath& a, const qxToolPath& b, const Equal& areSectionsEqual) {
    // The functions are built from the bottom up, as each level needs the one below it.
    const auto areSlicesEqual = [&](const qxTPSlice& x, const qxTPSlice& y) {
        return AreListsEqual(x.GetChildren(), y.GetChildren(), areSectionsEqual);
    };
    const auto arePassesEqual = [&](const qxTPPass& x, const qxTPPass& y) {
        return AreListsEqual(x.GetChildren(), y.GetChildren(), areSlicesEqual);
    };
    return AreListsEqual(a.GetChildren(), b.GetChildren(), arePassesEqual);
}

template<class MovesEqual, class HelixesEqual>
bool AreFitsEqual(const qxTPSectionFit& a, const qxTPSectionFit& b, const MovesEqual& areMovesEqual,
                  const HelixesEqual& areHelixesEqual) {
    const bool isPolyLine = IsPolylineFit(a);
    if (isPolyLine != IsPolylineFit(b) || !AreListsEqual(a.GetMoves(), b.GetMoves(), areMovesEqual))
        return false;
    if (isPolyLine) return true;
    // Neither fit is a polyline at this point, which the casts rely on.
    const auto &x = static_cast<const qxTPHelixFit&>(a), &y = static_cast<const qxTPHelixFit&>(b);
    // The start moves are compared with == and not with areMovesEqual, so a caller's tolerances
    // don't reach them. The move lists have matched by now, so if x has no moves, y has none
    // either.
    return AreNear(x.GetDistanceTolerance(), y.GetDistanceTolerance()) &&
           AreNear(x.GetAngleToleranceDeg(), y.GetAngleToleranceDeg()) &&
           *x.GetStartMove() == *y.GetStartMove() &&
           (x.GetMoves().empty() || areHelixesEqual(*x.GetHelix(), *y.GetHelix())); // no moves, no helix
}

// One marker in common at the same place will do.
bool AreMarkersEqual(const qxGenericMarkers& a, const qxGenericMarkers& b) {
    // Asks whether all pairs differ and negates the answer. {A, B} and {A, C} match through A; {A,
    // B} and {B, A} don't, and neither do two empty lists.
    return a.size() == b.size() && !std::equal(a.begin(), a.end(), b.begin(),
                                               [](const auto& x, const auto& y) { return !(*x == *y); });
}

// Markers and reports of moves that have left their toolpath don't count.
bool MarkersEqual(const qxToolPath& a, const qxToolPath& b) {
    // Compares the markers in the order of both collections, but not which moves they belong to.
    const qxToolPath::MarkedMoves first = a.GetMarkers(), second = b.GetMarkers();
    return std::equal(first.begin(), first.end(), second.begin(), second.end(),
                      [](const auto& x, const auto& y) { return AreMarkersEqual(x.second, y.second); });
}

bool MoveReportsEqual(const qxToolPath& a, const qxToolPath& b) {
    const qxMoveReportsToolPathMapper &first = a.GetMoveReportsMapper(), &second = b.GetMoveReportsMapper();
    if (first.IsEmpty() && second.IsEmpty()) return true;
    return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                      [&](const qxCNCMovePtr& x, const qxCNCMovePtr& y) {
                          // A move with reports needs a counterpart with equal ones, a move
                          // without them a counterpart without.
                          const bool has = first.HasMoveReports(x);
                          return has == second.HasMoveReports(y) &&
                                 (!has || first.GetMoveReports(x) == second.GetMoveReports(y));
                      });
}

auto CompareWithin(const qxPoseTolerances& tolerances) {
    // The returned function refers to the tolerances, so it must not outlive them.
    return [&tolerances](const qxCNCMove& a, const qxCNCMove& b) {
        return qxMovesCompMethods::ExactCompare(a, b, tolerances.position, tolerances.minCosine);
    };
}

// Goes on behind a difference unless enough moves are marked.
template<class T, class Mark>
bool MarkInPairs(const std::list<misc::qxAutoPointer<T>>& a, const std::list<misc::qxAutoPointer<T>>& b,
                 const qxMoveMarking& marking, const Mark& markDifferences) {
    if (a.size() != b.size()) return false;
    bool areEqual = true;
    for (auto x = a.begin(), y = b.begin(); x != a.end(); ++x, ++y) {
        if (&**x == &**y || markDifferences(*x, *y)) continue;
        areEqual = false;
        // Once the limit is reached inside a fit, the false it returns brings the loops above to
        // this line, and they break as well.
        if (marking.IsFull()) break;
    }
    return areEqual;
}

} // namespace

bool qxTPSection::operator==(const qxTPSection& other) const {
    if (this == &other) return true;
    const qxSectionInfo info = GetSectionInfo(*this), others = GetSectionInfo(other);
    const auto areFitsEqual = [](const qxTPSectionFit& a, const qxTPSectionFit& b) {
        return AreFitsEqual(a, b, qxMovesCompMethods::Compare, std::equal_to<>());
    };
    // The link type has to match even where neither section is a link.
    return qxTPAttributes::operator==(other) && info.isLink == others.isLink &&
           info.linkType == others.linkType &&
           AreListsEqual(GetChildren(), other.GetChildren(), areFitsEqual);
}

bool qxToolPath::operator==(const qxToolPath& other) const {
    // std::equal_to leads to the operator for sections above, and from there to the exact
    // comparison of fits.
    return this == &other || (AreSectionsEqual(*this, other, std::equal_to<>()) &&
                              MarkersEqual(*this, other) && MoveReportsEqual(*this, other));
}

bool EqualWithinTolerances(const qxTPSectionFit& a, const qxTPSectionFit& b,
                           const qxPoseTolerances& tolerances) {
    // Goes by the moves alone, so a polyline fit and a helix fit with agreeing moves are equal
    // here. The overload for sections also compares the kind of fit and the helixes.
    return &a == &b || AreListsEqual(a.GetMoves(), b.GetMoves(), CompareWithin(tolerances));
}

bool EqualWithinTolerances(const qxTPSection& a, const qxTPSection& b, const qxPoseTolerances& tolerances) {
    const auto areHelixesEqual = [&](const qxTPHelixFit::Helix& x, const qxTPHelixFit::Helix& y) {
        return x.IsEqual(y, tolerances.position, tolerances.minCosine);
    };
    return &a == &b ||
           AreListsEqual(a.GetChildren(), b.GetChildren(),
                         [&](const qxTPSectionFit& x, const qxTPSectionFit& y) {
                             return AreFitsEqual(x, y, CompareWithin(tolerances), areHelixesEqual);
                         });
}

bool EqualWithinTolerances(const qxToolPath& a, const qxToolPath& b, const qxPoseTolerances& tolerances) {
    return &a == &b || AreSectionsEqual(a, b, [&](const qxTPSection& x, const qxTPSection& y) {
        return EqualWithinTolerances(x, y, tolerances);
    });
}

bool MarkDifferingMoves(const qxTPSectionFit& a, const qxTPSectionFit& b, const qxPoseTolerances& tolerances,
                        qxMoveMarking& marking) {
    return &a == &b || MarkInPairs(a.GetMoves(), b.GetMoves(), marking, [&](const auto& x, const auto& y) {
        if (CompareWithin(tolerances)(*x, *y)) return true;
        // With a limit of 2, the second differing move raises the count to 2 and IsFull() ends the
        // walk. Without a limit the count stays 0 and the walk goes on to the end.
        AppendDifferenceMarker(marking.markers, x);
        if (marking.maxMoves > 0) ++marking.markedMoves;
        return false;
    });
}

bool MarkDifferingMoves(const qxTPSlice& a, const qxTPSlice& b, const qxPoseTolerances& tolerances,
                        qxMoveMarking& marking) {
    // Sections and fits are only passed through on the way to the moves; link types and kinds of
    // fit aren't compared.
    const auto markFits = [&](const auto& x, const auto& y) {
        return MarkDifferingMoves(*x, *y, tolerances, marking);
    };
    return &a == &b ||
           MarkInPairs(a.GetChildren(), b.GetChildren(), marking, [&](const auto& x, const auto& y) {
               return MarkInPairs(x->GetChildren(), y->GetChildren(), marking, markFits);
           });
}

bool MarkDifferingMoves(qxToolPath& a, const qxToolPath& b, const qxPoseTolerances& tolerances,
                        std::int32_t maxMoves) {
    // One marking serves the whole walk, so the limit holds for the toolpath and not for each
    // slice. The markers land in the map of a, which is why a isn't const.
    qxMoveMarking marking{a.GetMarkersMap(), maxMoves};
    const auto markSlices = [&](const auto& x, const auto& y) {
        return MarkDifferingMoves(*x, *y, tolerances, marking);
    };
    return &a == &b ||
           MarkInPairs(a.GetChildren(), b.GetChildren(), marking, [&](const auto& x, const auto& y) {
               return MarkInPairs(x->GetChildren(), y->GetChildren(), marking, markSlices);
           });
}

} // namespace cadcam
