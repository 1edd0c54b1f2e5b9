#pragma once
#include "kernel/DtComplex.h"

// v is the shortest way out: pa - pb. False when the shapes are apart or only touch.
bool Convex_penetration_depth(const DT_Convex& a, const DT_Convex& b, DT_Vec3& v, DT_Vec3& pa, DT_Vec3& pb);
// Takes two convex shapes apart from their margins, in which shallow contacts are found more cheaply.
bool Convex_margin_penetration_depth(const DT_Side& a, const DT_Side& b, DT_Vec3& v, DT_Vec3& pa,
                                     DT_Vec3& pb);
