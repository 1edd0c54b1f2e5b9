#pragma once
#include "platform/DebugOutput.h"

namespace cadcam {

// For whoever debugs a host whose profiles come out odd.
inline void WriteProfileWarning(const std::string& function, const std::string& text) {
    platform::WriteDebugOutput(function + ":\t" + text + "\n");
}

} // namespace cadcam
