/*
 * Presents the moves in a row of children as one sequence and inserts moves into it. An iterator
 * holds a place among the children and, within that child, a place among its moves; at the end of
 * all, the second one is empty. Stepping forward and begin() use SkipEmpty, so that they don't
 * stop at the end of a child.
 */
#include "toolpath/qxMovesAccessor.h"

#include "misc/src/qxmiscException.h"
#include "toolpath/qxToolPath.h"

namespace cadcam {

template<class Child> auto qxMovesAccessor<Child>::iterator::operator++() -> iterator& {
    ++*mChild;
    SkipEmpty();
    return *this;
}

template<class Child> auto qxMovesAccessor<Child>::iterator::operator++(int) -> iterator {
    iterator before = *this;
    ++*this;
    return before;
}

template<class Child> auto qxMovesAccessor<Child>::iterator::operator--() -> iterator& {
    // Empty children are passed over, as their end is also their beginning. Nothing stops this
    // ahead of the first move, so begin() must not be decremented.
    const auto toPreviousChild = [this] { mChild = (*--mPosition)->end(); };
    if (!mChild) toPreviousChild();
    while (*mChild == (*mPosition)->begin()) toPreviousChild();
    --*mChild;
    return *this;
}

template<class Child> auto qxMovesAccessor<Child>::iterator::operator--(int) -> iterator {
    iterator before = *this;
    --*this;
    return before;
}

// From the end of a child to the next move, or to the end of all.
template<class Child> void qxMovesAccessor<Child>::iterator::SkipEmpty() {
    while (*mChild == (*mPosition)->end()) {
        if (++mPosition == mContainer->mChildren.end()) {
            mChild.reset();
            return;
        }
        mChild = (*mPosition)->begin();
    }
}

template<class Child> auto qxMovesAccessor<Child>::begin() const -> iterator {
    iterator first(*this, mChildren.begin());
    // Without children this position is the end already, and front() must not be called.
    if (mChildren.empty()) return first;
    first.mChild = mChildren.front()->begin();
    first.SkipEmpty();
    return first;
}

template<class Child>
auto qxMovesAccessor<Child>::Insert(const iterator& position, const qxCNCMovePtr& move) -> iterator {
    PrepareForInsertion();
    if (mChildren.empty()) throw qxmiscException(qxmiscException::NoContainer);
    iterator inserted = position;
    // The end has no child of its own, so the move goes behind the last one of the last child. At
    // the border between two children a position belongs to the later one, which then gets the
    // move.
    if (!position.mChild) {
        inserted = iterator(*this, std::prev(mChildren.end()));
        inserted.mChild = mChildren.back()->end();
    }
    inserted.mChild = (*inserted.mPosition)->Insert(*inserted.mChild, move);
    return inserted;
}

// The bodies of the template are in this file, so a type of child needs its line here to link.
template class qxMovesAccessor<qxTPPass>;
template class qxMovesAccessor<qxTPSlice>;
template class qxMovesAccessor<qxTPSection>;
template class qxMovesAccessor<qxTPSectionFit>;

} // namespace cadcam
