/*
 * Holds what the begin, vertex, part and end calls share between them; a complex shape and a
 * polytope may be open together.
 */
#pragma once
#include "kernel/DtComplex.h"
#include "kernel/DtPolyhedron.h"

// What a thread has under construction.
struct DT_C_StaticData {
    void addVertex(const DT_Vec3& v);
    void addPart(uint32_t count, const uint32_t* indices);
    DT_Complex* beginComplexShape(DT_VertexBase* baseOrNull);
    void endComplexShape();
    DT_Polyhedron* beginPolytope(DT_VertexBase* baseOrNull);
    void endPolytope();
    void endPart();

    // Serves both shapes, and is cleared when the last open one ends.
    std::vector<DT_Vec3> vertices;
    std::vector<uint32_t> indices;
    DT_Complex* complexShape = nullptr;
    DT_VertexBase* complexShapeBase = nullptr;
    DT_Polyhedron* polytope = nullptr;
    DT_VertexBase* polytopeBase = nullptr;

private:
    std::vector<uint32_t> m_part; // the last one, for its memory
};
