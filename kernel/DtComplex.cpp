/*
 * Builds and refreshes a tree of boxes, up to four children to a node, over the convex parts of a
 * shape. The parts are gathered first; BuildBoxTree then puts a box of single precision around
 * each, and TreeBuilder cuts the range of boxes recursively where later walks should cost least. A
 * refresh keeps the structure of the tree and computes only its bounds anew, from the last node to
 * the first, which works because a node is numbered before its children. Each shape also enters
 * itself in its vertex base, through which a change of the points reaches it.
 */
#include "kernel/DtComplex.h"

#include <algorithm>
#include <emmintrin.h>

namespace {

constexpr float Epsilon = std::numeric_limits<float>::epsilon(), Smallest = std::numeric_limits<float>::min(),
                Largest = std::numeric_limits<float>::max();

// The fourth lanes hold anything.
struct Bounds {
    // Starts inside out, so that the first box added replaces it and adding an empty one changes
    // nothing.
    __m128 min = _mm_set1_ps(Largest), max = _mm_set1_ps(-Largest);

    void add(const Bounds& other) {
        // Both instructions give their second operand when either is NaN, so a NaN in the other
        // box leaves these bounds as they were.
        min = _mm_min_ps(other.min, min);
        max = _mm_max_ps(other.max, max);
    }
    float getHalfArea() const {
        alignas(16) float size[4];
        _mm_store_ps(size, max - min);
        return size[0] * size[1] + size[1] * size[2] + size[2] * size[0];
    }
};

struct alignas(16) PartBox {
    PartBox() = default;
    // Rounded outwards. What isn't a number of single precision may be anywhere.
    PartBox(const DT_BBox& box, uint32_t number) : part(number) {
        // With this limit doubled middles stay within a quarter of Largest and their differences
        // within half of it, so neither overflows.
        constexpr float farthest = Largest / 8;
        for (int i = 0; i < 3; ++i) {
            const float low = float(box.min(i)), high = float(box.max(i));
            // The relative term covers the rounding to float, and Smallest takes over near zero: 1
            // becomes 1 - Epsilon, 0 becomes -Smallest. A NaN fails the comparison and gets the
            // far limit.
            min[i] = std::abs(low) < farthest ? low - (std::abs(low) * Epsilon + Smallest) : -farthest;
            max[i] = std::abs(high) < farthest ? high + (std::abs(high) * Epsilon + Smallest) : farthest;
        }
    }
    Bounds bounds() const { return {_mm_load_ps(min), _mm_load_ps(max)}; }
    // Only comparisons between middles matter, so the halving is left out: 1 and 3 give 4. The
    // mask keeps the bits of the part number, which share the register with min, out of the
    // arithmetic.
    __m128 twiceMiddle() const {
        const __m128 axes = _mm_castsi128_ps(_mm_setr_epi32(-1, -1, -1, 0));
        return _mm_and_ps(_mm_load_ps(min), axes) + _mm_load_ps(max);
    }

    // The order of the fields matters: an aligned load of four floats from min takes in part, and
    // one from max takes in unused.
    float min[3];
    uint32_t part;
    float max[3], unused = 0;
};

void SetBox(DT_BoxTreeNode& node, int lane, const Bounds& bounds) {
    alignas(16) float min[4], max[4];
    _mm_store_ps(min, bounds.min);
    _mm_store_ps(max, bounds.max);
    for (int i = 0; i < 3; ++i) {
        // Halved before the sum, which could overflow otherwise. As the center is rounded, the
        // extent takes the farther side and grows a little: 1 and 4 give a center of 2.5 and an
        // extent just above 1.5.
        const float center = min[i] / 2 + max[i] / 2;
        node.center[i][lane] = center;
        node.extent[i][lane] = std::max(max[i] - center, center - min[i]) * (1 + 4 * Epsilon) + Smallest;
    }
}

Bounds GetBox(const DT_BoxTreeNode& node, int lane) {
    alignas(16) float min[4] = {}, max[4] = {};
    for (int i = 0; i < 3; ++i) {
        min[i] = node.center[i][lane] - node.extent[i][lane];
        max[i] = node.center[i][lane] + node.extent[i][lane];
    }
    return {_mm_load_ps(min), _mm_load_ps(max)};
}

// A branch is a range of m_parts, which is reordered in place while the ranges are cut.
class TreeBuilder {
public:
    TreeBuilder(std::vector<PartBox>& parts, std::vector<DT_BoxTreeNode>& nodes)
        : m_parts(parts), m_nodes(nodes) {}

    uint32_t BuildBoxTreeNode(size_t first, size_t last, int depth = 0) {
        Branch branches[4] = {{first, last, {}}};
        int count = 1;
        if (last - first <= 4) {
            for (count = 0; first < last; ++first)
                branches[count++] = {first, first + 1, m_parts[first].bounds()};
        } else {
            // Three cuts make four branches. More than four parts in at most three branches leave
            // one with several parts, so there is always something to cut.
            for (; count < 4; ++count) split(branches[FindLargest(branches, count)], branches[count], depth);
        }
        // The node takes its number before its children take theirs; RefreshBoxTree relies on that
        // order. The recursion may move m_nodes, so the node is looked up by number each time and
        // no reference is held across it.
        const uint32_t node = uint32_t(m_nodes.size());
        m_nodes.emplace_back();
        for (int i = 0; i < count; ++i) {
            const Branch& branch = branches[i];
            SetBox(m_nodes[node], i, branch.bounds);
            const uint32_t child = branch.last - branch.first == 1
                                       ? m_parts[branch.first].part | DT_BoxTreeNode::Part
                                       : BuildBoxTreeNode(branch.first, branch.last, depth + 1);
            m_nodes[node].child[i] = child;
        }
        return node;
    }

private:
    struct Branch {
        size_t first, last; // of the parts
        Bounds bounds;
    };
    static constexpr int MostBins = 16;
    struct Bin {
        Bounds bounds;
        uint32_t count = 0;
    };
    struct Plane {
        int axis = -1, bin = 0; // the first one above it
    };

    // Of those that have more than one part.
    static int FindLargest(const Branch* branches, int count) {
        int largest = 0;
        float most = -1;
        for (int i = 0; i < count; ++i) {
            if (branches[i].last - branches[i].first == 1) continue;
            // The first branch comes without bounds, but has no rival either.
            const float area = count > 1 ? branches[i].bounds.getHalfArea() : 0;
            if (!(area > most)) continue;
            most = area;
            largest = i;
        }
        return largest;
    }

    // Sorts the parts into bins by their middles, along each axis, and cuts between two bins.
    void split(Branch& branch, Branch& other, int depth) {
        constexpr int deepest = 48; // of a sound tree; the walks through it are recursive
        const auto first = m_parts.begin() + std::ptrdiff_t(branch.first),
                   last = m_parts.begin() + std::ptrdiff_t(branch.last);
        Bounds middles;
        for (auto part = first; part != last; ++part) middles.add({part->twiceMiddle(), part->twiceMiddle()});
        // Few parts get few bins: 2 parts get 4, 20 get 9, and from 48 on it is 16.
        const int bins = int(std::min<size_t>(MostBins, 4 + size_t(last - first) / 4));
        // The factor just below one keeps the highest middle in the last bin: with 16 bins it
        // lands at about 15.98. The tiny addend avoids a division of zero by zero on an axis where
        // all middles coincide.
        const __m128 perWidth =
            _mm_set1_ps(float(bins) * 0.999f) / (middles.max - middles.min + _mm_set1_ps(1e-30f));
        const auto getBins = [&](const PartBox& part, int32_t* bin) {
            const __m128 place = _mm_max_ps((part.twiceMiddle() - middles.min) * perWidth, _mm_setzero_ps());
            const __m128i number = _mm_cvttps_epi32(_mm_min_ps(place, _mm_set1_ps(float(bins - 1))));
            _mm_store_si128(reinterpret_cast<__m128i*>(bin), number);
        };

        Bin bin[3][MostBins];
        alignas(16) int32_t number[4];
        for (auto part = first; part != last; ++part) {
            getBins(*part, number);
            for (int axis = 0; axis < 3; ++axis) {
                bin[axis][number[axis]].bounds.add(part->bounds());
                ++bin[axis][number[axis]].count;
            }
        }
        // At the depth limit the range is halved by number instead, so each further level at least
        // roughly halves it and the depth stays bounded.
        const Plane plane = depth < deepest ? FindPlane(bin, bins) : Plane();
        auto middle = first + (last - first) / 2;
        Bounds sides[2];
        if (plane.axis >= 0) {
            // Uses the same arithmetic as the filling of the bins, so each part lands on the side
            // where it was counted and the bounds summed from the bins fit.
            middle = std::partition(first, last, [&](const PartBox& part) {
                getBins(part, number);
                return number[plane.axis] < plane.bin;
            });
            for (int i = 0; i < bins; ++i) sides[i >= plane.bin].add(bin[plane.axis][i].bounds);
        } else {
            for (auto part = first; part != last; ++part) sides[part >= middle].add(part->bounds());
        }
        // The upper branch is written first, because it still needs the old end of the lower one.
        other = {size_t(middle - m_parts.begin()), branch.last, sides[1]};
        branch = {branch.first, other.first, sides[0]};
    }

    // Each side costs its surface, which tells how often a walk opens it, times the number of its parts.
    // Gives no axis when all parts lie in one place.
    static Plane FindPlane(const Bin (&bin)[3][MostBins], int bins) {
        Plane best;
        float least = Largest;
        for (int axis = 0; axis < 3; ++axis) {
            float costAbove[MostBins];
            Bin above, below;
            const auto add = [](Bin& sum, const Bin& b) {
                sum.bounds.add(b.bounds);
                sum.count += b.count;
                // An empty side is inside out and has no usable area. At the cost of Largest it
                // can never win, so a chosen plane has parts on both sides.
                return sum.count ? sum.bounds.getHalfArea() * float(sum.count) : Largest;
            };
            for (int i = bins - 1; i > 0; --i) costAbove[i] = add(above, bin[axis][i]);
            for (int i = 1; i < bins; ++i) {
                const float cost = add(below, bin[axis][i - 1]);
                if (!(cost < least - costAbove[i])) continue;
                least = cost + costAbove[i];
                best = {axis, i};
            }
        }
        return best;
    }

    std::vector<PartBox>& m_parts;
    std::vector<DT_BoxTreeNode>& m_nodes;
};

} // namespace

DT_Complex::DT_Complex(DT_VertexBase& base) : m_base(base) {
    base.shapes.push_back(this);
}

DT_Complex::~DT_Complex() {
    std::erase(m_base.shapes, this);
    // The last shape on a base made by the builder takes the base with it; a caller's base stays.
    if (m_base.madeByBuilder && m_base.shapes.empty()) delete &m_base;
}

// Parts are numbered in the order they are added, and an empty one takes no number. Only numbers
// are noted here, since m_triangles may still move as it grows. The first polytope is noted as ~0,
// the second as ~1.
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

static DT_BBox GetPartBox(const DT_Complex& shape, uint32_t part) {
    DT_BBox box;
    shape.part(part).GetLocalBBox(box);
    return box;
}

static constexpr DT_BBox NoBox{
    {DT_Infinite, -DT_Infinite, DT_Infinite, -DT_Infinite, DT_Infinite, -DT_Infinite}};

static void Enclose(DT_BBox& all, const DT_BBox& box) {
    for (int i = 0; i < 3; ++i) {
        all.min(i) = std::min(all.min(i), box.min(i));
        all.max(i) = std::max(all.max(i), box.max(i));
    }
}

// Must come after the last addPart, because m_parts points into m_triangles.
void DT_Complex::BuildBoxTree() {
    if (!m_polytopes.empty())
        for (uint32_t kind : m_partKinds) {
            // The inverted numbers of polytopes lie at the top of the range, above those of the
            // triangles.
            const bool isTriangle = kind < m_triangles.size();
            m_parts.push_back(isTriangle ? static_cast<const DT_Convex*>(&m_triangles[kind])
                                         : m_polytopes[~kind].get());
        }
    m_partKinds = {};
    const uint32_t count = partCount();
    if (count == 0) return;

    std::vector<PartBox> boxes(count);
    DT_BBox all = NoBox;
    for (uint32_t i = 0; i < count; ++i) {
        const DT_BBox box = GetPartBox(*this, i);
        boxes[i] = PartBox(box, i);
        Enclose(all, box);
    }
    m_rootBox = DT_CenterBox::of(all.minimum(), all.maximum());
    m_nodes.reserve(1 + count * size_t(11) / 20); // what a mesh mostly needs
    m_nodes.emplace_back();
    SetBox(m_nodes[0], 0, PartBox(all, 0).bounds());
    // A single part needs no further node: its number is 0, so the flag alone names it.
    const uint32_t root =
        count == 1 ? DT_BoxTreeNode::Part : TreeBuilder(boxes, m_nodes).BuildBoxTreeNode(0, count);
    m_nodes[0].child[0] = root;
    BuildSlabs();
}

void DT_Complex::RefreshBoxTree() {
    if (m_nodes.empty()) return; // still under construction
    DT_BBox all = NoBox;
    // Backwards, so that a child node has its new boxes before its parent reads them.
    for (uint32_t i = uint32_t(m_nodes.size()); i-- > 0;)
        for (int lane = 0; lane < 4; ++lane) {
            const uint32_t child = m_nodes[i].child[lane];
            if (child == DT_BoxTreeNode::None) continue;
            Bounds bounds;
            if (child & DT_BoxTreeNode::Part) {
                const DT_BBox box = GetPartBox(*this, child & ~DT_BoxTreeNode::Part);
                Enclose(all, box);
                bounds = PartBox(box, 0).bounds();
            } else {
                // Lanes are filled from the first on, so the first empty one ends the children.
                for (int k = 0; k < 4 && m_nodes[child].child[k] != DT_BoxTreeNode::None; ++k)
                    bounds.add(GetBox(m_nodes[child], k));
            }
            SetBox(m_nodes[i], lane, bounds);
        }
    m_rootBox = DT_CenterBox::of(all.minimum(), all.maximum());
    BuildSlabs();
}

void DT_Complex::GetBBox(const DT_Placement& placement, const DT_Margin& margin, DT_BBox& box) const {
    const DT_Vec3 center = placement.apply(m_rootBox.center);
    for (int i = 0; i < 3; ++i) {
        double half = 0;
        // Each axis of the box adds its share regardless of sign. Extents of 1 and 1 turned by 45
        // degrees in their plane give about 0.707 + 0.707 = 1.414.
        for (int j = 0; j < 3; ++j) half += std::abs(placement.basis[i][j]) * m_rootBox.extent[j];
        box.min(i) = center[i] - half;
        box.max(i) = center[i] + half;
    }
    margin.grow(box, placement);
}
