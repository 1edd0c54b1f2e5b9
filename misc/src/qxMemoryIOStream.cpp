/*
 * Keeps bytes in one heap block that grows in whole steps, or works directly on a caller's block,
 * which can't grow. Read, Write and Seek share mCurrent, and the position is its distance from
 * mBuffer, so code that replaces mBuffer must set mCurrent too. Assignment, Attach, Detach and the
 * destructor drop the old state through Release, where mAttached decides whether the block is
 * freed.
 */
#include "misc/src/qxMemoryIOStream.h"

#include "misc/src/qxException.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

namespace misc {
namespace {

std::byte* Reallocate(std::byte* buffer, std::uint64_t size) {
    // realloc with 0 bytes may return null without being out of memory, so at least 1 is
    // requested. After a real failure the old block is still valid and stays with its owner.
    auto* fresh = static_cast<std::byte*>(std::realloc(buffer, std::max<std::size_t>(size, 1)));
    if (!fresh) throw qxMemoryException::OfAllocation(size);
    return fresh;
}

void CheckIncreaseStep(std::size_t step) {
    if (step == 0) throw qxException(0, "mIncreaseStep should be greater than zero");
}

} // namespace

qxMemoryIOStream::qxMemoryIOStream(const std::size_t& increaseStep) : mIncreaseStep(increaseStep) {
    CheckIncreaseStep(increaseStep);
    mBuffer = mCurrent = Reallocate(nullptr, increaseStep);
    mCapacity = increaseStep;
}

qxMemoryIOStream::qxMemoryIOStream(const qxMemoryIOStream& other)
    : qxBinStream(other), qxPresetIOStream(other) {
    *this = other;
}

qxMemoryIOStream& qxMemoryIOStream::operator=(const qxMemoryIOStream& other) {
    if (this == &other) return *this;
    Release();
    mIncreaseStep = other.mIncreaseStep;
    if (!other.mBuffer) return *this;
    // The copy gets the full capacity, but its position is at the start, wherever the other's was.
    mBuffer = mCurrent = Reallocate(nullptr, other.mCapacity);
    mCapacity = other.mCapacity;
    mSize = other.mSize;
    std::memcpy(mBuffer, other.mBuffer, mSize);
    return *this;
}

qxMemoryIOStream::~qxMemoryIOStream() {
    Release();
}

void qxMemoryIOStream::Release() {
    if (!mAttached) std::free(mBuffer);
    mBuffer = mCurrent = nullptr;
    mIncreaseStep = mSize = mCapacity = 0;
    mAttached = false;
}

void qxMemoryIOStream::Read(void* buffer, std::size_t& size) {
    size = std::min(size, std::size_t(mSize - GetPosition()));
    if (size == 0) return;
    std::memcpy(buffer, mCurrent, size);
    mCurrent += size;
}

std::uint64_t qxMemoryIOStream::Seek(const std::size_t& position) {
    if (position > mSize) throw qxIdxRangeException<std::uint64_t>(mSize - 1, position);
    mCurrent = mBuffer + position;
    return mSize;
}

std::uint64_t qxMemoryIOStream::Attach(void* buffer, std::size_t& size) {
    Release();
    if (!buffer) throw qxMemoryException::OfAllocation(size);
    mBuffer = mCurrent = static_cast<std::byte*>(buffer);
    mIncreaseStep = mSize = mCapacity = size;
    mAttached = true;
    return size;
}

void qxMemoryIOStream::Detach() {
    if (!mAttached) return;
    // Release sets the step to 0, so it has to be carried across.
    const auto step = mIncreaseStep;
    Release();
    mIncreaseStep = step;
}

std::uint64_t qxMemoryIOStream::SetIncreaseStep(const std::size_t& step) {
    CheckIncreaseStep(step);
    return mIncreaseStep = step;
}

void qxMemoryIOStream::Write(const void* buffer, std::size_t& size) {
    if (size == 0) return;
    const auto remaining = mCapacity - GetPosition();
    if (size > remaining) {
        if (mAttached)
            throw qxException(0, "qxMemoryIOStream::Write -> Attempt to write beyond attached memory!");
        Grow(size - remaining);
    }
    std::memcpy(mCurrent, buffer, size);
    mCurrent += size;
    // Overwriting in the middle keeps the size: 3 bytes written at position 4 of 10 leave it at
    // 10.
    mSize = std::max(mSize, GetPosition());
}

void qxMemoryIOStream::Grow(std::uint64_t shortfall) {
    // Attaching no bytes, and copying such a stream, leaves a step of 0.
    if (mIncreaseStep == 0) mIncreaseStep = qxMemoryIOStream().mIncreaseStep;
    // One step more than the quotient always covers the remainder: 5000 bytes into an empty stream
    // with a step of 2048 need 5000 / 2048 + 1 = 3 steps, 6144 bytes.
    const auto capacity = mCapacity + (shortfall / mIncreaseStep + 1) * mIncreaseStep;
    // Taken before the block may move, since mCurrent points into the old one.
    const auto position = GetPosition();
    mBuffer = Reallocate(mBuffer, capacity);
    mCurrent = mBuffer + position;
    mCapacity = capacity;
}

} // namespace misc
