/*
 * Wraps the dynamic loader: libraries are opened, searched for symbols and closed by their
 * handles. LoadLibrary tries its places in turn and stops at the first success. A failure takes
 * the loader's own text along, which has to be fetched before another loader call replaces it.
 */
#include "platform/Libraries.h"

#include "platform/Errors.h"
#include "platform/Paths.h"

#include <dlfcn.h>

namespace platform {
namespace {

// Keeps the slash: "/opt/app/run" gives "/opt/app/". Without a slash the result is empty.
std::string FolderOf(const std::string& path) {
    return path.substr(0, path.rfind('/') + 1);
}

void* Open(const std::string& path) {
    // ToNative gives an empty path for names on a drive; those don't get to the loader. RTLD_NOW
    // makes unresolved symbols fail here rather than at their first call.
    return path.empty() ? nullptr : dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL);
}

void SetLastErrorFromLoader(ErrorCode code) {
    // Null when the loader wasn't asked, as for an empty path; the code's general text applies
    // then.
    const char* const text = dlerror();
    SetLastError(code, text ? misc::qxstring(text) + u"\r\n" : misc::qxstring());
}

} // namespace

void* LoadLibrary(const misc::qxstring& path) {
    const bool isBareName = path.Text().find_first_of(u"\\/") == std::u16string::npos;
    void* library = nullptr;
    if (isBareName && !path.IsEmpty()) {
        const std::string name = misc::ToAnsi(path);
        Dl_info self;
        library = Open(FolderOf(ToNative(GetExecutablePath())) + name);
        // The address of this very function tells which file holds this code.
        if (!library && dladdr(reinterpret_cast<void*>(&LoadLibrary), &self))
            library = Open(FolderOf(self.dli_fname) + name);
        if (!library) library = Open(name);
    } else {
        library = Open(ToNative(path));
    }
    if (!library) SetLastErrorFromLoader(ErrorModuleNotFound);
    return library;
}

Function FindSymbol(void* library, const char* name) {
    // For a null handle dlsym would search the whole program instead of failing.
    void* const symbol = library ? dlsym(library, name) : nullptr;
    if (!symbol) SetLastErrorFromLoader(ErrorSymbolNotFound);
    return reinterpret_cast<Function>(symbol);
}

bool FreeLibrary(void* library) {
    if (library && dlclose(library) == 0) return true;
    SetLastError(ErrorInvalidHandle);
    return false;
}

} // namespace platform
