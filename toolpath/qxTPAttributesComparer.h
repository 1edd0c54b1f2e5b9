#pragma once
#include "misc/src/qxstring.h"
#include "toolpath/qxTPGenericAttributes.h"

#include <vector>

namespace cadcam {

misc::qxstring GetAttributeName(std::int32_t key); // throws for what isn't a key

struct qxTPAttributesComparer {
    // A line with both values for each attribute that differs, in the order of the keys.
    static std::vector<misc::qxstring> CompareAll(const qxTPAttributes& first, const qxTPAttributes& second);
};

} // namespace cadcam
