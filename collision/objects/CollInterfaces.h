#pragma once
#include "collision/objects/qxCollObject.h"
#include "geometry/core/qx3dGeometry.h"
#include "geometry/mesh/qx3dShapeList.h"

#include <vector>

// What the collision engine offers over its solid layer; the functions of collision/solid/Factories.h make
// them.
namespace collision {

// Tests two objects at a list of safety distances, the levels.
template<class T> class qxCollChecker {
public:
    using ObjectPtr = misc::qxAutoPointer<qxCollObject<T>>;

    // Leaves whose flags share a bit with these are left out.
    std::uint32_t ignoreFirst = 0, ignoreSecond = 0;

    virtual ~qxCollChecker() = default;
    // True when the objects collide at level 0. Afterwards the level index is the deepest level at which they
    // do.
    virtual bool Check() = 0;
    virtual double GetDistance(cadcam::qxTPoint3d<T>& onFirst, cadcam::qxTPoint3d<T>& onSecond) = 0;
    virtual std::int32_t GetLevelIndex() const = 0;
    virtual bool IsLastLevel() const = 0;

    ObjectPtr& GetFirstObject() { return mFirst; }
    const ObjectPtr& GetFirstObject() const { return mFirst; }
    ObjectPtr& GetSecondObject() { return mSecond; }
    const ObjectPtr& GetSecondObject() const { return mSecond; }

protected:
    qxCollChecker(const ObjectPtr& first, const ObjectPtr& second) : mFirst(first), mSecond(second) {}

private:
    ObjectPtr mFirst, mSecond;
};

// The parts of a motion in which something is touched, as sorted boundaries of disjoint intervals within [0,
// 1].
struct qxCollCastResults {
    enum Kind : std::uint32_t { AllContacts = 0, FirstContact = 1 };

    std::vector<double> boundaries;
    std::uint32_t kind = AllContacts;
};

template<class T> class qxCollScene {
public:
    using ObjectPtr = misc::qxAutoPointer<qxCollObject<T>>;
    using Point = cadcam::qxTPoint3d<T>;

    virtual ~qxCollScene() = default;
    virtual void AddObject(const ObjectPtr&) = 0;
    virtual void RemoveObject(const ObjectPtr&) = 0;
    virtual std::uint32_t CastAgainstObjects(const ObjectPtr& moving, const ObjectPtr& other,
                                             const Point& source, const Point& target,
                                             qxCollCastResults&) = 0;
    virtual std::uint32_t CastAgainstScene(const ObjectPtr& moving, const Point& source, const Point& target,
                                           qxCollCastResults&) = 0;
};

template<class T> class qxCollObjectFactory {
public:
    using ObjectPtr = misc::qxAutoPointer<qxCollObject<T>>;

    virtual ~qxCollObjectFactory() = default;
    virtual ObjectPtr CreateFrom3dGeometry(const cadcam::qx3dGeometry<T>&, const misc::qxstring& name) = 0;
    virtual ObjectPtr CreateFrom2dGeometry(const cadcam::qx2dGeometry<T>&, const misc::qxstring& name) = 0;
    virtual ObjectPtr CreatePlacedFrom3dObject(const cadcam::qx3dObject<T>&, const cadcam::qxMatrix<T, 4, 4>&,
                                               const misc::qxstring& name) = 0;
    virtual ObjectPtr CreateFrom3dObject(const cadcam::qx3dObject<T>&, const misc::qxstring& name) = 0;
    virtual ObjectPtr CreateGroup(const std::list<ObjectPtr>&, const misc::qxstring& name) = 0;
    virtual ObjectPtr CreateGroupFrom3dObjects(const cadcam::qx3dShapeList<T>&,
                                               const misc::qxstring& name) = 0;
    virtual ObjectPtr CreateMinkowskiSum(const ObjectPtr&, const ObjectPtr&) = 0;
    virtual ObjectPtr CreateHull(const ObjectPtr&, const ObjectPtr&) = 0;
};

template<class T> class qxCollComplexChecker {
public:
    using ObjectPtr = misc::qxAutoPointer<qxCollObject<T>>;
    using Point = cadcam::qxTPoint3d<T>;

    virtual ~qxCollComplexChecker() = default;
    virtual bool CheckSums(const ObjectPtr& first, const ObjectPtr& second, const ObjectPtr& third) = 0;
    virtual bool CheckTranslation(const Point& from, const Point& to, const ObjectPtr& moving,
                                  const ObjectPtr& other) = 0;
};

} // namespace collision
