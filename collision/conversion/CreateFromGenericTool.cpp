#include "collision/conversion/CreateFromGenericTool.h"

#include "collision/conversion/qxGenericToolOffsetter.h"
#include "collision/conversion/qxGenericToolToShapesConverter.h"

namespace cc {

collision::qxCollObject<double>::Ptr CreateFromGenericToolShapes(const cadcam::qxGenericTool& tool,
                                                                 const qxstring& name,
                                                                 cadcam::qxToolPartFlags parts,
                                                                 double tolerance, double offset) {
    qxGenericToolToShapesConverter::ToolPartShapes<double> shapes;
    qxGenericToolToShapesConverter::Convert(*qxGenericToolOffsetter::Offset(tool, -offset, tolerance),
                                            shapes);

    auto* group = new collision::qxCollGroup<double>;
    const collision::qxCollObject<double>::Ptr object(group);
    group->name = MakeOffsetName(name, offset);
    const auto add = [&](const cadcam::qx3dShapeList<double>& list, cadcam::qxToolPartFlags part) {
        if (parts & part) AddPart(*group, list, part);
    };
    add(shapes.cuttingParts, cadcam::qxCuttingPartFlag);
    add(shapes.nonCuttingParts, cadcam::qxNonCuttingPartFlag);
    add(shapes.arbors, cadcam::qxArborFlag);
    add(shapes.holders, cadcam::qxHolderFlag);
    return object;
}

} // namespace cc
