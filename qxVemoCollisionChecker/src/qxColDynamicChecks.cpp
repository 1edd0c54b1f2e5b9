/*
 * Checks a tool against an obstacle mesh along the whole move instead of at single places.
 * MakeDynamicChecker builds and prepares a sweep for a pair with exactly one tool, and
 * AddDynamicEntry stores it in the checker. TestDynamic later gives each sweep the current moves
 * and threshold and runs it. The obstacle is a double copy of the object's float mesh, kept on its
 * record and shared where possible.
 */
#include "geometry/mesh/qxMeshConverter.h"
#include "qxVemoCollisionChecker/src/qxToolDynamicCollisionChecker.h"
#include "qxVemoCollisionChecker/src/qxVemoCollisionCheckerImpl.h"

#include <algorithm>
#include <stdexcept>

// Everything that sweeps a tool along its path stands here.

using col::core::qxColChecker;
using col::core::qxColDynamicEntry;

namespace {

// A selector that matches no kind stands for the whole tool.
std::uint32_t GetPartFlags(std::uint8_t selector) {
    for (const cadcam::qxToolPartKind& part : cadcam::qxToolPartKinds)
        if (part.number == selector) return std::uint32_t(part.flag);
    return cadcam::qxAllPartsFlag;
}

} // namespace

void qxColDynamicEntry::Ignore(std::uint32_t firstParts, std::uint32_t secondParts) {
    // Starts from toolParts, not from what was left last time, so parts can come back: with
    // toolParts 7, ignoring 2 leaves 5, and ignoring 0 then gives 7 again. When nothing is left
    // the sweep isn't told; TestDynamic skips the entry instead.
    const std::uint32_t left = toolParts & ~(toolIsSecond ? secondParts : firstParts);
    if (left != 0 && left != checkedParts) checker->SetToolParts(left);
    checkedParts = left;
}

// A pair that can't be swept is checked at places along the move instead.
void qxVemoCollisionCheckerImpl::AddDynamicEntry(qxColChecker& checker, const qxVemoObjectRecord& first,
                                                 const qxVemoObjectRecord& second, double depth,
                                                 std::optional<double> depthTolerance) {
    // The checker is made before assign runs, so a failure leaves dynamicEntries as they were.
    try {
        checker.dynamicEntries.assign(
            1, MakeDynamicChecker(first, second, depth, depthTolerance.value_or(depth)));
    } catch (...) {
    }
}

qxColDynamicEntry qxVemoCollisionCheckerImpl::MakeDynamicChecker(const qxVemoObjectRecord& first,
                                                                 const qxVemoObjectRecord& second,
                                                                 double depth, double depthTolerance) {
    const bool toolIsSecond = second.IsTool();
    // One side has to be a tool and the other not; two tools or two meshes end here, and
    // AddDynamicEntry swallows the exception.
    if (first.IsTool() == toolIsSecond) throw std::runtime_error("Unsupported pair for dynamic checking");
    const auto& tool = std::get<qxVemoToolSource>((toolIsSecond ? second : first).source);

    const std::lock_guard lock(obstaclesMutex); // depths are prepared while other pairs are checked
    qxColDynamicEntry entry;
    entry.toolIsSecond = toolIsSecond;
    entry.toolParts = entry.checkedParts = GetPartFlags(tool.selector);
    entry.checker = std::make_shared<qxToolDynamicCollisionChecker>(
        tool.tool, entry.toolParts, GetObstacle(toolIsSecond ? first : second), depthTolerance,
        std::set<double>{depth}, qxAutoPointer<ProximityThreshold>(), preparedObstacles);
    entry.checker->Prepare();
    entry.checker->ClearFirstPlacement();
    return entry;
}

// Objects of one mesh share it, unless the host changed the mesh between them.
const qxAutoPointer<qxTMesh<double>>&
qxVemoCollisionCheckerImpl::GetObstacle(const qxVemoObjectRecord& object) {
    if (object.obstacle) return object.obstacle;
    const auto& source = *std::get<qxAutoPointer<qxTMesh<float>>>(object.source);
    const qxAutoPointer<qxTMesh<double>> mesh(new qxTMesh<double>(source.GetUnits()));
    cadcam::qxMeshConverter::Convert(source, *mesh);
    const auto isAlike = [&](const auto& other) {
        const auto* shared = std::get_if<qxAutoPointer<qxTMesh<float>>>(&other.second.source);
        // The same source isn't enough, since its content may have changed after the other copy
        // was made; so the converted meshes are compared as well.
        return other.second.obstacle && &**shared == &source && *other.second.obstacle == *mesh;
    };
    const auto known = std::ranges::find_if(objects, isAlike);
    // Kept on the record, so later calls for this object skip the conversion and the search.
    return object.obstacle = known == objects.end() ? mesh : known->second.obstacle;
}

bool qxVemoCollisionCheckerImpl::TestDynamic(const qxColChecker& checker) {
    using Sweep = qxToolDynamicCollisionChecker;
    const auto setMove = [&checker](Sweep& sweep, void (Sweep::*set)(const Matrix&, const Matrix&),
                                    const col::core::qxColObject& object) {
        (sweep.*set)(object.GetStart(checker.pastMoves), object.placement);
    };
    // Null when the distances are all zero.
    const auto threshold = ProximityThresholdFactory::Create(checker.distances);
    for (const qxColDynamicEntry& entry : checker.dynamicEntries) {
        // Without entries, or with all parts ignored, the answer is false.
        if (entry.checkedParts == 0) continue;
        Sweep& sweep = *entry.checker;
        // Moves and threshold are stored in the sweep before Check reads them, so two tests must
        // not use one entry at the same time.
        setMove(sweep, &Sweep::SetToolMove, entry.toolIsSecond ? *checker.second : *checker.first);
        setMove(sweep, &Sweep::SetObstacleMove, entry.toolIsSecond ? *checker.first : *checker.second);
        sweep.SetProximityThreshold(threshold);
        if (sweep.Check()) return true;
    }
    return false;
}
