#pragma once
#include "misc/src/qxMemory.h"
#include "toolpath/ExtendedMoveAttributes.h"

#include <memory>

// A machine position: a value for each axis, and what travels with it. There are very many of them, so texts
// and attributes take memory only when there are any.
class qxAxisMove {
public:
    using Attributes = std::list<misc::qxAutoPointer<qxExtendedMoveAttribute>>;
    using Registry = misc::qxThreadMemoryRegistry;

    qxAxisMove() = default;
    explicit qxAxisMove(std::uint16_t axisCount) { SetAxisCount(axisCount); }
    explicit qxAxisMove(Registry& registry) : mAxisValues(registry.GetThreadHeap()) {}
    qxAxisMove(const qxAxisMove& other) { *this = other; }
    qxAxisMove(const qxAxisMove& other, Registry& registry) : qxAxisMove(registry) { *this = other; }
    qxAxisMove& operator=(const qxAxisMove&);

    qxstring GetText1() const { return mText1 ? *mText1 : qxstring(); }
    qxstring GetText2() const { return mText2 ? *mText2 : qxstring(); }
    const misc::qxHeapArray& GetAxisValues() const { return mAxisValues; }
    bool GetFlag1() const { return mFlag1; }
    bool GetFlag2() const { return mFlag2; }
    bool GetFlag3() const { return mFlag3; }
    float GetValue1() const { return mValue1; }
    float GetValue2() const { return mValue2; }
    float GetValue3() const { return mValue3; }
    std::uint32_t GetNumber() const { return mNumber; }
    const Attributes& GetAttributes() const;

    void SetText1(const qxstring& text) { SetText(mText1, text); }
    void SetText2(const qxstring& text) { SetText(mText2, text); }
    void SetAxisCount(std::uint16_t count); // with values of 0; a count of 0 changes nothing
    void SetFlag1(bool flag) { mFlag1 = flag; }
    void SetFlag2(bool flag) { mFlag2 = flag; }
    void SetFlag3(bool flag) { mFlag3 = flag; }
    void SetValue1(float value) { mValue1 = value; }
    void SetValue2(float value) { mValue2 = value; }
    void SetValue3(float value) { mValue3 = value; }
    void SetNumber(std::uint32_t number) { mNumber = number; }
    void SetAttributes(const Attributes&);

    qxstring AxisValuesToString() const;
    bool operator==(const qxAxisMove&) const; // axis values nearly, all else exactly

private:
    static void SetText(std::unique_ptr<qxstring>& target, const qxstring& text);

    std::unique_ptr<qxstring> mText1, mText2;
    misc::qxHeapArray mAxisValues;
    bool mFlag1 = false, mFlag2 = false;
    float mValue1 = 0, mValue2 = 0, mValue3 = 0;
    std::uint32_t mNumber = 0;
    bool mFlag3 = false;
    std::unique_ptr<Attributes> mAttributes;
};
using qxMachineMove = qxAxisMove;

// Moves with the same number of axes, in nodes from a pool of the thread that made the list.
class qxMemoryPoolList {
public:
    struct Node {
        Node* next;
        Node* previous;
        qxAxisMove move;
    };

    qxMemoryPoolList() = default;
    qxMemoryPoolList(const qxMemoryPoolList& other) { *this = other; }
    qxMemoryPoolList& operator=(const qxMemoryPoolList&);
    ~qxMemoryPoolList() { Clear(); }

    Node* GetHead() const { return mHead; }
    Node* GetTail() const { return mTail; }
    std::uint64_t GetCount() const { return mCount; }
    qxAxisMove& PushBack(const qxAxisMove& move = {}) { return Insert(nullptr, move); }
    qxAxisMove& PushBackChecked(const qxAxisMove&); // throws for another number of axes
    void CheckAxisCount(std::uint16_t count) const;
    qxAxisMove& Insert(Node* positionOrNull, const qxAxisMove&); // before the position, or at the end
    Node* Erase(Node* position);                                 // returns the one after it
    void Clear();
    bool operator==(const qxMemoryPoolList&) const;

private:
    static constexpr std::uint64_t NodeSize = 104;
    static_assert(sizeof(Node) <= NodeSize);
    template<class... Arguments> Node* MakeNode(Arguments&...);
    qxAxisMove& Link(Node* node, Node* positionOrNull);

    misc::qxAutoPointer<misc::qxMemoryPool> mPool = qxAxisMove::Registry::Instance().GetThreadPool(NodeSize);
    Node* mHead = nullptr;
    Node* mTail = nullptr;
    std::uint64_t mCount = 0;
};
