#pragma once
#include "misc/src/qxstring.h"

namespace misc {

// One unit at a time, as the global locale of the moment has it.
qxstring ToLower(const qxstring&);

} // namespace misc
