#pragma once
#include "misc/src/qxException.h"

// Tells what a failure is about, an object's id or a file, as its first cause.
inline void AddDetail(misc::qxException& error, const misc::qxstring& detail) {
    error.GetInnerExceptions().insert(error.GetInnerExceptions().begin(), {0, detail});
}

// The object's id goes with what the function throws.
template<class Function> void DoNamed(const misc::qxstring& id, const Function& function) {
    try {
        function();
    } catch (misc::qxException& error) {
        AddDetail(error, id);
        throw;
    }
}
