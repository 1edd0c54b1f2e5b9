#include "qxVemoCollisionChecker/src/qxColObject.h"

namespace col::core {
namespace {

using ObjectPtr = collision::qxCollObject<double>::Ptr;

// A cloned group shares its members, so the leaves are cloned one by one.
ObjectPtr CloneWithLeaves(const ObjectPtr& object) {
    const collision::qxCollObjectsVisitor<double> visitor(object);
    const std::list<ObjectPtr>& leaves = visitor.GetLeaves();
    if (leaves.size() == 1 && leaves.front().Get() == object.Get()) return object->Clone();
    auto* group = new collision::qxCollGroup<double>;
    const ObjectPtr clone(group);
    group->name = object->name;
    group->flags = object->flags;
    group->placement = object->placement;
    for (const ObjectPtr& leaf : leaves) group->Add(leaf->Clone());
    return clone;
}

} // namespace

qxColObject::qxColObject(std::vector<qxColPart> newParts) : parts(std::move(newParts)) {
    UpdateBox();
    unmovedBox = box;
}

void qxColObject::SetPlacement(const Matrix& newPlacement) {
    placement = newPlacement;
    for (const qxColPart& part : parts) {
        part.object->placement = qxMatrix<double, 4, 4>(placement);
        part.object->Update();
    }
    UpdateBox();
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
    clone->unmovedBox = unmovedBox;
    return clone;
}

} // namespace col::core
