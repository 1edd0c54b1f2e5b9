/*
 * Offsets a generic tool, converts it to shapes and hands the lists of the requested parts to
 * qxSolidCollObjectCreator, which groups them under a name that carries the offset.
 */
#include "collision/conversion/CreateFromGenericTool.h"

#include "collision/conversion/qxGenericToolOffsetter.h"
#include "collision/conversion/qxGenericToolToShapesConverter.h"

namespace cc {

collision::qxCollObject<double>::Ptr CreateFromGenericToolShapes(const cadcam::qxGenericTool& tool,
                                                                 const qxstring& name,
                                                                 cadcam::qxToolPartFlags parts,
                                                                 double tolerance, double offset) {
    qxGenericToolToShapesConverter::ToolPartShapes<double> shapes;
    // A positive offset makes the tool smaller here, hence the minus sign.
    qxGenericToolToShapesConverter::Convert(*qxGenericToolOffsetter::Offset(tool, -offset, tolerance),
                                            shapes);

    ToolShapeLists chosen;
    const auto choose = [&](const cadcam::qx3dShapeList<double>& list, cadcam::qxToolPartFlags part) {
        // A list is stored under the index of its part, so the creator can still tell holder from
        // arbor. Parts missing from the flags keep the list they were constructed with.
        if (parts & part) chosen[qxSolidCollObjectCreator::ToPartIndex(part)] = list;
    };
    choose(shapes.cuttingParts, cadcam::qxCuttingPartFlag);
    choose(shapes.nonCuttingParts, cadcam::qxNonCuttingPartFlag);
    choose(shapes.arbors, cadcam::qxArborFlag);
    choose(shapes.holders, cadcam::qxHolderFlag);
    return qxSolidCollObjectCreator::CreateGroupFromShapeLists(
        chosen, qxSolidCollObjectCreator::MakeOffsetName(name, offset));
}

} // namespace cc
