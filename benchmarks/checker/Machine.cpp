// What a simulation waits for: a machine of 40 or 100 meshes with 20,000 triangles each, and all pairs
// watched. The counters tell how many microseconds of a step go into the moves and into the check, as
// medians.
#include "qxVemoCollisionChecker/include/qxVemoCollisionChecker.h"

#include <algorithm>
#include <benchmark/benchmark.h>
#include <chrono>
#include <cmath>
#include <vector>

namespace {

using Matrix = qxMatrix<float, 4, 4>;

// Rings runs from pole to pole and PerRing once around, so a mesh has 101 * 100 points and 2 * 100
// * 100 = 20,000 triangles.
constexpr int Rings = 100, PerRing = 100;
// A bump lifts the surface to at most 10 * 1.05 = 10.5, so two balls need 21 between their
// centres. Spacing is 21.105, and the gap of 0.105 must stay larger than the greatest shift in
// Move, 0.06, because with OneMoves a single ball moves towards a resting neighbour.
constexpr float Radius = 10, Bumps = 0.05f, Spacing = 2.01f * (1 + Bumps) * Radius;

// A ball with bumps, of 2 * Rings * PerRing triangles.
qxAutoPointer<qxTMesh<float>> MakeMesh() {
    qxTMesh<float>::Points points;
    qxTMesh<float>::Triangles triangles;
    for (int i = 0; i <= Rings; ++i)
        for (int j = 0; j < PerRing; ++j) {
            const float polar = 3.14159f * i / Rings, around = 6.28318f * j / PerRing;
            const float r = Radius * (1 - Bumps * std::cos(8 * polar) * std::cos(8 * around));
            points.push_back({r * std::sin(polar) * std::cos(around), r * std::sin(polar) * std::sin(around),
                              r * std::cos(polar)});
        }
    for (std::uint32_t i = 0; i < Rings; ++i)
        for (std::uint32_t j = 0; j < PerRing; ++j) {
            // The modulo closes the ring: for j = 99, b is the first point of ring i again, so no
            // point is stored twice at the seam. a + PerRing lies on the next ring, which is why
            // the points need one ring more than the triangles have rows.
            const std::uint32_t a = i * PerRing + j, b = i * PerRing + (j + 1) % PerRing;
            triangles.push_back({{a, a + PerRing, b}, {-1, -1, -1}, {}});
            triangles.push_back({{b, a + PerRing, b + PerRing}, {-1, -1, -1}, {}});
        }
    return qxAutoPointer<qxTMesh<float>>(new qxTMesh<float>(points, triangles, measures::qxMetric));
}

struct Machine {
    const int objects;
    qxVemoCollisionChecker checker{0.01, 0.0, false, ""};
    std::vector<qxstring> ids;

    // Each new object is paired with those before it, so a pair is registered once: 780 pairs for
    // 40 objects, 4,950 for 100. All objects are given the same mesh.
    Machine(int count, int threads) : objects(count) {
        checker.SetMaxNumberOfParallelChecks(threads);
        const auto mesh = MakeMesh();
        for (int i = 0; i < objects; ++i) {
            ids.push_back(qxstring("object " + std::to_string(i)));
            checker.AddObject(ids.back(), mesh);
            for (int j = 0; j < i; ++j) checker.AddCollisionPair(ids[std::size_t(j)], ids.back());
        }
    }
    // The first objects stand within each other, and so does a tenth of the pairs.
    void Move(int i, int step, int touching) {
        // The shift repeats after seven steps, from 0 to 0.06, so objects jitter about their place
        // and never drift into a neighbour, however many steps run.
        const float shift = 0.01f * float(step % 7);
        Matrix placement = Matrix::CreateRotationDeg({0, 0, 1}, step % 360);
        if (i < touching)
            placement.SetTranslation({float(i) + shift, 0, 0});
        else
            placement.SetTranslation({float(i % 6) * Spacing + 40 + shift, float(i / 6) * Spacing, 0});
        checker.ObjectChanged(ids[std::size_t(i)], placement);
    }
};

enum Case { NothingTouches, TenthTouches, NothingMoves, OneMoves };

// Reorders the values it is given and needs at least one. Of an even count it takes the upper
// middle one, such as index 2 of 4.
double Median(std::vector<double>& values) {
    const auto middle = values.begin() + std::ptrdiff_t(values.size() / 2);
    std::nth_element(values.begin(), middle, values.end());
    return *middle;
}

void CheckMachine(benchmark::State& state) {
    using Clock = std::chrono::steady_clock;
    const auto which = Case(state.range(0));
    Machine machine(int(state.range(1)), int(state.range(2)));
    // A third of the objects makes about a ninth of the pairs: 13 of 40 give 78 of 780. Of 100
    // objects 33 are chosen, and the outermost of them, 32 apart, clear each other.
    const int touching = which == TenthTouches ? machine.objects / 3 : 0;
    for (int i = 0; i < machine.objects; ++i) machine.Move(i, 0, touching);
    // The first check runs before the timed loop, so that each timed step starts from a scene that
    // was already checked once.
    machine.checker.CheckCollision(false);
    int step = 0;
    std::vector<double> moves, checks;
    for (auto _ : state) {
        ++step;
        // With NothingMoves the checker is asked again about an unchanged scene; with OneMoves
        // only object 0 is placed anew.
        const int moving = which == NothingMoves ? 0 : which == OneMoves ? 1 : machine.objects;
        const auto start = Clock::now();
        for (int i = 0; i < moving; ++i) machine.Move(i, step, touching);
        const auto moved = Clock::now();
        benchmark::DoNotOptimize(machine.checker.CheckCollision(false));
        const auto checked = Clock::now();
        using Microseconds = std::chrono::duration<double, std::micro>;
        moves.push_back(Microseconds(moved - start).count());
        checks.push_back(Microseconds(checked - moved).count());
    }
    state.counters["moves"] = Median(moves);
    state.counters["check"] = Median(checks);
}

} // namespace

// The lists are multiplied out to 4 * 2 * 2 = 16 runs. Real time is used because the CPU time of
// the calling thread would leave out work done on other threads.
BENCHMARK(CheckMachine)
    ->ArgNames({"case", "objects", "threads"})
    ->ArgsProduct({{NothingTouches, TenthTouches, NothingMoves, OneMoves}, {40, 100}, {1, 4}})
    ->Unit(benchmark::kMicrosecond)
    ->UseRealTime();
BENCHMARK_MAIN();
