#pragma once
#include <array>
#include <cmath>
#include <random>
#include <vector>

// Parts as meshes: smooth ones, and what CAD programs write, with long thin triangles.
using Corner = std::array<double, 3>;
using Triangles = std::vector<std::array<Corner, 3>>;

inline void AddQuad(Triangles& mesh, const Corner& a, const Corner& b, const Corner& c, const Corner& d) {
    mesh.push_back({a, b, c});
    mesh.push_back({a, c, d});
}

// By latitude and longitude.
inline Triangles Sphere(int n, double radius = 10) {
    const auto point = [&](int i, int j) {
        const double a = M_PI * i / n, b = M_PI * (j % (2 * n)) / n;
        return Corner{radius * std::sin(a) * std::cos(b), radius * std::cos(a),
                      radius * std::sin(a) * std::sin(b)};
    };
    Triangles mesh;
    for (int i = 0; i < n; ++i)
        for (int j = 0; j < 2 * n; ++j) {
            if (i < n - 1) mesh.push_back({point(i, j), point(i + 1, j), point(i + 1, j + 1)});
            if (i > 0) mesh.push_back({point(i, j), point(i + 1, j + 1), point(i, j + 1)});
        }
    return mesh;
}

// A ring about the z axis whose radii change with the angle; without a hole where the inner one is 0.
template<class Inner, class Outer>
Triangles Ring(int steps, double height, Inner innerRadius, Outer outerRadius) {
    Triangles mesh;
    for (int i = 0; i < steps; ++i) {
        const auto point = [&](auto radius, int step, double z) {
            const double angle = 2 * M_PI * (step % steps) / steps, r = radius(step % steps);
            return Corner{r * std::cos(angle), r * std::sin(angle), z};
        };
        const auto inner = [&](int step, double z) { return point(innerRadius, step, z); };
        const auto outer = [&](int step, double z) { return point(outerRadius, step, z); };
        AddQuad(mesh, outer(i, 0), outer(i + 1, 0), outer(i + 1, height), outer(i, height));
        for (const double z : {0., height}) {
            if (innerRadius(i) > 0)
                AddQuad(mesh, inner(i, z), inner(i + 1, z), outer(i + 1, z), outer(i, z));
            else
                mesh.push_back({Corner{0, 0, z}, outer(i, z), outer(i + 1, z)});
        }
        if (innerRadius(i) > 0)
            AddQuad(mesh, inner(i, 0), inner(i + 1, 0), inner(i + 1, height), inner(i, height));
    }
    return mesh;
}

inline Triangles Shaft() {
    return Ring(
        720, 400, [](int) { return 0.; }, [](int) { return 19.9; });
}
inline Triangles Bore() {
    return Ring(
        720, 300, [](int) { return 20.; }, [](int) { return 60.; });
}
inline Triangles Gear() {
    return Ring(
        480, 20, [](int) { return 10.; }, [](int i) { return i / 4 % 2 ? 50. : 45.; });
}

// Teeth of length 50, two units apart, on a back. Two that face each other fit together with little play.
inline Triangles Comb(int teeth, bool facesDown) {
    Triangles mesh;
    const auto addBox = [&](const Corner& a, const Corner& b) {
        const auto corner = [&](int i) {
            return Corner{i & 1 ? b[0] : a[0], i & 2 ? b[1] : a[1], i & 4 ? b[2] : a[2]};
        };
        constexpr int faces[6][4] = {{0, 2, 3, 1}, {4, 5, 7, 6}, {0, 1, 5, 4},
                                     {2, 6, 7, 3}, {0, 4, 6, 2}, {1, 3, 7, 5}};
        for (const auto& f : faces) AddQuad(mesh, corner(f[0]), corner(f[1]), corner(f[2]), corner(f[3]));
    };
    for (int i = 0; i < teeth; ++i) addBox({2. * i, 0, 0}, {2. * i + 0.9, 50, 10});
    addBox({0, -10, 0}, {2. * teeth, 0, 10});
    if (facesDown)
        for (auto& triangle : mesh)
            for (Corner& corner : triangle) corner[1] = 50.2 - corner[1];
    return mesh;
}

// A turn and a shift to places where a pair of gears is far apart, near, or in contact.
struct Place {
    std::array<double, 4> quaternion;
    Corner origin;
};
inline std::vector<Place> RandomPlaces() {
    std::mt19937 engine(1);
    std::uniform_real_distribution<> unit(-1, 1);
    std::vector<Place> places(64);
    for (Place& place : places) {
        for (double& q : place.quaternion) q = unit(engine);
        for (double& x : place.origin) x = 70 * unit(engine);
    }
    return places;
}
