#pragma once
#include <atomic>
#include <cstdint>

// Operations on a 32-bit word that threads share, each with a full barrier.
namespace misc {

// Stores the value when the word equals the comparand; returns what the word held before.
inline std::uint32_t AtomicCompareExchange32(std::uint32_t& word, std::uint32_t value,
                                             std::uint32_t comparand) {
    std::atomic_ref(word).compare_exchange_strong(comparand, value);
    return comparand;
}

// These two return what the word held before.
inline std::uint32_t AtomicExchange32(std::uint32_t& word, std::uint32_t value) {
    return std::atomic_ref(word).exchange(value);
}
inline std::uint32_t AtomicAdd32(std::uint32_t& word, std::uint32_t value) {
    return std::atomic_ref(word).fetch_add(value);
}

// These two return the new value.
inline std::uint32_t AtomicIncrement32(std::uint32_t& word) {
    return AtomicAdd32(word, 1) + 1;
}
inline std::uint32_t AtomicDecrement32(std::uint32_t& word) {
    return AtomicAdd32(word, std::uint32_t(-1)) - 1;
}

// Gives up the rest of the time slice.
void YieldThread();

} // namespace misc
