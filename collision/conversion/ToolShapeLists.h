#pragma once
#include "geometry/mesh/qx3dShapeList.h"
#include "geometry/mesh/qxTMesh.h"

#include <array>

// What the parts of a tool are made of, from the tip upwards.
namespace cc {

class qxCollTool;

using ToolShapeLists = std::array<cadcam::qx3dShapeList<double>, 4>;
using ToolMeshes = std::array<misc::qxAutoPointer<cadcam::qxTMesh<double>>, 4>; // empty for missing parts

void FillShapeLists(const qxCollTool&, ToolShapeLists&); // adds to the lists
std::size_t CountShapes(const ToolShapeLists&);
std::size_t CountPoints(const ToolMeshes&);

// A bound that isn't included has to be passed by more than the tolerance, any other may be missed by as
// much.
bool IsWithinRange(double value, double low, double high, bool includesLow, bool includesHigh,
                   double tolerance);

} // namespace cc
