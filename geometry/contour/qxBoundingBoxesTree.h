#pragma once
#include "geometry/core/qxBoundingBox.h"

#include <utility>
#include <vector>

namespace cadcam {

// Whether a tree hands its elements out to be changed; their boxes must stay as they are.
struct qxBBoxTreeContainer {
    template<class Element> using Type = Element;
};
struct qxBBoxTreeConstContainer {
    template<class Element> using Type = const Element;
};

// Finds the elements whose boxes overlap a query box, without looking at the others. Built once; shares the
// elements with the caller. The nodes are one array: node 1 is the root, and node i has the children 2i and
// 2i + 1.
template<class Element, template<class> class Ptr, class Container> class qxBoundingBoxesTree {
public:
    using Reached = typename Container::template Type<Element>;
    using Elements = std::vector<Ptr<Element>>;
    using Box = std::remove_cvref_t<decltype(std::declval<const Element&>().GetBoundingBox())>;

    // Asked again at every node: it may change its box, or be done, while the search runs.
    class qxBoundingBoxTreeTraverserFunctor {
    public:
        virtual void Process(Reached&) = 0;
        virtual const Box& GetBox() const = 0;
        virtual bool IsDone() const { return false; }
        virtual ~qxBoundingBoxTreeTraverserFunctor() = default;
    };

    static constexpr std::size_t Root = 1;

    explicit qxBoundingBoxesTree(Elements elements = {}) : mElements(std::move(elements)) { BuildTree(); }
    const Elements& GetElements() const { return mElements; }
    const Box& GetBoundingBox() const { return mNodes[Root]; }

    // Elements come in their order.
    void Traverse(std::size_t node, qxBoundingBoxTreeTraverserFunctor& functor) const {
        const std::size_t firstLeaf = mNodes.size() / 2;
        while (node < mNodes.size()) {
            if (functor.IsDone() || !mNodes[node].IsInitialized() ||
                !Box::IsOverlapping(functor.GetBox(), mNodes[node], 0))
                return;
            if (node >= firstLeaf) return functor.Process(*mElements[node - firstLeaf]);
            Traverse(2 * node, functor);
            node = 2 * node + 1;
        }
    }

private:
    void BuildTree() {
        std::size_t size = 2;
        while (size < 2 * mElements.size()) size *= 2;
        mNodes.assign(size, Box());
        for (std::size_t i = 0; i < mElements.size(); ++i)
            mNodes[size / 2 + i] = std::as_const(*mElements[i]).GetBoundingBox();
        for (std::size_t i = size / 2 - 1; i >= Root; --i) {
            mNodes[i] = mNodes[2 * i];
            mNodes[i].Add(mNodes[2 * i + 1]);
        }
    }

    std::vector<Box> mNodes;
    Elements mElements;
};

} // namespace cadcam
