#pragma once
#include "collision/primitives/qxCollMesh.h"
#include "collision/primitives/qxPrimitiveVector.h"
#include "tools/qxSolidDefinition.h"

namespace cc {

// The solids of a part of a tool that starts at a height; none for an empty mesh. Meshes are checked against
// the obstacle. Anything but a body of revolution or a mesh throws.
class Solid2PrimitiveConverter {
public:
    static qxPrimitiveVector Convert(const cadcam::qxSolidDefinition<double>&, double height,
                                     const qxTolerance&, const qxCollMesh::ObjectPtr& obstacle);
};

} // namespace cc
