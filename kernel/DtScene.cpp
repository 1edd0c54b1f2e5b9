/*
 * Runs the collision tests and casts of a scene on top of a broad phase. Added objects become
 * proxies there, and its callbacks enter and erase the pairs in m_encounters. Tests and casts
 * first hand over the boxes that have changed, then look at the shapes of the candidates alone.
 * For a pair, the response table picks the kind of test, and contacts go through DT_ReportContact
 * to the callbacks.
 */
#include "kernel/DtScene.h"

#include <tuple>

DT_Scene::DT_Scene()
    : broadPhase(
          this,
          [](void* scene, void* a, void* b) {
              static_cast<DT_Scene*>(scene)->DT_BeginOverlap(static_cast<DT_Object*>(a),
                                                             static_cast<DT_Object*>(b));
          },
          [](void* scene, void* a, void* b) {
              static_cast<DT_Scene*>(scene)->DT_EndOverlap(static_cast<DT_Object*>(a),
                                                           static_cast<DT_Object*>(b));
          }) {}

// Asks for twice the room and one more, so that an empty list grows too: 1, 3, 7 and so on. The
// push_back that follows then needn't allocate and can't fail.
template<class T> static void MakeRoomForOne(std::vector<T>& list) {
    if (list.size() == list.capacity()) list.reserve(2 * list.size() + 1);
}

// A proxy that nobody knew would never be removed, so nothing may fail once it exists.
void DT_Scene::addObject(DT_Object& object) {
    const DT_BBox box = object.DT_GrownBBox(m_halfSafetyDistance);
    double min[3], max[3];
    Store(box.minimum(), min);
    Store(box.maximum(), max);
    MakeRoomForOne(m_entries);
    BP_Proxy* proxy = BP_CreateProxy(&broadPhase, &object, min, max);
    m_entries.push_back({&object, proxy, object.boxCount});
}

void DT_Scene::removeObject(DT_Object& object) {
    const auto entry = std::find_if(m_entries.begin(), m_entries.end(),
                                    [&object](const Entry& e) { return e.object == &object; });
    if (entry == m_entries.end()) return;
    BP_Proxy* proxy = entry->proxy;
    m_entries.erase(entry);
    BP_DestroyProxy(&broadPhase, proxy);
}

void DT_Scene::setSafetyDistance(const DT_Vec3& distance) {
    const DT_Vec3 half = distance * 0.5;
    if (half == m_halfSafetyDistance) return;
    // DT_Margin turns negative components into 0. A distance of 0.2 gives each object 0.1, so that
    // boxes up to 0.2 apart still meet.
    m_halfSafetyDistance = DT_Margin(half).values();
    // One less than the object's counter is sure to differ from it, even when 0 wraps around, so
    // the next takeOverBoxes renews every box.
    for (Entry& entry : m_entries) entry.boxCount = entry.object->boxCount - 1; // all have grown or shrunk
    double margin[3];
    Store(m_halfSafetyDistance, margin);
    BP_SetSceneSafetyMargin(&broadPhase, margin);
}

void DT_Scene::takeOverBoxes() {
    for (Entry& entry : m_entries) {
        if (entry.boxCount == entry.object->boxCount) continue;
        const DT_BBox box = entry.object->DT_GrownBBox(m_halfSafetyDistance);
        double min[3], max[3];
        Store(box.minimum(), min);
        Store(box.maximum(), max);
        BP_SetBBox(entry.proxy, min, max);
        entry.boxCount = entry.object->boxCount;
    }
}

static DT_Encounter MakeEncounter(DT_Object* a, DT_Object* b) {
    // Complex is 0 and Convex 1, so the type outweighs the number: complex object 9 comes before
    // convex object 2, and of two convex objects the lower number leads. The order doesn't depend
    // on which object the broad phase names first, so DT_EndOverlap finds the key that
    // DT_BeginOverlap stored.
    const auto rank = [](const DT_Object* o) { return std::tuple(o->shape.GetType(), o->number); };
    if (rank(b) < rank(a)) std::swap(a, b);
    return {a, b, {}};
}

void DT_Scene::DT_BeginOverlap(DT_Object* a, DT_Object* b) {
    const DT_Encounter encounter = MakeEncounter(a, b);
    m_encounters.emplace(std::pair(encounter.first->number, encounter.second->number), encounter);
}

void DT_Scene::DT_EndOverlap(DT_Object* a, DT_Object* b) {
    const DT_Encounter encounter = MakeEncounter(a, b);
    m_encounters.erase({encounter.first->number, encounter.second->number});
}

uint32_t DT_Scene::test(const DT_RespTable& table) {
    takeOverBoxes();
    const DT_Vec3 safetyDistance = m_halfSafetyDistance * 2;
    uint32_t count = 0;
    // The contacts of the pair that ends the loop are counted too, because DT_TestEncounter adds
    // them before it returns.
    for (auto& [numbers, encounter] : m_encounters)
        if (DT_TestEncounter(encounter, table, safetyDistance, count) && earlyOut) break;
    return count;
}

int DT_Scene::DT_TestEncounter(DT_Encounter& encounter, const DT_RespTable& table,
                               const DT_Vec3& safetyDistance, uint32_t& count) {
    encounter.v = {};
    const DT_RespTable::Found found = table.find(encounter.first, encounter.second);
    DT_TestContext context{&encounter, found.list, found.class1, found.class2, 0};
    int result = 0;
    // The list's largest type picks one test for all its callbacks. Without a response no case
    // applies: the pair costs only the lookup, and the result 0 lets the loop go on.
    switch (found.list->type) {
    case DT_INTERSECT_RESPONSE:
        result = IntersectPair(encounter, safetyDistance, measuresInWorld, context);
        break;
    case DT_COMMON_POINT_RESPONSE:
        result = FindCommonPoint(encounter, context);
        break;
    case DT_PENETRATION_DEPTH_RESPONSE:
        result = FindPenetrationDepth(encounter, context);
        break;
    }
    count += context.reported;
    return result;
}

int DT_ReportContact(DT_TestContext& context, uint32_t part1, uint32_t part2, DT_Vec3 p1, DT_Vec3 p2) {
    ++context.reported;
    DT_Object *first = context.encounter->first, *second = context.encounter->second;
    // Parts and points change places along with their objects, or a callback would get the point
    // of the other one. Equal classes are exchanged too.
    if (!(context.class1 < context.class2)) {
        std::swap(first, second);
        std::swap(part1, part2);
        std::swap(p1, p2);
    }
    DT_ContactData contact;
    Store(p1, contact.point1);
    Store(p2, contact.point2);
    contact.part1 = part1;
    contact.part2 = part2;
    return context.list->call(first->client, second->client, contact);
}

DT_Scene* DT_CreateScene() {
    return new DT_Scene;
}
void DT_DestroyScene(DT_Scene* scene) {
    delete scene;
}
void DT_AddObject(DT_Scene* scene, DT_Object* object) {
    scene->addObject(*object);
}
void DT_RemoveObject(DT_Scene* scene, DT_Object* object) {
    scene->removeObject(*object);
}
void DT_SetSafetyDistance(DT_Scene* scene, const double d[3]) {
    scene->setSafetyDistance(ToVec3(d));
}
void DT_EnableEarlyOut(DT_Scene* scene) {
    scene->earlyOut = true;
}
void DT_DisableEarlyOut(DT_Scene* scene) {
    scene->earlyOut = false;
}
uint32_t DT_Test(DT_Scene* scene, DT_RespTable* table) {
    return scene->test(*table);
}

void DT_CallResponse(DT_RespTable* table, DT_Object* o1, DT_Object* o2, const DT_ContactData* contact) {
    // Keeps the order of the arguments, without sorting by class as DT_ReportContact does, so the
    // contact has to match that order. Objects without a class lead to the empty list, and nothing
    // is called.
    table->find(o1, o2).list->call(o1->client, o2->client, *contact);
}

namespace {

struct RayQuery {
    void* ignoredClient;
    DT_Vec3 normal;
};

// Each hit lowers the maximum, so that the last one accepted is the nearest.
bool DT_RayCallback(void* data, void* client, const double source[3], const double target[3],
                    double* maxParam) {
    auto& query = *static_cast<RayQuery*>(data);
    const auto& object = *static_cast<const DT_Object*>(client);
    // The ignored client is compared first, so that its object is never cast against and can't
    // lower the maximum for those behind it.
    return object.client != query.ignoredClient &&
           object.DT_ObjectRayCastCore(ToVec3(source), ToVec3(target), *maxParam, query.normal);
}

struct CastQuery {
    uint32_t count;
    const DT_Shape& shape;
    const DT_Placement& placement;
    DT_CastCallback callback;
    void* clientData;
};

int DT_CastBoxCallback(void* data, void* client, const double source[3], const double target[3]) {
    auto& query = *static_cast<CastQuery*>(data);
    const auto& object = *static_cast<const DT_Object*>(client);
    DT_CastReport report{0, query.callback, query.clientData, object.client};
    const int result =
        object.DT_ObjectShapeCastCore(query.shape, query.placement, ToVec3(source), ToVec3(target), report);
    // Added whatever the result is, so that the hits of the last object visited are counted as
    // well.
    query.count += report.count;
    return result;
}

} // namespace

void* DT_RayCast(DT_Scene* scene, void* ignoreClient, const double source[3], const double target[3],
                 double maxParam, double* param, double normal[3]) {
    scene->takeOverBoxes();
    RayQuery query{ignoreClient, {}};
    void* hit = BP_RayCast(&scene->broadPhase, DT_RayCallback, &query, source, target, &maxParam);
    // On a miss, param and normal keep what they held.
    if (!hit) return nullptr;
    *param = maxParam;
    Store(query.normal, normal);
    return static_cast<DT_Object*>(hit)->client;
}

uint32_t DT_ShapeCast(DT_Scene* scene, DT_Shape* shape, const float* matrix, const double source[3],
                      const double target[3], DT_CastCallback callback, void* clientData) {
    scene->takeOverBoxes();
    const DT_Placement placement = matrix ? DT_Placement::fromMatrix(matrix) : DT_Placement();
    DT_BBox box;
    // The box has no margin and only serves the broad phase in finding objects along the path;
    // DT_CastBoxCallback then casts the shape itself, in the same placement.
    shape->GetBBox(placement, DT_Margin(), box);
    double lo[3], hi[3];
    Store(box.minimum(), lo);
    Store(box.maximum(), hi);
    CastQuery query{0, *shape, placement, callback, clientData};
    BP_BoxCast(&scene->broadPhase, DT_CastBoxCallback, &query, lo, hi, source, target);
    return query.count;
}
