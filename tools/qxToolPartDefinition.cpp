/*
 * Holds the shape of a tool part, such as a holder or an arbor, as a solid of its own. Solids are
 * cloned on the way in, so parts don't share them and one can be scaled without changing another.
 */
#include "tools/qxToolPartDefinition.h"

#include "tools/qxSolidDefinitionVisitors.h"

namespace cadcam {

// A part made from units alone gets a revolved solid without a profile, so the methods that
// dereference mSolid have an object to work on.
template<class T>
qxToolPartDefinition<T>::qxToolPartDefinition(std::int32_t units)
    : qxMeasurable(units), mSolid(misc::MakeAuto<qxRevolvedSolidDefinition<T>>(units)) {}

template<class T>
qxToolPartDefinition<T>::qxToolPartDefinition(const qxSolidDefinition<T>& solid)
    : qxMeasurable(solid.GetUnits()), mSolid(CloneSolid(solid)) {}

template<class T>
qxToolPartDefinition<T>::qxToolPartDefinition(const qxToolPartDefinition& other)
    : qxMeasurable(other), mSolid(CloneSolid(*other.mSolid)) {}

template<class T>
qxToolPartDefinition<T>& qxToolPartDefinition<T>::operator=(const qxToolPartDefinition& other) {
    // The clone is complete before the old solid is let go, so assigning a part to itself works.
    AssignSolidDefinition(*other.mSolid);
    qxMeasurable::operator=(other);
    return *this;
}

// The solid may have had other units than the part: it is converted by its own.
template<class T> void qxToolPartDefinition<T>::Scale(std::int32_t units, const double& factor) {
    mSolid->SetUnits(units, factor == 1.0);
}

template<class T> void qxToolPartDefinition<T>::AssignSolidDefinition(const qxSolidDefinition<T>& solid) {
    // The units of the part stay as they were. A caller with a solid in other units has to set
    // them itself.
    mSolid = CloneSolid(solid);
}

template<class T> T qxToolPartDefinition<T>::GetHeight() const {
    const qx3dBoundingBox<T> box = mSolid->GetBoundingBox();
    return box.IsInitialized() ? box.max.z - box.min.z : T(0);
}

template<class T> bool qxToolPartDefinition<T>::operator==(const qxToolPartDefinition& other) const {
    return this->HasSameUnits(other) && qxSolidDefinitionComparer::AreEqual(*mSolid, *other.mSolid);
}

template class qxToolPartDefinition<float>;
template class qxToolPartDefinition<double>;

} // namespace cadcam
