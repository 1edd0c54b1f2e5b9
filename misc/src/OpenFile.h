#pragma once
#include "misc/src/qxstring.h"

#include <cstdio>

namespace misc {

// The mode is that of std::fopen, such as "rb"; null on failure.
std::FILE* OpenFile(const qxstring& path, const char* mode);

} // namespace misc
