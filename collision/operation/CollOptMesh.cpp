/*
 * Turns several triangle meshes into a grid of cubes that knows, for each cube, which triangles
 * touch it, so that a check need only look at triangles near a tool. The constructor's steps build
 * on each other: StoreTriangles fills the triangle list and gives its box, SizeGrid derives the
 * edge and the counts from both, and Distribute fills the lists. These lie one after another in
 * mEntries, with their starts in mFirstEntries. GroupByPlace then reorders crowded lists and adds
 * spheres. CollOptMeshCache hands out a finished obstacle again for the same mesh pointers.
 */
#include "collision/operation/CollOptMesh.h"

#include "collision/operation/TriangleBoxOverlap.h"
#include "collision/operation/qxcollControlException.h"
#include "collision/primitives/qxCheckRes.h"
#include "misc/src/NumberText.h"
#include "platform/Memory.h"

#include <cmath>
#include <numeric>

namespace cc {
namespace {

using Point = CollOptMesh::Point;
using Executant = interact::qxUpdateHandlerExecutant;

// A first bad_alloc is answered by ReleaseFreeMemory and a second try; if that fails too, the
// caller gets a CollCoreException with the size asked for.
template<class Vector> void Reserve(Vector& triangles, std::size_t count) {
    try {
        triangles.reserve(count);
    } catch (const std::bad_alloc&) {
        platform::ReleaseFreeMemory();
        try {
            triangles.reserve(count);
        } catch (const std::bad_alloc&) {
            throw CollCoreException(
                4004, "Internal Error: Unknown exception by allocating memory for a mesh of " +
                          misc::ToString(count) + " triangles.\nTried to alocate " +
                          misc::FormatByteSize(count * sizeof(typename Vector::value_type)) +
                          ", largest free memory block found has " + misc::FormatByteSize(0) + ".");
        }
    }
}

// Reports how far a loop is, now and then.
class LoopProgress {
public:
    LoopProgress(Executant& reporter, std::size_t count) : mReporter(reporter), mCount(count) {}
    void Next() {
        // For 10000 elements, reports go out at 4096, 8192 and 10000. Next runs once per element,
        // so an empty loop never divides by zero.
        constexpr std::size_t interval = 4096;
        if (++mDone % interval == 0 || mDone == mCount) mReporter.SetProgress(double(mDone) / double(mCount));
    }

private:
    Executant& mReporter;
    std::size_t mCount, mDone = 0;
};

// How many cubicles lie along two sides of a layer, whose shape they follow.
std::array<std::uint32_t, 2> DivideLayer(double sideA, double sideB, std::uint32_t budget) {
    if (!(sideA > 0 && sideB > 0)) return {1, 1};
    // Before rounding, the product of both is the budget: sides 4 and 1 with a budget of 100 give
    // 20 and 5. For a very long layer one value would fall below 1, so it is raised to 1 and the
    // other is held at the budget. Rounding down keeps the product within it.
    const double a = std::clamp(std::sqrt(budget * (sideA / sideB)), 1.0, double(budget)),
                 b = std::clamp(std::sqrt(budget * (sideB / sideA)), 1.0, double(budget));
    return {std::uint32_t(a), std::uint32_t(b)};
}

} // namespace

CollOptMesh::CollOptMesh(Executant& reporter, const std::vector<MeshPtr>& meshes, std::uint32_t maxCubicles,
                         bool followsTriangles)
    : mMeshes(meshes) {
    if (meshes.empty()) throw qxcollControlException(qxcollControlException::NoSurfaces);
    // This box joins those that the meshes report. The grid's box comes from the stored triangles
    // instead and is widened later, so the two can differ.
    for (const MeshPtr& mesh : meshes) mMeshBox.Add(mesh->GetBoundingBox());
    mGrid.box = StoreTriangles(reporter);
    SizeGrid(maxCubicles, followsTriangles);
    Distribute(reporter);
}

MeshPtr CollOptMesh::GetMesh() const {
    if (mMeshes.empty()) throw misc::qxException(0, "Collision mesh is empty.");
    MeshPtr merged(new cadcam::qxTMesh<double>(mMeshes.front()->GetUnits()));
    for (const MeshPtr& mesh : mMeshes) merged->Merge(*mesh);
    return merged;
}

auto CollOptMesh::StoreTriangles(Executant& reporter) -> Box {
    std::size_t count = 0;
    for (const MeshPtr& mesh : mMeshes) {
        count += mesh->GetTrianglesCount();
        reporter.CheckUserBreak();
    }
    // The count includes degenerate triangles, which are skipped below, so it is an upper limit
    // and the vector does not grow while it is filled.
    Reserve(mTriangles, count);

    const auto operation =
        reporter.CreateSubOperation("cc::CollOptMesh::StoreTrianglesToVector", mMeshes.size(), 0, 0.5);
    Box box;
    for (const MeshPtr& mesh : mMeshes) {
        operation->Step();
        LoopProgress progress(*operation, mesh->GetTrianglesCount());
        const auto& points = std::as_const(*mesh).GetPoints();
        for (const auto& triangle : std::as_const(*mesh).GetTriangles()) {
            progress.Next();
            const CTriang stored(points[triangle.point[0]], points[triangle.point[1]],
                                 points[triangle.point[2]]);
            // A skipped triangle leaves no gap, so numbers in mTriangles need not match those in
            // the meshes.
            if (stored.IsDegenerate()) continue;
            mTriangles.push_back(stored);
            box.Add(stored.GetBoundingBox());
        }
    }
    // Without triangles a point at the origin stands in, which SizeGrid widens like any other box.
    return mTriangles.empty() ? Box({0, 0, 0}, {0, 0, 0}) : box;
}

// Cubicles are cubes. The grid is at least as large as the box, and as fine as the budget allows.
void CollOptMesh::SizeGrid(std::uint32_t maxCubicles, bool followsTriangles) {
    // A flat mesh has no extent along one axis. The margin gives the box a volume, without which
    // the edge would be 0 and the divisions below would fail.
    constexpr double margin = 1e-6;
    constexpr std::uint32_t fewest = 100;
    mGrid.box.min -= Point(margin, margin, margin);
    mGrid.box.max += Point(margin, margin, margin);
    std::uint32_t budget = maxCubicles;
    // 1000 triangles give a budget of 3000. Comparing with a third of the maximum also keeps the
    // product from overflowing.
    if (followsTriangles && mTriangles.size() < maxCubicles / 3)
        budget = std::uint32_t(3 * mTriangles.size());
    budget = std::max(budget, fewest);

    const Point size = mGrid.box.GetSize();
    auto& counts = mGrid.counts;
    // The edge of a cube that holds one budgeted share of the volume: a box of 10 x 10 x 10 with a
    // budget of 1000 gives 1.
    double edge = std::cbrt(size.x * size.y * size.z / budget);
    // The limit of 4e9 keeps the value within 32 bits, as converting a larger double is undefined.
    for (int axis = 0; axis < 3; ++axis) counts[axis] = std::uint32_t(std::min(size[axis] / edge, 4e9));
    for (int axis = 0; axis < 3; ++axis)
        if (counts[axis] == 0) { // thinner than a cubicle: one layer
            // A plate of 100 x 100 x 0.1 with a budget of 100 has an edge of about 2.15 and no
            // cubicle in its thickness, so it becomes 10 x 10 x 1. This happens once at most,
            // since no count is zero afterwards.
            const int a = (axis + 1) % 3, b = (axis + 2) % 3;
            const auto [countA, countB] = DivideLayer(size[a], size[b], budget);
            counts[axis] = 1;
            counts[a] = countA;
            counts[b] = countB;
        }
    // Multiplied as doubles, because a 32-bit product could wrap around and pass. Later code
    // relies on this limit when it multiplies the counts as integers.
    if (double(counts[0]) * counts[1] * counts[2] > budget)
        throw qxcollControlException(qxcollControlException::TooManyCubicles);
    // Rounding down the counts leaves part of the box uncovered, so the edge grows. For the plate
    // above it becomes (2.15 + 100) / 10, about 10.2. It never shrinks here, so axes already
    // covered stay covered.
    for (int axis = 0; axis < 3; ++axis)
        if (size[axis] >= counts[axis] * edge) edge = (edge + size[axis]) / counts[axis];
    // The test is negated so that NaN is refused as well.
    for (int axis = 0; axis < 3; ++axis)
        if (!(size[axis] <= counts[axis] * edge))
            throw qxcollControlException(qxcollControlException::UncoveredArea);
    mGrid.size = edge;
}

void CollOptMesh::Distribute(Executant& reporter) {
    const auto operation = reporter.CreateSubOperation("cc::CollOptMesh::BuildTriVect", 0, 0.5, 1);
    LoopProgress progress(*operation, mTriangles.size());
    constexpr double margin = 5e-6; // for triangles in the walls
    const double grownSize = mGrid.size + 2 * margin;
    const Point& origin = mGrid.box.min;
    // The last cubicle also takes points that rounding puts at or beyond its far wall.
    const auto getPlace = [&](const Point& p) {
        Place place;
        for (int axis = 0; axis < 3; ++axis)
            place[axis] =
                std::min(std::uint32_t((p[axis] - origin[axis]) / mGrid.size), mGrid.counts[axis] - 1);
        return place;
    };

    struct Entry {
        std::uint32_t cubicle, triangle;
    };
    std::vector<Entry> entries;
    // A starting guess only: a large triangle enters many more cubicles than two.
    entries.reserve(mTriangles.size() * 2);
    for (std::uint32_t i = 0; i < mTriangles.size(); ++i) {
        progress.Next();
        const CTriang& triangle = mTriangles[i];
        const TriangleCorners<double> corners{triangle[0], triangle[1], triangle[2]};
        const auto isTouching = [&](const Place& low, const Place& high) {
            // From places to lengths: with a size of 10, places 2 to 3 span 2 to 4, so the center
            // is 30 from the origin and the half extent 10.00001. The surplus grows with the
            // number of cubicles, so a box reaches at least as far as the halves cut from it.
            const Point start(low[0], low[1], low[2]), end(high[0] + 1.0, high[1] + 1.0, high[2] + 1.0);
            return IsTriangleOverlappingAxisAlignedBox(corners, origin + (start + end) / 2 * mGrid.size,
                                                       (end - start) / 2 * grownSize);
        };
        // A long triangle that stands askew is far from most of its box: thick boxes are halved first.
        const auto enter = [&](const auto& self, const Place& low, const Place& high) -> void {
            constexpr double thick = 9; // in cubicles across the longest side
            double sides[3];
            for (int axis = 0; axis < 3; ++axis) sides[axis] = high[axis] - low[axis] + 1.0;
            const auto axis = std::max_element(sides, sides + 3) - sides;
            // The volume divided by the longest side is the cross-section. 20 x 3 x 3 cubicles are
            // walked directly, 20 x 4 x 3 are halved to 10 x 4 x 3 first.
            if (sides[0] * sides[1] * sides[2] > thick * sides[axis]) {
                Place lowerHigh = high, upperLow = low;
                // Places 0 to 19 become 0 to 9 and 10 to 19. The halves share no cubicle, so a
                // triangle is not listed twice in one.
                lowerHigh[axis] = (low[axis] + high[axis]) / 2;
                upperLow[axis] = lowerHigh[axis] + 1;
                if (isTouching(low, lowerHigh)) self(self, low, lowerHigh);
                if (isTouching(upperLow, high)) self(self, upperLow, high);
                return;
            }
            // A triangle whose box lies in a single cubicle needs no test.
            for (std::uint32_t x = low[0]; x <= high[0]; ++x)
                for (std::uint32_t y = low[1]; y <= high[1]; ++y)
                    for (std::uint32_t z = low[2]; z <= high[2]; ++z)
                        if (low == high || isTouching({x, y, z}, {x, y, z}))
                            entries.push_back({GetIndex({x, y, z}), i});
        };
        const Box box = triangle.GetBoundingBox();
        enter(enter, getPlace(box.min), getPlace(box.max));
    }

    const std::uint32_t cubicles = mGrid.counts[0] * mGrid.counts[1] * mGrid.counts[2];
    // A counting sort by cubicle. Counts go one slot further on, so that their sums become starts:
    // 2, 0 and 3 triangles are stored as 0, 2, 0, 3 and turn into 0, 2, 2, 5. Equal neighbours
    // mean an empty cubicle, and the extra last slot closes the final list.
    mFirstEntries.assign(cubicles + 1, 0);
    for (const Entry& entry : entries) ++mFirstEntries[entry.cubicle + 1];
    std::partial_sum(mFirstEntries.begin(), mFirstEntries.end(), mFirstEntries.begin());
    mEntries.resize(entries.size());
    // The write positions are a copy, as the starts must survive the filling.
    std::vector<std::uint32_t> next(mFirstEntries.begin(), mFirstEntries.end() - 1);
    for (const Entry& entry : entries) mEntries[next[entry.cubicle]++] = entry.triangle;

    constexpr std::uint32_t manyTriangles = 128;
    for (std::uint32_t i = 0; i < cubicles; ++i)
        if (mFirstEntries[i + 1] - mFirstEntries[i] > manyTriangles) GroupByPlace(i);
}

// Halves the triangles across the longest side of their box, until a group is left.
void CollOptMesh::GroupByPlace(std::uint32_t cubicle) {
    const auto center = [this](std::uint32_t triangle) { return mTriangles[triangle].sphereCenter; };
    const auto split = [&](const auto& self, std::uint32_t* first, std::uint32_t* last) -> void {
        // Rounded up, so 129 triangles make 5 groups.
        const std::size_t groups = (std::size_t(last - first) + GroupSize - 1) / GroupSize;
        if (groups < 2) return;
        cadcam::qx3dBoundingBox<float> box;
        for (const std::uint32_t* i = first; i != last; ++i) box.Add(center(*i));
        const auto size = box.GetSize();
        const int axis = size.x >= size.y && size.x >= size.z ? 0 : size.y >= size.z ? 1 : 2;
        // The cut falls on a multiple of GroupSize, so that only the last group can be short: 129
        // triangles are cut into 64 and 65, and the 65 into 32 and 33. nth_element does not sort
        // the halves, which is enough here.
        std::uint32_t* const middle = first + groups / 2 * GroupSize;
        std::nth_element(first, middle, last,
                         [&](std::uint32_t a, std::uint32_t b) { return center(a)[axis] < center(b)[axis]; });
        self(self, first, middle);
        self(self, middle, last);
    };
    std::uint32_t *const first = mEntries.data() + mFirstEntries[cubicle], *const last =
                                                                               mEntries.data() +
                                                                               mFirstEntries[cubicle + 1];
    split(split, first, last);

    std::vector<Sphere>& spheres = mGroups[cubicle];
    for (const std::uint32_t* i = first; i != last;) {
        const std::uint32_t* const end = i + std::min<std::ptrdiff_t>(GroupSize, last - i);
        Box box;
        for (const std::uint32_t* k = i; k != end; ++k) box.Add(mTriangles[*k].GetBoundingBox());
        Sphere sphere{(box.min + box.max) / 2, 0};
        // A sphere around all corners holds the whole triangles, since it is convex.
        for (; i != end; ++i)
            for (const Point* corner : mTriangles[*i].corners)
                sphere.radius = std::max(sphere.radius, (*corner - sphere.center).Length());
        // Rounding could leave the farthest corner just outside, so the radius gets a tiny
        // surplus.
        sphere.radius *= 1 + 1e-12;
        spheres.push_back(sphere);
    }
}

// The place is not checked: each index must be below its count. The result points into this object
// and must not outlive it. Where groups is set, triangle 70 of the list belongs to sphere 70 / 32
// = 2.
auto CollOptMesh::GetCubicle(const Place& place) const -> Cubicle {
    const std::uint32_t index = GetIndex(place), first = mFirstEntries[index],
                        last = mFirstEntries[index + 1];
    Cubicle cubicle{{mEntries.data() + first, mEntries.data() + last}};
    if (const auto groups = mGroups.find(index); groups != mGroups.end())
        cubicle.groups = groups->second.data();
    return cubicle;
}

misc::qxAutoPointer<CollOptMesh> CollOptMeshCache::GetOrCreate(const std::vector<MeshPtr>& meshes,
                                                               Executant& reporter, std::uint32_t maxCubicles,
                                                               bool followsTriangles) {
    // Pointers are compared, not contents. The grid settings take no part, so they matter only
    // when an obstacle is built.
    for (const auto& obstacle : mObstacles)
        if (std::ranges::equal(obstacle->GetMeshes(), meshes,
                               [](const MeshPtr& a, const MeshPtr& b) { return &*a == &*b; }))
            return obstacle;
    misc::qxAutoPointer<CollOptMesh> obstacle(
        new CollOptMesh(reporter, meshes, maxCubicles, followsTriangles));
    // Unused obstacles go first, so the oldest is given up only if the list is still full. A
    // capacity of 0 keeps nothing.
    DropUnused();
    if (mCapacity > 0 && mObstacles.size() >= mCapacity) mObstacles.pop_front();
    if (mCapacity > 0) mObstacles.push_back(obstacle);
    return obstacle;
}

// Those that no check holds any more, and whose meshes nobody else holds.
void CollOptMeshCache::DropUnused() {
    // A mesh in two cached obstacles has 2 uses of our own; a use count of 3 then shows that
    // someone else holds it, and both obstacles stay.
    std::unordered_map<const void*, std::uint32_t> ownUses;
    for (const auto& obstacle : mObstacles)
        for (const MeshPtr& mesh : obstacle->GetMeshes()) ++ownUses[&*mesh];
    std::erase_if(mObstacles, [&ownUses](const auto& obstacle) {
        const auto& meshes = obstacle->GetMeshes();
        return obstacle.UseCount() == 1 && std::ranges::none_of(meshes, [&ownUses](const MeshPtr& mesh) {
                   return mesh.UseCount() > ownUses[&*mesh];
               });
    });
}

} // namespace cc
