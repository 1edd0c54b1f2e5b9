#include "platform/Process.h"

#include <unistd.h>

namespace platform {

std::uint32_t GetProcessId() {
    return std::uint32_t(getpid());
}

std::uint32_t GetThreadId() {
    return std::uint32_t(gettid());
}

} // namespace platform
