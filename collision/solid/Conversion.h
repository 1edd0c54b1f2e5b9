#pragma once
#include "collision/solid/ShapeBuild.h"

// Solid objects of what the geometry library describes. Empty meshes and polylines throw, as do kinds without
// a conversion.
namespace solid {

ObjectPtr MakeSolidObject(const ShapePtr& shape, const misc::qxstring& name, const Matrix4d& shapePlacement);
// Only a mesh takes the matrix, as its place within the object; everything else stands where it says itself.
ObjectPtr ConvertObject(const cadcam::qx3dObject<double>&, const Matrix4d& creationMatrix,
                        const misc::qxstring& name);
ObjectPtr ConvertGeometry(const cadcam::qx3dGeometry<double>&, const misc::qxstring& name);
ObjectPtr ConvertGeometry(const cadcam::qx2dGeometry<double>&, const misc::qxstring& name);

void CheckIsConvertible(const cadcam::qx2dPolyLine<double>&);
void CheckIsConvertible(const cadcam::qx3dPolyLine<double>&);

} // namespace solid
