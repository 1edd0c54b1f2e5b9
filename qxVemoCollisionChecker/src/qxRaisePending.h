#pragma once
#include "misc/src/qxException.h"

// For what the library can't do yet: a plain text for the host, and never an answer.
[[noreturn]] inline void qxRaisePending(const char16_t* text) {
    throw misc::qxException(0, text);
}
