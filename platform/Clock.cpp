#include "platform/Clock.h"

namespace platform {

std::tm GetLocalTime() {
    const std::time_t now = std::time(nullptr);
    std::tm result{};
    localtime_r(&now, &result);
    return result;
}

std::uint64_t GetMilliseconds() {
    constexpr std::uint64_t secondsFrom1601To1970 = 11644473600;
    timespec now;
    clock_gettime(CLOCK_REALTIME, &now);
    return (std::uint64_t(now.tv_sec) + secondsFrom1601To1970) * 1000 + std::uint64_t(now.tv_nsec) / 1000000;
}

} // namespace platform
