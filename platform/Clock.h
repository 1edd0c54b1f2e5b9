#pragma once
#include <cstdint>
#include <ctime>

namespace platform {

std::tm GetLocalTime();
std::uint64_t GetMilliseconds(); // since 1601 UTC

} // namespace platform
