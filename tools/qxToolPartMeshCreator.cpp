/*
 * Makes the mesh of a single solid definition and leaves it in mMesh. Wires and revolved solids
 * become a profile that Revolve turns around the z axis, with x as radius and y as height.
 * Extruded solids have a mesh function of their own, and both kinds of turning solids are refused.
 */
#include "tools/qxToolPartMeshCreator.h"

#include "geometry/mesh/qxMeshFactory.h"
#include "tools/CreateExtrudedSolidMesh.h"
#include "tools/meshes/RemoveMembranes.h"
#include "tools/qxRevolvedToolApproximationHelpers.h"
#include "tools/qxSolidDefinitionVisitors.h"

namespace cadcam {

namespace {

template<class T> qx2dContour<T> DrawWire(const qxWireSolidDefinition<T>& wire) {
    constexpr T endless = 10000;
    const T radius = wire.GetDiameter() / 2, length = wire.GetLength();
    const T bottom = wire.IsInfinite() ? -endless : 0, top = wire.IsInfinite() ? endless : length;
    const auto makeLines = [](std::vector<qxTPoint2d<T>> points) {
        return qx2dContour<T>(qx2dPolyLine<T>(std::move(points)));
    };
    // A wire shorter than its radius has no room for the round tip and gets a flat end, as an
    // infinite one does.
    if (wire.IsInfinite() || length < radius)
        return makeLines({{0, bottom}, {radius, bottom}, {radius, top}, {0, top}});
    qx2dContour<T> outline;
    // The tip is a quarter circle. For a diameter of 6 and a length of 20 it runs from (0, 0)
    // around (0, 3) to (3, 3), and the lines go on to (3, 20) and (0, 20).
    outline.AddGeometry(misc::MakeAuto<qx2dArc<T>>(qxTPoint2d<T>(0, radius), radius, T(270), T(90),
                                                   qxTPoint2d<T>(0, 0), qxTPoint2d<T>(radius, radius)));
    outline.AppendContour(makeLines({{radius, radius}, {radius, top}, {0, top}}));
    return outline;
}

// The axis as the meshes of extruded solids number it.
template<class T> std::int32_t GetAxisCode(const qxTPoint3d<T>& planeNormal) {
    // The comparison is exact, so every normal other than these two gets 1, and not just the y
    // axis.
    return planeNormal == qxTPoint3d<T>(1, 0, 0) ? 2 : planeNormal == qxTPoint3d<T>(0, 0, 1) ? 0 : 1;
}

} // namespace

template<class T> void qxToolPartMeshCreator<T>::Visit(const qxWireSolidDefinition<T>& wire) {
    Revolve(DrawWire(wire), wire.GetUnits());
}

template<class T> void qxToolPartMeshCreator<T>::Visit(const qxContourTurningSolidDefinition<T>&) {
    ThrowUnhandledSolid(qxSolidKind::ContourTurning);
}

template<class T> void qxToolPartMeshCreator<T>::Visit(const qxTurningSolidDefinition<T>&) {
    ThrowUnhandledSolid(qxSolidKind::Turning);
}

template<class T> void qxToolPartMeshCreator<T>::Visit(const qxMeshSolidDefinition<T>& solid) {
    // The mesh is taken as it is, without applying mOffset or mTolerance.
    mMesh = solid.GetMesh();
}

template<class T> void qxToolPartMeshCreator<T>::Visit(const qxExtrudedSolidDefinition<T>& solid) {
    // The offset is negated here, whereas Revolve passes it on with its own sign.
    mMesh = *CreateExtrudedSolidMesh(solid, -mOffset, mTolerance,
                                     GetAxisCode(solid.GetProfile().planeNormal.GetPoint()));
}

template<class T> void qxToolPartMeshCreator<T>::Visit(const qxRevolvedSolidDefinition<T>& solid) {
    Revolve(solid.GetContour(), solid.GetUnits());
}

template<class T> void qxToolPartMeshCreator<T>::Revolve(const qx2dContour<T>& profile, std::int32_t units) {
    constexpr std::int32_t zAxis = 2;
    // The offset is applied to the flat profile before it is revolved, so the mesh needs no offset
    // afterwards. Membranes can be removed only once the mesh exists.
    mMesh = *qxMeshFactory<T>::CreateRevolvedProfile(
        units, qxRevolvedToolApproximationHelpers<T>::OffsetProfile(profile, mTolerance, mOffset, false),
        mTolerance, zAxis, false);
    RemoveMembranes(mMesh);
}

template class qxToolPartMeshCreator<float>;
template class qxToolPartMeshCreator<double>;

} // namespace cadcam
