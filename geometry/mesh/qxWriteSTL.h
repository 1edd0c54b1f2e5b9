#pragma once
#include "geometry/core/qx3dGeometry.h"
#include "geometry/mesh/qxTMesh.h"
#include "misc/src/qxFileName.h"

namespace cadcam {

// Replaces the file. A binary file may keep the header of the one that it replaces; it always holds floats, a
// text file does so on request.
template<class T>
void qxWriteSTL(const misc::qxFileName& fileName, const qxTMesh<T>& mesh, bool binary, bool keepHeader,
                bool asFloat);
template<class T> void qxSaveMeshAsSTL(const qxTMesh<T>& mesh, const misc::qxstring& fileName);
// The points of a profile as text; x and y below zero count as zero.
template<class T> void qxWritePointList(const qx3dPolyLine<T>& polyLine, const misc::qxstring& fileName);

} // namespace cadcam
