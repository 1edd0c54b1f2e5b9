#pragma once
#include "misc/src/qxstring.h"

// Libraries that are loaded while the program runs. Failures give null and set the thread's last error.
namespace platform {

using Function = void (*)();

// A bare name is looked for beside the program, beside this library, and then wherever the system looks.
void* LoadLibrary(const misc::qxstring& path);
Function FindSymbol(void* library, const char* name);
bool FreeLibrary(void* library);

} // namespace platform
