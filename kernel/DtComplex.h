#pragma once
#include "kernel/DtReport.h"
#include "kernel/DtShapes.h"

#include <memory>

// For four children each two planes that hold all below the child between them. All is zero where there are
// none.
struct DT_Slabs {
    float normal[3][4] = {}, middle[4] = {}, halfWidth[4] = {}; // by axis and child
};

// Up to four children side by side, so that one instruction serves them all. Each has a box that encloses the
// exact one, and a slab across the mean normal of its triangles: a surface that lies aslant is far thinner
// there than its box.
struct alignas(64) DT_BoxTreeNode {
    static constexpr uint32_t Part = 0x80000000; // set in a child that is a part, not a node
    static constexpr uint32_t None = ~0u;

    float center[3][4] = {}, extent[3][4] = {};
    DT_Slabs slabs;
    uint32_t child[4] = {None, None, None, None};
};

// A shape of many convex parts, such as the triangles of a mesh, under a tree of boxes in its own frame.
// Children come after their parent.
struct DT_Complex final : DT_Shape {
    explicit DT_Complex(DT_VertexBase& base);
    ~DT_Complex() override;
    DT_Complex(const DT_Complex&) = delete;

    int GetType() const override { return Complex; }
    void GetBBox(const DT_Placement&, const DT_Margin&, DT_BBox&) const override;

    void addPart(uint32_t count, const uint32_t* indices);
    void BuildBoxTree();
    void RefreshBoxTree(); // after the vertices have moved

    uint32_t partCount() const { return uint32_t(m_polytopes.empty() ? m_triangles.size() : m_parts.size()); }
    const DT_Convex& part(uint32_t i) const {
        return m_polytopes.empty() ? static_cast<const DT_Convex&>(m_triangles[i]) : *m_parts[i];
    }
    // Null unless all parts are triangles.
    const DT_Triangle* triangles() const { return m_polytopes.empty() ? m_triangles.data() : nullptr; }

    // The only child of the first node is the whole shape.
    const std::vector<DT_BoxTreeNode>& nodes() const { return m_nodes; }
    // Second slabs for each node, in the surface and across its long thin triangles; null without such ones.
    const DT_Slabs* across() const { return m_across.empty() ? nullptr : m_across.data(); }
    const DT_CenterBox& rootBox() const { return m_rootBox; }

private:
    void BuildSlabs();

    DT_VertexBase& m_base;
    std::vector<DT_Triangle> m_triangles;
    std::vector<std::unique_ptr<DT_Polytope>> m_polytopes;
    std::vector<const DT_Convex*> m_parts; // only when there are polytopes
    std::vector<uint32_t>
        m_partKinds; // while the shape is built: the number of a triangle, or ~ that of a polytope
    std::vector<DT_BoxTreeNode> m_nodes;
    std::vector<DT_Slabs> m_across;
    DT_CenterBox m_rootBox;
};

// Pair tests with a complex side. The contact routines report each pair of parts that meet and stop, with the
// report's result, when that isn't zero. pa is a point of the first side.
struct DT_Side {
    const DT_Shape& shape;
    const DT_Placement& placement;
    const DT_Margin& margin;

    const DT_Complex& complex() const { return static_cast<const DT_Complex&>(shape); }
    const DT_Convex& convex() const { return static_cast<const DT_Convex&>(shape); }
};

int Complex_intersect(const DT_Side& a, const DT_Side& b, DT_TestContext&);
int Complex_convex_intersect(const DT_Side& a, const DT_Side& b, DT_TestContext&);
int Complex_common_point(const DT_Side& a, const DT_Side& b, DT_TestContext&);
int Complex_convex_common_point(const DT_Side& a, const DT_Side& b, DT_TestContext&);
int Complex_penetration_depth(const DT_Side& a, const DT_Side& b, DT_TestContext&);
int Complex_convex_penetration_depth(const DT_Side& a, const DT_Side& b, DT_TestContext&);
double Complex_closest_points(const DT_Side& a, const DT_Side& b, double maxDist2, DT_Vec3& pa, DT_Vec3& pb);
double Complex_convex_closest_points(const DT_Side& a, const DT_Side& b, double maxDist2, DT_Vec3& pa,
                                     DT_Vec3& pb);
// The cast shape moves from source to target; the margin of the complex side doesn't count.
int Complex_shape_cast(const DT_Side& a, const DT_Convex& cast, const DT_Vec3& source, const DT_Vec3& target,
                       DT_CastReport&);
// The nearest hit over all parts.
bool Complex_ray_cast(const DT_Side& a, const DT_Vec3& source, const DT_Vec3& target, double& parameter,
                      DT_Vec3& normal);
