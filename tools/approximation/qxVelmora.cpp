/*
 * Loads the library, refuses it unless its version fits, and only then creates and starts the
 * object that callers work with. The check comes first because the object's virtual functions are
 * called without any further test. The module and the object go straight into the caller's holder,
 * so a later throw leaves them there.
 */
#include "tools/approximation/qxVelmora.h"

namespace cadcam {

namespace {

// The compiler's version in the upper half, the settings in the lower one. Any compiler of the same
// generation will do.
bool IsVersionAccepted(std::uint32_t version) {
    // An upper half of 1920 leaves 20 and passes; 1800 leaves 1800 and fails.
    const int compiler = static_cast<std::int16_t>(version >> 16), settings = version & 0xffff;
    const int minor = compiler % 1900;
    return settings == 1 && minor >= 0 && minor < 100;
}

// The cast checks nothing, so name and pointer type must agree.
template<class Function> void Find(const qxVelmoraLibrary& library, const char* name, Function*& function) {
    function = reinterpret_cast<Function*>(misc::qxLibrary::GetSymbol(library.module, name));
}

} // namespace

qxVelmora& LoadVelmora(qxVelmoraLibrary& library, const misc::qxstring& path, void* debugArgument) {
    library.module = misc::qxLibrary::Load(path);
    std::uint32_t (*getVersion)();
    Find(library, "GetVelmoraVersion", getVersion);
    if (!IsVersionAccepted(getVersion()))
        throw misc::qxException(0, "The velmora was built with a different compiler or settings!");
    Find(library, "CreateVelmora", library.CreateVelmora);
    Find(library, "CreateVelmoraDebug", library.CreateVelmoraDebug);
    Find(library, "FreeVelmora", library.FreeVelmora);

    // The "or" binds first: with isDebug alone, the debug function gets a null argument.
    library.object = debugArgument || library.isDebug ? library.CreateVelmoraDebug(debugArgument)
                                                      : library.CreateVelmora();
    if (!library.object) throw misc::qxException(0, "Creating the velmora-library returned an empty object!");
    auto& velmora = *static_cast<qxVelmora*>(library.object);
    velmora.Start(0);
    return velmora;
}

} // namespace cadcam
