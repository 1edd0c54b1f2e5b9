#pragma once
#include "geometry/core/qx3dGeometry.h"
#include "geometry/core/qxMatrix.h"

namespace cadcam {

// Transformed copies. An arc has to stay an arc, and a contour may hold lines and arcs only; all else throws.
struct qx3dTransformationFactory {
    template<class T> static qxTPoint3d<T> Transform(const qxTPoint3d<T>&, const qxMatrix<T, 4, 4>&);
    template<class T> static qx3dLine<T> Transform(const qx3dLine<T>&, const qxMatrix<T, 4, 4>&);
    template<class T> static qx3dArc<T> Transform(const qx3dArc<T>&, const qxMatrix<T, 4, 4>&);
    template<class T> static qx3dPolyLine<T> Transform(const qx3dPolyLine<T>&, const qxMatrix<T, 4, 4>&);
    template<class T> static qx3dContour<T> Transform(const qx3dContour<T>&, const qxMatrix<T, 4, 4>&);
};

} // namespace cadcam
using cadcam::qx3dTransformationFactory;
