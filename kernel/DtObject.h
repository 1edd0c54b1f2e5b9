#pragma once
#include "kernel/DtComplex.h"

// One shape in the world. The shape is shared and must outlive it.
struct DT_Object {
    DT_Object(void* client, const DT_Shape& shape);

    void setPlacement(const DT_Placement&);
    void DT_SetMarginVector(const DT_Vec3&);
    void DT_UpdateBBox();
    // For a scene that keeps objects apart by twice the extra margin.
    DT_BBox DT_GrownBBox(const DT_Vec3& extra) const;

    DT_Side side() const { return {shape, placement, margin}; }
    bool DT_ObjectRayCastCore(const DT_Vec3& source, const DT_Vec3& target, double& parameter,
                              DT_Vec3& normal) const;
    int DT_ObjectShapeCastCore(const DT_Shape& cast, const DT_Placement& castPlacement, const DT_Vec3& source,
                               const DT_Vec3& target, DT_CastReport&) const;

    void* const client;
    const DT_Shape& shape;
    const uint32_t number; // of its creation in the process
    DT_Margin margin;
    DT_Placement placement;
    DT_BBox box;           // with the margin
    uint32_t boxCount = 0; // of the boxes so far; tells scenes when to take over the present one
};

// The tests of a pair by the kinds of the two shapes.
// The safety distance follows the axes of the first object, or those of the world.
int IntersectPair(DT_Encounter&, const DT_Vec3& safetyDistance, bool inWorld, DT_TestContext&);
int FindCommonPoint(DT_Encounter&, DT_TestContext&);
int FindPenetrationDepth(DT_Encounter&, DT_TestContext&);
double FindClosestPoints(const DT_Object& a, const DT_Object& b, double maxDist2, DT_Vec3& pa, DT_Vec3& pb);
