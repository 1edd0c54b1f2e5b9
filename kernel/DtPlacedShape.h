#pragma once
#include "kernel/DtKernel.h"

// A convex shape in a frame of its own, for the library's use; null for a complex shape. The shape must
// outlive it. The matrix is laid out as that of an object.
DT_Shape* DT_NewPlacedShape(DT_Shape* shape, const double matrix[16]);
