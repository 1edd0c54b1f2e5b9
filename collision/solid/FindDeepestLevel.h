#pragma once
#include <cstdint>

namespace solid {

// The last of the levels, which get ever narrower, at which two objects still collide; -1 when they don't at
// the first. That seldom changes much between two checks, so the search starts where the last one ended.
template<class IsHit>
std::int32_t FindDeepestLevel(std::int32_t count, std::int32_t start, const IsHit& isHit) {
    if (count == 0) return -1;
    std::int32_t level = start;
    while (level >= 0 && !isHit(level)) --level;
    if (level == start)
        while (level + 1 < count && isHit(level + 1)) ++level;
    return level;
}

} // namespace solid
