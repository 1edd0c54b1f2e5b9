#pragma once
#include "collision/conversion/qxSolidCollObjectCreator.h"
#include "tools/qxGenericTool.h"

namespace cc {

// Like qxSolidCollObjectCreator::CreateFromTool, but with shapes in place of meshes wherever a part is round.
// The gaps that the offset opens between parts stay.
collision::qxCollObject<double>::Ptr CreateFromGenericToolShapes(const cadcam::qxGenericTool&,
                                                                 const qxstring& name,
                                                                 cadcam::qxToolPartFlags parts,
                                                                 double tolerance, double offset);

} // namespace cc
