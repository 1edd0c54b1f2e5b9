#include "kernel/DtComplex.h"

namespace {

// The slabs of larger branches would be thick, and each level costs a pass over the vertices.
constexpr size_t MostTriangles = 1024;

class SlabBuilder {
public:
    SlabBuilder(const DT_Triangle* triangles, std::vector<DT_BoxTreeNode>& nodes)
        : m_triangles(triangles), m_nodes(nodes) {}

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
        for (int lane = 0; lane < 4 && m_nodes[child].child[lane] != DT_BoxTreeNode::None; ++lane) {
            const size_t first = m_corners.size();
            DT_Vec3 n;
            if (visit(m_nodes[child].child[lane], n)) {
                enclose(first, n, m_nodes[child], lane);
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
    void enclose(size_t first, const DT_Vec3& normal, DT_BoxTreeNode& node, int lane) const {
        const double length = normal.length();
        DT_Vec3 n;
        for (int i = 0; i < 3; ++i) n[i] = node.normal[i][lane] = length > 0 ? float(normal[i] / length) : 0;
        double low = DT_Infinite, high = -DT_Infinite;
        for (size_t i = first; i < m_corners.size(); ++i) {
            const double height = Dot(n, m_corners[i]);
            low = std::min(low, height);
            high = std::max(high, height);
        }
        const float middle = float((low + high) / 2);
        node.middle[lane] = middle;
        node.halfWidth[lane] =
            float(std::max(high - middle, middle - low)) * (1 + 4 * std::numeric_limits<float>::epsilon());
    }

    const DT_Triangle* m_triangles;
    std::vector<DT_BoxTreeNode>& m_nodes;
    std::vector<DT_Vec3> m_corners;
};

} // namespace

void DT_Complex::BuildSlabs() {
    if (!triangles()) return;
    DT_Vec3 normal;
    SlabBuilder(triangles(), m_nodes).visit(0, normal);
}
