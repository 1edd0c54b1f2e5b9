/*
 * Describes the holder solids of turning tools, either by a set of parameters or by a contour.
 * Both kinds share a base with thickness, hand and shank kind, whose full constructor rejects bad
 * values before the derived part is built. The parameter kind reports only its thickness as a
 * bounding box, so its outline has to be asked from qxTurningSolidDefinitionHelper. The template
 * bodies are here, hence the instantiations for float and double at the end.
 */
#include "tools/qxTurningSolidDefinition.h"

#include "geometry/contour/qx2dSelfIntersectionChecker.h"
#include "geometry/core/qxcadcamException.h"
#include "geometry/joining/MakeContourContinuous.h"

namespace cadcam {

namespace {

enum ShankKind : std::uint32_t { Rectangular, Cylindrical };

// The hand has to be 0 or 1. Shank kind 1 is known but refused with its own code, 2259, and 2 or
// more gives 2265. The first failing check decides which code is thrown.
template<class T> void CheckHolder(std::uint32_t hand, std::uint32_t shankKind, T thickness) {
    if (hand > 1) throw qxcadcamException(2266);
    if (shankKind == Cylindrical) throw qxcadcamException(2259);
    if (shankKind != Rectangular) throw qxcadcamException(2265);
    // The negated comparison also rejects a NaN thickness, which thickness <= Eps would let
    // through.
    if (!(thickness > qxTraits<T>::Eps)) throw qxcadcamException(2036);
}

// An empty outline passes. Rounding gaps are closed in a copy, so the caller's contour keeps them;
// an outline that is still open or crosses itself gives 3415.
template<class T> void CheckOutline(const qx2dContour<T>& contour) {
    if (contour.GetElements().empty()) return;
    qx2dContour<T> closed(contour);
    qx2dContourUtils::CloseRoundingGaps(closed);
    if (!closed.IsClosed() || qx2dSelfIntersectionChecker::HasSelfIntersections(closed))
        throw qxcadcamException(3415);
}

} // namespace

template<class T>
qxTypedExtrudedSolidDefinition<T>::qxTypedExtrudedSolidDefinition(std::int32_t units)
    : qxSolidDefinition<T>(units), mThickness(units == measures::qxMetric ? T(10) : T(0.393)) {}

template<class T>
qxTypedExtrudedSolidDefinition<T>::qxTypedExtrudedSolidDefinition(std::uint32_t hand, std::uint32_t shankKind,
                                                                  T thickness, std::int32_t units)
    : qxSolidDefinition<T>(units), mThickness(thickness), mShankKind(shankKind), mHand(hand) {
    CheckHolder(hand, shankKind, thickness);
}

// Both derived boxes in this code run from 0 to mThickness along y, so the height equals the
// thickness.
template<class T> T qxTypedExtrudedSolidDefinition<T>::GetHeight() const {
    return this->GetBoundingBox().GetSize().y;
}

template<class T>
qxTurningSolidDefinition<T>::qxTurningSolidDefinition(std::int32_t units, std::uint32_t insertType,
                                                      std::uint32_t type)
    : qxTypedExtrudedSolidDefinition<T>(units), mInsertType(insertType), mType(type),
      mParameters(qxTurningSolidDefinitionParameters<T>(units, insertType, type).parameters) {}

template<class T>
qxTurningSolidDefinition<T>::qxTurningSolidDefinition(const qxTurningSolidDefinitionParameters<T>& record)
    : qxTypedExtrudedSolidDefinition<T>(record.hand, record.shankKind, record.thickness, record.units),
      mInsertType(record.insertType), mType(record.type), mParameters(record.parameters) {
    record.Validate();
}

// Callers rely on it that the numbers do not count.
template<class T> bool qxTurningSolidDefinition<T>::operator==(const qxTurningSolidDefinition& other) const {
    return this->HasSameUnits(other);
}

template<class T> void qxTurningSolidDefinition<T>::Scale(std::int32_t, const double& factor) {
    // How the parameters scale is left to the record, so it is built with the same insert type and
    // type, loaded with the current values, scaled and read back.
    qxTurningSolidDefinitionParameters<T> record(this->GetUnits(), mInsertType, mType);
    record.thickness = this->mThickness;
    record.parameters = mParameters;
    record.Scale(factor);
    this->mThickness = record.thickness;
    mParameters = record.parameters;
}

// Takes only the types and the parameters. Thickness, hand, shank kind and units stay, so the
// record has to be in this definition's units.
template<class T>
void qxTurningSolidDefinition<T>::SetParameters(const qxTurningSolidDefinitionParameters<T>& record) {
    mInsertType = record.insertType;
    mType = record.type;
    mParameters = record.parameters;
}

template<class T> qx3dBoundingBox<T> qxTurningSolidDefinition<T>::GetBoundingBox() const {
    return {{0, 0, 0}, {0, this->mThickness, 0}};
}

template<class T>
qxContourTurningSolidDefinition<T>::qxContourTurningSolidDefinition(std::int32_t units)
    : qxTypedExtrudedSolidDefinition<T>(units) {}

template<class T>
qxContourTurningSolidDefinition<T>::qxContourTurningSolidDefinition(const qx2dContour<T>& contour,
                                                                    T thickness, std::uint32_t hand,
                                                                    std::uint32_t shankKind,
                                                                    std::int32_t units)
    : qxTypedExtrudedSolidDefinition<T>(hand, shankKind, thickness, units), mContour(contour) {
    CheckOutline(contour);
}

template<class T>
bool qxContourTurningSolidDefinition<T>::operator==(const qxContourTurningSolidDefinition& other) const {
    return this->HasSameUnits(other);
}

template<class T> void qxContourTurningSolidDefinition<T>::Scale(std::int32_t, const double& factor) {
    mContour.Scale(factor);
    this->mThickness *= T(factor);
}

// An empty outline spans everything.
template<class T> qx3dBoundingBox<T> qxContourTurningSolidDefinition<T>::GetBoundingBox() const {
    // The outline's y becomes z and the thickness fills y: an outline from (0, 0) to (25, 150)
    // with thickness 20 gives (0, 0, 0) to (25, 20, 150).
    const qx2dBoundingBox<T>& outline = GetContour().GetBoundingBox();
    return {{outline.min.x, 0, outline.min.y}, {outline.max.x, this->mThickness, outline.max.y}};
}

// Unlike GetBoundingBox, this lays the outline in x and y with the length running towards negative
// y, and both z values are the thickness. With A 150, C 25, D 20 and thickness 20 the box goes
// from (0, -150, 20) to (25, 0, 20).
template<class T>
qx3dBoundingBox<T>
qxTurningSolidDefinitionHelper::Get3dBoundingBox(const qxTurningSolidDefinition<T>& holder) {
    constexpr std::uint32_t diamond = 1, square = 3, groove = 8;
    const std::uint32_t insert = holder.GetInsertType(), type = holder.GetType();
    // Insert types 1 to 3 have no box for types 8 and 10: insert 2 with type 8 throws, insert 8
    // with type 8 doesn't.
    if (insert >= diamond && insert <= square && (type == 8 || type == 10))
        throw misc::qxException(0, u"cadcam::qxTurningSolidDefinitionHelper::Get3dBoundingBox: Unsupported "
                                   u"insert and type!");
    const T width = insert == groove && type == 2 ? holder.GetParameterB() + holder.GetParameterC()
                                                  : std::max(holder.GetParameterC(), holder.GetParameterD());
    const T length = holder.GetParameterA(), top = holder.GetThickness();
    // Taking 0 into each min and max keeps the corners in order for a negative size too.
    return {{std::min(T(0), width), std::min(T(0), -length), top},
            {std::max(T(0), width), std::max(T(0), -length), top}};
}

template<class T>
qx2dBoundingBox<T>
qxTurningSolidDefinitionHelper::Get2dBoundingBox(const qxTurningSolidDefinition<T>& holder) {
    const qx3dBoundingBox<T> box = Get3dBoundingBox(holder);
    return {{box.min.x, box.min.y}, {box.max.x, box.max.y}};
}

// The helper isn't a template itself, so its member templates need their own instantiations; those
// of the classes below don't cover them.
#define QX_TURNING_SOLID_BOXES(T)                                                                            \
    template qx3dBoundingBox<T> qxTurningSolidDefinitionHelper::Get3dBoundingBox(                            \
        const qxTurningSolidDefinition<T>&);                                                                 \
    template qx2dBoundingBox<T> qxTurningSolidDefinitionHelper::Get2dBoundingBox(                            \
        const qxTurningSolidDefinition<T>&);
QX_TURNING_SOLID_BOXES(float)
QX_TURNING_SOLID_BOXES(double)

template class qxTypedExtrudedSolidDefinition<float>;
template class qxTypedExtrudedSolidDefinition<double>;
template class qxTurningSolidDefinition<float>;
template class qxTurningSolidDefinition<double>;
template class qxContourTurningSolidDefinition<float>;
template class qxContourTurningSolidDefinition<double>;

} // namespace cadcam
