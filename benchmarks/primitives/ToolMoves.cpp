// A stack of solids like a tool's, along a five-axis move and the same move without its turn, past triangles
// near the way: the time that each solid needs for a triangle.
#include "collision/primitives/collTri.h"
#include "collision/primitives/qxCollSolids.h"
#include "collision/primitives/qxCollTruncated.h"

#include <chrono>
#include <cstdio>
#include <random>
#include <vector>

using namespace cc;

namespace {

using Point = qxCollFrame::Point;

constexpr int kTriangles = 10000;

// Owns a solid through its base class, so that different solids fit into one list; the name must
// outlive the piece, as a literal does.
struct Piece {
    const char* name;
    std::unique_ptr<qxCollPrimitiveGeo> solid;
};

std::vector<Piece> MakeTool() {
    const qxTolerance tolerance(measures::qxMetric, 0.01);
    std::vector<Piece> tool;
    // decltype keeps the concrete type of the argument, so the copy on the heap is a whole sphere
    // or torus and not just its base part.
    const auto add = [&](const char* name, auto solid) {
        tool.push_back({name, std::make_unique<decltype(solid)>(solid)});
    };
    add("sphere", qxCollSphere(0, 5, tolerance));
    add("torus", qxCollTorus(0, 5, 2, tolerance));
    add("cylinder", qxCollCylinder(5, 5, 30, 0, tolerance));
    add("cone", qxCollCone(35, 5, 15, 20, 0, tolerance));
    add("barrel", qxCollBarrel(30, 14, 15, 300, 55, tolerance));
    add("truncated torus", qxCollTruncatedTorus(85, 30, 10, tolerance, 5, 15, 0));
    add("holder", qxCollCylinder(95, 30, 60, 0, tolerance));
    return tool;
}

struct Corners {
    Point a, b, c;
};

// Scatters triangles around the volume the tool passes. The fixed seed repeats the same random
// numbers for each move.
std::vector<Corners> MakeTriangles(const qxCollFramePair& move) {
    std::mt19937 engine(1);
    std::uniform_real_distribution<> number(-1, 1);
    const auto vector = [&](double size) {
        return Point(size * number(engine), size * number(engine), size * number(engine));
    };
    std::vector<Corners> triangles;
    for (int i = 0; i < kTriangles; ++i) {
        // Picks a random moment of the move, then a point up to 155 along the axis at that moment,
        // shifted by up to 40 in each coordinate. The other corners differ from it by at most 3
        // per coordinate.
        const qxCollFrame frame = move.FrameAt(std::abs(number(engine)));
        const Point a = frame.origin + 155 * std::abs(number(engine)) * frame.axis + vector(40);
        triangles.push_back({a, a + vector(3), a + vector(3)});
    }
    return triangles;
}

void Measure(const char* name, const qxCollFramePair& move) {
    std::printf("%s\n", name);
    const std::vector<Corners> corners = MakeTriangles(move);
    std::vector<collTri> triangles;
    // The triangles are built once and before the clock starts, so all solids are tested against
    // the same ones and their construction is not timed.
    for (const Corners& t : corners) triangles.emplace_back(t.a, t.b, t.c);
    for (Piece& piece : MakeTool()) {
        // The solid must know its move before it is tested; this preparation is left out of the
        // time.
        piece.solid->SetMovement(move);
        int hits = 0;
        const auto begin = std::chrono::steady_clock::now();
        for (const collTri& triangle : triangles) hits += piece.solid->TestTriangle(triangle).collides;
        const std::chrono::duration<double, std::micro> time = std::chrono::steady_clock::now() - begin;
        std::printf("  %-16s %6.3f us  %5d hits  %3zu parts\n", piece.name, time.count() / kTriangles, hits,
                    piece.solid->GetPositions().size());
    }
}

} // namespace

int main() {
    const Point tilted{0.17, 0.05, 0.98}, x{1, 0, 0};
    // The turning move is given an end axis and two more directions; the straight one has the same
    // start and end but a single axis. The standing one starts and ends at the same point, which
    // shows the cost of a solid at rest.
    Measure("turning", {{0, 0, 0}, {20, 5, 2}, {0, 0, 1}, tilted, x, x});
    Measure("straight", {{0, 0, 0}, {20, 5, 2}, {0, 0, 1}});
    Measure("standing", {{0, 0, 0}, {0, 0, 0}, {0, 0, 1}});
}
