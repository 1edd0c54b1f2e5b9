#pragma once
// The names that a host meets in the checker's interface.
#include "geometry/core/qxMatrix.h"
#include "geometry/core/qxTPoint.h"
#include "geometry/mesh/qx3dShape.h"
#include "geometry/mesh/qxTMesh.h"
#include "misc/src/qxAutoPointer.h"
#include "misc/src/qxException.h"
#include "misc/src/qxstring.h"

namespace cadcam {
class qxTool;
}

using cadcam::qx3dShape;
using cadcam::qxMatrix;
using cadcam::qxTMesh;
using cadcam::qxTool;
using cadcam::qxTPoint3d;
using misc::qxAutoPointer;
using misc::qxException;
using misc::qxstring;
