#pragma once
#include "collision/objects/qxCollObject.h"
#include "qxVemoCollisionChecker/include/qxVemoTypes.h"

#include <memory>
#include <optional>

namespace col::core {

struct qxColPart {
    collision::qxCollObject<double>::Ptr object;
    std::optional<std::uint8_t> kind; // 1 to 4 for a part of a tool
};

// What stands for a registered object in the tests: its parts, which move together. A part is a
// collision::qxCollObject: one solid::qxCollSolidObject, which owns an object of the kernel, or a group of
// them. (solid::qxSolidObject serves the distance calculators, outside of the checker.)
struct qxColObject {
    using Matrix = qxMatrix<float, 4, 4>;

    std::vector<qxColPart> parts;
    Matrix placement;
    std::optional<Matrix> previous; // where the latest move started
    std::uint64_t checksBeforeMove = 0;
    cadcam::qx3dBoundingBox<double> box, unmovedBox; // where it is, and at the origin

    explicit qxColObject(std::vector<qxColPart> parts); // which haven't been moved
    void SetPlacement(const Matrix&);
    void SetPreviousPlacement(const std::optional<Matrix>& start) { previous = start; }
    void UpdateBox();
    // Has kernel objects of its own, and can therefore be moved while others test the original.
    std::shared_ptr<qxColObject> Clone() const;
};

} // namespace col::core
