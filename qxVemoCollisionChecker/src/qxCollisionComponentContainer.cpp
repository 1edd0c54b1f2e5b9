/*
 * Keeps the collision objects of each id together and moves them as one. Adding replaces what an
 * id had before. Lookups go through GetComponents, which answers an unknown id with a shared empty
 * map instead of adding an entry.
 */
#include "qxVemoCollisionChecker/src/qxCollisionComponentContainer.h"

void qxCollisionComponentContainer::AddComponentObject(const qxstring& objectId, const ObjectPtr& object) {
    mComponentsOfObject[objectId] = {{objectId, {object, {}}}};
}

void qxCollisionComponentContainer::AddComponents(const qxstring& objectId, const cc::ToolObjects& tool) {
    Components& components = mComponentsOfObject[objectId];
    components.clear();
    // at() throws when the tool lists no smaller versions for an id; the components taken before
    // that stay.
    for (const auto& [id, object] : tool.objects) components[id] = {object, tool.thresholdObjects.at(id)};
}

bool qxCollisionComponentContainer::SetTransformation(const qxstring& objectId,
                                                      const qxMatrix<float, 4, 4>& matrix) {
    const Components& components = GetComponents(objectId);
    if (components.empty()) return false;
    const qxMatrix<double, 4, 4> placement(matrix);
    const auto place = [&placement](const ObjectPtr& object) {
        object->placement = placement;
        object->Update();
    };
    for (const auto& [id, component] : components) {
        place(component.object);
        if (!component.smallerObjects) continue;
        // Smaller versions are objects of their own: left out here, they would be checked at the
        // old place.
        for (const auto& [depth, object] : *component.smallerObjects)
            if (object) place(object);
    }
    return true;
}

auto qxCollisionComponentContainer::GetComponents(const qxstring& objectId) const -> const Components& {
    static const Components none;
    const auto found = mComponentsOfObject.find(objectId);
    return found == mComponentsOfObject.end() ? none : found->second;
}
