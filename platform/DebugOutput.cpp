#include "platform/DebugOutput.h"

#include <atomic>

namespace platform {

static std::atomic<DebugOutputListener> listener{nullptr};

void WriteDebugOutput(const misc::qxstring& text) {
    if (const DebugOutputListener current = listener) current(text);
}

void SetDebugOutputListener(DebugOutputListener newListener) {
    listener = newListener;
}

} // namespace platform
