#include "kernel/DtComplex.h"

namespace {

// The slabs of larger branches would be thick, and each level costs a pass over the vertices.
constexpr size_t MostTriangles = 1024;

class SlabBuilder {
public:
    SlabBuilder(const DT_Complex& shape, std::vector<std::array<DT_Slab, 2>>& slabs)
        : m_shape(shape), m_triangles(shape.triangles()), m_slabs(slabs) {}

    // Returns the sum of the triangles' normals, and leaves their corners at the end of the list. A branch
    // that is too large leaves nothing.
    bool visit(uint32_t child, DT_Vec3& normal) {
        if (child & DT_BoxTreeNode::Part) {
            const DT_Triangle& triangle = m_triangles[child & ~DT_BoxTreeNode::Part];
            DT_Vec3 p[3];
            for (int i = 0; i < 3; ++i) m_corners.push_back(p[i] = (*triangle.base)[triangle.index[i]]);
            normal = Cross(p[1] - p[0], p[2] - p[0]);
            return true;
        }
        const size_t start = m_corners.size();
        bool isSmall = true;
        normal = {};
        for (int side = 0; side < 2; ++side) {
            const size_t first = m_corners.size();
            DT_Vec3 n;
            if (visit(m_shape.node(child).child[side], n)) {
                m_slabs[child][side] = enclose(first, n);
                normal = normal + n;
            } else {
                isSmall = false;
            }
        }
        if (isSmall && m_corners.size() - start <= 3 * MostTriangles) return true;
        m_corners.resize(start);
        return false;
    }

private:
    DT_Slab enclose(size_t first, const DT_Vec3& normal) const {
        DT_Slab slab;
        const double length = normal.length();
        if (!(length > 0)) return slab;
        for (int i = 0; i < 3; ++i) slab.normal[i] = float(normal[i] / length);
        const DT_Vec3 n{slab.normal[0], slab.normal[1], slab.normal[2]};
        double low = DT_Infinite, high = -DT_Infinite;
        for (size_t i = first; i < m_corners.size(); ++i) {
            const double height = Dot(n, m_corners[i]);
            low = std::min(low, height);
            high = std::max(high, height);
        }
        slab.middle = float((low + high) / 2);
        slab.halfWidth = float(std::max(high - slab.middle, slab.middle - low)) *
                         (1 + 4 * std::numeric_limits<float>::epsilon());
        return slab;
    }

    const DT_Complex& m_shape;
    const DT_Triangle* m_triangles;
    std::vector<std::array<DT_Slab, 2>>& m_slabs;
    std::vector<DT_Vec3> m_corners;
};

} // namespace

void DT_Complex::BuildSlabs() {
    if (!triangles() || m_nodes.empty()) return;
    m_slabs.assign(m_nodes.size(), {});
    DT_Vec3 normal;
    SlabBuilder(*this, m_slabs).visit(0, normal);
}
