#include "kernel/DtComplex.h"

#include <algorithm>

namespace {

constexpr float OutwardRounding = 1 + 4 * std::numeric_limits<float>::epsilon();

DT_TreeBox ToTreeBox(const DT_Vec3& min, const DT_Vec3& max) {
    DT_TreeBox box;
    for (int i = 0; i < 3; ++i) {
        box.center[i] = float((min[i] + max[i]) / 2);
        const double extent = std::max(max[i] - box.center[i], box.center[i] - min[i]);
        box.extent[i] = float(extent) * OutwardRounding + std::numeric_limits<float>::min();
    }
    return box;
}

struct PartBox {
    DT_Vec3 min, max;
    uint32_t part;
};

struct Bounds {
    DT_Vec3 min{DT_Infinite, DT_Infinite, DT_Infinite}, max{-DT_Infinite, -DT_Infinite, -DT_Infinite};

    void add(const DT_Vec3& low, const DT_Vec3& high) {
        min = {std::min(min.x, low.x), std::min(min.y, low.y), std::min(min.z, low.z)};
        max = {std::max(max.x, high.x), std::max(max.y, high.y), std::max(max.z, high.z)};
    }
};

int GetLongestAxis(const DT_Vec3& size) {
    if (size.y > size.x) return size.z > size.y ? 2 : 1;
    return size.z > size.x ? 2 : 0;
}

class TreeBuilder {
public:
    TreeBuilder(std::vector<PartBox>& parts, std::vector<DT_BoxTreeNode>& nodes)
        : m_parts(parts), m_nodes(nodes) {}

    // Splits the parts where the longest side of their box has its middle, or in two halves when all lie on
    // one side.
    uint32_t BuildBoxTreeNode(size_t first, size_t last, const Bounds& box) {
        const uint32_t node = m_next++;
        const int axis = GetLongestAxis(box.max - box.min);
        const double split = box.min[axis] + box.max[axis]; // twice the middle, as are the sums below
        Bounds sides[2];
        size_t i = first, middle = last;
        while (i < middle) {
            const PartBox& part = m_parts[i];
            if (part.min[axis] + part.max[axis] < split) {
                sides[0].add(part.min, part.max);
                ++i;
            } else {
                sides[1].add(part.min, part.max);
                std::swap(m_parts[i], m_parts[--middle]);
            }
        }
        if (middle == first || middle == last) {
            middle = (first + last) / 2;
            sides[0] = getBounds(first, middle);
            sides[1] = getBounds(middle, last);
        }
        const size_t ends[] = {first, middle, last};
        for (int side = 0; side < 2; ++side) {
            m_nodes[node].box[side] = ToTreeBox(sides[side].min, sides[side].max);
            const uint32_t child = ends[side + 1] - ends[side] == 1
                                       ? m_parts[ends[side]].part | DT_BoxTreeNode::Part
                                       : BuildBoxTreeNode(ends[side], ends[side + 1], sides[side]);
            m_nodes[node].child[side] = child;
        }
        return node;
    }

    Bounds getBounds(size_t first, size_t last) const {
        Bounds bounds;
        for (size_t i = first; i < last; ++i) bounds.add(m_parts[i].min, m_parts[i].max);
        return bounds;
    }

private:
    std::vector<PartBox>& m_parts;
    std::vector<DT_BoxTreeNode>& m_nodes;
    uint32_t m_next = 0;
};

DT_TreeBox Union(const DT_TreeBox& a, const DT_TreeBox& b) {
    Bounds bounds;
    for (const DT_TreeBox* box : {&a, &b}) {
        const DT_Vec3 center{box->center[0], box->center[1], box->center[2]},
            extent{box->extent[0], box->extent[1], box->extent[2]};
        bounds.add(center - extent, center + extent);
    }
    return ToTreeBox(bounds.min, bounds.max);
}

} // namespace

DT_Complex::DT_Complex(DT_VertexBase& base) : m_base(base) {
    base.shapes.push_back(this);
}

DT_Complex::~DT_Complex() {
    std::erase(m_base.shapes, this);
    if (m_base.madeByBuilder && m_base.shapes.empty()) delete &m_base;
}

void DT_Complex::addPart(uint32_t count, const uint32_t* indices) {
    if (count == 0) return;
    if (count == 3) {
        m_partKinds.push_back(uint32_t(m_triangles.size()));
        m_triangles.emplace_back(m_base, indices);
    } else {
        m_partKinds.push_back(~uint32_t(m_polytopes.size()));
        m_polytopes.push_back(std::make_unique<DT_Polytope>(m_base, count, indices));
    }
}

void DT_Complex::setRootBox(const DT_Vec3& min, const DT_Vec3& max) {
    m_rootBox = DT_CenterBox::of(min, max);
    m_rootTreeBox = ToTreeBox(min, max);
}

static PartBox GetPartBox(const DT_Complex& shape, uint32_t part) {
    DT_BBox box;
    shape.part(part).GetLocalBBox(box);
    return {box.minimum(), box.maximum(), part};
}

void DT_Complex::BuildBoxTree() {
    if (!m_polytopes.empty())
        for (uint32_t kind : m_partKinds) {
            const bool isTriangle = kind < m_triangles.size();
            m_parts.push_back(isTriangle ? static_cast<const DT_Convex*>(&m_triangles[kind])
                                         : m_polytopes[~kind].get());
        }
    m_partKinds = {};
    const uint32_t count = partCount();
    if (count == 0) return;

    std::vector<PartBox> boxes(count);
    Bounds all;
    for (uint32_t i = 0; i < count; ++i) {
        boxes[i] = GetPartBox(*this, i);
        all.add(boxes[i].min, boxes[i].max);
    }
    setRootBox(all.min, all.max);
    m_nodes.resize(count - 1);
    if (count > 1) TreeBuilder(boxes, m_nodes).BuildBoxTreeNode(0, count, all);
    BuildSlabs();
}

void DT_Complex::RefreshBoxTree() {
    const uint32_t count = partCount();
    if (count == 0 || m_nodes.size() != count - 1) return; // still under construction
    Bounds all;
    for (uint32_t i = count - 1; i-- > 0;)
        for (int side = 0; side < 2; ++side) {
            const uint32_t child = m_nodes[i].child[side];
            if (child & DT_BoxTreeNode::Part) {
                const PartBox part = GetPartBox(*this, child & ~DT_BoxTreeNode::Part);
                all.add(part.min, part.max);
                m_nodes[i].box[side] = ToTreeBox(part.min, part.max);
            } else {
                m_nodes[i].box[side] = Union(m_nodes[child].box[0], m_nodes[child].box[1]);
            }
        }
    if (count == 1) {
        const PartBox part = GetPartBox(*this, 0);
        all.add(part.min, part.max);
    }
    setRootBox(all.min, all.max);
    BuildSlabs();
}

void DT_Complex::GetBBox(const DT_Placement& placement, const DT_Margin& margin, DT_BBox& box) const {
    const DT_Vec3 center = placement.apply(m_rootBox.center);
    for (int i = 0; i < 3; ++i) {
        double half = 0;
        for (int j = 0; j < 3; ++j) half += std::abs(placement.basis[i][j]) * m_rootBox.extent[j];
        box.min(i) = center[i] - half;
        box.max(i) = center[i] + half;
    }
    margin.grow(box, placement);
}
