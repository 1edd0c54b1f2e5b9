#pragma once
#include "collision/objects/qxCollObject.h"
#include "geometry/mesh/qx3dShapeList.h"
#include "tools/qxTool.h"

namespace cc {

qxstring MakeOffsetName(const qxstring& name, double offset);
qxstring MakePartName(const qxstring& name, cadcam::qxToolPartFlags singlePart); // "name (Holder Part)"
// Makes the shapes of one part a member of the tool's group.
void AddPart(collision::qxCollGroup<double>& tool, const cadcam::qx3dShapeList<double>&,
             cadcam::qxToolPartFlags singlePart);

// Turns tools into what the checker tests.
struct qxSolidCollObjectCreator {
    using ObjectPtr = collision::qxCollObject<double>::Ptr;

    // A group with a member for each of the parts, which bears the part's flag. All of them are smaller by
    // the offset, so that only what is deeper touches; nothing may be left of a tool, which gives an empty
    // pointer or code 191. The tolerance is that of meshes. Tools without a conversion throw.
    static ObjectPtr CreateFromTool(const misc::qxAutoPointer<const cadcam::qxTool>&, const qxstring& name,
                                    cadcam::qxToolPartFlags parts, double tolerance, double offset);
};

} // namespace cc
