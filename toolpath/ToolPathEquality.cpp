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
    return a.size() == b.size() &&
           std::equal(a.begin(), a.end(), b.begin(),
                      [&](const auto& x, const auto& y) { return &*x == &*y || areEqual(*x, *y); });
}

bool AreFitsEqual(const qxTPSectionFit& a, const qxTPSectionFit& b) {
    const auto kind = GetKindOfFit(a);
    return kind == GetKindOfFit(b) &&
           (kind != qxSectionFitInfoGetter::HelixFit ||
            static_cast<const qxTPHelixFit&>(a).HasEqualHelix(static_cast<const qxTPHelixFit&>(b))) &&
           AreListsEqual(a.GetMoves(), b.GetMoves(), qxMovesCompMethods::Compare);
}

// One marker in common at the same place will do.
bool AreMarkersEqual(const qxGenericMarkers& a, const qxGenericMarkers& b) {
    return a.size() == b.size() && !std::equal(a.begin(), a.end(), b.begin(),
                                               [](const auto& x, const auto& y) { return !(*x == *y); });
}

// Markers and reports of moves that have left their toolpath don't count.
bool AreMarkersEqual(const qxToolPath& a, const qxToolPath& b) {
    const qxToolPath::MarkedMoves first = a.GetMarkers(), second = b.GetMarkers();
    return std::equal(first.begin(), first.end(), second.begin(), second.end(),
                      [](const auto& x, const auto& y) { return AreMarkersEqual(x.second, y.second); });
}

bool AreReportsEqual(const qxToolPath& a, const qxToolPath& b) {
    const qxMoveReportsToolPathMapper &first = a.GetMoveReportsMapper(), &second = b.GetMoveReportsMapper();
    if (first.IsEmpty() && second.IsEmpty()) return true;
    return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                      [&](const qxCNCMovePtr& x, const qxCNCMovePtr& y) {
                          const bool has = first.HasMoveReports(x);
                          return has == second.HasMoveReports(y) &&
                                 (!has || first.GetMoveReports(x) == second.GetMoveReports(y));
                      });
}

} // namespace

bool qxTPSection::operator==(const qxTPSection& other) const {
    if (this == &other) return true;
    const qxSectionInfo info = GetSectionInfo(*this), others = GetSectionInfo(other);
    return GetChildren().size() == other.GetChildren().size() && qxTPAttributes::operator==(other) &&
           info.isLink == others.isLink && info.linkType == others.linkType &&
           AreListsEqual(GetChildren(), other.GetChildren(), AreFitsEqual);
}

bool qxToolPath::operator==(const qxToolPath& other) const {
    if (this == &other) return true;
    const auto areSlicesEqual = [](const qxTPSlice& a, const qxTPSlice& b) {
        return AreListsEqual(a.GetChildren(), b.GetChildren(), std::equal_to<>());
    };
    const auto arePassesEqual = [&](const qxTPPass& a, const qxTPPass& b) {
        return AreListsEqual(a.GetChildren(), b.GetChildren(), areSlicesEqual);
    };
    return AreListsEqual(GetChildren(), other.GetChildren(), arePassesEqual) &&
           AreMarkersEqual(*this, other) && AreReportsEqual(*this, other);
}

} // namespace cadcam
