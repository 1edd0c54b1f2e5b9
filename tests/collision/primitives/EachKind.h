/*
 * Builds thirteen lists, each with another shape or variant of a shape starting at height z. Tests
 * walk through them and take the primitive at index 0; their messages name a kind by its index
 * here, so new kinds are best appended.
 */
#pragma once
#include "collision/primitives/qxPrimitiveVector.h"

#include <cmath>

inline const cc::qxTolerance Tolerance(measures::qxMetric, 0.01);

// One solid of every kind that can be stretched, from a height upwards.
inline std::vector<cc::qxPrimitiveVector> MakeEachKind(double z) {
    std::vector kinds(13, cc::qxPrimitiveVector(Tolerance));
    kinds[0].AddCylinder(4, 10, z, 1);
    kinds[1].AddConeOrCylinder(3, 6, 10, z, 1);
    kinds[2].AddConeOrCylinder(6, 3, 10, z, 1);
    kinds[3].AddConeOrCylinder(1e-7, 6, 10, z, 1);
    kinds[4].AddSphere(5, z);
    kinds[5].AddTorusOrSphere(8, 5, z);
    kinds[6].AddBarrel(5, 6, 10, 20, z);
    // The arc has the radius 26 = 6 + 20. At the top it gives sqrt(26 * 26 - 51) - 20 = 5, the
    // first argument.
    kinds[7].AddBarrelAdvanced(5, 6, 10, -20, 10 - std::sqrt(26 * 26 - 25 * 25), z);
    kinds[8].AddTruncatedSphere(8, z, 3, 13, 1);
    kinds[9].AddTruncatedTorusSphereOrBarrel(10, 8, z, 0, 10, 1);
    kinds[10].AddTruncatedTorusSphereOrBarrel(20, 30, z, 35, 45, 1);
    kinds[11].AddCylinder(4, 10, z, 1);
    kinds[11].AddInteriorCone(1, 3, 10);
    kinds[12].AddLens(10, 7.25, z, 4, 0, 0, 0);
    return kinds;
}
