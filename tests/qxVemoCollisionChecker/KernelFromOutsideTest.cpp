// The kernel as a host sees it: the functions of the shared library and nothing else.
#include "tests/kernel/KernelFixture.h"

#include <atomic>
#include <cstdlib>
#include <new>
#include <set>
#include <thread>
#include <vector>

// Counts the calls of the replaced operator new below. It is atomic because
// ThreadsShareObjectsAndScenes allocates on several threads at once, where a plain counter would
// be a data race.
static std::atomic<size_t> allocations;

// Replacing the global form counts allocations without any change to the callers. The standard
// array form forwards to it by default, so new[] is counted as well.
[[gnu::noinline]] void* operator new(size_t size) {
    ++allocations;
    if (void* p = std::malloc(size)) return p;
    throw std::bad_alloc();
}
// This form reports failure by a null pointer instead of an exception. It has to draw on malloc as
// well, since its memory ends in the same operator delete.
[[gnu::noinline]] void* operator new(size_t size, const std::nothrow_t&) noexcept {
    ++allocations;
    return std::malloc(size);
}
// What the replaced operator new hands out comes from malloc, so both forms of delete must use
// free. The sized one ignores its size.
[[gnu::noinline]] void operator delete(void* p) noexcept {
    std::free(p);
}
[[gnu::noinline]] void operator delete(void* p, size_t) noexcept {
    std::free(p);
}

namespace {

// One that the library doesn't export stops this program from linking.
const void* const functions[] = {
    (void*)&BP_BoxCast,
    (void*)&BP_CreateProxy,
    (void*)&BP_CreateScene,
    (void*)&BP_DestroyProxy,
    (void*)&BP_DestroyScene,
    (void*)&BP_GetSceneSafetyMargin,
    (void*)&BP_RayCast,
    (void*)&BP_SceneHasSafetyMargin,
    (void*)&BP_SetBBox,
    (void*)&BP_SetSceneSafetyMargin,
    (void*)&DT_AddClassResponse,
    (void*)&DT_AddDefaultResponse,
    (void*)&DT_AddObject,
    (void*)&DT_AddPairResponse,
    (void*)&DT_Begin,
    (void*)&DT_CallResponse,
    (void*)&DT_ChangeVertexBase,
    (void*)&DT_ClearResponseClass,
    (void*)&DT_CreateObject,
    (void*)&DT_CreateRespTable,
    (void*)&DT_CreateScene,
    (void*)&DT_DeleteShape,
    (void*)&DT_DeleteVertexBase,
    (void*)&DT_DestroyObject,
    (void*)&DT_DestroyRespTable,
    (void*)&DT_DestroyScene,
    (void*)&DT_DisableEarlyOut,
    (void*)&DT_EnableEarlyOut,
    (void*)&DT_End,
    (void*)&DT_EndComplexShape,
    (void*)&DT_EndPolytope,
    (void*)&DT_EndUnsafe,
    (void*)&DT_GenResponseClass,
    (void*)&DT_GetBBox,
    (void*)&DT_GetClosestPair,
    (void*)&DT_GetMatrixd,
    (void*)&DT_GetMatrixf,
    (void*)&DT_NewBarrel,
    (void*)&DT_NewBox,
    (void*)&DT_NewComplexShape,
    (void*)&DT_NewCone,
    (void*)&DT_NewCylinder,
    (void*)&DT_NewDisk,
    (void*)&DT_NewEllipsoid,
    (void*)&DT_NewHull,
    (void*)&DT_NewLineSegment,
    (void*)&DT_NewMinkowski,
    (void*)&DT_NewPoint,
    (void*)&DT_NewPolytope,
    (void*)&DT_NewSphere,
    (void*)&DT_NewVertexBase,
    (void*)&DT_ObjectRayCast,
    (void*)&DT_ObjectShapeCast,
    (void*)&DT_RayCast,
    (void*)&DT_RemoveClassResponse,
    (void*)&DT_RemoveDefaultResponse,
    (void*)&DT_RemoveObject,
    (void*)&DT_RemovePairResponse,
    (void*)&DT_SetAccuracy,
    (void*)&DT_SetMargin,
    (void*)&DT_SetMarginNonuniform,
    (void*)&DT_SetMatrixd,
    (void*)&DT_SetMatrixf,
    (void*)&DT_SetOrientation,
    (void*)&DT_SetPosition,
    (void*)&DT_SetResponseClass,
    (void*)&DT_SetSafetyDistance,
    (void*)&DT_SetScaling,
    (void*)&DT_SetTolerance,
    (void*)&DT_ShapeCast,
    (void*)&DT_Test,
    (void*)&DT_Vertex,
    (void*)&DT_VertexIndex,
    (void*)&DT_VertexIndices,
    (void*)&DT_VertexIndicesUnsafe,
    (void*)&DT_VertexRange,
    (void*)&DT_VertexUnsafe,
    (void*)&GetUnsafeThreadBuffer,
};

TEST(KernelFromOutside, ExportsEveryFunction) {
    // The set drops repeated addresses, so 78 is reached only if the 78 entries are all different:
    // a function listed twice, or two names with one address, would make it smaller. A new entry
    // in the table needs this number raised.
    EXPECT_EQ(std::set<const void*>(std::begin(functions), std::end(functions)).size(), 78u);
}

// The response gets a pointer to the contact data; the copy made here can still be read after
// DT_Test has returned.
struct Contact {
    void *client1, *client2;
    DT_ContactData data;
};

// Objects of which each has a response class of its own; the response notes every contact. The objects must
// outlive it.
class World {
public:
    // The table keeps the address of this World as client data for the response. A copied or moved
    // World would leave the table writing to the old address, so a vector of worlds has to hold
    // pointers to them.
    explicit World(uint32_t responseType, int answer = 0) : m_answer(answer) {
        // A lambda without captures converts to the plain function pointer that the C interface
        // takes; the World comes back through the first argument.
        const auto note = [](void* self, void* client1, void* client2, const DT_ContactData* data) {
            auto& world = *static_cast<World*>(self);
            world.contacts.push_back({client1, client2, *data});
            // The answer 1 doesn't end the whole test: ScenesFollowTheirObjects gives it and still
            // counts two pairs from one call.
            return world.m_answer;
        };
        DT_AddDefaultResponse(table, note, responseType, this);
        // Clearing the vector in test() keeps this capacity, so up to 100 contacts are noted
        // without an allocation. TestsAllocateNothing, with its 6 pairs, depends on it.
        contacts.reserve(100);
    }
    // The objects leave the scene while both still exist, then scene and table go. Removing an
    // object that is no longer in the scene must be harmless, because ScenesFollowTheirObjects
    // takes one out by itself before this loop runs.
    ~World() {
        for (DT_Object* object : m_objects) DT_RemoveObject(scene, object);
        DT_DestroyScene(scene);
        DT_DestroyRespTable(table);
    }
    // The object added first gets the lower response class. Tests that check client1 and client2
    // rely on this, so the order of the add calls is part of what they test.
    void add(const ObjectPtr& object) {
        m_objects.push_back(object.get());
        DT_AddObject(scene, object.get());
        DT_SetResponseClass(table, object.get(), DT_GenResponseClass(table));
    }
    // Contacts are those of the latest call. The returned number is the kernel's own count and
    // isn't derived from the vector.
    uint32_t test() {
        contacts.clear();
        return DT_Test(scene, table);
    }

    // Scene and table are set up by their initializers before the constructor's body runs, which
    // already registers the response in the table.
    DT_Scene* const scene = DT_CreateScene();
    DT_RespTable* const table = DT_CreateRespTable();
    std::vector<Contact> contacts;

private:
    std::vector<DT_Object*> m_objects;
    const int m_answer;
};

// The object is given the bare shape pointer, so callers declare the shapes before the objects and
// thereby destroy them later. The client pointer is what a response gets back as client1 or
// client2.
ObjectPtr Place(const ShapePtr& shape, double x, double y, double z, void* client = nullptr) {
    ObjectPtr object(DT_CreateObject(client, shape.get()));
    const double p[3] = {x, y, z};
    DT_SetPosition(object.get(), p);
    return object;
}

// Builds the surface of a cube around the origin: 3 axes with 2 sides of 2 triangles make 12,
// which bounds the part numbers in contacts with it. The corners run the same way round on
// opposite sides, so the winding doesn't tell inside from outside.
ShapePtr BoxMesh(double half) {
    std::vector<Corners> triangles;
    for (int axis = 0; axis < 3; ++axis)
        for (double side : {-half, half}) {
            // The two other axes follow in cyclic order, so all three coordinates get set: for
            // axis 2, u goes to x and v to y.
            const auto corner = [&](double u, double v) {
                DT_Vec3 p;
                p[axis] = side;
                p[(axis + 1) % 3] = u;
                p[(axis + 2) % 3] = v;
                return p;
            };
            triangles.push_back({corner(-half, -half), corner(half, -half), corner(half, half)});
            triangles.push_back({corner(-half, -half), corner(half, half), corner(-half, half)});
        }
    return MakeMesh(triangles);
}

TEST(KernelFromOutside, DistancesAreThoseOfTheFormulas) {
    // Boxes take full edge lengths, so 2, 4, 6 reaches 1, 2, 3 from the centre. Cylinder and cone
    // take radius and height and stand along y around the origin: the cone of 3, 4 has its apex at
    // y = 2 and its base at y = -2.
    const ShapePtr ball(DT_NewSphere(1)), box(DT_NewBox(2, 4, 6)), cylinder(DT_NewCylinder(2, 4)),
        cone(DT_NewCone(3, 4)), mesh = BoxMesh(1), point(DT_NewPoint(std::array{0., 0., 0.}.data()));
    const struct {
        const ShapePtr &a, &b;
        // The first shape stays at the origin and the second is centred here. For box and ball,
        // from the edge at (1, 2) to the centre at (4, 6) is 5, less the ball's radius of 1 gives
        // 4.
        double b_at[3], distance;
    } cases[] = {
        {ball, ball, {3, 4, 0}, 3},
        {box, ball, {4, 6, 3}, 4},                         // to the edge at (1, 2, z): 3, 4 away
        {cylinder, ball, {5, 0, 0}, 2},                    // to the side
        {cylinder, ball, {3, 7, 4}, std::hypot(3, 5) - 1}, // to the upper rim
        {cone, point, {0, 5, 0}, 3},                       // above the apex
        {cone, point, {3, 2, 0}, 12. / 5},                 // to the flank through (0, 2) and (3, -2)
        {mesh, ball, {5, 0, 0}, 3},                        // to a face
        {mesh, mesh, {5, 6, 0}, 5},                        // edge to edge
        {mesh, cylinder, {0, 8, 0}, 5},                    // face to face
        {box, cylinder, {8, 0, 0}, 5},                     // the side to a face
    };
    for (const auto& c : cases) {
        const ObjectPtr a = Place(c.a, 0, 0, 0), b = Place(c.b, c.b_at[0], c.b_at[1], c.b_at[2]);
        // The returned distance and the two points are checked against the same number. With
        // margins set, the points must therefore lie on the enlarged surfaces too.
        const auto check = [](DT_Object* first, DT_Object* second, double expected) {
            double p1[3], p2[3];
            EXPECT_NEAR(DT_GetClosestPair(first, second, 100, p1, p2), expected, 2e-3 * expected);
            EXPECT_NEAR((ToVec3(p1) - ToVec3(p2)).length(), expected, 2e-3 * expected);
        };
        // The reference points into the array, so the difference is the index of the failing case.
        SCOPED_TRACE(&c - cases);
        check(a.get(), b.get(), c.distance);
        check(b.get(), a.get(), c.distance);
        // Margins of both objects add up: 0.5 and 0.25 take 0.75 off the distance.
        DT_SetMargin(a.get(), 0.5);
        DT_SetMargin(b.get(), 0.25);
        check(a.get(), b.get(), c.distance - 0.75);

        World world(DT_INTERSECT_RESPONSE);
        world.add(b);
        world.add(a);
        // The scene is asked just below and just above the remaining gap. For cylinder and ball at
        // distance 2 that gap is 1.25: a safety distance of 1.24 must find nothing, 1.26 must find
        // the pair.
        for (const auto& [safety, contacts] : {std::pair(-0.01, 0u), {0.01, 1u}}) {
            const double d = c.distance - 0.75 + safety, distances[3] = {d, d, d};
            DT_SetSafetyDistance(world.scene, distances);
            EXPECT_EQ(world.test() > 0, contacts > 0) << d;
        }
    }
}

// The first object grows by the whole distance along its own axes; the broad phase must not lose such a pair.
TEST(KernelFromOutside, SafetyDistancesPerAxisFindWhatTheNarrowTestFinds) {
    Random random(11);
    // The mesh stands last so that the choice among the first three leaves it out for the second
    // object. A mesh always comes first in the pair, and as the second object it would be the one
    // to grow, against what the comparison below assumes.
    const ShapePtr shapes[] = {ShapePtr(DT_NewBox(2, 1, 3)), ShapePtr(DT_NewSphere(1)),
                               ShapePtr(DT_NewCylinder(1, 3)), BoxMesh(1)};
    int contacts = 0, apart = 0;
    for (int i = 0; i < 2000; ++i) {
        // Number and kind decide which one is first: the mesh, else the older one.
        const ObjectPtr first(DT_CreateObject(nullptr, shapes[random.engine() % 4].get())),
            second(DT_CreateObject(nullptr, shapes[random.engine() % 3].get()));
        // The second object is added first and so has the lower response class. This must not
        // change which of the two grows by the safety distance.
        World world(DT_INTERSECT_RESPONSE, 1);
        world.add(second);
        world.add(first);
        double distance[3], margin[3], sum[3];
        // About half of the components are zero, so that growth along some axes and none along
        // others is covered.
        for (int k = 0; k < 3; ++k) {
            distance[k] = random.engine() % 2 ? random(0, 6) : 0;
            margin[k] = random.engine() % 2 ? random(0, 1) : 0;
            sum[k] = distance[k] + margin[k];
        }
        DT_SetMarginNonuniform(first.get(), margin);
        // The safety distance is set before the objects move in odd rounds and after it in even
        // ones. Both orders have to reach the broad phase.
        if (i % 2) DT_SetSafetyDistance(world.scene, distance);
        random.place(first.get(), 4);
        random.place(second.get(), 4);
        if (i % 2 == 0) DT_SetSafetyDistance(world.scene, distance);
        const bool found = world.test() > 0;

        // Now the first object gets the safety distance as part of its margin, for example 2 + 0.5
        // = 2.5 along an axis, and the narrow test alone gives the expected answer. Gaps from 1e-7
        // to 1e-3 are too close to call and count for neither side.
        DT_SetMarginNonuniform(first.get(), sum);
        double p1[3], p2[3];
        const double gap = DT_GetClosestPair(first.get(), second.get(), 100, p1, p2);
        if (gap > 1e-3) {
            EXPECT_FALSE(found) << i << " " << gap;
            ++apart;
        } else if (gap < 1e-7) {
            EXPECT_TRUE(found) << i;
            ++contacts;
        }
    }
    // Guards against a run in which nearly all pairs fall on one side and the comparison proves
    // little.
    EXPECT_GT(std::min(apart, contacts), 300);
}

TEST(KernelFromOutside, ResponsesGetPointsAndTheLowerClassFirst) {
    const ShapePtr big(DT_NewSphere(2)), small(DT_NewSphere(1)), mesh = BoxMesh(1);
    int a = 0, b = 0;
    // The spheres of radius 2 and 1 are 2.5 apart and overlap by 0.5. The newer one is added first
    // below, so it has the lower class and must arrive as client1 although it was created later.
    const ObjectPtr older = Place(big, 0, 0, 0, &a), newer = Place(small, 2.5, 0, 0, &b);
    const auto distanceTo = [](const double p[3], double x) {
        return (ToVec3(p) - DT_Vec3{x, 0, 0}).length();
    };
    {
        World world(DT_COMMON_POINT_RESPONSE);
        world.add(newer);
        world.add(older);
        ASSERT_EQ(world.test(), 1u);
        const Contact& contact = world.contacts[0];
        EXPECT_EQ(contact.client1, &b);
        EXPECT_EQ(contact.client2, &a);
        // Each point must belong to its own client: point1 within 1 of the small sphere's centre,
        // point2 within 2 of the big one's.
        EXPECT_LE(distanceTo(contact.data.point1, 2.5), 1 + 1e-9);
        EXPECT_LE(distanceTo(contact.data.point2, 0), 2 + 1e-9);
    }
    {
        World world(DT_PENETRATION_DEPTH_RESPONSE);
        world.add(newer);
        world.add(older);
        ASSERT_EQ(world.test(), 1u);
        const DT_ContactData& data = world.contacts[0].data;
        EXPECT_EQ(world.contacts[0].client1, &b);
        // The small sphere reaches back to x = 2.5 - 1 = 1.5 and the big one ends at x = 2, so the
        // points are 0.5 apart.
        EXPECT_NEAR((ToVec3(data.point1) - ToVec3(data.point2)).length(), 0.5, 0.02);
        EXPECT_NEAR(data.point1[0], 1.5, 0.02);
        EXPECT_NEAR(data.point2[0], 2, 0.02);
    }
    // A mesh comes first in the pair, but the classes decide what the response gets.
    const ObjectPtr box = Place(mesh, 2.9, 0, 0, &a);
    // The mesh's face lies at x = 1.9, 0.6 from the ball's centre, and the ball reaches both of
    // its triangles. With the answer 1, one contact is expected all the same.
    World world(DT_COMMON_POINT_RESPONSE, 1);
    world.add(newer);
    world.add(box);
    ASSERT_EQ(world.test(), 1u);
    EXPECT_EQ(world.contacts[0].client1, &b);
    // The ball has no parts and reports 0; the mesh reports which of its 12 triangles was hit.
    EXPECT_EQ(world.contacts[0].data.part1, 0u);
    EXPECT_LT(world.contacts[0].data.part2, 12u);
    EXPECT_LE(distanceTo(world.contacts[0].data.point1, 2.5), 1 + 1e-9);
}

TEST(KernelFromOutside, ScenesFollowTheirObjects) {
    const ShapePtr box(DT_NewBox(2, 2, 2));
    std::vector<ObjectPtr> objects;
    World world(DT_INTERSECT_RESPONSE, 1);
    // Boxes with edges of 2 stand at 0, 1.5 and 3. Neighbours overlap by 0.5 and the outer two are
    // 1 apart, which makes 2 pairs.
    for (int i = 0; i < 3; ++i) {
        objects.push_back(Place(box, 1.5 * i, 0, 0));
        world.add(objects.back());
    }
    EXPECT_EQ(world.test(), 2u);
    DT_EnableEarlyOut(world.scene);
    EXPECT_EQ(world.test(), 1u);
    DT_DisableEarlyOut(world.scene);
    // Without a response class the first box drops out, and the pair of the other two remains.
    DT_ClearResponseClass(world.table, objects[0].get());
    EXPECT_EQ(world.test(), 1u);
    DT_SetResponseClass(world.table, objects[0].get(), 77); // no such class
    EXPECT_EQ(world.test(), 1u);
    DT_SetResponseClass(world.table, objects[0].get(), 0);
    DT_RemoveObject(world.scene, objects[1].get());
    // The second removal of the same object must do nothing.
    DT_RemoveObject(world.scene, objects[1].get());
    EXPECT_EQ(world.test(), 0u);
    const double twice[3] = {2, 2, 2};
    // The first box now reaches from -2 to 2 and just touches the last one, which begins at 2.
    // Touching counts as contact, and the scene must notice the new size without being told.
    DT_SetScaling(objects[0].get(), twice);
    EXPECT_EQ(world.test(), 1u);
}

TEST(KernelFromOutside, MatricesComeBack) {
    const ShapePtr box(DT_NewBox(2, 4, 6));
    const ObjectPtr object(DT_CreateObject(nullptr, box.get()));
    // A quarter turn about z, doubled along the world's z, with a bottom row that has no effect.
    const double m[16] = {0, 1, 0, 9, -1, 0, 0, 9, 0, 0, 2, 9, 10, 20, 30, 9};
    double back[16], min[3], max[3];
    DT_SetMatrixd(object.get(), m);
    DT_GetMatrixd(object.get(), back);
    // Matrices are stored by columns, so elements 3, 7, 11 and 15 are the bottom row. It comes
    // back as 0, 0, 0, 1 whatever went in.
    for (int i = 0; i < 16; ++i) EXPECT_EQ(back[i], i == 15 ? 1 : i % 4 == 3 ? 0 : m[i]);
    DT_GetBBox(object.get(), min, max);
    // Half edges of 1, 2, 3 become 2, 1, 6 by the quarter turn and the doubled z; around (10, 20,
    // 30) that gives 8 to 12, 19 to 21 and 24 to 36.
    EXPECT_EQ(ToVec3(min), (DT_Vec3{8, 19, 24}));
    EXPECT_EQ(ToVec3(max), (DT_Vec3{12, 21, 36}));
    const float mf[16] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0.1f, 0, 0, 0};
    float backf[16];
    DT_SetMatrixf(object.get(), mf);
    DT_GetMatrixf(object.get(), backf);
    EXPECT_EQ(backf[12], 0.1f);
    const double q[4] = {0, 0, 2, 0}, f[3] = {3, 3, 3}; // a half turn, whatever the length
    // The orientation set next replaces this scaling: the diagonal is expected as -1, -1, 1 and
    // not as multiples of 3.
    DT_SetScaling(object.get(), f);
    DT_SetOrientation(object.get(), q);
    DT_GetMatrixd(object.get(), back);
    EXPECT_EQ(back[0], -1);
    EXPECT_EQ(back[5], -1);
    EXPECT_EQ(back[10], 1);
}

struct Interval {
    // Times of contact run from 0 to 1, so a negative entry means that nothing has been noted yet.
    double entry = -1, exit = -1;
    static int note(void* self, void*, uint32_t, double entry, double exit) {
        auto& interval = *static_cast<Interval*>(self);
        // A cast may report several parts of a mesh one by one. The earliest entry and the latest
        // exit together span the contact of the whole shape.
        interval = {interval.entry < 0 ? entry : std::min(interval.entry, entry),
                    std::max(interval.exit, exit)};
        return 0;
    }
};

TEST(KernelFromOutside, CastsGiveTheTimeOfContact) {
    const ShapePtr box(DT_NewBox(2, 2, 2)), ball(DT_NewSphere(1)), mesh = BoxMesh(1);
    const double source[3] = {-10, 0, 0}, target[3] = {10, 0, 0}, none[3] = {0, 0, 0};
    const float shifted[16] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 1, 0, 0, 1};
    for (const ShapePtr* resting : {&box, &mesh})
        for (const ShapePtr* moving : {&ball, &mesh})
            for (const float* matrix : {(const float*)nullptr, shifted}) {
                SCOPED_TRACE(testing::Message() << (resting == &mesh) << (moving == &mesh) << !!matrix);
                const ObjectPtr object = Place(*resting, 2, 0, 0);
                World world(DT_INTERSECT_RESPONSE);
                world.add(object);
                Interval first, second, still;
                const double shift = matrix ? 1 : 0;
                EXPECT_GT(
                    DT_ShapeCast(world.scene, moving->get(), matrix, source, target, Interval::note, &first),
                    0u);
                // The resting shape covers x from 1 to 3 and the moving one reaches 1 from its
                // centre, so they touch while the centre is between 0 and 4. Starting at -10 on a
                // way of 20, that is 0.5 to 0.7, or 0.45 to 0.65 with the shift of 1.
                EXPECT_NEAR(first.entry, (10 - shift) / 20, 1e-6); // touches at 0, leaves at 4
                EXPECT_NEAR(first.exit, (14 - shift) / 20, 1e-6);
                DT_ObjectShapeCast(object.get(), moving->get(), matrix, source, target, Interval::note,
                                   &second);
                EXPECT_EQ(second.entry, first.entry);
                EXPECT_EQ(second.exit, first.exit);
                // A move of no length, far from the object, meets nothing.
                EXPECT_EQ(
                    DT_ShapeCast(world.scene, moving->get(), matrix, source, source, Interval::note, &still),
                    0u);
            }
    const ObjectPtr object = Place(box, 0, 0, 0);
    Interval inside;
    // Without any movement, shapes that overlap are in contact for the whole time from 0 to 1.
    EXPECT_EQ(DT_ObjectShapeCast(object.get(), ball.get(), nullptr, none, none, Interval::note, &inside), 1u);
    EXPECT_EQ(inside.entry, 0);
    EXPECT_EQ(inside.exit, 1);
}

// Different pairs on different threads, with one object in all of them; and one scene whose objects are moved
// by several threads.
TEST(KernelFromOutside, ThreadsShareObjectsAndScenes) {
    const ShapePtr box(DT_NewBox(2, 2, 2)), mesh = BoxMesh(1);
    int sharedName = 0;
    const ObjectPtr shared = Place(mesh, 0, 0, 0, &sharedName);
    std::vector<ObjectPtr> moved;
    World common(DT_INTERSECT_RESPONSE, 1);
    for (int i = 0; i < 16; ++i) {
        moved.push_back(Place(i % 2 ? box : mesh, 10. * i, 0, 0));
        common.add(moved.back());
    }
    int names[4];
    std::vector<ShapePtr> meshes;
    std::vector<ObjectPtr> partners;
    std::vector<std::unique_ptr<World>> worlds;
    for (int t = 0; t < 4; ++t) { // the shared object has the lower class in every other world
        meshes.push_back(BoxMesh(0.5 + 0.1 * t));
        partners.push_back(Place(meshes[t], 1, 0.3, 0.2, &names[t]));
        worlds.push_back(std::make_unique<World>(DT_COMMON_POINT_RESPONSE, 1));
        // The one added first has the lower class, so even worlds report the shared object as
        // client1 and odd ones their partner.
        worlds[t]->add(t % 2 ? partners[t] : shared);
        worlds[t]->add(t % 2 ? shared : partners[t]);
    }
    std::vector<std::thread> threads;
    for (int t = 0; t < 4; ++t)
        threads.emplace_back([&, t] {
            for (int step = 0; step < 200; ++step) {
                ASSERT_EQ(worlds[t]->test(), 1u);
                ASSERT_EQ(worlds[t]->contacts[0].client1, t % 2 ? &names[t] : &sharedName);
                // Builds and deletes a mesh while the other threads are testing theirs.
                BoxMesh(1 + t);
                // Steps of 4 give each object to one thread alone; what the threads share is the
                // scene that has to follow the moves. It is tested after they have joined.
                for (int i = t; i < 16; i += 4) {
                    const double p[3] = {double((3 * i + 5 * step) % 30), 0, 0};
                    DT_SetPosition(moved[i].get(), p);
                }
            }
        });
    for (std::thread& thread : threads) thread.join();
    // The last step is 199, and 5 * 199 = 995. Final places are multiples of 3 apart, so objects
    // either coincide or are clear of each other. Numbers 0 and 10 both end at 5, for instance,
    // and 6 such pairs are expected.
    uint32_t expected = 0;
    for (int i = 0; i < 16; ++i)
        for (int j = 0; j < i; ++j) expected += std::abs((3 * i + 995) % 30 - (3 * j + 995) % 30) <= 1;
    EXPECT_EQ(common.test(), expected);
}

TEST(KernelFromOutside, TestsAllocateNothing) {
    const ShapePtr box(DT_NewBox(2, 2, 2)), ball(DT_NewSphere(1)), mesh = BoxMesh(1);
    const ObjectPtr objects[] = {Place(box, 0, 0, 0), Place(ball, 1, 0, 0), Place(mesh, 0, 1, 0),
                                 Place(mesh, 0.5, 0.5, 1)};
    for (uint32_t type : {DT_INTERSECT_RESPONSE, DT_COMMON_POINT_RESPONSE, DT_PENETRATION_DEPTH_RESPONSE}) {
        World world(type, 1);
        for (const ObjectPtr& object : objects) world.add(object);
        const double distance[3] = {1, 2, 0};
        DT_SetSafetyDistance(world.scene, distance);
        // All 4 objects meet each other, which makes 6 pairs. This first run may still set up
        // storage; only the second one is measured.
        EXPECT_EQ(world.test(), 6u);
        const size_t before = allocations;
        world.test();
        EXPECT_EQ(allocations, before) << type;
    }
}

} // namespace
