#pragma once
#include "geometry/mesh/qxTMesh.h"
#include "tools/qxTool.h"

namespace cc {

using ToolMeshPtr = misc::qxAutoPointer<cadcam::qxTMesh<double>>;

// The body of revolution that some parts of a tool make up, smaller by the offset as a whole. Throws for
// tools of other kinds, and when the offset leaves nothing of the cutting part.
ToolMeshPtr CreateRevolvedToolMesh(const cadcam::qxTool&, cadcam::qxToolPartFlags parts, double tolerance,
                                   double offset);
// Without a point when the tool has no such part.
ToolMeshPtr CreatePartMesh(const cadcam::qxTool&, cadcam::qxToolPartFlags singlePart, double tolerance,
                           double offset);

} // namespace cc
