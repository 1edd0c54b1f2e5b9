#pragma once
#include "misc/src/qxstring.h"

#include <memory>

namespace platform {

// A block of memory with a name, which processes of the same user share. It exists as long as its creator
// holds it.
class SharedMemory {
public:
    static std::unique_ptr<SharedMemory> Create(const misc::qxstring& name,
                                                std::size_t size); // null on failure
    static std::unique_ptr<SharedMemory> Open(const misc::qxstring& name, std::size_t size);
    ~SharedMemory();
    SharedMemory(const SharedMemory&) = delete;
    SharedMemory& operator=(const SharedMemory&) = delete;
    void* GetData() const { return mData; }

private:
    SharedMemory(int file, void* data, std::size_t size, const std::string& ownName)
        : mFile(file), mData(data), mSize(size), mOwnName(ownName) {}
    static std::unique_ptr<SharedMemory> Map(int file, std::size_t size, const std::string& ownName);

    int mFile;
    void* mData;
    std::size_t mSize;
    std::string mOwnName; // empty for those who only open it
};

void SleepMilliseconds(std::uint32_t);

} // namespace platform
