/*
 * Answers whether, or with which parts, a tool touches the obstacle during a move. The tool is
 * placed for the whole move first; a primitive that needs it is then placed anew for each of its
 * own steps, and its triangles are tested step by step. Meshes answer through CheckMain for the
 * whole move.
 */
#include "collision/operation/qxCheckCollToolDynamic.h"

#include "collision/primitives/VisitPrimitive.h"

namespace cc {

// Upwards from the tip, where most collisions are.
static constexpr qxCollToolPartIndex PartsFromTip[] = {qxCutting, qxNonCutting, qxArbor, qxHolder,
                                                       qxExtender};

bool qxCheckCollToolDynamic::CheckCollision(qxCollTool& tool, const qxCollFramePair& move) {
    tool.SetMovement(move);
    return std::ranges::any_of(PartsFromTip, [&](auto part) { return DoesCollide(tool, part, move); });
}

std::uint32_t qxCheckCollToolDynamic::GetCollidingParts(qxCollTool& tool, const qxCollFramePair& move) {
    tool.SetMovement(move);
    std::uint32_t colliding = 0;
    // Every part is asked, as the result has a bit for each that collides.
    for (const auto part : PartsFromTip)
        if (DoesCollide(tool, part, move)) colliding |= GetPartFlag(part);
    return colliding;
}

bool qxCheckCollToolDynamic::DoesCollide(qxCollTool& tool, qxCollToolPartIndex index,
                                         const qxCollFramePair& move) {
    qxCollToolPart& part = tool.GetPart(index);
    if (!part.isActive) return false;
    for (qxPrimitiveVector& list : part.lists)
        for (std::size_t i = 0; i < list.GetCount(); ++i)
            if (DoesCollide(list.GetPrimitive(i), mFilters.GetFilter(index), move)) return true;
    return false;
}

bool qxCheckCollToolDynamic::DoesCollide(qxCollPrimitiveGeo& primitive, CollFilterBoxBased& filter,
                                         const qxCollFramePair& move) {
    qxCollMesh* mesh = nullptr;
    VisitPrimitive(
        primitive, [&mesh](qxCollMesh& itself) { mesh = &itself; }, [](qxCollPrimitiveGeo&) {});
    if (mesh) return mesh->CheckMain().collides;

    filter.StartMove(primitive, move);
    // No candidates for the whole move means that the steps need not be worked out.
    if (filter.AtEnd()) return false;
    if (primitive.NeedsSubSteps(0)) { // their boxes are smaller
        // The steps are fetched before SetMovement changes the primitive they come from. Each goes
        // through this method again and may be divided further. Afterwards the primitive keeps the
        // placement of the last step tested, so the tool must be placed anew before the next
        // question, as both public methods do.
        const qxDynamicPosVector steps = primitive.GetPositions();
        return std::ranges::any_of(steps, [&](const qxCollFramePair& step) {
            primitive.SetMovement(step);
            return DoesCollide(primitive, filter, step);
        });
    }
    for (; !filter.AtEnd(); filter.MoveNext())
        if (primitive.TestTriangle(mObstacle.GetTriangles()[filter.GetCurrent()]).collides) {
            filter.ReportHit();
            return true;
        }
    return false;
}

} // namespace cc
