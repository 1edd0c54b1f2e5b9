#pragma once
#include "geometry/core/qxMatrix.h"

#include <array>

namespace cc {

template<class T> using TriangleCorners = std::array<cadcam::qxTPoint3d<T>, 3>;

// Whether a triangle and a solid box share a point. Touching counts.
template<class T>
bool IsTriangleOverlappingAxisAlignedBox(const TriangleCorners<T>&, const cadcam::qxTPoint3d<T>& center,
                                         const cadcam::qxTPoint3d<T>& halfExtents);
// The rows of the matrix are the box's axes.
template<class T>
bool IsTriangleOverlappingOrientedBox(const TriangleCorners<T>&, const cadcam::qxTPoint3d<T>& center,
                                      const cadcam::qxMatrix<T, 3, 3>& axes,
                                      const cadcam::qxTPoint3d<T>& halfExtents);
// One of the two.
bool IsTriangleOverlappingBox(const TriangleCorners<double>&, const cadcam::qxTPoint3d<double>& center,
                              const cadcam::qxMatrix<double, 3, 3>& axes,
                              const cadcam::qxTPoint3d<double>& halfExtents);

} // namespace cc
