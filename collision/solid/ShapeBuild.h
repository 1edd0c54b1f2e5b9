#pragma once
#include "collision/solid/qxCollSolidObject.h"
#include "geometry/mesh/qx3dShape.h"
#include "geometry/mesh/qxTMesh.h"

// Kernel shapes of what the geometry library describes.
namespace solid {

using ShapePtr = qxCollSolidShapeHandle::Ptr;

ShapePtr MakeShape(DT_Shape* shape, std::vector<ShapePtr> operands = {});
// Part i of the shape is triangle i. Indices outside the mesh throw; a mesh without triangles gives an empty
// shape.
ShapePtr BuildMeshShape(const cadcam::qxTMesh<double>&);
// Part i is the segment from point i to the next.
ShapePtr BuildPolyLineShape(const std::vector<cadcam::qxTPoint3d<double>>&);

// Centred at the origin with its axis along y; the placement leads it to where it belongs.
struct PlacedShape {
    ShapePtr shape;
    Matrix4d placement;
};
PlacedShape BuildShape(const cadcam::qx3dShape<double>&);
PlacedShape BuildShape(const cadcam::qxCone<double>&); // which the other form takes for a truncated one

} // namespace solid
