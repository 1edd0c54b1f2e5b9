/*
 * Turns a stream of calls that name points, indices and parts into complex shapes and polytopes.
 * Unless the caller passes a buffer itself, the calls work on one that belongs to their thread, so
 * a begin, its parts and its end must come from the same thread. Vertices and indices gather there
 * until the end call supplies the points and builds the box tree or the hull. Vertex bases are
 * made, redirected and deleted here too.
 */
#include "kernel/DtBuilder.h"

#include <numeric>

// Neighbouring triangles repeat their vertices soon, if at all.
static constexpr size_t VerticesSearched = 20;

// Looks at the newest vertices first and reuses the index of an exact match. With 25 vertices it
// compares numbers 24 down to 5; an older duplicate gets a new entry.
void DT_C_StaticData::addVertex(const DT_Vec3& v) {
    const size_t count = vertices.size();
    const size_t first = count > VerticesSearched ? count - VerticesSearched : 0;
    for (size_t i = count; i-- > first;)
        if (vertices[i] == v) {
            indices.push_back(uint32_t(i));
            return;
        }
    vertices.push_back(v);
    indices.push_back(uint32_t(count));
}

void DT_C_StaticData::addPart(uint32_t count, const uint32_t* part) {
    if (complexShape) complexShape->addPart(count, part);
    if (polytope) indices.insert(indices.end(), part, part + count);
}

static DT_VertexBase* MakeBase() {
    auto* base = new DT_VertexBase;
    base->madeByBuilder = true;
    return base;
}

// A second begin before the end returns the open shape and ignores its argument.
DT_Complex* DT_C_StaticData::beginComplexShape(DT_VertexBase* baseOrNull) {
    if (!complexShape) {
        complexShapeBase = baseOrNull ? baseOrNull : MakeBase();
        complexShape = new DT_Complex(*complexShapeBase);
    }
    return complexShape;
}

void DT_C_StaticData::endComplexShape() {
    if (!complexShape) return;
    DT_VertexBase& base = *complexShapeBase;
    if (!base.points) {
        // An open polytope still needs the vertices, so they are copied then. The points must be
        // in the base before the tree is built from them.
        base.ownPoints = polytope ? vertices : std::move(vertices);
        base.points = reinterpret_cast<const char*>(base.ownPoints.data());
        base.stride = sizeof(DT_Vec3);
    }
    if (!polytope) vertices.clear();
    DT_Complex* const finished = complexShape;
    complexShape = nullptr;
    complexShapeBase = nullptr;
    finished->BuildBoxTree();
}

DT_Polyhedron* DT_C_StaticData::beginPolytope(DT_VertexBase* baseOrNull) {
    if (!polytope) {
        polytopeBase = baseOrNull ? baseOrNull : MakeBase();
        polytope = new DT_Polyhedron;
    }
    return polytope;
}

void DT_C_StaticData::endPolytope() {
    if (!polytope) return;
    DT_VertexBase collected;
    collected.points = reinterpret_cast<const char*>(vertices.data());
    polytope->BuildHullLevels(polytopeBase->points ? *polytopeBase : collected, indices);
    // A base that the caller brought is never deleted here.
    if (polytopeBase->madeByBuilder && polytopeBase->shapes.empty()) delete polytopeBase;
    if (!complexShape) vertices.clear();
    indices.clear();
    polytope = nullptr;
    polytopeBase = nullptr;
}

void DT_C_StaticData::endPart() {
    // Without a complex shape the indices stay and gather for the polytope until its end.
    if (!complexShape) return;
    // addPart may append to indices, so the part it reads must not lie in that same vector.
    m_part.swap(indices); // both keep their memory for the next part
    indices.clear();
    addPart(uint32_t(m_part.size()), m_part.data());
}

DT_C_StaticData* GetUnsafeThreadBuffer() {
    thread_local DT_C_StaticData buffer;
    return &buffer;
}

DT_Shape* DT_NewComplexShape(DT_VertexBase* baseOrNull) {
    return GetUnsafeThreadBuffer()->beginComplexShape(baseOrNull);
}
void DT_EndComplexShape() {
    GetUnsafeThreadBuffer()->endComplexShape();
}
DT_Shape* DT_NewPolytope(DT_VertexBase* baseOrNull) {
    return GetUnsafeThreadBuffer()->beginPolytope(baseOrNull);
}
void DT_EndPolytope() {
    GetUnsafeThreadBuffer()->endPolytope();
}
void DT_Begin() {}
void DT_End() {
    GetUnsafeThreadBuffer()->endPart();
}
void DT_EndUnsafe(DT_C_StaticData* buffer) {
    buffer->endPart();
}
void DT_Vertex(const double p[3]) {
    GetUnsafeThreadBuffer()->addVertex(ToVec3(p));
}
void DT_VertexUnsafe(const double p[3], DT_C_StaticData* buffer) {
    buffer->addVertex(ToVec3(p));
}
void DT_VertexIndex(uint32_t index) {
    GetUnsafeThreadBuffer()->indices.push_back(index);
}
void DT_VertexRange(uint32_t first, uint32_t count) {
    std::vector<uint32_t> range(count);
    std::iota(range.begin(), range.end(), first);
    DT_VertexIndices(count, range.data());
}
void DT_VertexIndices(uint32_t count, const uint32_t* indices) {
    GetUnsafeThreadBuffer()->addPart(count, indices);
}
void DT_VertexIndicesUnsafe(uint32_t count, const uint32_t* indices, DT_C_StaticData* buffer) {
    buffer->addPart(count, indices);
}

DT_VertexBase* DT_NewVertexBase(const void* points, uint32_t strideBytes) {
    auto* base = new DT_VertexBase;
    // Only the pointer is kept: the points must stay in place while shapes use them.
    base->points = static_cast<const char*>(points);
    if (strideBytes) base->stride = strideBytes;
    return base;
}
void DT_ChangeVertexBase(DT_VertexBase* base, const void* points) {
    base->points = static_cast<const char*>(points);
    // Reads the new points, so the pointer has to be changed first.
    for (DT_Complex* shape : base->shapes) shape->RefreshBoxTree();
}
// Complex shapes must go before their base, as their destructor still reaches into it.
void DT_DeleteVertexBase(DT_VertexBase* base) {
    delete base;
}
