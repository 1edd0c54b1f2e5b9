#pragma once
#include "collision/conversion/ToolShapeLists.h"
#include "collision/objects/qxCollObject.h"
#include "tools/qxTool.h"

namespace cc {

// Turns tools into what the checker tests.
struct qxSolidCollObjectCreator {
    using ObjectPtr = collision::qxCollObject<double>::Ptr;

    // A group with a member for each of the parts, which bears the part's flag. All of them are smaller by
    // the offset, so that only what is deeper touches; nothing may be left of a tool, which gives an empty
    // pointer or code 191. The tolerance is that of meshes. Tools without a conversion throw.
    static ObjectPtr CreateFromTool(const misc::qxAutoPointer<const cadcam::qxTool>&, const qxstring& name,
                                    cadcam::qxToolPartFlags parts, double tolerance, double offset);
    // Such a group of the parts that have any shapes, or points.
    static ObjectPtr CreateGroupFromShapeLists(const ToolShapeLists&, const qxstring& name);
    static ObjectPtr CreateGroupFromMeshes(const ToolMeshes&, const qxstring& name);

    static qxstring MakeOffsetName(const qxstring& name, double offset);
    // "name (Flute Part + Holder Part)", or the parts alone without a name. A whole tool keeps its name.
    static qxstring MakePartName(const qxstring& name, cadcam::qxToolPartFlags parts);
    // The part at this position from the tip upwards, from 0 on. Both throw for anything but a single part.
    static cadcam::qxToolPartFlags ToToolPartInformation(unsigned index);
    static unsigned ToPartIndex(cadcam::qxToolPartFlags part);
};

} // namespace cc
