#pragma once
#include "misc/src/qxAutoPointer.h"

#include <cstddef>
#include <cstdint>
#include <list>
#include <memory_resource>
#include <mutex>
#include <vector>

// Memory for many small records. Each thread takes it from a heap and from pools of its own; any thread may
// give it back.
namespace misc {

class qxMemoryHeap {
public:
    void* Allocate(std::size_t size);
    void Free(void* memory, std::size_t size);

private:
    std::mutex mLock;
    std::pmr::unsynchronized_pool_resource mHeap;
};

// Nodes of one size, without headers, from large blocks.
class qxMemoryPool {
public:
    qxMemoryPool(std::uint64_t nodeSize, std::uint64_t arenaSize);
    ~qxMemoryPool();
    qxMemoryPool(const qxMemoryPool&) = delete;
    qxMemoryPool& operator=(const qxMemoryPool&) = delete;

    void* Alloc(std::uint64_t size); // throws when a node is smaller
    void Free(void* node);           // throws for one of another pool
    std::uint64_t GetNodeSize() const { return mNodeSize; }
    std::size_t GetArenasCount() const;

private:
    struct qxMemoryArena {
        char* base;
        std::uint64_t used;
        void* freeHead; // each free node begins with the address of the next
    };
    using Arenas = std::list<qxMemoryArena>;
    bool IsIn(const qxMemoryArena&, const void* node) const;

    std::uint64_t mNodeSize, mNodesPerArena;
    mutable std::mutex mLock;
    Arenas mArenas;
    Arenas::iterator mCurrent = mArenas.end(); // served last
};

class qxThreadMemoryRegistry {
public:
    static qxThreadMemoryRegistry& Instance();
    // Of the calling thread, made when it first asks. They outlive the thread as long as anybody holds them.
    qxAutoPointer<qxMemoryHeap> GetThreadHeap();
    qxAutoPointer<qxMemoryPool> GetThreadPool(std::uint64_t nodeSize);
    void ReleaseThread();

private:
    struct qxThreadMemorySlot {
        qxAutoPointer<qxMemoryHeap> heap;
        std::vector<qxAutoPointer<qxMemoryPool>> pools;
    };
    qxThreadMemorySlot& GetThreadSlot();

    static thread_local qxThreadMemorySlot* threadSlot;
    std::mutex mLock;
    std::list<qxThreadMemorySlot> mSlots;
};

// Up to 65,535 numbers, from a heap or, without one, from where all memory comes.
class qxHeapArray {
public:
    explicit qxHeapArray(const qxAutoPointer<qxMemoryHeap>& heap = {}) : mHeap(heap) {}
    ~qxHeapArray() { Release(); }
    qxHeapArray(const qxHeapArray&) = delete;
    qxHeapArray& operator=(const qxHeapArray&) = delete;

    // An unchanged count keeps the elements, another one makes them 0. Then those of the source are copied.
    void Resize(std::uint16_t count, const float* sourceOrNull = nullptr);
    std::uint16_t GetCount() const { return mCount; }
    float* begin() const { return mElements; }
    float* end() const { return mElements + mCount; }

private:
    void Release();

    qxAutoPointer<qxMemoryHeap> mHeap;
    float* mElements = nullptr;
    std::uint16_t mCount = 0;
};

} // namespace misc
