/*
 * Holds the placed parts of one object with their common box and the way of its last move.
 * SetPlacement passes the placement on to the parts and then renews the box. The way is measured
 * on demand in GetWay and kept until either placement changes.
 */
#include "qxVemoCollisionChecker/src/qxColObject.h"

#include <cmath>

namespace col::core {
namespace {

using ObjectPtr = collision::qxCollObject<double>::Ptr;

// A cloned group shares its members, so the leaves are cloned one by one.
ObjectPtr CloneWithLeaves(const ObjectPtr& object) {
    const collision::qxCollObjectsVisitor<double> visitor(object);
    const std::list<ObjectPtr>& leaves = visitor.GetLeaves();
    // A single leaf that is the object itself means that there is no group to rebuild.
    if (leaves.size() == 1 && leaves.front().Get() == object.Get()) return object->Clone();
    auto* group = new collision::qxCollGroup<double>;
    const ObjectPtr clone(group);
    group->name = object->name;
    group->flags = object->flags;
    group->placement = object->placement;
    for (const ObjectPtr& leaf : leaves) group->Add(leaf->Clone());
    return clone;
}

qxColWay MeasureWay(const qxColObject::Matrix& start, const qxColObject::Matrix& end) {
    if (start == end) return {};
    // With scaling or shear the measure below says nothing useful, so the way counts as huge.
    if (!start.IsRigid() || !end.IsRigid()) return {qxTraits<double>::Huge, 0};
    const qxTPoint3d<double> from(start.GetTranslation()), to(end.GetTranslation());
    double squares = 0;
    for (int i = 0; i < 3; ++i)
        for (int j = 0; j < 3; ++j) {
            const double change = double(end(i, j)) - start(i, j);
            squares += change * change;
        }
    // The second number is the root of the summed squares of the changes in the rotation part: 0
    // for a pure shift, 2 for a quarter turn about z.
    return {(to - from).Length(), std::sqrt(squares)};
}

} // namespace

qxColObject::qxColObject(std::vector<qxColPart> newParts) : parts(std::move(newParts)) {
    UpdateBox();
    unmovedBox = box;
}

void qxColObject::SetPlacement(const Matrix& newPlacement) {
    placement = newPlacement;
    mWay.reset();
    for (const qxColPart& part : parts) {
        part.object->placement = qxMatrix<double, 4, 4>(placement);
        // Has to run before UpdateBox, which reads the bounding boxes of the parts.
        part.object->Update();
    }
    UpdateBox();
}

void qxColObject::SetPreviousPlacement(const std::optional<Matrix>& start) {
    previous = start;
    mWay.reset();
}

const qxColWay& qxColObject::GetWay() const {
    // Without a previous placement the start equals the end, and the way is empty.
    if (!mWay) mWay = MeasureWay(previous.value_or(placement), placement);
    return *mWay;
}

void qxColObject::UpdateBox() {
    box = {};
    for (const qxColPart& part : parts) box.Add(part.object->GetBoundingBox());
}

std::shared_ptr<qxColObject> qxColObject::Clone() const {
    std::vector<qxColPart> clones;
    for (const qxColPart& part : parts) clones.push_back({CloneWithLeaves(part.object), part.kind});
    auto clone = std::make_shared<qxColObject>(std::move(clones));
    clone->placement = placement;
    clone->previous = previous;
    // The constructor took this box from the cloned parts, which may have been moved by then, so
    // the original's box replaces it.
    clone->unmovedBox = unmovedBox;
    return clone;
}

} // namespace col::core
