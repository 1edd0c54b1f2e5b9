/*
 * Classifies a toolpath by how the tool orientation behaves along it. Each pass is cut into
 * leading links, a span from its first to its last contour section, and trailing links. A change
 * of orientation inside a span settles the result at once, whereas the outer links only decide
 * whether the whole path shares the orientation of its very first move.
 */
#include "toolpath/qxSectionInfoGetter.h"
#include "toolpath/qxTPUtils.h"

#include <algorithm>

namespace cadcam {
namespace {

using Point = qxTPoint3d<double>;

bool HaveSameOrientation(const Point& a, const Point& b) {
    return a.IsEqualTol(b, qxTraits<double>::Eps);
}

// Comparing with one fixed orientation keeps small steps from adding up to an unnoticed drift. An
// empty section passes.
bool HasConstantOrientation(const qxTPSection& section, const Point& orientation) {
    return std::all_of(section.begin(), section.end(), [&](const qxCNCMovePtr& move) {
        return HaveSameOrientation(move->GetOrientation(), orientation);
    });
}

} // namespace

qxToolpathType qxTPUtils::GetToolpathType(const qxToolPath& toolPath) {
    if (toolPath.begin() == toolPath.end())
        throw misc::qxException(0, "qxTPUtils::GetToolpathType -> Empty toolpath provided.");
    const Point& firstOrientation = (*toolPath.begin())->GetOrientation();
    bool isSame = true;
    int tiltedPasses = 0;
    for (const auto& pass : toolPath.GetChildren()) {
        const qxSectionList sections = ListPassSections(*pass);
        const auto isContour = [](const qxTPSection* section) { return !GetSectionInfo(*section).isLink; };
        const auto first = std::find_if(sections.begin(), sections.end(), isContour);
        // Gives one past the last contour. Without a contour, first and last are both the end, so
        // the whole pass is tested as leading links.
        const auto last =
            std::find_if(sections.rbegin(), std::make_reverse_iterator(first), isContour).base();
        const auto isAsFirst = [&](const qxTPSection* section) {
            return HasConstantOrientation(*section, firstOrientation);
        };
        isSame = isSame && std::all_of(sections.begin(), first, isAsFirst) &&
                 std::all_of(last, sections.end(), isAsFirst);

        const Point* orientation = nullptr;
        for (auto section = first; section != last; ++section) {
            if ((*section)->begin() == (*section)->end()) continue;
            if (!orientation) orientation = &(*(*section)->begin())->GetOrientation();
            if (!HasConstantOrientation(**section, *orientation)) return TOOLPATH_VARYING_ORIENTATION;
        }
        if (!orientation) continue;
        ++tiltedPasses;
        isSame = isSame && HaveSameOrientation(*orientation, firstOrientation);
    }
    if (isSame) return TOOLPATH_SINGLE_ORIENTATION;
    // A single pass with a steady contour but a differently tilted approach link counts as
    // varying; two such passes count as one orientation per pass.
    return tiltedPasses > 1 ? TOOLPATH_ORIENTATION_PER_PASS : TOOLPATH_VARYING_ORIENTATION;
}

} // namespace cadcam
