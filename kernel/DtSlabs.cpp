/*
 * Fits slabs around the small branches of a box tree, each slab being a direction and the range of
 * heights that the branch's corners cover along it. One walk from the root gathers corners and
 * summed directions bottom up, and a parent node writes the slabs of its children, one lane per
 * child. Where a sample finds enough thin triangles, a second set of slabs is laid across the long
 * edges. The triangles and nodes must be in place before the build.
 */
#include "kernel/DtComplex.h"

namespace {

// The slabs of larger branches would be thick, and each level costs a pass over the vertices.
constexpr size_t MostTriangles = 1024, MostTrianglesAcross = 128;

DT_Vec3 GetLongest(const DT_Vec3& a, const DT_Vec3& b, const DT_Vec3& c) {
    const DT_Vec3& longer = a.length2() > b.length2() ? a : b;
    return longer.length2() > c.length2() ? longer : c;
}

// How a branch lies: sums over its triangles of the normals, and of the longest edges.
struct Lie {
    Lie() = default;
    // The length of this normal is twice the area of the triangle, so large triangles weigh more
    // in the sum.
    explicit Lie(const DT_Vec3 (&p)[3])
        : normal(Cross(p[1] - p[0], p[2] - p[0])), along(GetLongest(p[1] - p[0], p[2] - p[1], p[0] - p[2])) {}

    void add(const Lie& other) {
        normal = normal + other.normal;
        // The sign of an edge means nothing, so one that points against the sum is flipped: (1, 0,
        // 0) and (-1, 0, 0) add up to (2, 0, 0) instead of cancelling.
        along = Dot(along, other.along) < 0 ? along - other.along : along + other.along;
    }

    DT_Vec3 normal, along;
};

// Samples tell whether a good part of the triangles is that much longer than wide.
bool HasThinTriangles(const DT_Triangle* triangles, uint32_t count) {
    constexpr uint32_t samples = 500;
    constexpr double slenderness = 8;
    uint32_t thin = 0, seen = 0;
    // Looks at no more than 500 triangles, evenly spread: 1200 of them give a step of 3 and 400
    // samples.
    for (uint32_t i = 0; i < count; i += 1 + count / samples, ++seen) {
        const DT_Triangle& t = triangles[i];
        const Lie lie({(*t.base)[t.index[0]], (*t.base)[t.index[1]], (*t.base)[t.index[2]]});
        // The normal is as long as the longest edge times the height above it, so this asks
        // whether that edge exceeds 8 heights. A triangle with edges but no area counts as thin.
        thin += lie.normal.length() * slenderness < lie.along.length2();
    }
    return 4 * thin > seen;
}

class SlabBuilder {
public:
    SlabBuilder(const DT_Triangle* triangles, std::vector<DT_BoxTreeNode>& nodes,
                std::vector<DT_Slabs>& across)
        : m_triangles(triangles), m_nodes(nodes), m_across(across) {}

    // Leaves the corners of the triangles at the end of the list. A branch that is too large leaves nothing.
    bool visit(uint32_t child, Lie& lie) {
        if (child & DT_BoxTreeNode::Part) {
            const DT_Triangle& triangle = m_triangles[child & ~DT_BoxTreeNode::Part];
            DT_Vec3 p[3];
            for (int i = 0; i < 3; ++i) m_corners.push_back(p[i] = (*triangle.base)[triangle.index[i]]);
            lie = Lie(p);
            return true;
        }
        const size_t start = m_corners.size();
        bool isSmall = true;
        lie = {};
        // Lanes are filled from the front, so the first None ends the node.
        for (int lane = 0; lane < 4 && m_nodes[child].child[lane] != DT_BoxTreeNode::None; ++lane) {
            const size_t first = m_corners.size();
            Lie below;
            if (visit(m_nodes[child].child[lane], below)) {
                enclose(first, below.normal, m_nodes[child].slabs, lane);
                // An empty m_across means that no second set is wanted. Otherwise it is indexed
                // like the nodes.
                if (!m_across.empty() && m_corners.size() - first <= 3 * MostTrianglesAcross)
                    enclose(first, Cross(below.normal, below.along), m_across[child], lane);
                lie.add(below);
            } else {
                // The remaining lanes are still visited: small children get their slabs even when
                // this branch is too large for its own.
                isSmall = false;
            }
        }
        if (isSmall && m_corners.size() - start <= 3 * MostTriangles) return true;
        // Back to the state before the visit, so that for the caller the corners from its own
        // first onward still belong to one child.
        m_corners.resize(start);
        return false;
    }

private:
    void enclose(size_t first, const DT_Vec3& normal, DT_Slabs& slabs, int lane) const {
        const double length = normal.length();
        DT_Vec3 n;
        // Heights are measured along the normal as rounded to float, the same one that is stored.
        // A sum of zero length gives a zero direction, and then middle and half width are 0 too.
        for (int i = 0; i < 3; ++i) n[i] = slabs.normal[i][lane] = length > 0 ? float(normal[i] / length) : 0;
        double low = DT_Infinite, high = -DT_Infinite;
        for (size_t i = first; i < m_corners.size(); ++i) {
            const double height = Dot(n, m_corners[i]);
            low = std::min(low, height);
            high = std::max(high, height);
        }
        const float middle = float((low + high) / 2);
        slabs.middle[lane] = middle;
        // The rounded middle may lie off centre, so the farther side counts; the factor makes up
        // for rounding the width itself.
        slabs.halfWidth[lane] =
            float(std::max(high - middle, middle - low)) * (1 + 4 * std::numeric_limits<float>::epsilon());
    }

    const DT_Triangle* m_triangles;
    std::vector<DT_BoxTreeNode>& m_nodes;
    std::vector<DT_Slabs>& m_across;
    std::vector<DT_Vec3> m_corners;
};

} // namespace

void DT_Complex::BuildSlabs() {
    if (!triangles()) return;
    const bool isThin = HasThinTriangles(triangles(), partCount());
    m_across.assign(isThin ? m_nodes.size() : 0, {});
    Lie lie;
    // Node 0 is the root. A false result for it is fine, as the slabs of smaller branches below
    // are written by then.
    SlabBuilder(triangles(), m_nodes, m_across).visit(0, lie);
}
