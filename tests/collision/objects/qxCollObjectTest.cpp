/*
 * Checks how groups of collision objects pass on placements, join bounding boxes, keep leaves
 * unique and name shapes. A small leaf class stands in for real geometry: its box follows the
 * placement only after Update, which shows whether a group's call got through. Groups are nested
 * and cloned, and a visitor collects the leaves from the root.
 */
#include "collision/objects/qxCollEvent.h"

#include <gtest/gtest.h>

namespace {

using Object = collision::qxCollObject<double>;
using Group = collision::qxCollGroup<double>;

// A cube of the given size that starts at the last updated x position.
class Leaf : public Object {
public:
    explicit Leaf(double size) : size(size) {}
    Ptr Clone() const override { return Ptr(new Leaf(*this)); }
    void Accept(collision::qxCollObjectVisitor<double>& v) override { v.VisitObject(*this); }
    void Accept(collision::qxCollObjectVisitor<double>& v) const override { v.VisitObject(*this); }
    cadcam::qx3dBoundingBox<double> GetBoundingBox() const override {
        cadcam::qx3dBoundingBox<double> box;
        box.Add({updated, 0, 0});
        box.Add({updated + size, size, size});
        return box;
    }
    // Element 3 of the placement is the shift in x. It is copied here and not read in
    // GetBoundingBox, so a group that sets the placement without calling Update would be noticed.
    void Update() override { updated = placement[3]; }
    double size, updated = 0;
};

TEST(qxCollGroup, PassesItsPlacementToEveryLeaf) {
    const Object::Ptr a(new Leaf(1)), b(new Leaf(2));
    Group inner, outer;
    inner.Add(b);
    const Object::Ptr nested = inner.Clone();
    outer.Add(a);
    outer.Add(nested);
    EXPECT_EQ(outer.GetBoundingBox().max.x, 2);
    outer.placement[3] = 10;
    outer.Update();
    EXPECT_EQ(outer.GetBoundingBox().min.x, 10);
    // The leaf was reached through a clone of its group, so the clone shares its members instead
    // of copying them: 10 + 2 = 12.
    EXPECT_EQ(b->GetBoundingBox().max.x, 12);
    EXPECT_EQ(Group().GetBoundingBox(), cadcam::qx3dBoundingBox<double>());
}

TEST(qxCollGroup, HoldsEachLeafOnce) {
    const Object::Ptr a(new Leaf(1)), b(new Leaf(2));
    const Object::Ptr inner(new Group), root(new Group);
    static_cast<Group&>(*inner).Add(b);
    auto& group = static_cast<Group&>(*root);
    group.Add(inner);
    group.Add(a);
    EXPECT_THROW(group.Add(a), misc::qxException);
    // This leaf is already held through the inner group, so the search for duplicates has to go
    // below the direct members.
    EXPECT_THROW(group.Add(b), misc::qxException);
    const collision::qxCollObjectsVisitor<double> leaves(root);
    ASSERT_EQ(leaves.GetLeaves().size(), 2u);
    // Leaves come in the order of adding, and the inner group was added first.
    EXPECT_EQ(leaves.GetLeaves().front().Get(), b.Get());
    group.Remove(b); // not a direct member
    EXPECT_EQ(group.GetMembers().size(), 2u);
    group.Remove(a);
    EXPECT_EQ(group.GetMembers().size(), 1u);
}

TEST(CollObjects, NamesWhatWasMadeFromShapes) {
    std::list<Object::Ptr> objects{Object::Ptr(new Leaf(1))};
    collision::NameShapeMembers(objects, 4u, "holder");
    EXPECT_EQ(objects.front()->name, misc::qxstring("holder [shape]"));
    EXPECT_EQ(objects.front()->flags, 4u);
    objects.push_back(Object::Ptr(new Leaf(1)));
    // The list now has two objects, and the second is told apart by its number.
    collision::NameShapeMembers(objects, 4u, "holder");
    EXPECT_EQ(objects.back()->name, misc::qxstring("holder [shape 2]"));
}

} // namespace
