#pragma once
#include <cstddef>
#include <cstdint>

// Where bytes go to and come from.
class qxBinStream {
public:
    qxBinStream() = default;
    qxBinStream(const qxBinStream&) = default;
    qxBinStream& operator=(const qxBinStream&) = default;
    virtual void* GetStreamBuffer() { return nullptr; } // the object that holds the bytes
    virtual std::uint64_t GetSize() { return 0; }
    virtual ~qxBinStream() = default;
};

namespace misc {

class qxBinInputStream : public virtual qxBinStream {
public:
    // The size says how many bytes are wanted, and afterwards how many came.
    virtual void Read(void* buffer, std::size_t& size) = 0;
    virtual void Read(void* buffer, unsigned long long& size) {
        std::size_t count = size;
        Read(buffer, count);
        size = count;
    }
};

class qxBinOutputStream : public virtual qxBinStream {
public:
    virtual void Write(const void* buffer, std::size_t& size) = 0;
    virtual void Flush() {}
};

class qxBinIOStream : public qxBinInputStream, public qxBinOutputStream {};

// One whose position can be set.
class qxPresetIOStream : public qxBinIOStream {
public:
    virtual std::uint64_t Seek(const std::size_t& position) = 0; // returns the size
};

} // namespace misc
