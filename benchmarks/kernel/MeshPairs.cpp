// What the kernel needs to build a mesh and to test pairs of meshes. One line a scene: its name, the median
// time, and the answer.
//
// The meshes are spheres of radius 10 by latitude and longitude; the second one of a pair moves a little
// before each test, so that nothing can be remembered.
#include "benchmarks/Measure.h"
#include "kernel/DtKernel.h"

#include <cmath>
#include <memory>
#include <vector>

namespace {

struct ShapeDeleter {
    void operator()(DT_Shape* s) const { DT_DeleteShape(s); }
};
using Mesh = std::unique_ptr<DT_Shape, ShapeDeleter>;

Mesh Sphere(int n) {
    DT_C_StaticData* buffer = GetUnsafeThreadBuffer();
    const auto vertex = [&](int i, int j) {
        const double a = M_PI * i / n, b = M_PI * (j % (2 * n)) / n;
        const double p[3] = {10 * std::sin(a) * std::cos(b), 10 * std::cos(a),
                             10 * std::sin(a) * std::sin(b)};
        DT_VertexUnsafe(p, buffer);
    };
    Mesh mesh(DT_NewComplexShape(nullptr));
    for (int i = 0; i < n; ++i)
        for (int j = 0; j < 2 * n; ++j) {
            if (i < n - 1) {
                vertex(i, j);
                vertex(i + 1, j);
                vertex(i + 1, j + 1);
                DT_EndUnsafe(buffer);
            }
            if (i > 0) {
                vertex(i, j);
                vertex(i + 1, j + 1);
                vertex(i, j + 1);
                DT_EndUnsafe(buffer);
            }
        }
    DT_EndComplexShape();
    return mesh;
}

// Objects in a scene in which every pair is watched and the first contact of a pair ends its test.
class Scene {
public:
    Scene(DT_Shape* mesh, int count) {
        const uint32_t cls = DT_GenResponseClass(m_table);
        for (int i = 0; i < count; ++i) {
            m_objects.push_back(DT_CreateObject(nullptr, mesh));
            DT_SetResponseClass(m_table, m_objects.back(), cls);
            DT_AddObject(m_scene, m_objects.back());
        }
        const auto stop = [](void*, void*, void*, const DT_ContactData*) { return 1; };
        DT_AddDefaultResponse(m_table, stop, DT_INTERSECT_RESPONSE, nullptr);
    }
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
    double test() { return DT_Test(m_scene, m_table); }
    double distance() {
        double p1[3], p2[3];
        return DT_GetClosestPair(m_objects[0], m_objects[1], 1e6, p1, p2);
    }

private:
    DT_Scene* m_scene = DT_CreateScene();
    DT_RespTable* m_table = DT_CreateRespTable();
    std::vector<DT_Object*> m_objects;
};

} // namespace

int main() {
    for (int n : {20, 100, 200}) {
        const int triangles = 4 * n * (n - 1);
        const Mesh mesh = Sphere(n);
        Scene pair(mesh.get(), 2);
        Measure("build", triangles, [&](int) { return Sphere(n) ? triangles : 0; });
        Measure("apart", triangles, [&](int k) {
            pair.move(1, 12.1 + 1e-4 * k, 9.7, 12.9);
            return pair.test();
        });
        Measure("touching", triangles, [&](int k) {
            pair.move(1, 11.7 + 1e-5 * k, 9.36, 12.48);
            return pair.test();
        });
        Measure("distance", triangles, [&](int k) {
            pair.move(1, 25 + 1e-4 * k, 0, 0);
            return pair.distance();
        });
    }
    const Mesh mesh = Sphere(20);
    Scene crowd(mesh.get(), 40);
    Measure("all pairs of 40", 0, [&](int k) {
        for (int i = 0; i < 40; ++i)
            crowd.move(i, 2 * (7 * i % 40) + 1e-4 * k, 2 * (11 * i % 40), 2 * (13 * i % 40));
        return crowd.test();
    });
}
