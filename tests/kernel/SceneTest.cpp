/*
 * Checks a broad phase, a scene of objects and a table of responses against answers found by brute
 * force or worked out by hand. The broad phase reports through two callbacks that keep a set of
 * pairs current while boxes move, and that set is compared with a direct test of all pairs. Casts
 * run along three boxes in a row. Responses append their names to a string, whose text then shows
 * which ones ran and in what order.
 */
#include "kernel/BpScene.h"
#include "tests/kernel/KernelFixture.h"

#include <set>

namespace {

using Pairs = std::set<std::pair<int, int>>;

// The client pointers are box numbers in disguise. Putting the smaller one first gives a pair the
// same key whichever way round it is reported: (7, 3) and (3, 7) both become {3, 7}.
Pairs::value_type PairOf(void* a, void* b) {
    const int i = int(intptr_t(a)), k = int(intptr_t(b));
    return {std::min(i, k), std::max(i, k)};
}

// The pairs that are reported are those whose boxes overlap, whatever moves, comes and goes.
TEST(BroadPhase, FollowsMovingBoxes) {
    Random random(8);
    struct Box {
        DT_Vec3 min, max;
        BP_Proxy* proxy;
    };
    std::vector<Box> boxes(40);
    Pairs pairs;
    // Insertion must succeed, so a pair that begins twice without an end in between fails here;
    // the end callback likewise demands that the pair was known.
    const auto begin = [](void* data, void* a, void* b) {
        EXPECT_TRUE(static_cast<Pairs*>(data)->insert(PairOf(a, b)).second);
    };
    const auto end = [](void* data, void* a, void* b) {
        EXPECT_EQ(static_cast<Pairs*>(data)->erase(PairOf(a, b)), 1u);
    };
    BP_Scene* scene = BP_CreateScene(&pairs, begin, end);
    double min[3], max[3];
    const auto choose = [&](Box& box) { // whole numbers: many boxes only touch
        for (int i = 0; i < 3; ++i) {
            box.min[i] = std::floor(random(-6, 6));
            // Zero comes with either sign. As -0.0 equals 0.0, boxes that touch at zero must count
            // as meeting whichever sign they carry.
            if (box.min[i] == 0) box.min[i] = random(0, 1) < 0.5 ? -0.0 : 0.0;
            box.max[i] = box.min[i] + std::floor(random(0, 5));
        }
        Store(box.min, min);
        Store(box.max, max);
    };
    // The box number doubles as the client pointer, and choose() has to run first because it fills
    // the shared min and max.
    const auto create = [&](int i) {
        choose(boxes[i]);
        boxes[i].proxy = BP_CreateProxy(scene, reinterpret_cast<void*>(intptr_t(i)), min, max);
    };
    for (int i = 0; i < 40; ++i) create(i);
    for (int step = 0; step < 3000; ++step) {
        const int i = int(random(0, 40));
        if (step % 10 == 0) {
            BP_DestroyProxy(scene, boxes[i].proxy);
            create(i);
        } else {
            choose(boxes[i]);
            BP_SetBBox(boxes[i].proxy, min, max);
        }
        // Multiples of 50 are also multiples of 10, so each comparison comes right after a box was
        // destroyed and created again.
        if (step % 50) continue;
        Pairs expected;
        for (int a = 0; a < 40; ++a)
            for (int b = a + 1; b < 40; ++b) {
                // Touching counts as overlapping: the ranges 0 to 2 and 2 to 3 meet.
                bool meets = true;
                for (int k = 0; k < 3; ++k)
                    meets &= boxes[a].min[k] <= boxes[b].max[k] && boxes[b].min[k] <= boxes[a].max[k];
                if (meets) expected.insert({a, b});
            }
        ASSERT_EQ(pairs, expected) << step;
    }
    // Destroying a proxy has to end the pairs it still takes part in, or the set would not be
    // empty afterwards.
    for (Box& box : boxes) BP_DestroyProxy(scene, box.proxy);
    EXPECT_TRUE(pairs.empty());
    BP_DestroyScene(scene);
}

TEST(Scene, RaysHitTheNearestObject) {
    const ShapePtr box(DT_NewBox(2, 2, 2));
    int names[3];
    std::vector<ObjectPtr> objects;
    DT_Scene* scene = DT_CreateScene();
    for (int i = 0; i < 3; ++i) {
        objects.emplace_back(DT_CreateObject(&names[i], box.get()));
        // The centres lie at x = 10, 6 and 2, so the object added last is the nearest to the
        // source at x = -10.
        const double p[3] = {10. - 4 * i, 0, 0};
        DT_SetPosition(objects[i].get(), p);
        DT_AddObject(scene, objects[i].get());
    }
    const double source[3] = {-10, 0, 0}, target[3] = {10, 0.1, 0}, up[3] = {-10, 50, 0};
    double parameter = 0, normal[3];
    EXPECT_EQ(DT_RayCast(scene, nullptr, source, target, 3.4e38, &parameter, normal), &names[2]);
    // The nearest box has its face at x = 2 - 1 = 1, which is 11 of the 20 units along x.
    EXPECT_NEAR(parameter, 11. / 20, 1e-6);
    // The second argument names a client to pass over, which makes the box at x = 6 the nearest.
    EXPECT_EQ(DT_RayCast(scene, &names[2], source, target, 1, &parameter, normal), &names[1]);
    // This limit lies above the largest float, about 3.403e38, and the first one just below it.
    EXPECT_EQ(DT_RayCast(scene, nullptr, source, up, 3.5e38, &parameter, normal), nullptr);

    std::set<void*> touched;
    const auto note = [](void* data, void* client, uint32_t, double entry, double exit) {
        EXPECT_LE(entry, exit);
        static_cast<std::set<void*>*>(data)->insert(client);
        return 0;
    };
    // The returned count and the set of clients together show that three different objects were
    // met, not one of them repeatedly.
    EXPECT_EQ(DT_ShapeCast(scene, box.get(), nullptr, source, target, note, &touched), 3u);
    EXPECT_EQ(touched.size(), 3u);
    for (auto& object : objects) DT_RemoveObject(scene, object.get());
    DT_DestroyScene(scene);
}

// Name is the mark left in the string, and Result is what the response hands back to the table.
template<char Name, int Result> int Note(void* data, void*, void*, const DT_ContactData*) {
    *static_cast<std::string*>(data) += Name;
    return Result;
}

TEST(ResponseTable, MergesResponsesInOrder) {
    DT_RespTable* table = DT_CreateRespTable();
    std::string called;
    DT_AddDefaultResponse(table, Note<'1', 0>, DT_INTERSECT_RESPONSE, &called);
    const uint32_t a = DT_GenResponseClass(table), b = DT_GenResponseClass(table);
    DT_AddClassResponse(table, b, Note<'2', 1>, DT_COMMON_POINT_RESPONSE, &called);
    DT_AddPairResponse(table, a, b, Note<'3', 0>, DT_INTERSECT_RESPONSE, &called);
    DT_AddPairResponse(table, a, b, Note<'4', 0>, DT_NO_RESPONSE, &called);

    const ShapePtr ball(DT_NewSphere(1));
    const ObjectPtr x(DT_CreateObject(nullptr, ball.get())), y(DT_CreateObject(nullptr, ball.get()));
    const auto call = [&] {
        const DT_ContactData contact{};
        called.clear();
        DT_CallResponse(table, x.get(), y.get(), &contact);
        return called;
    };
    // Neither object has a response class yet, and so not even the default response runs.
    EXPECT_EQ(call(), "");
    DT_SetResponseClass(table, x.get(), a);
    DT_SetResponseClass(table, y.get(), b);
    // Response 2 returns 1, which keeps the pair's response 3 from running. Once 2 is removed, 3
    // follows 1; response 4 stays silent, having been added with DT_NO_RESPONSE.
    EXPECT_EQ(call(), "12");
    DT_RemoveClassResponse(table, b, Note<'2', 1>);
    EXPECT_EQ(call(), "13");
    // With both objects in class a, the responses for the pair of a and b no longer apply.
    DT_SetResponseClass(table, y.get(), a);
    EXPECT_EQ(call(), "1");
    DT_RemoveDefaultResponse(table, Note<'1', 0>);
    EXPECT_EQ(call(), "");
    DT_DestroyRespTable(table);
}

} // namespace
