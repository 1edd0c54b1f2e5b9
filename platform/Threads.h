#pragma once
#include "misc/src/qxstring.h"

// The calling thread's share of the processor. Ordinary users may always go back to normal.
namespace platform {

int GetThreadPriority(); // 0 normal, less below, more for real-time threads
bool SetThreadPriority(int priority);
// Beginning twice and ending what hasn't begun fail with an error code of their own.
bool BeginBackgroundMode();
bool EndBackgroundMode();
bool IsInBackgroundMode();

void SetThreadName(const misc::qxstring& name); // for debuggers; they see 15 bytes of it
std::uint32_t GetProcessorsCount();

} // namespace platform
