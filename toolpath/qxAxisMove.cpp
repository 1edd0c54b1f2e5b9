/*
 * Implements copying and comparison of a machine move, and the doubly linked list that stores such
 * moves in pool memory. MakeNode builds a node completely before Link enters it, so a failed
 * insertion leaves the list as it was. Erase unlinks a node, destroys it and frees its memory, and
 * Clear and list assignment rely on it. A null position stands for the end of the list.
 */
#include "toolpath/qxAxisMove.h"

#include "geometry/core/qxcadcamException.h"
#include "misc/src/NumberText.h"

#include <algorithm>
#include <cmath>

// The copy constructors come through here as well, so a new field has to be added here or copies
// lose it.
qxAxisMove& qxAxisMove::operator=(const qxAxisMove& other) {
    if (this == &other) return *this;
    mAxisValues.Resize(other.mAxisValues.GetCount(), other.mAxisValues.begin());
    mValue1 = other.mValue1;
    mValue2 = other.mValue2;
    mValue3 = other.mValue3;
    mFlag1 = other.mFlag1;
    mFlag2 = other.mFlag2;
    mFlag3 = other.mFlag3;
    mNumber = other.mNumber;
    SetAttributes(other.GetAttributes());
    SetText1(other.GetText1());
    SetText2(other.GetText2());
    return *this;
}

auto qxAxisMove::GetAttributes() const -> const Attributes& {
    // This shared empty list is never destroyed, so the reference stays valid even while static
    // objects are torn down.
    static const Attributes& none = *new Attributes;
    return mAttributes ? *mAttributes : none;
}

void qxAxisMove::SetAttributes(const Attributes& attributes) {
    // The copy is made before the old list is released, so a move's own attributes may be passed
    // in.
    mAttributes = attributes.empty() ? nullptr : std::make_unique<Attributes>(attributes);
}

void qxAxisMove::SetText(std::unique_ptr<qxstring>& target, const qxstring& text) {
    target = text.IsEmpty() ? nullptr : std::make_unique<qxstring>(text);
}

void qxAxisMove::SetAxisCount(std::uint16_t count) {
    if (count == 0) return;
    mAxisValues.Resize(count);
    std::fill(mAxisValues.begin(), mAxisValues.end(), 0.f);
}

qxstring qxAxisMove::AxisValuesToString() const {
    qxstring text = u"[";
    std::uint64_t index = 0;
    for (const float value : mAxisValues)
        text += misc::ToString(index++) + u":" + misc::ToString(double(value), 3) + u", ";
    return text + u"]";
}

bool qxAxisMove::operator==(const qxAxisMove& other) const {
    if (this == &other) return true;
    const auto areNear = [](float a, float b) {
        // The tolerance is absolute. Above 16, neighbouring floats are already about 2e-6 apart,
        // so only identical values pass.
        constexpr float tolerance = 1e-6f;
        return std::abs(a - b) <= tolerance;
    };
    const Attributes &own = GetAttributes(), &others = other.GetAttributes();
    return GetText1() == other.GetText1() && GetText2() == other.GetText2() &&
           std::equal(own.begin(), own.end(), others.begin(), others.end(),
                      [](const auto& a, const auto& b) { return AreEqual(*a, *b); }) &&
           std::equal(mAxisValues.begin(), mAxisValues.end(), other.mAxisValues.begin(),
                      other.mAxisValues.end(), areNear) &&
           mFlag1 == other.mFlag1 && mFlag2 == other.mFlag2 && mValue1 == other.mValue1 &&
           mValue2 == other.mValue2 && mValue3 == other.mValue3 && mNumber == other.mNumber &&
           mFlag3 == other.mFlag3;
}

qxMemoryPoolList& qxMemoryPoolList::operator=(const qxMemoryPoolList& other) {
    // Without this test Clear would destroy the very nodes that are to be copied.
    if (this == &other) return *this;
    Clear();
    for (const Node* node = other.mHead; node; node = node->next) PushBack(node->move);
    return *this;
}

// The record exists before the list knows of it.
template<class... Arguments> auto qxMemoryPoolList::MakeNode(Arguments&... arguments) -> Node* {
    void* const memory = mPool->Alloc(NodeSize);
    try {
        return new (memory) Node{nullptr, nullptr, qxAxisMove(arguments...)};
    } catch (...) {
        mPool->Free(memory);
        throw;
    }
}

qxAxisMove& qxMemoryPoolList::Link(Node* node, Node* positionOrNull) {
    // When N goes before B in A-B, N takes A as its previous node, then A and B are pointed at N.
    // B's previous pointer has to be read before it is overwritten. Where a neighbour is missing,
    // mHead or mTail is set instead.
    node->next = positionOrNull;
    node->previous = positionOrNull ? positionOrNull->previous : mTail;
    (node->previous ? node->previous->next : mHead) = node;
    (positionOrNull ? positionOrNull->previous : mTail) = node;
    ++mCount;
    return node->move;
}

void qxMemoryPoolList::CheckAxisCount(std::uint16_t count) const {
    constexpr std::uint32_t invalidNumberOfAxes = 2156;
    // The first move stands for all, and an empty list takes any count. Insert and PushBack don't
    // make this test.
    if (mHead && mHead->move.GetAxisValues().GetCount() != count)
        throw qxcadcamException(invalidNumberOfAxes);
}

qxAxisMove& qxMemoryPoolList::PushBackChecked(const qxAxisMove& move) {
    CheckAxisCount(move.GetAxisValues().GetCount());
    Node* const node = MakeNode(qxAxisMove::Registry::Instance());
    try {
        node->move = move;
    } catch (...) {
        // The node isn't linked yet, so Clear would never reach it; it has to be destroyed and
        // freed here.
        node->~Node();
        mPool->Free(node);
        throw;
    }
    return Link(node, nullptr);
}

qxAxisMove& qxMemoryPoolList::Insert(Node* positionOrNull, const qxAxisMove& move) {
    if (positionOrNull && mCount == 0) throw misc::qxException(0, u"Invalide iterator!");
    return Link(MakeNode(move), positionOrNull);
}

auto qxMemoryPoolList::Erase(Node* position) -> Node* {
    if (!position)
        throw misc::qxException(0, u"qxMemoryPoolList::const_iterator will run out of scope (operator ++)");
    // Kept because the node's memory is given back before the return. It is null after the last
    // node.
    Node* const next = position->next;
    (position->previous ? position->previous->next : mHead) = next;
    (next ? next->previous : mTail) = position->previous;
    --mCount;
    position->~Node();
    mPool->Free(position);
    return next;
}

void qxMemoryPoolList::Clear() {
    while (mHead) Erase(mHead);
}

bool qxMemoryPoolList::operator==(const qxMemoryPoolList& other) const {
    // With equal counts the loop needs to test only a, since b ends at the same step.
    if (mCount != other.mCount) return false;
    for (const Node *a = mHead, *b = other.mHead; a; a = a->next, b = b->next)
        if (!(a->move == b->move)) return false;
    return true;
}
