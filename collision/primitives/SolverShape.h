#pragma once
#include "collision/contact/Bewegung.h"
#include "collision/contact/Slice.h"
#include "collision/primitives/qxCheckRes.h"
#include "geometry/core/qxTPoint.h"

#include <memory>

namespace cc {

inline prof::Vec3 ToVec3(const cadcam::qxTPoint3d<double>& p) {
    return {p.x, p.y, p.z};
}

// A solid as the contact solver moves it: a profile, or the part of one between two heights. Profiles keep
// their last witness point, so no two solids may share one.
class SolverShape {
public:
    using Profile = std::unique_ptr<prof::Werkzeug>;

    explicit SolverShape(Profile whole) : mProfile(std::move(whole)) {}
    // Throws prof::WerkzeugFehler unless the lower cut lies below the upper one.
    SolverShape(Profile whole, double lowerCut, double upperCut)
        : mProfile(std::move(whole)),
          mSlice(std::make_unique<prof::Werkzeugscheibe>(*mProfile, lowerCut, upperCut)) {}

    prof::Werkzeug& GetProfile() const { return *mProfile; }
    const prof::Werkzeugscheibe* GetSlice() const { return mSlice.get(); } // null when all of it counts

    bool Touches(const prof::Tippunkt& placement, const prof::Bewegung& still, prof::Simplex&) const;
    // In the motion's parameter.
    qxCheckRes FindContact(const prof::Motion&, prof::Simplex&) const;

private:
    Profile mProfile;
    std::unique_ptr<prof::Werkzeugscheibe> mSlice;
};

// These throw prof::WerkzeugFehler for measures below 1e-9, but for those of cylinders, which are raised to
// it.
SolverShape::Profile MakeCylinderProfile(double height, double radius, double bottomZ);
SolverShape::Profile MakeConeProfile(double height, double bottomRadius, double topRadius, double bottomZ);
// A side that bulges by next to nothing becomes that of a cone. Throws too when the arc can't join the ends
// or would be widest beyond them.
SolverShape::Profile MakeBarrelProfile(double bottomRadius, double topRadius, double height, double arcRadius,
                                       double bottomZ);
// The same with its bottom at 0, for an arc whose centre is given. The barrel reaches up to the centre at
// least, where it is widest.
SolverShape::Profile MakeBarrelProfileToCenter(double bottomRadius, double topRadius, double largestRadius,
                                               double height, double arcRadius, double centerHeight);

} // namespace cc
