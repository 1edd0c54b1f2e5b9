#pragma once
#include "collision/solid/qxCollSolidChecker.h"
#include "qxVemoCollisionChecker/src/qxColObject.h"

class qxToolDynamicCollisionChecker;

namespace col::core {

using qxColKind = std::optional<std::uint8_t>;

struct qxColStaticEntry {
    qxColKind firstKind, secondKind;
    bool ignored = false;
    std::shared_ptr<solid::qxCollSolidChecker> checker;
};

struct qxColDynamicEntry {
    qxColKind firstKind, secondKind;
    bool ignored = false;
    std::shared_ptr<qxToolDynamicCollisionChecker> checker;
    bool toolIsSecond = false;
};

// Tests one object against another: each part of the first against each part of the second.
struct qxColChecker {
    std::shared_ptr<qxColObject> first, second;
    std::vector<qxColStaticEntry> staticEntries;
    std::vector<qxColDynamicEntry> dynamicEntries;
    qxTPoint3d<double> distances;

    void SetSafetyDistances(double x, double y, double z);
    // Marks the entries of these parts, and no others. The bits are qxToolPartFlags.
    void SetIgnored(std::uint32_t firstParts, std::uint32_t secondParts);
};

} // namespace col::core
