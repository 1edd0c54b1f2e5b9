#pragma once
#include "misc/src/qxstring.h"

namespace misc {

// Libraries that are loaded while the program runs.
struct qxLibrary {
    using Function = void (*)();

    static void* Load(const qxstring& path); // throws when it can't
    static void* TryLoad(const qxstring& path);
    static Function GetSymbol(void* library, const char* name); // throws when there is none
    static bool FreeLibrary(void* library);
    static qxstring GetLastErrorText(); // of the calling thread's last failure
};

} // namespace misc
using misc::qxLibrary;
