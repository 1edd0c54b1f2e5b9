#include "misc/src/qxLibrary.h"

#include "misc/src/qxException.h"
#include "platform/Errors.h"
#include "platform/Libraries.h"

namespace misc {

void* qxLibrary::Load(const qxstring& path) {
    void* const library = TryLoad(path);
    if (!library)
        throw qxException(0, qxstring(u"The library \"") + path +
                                 u"\" could not be loaded!\nLast error message: " + GetLastErrorText());
    return library;
}

void* qxLibrary::TryLoad(const qxstring& path) {
    return platform::LoadLibrary(path);
}

auto qxLibrary::GetSymbol(void* library, const char* name) -> Function {
    const Function symbol = platform::FindSymbol(library, name);
    if (!symbol)
        throw qxException(0, qxstring(u"Symbol \"") + name +
                                 u"\" could not be loaded from the library!\nLast error message: " +
                                 GetLastErrorText());
    return symbol;
}

bool qxLibrary::FreeLibrary(void* library) {
    return platform::FreeLibrary(library);
}

qxstring qxLibrary::GetLastErrorText() {
    return platform::SystemMessage(platform::GetLastError());
}

} // namespace misc
