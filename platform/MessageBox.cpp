/*
 * Shows a message through the host's hook, or prints it when there is none. One lock guards the
 * hook, which may be set and used from different threads.
 */
#include "platform/MessageBox.h"

#include <cstdio>
#include <mutex>

namespace platform {

static std::mutex& GetLock() {
    // Deliberately not destroyed, so that messages still work while the program's static objects
    // are being destroyed.
    static std::mutex& lock = *new std::mutex;
    return lock;
}
static MessageBoxHook& GetHook() {
    static MessageBoxHook& hook = *new MessageBoxHook;
    return hook;
}

void SetMessageBoxHook(MessageBoxHook hook) {
    const std::lock_guard guard(GetLock());
    GetHook() = std::move(hook);
}

int ShowMessageBox(const misc::qxstring& text, const misc::qxstring& caption, int style) {
    // The hook is copied under the lock and called without it, so it may show another message or
    // replace itself without a deadlock.
    MessageBoxHook hook;
    {
        const std::lock_guard guard(GetLock());
        hook = GetHook();
    }
    if (hook) return hook(text, caption, style);
    std::fprintf(stderr, "%s\n%s\n", misc::ToAnsi(caption).c_str(), misc::ToAnsi(text).c_str());
    return MessageOk;
}

} // namespace platform
