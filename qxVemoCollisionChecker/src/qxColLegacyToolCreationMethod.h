#pragma once
#include "qxVemoCollisionChecker/src/qxColToolCreationMethod.h"

namespace col::core {

// Makes kernel objects of the tool's solids.
class qxColLegacyToolCreationMethod : public qxColToolCreationMethod {
public:
    std::vector<qxColPart> CreateParts(const qxColToolRequest&) override;
};

} // namespace col::core
