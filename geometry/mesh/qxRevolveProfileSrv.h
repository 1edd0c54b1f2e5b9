#pragma once
#include "geometry/mesh/qx3dShapeList.h"

#include <list>

namespace cadcam {

// Turns a profile about a coordinate axis. Axis 0 is x, with the profile's y as radius; 1 is y and 2 is z,
// with x as radius. About z the profile's y becomes the height, or its z when that is asked for.
template<class T> class qxRevolveProfileSrv {
public:
    using PolyLine = qx3dPolyLine<T>;
    using PolyLinePtr = misc::qxAutoPointer<PolyLine>;

    explicit qxRevolveProfileSrv(T chordTolerance) : mTolerance(chordTolerance) {}
    virtual ~qxRevolveProfileSrv() = default;

    T GetMaxRadius(const PolyLinePtr& profile, const std::int32_t& axis) const;
    std::int32_t GetStepCount(const PolyLinePtr& profile, const std::int32_t& axis) const; // 10 to 360
    PolyLinePtr RotateProfile(const PolyLine& profile, T angle, const std::int32_t& axis,
                              bool heightIsZ) const;
    // Copies at equal angles, the first at 0. Only complete ones have as many points as the profile.
    void Revolve(const PolyLinePtr& profile, std::list<PolyLinePtr>& copies, bool onlyComplete,
                 const std::int32_t& axis, bool heightIsZ) const;
    // One cylinder or truncated cone for each segment that rises along z; x is the radius.
    void CreateShapes(const PolyLinePtr& profile, qx3dShapeList<T>& shapes) const;

private:
    T mTolerance;
};

// The profile in the plane z = 0.
template<class T> misc::qxAutoPointer<qx3dPolyLine<T>> qxMake3dProfile(const qx2dPolyLine<T>&);

extern template class qxRevolveProfileSrv<float>;
extern template class qxRevolveProfileSrv<double>;

} // namespace cadcam
using cadcam::qxRevolveProfileSrv;
