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
    std::shared_ptr<qxToolDynamicCollisionChecker> checker;
    bool toolIsSecond = false;
    std::uint32_t toolParts = 0, checkedParts = 0; // qxToolPartFlags; those that aren't ignored are checked

    void Ignore(std::uint32_t firstParts, std::uint32_t secondParts);
};

// Tests one object against another: each part of the first against each part of the second.
struct qxColChecker {
    std::shared_ptr<qxColObject> first, second;
    std::vector<qxColStaticEntry> staticEntries;
    std::vector<qxColDynamicEntry> dynamicEntries;
    qxTPoint3d<double> distances;
    std::uint64_t pastMoves = 0; // up to this number; they aren't followed again

    // Objects that are tested where they stand may be smaller than they should be.
    void SetSafetyDistances(const qxTPoint3d<double>& distances, double shrinkage = 0);
    // Marks the entries of these parts, and no others. The bits are qxToolPartFlags.
    void SetIgnored(std::uint32_t firstParts, std::uint32_t secondParts);
};

} // namespace col::core
