// A five-axis move of each profile past triangles near its path: the time for each, and how many distances
// the search measures.
#include "collision/contact/AsyTonne.h"
#include "collision/contact/Bewegung.h"
#include "collision/contact/Dreieck.h"
#include "collision/contact/Konus.h"
#include "collision/contact/Kugel.h"
#include "collision/contact/Linse.h"
#include "collision/contact/Torus.h"
#include "collision/contact/Zylinder.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <random>
#include <vector>

using namespace prof;

namespace {

constexpr int kTriangles = 10000;

// Counts the calls of the virtual Distance and leaves the answer to the base class, so the search
// takes the same path as with a plain triangle.
struct CountedTriangle : Dreieck {
    using Dreieck::Dreieck;
    int count = 0;
    double Distance(const Tippunkt& frame, const Werkzeug& profile, Vec3& normal) override {
        ++count;
        return Dreieck::Distance(frame, profile, normal);
    }
};

// Builds its own triangles for the profile, times the search over all of them, and adds up the
// counts only after the clock has stopped. The fixed seed gives each profile the same random
// numbers, so results do not depend on the order of the calls in main.
void Measure(const char* name, const Werkzeug& profile) {
    std::mt19937 engine(1);
    std::uniform_real_distribution<> number(-1, 1);
    const auto vector = [&](double size) {
        return size * Vec3{number(engine), number(engine), number(engine)};
    };
    const Vec3 start{0, 0, 0}, end{20, 5, 2}, axis{0, 0, 1}, tilted{0.28, 0, 0.96};
    // Both axes have length 1, as 0.28 squared plus 0.96 squared is 1; the tool turns by about 16
    // degrees on its way.
    const Bewegung motion(start, axis, end, tilted);
    std::vector<CountedTriangle> triangles;
    while (triangles.size() < kTriangles) {
        // A random point of the straight path, shifted in each coordinate by up to 1.5 bounding
        // radii: up to 7.5 for a radius of 5. Larger profiles thus get their triangles spread
        // wider, and some miss while others hit.
        const Vec3 a = start + std::abs(number(engine)) * (end - start) + vector(1.5 * profile.boundRadius);
        triangles.emplace_back(a, a + vector(2), a + vector(2));
    }

    int hits = 0, most = 0;
    long all = 0;
    const auto begin = std::chrono::steady_clock::now();
    for (CountedTriangle& triangle : triangles) {
        double iv[2];
        // The comparison turns the answer into 0 or 1, so hits counts triangles and not what
        // ContactInterval returns. The interval itself is not used.
        hits += motion.ContactInterval(profile, triangle, iv, 0, 1) != 0;
    }
    const std::chrono::duration<double, std::micro> time = std::chrono::steady_clock::now() - begin;
    for (const CountedTriangle& triangle : triangles) {
        // Each triangle was searched once, so its count is the number of distances of a single
        // search.
        all += triangle.count;
        most = std::max(most, triangle.count);
    }
    std::printf("%-20s %6.2f us  %5.1f distances, at most %3d  %5d hits\n", name, time.count() / kTriangles,
                double(all) / kTriangles, most, hits);
}

} // namespace

int main() {
    Measure("Kugel", Kugel(5, 0));
    Measure("Torus", Torus(3, 2, 0));
    Measure("Zylinder_hoch", Zylinder_hoch(12, 3, 0));
    Measure("Zylinder_flach", Zylinder_flach(3, 5, 0));
    Measure("Konus_links_hoch", Konus_links_hoch(12, 2, 4, 0));
    Measure("Konus_rechts_hoch", Konus_rechts_hoch(12, 4, 2, 0));
    Measure("Konus_links_flach", Konus_links_flach(3, 4, 6, 0));
    Measure("Konus_rechts_flach", Konus_rechts_flach(3, 6, 4, 0));
    Measure("AsyTonne_hoch", AsyTonne_hoch(2, 3, 12, 20, 0));
    Measure("AsyTonne_flach", AsyTonne_flach(5, 4, 3, 4, 0));
    Measure("Linse", Linse(3, 10, 0));
    Measure("Linse_flach", Linse_flach(3, 10, 2, 0));
}
