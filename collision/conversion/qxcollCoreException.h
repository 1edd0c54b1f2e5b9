#pragma once
#include "misc/src/qxException.h"

namespace cc {

// The failures of conversions and offsets that have a fixed text for their code.
class qxcollCoreException : public misc::qxRaisable<qxcollCoreException> {
public:
    explicit qxcollCoreException(std::uint32_t code, const misc::qxException* inner = nullptr);
};

} // namespace cc
