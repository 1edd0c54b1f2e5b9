/*
 * Defines how a collision checker reports contacts and offers a receiver that stores one. A
 * checker calls OnCollision with both objects, two points and the numbers of the touching
 * components; the storing receiver overwrites its six fields, which the getters then return. Read
 * them before the next contact, as that replaces them all.
 */
#pragma once
#include "collision/objects/qxCollObject.h"
#include "geometry/core/qx3dGeometry.h"

namespace collision {

// Receives the contacts that a checker finds.
template<class T> class qxCollEvent {
public:
    using ObjectPtr = misc::qxAutoPointer<qxCollObject<T>>;
    using PointPtr = misc::qxAutoPointer<cadcam::qx3dPoint<T>>;

    // Receivers may be deleted through this base.
    virtual ~qxCollEvent() = default;
    // The components are the triangles or segments that touch, by their number in the object.
    virtual void OnCollision(const ObjectPtr& firstObject, const ObjectPtr& secondObject,
                             const PointPtr& firstPoint, const PointPtr& secondPoint,
                             std::uint32_t firstComponent, std::uint32_t secondComponent) = 0;
};

// Keeps the last contact.
template<class T> class qxCollEventGet : public qxCollEvent<T> {
public:
    using typename qxCollEvent<T>::ObjectPtr;
    using typename qxCollEvent<T>::PointPtr;

    void OnCollision(const ObjectPtr& firstObject, const ObjectPtr& secondObject, const PointPtr& firstPoint,
                     const PointPtr& secondPoint, std::uint32_t firstComponent,
                     std::uint32_t secondComponent) override {
        mFirstComponent = firstComponent;
        mSecondComponent = secondComponent;
        mFirstObject = firstObject;
        mSecondObject = secondObject;
        mFirstPoint = firstPoint;
        mSecondPoint = secondPoint;
    }

    std::uint32_t GetFirstComponent() const { return mFirstComponent; }
    std::uint32_t GetSecondComponent() const { return mSecondComponent; }
    ObjectPtr GetFirstObject() const { return mFirstObject; }
    ObjectPtr GetSecondObject() const { return mSecondObject; }
    PointPtr GetFirstPoint() const { return mFirstPoint; }
    PointPtr GetSecondPoint() const { return mSecondPoint; }

private:
    // Both stay at the largest 32-bit value until a first contact arrives.
    std::uint32_t mFirstComponent = ~0u, mSecondComponent = ~0u;
    // Shares in the objects and points, which keep them alive until the next contact or the
    // receiver's end.
    ObjectPtr mFirstObject, mSecondObject;
    PointPtr mFirstPoint, mSecondPoint;
};

} // namespace collision
