// What the kernel needs to build a mesh and to test pairs of meshes. One line a scene: its name, the median
// time, and the answer.
//
// The second mesh of a pair moves a little before each test, so that nothing can be remembered.
#include "benchmarks/Measure.h"
#include "benchmarks/kernel/Parts.h"
#include "kernel/DtKernel.h"

#include <memory>

namespace {

struct ShapeDeleter {
    void operator()(DT_Shape* s) const { DT_DeleteShape(s); }
};
using Mesh = std::unique_ptr<DT_Shape, ShapeDeleter>;

// The shape is open from DT_NewComplexShape to DT_EndComplexShape, and the triangles must be
// passed in between: three corners go into the buffer, then DT_EndUnsafe closes the triangle. The
// buffer is fetched once and handed to each call.
Mesh Build(const Triangles& triangles) {
    DT_C_StaticData* buffer = GetUnsafeThreadBuffer();
    Mesh mesh(DT_NewComplexShape(nullptr));
    for (const auto& triangle : triangles) {
        for (const Corner& corner : triangle) DT_VertexUnsafe(corner.data(), buffer);
        DT_EndUnsafe(buffer);
    }
    DT_EndComplexShape();
    return mesh;
}

// Objects in a scene in which every pair is watched and the first contact of a pair ends its test.
class Scene {
public:
    // Puts all objects into one response class and sets one default response for the table. The
    // meshes are only borrowed: they must outlive the scene, and one mesh may serve several
    // objects.
    explicit Scene(const std::vector<DT_Shape*>& meshes) {
        const uint32_t cls = DT_GenResponseClass(m_table);
        for (DT_Shape* mesh : meshes) {
            m_objects.push_back(DT_CreateObject(nullptr, mesh));
            DT_SetResponseClass(m_table, m_objects.back(), cls);
            DT_AddObject(m_scene, m_objects.back());
        }
        const auto stop = [](void*, void*, void*, const DT_ContactData*) { return 1; };
        DT_AddDefaultResponse(m_table, stop, DT_INTERSECT_RESPONSE, nullptr);
    }
    // Objects leave the scene before they are destroyed, and the scene and the table go last. The
    // shapes stay with their Mesh.
    ~Scene() {
        for (DT_Object* object : m_objects) {
            DT_RemoveObject(m_scene, object);
            DT_DestroyObject(object);
        }
        DT_DestroyScene(m_scene);
        DT_DestroyRespTable(m_table);
    }
    void move(int i, double x, double y, double z) {
        const double p[3] = {x, y, z};
        DT_SetPosition(m_objects[i], p);
    }
    // Sets both turn and shift, so nothing of the previous place remains.
    void move(int i, const Place& place) {
        DT_SetOrientation(m_objects[i], place.quaternion.data());
        DT_SetPosition(m_objects[i], place.origin.data());
    }
    double test() { return DT_Test(m_scene, m_table); }
    // Asks about the first two objects only, without the scene or its table, and drops the closest
    // points. The scene must hold at least two objects.
    double distance() {
        double p1[3], p2[3];
        return DT_GetClosestPair(m_objects[0], m_objects[1], 1e6, p1, p2);
    }

private:
    // These initializers run before the constructor's body, which already needs the scene and the
    // table.
    DT_Scene* m_scene = DT_CreateScene();
    DT_RespTable* m_table = DT_CreateRespTable();
    std::vector<DT_Object*> m_objects;
};

} // namespace

int main() {
    // Sphere(n) has 4 * n * (n - 1) triangles: 1,520, 39,600 and 159,200.
    for (int n : {20, 100, 200}) {
        const Triangles sphere = Sphere(n);
        const int count = int(sphere.size());
        const Mesh mesh = Build(sphere);
        Scene pair({mesh.get(), mesh.get()});
        // The mesh is a temporary, so the time includes deleting it.
        Measure("build", count, [&](int) { return Build(sphere) ? count : 0; });
        Measure("apart", count, [&](int k) {
            // The centres are about 20.17 apart, just over two radii of 10, yet no coordinate
            // differs by 20, so the bounding boxes overlap. The growing k only widens the gap.
            pair.move(1, 12.1 + 1e-4 * k, 9.7, 12.9);
            return pair.test();
        });
        Measure("touching", count, [&](int k) {
            // Here the centres are 19.5 apart; k adds at most 0.02 to x, so the spheres keep
            // touching.
            pair.move(1, 11.7 + 1e-5 * k, 9.36, 12.48);
            return pair.test();
        });
        Measure("distance", count, [&](int k) {
            pair.move(1, 25 + 1e-4 * k, 0, 0);
            return pair.distance();
        });
    }
    const Mesh mesh = Build(Sphere(20));
    Scene crowd(std::vector(40, mesh.get()));
    Measure("all pairs of 40", 0, [&](int k) {
        for (int i = 0; i < 40; ++i)
            crowd.move(i, 2 * (7 * i % 40) + 1e-4 * k, 2 * (11 * i % 40), 2 * (13 * i % 40));
        return crowd.test();
    });

    // Near misses: the shaft has a radius of 19.9 in a bore of 20, the teeth of the combs have 0.1
    // of play at each side, and the inner sphere is off centre by 0.37 of a possible 1. The step
    // in k adds at most 0.02, which closes none of these gaps.
    const struct {
        const char *collide, *distance;
        Triangles first, second;
        Corner place; // of the second one
    } fits[] = {
        {"shaft in its bore", "  distance", Bore(), Shaft(), {0.01, 0.02, -50}},
        {"combs", "  distance", Comb(300, false), Comb(300, true), {1, 0, 0.1}},
        {"sphere in a sphere", "  distance", Sphere(100, 10), Sphere(100, 9), {0.1, 0.2, 0.3}},
    };
    for (const auto& fit : fits) {
        const Mesh first = Build(fit.first), second = Build(fit.second);
        Scene pair({first.get(), second.get()});
        const auto move = [&](int k) { pair.move(1, fit.place[0] + 1e-5 * k, fit.place[1], fit.place[2]); };
        Measure(fit.collide, 0, [&](int k) {
            move(k);
            return pair.test();
        });
        Measure(fit.distance, 0, [&](int k) {
            move(k);
            return pair.distance();
        });
    }

    const Mesh gear = Build(Gear());
    Scene gears({gear.get(), gear.get()});
    const std::vector<Place> places = RandomPlaces();
    // Runs the same question at each place and adds up the answers, so a time printed below is
    // that of 64 questions, not of one.
    const auto sum = [&](auto ask) {
        double answers = 0;
        for (const Place& place : places) {
            gears.move(1, place);
            answers += ask();
        }
        return answers;
    };
    Measure("gears at 64 places", 0, [&](int) { return sum([&] { return gears.test(); }); });
    Measure("  distance", 0, [&](int) { return sum([&] { return gears.distance(); }); });
}
