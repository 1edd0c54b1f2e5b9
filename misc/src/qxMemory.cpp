#include "misc/src/qxMemory.h"

#include "misc/src/qxException.h"

#include <algorithm>
#include <new>

namespace misc {

constexpr std::align_val_t ArenaAlignment{4096};

void* qxMemoryHeap::Allocate(std::size_t size) {
    const std::lock_guard guard(mLock);
    return mHeap.allocate(size);
}
void qxMemoryHeap::Free(void* memory, std::size_t size) {
    const std::lock_guard guard(mLock);
    mHeap.deallocate(memory, size);
}

qxMemoryPool::qxMemoryPool(std::uint64_t nodeSize, std::uint64_t arenaSize)
    : mNodeSize(nodeSize), mNodesPerArena(nodeSize ? arenaSize / nodeSize : 0) {
    if (nodeSize < sizeof(void*) || mNodesPerArena == 0) throw qxException(0, u"Failed to allocate memory");
}

qxMemoryPool::~qxMemoryPool() {
    for (const qxMemoryArena& arena : mArenas) ::operator delete(arena.base, ArenaAlignment);
}

static void*& NextOf(void* freeNode) {
    return *static_cast<void**>(freeNode);
}

void* qxMemoryPool::Alloc(std::uint64_t size) {
    if (size > mNodeSize) throw qxException(0, u"Allocation request size too big");
    const std::lock_guard guard(mLock);
    const auto hasRoom = [](const qxMemoryArena& arena) { return arena.freeHead != nullptr; };
    if (mCurrent == mArenas.end() || !hasRoom(*mCurrent))
        mCurrent = std::find_if(mArenas.begin(), mArenas.end(), hasRoom);
    if (mCurrent == mArenas.end()) {
        void* const base = ::operator new(mNodeSize* mNodesPerArena, ArenaAlignment, std::nothrow);
        if (!base) throw qxException(0, u"Failed to allocate memory");
        mCurrent = mArenas.insert(mArenas.end(), {static_cast<char*>(base), 0, nullptr});
        for (std::uint64_t i = mNodesPerArena; i-- > 0;) {
            void* const node = mCurrent->base + i * mNodeSize;
            NextOf(node) = mCurrent->freeHead;
            mCurrent->freeHead = node;
        }
    }
    void* const node = mCurrent->freeHead;
    mCurrent->freeHead = NextOf(node);
    ++mCurrent->used;
    return node;
}

bool qxMemoryPool::IsIn(const qxMemoryArena& arena, const void* node) const {
    const auto address = reinterpret_cast<std::uintptr_t>(node),
               base = reinterpret_cast<std::uintptr_t>(arena.base);
    return address >= base && address + mNodeSize <= base + mNodeSize * mNodesPerArena;
}

void qxMemoryPool::Free(void* node) {
    if (!node) return;
    const std::lock_guard guard(mLock);
    auto arena = mCurrent;
    if (arena == mArenas.end() || !IsIn(*arena, node))
        arena = std::find_if(mArenas.begin(), mArenas.end(),
                             [&](const qxMemoryArena& a) { return IsIn(a, node); });
    if (arena == mArenas.end())
        throw qxException(0, u"qxMemoryPool::Free: Node not allocated by one of our arenas");
    NextOf(node) = arena->freeHead;
    arena->freeHead = node;
    mCurrent = arena;
    if (--arena->used > 0 || mArenas.size() == 1) return;
    ::operator delete(arena->base, ArenaAlignment);
    mArenas.erase(arena);
    mCurrent = mArenas.end();
}

std::size_t qxMemoryPool::GetArenasCount() const {
    const std::lock_guard guard(mLock);
    return mArenas.size();
}

thread_local constinit qxThreadMemoryRegistry::qxThreadMemorySlot* qxThreadMemoryRegistry::threadSlot =
    nullptr;

qxThreadMemoryRegistry& qxThreadMemoryRegistry::Instance() {
    static qxThreadMemoryRegistry& registry =
        *new qxThreadMemoryRegistry; // late destructors give memory back
    return registry;
}

// The caller holds the lock.
auto qxThreadMemoryRegistry::GetThreadSlot() -> qxThreadMemorySlot& {
    static thread_local struct AtThreadEnd {
        ~AtThreadEnd() { Instance().ReleaseThread(); }
    } atThreadEnd;
    if (!threadSlot) threadSlot = &mSlots.emplace_back();
    return *threadSlot;
}

qxAutoPointer<qxMemoryHeap> qxThreadMemoryRegistry::GetThreadHeap() {
    const std::lock_guard guard(mLock);
    qxThreadMemorySlot& slot = GetThreadSlot();
    if (!slot.heap) slot.heap = MakeAuto<qxMemoryHeap>();
    return slot.heap;
}

qxAutoPointer<qxMemoryPool> qxThreadMemoryRegistry::GetThreadPool(std::uint64_t nodeSize) {
    constexpr std::uint64_t arenaSize = 0x40000;
    const std::lock_guard guard(mLock);
    auto& pools = GetThreadSlot().pools;
    for (const auto& pool : pools)
        if (pool->GetNodeSize() == nodeSize) return pool;
    return pools.emplace_back(MakeAuto<qxMemoryPool>(nodeSize, arenaSize));
}

void qxThreadMemoryRegistry::ReleaseThread() {
    const std::lock_guard guard(mLock);
    mSlots.remove_if([](const qxThreadMemorySlot& slot) { return &slot == threadSlot; });
    threadSlot = nullptr;
}

void qxHeapArray::Resize(std::uint16_t count, const float* sourceOrNull) {
    if (count != mCount) {
        Release();
        if (count > 0) {
            const std::size_t size = count * sizeof(float);
            mElements = static_cast<float*>(mHeap ? mHeap->Allocate(size) : ::operator new(size));
            mCount = count;
            std::fill(begin(), end(), 0.f);
        }
    }
    if (sourceOrNull) std::copy_n(sourceOrNull, mCount, mElements);
}

void qxHeapArray::Release() {
    if (mHeap && mElements)
        mHeap->Free(mElements, mCount * sizeof(float));
    else
        ::operator delete(mElements);
    mElements = nullptr;
    mCount = 0;
}

} // namespace misc
