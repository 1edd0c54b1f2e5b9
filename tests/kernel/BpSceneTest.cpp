#include "kernel/BpScene.h"

#include <cmath>
#include <gtest/gtest.h>
#include <limits>
#include <memory>
#include <random>
#include <set>
#include <stdexcept>
#include <thread>

namespace {

struct Box {
    double min[3], max[3];
};

bool Overlap(const Box& a, const Box& b) {
    for (int i = 0; i < 3; ++i)
        if (a.max[i] < b.min[i] || b.max[i] < a.min[i]) return false;
    return true;
}

using Pair = std::pair<int, int>;

// A scene of numbered boxes whose clients are their numbers, and the pairs that the reports leave open.
struct Scene {
    std::set<Pair> open;
    std::vector<std::pair<char, Pair>> log;
    BP_Scene scene{this, Begin, End};
    std::vector<BP_Proxy*> proxies;

    static int Number(void* client) { return int(reinterpret_cast<intptr_t>(client)) - 1; }
    static Pair Ordered(void* a, void* b) { return std::minmax(Number(a), Number(b)); }
    static void Begin(void* self, void* a, void* b) {
        auto& scene = *static_cast<Scene*>(self);
        scene.log.push_back({'b', {Number(a), Number(b)}});
        EXPECT_TRUE(scene.open.insert(Ordered(a, b)).second);
    }
    static void End(void* self, void* a, void* b) {
        auto& scene = *static_cast<Scene*>(self);
        scene.log.push_back({'e', {Number(a), Number(b)}});
        EXPECT_EQ(scene.open.erase(Ordered(a, b)), 1u);
    }
    void* client(size_t number) { return reinterpret_cast<void*>(number + 1); }
    BP_Proxy* add(const Box& box) {
        proxies.push_back(scene.createProxy(client(proxies.size()), box.min, box.max));
        return proxies.back();
    }
    void move(size_t i, const Box& box) { scene.setBBox(*proxies[i], box.min, box.max); }
    ~Scene() {
        for (BP_Proxy* proxy : proxies)
            if (proxy) scene.destroyProxy(proxy);
        EXPECT_TRUE(open.empty());
    }
};

// Small whole numbers, so that many ends coincide.
Box RandomBox(std::mt19937& random, int range = 12) {
    Box box;
    for (int i = 0; i < 3; ++i) {
        box.min[i] = int(random() % unsigned(2 * range)) - range;
        box.max[i] = box.min[i] + int(random() % 5);
    }
    return box;
}

} // namespace

TEST(BpScene, OpenPairsAreTheOverlappingBoxes) {
    std::mt19937 random(1);
    Scene scene;
    std::vector<Box> boxes;
    const auto check = [&] {
        std::set<Pair> expected;
        for (size_t i = 0; i < boxes.size(); ++i)
            for (size_t j = 0; j < i; ++j)
                if (scene.proxies[i] && scene.proxies[j] && Overlap(boxes[i], boxes[j]))
                    expected.insert({j, i});
        ASSERT_EQ(scene.open, expected);
    };
    for (int i = 0; i < 40; ++i) {
        boxes.push_back(RandomBox(random));
        scene.add(boxes.back());
    }
    check();
    for (int step = 0; step < 2000; ++step) {
        const size_t i = random() % boxes.size();
        if (!scene.proxies[i]) continue;
        if (step % 100 == 99) {
            scene.scene.destroyProxy(scene.proxies[i]);
            scene.proxies[i] = nullptr;
        } else {
            boxes[i] = RandomBox(random);
            scene.move(i, boxes[i]);
        }
        ASSERT_NO_FATAL_FAILURE(check());
    }
}

TEST(BpScene, ReportsNameTheMovedBoxAndTheOther) {
    Scene scene;
    scene.add({{0, 0, 0}, {10, 10, 10}});
    scene.add({{4, 4, 4}, {5, 5, 5}});
    scene.move(1, {{4, 4, 4}, {5, 5, 5}});
    scene.scene.destroyProxy(scene.proxies[1]);
    scene.proxies[1] = nullptr;
    const std::vector<std::pair<char, Pair>> expected{{'b', {1, 0}}, {'e', {1, 0}}};
    EXPECT_EQ(scene.log, expected);
}

TEST(BpScene, JumpingPastABoxReportsBeginAndEnd) {
    Scene scene;
    scene.add({{0, 0, 0}, {1, 1, 1}});
    scene.add({{5, 0, 0}, {6, 1, 1}});
    scene.add({{5, 8, 0}, {6, 9, 1}});
    scene.move(0, {{20, 0, 0}, {21, 1, 1}});
    const std::vector<std::pair<char, Pair>> expected{{'b', {0, 1}}, {'e', {0, 1}}};
    EXPECT_EQ(scene.log, expected);
}

TEST(BpScene, UnusualCoordinatesKeepTheListsSorted) {
    const double inf = std::numeric_limits<double>::infinity(), nan = std::nan("");
    const Box odd[] = {{{-0.0, -0.0, -0.0}, {-0.0, -0.0, -0.0}}, {{0, 0, 0}, {0, 0, 0}},
                       {{-1, -1, -1}, {-0.0, -0.0, -0.0}},       {{-1e300, -inf, nan}, {1e300, inf, nan}},
                       {{1e-46, -1e-46, 0}, {1e-46, 0, 0}},      {{3, 3, 3}, {-3, -3, -3}}};
    for (int a = 0; a < 6; ++a)
        for (int b = 0; b < 6; ++b) {
            Scene scene;
            scene.add({{50, 50, 50}, {51, 51, 51}});
            scene.add(odd[a]);
            scene.add({{-0.0, -0.0, -0.0}, {0, 0, 0}});
            EXPECT_TRUE(scene.open.count({1, 2})) << a;
            scene.move(0, odd[b]);
            EXPECT_EQ(scene.open.size(), 3u) << a << b;
            scene.move(1, {{70, 70, 70}, {71, 71, 71}});
            EXPECT_EQ(scene.open.count({0, 1}), b == 3 ? 1u : 0u);
        }
}

TEST(BpScene, BoxesMayMoveFromSeveralThreads) {
    Scene scene;
    constexpr int count = 32;
    for (int i = 0; i < count; ++i) scene.add({{3.0 * i, 0, 0}, {3.0 * i + 1, 1, 1}});
    const auto at = [](int i, int step) {
        const double x = (7 * i + 5 * step) % 40;
        return Box{{x, 0, 0}, {x + 1, 1, 1}};
    };
    std::vector<std::thread> threads;
    for (int t = 0; t < 4; ++t)
        threads.emplace_back([&, t] {
            for (int step = 0; step <= 500; ++step)
                for (int i = t; i < count; i += 4) scene.move(i, at(i, step));
        });
    for (std::thread& thread : threads) thread.join();
    std::set<Pair> expected;
    for (int i = 0; i < count; ++i)
        for (int j = 0; j < i; ++j)
            if (Overlap(at(i, 500), at(j, 500))) expected.insert({j, i});
    EXPECT_EQ(scene.open, expected);
}

TEST(BpScene, AThrowingReportLosesNoOther) {
    struct Client {
        int begins = 0, ends = 0;
    } client;
    const auto begin = [](void* self, void*, void*) {
        if (++static_cast<Client*>(self)->begins == 1) throw std::runtime_error("report");
    };
    const auto end = [](void* self, void*, void*) { ++static_cast<Client*>(self)->ends; };
    BP_Scene scene(&client, begin, end);
    const Box a{{0, 0, 0}, {1, 1, 1}}, b{{4, 0, 0}, {5, 1, 1}}, c{{0, 0, 0}, {9, 1, 1}};
    BP_Proxy* proxies[] = {scene.createProxy(nullptr, a.min, a.max),
                           scene.createProxy(nullptr, b.min, b.max)};
    EXPECT_THROW(scene.createProxy(nullptr, c.min, c.max), std::runtime_error);
    EXPECT_EQ(client.begins, 2);
    EXPECT_EQ(client.ends, 2);
    scene.setBBox(*proxies[0], b.min, b.max);
    EXPECT_EQ(client.begins, 3);
    for (BP_Proxy* proxy : proxies) scene.destroyProxy(proxy);
    EXPECT_EQ(client.ends, 3);
}

namespace {

struct Hits {
    std::vector<int> clients;
};

// Entry and exit of a moving box against a resting one.
bool Sweep(const Box& box, const double lo[3], const double hi[3], const double from[3], const double to[3],
           double& enter, double& exit) {
    enter = 0;
    exit = 1;
    for (int i = 0; i < 3; ++i) {
        const double d = to[i] - from[i];
        const double near = box.min[i] - from[i] - hi[i], far = box.max[i] - from[i] - lo[i];
        if (d == 0) {
            if (near > 0 || far < 0) return false;
            continue;
        }
        enter = std::max(enter, std::min(near / d, far / d));
        exit = std::min(exit, std::max(near / d, far / d));
    }
    return enter <= exit;
}

} // namespace

TEST(BpCast, MeetsTheBoxesOnTheWay) {
    std::mt19937 random(2);
    std::uniform_real_distribution<double> place(-20, 20), size(0, 6);
    Scene scene;
    std::vector<Box> boxes;
    for (int i = 0; i < 60; ++i) {
        Box box;
        for (int k = 0; k < 3; ++k) box.max[k] = (box.min[k] = place(random)) + size(random);
        boxes.push_back(box);
        scene.add(box);
    }
    const auto note = [](void* hits, void* client, const double*, const double*) {
        static_cast<Hits*>(hits)->clients.push_back(Scene::Number(client));
        return 0;
    };
    const auto noteRay = [](void* hits, void* client, const double*, const double*, double*) {
        static_cast<Hits*>(hits)->clients.push_back(Scene::Number(client));
        return false;
    };
    int met = 0;
    for (int cast = 0; cast < 500; ++cast) {
        double from[3], to[3], lo[3], hi[3];
        for (int k = 0; k < 3; ++k) {
            from[k] = place(random);
            to[k] = random() % 4 ? place(random) : from[k];
            hi[k] = size(random) / 3;
            lo[k] = -size(random) / 3;
        }
        const double zero[3] = {};
        std::set<int> expectedBox, expectedRay;
        double enter, exit;
        for (int i = 0; i < int(boxes.size()); ++i) {
            if (Sweep(boxes[i], lo, hi, from, to, enter, exit)) expectedBox.insert(i);
            if (Sweep(boxes[i], zero, zero, from, to, enter, exit)) expectedRay.insert(i);
        }
        Hits box, ray;
        EXPECT_EQ(scene.scene.boxCast(note, &box, lo, hi, from, to), nullptr);
        double max = 1;
        EXPECT_EQ(scene.scene.rayCast(noteRay, &ray, from, to, &max), nullptr);
        EXPECT_EQ(std::set<int>(box.clients.begin(), box.clients.end()), expectedBox);
        EXPECT_EQ(std::set<int>(ray.clients.begin(), ray.clients.end()), expectedRay);
        met += int(expectedBox.size() + expectedRay.size());
    }
    EXPECT_GT(met, 500);
}

TEST(BpCast, LoweringTheMaximumEndsTheRay) {
    Scene scene;
    scene.add({{4, -1, -1}, {5, 1, 1}});
    scene.add({{7, -1, -1}, {8, 1, 1}});
    const auto accept = [](void*, void*, const double*, const double*, double* max) {
        *max = 0.5;
        return true;
    };
    const double from[3] = {0, 0, 0}, to[3] = {10, 0, 0}, away[3] = {0, 10, 0};
    double max = std::numeric_limits<double>::infinity();
    EXPECT_EQ(scene.scene.rayCast(accept, nullptr, from, to, &max), scene.client(0));
    EXPECT_EQ(max, 0.5);
    max = std::numeric_limits<double>::infinity();
    EXPECT_EQ(scene.scene.rayCast(accept, nullptr, from, away, &max), nullptr);
}

TEST(BpCast, AThrowingCallbackLeavesNothingBehind) {
    Scene scene;
    const Box box{{0, 0, 0}, {1, 1, 1}};
    scene.add(box);
    const auto fail = [](void*, void*, const double*, const double*) -> int {
        throw std::runtime_error("cast");
    };
    const double zero[3] = {};
    EXPECT_THROW(scene.scene.boxCast(fail, nullptr, zero, zero, zero, zero), std::runtime_error);
    scene.add({{5, 5, 5}, {6, 6, 6}});
    EXPECT_TRUE(scene.log.empty());
}
