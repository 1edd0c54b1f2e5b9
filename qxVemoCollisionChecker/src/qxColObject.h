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

// How far a move takes an object's points: at most by the shift, and by the turn for each unit of their
// distance from its origin.
struct qxColWay {
    double shift = 0, turn = 0;
};

// What stands for a registered object in the tests: its parts, which move together. A part is a
// collision::qxCollObject: one solid::qxCollSolidObject, which owns an object of the kernel, or a group of
// them. (solid::qxSolidObject serves the distance calculators, outside of the checker.)
struct qxColObject {
    using Matrix = qxMatrix<float, 4, 4>;

    std::vector<qxColPart> parts;
    Matrix placement;
    std::optional<Matrix> previous;                  // where the latest move started
    std::uint64_t latestMove = 0;                    // its number among those of all objects
    cadcam::qx3dBoundingBox<double> box, unmovedBox; // where it is, and at the origin

    explicit qxColObject(std::vector<qxColPart> parts); // which haven't been moved
    void SetPlacement(const Matrix&);
    void SetPreviousPlacement(const std::optional<Matrix>& start);
    const Matrix& GetStart(std::uint64_t pastMoves) const { // of the latest move, unless it is over
        return latestMove > pastMoves ? *previous : placement;
    }
    const qxColWay& GetWay() const; // of the latest move; not for several threads at once
    void UpdateBox();
    // Has kernel objects of its own, and can therefore be moved while others test the original.
    std::shared_ptr<qxColObject> Clone() const;

private:
    mutable std::optional<qxColWay> mWay; // once it was asked for
};

} // namespace col::core
