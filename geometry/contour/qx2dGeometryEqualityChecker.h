#pragma once
#include "geometry/contour/GeometryTraits.h"

namespace intersect {

// Whether the visited element lies on the reference: an arc of the same circle, or the same line in either
// direction. One checker serves many elements.
template<class Reference>
class qx2dGeometryEqualityChecker : public cadcam::qx2dTraits<cadcam::qxScalarOf<Reference>>::Visitor {
    using T = cadcam::qxScalarOf<Reference>;
    using Base = typename cadcam::qx2dTraits<T>::Visitor;

public:
    explicit qx2dGeometryEqualityChecker(const Reference& reference)
        : Base(cadcam::ThrowNotImplemented), mReference(reference) {}
    using Base::Visit;
    void Visit(const cadcam::qx2dArc<T>& arc) override {
        if constexpr (cadcam::qxIsArcKind<Reference>)
            equal = arc.GetCenter() == mReference.GetCenter() && arc.GetRadius() == mReference.GetRadius();
        else
            equal = false;
    }
    void Visit(const cadcam::qx2dLine<T>& line) override {
        if constexpr (cadcam::qxIsLineKind<Reference>) {
            const auto &start = mReference.GetStartPoint(), &end = mReference.GetEndPoint();
            equal = (line.GetStartPoint() == start && line.GetEndPoint() == end) ||
                    (line.GetStartPoint() == end && line.GetEndPoint() == start);
        } else {
            equal = false;
        }
    }

    bool equal = false;

private:
    Reference mReference;
};

} // namespace intersect
