/*
 * Implements the toolpath tree's insertion helpers, copying, move count and scaling, and the
 * fallbacks of its visitors. Moves sit in fits, below sections, slices and passes. Each
 * PrepareForInsertion fills its own level only, so a move for an empty toolpath needs them from
 * the pass downwards.
 */
#include "toolpath/qxToolPath.h"

#include "toolpath/qxMoveVisitors.h"
#include "toolpath/qxSectionFitInfoGetter.h"

#include <algorithm>

namespace cadcam {
namespace {

constexpr std::uint32_t UnknownSectionType = 2253;

} // namespace

// The fallback for a section type that a visitor has no overload for: it throws instead of passing
// the section over.
void qxTPSVisitor::Visit(const qxTPSection&) {
    throw qxcadcamException(UnknownSectionType);
}
void qxTPSFitVisitor::Visit(const qxTPSectionFit&) {
    throw qxcadcamException(UnknownSectionType);
}

void qxToolPath::PrepareForInsertion() {
    if (GetChildren().empty()) GetChildren().push_back(misc::MakeAuto<qxTPPass>());
}
void qxTPPass::PrepareForInsertion() {
    if (GetChildren().empty()) GetChildren().push_back(misc::MakeAuto<qxTPSlice>());
}
void qxTPSlice::PrepareForInsertion() {
    if (GetChildren().empty()) GetChildren().push_back(misc::MakeAuto<qxTPContour>());
}
void qxTPSection::PrepareForInsertion() {
    // A helix refuses moves that leave it, so after one a polyline is started. The test for empty
    // comes first because back() needs a child.
    if (GetChildren().empty() || GetKindOfFit(*GetChildren().back()) == qxSectionFitInfoGetter::HelixFit)
        GetChildren().push_back(misc::MakeAuto<qxTPPolyLineFit>());
}

// Markers and reports are copied by hand here and in the assignment, so a new member has to be
// added to both.
qxToolPath::qxToolPath(const qxToolPath& other)
    : qxMovesAccessor(other), qxMeasurable(other), mMarkers(other.mMarkers) {
    mReports.CopyMoveReports(other.mReports, false);
}

qxToolPath& qxToolPath::operator=(const qxToolPath& other) {
    if (this == &other) return *this;
    qxMovesAccessor::operator=(other);
    qxMeasurable::operator=(other);
    mMarkers = other.mMarkers;
    mReports.CopyMoveReports(other.mReports, false);
    return *this;
}

std::int32_t qxToolPath::GetMovesCount() const {
    std::size_t count = 0;
    for (const auto& pass : GetChildren())
        for (const auto& slice : pass->GetChildren())
            for (const auto& section : slice->GetChildren())
                for (const auto& fit : section->GetChildren()) count += fit->GetMoves().size();
    // Counts list entries: a move that is held twice counts twice, unlike in Scale.
    return std::int32_t(count);
}

// A closed contour may hold its first move again at its end, and a container may occur twice. Each move is
// scaled once.
void qxToolPath::Scale(std::int32_t, const double& factor) {
    std::vector<qxCNCMove*> moves;
    for (const qxCNCMovePtr& move : *this) moves.push_back(&*move);
    std::sort(moves.begin(), moves.end(), std::less<>());
    // Only neighbours are merged, hence the sorting before. A move left in twice would be scaled
    // by 4 for a factor of 2.
    moves.erase(std::unique(moves.begin(), moves.end()), moves.end());
    qxCNCMoveScaleVisitor visitor(factor);
    for (qxCNCMove* const move : moves) move->AcceptVisitor(visitor);
}

} // namespace cadcam
