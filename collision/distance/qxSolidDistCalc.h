/*
 * Measures distances by giving the kernel one object for the mesh and one for the second input.
 * The base keeps the inputs, and every distance query here ends in Measure, which also yields the
 * closest point on the second input.
 */
#pragma once
#include "collision/distance/DistCalc.h"
#include "collision/distance/qxSolidObject.h"

namespace solid {

// Asks the kernel for the distance between a mesh and the second input, whose type is Second.
template<class Base, class Second> class qxSolidDistCalc : public Base {
public:
    using Point = cadcam::qxTPoint3d<double>;

    // Input may differ from Second: a bare point comes in, and the base wraps it as an object. The
    // base is built before the members, so GetSecondObject can already be used here.
    template<class Input>
    qxSolidDistCalc(const cadcam::qxTMesh<double>& mesh, const Input& second)
        : Base(mesh, second), mMesh(&mesh), mSecond(static_cast<const Second*>(&this->GetSecondObject())) {}

    double GetDistance() override {
        Point onSecond;
        return Measure(onSecond);
    }
    // Reverses the base, which takes the root of the squared distance. GetDistance must stay
    // overridden as well, or the two would call each other without end.
    double GetSquaredDistance() override {
        const double distance = GetDistance();
        return distance * distance;
    }

    // For inputs farther apart the distance is a huge number.
    double GetMaxDistance() const { return mMaxDistance; }
    // Returns the old one.
    double SetMaxDistance(double distance) { return std::exchange(mMaxDistance, distance); }

protected:
    double Measure(Point& onSecond) {
        Point onMesh;
        // The closest point on the mesh is computed too but dropped.
        return DT_GetClosestPair(mMesh.GetObjectHandle(), mSecond.GetObjectHandle(), mMaxDistance,
                                 onMesh.Data(), onSecond.Data());
    }

private:
    qxSolidMesh mMesh;
    qxSolidObjectT<Second> mSecond;
    // Raise this through SetMaxDistance before measuring inputs that may lie farther apart.
    double mMaxDistance = 1e6;
};

using qxSolidDistCalcMeshMesh =
    qxSolidDistCalc<distcalc::qx3dDistCalcMeshMeshBase<double>, cadcam::qxTMesh<double>>;
using qxSolidDistCalcMeshPoint =
    qxSolidDistCalc<distcalc::qx3dDistCalcMeshPointBase<double>, cadcam::qx3dPoint<double>>;

class qxSolidDistCalcMeshLineSegment
    : public qxSolidDistCalc<distcalc::qx3dDistCalcMeshLineBase<double>, cadcam::qx3dLine<double>> {
public:
    using qxSolidDistCalc::qxSolidDistCalc;
    // The line is the second input, so the point that Measure fills in lies on it.
    double GetDistanceWithLinePoint(Point& onLine) override { return Measure(onLine); }
};

} // namespace solid
