/*
 * Joins, welds, transforms and compares triangle meshes, whose triangles refer to vectors of
 * points and normals by index. The vectors sit behind counted pointers that several meshes may
 * hold, so assignment, Merge and Append separate them from the other mesh before they write. Merge
 * walks both point lists in tolerance order to join coincident points, Append only adds with
 * shifted indexes, and AssignWeldingPoints fills the mesh from a builder's loose points. These
 * three check point indexes before they change points or triangles. On top of this container,
 * qxTMesh keeps a bounding box that it computes on demand.
 */
#include "geometry/mesh/qxTMesh.h"

#include "geometry/mesh/qxTMeshBuilder.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <string>

namespace cadcam {
namespace {

constexpr std::uint32_t DifferentUnits = 3512, DifferentPrecision = 3515;

template<class Vector> void CheckIndex(const Vector& v, std::size_t index) {
    if (index >= v.size())
        throw misc::qxIdxRangeException<std::uint64_t>(std::uint64_t(v.size()) - 1, std::uint64_t(index));
}

// Before a mesh changes, so that a bad index leaves it as it was.
template<class Triangles, class Points>
void CheckTriangles(const Triangles& triangles, const Points& points) {
    for (const auto& triangle : triangles)
        for (std::uint32_t point : triangle.point) CheckIndex(points, point);
}

// The negated comparison makes NaN differ from everything, itself included, while a distance of
// exactly the tolerance still counts as equal.
template<class T> bool Differs(T a, T b, T tolerance) {
    return !(std::abs(a - b) <= tolerance);
}

// Growing by at least a fifth keeps a series of small appends from moving the whole vector each
// time. With capacity 100, a need for 101 reserves 120, and a need for 300 reserves 300.
template<class Vector> void ReserveWithSpare(Vector& v, std::size_t count) {
    if (v.capacity() < count) v.reserve(std::max(count, v.capacity() + v.capacity() / 5));
}

// Gives each value of one axis a rank, which grows where the sorted values lie apart by more than the
// tolerance. Comparing ranks is transitive, as comparing with a tolerance is not. NaN gets the last ranks.
template<class T>
std::vector<std::uint32_t> RankAxis(const std::vector<qxTPoint3d<T>>& points, T qxTPoint3d<T>::*axis,
                                    T tolerance) {
    std::vector<std::pair<T, std::uint32_t>> values(points.size());
    for (std::size_t i = 0; i < points.size(); ++i) values[i] = {points[i].*axis, std::uint32_t(i)};
    std::sort(values.begin(), values.end(), [](const auto& a, const auto& b) {
        // A plain comparison with NaN is false both ways, which would break the strict weak
        // ordering that std::sort requires. The second clause puts NaN behind all numbers.
        return a.first < b.first || (b.first != b.first && a.first == a.first);
    });
    std::vector<std::uint32_t> ranks(points.size());
    std::uint32_t rank = 0;
    for (std::size_t i = 0; i < values.size(); ++i) {
        // Only neighbours are compared, so a chain shares one rank: with tolerance 1, the values
        // 0, 0.8 and 1.6 all get rank 0, although the ends lie further apart. A following 3 gets
        // rank 1.
        if (i > 0 && Differs(values[i].first, values[i - 1].first, tolerance)) ++rank;
        ranks[values[i].second] = rank;
    }
    return ranks;
}

// The order in which coincident points stand side by side.
template<class T>
std::vector<std::uint32_t> SortForWelding(const std::vector<qxTPoint3d<T>>& points, T tolerance) {
    struct Key {
        std::uint32_t x, y, z, index;
    };
    const auto x = RankAxis(points, &qxTPoint3d<T>::x, tolerance),
               y = RankAxis(points, &qxTPoint3d<T>::y, tolerance),
               z = RankAxis(points, &qxTPoint3d<T>::z, tolerance);
    std::vector<Key> keys(points.size());
    for (std::size_t i = 0; i < keys.size(); ++i) keys[i] = {x[i], y[i], z[i], std::uint32_t(i)};
    // The ranks decide first; exact coordinates only order the points whose three ranks agree. NaN
    // never reaches that second stage, since each NaN has a rank of its own, so the ordering stays
    // valid for std::sort.
    std::sort(keys.begin(), keys.end(), [&points](const Key& a, const Key& b) {
        if (a.x != b.x) return a.x < b.x;
        if (a.y != b.y) return a.y < b.y;
        if (a.z != b.z) return a.z < b.z;
        const auto &p = points[a.index], &q = points[b.index];
        if (p.x != q.x) return p.x < q.x;
        if (p.y != q.y) return p.y < q.y;
        return p.z < q.z;
    });
    std::vector<std::uint32_t> order(points.size());
    std::transform(keys.begin(), keys.end(), order.begin(), [](const Key& key) { return key.index; });
    return order;
}

// Points with the same coordinates are taken together first: most meshes have about six for each corner, and
// the sort then sees a sixth of them. Gives the distinct points and, for every point, which of them it is.
template<class T>
std::pair<std::vector<qxTPoint3d<T>>, std::vector<std::uint32_t>>
Distinct(const std::vector<qxTPoint3d<T>>& points) {
    // A power of two lets the mask slots - 1 stand in for a modulo. At least twice as many slots
    // as points keeps half of them free, so each search below ends. Nine points need 18 and get 32
    // slots.
    std::size_t slots = 16;
    while (slots < 2 * points.size()) slots *= 2;
    constexpr std::uint32_t Free = ~0u;
    std::vector<std::uint32_t> table(slots, Free), which(points.size());
    std::vector<qxTPoint3d<T>> distinct;
    // The mask keeps only the low bits, so the high half, where the multiplication mixes best, is
    // folded down into them. Chaining the calls makes the order of x, y and z count.
    const auto mix = [](std::uint64_t h, T value) {
        h = (h ^ std::hash<T>()(value)) * 0x9E3779B97F4A7C15u;
        return h ^ (h >> 32);
    };
    for (std::size_t i = 0; i < points.size(); ++i) {
        const auto& p = points[i];
        std::size_t slot = mix(mix(mix(0, p.x), p.y), p.z) & (slots - 1);
        while (table[slot] != Free && !(distinct[table[slot]] == p)) slot = (slot + 1) & (slots - 1);
        // The search stopped either at a free slot, which means a new point, or at the slot of an
        // equal one. The points A, B, A give the distinct points A, B and the indexes 0, 1, 0.
        if (table[slot] == Free) {
            table[slot] = std::uint32_t(distinct.size());
            distinct.push_back(p);
        }
        which[i] = table[slot];
    }
    return {std::move(distinct), std::move(which)};
}

// Triangles with a corner twice, and the points that only they had.
template<class Triangles, class Points> void RemoveCollapsed(Triangles& triangles, Points& points) {
    const auto isCollapsed = [](const auto& triangle) {
        const auto& p = triangle.point;
        return p[0] == p[1] || p[1] == p[2] || p[2] == p[0];
    };
    // If no triangle collapsed, the points stay as they are, even those that no triangle uses.
    // Once one has gone, the steps below drop every point without a remaining triangle.
    if (std::erase_if(triangles, isCollapsed) == 0) return;
    constexpr std::uint32_t Unused = ~0u;
    // Used in two passes: first 0 merely marks a point as used, then the mark gives way to the new
    // index. If point 1 of four is unused, the result is 0, Unused, 1, 2.
    std::vector<std::uint32_t> moved(points.size(), Unused);
    for (const auto& triangle : triangles)
        for (std::uint32_t point : triangle.point) moved[point] = 0;
    std::uint32_t count = 0;
    for (std::size_t i = 0; i < points.size(); ++i)
        if (moved[i] != Unused) {
            // Copying within the vector works because count never passes i, so no point is
            // overwritten before it has been read. The order of the remaining points is kept.
            points[count] = points[i];
            moved[i] = count++;
        }
    points.resize(count);
    for (auto& triangle : triangles)
        for (std::uint32_t& point : triangle.point) point = moved[point];
}

template<class T, class P, class N, class Move>
void TransformWith(qxContainerMesh<T, P, N>& mesh, const qxMatrix<T, 3, 3>& linear, Move move) {
    // Normals need the inverse transpose to stay perpendicular to their faces when the scale is
    // uneven. Doubling x turns the edge (1, -1, 0) into (2, -1, 0) and the normal (1, 1, 0) into
    // (0.5, 1, 0), whose dot product is still 0. The result is not brought back to unit length.
    const qxMatrix<T, 3, 3> turn =
        linear.GetInverse().Transposed(); // a singular matrix throws before any change
    const auto turned = [&turn](const N& n) {
        return N(turn[0] * n.x + turn[1] * n.y + turn[2] * n.z, turn[3] * n.x + turn[4] * n.y + turn[5] * n.z,
                 turn[6] * n.x + turn[7] * n.y + turn[8] * n.z);
    };
    for (auto p = mesh.GetPointsBegin(), end = mesh.GetPointsEnd(); p != end; ++p) move(*p);
    for (auto n = mesh.GetNormalsBegin(), end = mesh.GetNormalsEnd(); n != end; ++n) *n = turned(*n);
    for (auto& triangle : mesh.GetTriangles())
        if (!triangle.faceNormal.IsZero()) triangle.faceNormal = turned(triangle.faceNormal);
}

} // namespace

// Compares x, then y, then z, and goes on to the next axis only while the values lie within the
// tolerance. With tolerance 0.1, (1.05, 3, 0) comes before (1, 5, 0), because the x values count
// as equal and y decides. Two points of which neither is less count as coincident.
template<class T> bool LessWithTolerance(const qxTPoint3d<T>& a, const qxTPoint3d<T>& b, T tolerance) {
    if (Differs(a.x, b.x, tolerance)) return a.x < b.x;
    if (Differs(a.y, b.y, tolerance)) return a.y < b.y;
    return Differs(a.z, b.z, tolerance) && a.z < b.z;
}

// Welded points stand in this order until they are transformed.
template<class T>
std::vector<std::uint32_t> Ascending(const std::vector<qxTPoint3d<T>>& points, T tolerance) {
    // Checking the order takes one pass over neighbours, which spares a sort for points that
    // already stand in order. The result lists indexes and leaves the points alone: x values 3, 1,
    // 2 give 1, 2, 0.
    if (!std::is_sorted(points.begin(), points.end(), [tolerance](const auto& p, const auto& q) {
            return LessWithTolerance(p, q, tolerance);
        }))
        return SortForWelding(points, tolerance);
    std::vector<std::uint32_t> order(points.size());
    std::iota(order.begin(), order.end(), 0);
    return order;
}

template<class T, class P, class N>
void Transform(qxContainerMesh<T, P, N>& mesh, const qxMatrix<T, 4, 4>& placement) {
    // Only the upper left 3 by 3 part goes to the normals, since directions do not change when a
    // mesh is shifted.
    qxMatrix<T, 3, 3> linear;
    for (int r = 0; r < 3; ++r)
        for (int c = 0; c < 3; ++c) linear(r, c) = placement(r, c);
    TransformWith(mesh, linear, [&placement](P& p) { p.Transform(placement, false); });
}

template<class T, class P, class N>
void Transform(qxContainerMesh<T, P, N>& mesh, const qxMatrix<T, 3, 3>& m, const qxTPoint3d<T>& t) {
    TransformWith(mesh, m, [&m, &t](P& p) {
        // The matrix is read row by row and the point as a column. The new point is complete
        // before it is assigned, so all three sums use the old coordinates.
        p = P(m[0] * p.x + m[1] * p.y + m[2] * p.z + t.x, m[3] * p.x + m[4] * p.y + m[5] * p.z + t.y,
              m[6] * p.x + m[7] * p.y + m[8] * p.z + t.z);
    });
}

// Takes over the pointers themselves, so the mesh shares its vectors with whoever else holds them.
// The constructors that take references copy the vectors instead.
template<class T, class P, class N>
qxContainerMesh<T, P, N>::qxContainerMesh(misc::qxAutoPointer<Points> points,
                                          misc::qxAutoPointer<Normals> normals,
                                          misc::qxAutoPointer<Triangles> triangles, std::int32_t units,
                                          T precision)
    : qxMeasurable(units), mTriangles(std::move(triangles)), mPoints(std::move(points)),
      mNormals(std::move(normals)), mPrecision(precision) {}

// The normals become an empty vector rather than a null pointer, because other methods dereference
// them without asking.
template<class T, class P, class N>
qxContainerMesh<T, P, N>::qxContainerMesh(misc::qxAutoPointer<Points> points,
                                          misc::qxAutoPointer<Triangles> triangles, std::int32_t units,
                                          T precision)
    : qxContainerMesh(std::move(points), misc::qxAutoPointer<Normals>(new Normals), std::move(triangles),
                      units, precision) {}

template<class T, class P, class N>
qxContainerMesh<T, P, N>::qxContainerMesh(const Points& points, const Normals& normals,
                                          const Triangles& triangles, std::int32_t units, T precision)
    : qxContainerMesh(misc::qxAutoPointer<Points>(new Points(points)),
                      misc::qxAutoPointer<Normals>(new Normals(normals)),
                      misc::qxAutoPointer<Triangles>(new Triangles(triangles)), units, precision) {}

template<class T, class P, class N>
qxContainerMesh<T, P, N>::qxContainerMesh(const Points& points, const Triangles& triangles,
                                          std::int32_t units, T precision)
    : qxContainerMesh(points, Normals(), triangles, units, precision) {}

template<class T, class P, class N>
qxContainerMesh<T, P, N>::qxContainerMesh(std::int32_t units, T precision)
    : qxContainerMesh(Points(), Normals(), Triangles(), units, precision) {}

// A deep copy, which needs all three pointers of the source to be set. Merge and Append rely on it
// to get a mesh that shares nothing with them.
template<class T, class P, class N>
qxContainerMesh<T, P, N>::qxContainerMesh(const qxContainerMesh& o)
    : qxContainerMesh(*o.mPoints, *o.mNormals, *o.mTriangles, o.GetUnits(), o.mPrecision) {}

// A vector with other holders is replaced by a new copy, and one held here alone is overwritten in
// place, which can reuse its memory. Afterwards the two meshes share none of the three.
template<class T, class P, class N>
qxContainerMesh<T, P, N>& qxContainerMesh<T, P, N>::operator=(const qxContainerMesh& o) {
    if (this == &o) return *this;
    // The other holders of a shared vector keep it, the other mesh among them.
    const auto assign = [](auto& mine, const auto& theirs) {
        if (mine.UseCount() > 1)
            mine = std::decay_t<decltype(mine)>(new std::decay_t<decltype(*mine)>(*theirs));
        else
            *mine = *theirs;
    };
    assign(mPoints, o.mPoints);
    assign(mTriangles, o.mTriangles);
    assign(mNormals, o.mNormals);
    SetUnits(o.GetUnits(), true);
    mPrecision = o.mPrecision;
    return *this;
}

// Multiplies the points about the origin. Normals and face normals are left alone, as a uniform
// positive factor does not change their direction.
template<class T, class P, class N> void qxContainerMesh<T, P, N>::Scale(std::int32_t, const double& factor) {
    for (auto p = GetPointsBegin(), end = GetPointsEnd(); p != end; ++p) *p *= T(factor);
}

template<class T, class P, class N>
void qxContainerMesh<T, P, N>::CheckJoinable(const qxContainerMesh& o) const {
    if (!HasSameUnits(o))
        throw misc::qxException(DifferentUnits, "Could not merge two meshes with different units type");
    if (std::abs(mPrecision - o.mPrecision) > qxTraits<T>::Eps)
        throw misc::qxException(DifferentPrecision,
                                "Could not merge two meshes with different point coordinates precision");
}

template<class T, class P, class N> void qxContainerMesh<T, P, N>::Merge(const qxContainerMesh& other) {
    CheckJoinable(other);
    CheckTriangles(*other.mTriangles, *other.mPoints);
    // An empty mesh becomes a plain copy, taking over the normals of the other as well, and no
    // points are joined.
    if (mPoints->empty()) {
        *this = other;
        return;
    }
    // The steps below move the points out of this mesh and add triangles while reading the other
    // one, which would ruin a shared vector. The copy shares nothing, so the call repeats just
    // once. Merging a mesh with itself also comes this way.
    if (&*mPoints == &*other.mPoints || &*mTriangles == &*other.mTriangles ||
        &*mNormals == &*other.mNormals) {
        Merge(qxContainerMesh(other));
        return;
    }
    // Has to come before the points are moved away: once both meshes have passed, the lookups with
    // at() further down cannot fail halfway through the change.
    CheckTriangles(*mTriangles, *mPoints);
    const Points a = std::move(*mPoints);
    const Points& b = *other.mPoints;
    const std::vector<std::uint32_t> orderA = Ascending(a, mPrecision), orderB = Ascending(b, mPrecision);
    Points joined;
    joined.reserve(a.size() + b.size());
    std::vector<std::uint32_t> newA(a.size()), newB(b.size());
    // Walks both ordered lists at once, as in a merge sort. When neither front point is less, both
    // are taken and become one. With tolerance 0.1, x values 1, 2 here and 1.05, 3 there give 1,
    // 2, 3, with newA 0, 1 and newB 0, 2. A step takes at most one point from each side, so points
    // of the same mesh are not joined with each other.
    for (std::size_t i = 0, j = 0; i < a.size() || j < b.size();) {
        const bool takeA =
            i < a.size() && (j == b.size() || !LessWithTolerance(b[orderB[j]], a[orderA[i]], mPrecision));
        const bool takeB =
            j < b.size() && (i == a.size() || !LessWithTolerance(a[orderA[i]], b[orderB[j]], mPrecision));
        const auto next = std::uint32_t(joined.size());
        // A joined point keeps the coordinates from this mesh, not those of the other or a mean.
        joined.push_back(takeA ? a[orderA[i]] : b[orderB[j]]);
        if (takeA) newA[orderA[i++]] = next;
        if (takeB) newB[orderB[j++]] = next;
    }
    joined.shrink_to_fit();
    *mPoints = std::move(joined);

    for (Triangle& triangle : *mTriangles)
        for (std::uint32_t& point : triangle.point) point = newA.at(point);
    // Taken before the other normals are added at the end, as the shift for their indexes. A
    // negative index refers to no normal and must stay negative.
    const auto normals = std::int32_t(mNormals->size());
    mTriangles->reserve(mTriangles->size() + other.mTriangles->size());
    // The loop copies each triangle, so the other mesh keeps its own indexes. Stored face normals
    // are carried over, whereas Append computes them anew for what it adds.
    for (Triangle triangle : *other.mTriangles) {
        for (std::uint32_t& point : triangle.point) point = newB.at(point);
        for (std::int32_t& normal : triangle.normal)
            if (normal >= 0) normal += normals;
        mTriangles->push_back(triangle);
    }
    mNormals->insert(mNormals->end(), other.mNormals->begin(), other.mNormals->end());
}

template<class T, class P, class N> void qxContainerMesh<T, P, N>::Append(const qxContainerMesh& other) {
    CheckJoinable(other);
    // Comes after the check for joinable meshes, so different units throw even if there is nothing
    // to add.
    if (other.mPoints->empty()) return;
    CheckTriangles(*other.mTriangles, *other.mPoints);
    if (mPoints->empty()) {
        *this = other;
        for (Triangle& triangle : *mTriangles) triangle.faceNormal = ComputeFaceNormal(triangle);
        return;
    }
    // A vector may not be given a range of its own elements to insert, and the loop would read
    // triangles while adding to them. A separate copy avoids both, also when a mesh is appended to
    // itself.
    if (&*mPoints == &*other.mPoints || &*mTriangles == &*other.mTriangles ||
        &*mNormals == &*other.mNormals) {
        Append(qxContainerMesh(other));
        return;
    }
    // The sizes before insertion are the shift for the added indexes: with 8 points already here,
    // corner 2 of the other mesh becomes 10. Points that were here keep their indexes, and
    // coincident ones stay separate.
    const auto points = std::uint32_t(mPoints->size());
    const auto normals = std::int32_t(mNormals->size());
    ReserveWithSpare(*mPoints, mPoints->size() + other.mPoints->size());
    ReserveWithSpare(*mNormals, mNormals->size() + other.mNormals->size());
    ReserveWithSpare(*mTriangles, mTriangles->size() + other.mTriangles->size());
    mPoints->insert(mPoints->end(), other.mPoints->begin(), other.mPoints->end());
    mNormals->insert(mNormals->end(), other.mNormals->begin(), other.mNormals->end());
    for (Triangle triangle : *other.mTriangles) {
        for (std::uint32_t& point : triangle.point) point += points;
        for (std::int32_t& normal : triangle.normal)
            if (normal >= 0) normal += normals;
        // Reads the points through the shifted indexes, so the points must have been inserted and
        // the corners shifted by now.
        triangle.faceNormal = ComputeFaceNormal(triangle);
        mTriangles->push_back(triangle);
    }
}

// Shares the vectors passed in and does not check the indexes. The normals remain, so the normal
// indexes of the new triangles must fit those that the mesh already has.
template<class T, class P, class N>
void qxContainerMesh<T, P, N>::SetPointsAndTriangles(const misc::qxAutoPointer<Points>& points,
                                                     const misc::qxAutoPointer<Triangles>& triangles) {
    mPoints = points;
    mTriangles = triangles;
}

template<class T, class P, class N>
void qxContainerMesh<T, P, N>::AssignWeldingPoints(const qxTMeshBuilder<T>& builder) {
    if (builder.triangles->empty()) {
        Clear();
        return;
    }
    // Each corner goes through two tables: which leads from a builder point to its distinct point,
    // and run from there to the welded one. If which[5] is 2 and run[2] is 1, corner 5 becomes 1.
    const auto [distinct, which] = Distinct(*builder.points);
    Points welded;
    std::vector<std::uint32_t> run(distinct.size());
    for (std::uint32_t index : SortForWelding(distinct, builder.tolerance)) {
        // The builder's tolerance only settles which points stand side by side; joining takes the
        // narrower test against Eps. It compares with the point kept last, not with the previous
        // neighbour, so a run cannot drift: if Eps were 0.01, x values 0, 0.008 and 0.016 would
        // leave 0 and 0.016.
        if (welded.empty() || !welded.back().IsEqualTol(distinct[index], qxTraits<T>::Eps))
            welded.push_back(distinct[index]);
        run[index] = std::uint32_t(welded.size() - 1);
    }
    welded.shrink_to_fit();

    // Works on a copy, so that a bad index found in the loop throws before the mesh has changed.
    Triangles triangles = *builder.triangles;
    for (Triangle& triangle : triangles)
        for (std::uint32_t& point : triangle.point) {
            CheckIndex(which, point);
            point = run[which[point]];
        }

    // Welding can bring two corners of a thin triangle together, which leaves it without an area.
    // If no triangle survives, the mesh ends up empty.
    RemoveCollapsed(triangles, welded);
    if (triangles.empty()) {
        Clear();
        return;
    }

    mPrecision = builder.tolerance;
    if (&*mTriangles == &*builder.triangles)
        *mTriangles = std::move(triangles);
    else
        mTriangles = misc::qxAutoPointer<Triangles>(new Triangles(std::move(triangles)));
    // If the builder holds the same vector, the mesh gets a new one and the builder keeps its
    // points unwelded.
    if (&*mPoints == &*builder.points)
        mPoints = misc::qxAutoPointer<Points>(new Points(std::move(welded)));
    else
        *mPoints = std::move(welded);
    // The builder's normals are taken whole and in order, so the normal indexes in the triangles
    // need no change.
    if (&*mNormals != &*builder.normals)
        mNormals = misc::qxAutoPointer<Normals>(new Normals(*builder.normals));
}

template<class T, class P, class N>
void qxContainerMesh<T, P, N>::SetPoint(std::size_t index, const P& point, bool updateFaceNormals) {
    CheckIndex(*mPoints, index);
    (*mPoints)[index] = point;
    // This looks through all triangles, so the cost of each call grows with the mesh.
    if (updateFaceNormals) UpdateFaceNormalsAtPoint(index);
}

// Empties the vectors in place, so any other holder of them sees them empty too. Units and
// precision stay.
template<class T, class P, class N> void qxContainerMesh<T, P, N>::Clear() {
    mPoints->clear();
    mTriangles->clear();
    mNormals->clear();
}

template<class T, class P, class N> void qxContainerMesh<T, P, N>::SetTriangleAdditionalData() {
    const std::string word = qxTraits<T>::Word, point = "struct cadcam::qxTPoint3d<" + word + ">";
    throw misc::qxException(0, misc::qxstring("cadcam::qxContainerMesh<" + word + "," + point + "," + point +
                                              " >::SetTriangleAdditionalData: Not implemented"));
}

template<class T, class P, class N>
P qxContainerMesh<T, P, N>::GetTrianglePoint(std::size_t triangle, std::int32_t corner) const {
    CheckIndex(*mTriangles, triangle);
    if (corner < 0 || corner > 2) throw misc::qxIdxRangeException<std::uint64_t>(2, std::uint64_t(corner));
    const std::uint32_t point = (*mTriangles)[triangle].point[corner];
    CheckIndex(*mPoints, point);
    return (*mPoints)[point];
}

// Goes by the corners of triangles, so points that no triangle uses do not widen the box. Without
// triangles it is the box as first constructed.
template<class T, class P, class N> qx3dBoundingBox<T> qxContainerMesh<T, P, N>::ComputeBoundingBox() const {
    qx3dBoundingBox<T> box;
    const Points& points = *mPoints;
    for (const Triangle& triangle : *mTriangles)
        for (std::uint32_t point : triangle.point) {
            CheckIndex(points, point);
            box.Add(points[point]);
        }
    return box;
}

// Follows the right-hand rule: the corners (0, 0, 0), (1, 0, 0), (0, 1, 0) give (0, 0, 1).
// Swapping two corners turns the normal round.
template<class T, class P, class N>
N qxContainerMesh<T, P, N>::ComputeFaceNormal(const Triangle& triangle) const {
    const Points& points = *mPoints;
    for (std::uint32_t point : triangle.point) CheckIndex(points, point);
    const P& middle = points[triangle.point[1]];
    return Cross(points[triangle.point[2]] - middle, points[triangle.point[0]] - middle);
}

template<class T, class P, class N>
void qxContainerMesh<T, P, N>::UpdateFaceNormalsAtPoint(std::size_t point) {
    for (Triangle& triangle : *mTriangles)
        if (std::count(triangle.point, triangle.point + 3, point))
            triangle.faceNormal = ComputeFaceNormal(triangle);
}

// Compares corners by their coordinates, not their indexes, so meshes that number their points
// differently can be equal. The order of the triangles and of their corners does matter, while the
// normals at the corners are not compared.
template<class T, class P, class N> bool qxContainerMesh<T, P, N>::IsEqual(const qxContainerMesh& o) const {
    if (this == &o) return true;
    if (bool(mTriangles) != bool(o.mTriangles)) return false;
    if (mTriangles) {
        const Triangles &a = *mTriangles, &b = *o.mTriangles;
        if (a.size() != b.size()) return false;
        // Null points are accepted only when there are no triangles, as the loop below would
        // dereference them.
        if (!a.empty() && (!mPoints || !o.mPoints)) return false;
        for (std::size_t i = 0; i < a.size(); ++i) {
            for (int corner = 0; corner < 3; ++corner)
                if (!(GetTrianglePoint(i, corner) == o.GetTrianglePoint(i, corner))) return false;
            if (!(a[i].faceNormal == b[i].faceNormal)) return false;
        }
    }
    return mPrecision == o.mPrecision && HasSameUnits(o);
}

// The constructors that take units fix the precision at Eps; the one from a container keeps the
// precision of its source.
template<class T> qxTMesh<T>::qxTMesh(std::int32_t units) : Container(units, qxTraits<T>::Eps) {}
template<class T> qxTMesh<T>::qxTMesh(const Container& o) : Container(o) {}
template<class T>
qxTMesh<T>::qxTMesh(const Points& points, const Triangles& triangles, std::int32_t units)
    : Container(points, triangles, units, qxTraits<T>::Eps) {}
template<class T>
qxTMesh<T>::qxTMesh(const Points& points, const Normals& normals, const Triangles& triangles,
                    std::int32_t units)
    : Container(points, normals, triangles, units, qxTraits<T>::Eps) {}
template<class T>
qxTMesh<T>::qxTMesh(misc::qxAutoPointer<Points> points, misc::qxAutoPointer<Triangles> triangles,
                    std::int32_t units)
    : Container(std::move(points), std::move(triangles), units, qxTraits<T>::Eps) {}
template<class T>
qxTMesh<T>::qxTMesh(misc::qxAutoPointer<Points> points, misc::qxAutoPointer<Normals> normals,
                    misc::qxAutoPointer<Triangles> triangles, std::int32_t units)
    : Container(std::move(points), std::move(normals), std::move(triangles), units, qxTraits<T>::Eps) {}

template<class T> qxTMesh<T>& qxTMesh<T>::operator=(const Container& o) {
    Container::operator=(o);
    return Touched();
}

// Computes the box only when it is marked stale and keeps it for later calls. Although const, it
// then writes to members, so threads that share a mesh need a lock around it.
template<class T> const qx3dBoundingBox<T>& qxTMesh<T>::GetBoundingBox() const {
    if (mBoxStale) {
        mBox = this->ComputeBoundingBox();
        mBoxStale = false;
    }
    return mBox;
}

// The box is taken as given, without a look at the points, and is returned until it is marked
// stale again.
template<class T> void qxTMesh<T>::SetBoundingBox(const qx3dBoundingBox<T>& box) {
    mBox = box;
    mBoxStale = false;
}

template<class T> void qxTMesh<T>::Scale(std::int32_t units, const double& factor) {
    // The qualified name reaches the container's version; a plain Scale would call this method
    // again. The methods below do the same.
    Container::Scale(units, factor);
    Touched();
}
template<class T> void qxTMesh<T>::Merge(const Container& other) {
    Container::Merge(other);
    Touched();
}
template<class T> void qxTMesh<T>::Append(const Container& other) {
    Container::Append(other);
    Touched();
}
template<class T>
void qxTMesh<T>::SetPointsAndTriangles(const misc::qxAutoPointer<Points>& points,
                                       const misc::qxAutoPointer<Triangles>& triangles) {
    Container::SetPointsAndTriangles(points, triangles);
    Touched();
}
template<class T> void qxTMesh<T>::AssignWeldingPoints(const qxTMeshBuilder<T>& builder) {
    Container::AssignWeldingPoints(builder);
    Touched();
}
template<class T> void qxTMesh<T>::SetPoint(std::size_t index, const Point& point, bool updateFaceNormals) {
    Container::SetPoint(index, point, updateFaceNormals);
    Touched();
}
template<class T> void qxTMesh<T>::Clear() {
    Container::Clear();
    Touched();
}

// The template bodies are only in this source file, so other code can link just the types listed
// here. The free functions need lines of their own, because instantiating a class does not cover
// them.
#define QX_INSTANTIATE(T)                                                                                    \
    template bool LessWithTolerance(const qxTPoint3d<T>&, const qxTPoint3d<T>&, T);                          \
    template class qxContainerMesh<T, qxTPoint3d<T>, qxTPoint3d<T>>;                                         \
    template class qxTMesh<T>;                                                                               \
    template void Transform(qxContainerMesh<T, qxTPoint3d<T>, qxTPoint3d<T>>&, const qxMatrix<T, 4, 4>&);    \
    template void Transform(qxContainerMesh<T, qxTPoint3d<T>, qxTPoint3d<T>>&, const qxMatrix<T, 3, 3>&,     \
                            const qxTPoint3d<T>&);
QX_INSTANTIATE(float)
QX_INSTANTIATE(double)
#undef QX_INSTANTIATE

} // namespace cadcam
