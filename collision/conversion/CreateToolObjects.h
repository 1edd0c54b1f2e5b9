#pragma once
#include "collision/objects/qxCollObject.h"
#include "geometry/mesh/qx3dShape.h"
#include "geometry/mesh/qxTMesh.h"
#include "tools/qxTool.h"

#include <map>
#include <set>

// Collision objects of which each has a name of its own: whole shapes, meshes and tools, or a tool's parts.
namespace cc {

using CollObjectPtr = collision::qxCollObject<double>::Ptr;

// A tool, or part of it, made smaller by each depth. The first depth at which nothing is left has an empty
// pointer; there are no others above it.
using ThresholdTable = std::map<double, CollObjectPtr>;

struct ToolObjects {
    std::map<qxstring, CollObjectPtr> objects; // without anything in it where nothing is left of a part
    std::map<qxstring, ThresholdTable> thresholdObjects;
    std::set<qxstring> partNames; // of parts that have no object
};

CollObjectPtr CreateFromShape(const misc::qxAutoPointer<cadcam::qx3dShape<double>>&, const qxstring& name);
CollObjectPtr CreateFromMesh(const misc::qxAutoPointer<cadcam::qxTMesh<float>>&, const qxstring& name);
// Smaller by the offset. A split tool has an object for each part.
ToolObjects CreateToolObjects(const misc::qxAutoPointer<const cadcam::qxTool>&, const qxstring& name,
                              double tolerance, double offset, bool split, bool reportsParts,
                              const std::set<double>& depthThresholds);

} // namespace cc
