#pragma once
#include "geometry/mesh/qx3dShapeList.h"
#include "tools/qxGenericTool.h"

namespace cc {

// Turns the parts of a tool into shapes, or into meshes where shapes can't express them, in the tool's frame.
// Holders of turning tools throw.
struct qxGenericToolToShapesConverter {
    template<class T> struct ToolPartShapes {
        cadcam::qx3dShapeList<T> holders, arbors, nonCuttingParts, cuttingParts;
    };

    // Adds to what the lists hold.
    template<class T> static void Convert(const cadcam::qxGenericTool&, ToolPartShapes<T>&);
    template<class T>
    static misc::qxAutoPointer<cadcam::qx3dShapeList<T>>
    ConvertSolidDefinition(const cadcam::qxSolidDefinition<double>&,
                           const cadcam::qxMatrix<double, 4, 4>& placement);

private:
    template<class S, class T> class SolidDefinitionToShapesConverter;
};

} // namespace cc
