#pragma once
#include "misc/src/qxstring.h"

#include <vector>

namespace platform {

std::uint32_t GetProcessId();
std::uint32_t GetThreadId(); // of the calling thread, as the system numbers it

// Runs a program to its end. False when it can't be started.
bool RunProgram(const misc::qxstring& path, const std::vector<std::string>& arguments);

std::string GetEnvironmentText(const char* name); // empty when there is none

} // namespace platform
