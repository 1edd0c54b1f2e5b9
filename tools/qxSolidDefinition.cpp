/*
 * Derives the height and the flat x-z box of a solid from its 3D bounding box; an uninitialized
 * box counts as height 0.
 */
#include "tools/qxSolidDefinition.h"

namespace cadcam {

template<class T> T qxSolidDefinition<T>::GetHeight() const {
    const qx3dBoundingBox<T> box = GetBoundingBox();
    return box.IsInitialized() ? box.max.z - box.min.z : T(0);
}

template<class T> qx2dBoundingBox<T> qxSolidDefinition<T>::Get2dBoundingBox() const {
    const qx3dBoundingBox<T> box = GetBoundingBox();
    return {{box.min.x, box.min.z}, {box.max.x, box.max.z}};
}

template class qxSolidDefinition<float>;
template class qxSolidDefinition<double>;

} // namespace cadcam
