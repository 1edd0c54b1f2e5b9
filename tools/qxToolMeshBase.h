#pragma once
#include "geometry/mesh/qxTMesh.h"
#include "misc/src/qxAutoPointer.h"
#include "tools/ToolParts.h"

namespace cadcam {

// What turns a tool, or some of its parts, into a mesh.
template<class T> class qxToolMeshBase {
public:
    enum MeshToolType : std::uint32_t {
        CuttingPart = qxCuttingPartFlag,
        NonCuttingPart = qxNonCuttingPartFlag,
        Arbor = qxArborFlag,
        Holder = qxHolderFlag,
        All = qxAllPartsFlag
    };

    virtual ~qxToolMeshBase() = default;
    // A new mesh in the tool's units. Only revolved surfaces can be turned inside out.
    virtual misc::qxAutoPointer<qxTMesh<T>> CreateMesh(bool invertOrientation) = 0;
};

} // namespace cadcam
