#pragma once
#include "misc/src/qxstring.h"

#include <string>

// The library's paths have backslashes and UTF-16 units. Only this layer knows the system's own form.
namespace platform {

// The system's name of a file or folder. Names that don't exist as written are matched ignoring case,
// component by component, because callers lower-case folders. Paths on a drive name nothing: the result is
// empty, and opening it fails.
std::string ToNative(const misc::qxstring& path);
misc::qxstring FromNative(const std::string& path);

misc::qxstring GetExecutablePath(); // empty when the system doesn't tell
misc::qxstring GetCurrentFolder();
misc::qxstring GetTempFolder();
// Absolute, without links and dots. The path has to exist.
misc::qxstring GetCanonicalPath(const misc::qxstring& path);

} // namespace platform
