#include "geometry/mesh/qxRevolveProfileSrv.h"

#include "geometry/contour/ArcChords.h"

#include <algorithm>

namespace cadcam {

template<class T>
T qxRevolveProfileSrv<T>::GetMaxRadius(const PolyLinePtr& profile, const std::int32_t& axis) const {
    T largest = 0;
    for (const qxTPoint3d<T>& p : std::as_const(*profile).GetPoints())
        largest = std::max(largest, std::abs(axis == 0 ? p.y : p.x));
    return largest;
}

// Five times as many as the tolerance asks for, unless each would then be shorter than the tolerance.
template<class T>
std::int32_t qxRevolveProfileSrv<T>::GetStepCount(const PolyLinePtr& profile,
                                                  const std::int32_t& axis) const {
    constexpr std::int32_t fewest = 10, most = 360, refinement = 5;
    constexpr double fullTurn = 6.283185307179586;
    const T radius = GetMaxRadius(profile, axis);
    if (radius <= qxTraits<T>::Eps)
        throw misc::qxException(0, u"Profile could not be revolved. ( maxRadius = 0)");
    if (mTolerance <= qxTraits<T>::Eps2)
        throw misc::qxException(0, u"Profile could not be revolved.(tolerance = 0)");
    if (radius <= mTolerance) return fewest;
    const double byTolerance =
        refinement * std::trunc(fullTurn / double(GetArcSegmentStepAngle(mTolerance, radius)));
    const double byLength = std::trunc(radius * fullTurn / mTolerance);
    const double count = std::max<double>(byTolerance, fewest);
    return std::int32_t(std::clamp<double>(byLength >= 1 ? std::min(count, byLength) : count, fewest, most));
}

template<class T>
misc::qxAutoPointer<qx3dPolyLine<T>> qxRevolveProfileSrv<T>::RotateProfile(const PolyLine& profile, T angle,
                                                                           const std::int32_t& axis,
                                                                           bool heightIsZ) const {
    const PolyLinePtr copy(new PolyLine);
    const T cosine = std::cos(angle), sine = std::sin(angle);
    for (const qxTPoint3d<T>& p : profile.GetPoints()) {
        const T radius = axis == 0 ? p.y : p.x;
        const T u = radius == 0 ? T(0) : radius * cosine, v = radius == 0 ? T(0) : radius * sine;
        if (axis == 0)
            copy->AddPoint({p.x, u, v});
        else if (axis == 2)
            copy->AddPoint({u, v, heightIsZ ? p.z : p.y});
        else
            copy->AddPoint({u, p.y, v});
    }
    return copy;
}

template<class T>
void qxRevolveProfileSrv<T>::Revolve(const PolyLinePtr& profile, std::list<PolyLinePtr>& copies,
                                     bool onlyComplete, const std::int32_t& axis, bool heightIsZ) const {
    const std::int32_t count = GetStepCount(profile, axis);
    const T step = T(6.283185307179586 / count);
    for (std::int32_t i = 0; i < count; ++i) {
        const PolyLinePtr copy = RotateProfile(*profile, T(i) * step, axis, heightIsZ);
        if (!onlyComplete || copy->GetPoints().size() == profile->GetPoints().size()) copies.push_back(copy);
    }
}

template<class T>
void qxRevolveProfileSrv<T>::CreateShapes(const PolyLinePtr& profile, qx3dShapeList<T>& shapes) const {
    constexpr T eps = qxTraits<T>::Eps;
    constexpr std::uint32_t notMonotone = 2236;
    constexpr auto closed = qxCenterlineShape<T>::AllSurfaces;
    using ShapePtr = misc::qxAutoPointer<qx3dShape<T>>;
    const auto onAxis = [](const qxTPoint3d<T>& p) {
        return misc::qxAutoPointer<qx3dPoint<T>>(new qx3dPoint<T>(T(0), p.y, p.z));
    };
    const auto& points = std::as_const(*profile).GetPoints();
    for (std::size_t i = 1; i < points.size(); ++i) {
        const qxTPoint3d<T>&p = points[i - 1], &q = points[i];
        if (q.z - eps > p.z) {
            if (std::abs(p.x - q.x) <= eps)
                shapes.AddShape(ShapePtr(new qxCylinder<T>(onAxis(p), onAxis(q), closed, p.x)));
            else
                shapes.AddShape(ShapePtr(new qxTruncatedCone<T>(onAxis(p), onAxis(q), closed, p.x, q.x)));
        } else if (p.z - eps > q.z) {
            throw qxcadcamException(notMonotone);
        }
    }
}

template<class T> misc::qxAutoPointer<qx3dPolyLine<T>> qxMake3dProfile(const qx2dPolyLine<T>& flat) {
    const misc::qxAutoPointer<qx3dPolyLine<T>> profile(new qx3dPolyLine<T>);
    for (const qxTPoint2d<T>& p : flat.GetPoints()) profile->AddPoint({p.x, p.y, T(0)});
    return profile;
}

template class qxRevolveProfileSrv<float>;
template class qxRevolveProfileSrv<double>;
template misc::qxAutoPointer<qx3dPolyLine<float>> qxMake3dProfile(const qx2dPolyLine<float>&);
template misc::qxAutoPointer<qx3dPolyLine<double>> qxMake3dProfile(const qx2dPolyLine<double>&);

} // namespace cadcam
