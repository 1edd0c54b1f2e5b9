#pragma once
#include "collision/conversion/qxPrimitiveListOffsetFactory.h"
#include "collision/conversion/qxTool2PrimitiveConversionFactory.h"

namespace cc {

// Lets the parts of a converted tool grow or shrink. Pieces of typed tools are offset one by one; a part that
// is given by a solid is offset as a whole.
class CollisionToolOffsetter {
public:
    using Mode = qxPrimitiveListOffsetFactory::Mode;

    CollisionToolOffsetter(Mode mode, const qxCollMesh::ObjectPtr& obstacle)
        : mMode(mode), mObstacle(obstacle) {}

    std::vector<qxCollToolPart> OffsetTool(const std::vector<ConvertedToolPart>&,
                                           const qxCollToolInfo&) const;
    // One part by itself. A copy when there is no offset.
    qxCollToolPart OffsetPart(const ConvertedToolPart&, const qxCollToolOffsets&) const;

private:
    Mode mMode;
    const qxCollMesh::ObjectPtr& mObstacle;
};

} // namespace cc
