#pragma once
#include "kernel/DtShapes.h"

// The hull of a set of points under a hierarchy of ever coarser hulls: a support query climbs down from the
// best vertex of the coarsest one and looks at a few neighbours on each level.
struct DT_Polyhedron final : DT_Convex {
    void BuildHullLevels(const DT_VertexBase& base, const std::vector<uint32_t>& indices);
    double SupportValue(const DT_Vec3& v) const override { return Dot(v, SupportPoint(v)); }
    DT_Vec3 SupportPoint(const DT_Vec3&) const override; // of an empty one: the origin

private:
    using Neighbours = std::vector<std::vector<uint32_t>>;
    static bool Hull_neighbours(const std::vector<DT_Vec3>& points, const std::vector<char>& active,
                                Neighbours&);
    void removeRepeatedNeighbours(const std::vector<char>& isCoarsest);

    std::vector<DT_Vec3> m_vertices;
    std::vector<Neighbours> m_levels; // by vertex and level; 0 is the whole hull
    std::vector<uint32_t> m_coarsest; // the vertices of the coarsest hull, of which a query sees all
};
