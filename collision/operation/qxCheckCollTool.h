#pragma once
#include "collision/conversion/qxCollTool.h"
#include "collision/operation/CollFilterBoxBased.h"

namespace cc {

// A part of a move, from 0 at its start to 1 at its end.
struct CollisionInterval {
    double start, end;

    bool operator==(const CollisionInterval&) const = default;
};
// In their order, and apart from each other.
using CollisionIntervalList = std::vector<CollisionInterval>;
// Joins those that overlap or touch.
void InsertInterval(CollisionIntervalList&, CollisionInterval);

// Whether and when a tool touches the obstacle. Each question places the tool.
class qxCheckCollTool {
public:
    qxCheckCollTool(const CollOptMesh& obstacle, qxCollFilterManager& filters)
        : mObstacle(obstacle), mFilters(filters) {}

    bool CheckPosition(qxCollTool&, const qxCollFrame&);
    bool CheckMove(qxCollTool&, const qxCollFramePair&);
    // Bits, see GetPartFlag.
    std::uint32_t GetCollidingPartsPosition(qxCollTool&, const qxCollFrame&);
    std::uint32_t GetCollidingPartsMove(qxCollTool&, const qxCollFramePair&);

    CollisionIntervalList GetCheckInfo(qxCollTool&, const qxCollFramePair&,
                                       interact::qxUpdateHandlerExecutant* reporter = nullptr);
    double GetFirstContactParameter(qxCollTool&, const qxCollFramePair&); // 1 when there is none

private:
    template<class Placement> bool DoesCollide(qxCollTool&, qxCollToolPartIndex, const Placement&);
    bool DoesCollide(qxCollPrimitiveGeo&, CollFilterBoxBased&, const qxCollFrame&);
    bool DoesCollide(qxCollPrimitiveGeo&, CollFilterBoxBased&, const qxCollFramePair&);
    // The primitive follows the whole move. The parts of a far turn only lead to its candidates, as their
    // boxes are smaller.
    bool DoesCollide(qxCollPrimitiveGeo&, CollFilterBoxBased&, const qxCollFramePair&, double from,
                     double to);
    bool DoesTouchCandidate(qxCollPrimitiveGeo&, CollFilterBoxBased&);
    // Hands over each contact's interval, until the function returns false.
    template<class Function>
    bool EachContact(qxCollTool&, qxCollToolPartIndex, const qxCollFramePair&, const Function&);

    const CollOptMesh& mObstacle;
    qxCollFilterManager& mFilters;
};

// Upwards from the tip, where most collisions are.
inline constexpr qxCollToolPartIndex qxPartsFromTip[] = {qxCutting, qxNonCutting, qxArbor, qxHolder,
                                                         qxExtender};

// The primitive as a mesh, which is checked against the whole obstacle at once; null for others.
qxCollMesh* GetMeshPrimitive(qxCollPrimitiveGeo&);

} // namespace cc
