/*
 * Prints printf-style text to stderr unchanged, so a format that wants a line break must bring it.
 */
#include "collision/contact/ProfErrors.h"

#include <cstdarg>
#include <cstdio>

namespace prof {

void Diagnose(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    std::vfprintf(stderr, format, arguments);
    va_end(arguments);
}

} // namespace prof
