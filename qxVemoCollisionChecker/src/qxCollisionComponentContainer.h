#pragma once
#include "collision/conversion/CreateToolObjects.h"

#include <optional>

// The collision objects of the older facade. Each object has one or several components; those of tools have
// smaller versions of themselves, too.
class qxCollisionComponentContainer {
public:
    using ObjectPtr = cc::CollObjectPtr;
    struct Component {
        ObjectPtr object;
        std::optional<cc::ThresholdTable> smallerObjects; // of a tool's component
    };
    using Components = std::map<qxstring, Component>; // by their ids

    explicit qxCollisionComponentContainer(bool checksComponents) : mChecksComponents(checksComponents) {}

    bool IsComponentsCheckingEnabled() const { return mChecksComponents; }
    void SetComponentsChecking(bool on) { mChecksComponents = on; }

    // These replace the object's components.
    void AddComponentObject(const qxstring& objectId, const ObjectPtr&);
    void AddComponents(const qxstring& objectId, const cc::ToolObjects&);
    void RemoveComponents(const qxstring& objectId) { mComponentsOfObject.erase(objectId); }
    void ClearComponents() { mComponentsOfObject.clear(); }

    // False for an object without components.
    bool SetTransformation(const qxstring& objectId, const qxMatrix<float, 4, 4>&);
    const Components& GetComponents(const qxstring& objectId) const; // empty for others
    bool HasComponents(const qxstring& objectId) const { return !GetComponents(objectId).empty(); }

private:
    std::map<qxstring, Components> mComponentsOfObject;
    bool mChecksComponents;
};
