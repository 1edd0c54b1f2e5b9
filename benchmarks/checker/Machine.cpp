// What a simulation waits for: a machine of 40 meshes with 20,000 triangles each, and all 780 pairs watched.
#include "qxVemoCollisionChecker/include/qxVemoCollisionChecker.h"

#include <benchmark/benchmark.h>
#include <cmath>

namespace {

using Matrix = qxMatrix<float, 4, 4>;

constexpr int Objects = 40, Rings = 100, PerRing = 100;
constexpr float Radius = 10;

// A ball with bumps, of 2 * Rings * PerRing triangles.
qxAutoPointer<qxTMesh<float>> MakeMesh() {
    qxTMesh<float>::Points points;
    qxTMesh<float>::Triangles triangles;
    for (int i = 0; i <= Rings; ++i)
        for (int j = 0; j < PerRing; ++j) {
            const float polar = 3.14159f * i / Rings, around = 6.28318f * j / PerRing;
            const float r = Radius * (1 - 0.05f * std::cos(8 * polar) * std::cos(8 * around));
            points.push_back({r * std::sin(polar) * std::cos(around), r * std::sin(polar) * std::sin(around),
                              r * std::cos(polar)});
        }
    for (std::uint32_t i = 0; i < Rings; ++i)
        for (std::uint32_t j = 0; j < PerRing; ++j) {
            const std::uint32_t a = i * PerRing + j, b = i * PerRing + (j + 1) % PerRing;
            triangles.push_back({{a, a + PerRing, b}, {-1, -1, -1}, {}});
            triangles.push_back({{b, a + PerRing, b + PerRing}, {-1, -1, -1}, {}});
        }
    return qxAutoPointer<qxTMesh<float>>(new qxTMesh<float>(points, triangles, measures::qxMetric));
}

struct Machine {
    qxVemoCollisionChecker checker{0.01, 0.0, false, ""};
    std::vector<qxstring> ids;

    explicit Machine(int threads) {
        checker.SetMaxNumberOfParallelChecks(threads);
        const auto mesh = MakeMesh();
        for (int i = 0; i < Objects; ++i) {
            ids.push_back(qxstring("object " + std::to_string(i)));
            checker.AddObject(ids.back(), mesh);
            for (int j = 0; j < i; ++j) checker.AddCollisionPair(ids[std::size_t(j)], ids.back());
        }
    }
    // The first objects stand within each other, and so does a tenth of the pairs.
    void Move(int i, int step, int touching) {
        const float shift = 0.01f * float(step % 7);
        Matrix placement = Matrix::CreateRotationDeg({0, 0, 1}, step % 360);
        if (i < touching)
            placement.SetTranslation({float(i) + shift, 0, 0});
        else
            placement.SetTranslation(
                {float(i % 6) * 2.02f * Radius + 40 + shift, float(i / 6) * 2.02f * Radius, 0});
        checker.ObjectChanged(ids[std::size_t(i)], placement);
    }
};

enum Case { NothingTouches, TenthTouches, NothingMoves, OneMoves };

void CheckMachine(benchmark::State& state) {
    const auto which = Case(state.range(0));
    const int touching = which == TenthTouches ? 13 : 0;
    Machine machine(int(state.range(1)));
    for (int i = 0; i < Objects; ++i) machine.Move(i, 0, touching);
    machine.checker.CheckCollision(false);
    int step = 0;
    for (auto _ : state) {
        ++step;
        const int moving = which == NothingMoves ? 0 : which == OneMoves ? 1 : Objects;
        for (int i = 0; i < moving; ++i) machine.Move(i, step, touching);
        benchmark::DoNotOptimize(machine.checker.CheckCollision(false));
    }
}

} // namespace

BENCHMARK(CheckMachine)
    ->ArgNames({"case", "threads"})
    ->ArgsProduct({{NothingTouches, TenthTouches, NothingMoves, OneMoves}, {1, 8}})
    ->Unit(benchmark::kMicrosecond)
    ->UseRealTime();
BENCHMARK_MAIN();
