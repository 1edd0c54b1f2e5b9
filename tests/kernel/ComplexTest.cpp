#include "kernel/DtComplex.h"
#include "kernel/DtConvex.h"
#include "tests/kernel/KernelFixture.h"

#include <ctime>
#include <set>
#include <thread>

namespace {

using PartPairs = std::set<std::pair<uint32_t, uint32_t>>;

// A scene of two objects that notes which parts meet.
class PairScene {
public:
    PairScene(DT_Object* a, DT_Object* b, uint32_t type) : m_a(a), m_b(b) {
        DT_AddObject(m_scene, a);
        DT_AddObject(m_scene, b);
        const uint32_t classA = DT_GenResponseClass(m_table), classB = DT_GenResponseClass(m_table);
        DT_SetResponseClass(m_table, a, classA);
        DT_SetResponseClass(m_table, b, classB);
        const auto note = [](void* data, void*, void*, const DT_ContactData* c) {
            static_cast<PairScene*>(data)->parts.insert({c->part1, c->part2});
            return 0;
        };
        DT_AddPairResponse(m_table, classA, classB, note, type, this);
    }
    ~PairScene() {
        DT_RemoveObject(m_scene, m_a);
        DT_RemoveObject(m_scene, m_b);
        DT_DestroyScene(m_scene);
        DT_DestroyRespTable(m_table);
    }
    uint32_t test() {
        parts.clear();
        return DT_Test(m_scene, m_table);
    }
    void setSafetyDistance(double x, double y, double z) {
        const double d[3] = {x, y, z};
        DT_SetSafetyDistance(m_scene, d);
    }
    PartPairs parts;

private:
    DT_Object *m_a, *m_b;
    DT_Scene* m_scene = DT_CreateScene();
    DT_RespTable* m_table = DT_CreateRespTable();
};

DT_Placement PlacementOf(DT_Object* object) {
    double m[16];
    DT_GetMatrixd(object, m);
    return DT_Placement::fromMatrix(m);
}

struct PlacedTriangle {
    PlacedTriangle(const Corners& t, const DT_Placement& p)
        : corner{p.apply(t[0]), p.apply(t[1]), p.apply(t[2])} {
        base.points = reinterpret_cast<const char*>(corner.data());
    }
    PlacedTriangle(const PlacedTriangle&) = delete;
    Corners corner;
    DT_VertexBase base;
    const uint32_t index[3] = {0, 1, 2};
    const DT_Triangle shape{base, index};
};

double BruteDistance(const std::vector<Corners>& a, const DT_Placement& pa, const std::vector<Corners>& b,
                     const DT_Placement& pb) {
    double best = DT_Infinite;
    for (const Corners& t : a)
        for (const Corners& u : b) {
            const PlacedTriangle first(t, pa), second(u, pb);
            DT_Vec3 x, y;
            best = std::min(best, Convex_closest_points(first.shape, second.shape, 1e9, x, y));
        }
    return std::sqrt(best);
}

TEST(Complex, MeshesAnswerLikeAllTheirTriangles) {
    Random random(5);
    const auto a = random.triangles(60, 5, 2), b = random.triangles(50, 5, 2);
    const ShapePtr shapeA = MakeMesh(a), shapeB = MakeMesh(b);
    const ObjectPtr first(DT_CreateObject(nullptr, shapeA.get())),
        second(DT_CreateObject(nullptr, shapeB.get()));
    PairScene scene(first.get(), second.get(), DT_INTERSECT_RESPONSE);
    size_t contacts = 0;
    for (int i = 0; i < 30; ++i) {
        random.place(first.get(), 6);
        random.place(second.get(), 6);
        const DT_Placement pa = PlacementOf(first.get()), pb = PlacementOf(second.get());
        PartPairs expected;
        for (uint32_t k = 0; k < a.size(); ++k)
            for (uint32_t l = 0; l < b.size(); ++l)
                if (BruteDistance({a[k]}, pa, {b[l]}, pb) < 1e-7) expected.insert({k, l});
        EXPECT_EQ(scene.test(), expected.size());
        EXPECT_EQ(scene.parts, expected);
        contacts += expected.size();

        double p1[3], p2[3];
        const double distance = DT_GetClosestPair(first.get(), second.get(), 1e6, p1, p2);
        const double brute = BruteDistance(a, pa, b, pb);
        EXPECT_NEAR(distance, brute, 1e-3 * brute + 1e-6);
        EXPECT_NEAR((ToVec3(p1) - ToVec3(p2)).length(), distance, 1e-6);
        if (brute > 0.01) {
            EXPECT_GT(DT_GetClosestPair(first.get(), second.get(), brute * 0.99, p1, p2), 1e100);
        }
        EXPECT_NEAR(DT_GetClosestPair(second.get(), first.get(), 1e6, p1, p2), distance, 1e-3 * brute + 1e-6);
    }
    EXPECT_GT(contacts, 20u);
}

// Meshes as programs write them: needles, plates, grains beside large faces, parts far from their origin.
TEST(Complex, MissesNoKindOfTriangle) {
    Random random(11);
    const auto needles = [&] {
        auto mesh = random.triangles(40, 5, 8);
        for (Corners& t : mesh) t[2] = t[0] + (t[1] - t[0]) * random(0, 1) + random.point(1e-3);
        return mesh;
    };
    const auto plate = [&] { // its triangles share corners and lie in one plane
        std::vector<Corners> mesh;
        for (int i = 0; i < 20; ++i) {
            const DT_Vec3 a{i / 2., 0, 0}, b{i / 2. + 0.5, 0, 0}, c{i / 2., 9, 0}, d{i / 2. + 0.5, 9, 0};
            mesh.insert(mesh.end(), {{a, b, c}, {b, d, c}});
        }
        return mesh;
    };
    const auto mixed = [&] {
        auto mesh = random.triangles(30, 5, 1e-4);
        for (const Corners& t : random.triangles(10, 5, 20)) mesh.push_back(t);
        return mesh;
    };
    const auto farOut = [&] {
        auto mesh = random.triangles(40, 5, 4);
        for (Corners& t : mesh)
            for (DT_Vec3& p : t) p = p + DT_Vec3{3000, -7000, 5000};
        return mesh;
    };
    const auto inOnePlace = [&] {
        return std::vector<Corners>(40, {DT_Vec3{-3, 0, 0}, DT_Vec3{3, 1, 0}, DT_Vec3{0, 4, 1}});
    };
    const std::vector<Corners> meshes[] = {needles(), plate(), mixed(), farOut(), inOnePlace()};
    size_t contacts = 0, distances = 0;
    for (const auto& a : meshes)
        for (const auto& b : meshes) {
            const ShapePtr shapeA = MakeMesh(a), shapeB = MakeMesh(b);
            const ObjectPtr first(DT_CreateObject(nullptr, shapeA.get())),
                second(DT_CreateObject(nullptr, shapeB.get()));
            PairScene scene(first.get(), second.get(), DT_INTERSECT_RESPONSE);
            for (int i = 0; i < 12; ++i) {
                // Some corner of the one beside some corner of the other.
                if (i % 3) random.place(first.get(), 5);
                random.place(second.get(), 5);
                const DT_Placement pa = PlacementOf(first.get());
                double p[3];
                Store(pa.apply(a[size_t(i)][0]) + random.point(i % 2 ? 1 : 8) -
                          PlacementOf(second.get()).turn(b[size_t(i)][1]),
                      p);
                DT_SetPosition(second.get(), p);
                const DT_Placement pb = PlacementOf(second.get());
                scene.test();
                double nearest = DT_Infinite;
                for (uint32_t k = 0; k < a.size(); ++k)
                    for (uint32_t l = 0; l < b.size(); ++l) {
                        const PlacedTriangle t(a[k], pa), u(b[l], pb);
                        DT_Vec3 v, x, y;
                        const bool meet = Convex_intersect(t.shape, u.shape, v);
                        const double distance = std::sqrt(Convex_closest_points(t.shape, u.shape, 1e9, x, y));
                        nearest = std::min(nearest, distance);
                        const bool isFound = scene.parts.count({k, l});
                        if (meet || distance > 1e-3) {
                            ASSERT_EQ(isFound, meet) << k << ' ' << l << ' ' << distance;
                        }
                    }
                contacts += scene.parts.size();
                distances += scene.parts.empty();
                double p1[3], p2[3];
                ASSERT_NEAR(DT_GetClosestPair(first.get(), second.get(), 1e6, p1, p2), nearest,
                            1e-3 * nearest + 1e-5);
            }
        }
    EXPECT_GT(contacts, 1000u);
    EXPECT_GT(distances, 20u);
}

// Curved surfaces far from their origins, so close that only bounds which follow the surface tell them apart.
TEST(Complex, SurfacesThatNearlyTouchLoseNoContact) {
    Random random(9);
    constexpr int n = 5;
    const DT_Vec3 center{300, -200, 100};
    std::vector<Corners> ball;
    const auto point = [&](int i, int j) {
        const double a = M_PI * i / n, b = M_PI * j / n;
        return center + DT_Vec3{std::sin(a) * std::cos(b), std::cos(a), std::sin(a) * std::sin(b)} * 10;
    };
    for (int i = 0; i < n; ++i)
        for (int j = 0; j < 2 * n; ++j) {
            if (i < n - 1) ball.push_back({point(i, j), point(i + 1, j), point(i + 1, j + 1)});
            if (i > 0) ball.push_back({point(i, j), point(i + 1, j + 1), point(i, j + 1)});
        }
    const ShapePtr shape = MakeMesh(ball);
    const ObjectPtr a(DT_CreateObject(nullptr, shape.get())), b(DT_CreateObject(nullptr, shape.get()));
    PairScene scene(a.get(), b.get(), DT_INTERSECT_RESPONSE);
    size_t contacts = 0;
    for (int i = 0; i < 60; ++i) {
        const double margin = i % 3 * 0.2;
        DT_SetMargin(a.get(), margin);
        scene.setSafetyDistance(margin, margin, margin);
        if (i % 2) random.place(a.get(), 1);
        if (i % 2) random.place(b.get(), 1);
        DT_Vec3 way = random.point(1);
        way = way * ((random(18, 19.5) + 2 * margin) / way.length());
        double p[3];
        Store(PlacementOf(a.get()).apply(center) + way - PlacementOf(b.get()).turn(center), p);
        DT_SetPosition(b.get(), p);

        scene.test();
        for (uint32_t k = 0; k < ball.size(); ++k)
            for (uint32_t l = 0; l < ball.size(); ++l) {
                const double gap =
                    BruteDistance({ball[k]}, PlacementOf(a.get()), {ball[l]}, PlacementOf(b.get())) -
                    2 * margin;
                if (std::abs(gap) < 1e-3 && gap != -2 * margin) continue;
                ASSERT_EQ(scene.parts.count({k, l}), gap < 1e-7) << i << " " << k << " " << l << " " << gap;
            }
        contacts += scene.parts.size();
    }
    EXPECT_GT(contacts, 50u);
}

// Parts given in inches, for example.
TEST(Complex, ScaledMeshesAreMeasuredThroughTheirTrees) {
    Random random(17);
    const DT_Vec3 scales[] = {{1, 1, 1}, {25.4, 25.4, 25.4}, {0.01, 0.01, 0.01}, {3, 0.2, -1}};
    const auto place = [&](DT_Object* object, const DT_Vec3& scale, double size) {
        double factors[3];
        Store(scale, factors);
        random.place(object, size);
        DT_SetScaling(object, factors);
    };
    const auto a = random.triangles(40, 5, 3), b = random.triangles(40, 5, 3);
    const ShapePtr shapeA = MakeMesh(a), shapeB = MakeMesh(b);
    const ObjectPtr first(DT_CreateObject(nullptr, shapeA.get())),
        second(DT_CreateObject(nullptr, shapeB.get()));
    double p1[3], p2[3];
    for (const DT_Vec3& scaleA : scales)
        for (const DT_Vec3& scaleB : scales) {
            place(first.get(), scaleA, 100);
            place(second.get(), scaleB, 100);
            const double brute = BruteDistance(a, PlacementOf(first.get()), b, PlacementOf(second.get()));
            EXPECT_NEAR(DT_GetClosestPair(first.get(), second.get(), 1e6, p1, p2), brute,
                        1e-5 * brute + 1e-6);
        }

    const auto large = random.triangles(2000, 5, 0.2);
    const ShapePtr shape = MakeMesh(large);
    const ObjectPtr third(DT_CreateObject(nullptr, shape.get())),
        fourth(DT_CreateObject(nullptr, shape.get()));
    std::clock_t ticks[3]{}; // of those that scale evenly
    for (int i = 0; i < 3; ++i) {
        for (int k = 0; k < 10; ++k) {
            place(third.get(), scales[i], 0);
            place(fourth.get(), scales[i], 0);
            const double aside[3] = {12 * std::abs(scales[i].x), 0, 0};
            DT_SetPosition(fourth.get(), aside);
            const std::clock_t start = std::clock();
            DT_GetClosestPair(third.get(), fourth.get(), 1e6, p1, p2);
            ticks[i] += std::clock() - start;
        }
        // All pairs of parts would take a thousand times as long.
        EXPECT_LT(ticks[i], 50 * ticks[0] + CLOCKS_PER_SEC / 10) << i;
    }
}

TEST(Complex, SafetyDistancesReachTurnedObjects) {
    const ShapePtr box(DT_NewBox(2, 2, 2)),
        mesh = MakeMesh({{DT_Vec3{-1, -1, 1}, DT_Vec3{1, -1, 1}, DT_Vec3{0, 1, 1}}});
    const ObjectPtr a(DT_CreateObject(nullptr, box.get())), b(DT_CreateObject(nullptr, box.get())),
        c(DT_CreateObject(nullptr, mesh.get()));
    const double away[3] = {10, 0, 0}, above[3] = {0, 0, 5},
                 quarter[4] = {0, 0, std::sqrt(0.5), std::sqrt(0.5)};
    DT_SetPosition(b.get(), away);
    DT_SetPosition(c.get(), above);
    {
        PairScene boxes(a.get(), b.get(), DT_INTERSECT_RESPONSE);
        boxes.setSafetyDistance(10, 0, 0);
        EXPECT_EQ(boxes.test(), 1u);
        DT_SetOrientation(b.get(), quarter);
        EXPECT_EQ(boxes.test(), 1u);
        boxes.setSafetyDistance(7.9, 7.9, 7.9);
        EXPECT_EQ(boxes.test(), 0u);
        boxes.setSafetyDistance(8.1, 8.1, 8.1);
        EXPECT_EQ(boxes.test(), 1u);
    }
    PairScene withMesh(a.get(), c.get(), DT_INTERSECT_RESPONSE); // 5 apart
    withMesh.setSafetyDistance(4.99, 4.99, 4.99);
    EXPECT_EQ(withMesh.test(), 0u);
    withMesh.setSafetyDistance(5.01, 5.01, 5.01);
    EXPECT_EQ(withMesh.test(), 1u);
}

// Margins are turned and scaled with their objects, whatever is asked about a pair.
TEST(Complex, UnevenMarginsMeetInDepthTestsToo) {
    Random random(13);
    const ShapePtr mesh = MakeMesh(random.triangles(40, 4, 2)), ball(DT_NewSphere(0.5));
    size_t contacts = 0;
    for (int i = 0; i < 60; ++i) {
        const ObjectPtr a(DT_CreateObject(nullptr, mesh.get())),
            b(DT_CreateObject(nullptr, i % 2 ? mesh.get() : ball.get()));
        for (DT_Object* object : {a.get(), b.get()}) {
            random.place(object, 4);
            const double scaling[3] = {3, 3, 3}, margin[3] = {random(0, 2), 0.1, 0.4};
            if (random(0, 1) < 0.3) DT_SetScaling(object, scaling);
            DT_SetMarginNonuniform(object, margin);
        }
        PairScene overlaps(a.get(), b.get(), DT_INTERSECT_RESPONSE),
            depths(a.get(), b.get(), DT_PENETRATION_DEPTH_RESPONSE);
        contacts += overlaps.test();
        depths.test();
        EXPECT_EQ(depths.parts, overlaps.parts) << i;
    }
    // An even margin reaches as far as it is scaled.
    const ObjectPtr a(DT_CreateObject(nullptr, mesh.get())), b(DT_CreateObject(nullptr, ball.get()));
    const double scaling[3] = {5, 5, 5}, away[3] = {40, 0, 0};
    DT_SetMargin(a.get(), 6);
    DT_SetScaling(a.get(), scaling);
    DT_SetPosition(b.get(), away);
    EXPECT_GT(PairScene(a.get(), b.get(), DT_INTERSECT_RESPONSE).test(), 0u);
    EXPECT_GT(contacts, 100u);
}

TEST(Complex, MovesWithItsVertices) {
    std::vector<DT_Vec3> points{{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {1, 1, 0}};
    DT_VertexBase* base = DT_NewVertexBase(points.data(), 0);
    ShapePtr shape(DT_NewComplexShape(base));
    const uint32_t quad[4] = {0, 1, 2, 3}, triangle[3] = {0, 1, 2};
    DT_VertexIndices(4, quad);
    DT_VertexIndices(3, triangle);
    DT_VertexIndices(0, nullptr);
    DT_EndComplexShape();
    {
        const ObjectPtr object(DT_CreateObject(nullptr, shape.get()));
        for (DT_Vec3& p : points) p.z = 7;
        DT_ChangeVertexBase(base, points.data());
        DT_SetMargin(object.get(), 0.5);
        double min[3], max[3];
        DT_GetBBox(object.get(), min, max);
        EXPECT_EQ(min[2], 6.5);
        EXPECT_EQ(max[0], 1.5);
    }
    shape.reset();
    DT_DeleteVertexBase(base);
}

TEST(Complex, MovedTrianglesAreMetWhereTheyAre) {
    // A sloping strip that is moved along its normal.
    std::vector<DT_Vec3> points;
    std::vector<uint32_t> indices;
    for (uint32_t i = 0; i < 20; ++i) {
        points.insert(points.end(), {{double(i), 0, double(i)}, {double(i), 5, double(i)}});
        if (i > 0) indices.insert(indices.end(), {2 * i - 2, 2 * i - 1, 2 * i, 2 * i - 1, 2 * i + 1, 2 * i});
    }
    DT_VertexBase* base = DT_NewVertexBase(points.data(), sizeof(DT_Vec3));
    ShapePtr strip(DT_NewComplexShape(base));
    for (size_t i = 0; i < indices.size(); i += 3) DT_VertexIndices(3, &indices[i]);
    DT_EndComplexShape();
    {
        const ShapePtr ball(DT_NewSphere(1));
        const ObjectPtr a(DT_CreateObject(nullptr, strip.get())), b(DT_CreateObject(nullptr, ball.get()));
        const double place[3] = {10, 2.5, 10};
        DT_SetPosition(b.get(), place);
        PairScene scene(a.get(), b.get(), DT_INTERSECT_RESPONSE);
        EXPECT_GT(scene.test(), 0u);
        for (DT_Vec3& p : points) p = p + DT_Vec3{1, 0, -1};
        DT_ChangeVertexBase(base, points.data());
        EXPECT_EQ(scene.test(), 0u);
        const double moved[3] = {11, 2.5, 9};
        DT_SetPosition(b.get(), moved);
        EXPECT_GT(scene.test(), 0u);
        double p1[3], p2[3];
        DT_SetPosition(b.get(), place);
        EXPECT_NEAR(DT_GetClosestPair(a.get(), b.get(), 100, p1, p2), std::sqrt(2) - 1, 1e-3);
    }
    strip.reset();
    DT_DeleteVertexBase(base);
}

TEST(Complex, EmptyOnesMeetNothing) {
    const ShapePtr empty = MakeMesh({}), ball(DT_NewSphere(1));
    const ObjectPtr a(DT_CreateObject(nullptr, empty.get())), b(DT_CreateObject(nullptr, ball.get()));
    PairScene scene(a.get(), b.get(), DT_INTERSECT_RESPONSE);
    EXPECT_EQ(scene.test(), 0u);
    double p1[3] = {}, p2[3] = {};
    EXPECT_GT(DT_GetClosestPair(a.get(), b.get(), 1e6, p1, p2), 1e100);
}

TEST(Complex, CastsAndRaysFindTheirParts) {
    Random random(6);
    const auto triangles = random.triangles(80, 6, 3);
    const ShapePtr mesh = MakeMesh(triangles), ball(DT_NewSphere(0.5));
    const ObjectPtr object(DT_CreateObject(nullptr, mesh.get()));
    size_t hitsInAll = 0;
    for (int i = 0; i < 60; ++i) {
        random.place(object.get(), 3);
        double source[3], target[3], parameter = 0, normal[3];
        Store(random.point(12), source);
        Store(random.point(12), target);
        std::set<uint32_t> expected, found;
        double nearest = 2;
        for (uint32_t k = 0; k < triangles.size(); ++k) {
            const PlacedTriangle t(triangles[k], PlacementOf(object.get()));
            double hit = 1;
            DT_Vec3 n;
            if (t.shape.RayCast(ToVec3(source), ToVec3(target), hit, n)) nearest = std::min(nearest, hit);
            DT_CastInterval interval;
            if (GetCastInterval(t.shape, DT_Sphere(0.5), ToVec3(source), ToVec3(target), interval))
                expected.insert(k);
        }
        const bool hits = DT_ObjectRayCast(object.get(), source, target, 1, &parameter, normal);
        ASSERT_EQ(hits, nearest <= 1) << i;
        if (hits) {
            EXPECT_NEAR(parameter, nearest, 1e-6);
        }

        const auto note = [](void* data, void*, uint32_t part, double, double) {
            static_cast<std::set<uint32_t>*>(data)->insert(part);
            return 0;
        };
        DT_ObjectShapeCast(object.get(), ball.get(), nullptr, source, target, note, &found);
        EXPECT_EQ(found, expected);
        hitsInAll += found.size();
    }
    EXPECT_GT(hitsInAll, 20u);
}

// Pairs that share an object are tested at once, each with its own scene and table.
TEST(Complex, SharedObjectsServeManyThreads) {
    Random random(7);
    const ShapePtr mesh = MakeMesh(random.triangles(300, 5, 1));
    const ObjectPtr shared(DT_CreateObject(nullptr, mesh.get()));
    std::vector<ObjectPtr> others;
    std::vector<std::unique_ptr<PairScene>> scenes;
    for (int i = 0; i < 4; ++i) {
        others.emplace_back(DT_CreateObject(nullptr, mesh.get()));
        random.place(others.back().get(), 2);
        DT_Object *a = shared.get(), *b = others.back().get();
        if (i % 2) std::swap(a, b); // the shared object has the higher class in every other table
        scenes.push_back(std::make_unique<PairScene>(a, b, DT_COMMON_POINT_RESPONSE));
        EXPECT_GT(scenes.back()->test(), 0u);
    }
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back([&, i] {
            const PartPairs parts = scenes[i]->parts;
            for (int k = 0; k < 20; ++k) {
                scenes[i]->test();
                EXPECT_EQ(scenes[i]->parts, parts);
            }
            MakeMesh(Random(i).triangles(50, 1, 1));
        });
    for (auto& thread : threads) thread.join();
}

} // namespace

TEST(Complex, IsBuiltBesideAPolytope) {
    const double corners[4][3] = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
    const uint32_t indices[4] = {0, 1, 2, 3};
    for (const bool complexEndsFirst : {false, true}) {
        const ShapePtr complex(DT_NewComplexShape(nullptr)), polytope(DT_NewPolytope(nullptr));
        for (const double* corner : corners) DT_Vertex(corner);
        DT_VertexIndices(4, indices);
        if (complexEndsFirst) DT_EndComplexShape();
        DT_EndPolytope();
        DT_EndComplexShape();
        const ObjectPtr a(DT_CreateObject(nullptr, complex.get())),
            b(DT_CreateObject(nullptr, polytope.get()));
        PairScene scene(a.get(), b.get(), DT_INTERSECT_RESPONSE);
        const double near[3] = {0.9, 0, 0}, far[3] = {1.1, 0, 0};
        DT_SetPosition(b.get(), near);
        EXPECT_EQ(scene.test(), 1u);
        DT_SetPosition(b.get(), far);
        EXPECT_EQ(scene.test(), 0u);
    }
}
