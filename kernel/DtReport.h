#pragma once
#include "kernel/DtKernel.h"
#include "kernel/DtTypes.h"

struct DT_ResponseList;

// Two objects of a scene whose grown boxes overlap: a complex shape before a convex one, else the older
// object first.
struct DT_Encounter {
    DT_Object *first, *second;
    DT_Vec3 v; // where the pair test starts, and what it leaves behind
};

// One test of a pair. It holds the response classes, so that a test writes nothing into the objects: other
// threads may test them with other partners.
struct DT_TestContext {
    DT_Encounter* encounter;
    const DT_ResponseList* list;
    uint32_t class1, class2;
    uint32_t reported;
};

// Calls the responses for a contact of two parts; the callbacks get the object of the lower class first.
int DT_ReportContact(DT_TestContext& context, uint32_t part1, uint32_t part2, DT_Vec3 p1, DT_Vec3 p2);

struct DT_CastReport {
    uint32_t count;
    DT_CastCallback callback;
    void* clientData;
    void* client; // of the object that is hit
};
