#pragma once
#include "collision/conversion/qxCollTool.h"
#include "collision/operation/CollFilterBoxBased.h"

namespace cc {

// Whether a tool touches the obstacle anywhere along a move.
class qxCheckCollToolDynamic {
public:
    qxCheckCollToolDynamic(const CollOptMesh& obstacle, qxCollFilterManager& filters)
        : mObstacle(obstacle), mFilters(filters) {}

    bool CheckCollision(qxCollTool&, const qxCollFramePair&);
    std::uint32_t GetCollidingParts(qxCollTool&, const qxCollFramePair&); // bits, see GetPartFlag

private:
    bool DoesCollide(qxCollTool&, qxCollToolPartIndex, const qxCollFramePair&);
    bool DoesCollide(qxCollPrimitiveGeo&, CollFilterBoxBased&, const qxCollFramePair&);

    const CollOptMesh& mObstacle;
    qxCollFilterManager& mFilters;
};

} // namespace cc
