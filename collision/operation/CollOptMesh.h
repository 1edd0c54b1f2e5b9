#pragma once
#include "collision/primitives/collTri.h"
#include "geometry/mesh/qxTMesh.h"
#include "misc/src/qxUpdateHandler.h"

#include <span>
#include <unordered_map>

namespace cc {

using MeshPtr = misc::qxAutoPointer<cadcam::qxTMesh<double>>;

// The obstacle that tools are checked against: the triangles of several meshes, sorted into a grid of
// cubicles. Threads read it together, as it never changes. It keeps its meshes alive and needs them
// unchanged.
class CollOptMesh {
public:
    using Point = collTri::Point;
    using Box = cadcam::qx3dBoundingBox<double>;
    static constexpr std::uint32_t DefaultMaxCubicles = 5000000;

    // The number of cubicles follows that of the triangles, unless they are to be as many as allowed.
    CollOptMesh(interact::qxUpdateHandlerExecutant&, const std::vector<MeshPtr>&,
                std::uint32_t maxCubicles = DefaultMaxCubicles, bool followsTriangles = true);

    const std::vector<MeshPtr>& GetMeshes() const { return mMeshes; }
    MeshPtr GetMesh() const; // all of them in one
    const Box& GetMeshBox() const { return mMeshBox; }
    const std::vector<CTriang>& GetTriangles() const { return mTriangles; }

    struct Grid {
        Box box; // of the triangles; the cubicles start at its lower corner and may end beyond the upper one
        double size = 0; // of a cubicle's edges
        std::array<std::uint32_t, 3> counts{};
    };
    const Grid& GetGrid() const { return mGrid; }
    double GetDiagonal() const { return mGrid.box.GetSize().Length(); }

    struct Sphere {
        Point center;
        double radius;
    };
    // The triangles that touch a cubicle, by number. Where there are very many, each GroupSize of them have a
    // sphere around them, and neighbours in space are neighbours in the list.
    struct Cubicle {
        std::span<const std::uint32_t> triangles;
        const Sphere* groups = nullptr;
    };
    static constexpr std::size_t GroupSize = 32;
    using Place = std::array<std::uint32_t, 3>;
    Cubicle GetCubicle(const Place&) const;

private:
    Box StoreTriangles(interact::qxUpdateHandlerExecutant&);
    void SizeGrid(std::uint32_t maxCubicles, bool followsTriangles);
    void Distribute(interact::qxUpdateHandlerExecutant&);
    void GroupByPlace(std::uint32_t cubicle);
    std::uint32_t GetIndex(const Place& place) const {
        return (place[0] * mGrid.counts[1] + place[1]) * mGrid.counts[2] + place[2];
    }

    std::vector<MeshPtr> mMeshes;
    Box mMeshBox;
    std::vector<CTriang> mTriangles;
    Grid mGrid;
    std::vector<std::uint32_t> mFirstEntries, mEntries; // the cubicles' triangles, cubicle by cubicle
    std::unordered_map<std::uint32_t, std::vector<Sphere>> mGroups;
};

// Obstacles by the meshes that they are made of: the very same ones, in the same order. It is not for several
// threads at once.
class CollOptMeshCache {
public:
    explicit CollOptMeshCache(std::size_t capacity) : mCapacity(capacity) {}
    misc::qxAutoPointer<CollOptMesh> GetOrCreate(const std::vector<MeshPtr>&,
                                                 interact::qxUpdateHandlerExecutant&,
                                                 std::uint32_t maxCubicles = CollOptMesh::DefaultMaxCubicles,
                                                 bool followsTriangles = true);
    std::size_t GetCount() const { return mObstacles.size(); }

private:
    void DropUnused();

    std::size_t mCapacity;
    std::list<misc::qxAutoPointer<CollOptMesh>> mObstacles; // the oldest first
};

} // namespace cc
