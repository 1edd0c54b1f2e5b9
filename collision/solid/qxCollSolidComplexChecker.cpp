/*
 * Answers whether combined or shifted leaves touch another object, by building a Minkowski sum for
 * each case and testing it with a short-lived checker. CheckSums adds leaves of two objects, while
 * CheckTranslation adds to each leaf a box that covers its displacements. Both stop at the first
 * touch, answer false when there is nothing to test, and keep no state between calls.
 */
#include "collision/solid/qxCollSolidComplexChecker.h"

#include "collision/solid/Conversion.h"
#include "collision/solid/Factories.h"

#include <cmath>

namespace solid {
namespace {

using Point = cadcam::qxTPoint3d<double>;

bool IsSumTouching(const ObjectPtr& a, const ObjectPtr& b, const ObjectPtr& other) {
    const ObjectPtr sum = CreateCollObjectFactory()->CreateMinkowskiSum(a, b);
    return CreateCollChecker(sum, other, std::vector<double>{0.0})->Check();
}

// The box between two displacements, turned like the leaf so that the two can be added.
ObjectPtr MakeDisplacementBox(const Point& from, const Point& to, const Matrix4d& leafRotation) {
    const Point size = to - from;
    // The displacement measured along the leaf's own axes. For a leaf turned a quarter about z, a
    // size of (4, 1, 0) gives the lengths 1, 4 and 0.
    double length[3];
    for (int axis = 0; axis < 3; ++axis)
        length[axis] = std::abs(leafRotation(0, axis) * size.x + leafRotation(1, axis) * size.y +
                                leafRotation(2, axis) * size.z);
    const ObjectPtr box = MakeSolidObject(MakeShape(DT_NewBox(length[0], length[1], length[2])), {}, {});
    // CreateMinkowskiSum throws on operands that are turned differently, hence the leaf's
    // rotation.
    box->placement = leafRotation;
    // Translations add up in the sum, so the leaf ends up centred on the middle of its way.
    box->placement.SetTranslation((from + to) / 2);
    box->Update();
    return box;
}

} // namespace

bool qxCollSolidComplexChecker::CheckSums(const ObjectPtr& first, const ObjectPtr& second,
                                          const ObjectPtr& third) {
    const std::list<ObjectPtr> secondLeaves = CollectLeaves(second);
    for (const ObjectPtr& a : CollectLeaves(first))
        for (const ObjectPtr& b : secondLeaves)
            if (IsSumTouching(a, b, third)) return true;
    return false;
}

bool qxCollSolidComplexChecker::CheckTranslation(const Point& from, const Point& to, const ObjectPtr& moving,
                                                 const ObjectPtr& other) {
    for (const ObjectPtr& leaf : CollectLeaves(moving)) {
        const Matrix4d rotation = leaf->placement.GetRotationPart();
        std::int32_t x, y, z;
        if (rotation.IsAxisPermutation(x, y, z) &&
            IsSumTouching(MakeDisplacementBox(from, to, rotation), leaf, other))
            return true;
    }
    return false;
}

} // namespace solid
