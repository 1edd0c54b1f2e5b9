#pragma once
#include "misc/src/qxstring.h"

namespace misc {

// A value of an old record that a reader had to drop or replace.
struct qxBILostData {
    qxstring text;
    std::uint32_t code = 0;
};

} // namespace misc
using misc::qxBILostData;
