/*
 * Fills the getter's origin and three axes from the system that accepted it: three axes are
 * copied, two are completed, and fewer end in an exception before any field is touched.
 */
#include "geometry/core/geoDef/qxTCoordSystem.h"

#include "misc/src/qxException.h"

namespace geoDef {

template<class T> void qxTCSijkGetter<T>::Visit(const qxTijkCoordSystem3d<T>& system) {
    origin = system.GetOrigin();
    i = system.GetI();
    j = system.GetJ();
    k = system.GetK();
}

template<class T> void qxTCSijkGetter<T>::Visit(const qxTijCoordSystem3d<T>& system) {
    origin = system.GetOrigin();
    i = system.GetI();
    j = system.GetJ();
    // Makes i, j and k right-handed. The length is not normalised: i = (2, 0, 0) and j = (0, 3, 0)
    // give (0, 0, 6).
    k = i.Cross(j);
}

template<class T> void qxTCSijkGetter<T>::Visit(const qxTiCoordSystem3d<T>&) {
    throw misc::qxException(0, u"Unable to get Helix coordinates from an qxTiCoordSystem3d");
}

template<class T> void qxTCSijkGetter<T>::Visit(const qxTCoordSystem3d<T>&) {
    throw misc::qxException(0, u"Unable to get Helix coordinates from an qxTCoordSystem3d");
}

template<class T> void qxTCSijkGetter<T>::Visit(const qxTAbstractCoordSystem3d<T>&) {
    throw misc::qxException(0, u"Unable to get coordinates from an abstract class");
}

template class qxTCSijkGetter<float>;
template class qxTCSijkGetter<double>;

} // namespace geoDef
