/*
 * Compares, scales and bounds a wire that runs along the z axis, either from 0 to its length or
 * without end in both directions.
 */
#include "tools/qxWireSolidDefinition.h"

#include <limits>

namespace cadcam {

template<class T> bool qxWireSolidDefinition<T>::operator==(const qxWireSolidDefinition& other) const {
    return this == &other || (this->HasSameUnits(other) && mDiameter == other.mDiameter &&
                              mLength == other.mLength && mInfinite == other.mInfinite);
}

// Ignores the first argument and leaves the infinite flag alone.
template<class T> void qxWireSolidDefinition<T>::Scale(std::int32_t, const double& factor) {
    mDiameter *= T(factor);
    mLength *= T(factor);
}

template<class T> qx3dBoundingBox<T> qxWireSolidDefinition<T>::GetBoundingBox() const {
    constexpr T infinity = std::numeric_limits<T>::infinity();
    const T radius = mDiameter * T(0.5);
    // A diameter of 2 and a length of 50 give (-1, -1, 0) to (1, 1, 50).
    return {{-radius, -radius, mInfinite ? -infinity : T(0)},
            {radius, radius, mInfinite ? infinity : mLength}};
}

template class qxWireSolidDefinition<float>;
template class qxWireSolidDefinition<double>;

} // namespace cadcam
