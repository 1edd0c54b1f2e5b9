#pragma once
#include "misc/src/qxBinStream.h"

namespace misc {

// Bytes in memory, with one position for reading and writing. It grows in steps, or works on memory of the
// caller, which has to outlive that use.
class qxMemoryIOStream : public qxPresetIOStream {
public:
    qxMemoryIOStream() = default;
    explicit qxMemoryIOStream(const std::size_t& increaseStep);
    qxMemoryIOStream(const qxMemoryIOStream&); // a copy owns its bytes
    qxMemoryIOStream& operator=(const qxMemoryIOStream&);
    ~qxMemoryIOStream() override;

    void* GetStreamBuffer() override { return mBuffer; }
    std::uint64_t GetSize() override { return mSize; }
    using qxBinInputStream::Read;
    void Read(void* buffer, std::size_t& size) override; // delivers 0 bytes at the end
    std::uint64_t Seek(const std::size_t& position) override;
    virtual std::uint64_t GetPosition() const { return std::uint64_t(mCurrent - mBuffer); }
    virtual std::uint64_t Attach(void* buffer, std::size_t& size);
    void Write(const void* buffer, std::size_t& size) override;

    void Detach(); // forgets the caller's memory
    std::uint64_t SetIncreaseStep(const std::size_t& step);

private:
    void Release();
    void Grow(std::uint64_t shortfall);

    std::uint64_t mIncreaseStep = 2048;
    std::uint64_t mSize = 0;
    std::uint64_t mCapacity = 0;
    std::byte* mBuffer = nullptr;
    std::byte* mCurrent = nullptr;
    bool mAttached = false;
};

} // namespace misc
