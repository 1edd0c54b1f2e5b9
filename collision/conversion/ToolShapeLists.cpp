/*
 * Collects the shapes of a tool in one list for each of four parts, and offers totals over lists
 * and meshes as well as a range check with tolerance. The extender has no list.
 */
#include "collision/conversion/ToolShapeLists.h"

#include "collision/conversion/qxCollGeoAdapterVisitor.h"
#include "collision/conversion/qxCollTool.h"
#include "collision/conversion/qxSolidCollObjectCreator.h"

#include <numeric>

namespace cc {

void FillShapeLists(const qxCollTool& tool, ToolShapeLists& lists) {
    // The order of this loop doesn't matter, since ToPartIndex picks the list from the flag of the
    // part.
    for (const auto part : {qxHolder, qxArbor, qxNonCutting, qxCutting})
        qxCollGeoAdapterVisitor<double>::ConvertPart(
            lists[qxSolidCollObjectCreator::ToPartIndex(cadcam::qxToolPartFlags(GetPartFlag(part)))],
            tool.GetPart(part));
}

std::size_t CountShapes(const ToolShapeLists& lists) {
    return std::transform_reduce(lists.begin(), lists.end(), std::size_t(0), std::plus(),
                                 [](const auto& list) { return list.GetCount(); });
}

std::size_t CountPoints(const ToolMeshes& meshes) {
    // Parts without a mesh count as zero points.
    return std::transform_reduce(
        meshes.begin(), meshes.end(), std::size_t(0), std::plus(),
        [](const auto& mesh) { return mesh ? std::as_const(*mesh).GetPoints().size() : 0; });
}

bool IsWithinRange(double value, double low, double high, bool includesLow, bool includesHigh,
                   double tolerance) {
    // For a lower bound of 1 and a tolerance of 0.1, a value of 0.95 passes if the bound is
    // included; if not, the value must be above 1.1.
    return (includesLow ? value + tolerance >= low : value - tolerance > low) &&
           (includesHigh ? high + tolerance >= value : high - tolerance > value);
}

} // namespace cc
