/*
 * Implements groups of collision objects and the walk that lists their leaves. A group hands its
 * placement down through Update, and Add uses the leaf lists to keep an object from occurring
 * twice. The walk starts a new visitor for a member, which recurses until it meets objects that
 * aren't groups.
 */
#include "collision/objects/qxCollObject.h"

#include <algorithm>
#include <string>

namespace collision {

template<class T> typename qxCollGroup<T>::Ptr qxCollGroup<T>::Clone() const {
    return Ptr(new qxCollGroup(*this));
}

template<class T> cadcam::qx3dBoundingBox<T> qxCollGroup<T>::GetBoundingBox() const {
    cadcam::qx3dBoundingBox<T> box;
    // An empty group returns the box as constructed.
    for (const Ptr& member : mMembers) box.Add(member->GetBoundingBox());
    return box;
}

template<class T> void qxCollGroup<T>::Update() {
    for (const Ptr& member : mMembers) {
        // Overwrites the member's placement instead of combining the two; a nested group then
        // passes it further down.
        member->placement = this->placement;
        member->Update();
    }
}

template<class T> void qxCollGroup<T>::Add(const Ptr& object) {
    const qxCollObjectsVisitor<T> added(object);
    for (const Ptr& member : mMembers) {
        const qxCollObjectsVisitor<T> present(member);
        for (const Ptr& mine : present.GetLeaves())
            for (const Ptr& theirs : added.GetLeaves())
                if (mine.Get() == theirs.Get())
                    throw misc::qxException(0,
                                            "collision::One can't add objects that are already in the group");
    }
    // Reached only after all comparisons, so a refused object leaves the group unchanged.
    mMembers.push_back(object);
}

template<class T> void qxCollGroup<T>::Remove(const Ptr& object) {
    // Looks at direct members only: a leaf inside a nested group stays.
    mMembers.remove_if([&object](const Ptr& member) { return member.Get() == object.Get(); });
}

template<class T> qxCollObjectsVisitor<T>::qxCollObjectsVisitor(const Ptr& root) : mCurrent(root) {
    // mCurrent must be set by now, because a leaf adds that pointer to the list.
    root->Accept(*this);
}

template<class T> void qxCollObjectsVisitor<T>::CollectFrom(const qxCollGroup<T>& group) {
    for (const Ptr& member : group.GetMembers()) {
        qxCollObjectsVisitor below(member);
        // Moves the nodes without copying, and keeps the members' order.
        mLeaves.splice(mLeaves.end(), below.mLeaves);
    }
}

template<class T>
void NameShapeMembers(const std::list<misc::qxAutoPointer<qxCollObject<T>>>& objects, std::uint32_t flags,
                      const misc::qxstring& name) {
    std::size_t number = 0;
    for (const auto& object : objects) {
        ++number;
        object->flags = flags;
        object->name = name + misc::qxstring(objects.size() == 1 ? " [shape]"
                                                                 : " [shape " + std::to_string(number) + "]");
    }
}

template class qxCollGroup<double>;
template class qxCollObjectsVisitor<double>;
template void NameShapeMembers(const std::list<misc::qxAutoPointer<qxCollObject<double>>>&, std::uint32_t,
                               const misc::qxstring&);

} // namespace collision
