#pragma once
#include "misc/src/qxstring.h"

#include <functional>

namespace platform {

constexpr int MessageOk = 1, MessageCancel = 2;

// A host can show messages its own way. Without a hook they go to the error output, and the answer is OK.
using MessageBoxHook =
    std::function<int(const misc::qxstring& text, const misc::qxstring& caption, int style)>;
void SetMessageBoxHook(MessageBoxHook);
int ShowMessageBox(const misc::qxstring& text, const misc::qxstring& caption, int style);

} // namespace platform
