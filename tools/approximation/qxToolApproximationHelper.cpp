/*
 * Turns the triangle mesh of each tool part into a closed outline of radius over height, from
 * which solids and whole tools of revolution are built. Both creating methods go through
 * GetRotationalProfile, which hands a single-precision mesh to the library object, unites the
 * pieces that come back and turns them into the tool's coordinates. The library object comes from
 * a holder local to the creating method, or from the caller, and has to live until the last
 * profile is computed. Solids are made from double outlines, converted to T only for the single
 * solid.
 */
#include "tools/approximation/qxToolApproximationHelper.h"

#include "geometry/contour/qx2dContourUtils.h"
#include "geometry/joining/qx2dContourGapCloser.h"
#include "geometry/mesh/qxMeshConverter.h"
#include "tools/approximation/ProfileTransformations.h"
#include "tools/approximation/qxVelmora.h"
#include "tools/qxRevolvedProfileComposition.h"

namespace cadcam {

namespace {

constexpr auto libraryName = u"qxVelmora.dll";

// Of the sampled box's diagonal.
constexpr float stepRatio = 0.002f;

// The library works in single precision.
qxVelmora::Mesh ToFloat(const qxVelmora::Mesh& mesh) {
    return mesh;
}
// Builds a new float mesh in the same units and leaves the caller's mesh as it is.
qxVelmora::Mesh ToFloat(const misc::qxAutoPointer<qxTMesh<double>>& mesh) {
    const auto converted = misc::MakeAuto<qxTMesh<float>>(mesh->GetUnits());
    qxMeshConverter::Convert(*mesh, *converted);
    return converted;
}

// The pieces touch or overlap.
qx2dContour<double> Unite(const qxVelmora::Profiles& pieces, float step) {
    // Pieces that don't meet yet stay side by side in the vector until a later piece joins them,
    // so the count is tested only after the loop. An empty list of pieces also ends in the
    // exception.
    std::vector<qx2dContour<double>> united;
    for (const auto& piece : pieces) {
        const auto closed = qx2dContourGapCloser::CloseGaps<double>(
            qx2dContourUtils::ConvertContour<double>(piece), step * 0.05f, true);
        united = united.empty() ? std::vector{closed}
                                : qxRevolvedProfileComposition::UniteProfiles(united, {closed}, step * 0.1f);
    }
    if (united.size() != 1)
        throw misc::qxException(0, "Error in qxToolApproximationHelper<T>::CreateGenericRevolvedTool: "
                                   "Rotational profile of mesh does not contain exactly one contour.");
    return united.front();
}

} // namespace

template<class T>
qx2dContour<double> qxToolApproximationHelper<T>::GetRotationalProfile(const Mesh& source, qxVelmora& velmora,
                                                                       const HeightRange& range) {
    const qxVelmora::Mesh mesh = ToFloat(source);
    auto [smallest, largest] = std::as_const(*mesh).GetBoundingBox();
    // The range can only narrow the mesh's own box; the default infinities leave it unchanged.
    smallest.z = std::max(smallest.z, static_cast<float>(range.min));
    largest.z = std::min(largest.z, static_cast<float>(range.max));
    // A box of 30 x 40 x 120 has a diagonal of 130 and so a step of 0.26. The tolerances follow
    // from it: 0.026 for the library and for uniting, 0.013 for closing gaps.
    const float step = stepRatio * (largest - smallest).Length();

    const qxVelmora::Vector zero(0, 0, 0);
    velmora.SetBox(true, &smallest, &largest);
    velmora.SetModel(3);
    velmora.SetStep(step);
    velmora.SetAxis(2, &zero);
    velmora.SetMode(1);
    velmora.AddMesh(mesh, 0, &zero, &zero);
    // A point at height 10 and radius 3 arrives as (10, 3), is rotated to (-3, 10) and mirrored to
    // (3, 10).
    const auto pieces = velmora.GetRotationalProfile(step * 0.1f);
    // Its radii run upwards.
    return MirrorContour(RotateContourDeg<double>(Unite(*pieces, step), 90), false);
}

template<class T>
misc::qxAutoPointer<qxRevolvedSolidDefinition<T>>
qxToolApproximationHelper<T>::CreateRevolvedSolidDefinition(const Mesh& mesh, std::int32_t units,
                                                            const HeightRange& range, qxVelmora* velmora) {
    // Only this empty solid uses the units passed in; otherwise the mesh's own units count.
    if (!mesh || std::as_const(*mesh).GetTriangles().empty())
        return misc::MakeAuto<qxRevolvedSolidDefinition<T>>(units);
    // Stays empty when the caller gives an object. Otherwise velmora points to what it holds, so
    // it must outlive the profile call.
    qxVelmoraLibrary library;
    if (!velmora) velmora = &LoadVelmora(library, libraryName);
    return misc::MakeAuto<qxRevolvedSolidDefinition<T>>(
        qx2dContourUtils::ConvertContour<T>(GetRotationalProfile(mesh, *velmora, range)), mesh->GetUnits());
}

template<class T>
misc::qxAutoPointer<qxGenericRevolvedTool>
qxToolApproximationHelper<T>::CreateGenericRevolvedTool(const Mesh& cuttingPart, const Mesh& nonCuttingPart,
                                                        const Mesh& arbor, const Mesh& holder,
                                                        std::int32_t units) {
    qxVelmoraLibrary library;
    qxVelmora& velmora = LoadVelmora(library, libraryName);
    // The four parts share one loaded object, and each profile call sets box, step and axis anew
    // for its mesh.
    const auto makeSolid = [&](const Mesh& mesh) {
        return mesh ? qxRevolvedSolidDefinition<double>(GetRotationalProfile(mesh, velmora), mesh->GetUnits())
                    : qxRevolvedSolidDefinition<double>(units);
    };
    const qxHolder holderPart(makeSolid(holder));
    const qxArbor arborPart(makeSolid(arbor));
    const qxNonCuttingPartDefinition<double> nonCutting(makeSolid(nonCuttingPart));
    return misc::MakeAuto<qxGenericRevolvedTool>(
        holderPart, arborPart, nonCutting, qxCuttingPartDefinition<double>(makeSolid(cuttingPart)), units);
}

// The header declares these two as extern, so other units link to them; a further T needs a line
// here.
template struct qxToolApproximationHelper<float>;
template struct qxToolApproximationHelper<double>;

} // namespace cadcam
