#pragma once
#include "collision/primitives/qxCollPrimitiveGeo.h"

namespace cc {

// The whole solid that a truncated primitive was cut from, in the same place. Others throw.
class qxTruncated2NonTruncatedPrimitiveConvertor {
public:
    static std::unique_ptr<qxCollPrimitiveGeo> Convert(const qxCollPrimitiveGeo& truncated);
};

} // namespace cc
