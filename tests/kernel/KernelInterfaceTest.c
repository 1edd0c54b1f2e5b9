/*
 * Runs a whole collision test through the C interface, from creating shapes to counting callbacks,
 * and so shows that the header compiles as C.
 */
#include "kernel/DtKernel.h"

static int CountContact(void* clientData, void* client1, void* client2, const DT_ContactData* contact) {
    (void)client1;
    (void)client2;
    (void)contact;
    /* The counter is the local variable whose address was registered with the response. */
    ++*(int*)clientData;
    return 0;
}

/* Two unit spheres, apart by the given distance of their centres. */
int CountSphereContactsInC(double distance) {
    int contacts = 0;
    const double position[3] = {distance, 0, 0};
    DT_Shape* sphere = DT_NewSphere(1);
    DT_Object *a = DT_CreateObject(0, sphere), *b = DT_CreateObject(0, sphere);
    DT_Scene* scene = DT_CreateScene();
    DT_RespTable* table = DT_CreateRespTable();
    const uint32_t cls = DT_GenResponseClass(table);
    DT_SetPosition(b, position);
    DT_AddObject(scene, a);
    DT_AddObject(scene, b);
    DT_SetResponseClass(table, a, cls);
    DT_SetResponseClass(table, b, cls);
    DT_AddDefaultResponse(table, CountContact, DT_INTERSECT_RESPONSE, &contacts);
    DT_Test(scene, table);
    DT_RemoveObject(scene, a);
    DT_RemoveObject(scene, b);
    DT_DestroyScene(scene);
    DT_DestroyRespTable(table);
    DT_DestroyObject(a);
    DT_DestroyObject(b);
    DT_DeleteShape(sphere);
    return contacts;
}
