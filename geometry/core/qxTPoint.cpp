/*
 * Brings vectors to unit length and derives perpendiculars, tolerant comparisons and text from
 * points. GetNormalized works on a copy through Normalize, so the rule that an exactly zero vector
 * throws reaches GetOrthogonal too, while GetNormalizedOrZero tests for zero first. The
 * instantiations at the end supply the code behind the header's extern templates.
 */
#include "geometry/core/qxTPoint.h"

#include "geometry/core/qxMatrix.h"
#include "misc/src/NumberText.h"

#include <algorithm>
#include <limits>

namespace cadcam {
namespace {

// The squares of very short and very long vectors leave the range of T; such a vector is scaled first.
template<class P, class T> void ScaleToUnitLength(P& vector, T largestCoordinate) {
    // In float, (3e20, 4e20, 0) has an infinite square. Divided by 4e20 it becomes (0.75, 1, 0)
    // with length 1.25, which gives (0.6, 0.8, 0).
    const T squared = vector.Length2();
    if (squared < std::numeric_limits<T>::min() || squared > std::numeric_limits<T>::max())
        vector /= largestCoordinate;
    vector /= vector.Length();
}

} // namespace

template<class T> void qxTPoint2d<T>::Normalize() {
    if (x == 0 && y == 0) throw qxcadcamException(2189);
    ScaleToUnitLength(*this, std::max(std::abs(x), std::abs(y)));
}

template<class T> qxTPoint2d<T> qxTPoint2d<T>::GetNormalized() const {
    qxTPoint2d unit = *this;
    unit.Normalize();
    return unit;
}

template<class T> bool qxTPoint3d<T>::IsEqualTol(const qxTPoint3d& o, T tolerance) const {
    const auto isNear = [&](T a, T b) { return std::abs(double(a) - double(b)) <= double(tolerance); };
    return isNear(x, o.x) && isNear(y, o.y) && isNear(z, o.z);
}

template<class T> bool qxTPoint3d<T>::IsWithinDistance(const qxTPoint3d& o, T tolerance) const {
    // Comparing squares saves the root, but a negative tolerance then acts as its magnitude; in
    // IsEqualTol it matches nothing.
    return tolerance * tolerance >= std::abs(SquaredDistance(*this, o));
}

template<class T> void qxTPoint3d<T>::Normalize() {
    if (IsZero()) throw qxcadcamException(2189);
    if constexpr (std::is_integral_v<T>) {
        // Integer division cuts towards zero: (0, 0, 7) gives (0, 0, 1), but (3, 0, 4) with length
        // 5 gives the zero vector.
        if (const T length = Length(); length != 0)
            *this /= length;
        else // the sum of squares has wrapped
            *this = qxTPoint3d(qxTPoint3d<double>(*this).GetNormalized());
    } else {
        ScaleToUnitLength(*this, std::max({std::abs(x), std::abs(y), std::abs(z)}));
    }
}

template<class T> qxTPoint3d<T> qxTPoint3d<T>::GetNormalized() const {
    qxTPoint3d unit = *this;
    unit.Normalize();
    return unit;
}

template<class T> qxTPoint3d<T> qxTPoint3d<T>::GetNormalizedOrZero() const {
    return IsZero() ? qxTPoint3d() : GetNormalized();
}

template<class T> qxTPoint3d<T> qxTPoint3d<T>::GetOrthogonal() const {
    const qxTPoint3d unit = GetNormalized();
    // Shifting the coordinates round gives a second direction to cross with: for (0, 0, 1) it is
    // (0, 1, 0), and the normal is (1, 0, 0).
    qxTPoint3d normal = Cross(qxTPoint3d(unit.y, unit.z, unit.x), unit);
    if (normal.IsZero()) normal = {unit.z, 0, -unit.x}; // along (1, 1, 1)
    return normal.GetNormalized();
}

template<class T> void qxTPoint3d<T>::ZeroSmallCoordinates(T tolerance) {
    for (T* c : {&x, &y, &z})
        if (std::abs(*c) <= tolerance) *c = 0;
}

template<class T> misc::qxstring qxTPoint3d<T>::ToString(std::uint16_t precision) const {
    const auto text = [&](T coordinate) { return misc::ToString(coordinate, precision); };
    return "(" + text(x) + ", " + text(y) + ", " + text(z) + ")";
}

template struct qxTPoint2d<float>;
template struct qxTPoint2d<double>;
template struct qxTPoint3d<int>;
template struct qxTPoint3d<float>;
template struct qxTPoint3d<double>;

} // namespace cadcam
