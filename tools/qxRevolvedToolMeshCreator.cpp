/*
 * Turns a revolved tool into a triangle mesh. The constructor computes the outline of the selected
 * parts, closes it to the axis, and meshes separately the holders and arbors that aren't revolved.
 * CreateMesh then revolves the outline about the z axis and merges the result with a copy of those
 * mounts. It can be called repeatedly, since the profile and the mounts are kept unchanged in
 * these steps and the rings are cleared at the start.
 */
#include "tools/qxRevolvedToolMeshCreator.h"

#include "geometry/mesh/qxMeshConverter.h"
#include "geometry/mesh/qxMeshFactory.h"
#include "geometry/mesh/qxRevolveProfileSrv.h"
#include "geometry/mesh/qxWriteSTL.h"
#include "tools/meshes/RemoveMembranes.h"
#include "tools/meshes/ToolMeshCreators.h"
#include "tools/qxExtrudedTools.h"
#include "tools/qxGenericRevolvedTool.h"
#include "tools/qxRevolvedToolApproximation.h"
#include "tools/qxSolidDefinitionVisitors.h"

namespace cadcam {

namespace {

// Extruded tools get an error code of their own, while other kinds end in the general exception.
const qxRevolvedTool& CastToRevolvedTool(const qxTool& tool) {
    if (const auto* revolved = dynamic_cast<const qxRevolvedTool*>(&tool)) return *revolved;
    if (dynamic_cast<const qxGenericExtrudedTool*>(&tool)) throw qxtoolapproximationException(2176);
    throw misc::qxException(0, "qxRevolvedToolMeshCreator: Not implemented!");
}

// Holders and arbors that aren't in the outline.
qxTMesh<double> MeshMounts(const qxRevolvedTool& tool, const qxToolMeshOptions& options) {
    qxTMesh<double> mesh(tool.GetUnits());
    const auto add = [&](qxToolPartFlags kind, const qxToolPartDefinition<double>& part, double height) {
        // Revolved parts are already contained in the outline, so adding them here would put them
        // into the mesh twice.
        if (options.Has(kind) && GetSolidKind(*part.GetSolidDefinition()) != qxSolidKind::Revolved)
            AddPartMesh(mesh, part, qxMatrix<double, 4, 4>::CreateTranslation({0, 0, height}), options);
    };
    // A generic tool stores a height with each of its parts, whereas for other tools the heights
    // follow from the stacking order.
    if (const auto* generic = dynamic_cast<const qxGenericRevolvedTool*>(&tool)) {
        const qxToolPartsContainer& parts = generic->GetPartsContainer();
        for (const auto& [part, height] : parts.GetHolders()) add(qxHolderFlag, *part, height);
        for (const auto& [part, height] : parts.GetArbors()) add(qxArborFlag, *part, height);
    } else {
        const double height = tool.GetToolHeight();
        // The holder stands on the arbor: with a tool height of 50 and an arbor of 30 it starts at
        // 80. The arbor's height counts even if the arbor itself isn't selected.
        add(qxHolderFlag, tool.GetHolder(), height + tool.GetArbor().GetHeight());
        add(qxArborFlag, tool.GetArbor(), height);
    }
    return mesh;
}

} // namespace

template<class T>
misc::qxAutoPointer<qx3dPolyLine<T>> qxCloseProfileToAxis(const qx2dPolyLine<double>& flat) {
    auto profile = misc::MakeAuto<qx3dPolyLine<T>>();
    const auto& points = flat.GetPoints();
    if (points.empty()) return profile;
    // An open profile that ends away from the axis gets a further point on the axis at the same
    // height, which becomes a flat face when revolved. From (5, 0), (5, 30) come the x, z pairs
    // (0, 0), (5, 0), (5, 30), (0, 30).
    const auto leadToAxis = [&](const qxTPoint2d<double>& end) {
        if (!flat.IsClosed() && end.x > qxTraits<T>::Eps) profile->AddPoint({0, 0, T(end.y)});
    };
    leadToAxis(points.front());
    for (const auto& point : points) profile->AddPoint({T(point.x), 0, T(point.y)});
    leadToAxis(points.back());
    return profile;
}

// The mesh of the mounts is created with mUnits, so the class has to declare mUnits before
// mMounts. The cast comes first in the body and rejects other tools before the outline is
// computed.
template<class T>
qxRevolvedToolMeshCreator<T>::qxRevolvedToolMeshCreator(const qxTool& tool, T chordTolerance, T offset,
                                                        std::uint32_t parts)
    : mUnits(tool.GetUnits()), mTolerance(chordTolerance), mMounts(misc::MakeAuto<qxTMesh<T>>(mUnits)) {
    const qxRevolvedTool& revolved = CastToRevolvedTool(tool);
    const auto selection = qxToolPartSelection::FromFlags(int(parts));
    const auto outline = CreateRevolvedToolApproximation(tool, chordTolerance, offset, selection).value();
    mProfile = qxCloseProfileToAxis<T>(outline.GetPartsPolyline(selection, chordTolerance));
    qxMeshConverter::Convert(MeshMounts(revolved, {chordTolerance, offset, parts}), *mMounts);
}

template<class T>
misc::qxAutoPointer<qxTMesh<T>> qxRevolvedToolMeshCreator<T>::CreateMesh(bool invertOrientation) {
    constexpr std::int32_t zAxis = 2;
    auto mesh = misc::MakeAuto<qxTMesh<T>>(*mMounts);
    mRings.clear();
    const auto& points = GetProfile().GetPoints();
    // Fewer than two points enclose nothing, so the result consists of the mounts alone.
    if (points.size() < 2) return mesh;
    qxRevolveProfileSrv<T>(mTolerance).Revolve(mProfile, mRings, true, zAxis, true);
    using Factory = qxMeshFactory<T>;
    // A profile that returns to its first point makes a surface closed in itself, like a ring, and
    // needs no caps.
    const auto caps = points.front() == points.back() ? Factory::NoCaps : Factory::BothCaps;
    const MeshPtr body = Factory::CreateFromSilhouettes(mUnits, mRings, invertOrientation, caps, zAxis, 0, 0);
    // Runs before the merge, so the mounts aren't touched by it.
    RemoveMembranes(*body);
    mesh->Merge(*body);
    return mesh;
}

template<class T> void qxRevolvedToolMeshCreator<T>::WriteProfile(const misc::qxstring& fileName) const {
    qxWritePointList(GetProfile(), fileName);
}

template misc::qxAutoPointer<qx3dPolyLine<float>> qxCloseProfileToAxis(const qx2dPolyLine<double>&);
template misc::qxAutoPointer<qx3dPolyLine<double>> qxCloseProfileToAxis(const qx2dPolyLine<double>&);
template class qxRevolvedToolMeshCreator<float>;
template class qxRevolvedToolMeshCreator<double>;

} // namespace cadcam
