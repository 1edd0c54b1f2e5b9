#pragma once
#include "collision/objects/CollInterfaces.h"

namespace solid {

// Questions that are answered with Minkowski sums. Their operands must be convex.
class qxCollSolidComplexChecker : public collision::qxCollComplexChecker<double> {
public:
    // Whether the sum of a leaf of the first and a leaf of the second object touches the third.
    bool CheckSums(const ObjectPtr& first, const ObjectPtr& second, const ObjectPtr& third) override;
    // Whether a leaf of the moving object, grown by the box that spans its two displacements, touches the
    // other object. Leaves whose axes aren't parallel to those of the world are left out.
    bool CheckTranslation(const Point& from, const Point& to, const ObjectPtr& moving,
                          const ObjectPtr& other) override;
};

} // namespace solid
