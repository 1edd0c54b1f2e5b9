#pragma once
#include "misc/src/qxException.h"

// Tells what a failure is about, an object's id or a file, as its first cause.
inline void AddDetail(misc::qxException& error, const misc::qxstring& detail) {
    error.GetInnerExceptions().insert(error.GetInnerExceptions().begin(), {0, detail});
}
