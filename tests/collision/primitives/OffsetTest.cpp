/*
 * Grows and shrinks the solids of MakeEachKind, except lenses, with AppendRoughOffset and compares
 * the results with the parallel bodies that Outline derives from the measured radii. MeasureRadius
 * reads the source as well as its copies. One bound each way holds at all tested heights, while
 * the opposite bound is checked along the side only.
 */
#include "collision/primitives/AppendRoughOffset.h"
#include "collision/primitives/VisitPrimitive.h"
#include "tests/collision/primitives/EachKind.h"
#include "tests/collision/primitives/Outline.h"

#include <gtest/gtest.h>

using namespace cc;

// Shrunk copies lie within the body that is everywhere deeper than the distance, grown ones around the one
// that is closer; they differ by sharp edges only.
TEST(RoughOffset, FollowsTheParallelBody) {
    int kind = -1;
    for (auto& list : MakeEachKind(0)) {
        auto& primitive = list.GetPrimitive(0);
        ++kind;
        if (dynamic_cast<const qxCollLens*>(&primitive)) continue;
        const Outline outline(0, 10, [&](double height) { return MeasureRadius(primitive, height); });
        for (const double distance : {0.1, 0.5}) {
            qxPrimitiveVector grown(Tolerance), shrunk(Tolerance);
            AppendRoughOffset(grown, primitive, distance);
            AppendRoughOffset(shrunk, primitive, -distance);
            // Runs past both ends of the solid, where -1 stands for nothing and goes through the
            // same comparisons: an inner of -1 demands an innerRadius below -0.98, so the shrunk
            // copy must be empty there.
            for (double height = -1; height < 11; height += 0.13) {
                // Sharp edges near the flat ends may exceed the true body, so both bounds apply
                // only away from them: from 0.52 to 9.48 for a distance of 0.5.
                const bool isAtSide = distance + 0.02 < height && height < 9.98 - distance;
                const double outer = outline.GetGrown(height, distance),
                             inner = outline.GetShrunk(height, distance);
                const double outerRadius = MeasureRadius(grown, height),
                             innerRadius = MeasureRadius(shrunk, height);
                EXPECT_GT(outerRadius, outer - 0.02) << kind << " grown by " << distance << " at " << height;
                EXPECT_LT(innerRadius, inner + 0.02) << kind << " shrunk by " << distance << " at " << height;
                if (!isAtSide) continue;
                EXPECT_LT(outerRadius, outer + 0.02) << kind << " grown by " << distance << " at " << height;
                EXPECT_GT(innerRadius, inner - 0.02) << kind << " shrunk by " << distance << " at " << height;
            }
        }
    }
}
