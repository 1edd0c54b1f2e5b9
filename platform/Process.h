#pragma once
#include <cstdint>

namespace platform {

std::uint32_t GetProcessId();
std::uint32_t GetThreadId(); // of the calling thread, as the system numbers it

} // namespace platform
