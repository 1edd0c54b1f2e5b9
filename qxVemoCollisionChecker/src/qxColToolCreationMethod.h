#pragma once
#include "qxVemoCollisionChecker/src/qxColObject.h"

namespace col::core {

struct qxColToolRequest {
    qxAutoPointer<const qxTool> tool;
    std::uint8_t selector; // 0 the whole tool, 1 to 4 one part
    double toolTolerance, depth;
};

// A way to turn a tool into what the tests can use.
class qxColToolCreationMethod {
public:
    virtual ~qxColToolCreationMethod() = default;
    virtual std::vector<qxColPart> CreateParts(const qxColToolRequest&) = 0;
};

} // namespace col::core
