#pragma once
#include "collision/primitives/qxCollPrimitiveGeo.h"

namespace cc {

// A second look at a moving solid's check that could not be completed: solids that are a little smaller and
// larger are asked, then the solid itself in ever shorter steps, and at last at many placements.
class BetwPointsExcHandling {
public:
    explicit BetwPointsExcHandling(const collTri& triangle) : mTriangle(triangle) {}

    // Throws what stays open. The solid ends up at another placement.
    qxCheckRes Settle(qxCollPrimitiveGeo& solid);

private:
    bool VerifyByOffsets(const qxCollPrimitiveGeo&, qxCheckRes&) const;
    bool CheckOffsetCopies(const qxCollPrimitiveGeo&, double distance, qxCheckRes&) const;
    qxCheckRes CheckBetweenPoints(qxCollPrimitiveGeo&);
    qxCheckRes CheckWithToolOffset(const qxCollPrimitiveGeo&);
    qxCheckRes SampleTriangleCheck(qxCollPrimitiveGeo&, int count) const;

    const collTri& mTriangle;
    int mRetries = 0; // with other solids, each started by the one before
};

} // namespace cc
