#pragma once
#include "geometry/core/qxMatrix.h"

// The axes of a placed object (0 to 2) and its origin (3).
namespace cadcam {

template<class T> qxTPoint3d<T> GetColumn(const qxMatrix<T, 4, 4>& placement, int column) {
    return {placement(0, column), placement(1, column), placement(2, column)};
}

template<class T> void SetColumn(qxMatrix<T, 4, 4>& placement, int column, const qxTPoint3d<T>& v) {
    for (int row = 0; row < 3; ++row) placement(row, column) = v[row];
}

} // namespace cadcam
