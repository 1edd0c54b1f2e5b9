#pragma once
#include "geometry/core/qxBoundingBox.h"
#include "geometry/core/qxMatrix.h"
#include "misc/src/qxAutoPointer.h"
#include "misc/src/qxstring.h"

#include <cstdint>
#include <list>

namespace collision {

template<class T> class qxCollGroup;
template<class T> class qxCollObject;

// Each object calls the visit of its kind, once for the mutable and once for the const form.
template<class T> class qxCollObjectVisitor {
public:
    virtual ~qxCollObjectVisitor() = default;
    virtual void VisitGroup(qxCollGroup<T>&) = 0;
    virtual void VisitGroup(const qxCollGroup<T>&) = 0;
    virtual void VisitObject(qxCollObject<T>&) = 0;
    virtual void VisitObject(const qxCollObject<T>&) = 0;
};

// What the collision engine checks: a solid, or a group of such objects.
template<class T> class qxCollObject {
public:
    using Ptr = misc::qxAutoPointer<qxCollObject>;

    std::uint32_t flags =
        0; // the tool part that it stands for; a checker's ignore masks are tested against it
    misc::qxstring name;
    cadcam::qxMatrix<T, 4, 4> placement; // call Update after a change

    virtual ~qxCollObject() = default;
    virtual Ptr Clone() const = 0;
    virtual void Accept(qxCollObjectVisitor<T>&) = 0;
    virtual void Accept(qxCollObjectVisitor<T>&) const = 0;
    virtual cadcam::qx3dBoundingBox<T> GetBoundingBox() const = 0;
    virtual void Update() = 0;

protected:
    qxCollObject() = default;
    qxCollObject(const qxCollObject&) = default;
    qxCollObject& operator=(const qxCollObject&) = default;
};

// Passes its placement on to its members, which it shares with their other holders; so does a clone.
template<class T> class qxCollGroup : public qxCollObject<T> {
public:
    using typename qxCollObject<T>::Ptr;

    Ptr Clone() const override;
    void Accept(qxCollObjectVisitor<T>& visitor) override { visitor.VisitGroup(*this); }
    void Accept(qxCollObjectVisitor<T>& visitor) const override { visitor.VisitGroup(*this); }
    cadcam::qx3dBoundingBox<T> GetBoundingBox() const override;
    void Update() override;
    // Throws when a leaf of the object is a leaf of this group already.
    virtual void Add(const Ptr&);
    virtual void Remove(const Ptr&);

    const std::list<Ptr>& GetMembers() const { return mMembers; }

private:
    std::list<Ptr> mMembers;
};

// Lists the leaves of an object, depth first; a leaf yields itself.
template<class T> class qxCollObjectsVisitor : private qxCollObjectVisitor<T> {
public:
    using Ptr = typename qxCollObject<T>::Ptr;

    explicit qxCollObjectsVisitor(const Ptr& root);
    const std::list<Ptr>& GetLeaves() const { return mLeaves; }

private:
    void VisitGroup(qxCollGroup<T>& group) override { CollectFrom(group); }
    void VisitGroup(const qxCollGroup<T>& group) override { CollectFrom(group); }
    void VisitObject(qxCollObject<T>&) override { mLeaves.push_back(mCurrent); }
    void VisitObject(const qxCollObject<T>&) override { mLeaves.push_back(mCurrent); }
    void CollectFrom(const qxCollGroup<T>&);

    Ptr mCurrent;
    std::list<Ptr> mLeaves;
};

// Names what was made from the shapes of one tool part: "name [shape]", or "name [shape 1]" and so on.
template<class T>
void NameShapeMembers(const std::list<misc::qxAutoPointer<qxCollObject<T>>>& objects, std::uint32_t flags,
                      const misc::qxstring& name);

extern template class qxCollGroup<double>;
extern template class qxCollObjectsVisitor<double>;
extern template void NameShapeMembers(const std::list<misc::qxAutoPointer<qxCollObject<double>>>&,
                                      std::uint32_t, const misc::qxstring&);

} // namespace collision
