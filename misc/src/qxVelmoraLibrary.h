#pragma once
#include "misc/src/qxLibrary.h"

// The sibling library and the one object that it has created for the holder's owner. Whoever fills the holder
// stores the module first and the object last.
struct qxVelmoraLibrary {
    bool isDebug = false; // creates the object with CreateVelmoraDebug
    void* module = nullptr;
    void* (*CreateVelmora)() = nullptr;
    void* (*CreateVelmoraDebug)(void*) = nullptr;
    void (*FreeVelmora)(void*) = nullptr;
    void* object = nullptr;

    qxVelmoraLibrary() = default;
    qxVelmoraLibrary(const qxVelmoraLibrary&) = delete;
    qxVelmoraLibrary& operator=(const qxVelmoraLibrary&) = delete;
    ~qxVelmoraLibrary() {
        if (object) FreeVelmora(object); // needs the module
        if (module) misc::qxLibrary::FreeLibrary(module);
    }
};
