/*
 * Moves the surface of a solid outwards by an offset, or inwards by a negative one, with one
 * visitor method for each kind of solid. Offset makes a visitor for a single solid, which leaves
 * its answer in the result field; kinds that can't be handled throw instead. Extruded and revolved
 * solids are rebuilt from offset contours, and meshes go to a library that is loaded for the call.
 * Where an extruded or revolved solid vanishes, the result is an empty solid in the same units and
 * not an empty pointer. Fallbacks show in the debug output alone.
 */
#include "collision/conversion/qxSolidDefinitionOffsetter.h"

#include "collision/conversion/RevolvedProfileOffset.h"
#include "collision/conversion/qxMeshOffsetter.h"
#include "geometry/joining/MakeContourContinuous.h"
#include "geometry/mesh/qxMeshConverter.h"
#include "geometry/mesh/qxMeshDecimator.h"
#include "geometry/offset/qx2dContourOffsetterImpl.h"
#include "geometry/reduction/qxParallelSegmentsEliminator.h"
#include "misc/src/qxLibrary.h"
#include "platform/DebugOutput.h"
#include "tools/qxRevolvedToolApproximationHelpers.h"
#include "tools/qxSolidDefinitionVisitors.h"

#include <algorithm>
#include <cmath>

namespace cc {
namespace {

using cadcam::qx2dContour;

// A std::unique_ptr does not call its deleter for a null pointer, so a library that failed to load
// is never freed.
struct FreeLibrary {
    void operator()(void* library) const { misc::qxLibrary::FreeLibrary(library); }
};

qx2dContour<double> CloseOutline(const qx2dContour<double>& outline) {
    constexpr double tolerance = 1e-6;
    qx2dContour<double> closed(outline);
    // An outline that is closed already comes back unchanged, without the clean-up below. For the
    // others the clean-up comes last, so that it also covers the segments that closing the gaps
    // has altered.
    if (closed.IsClosed()) return closed;
    cadcam::qx2dContourUtils::CloseRoundingGaps(closed);
    cadcam::qxParallelSegmentsEliminator::Eliminate(closed, tolerance, false);
    return closed;
}

} // namespace

// One visitor serves one solid: result starts empty, is set by the Visit that matches, and stays
// empty if that throws.
class qxSolidDefinitionOffsetter::qxSolidDefinitionOffsetterVisitor
    : public cadcam::qxSolidDefinitionVisitorGetter<double> {
public:
    qxSolidDefinitionOffsetterVisitor(double offset, double tolerance)
        : mOffset(offset), mTolerance(tolerance) {}

    void Visit(const cadcam::qxWireSolidDefinition<double>&) override;
    void Visit(const cadcam::qxContourTurningSolidDefinition<double>&) override;
    void Visit(const cadcam::qxTurningSolidDefinition<double>&) override;
    void Visit(const cadcam::qxMeshSolidDefinition<double>&) override;
    void Visit(const cadcam::qxExtrudedSolidDefinition<double>&) override;
    void Visit(const cadcam::qxRevolvedSolidDefinition<double>&) override;

    SolidPtr result;

private:
    using MeshPtr = misc::qxAutoPointer<cadcam::qxTMesh<double>>;

    static void Write(const char* text, const char* function = "Visit");
    MeshPtr OffsetMeshByVelmoraMeshOffsetter(const cadcam::qxTMesh<double>&) const;
    qx2dContour<double> OffsetProfile(const qx2dContour<double>&) const;

    double mOffset, mTolerance;
};

qxSolidDefinitionOffsetter::SolidPtr
qxSolidDefinitionOffsetter::Offset(const cadcam::qxSolidDefinition<double>& solid, double offset,
                                   double tolerance) {
    qxSolidDefinitionOffsetterVisitor visitor(offset, tolerance);
    solid.Accept(visitor);
    return visitor.result;
}

void qxSolidDefinitionOffsetter::qxSolidDefinitionOffsetterVisitor::Write(const char* text,
                                                                          const char* function) {
    platform::WriteDebugOutput(
        std::string("qxSolidDefinitionOffsetter::qxSolidDefinitionOffsetterVisitor::") + function + ":\t" +
        text + "\n");
}

void qxSolidDefinitionOffsetter::qxSolidDefinitionOffsetterVisitor::Visit(
    const cadcam::qxWireSolidDefinition<double>& wire) {
    Write("qxWireSolidDefinition ...");
    // The offset counts on both sides of the axis. A diameter of 0.25 with an offset of -0.1
    // leaves 0.05; with -0.125 it leaves 0 and throws. The negated comparison also catches a
    // diameter that is not a number.
    const double diameter = wire.GetDiameter() + 2 * mOffset;
    if (!(diameter > 0)) cadcam::ThrowUnhandledSolid(cadcam::qxSolidKind::Wire);
    if (!wire.IsInfinite()) {
        Write("WARNING: wireSolidDefinition - offset wire length & start POSITION must be adapted !!");
        if (!(wire.GetLength() > 0)) cadcam::ThrowUnhandledSolid(cadcam::qxSolidKind::Wire);
    }
    Write("WARNING: wireSolidDefinition offsetting NOT yet tested !!");
    result = SolidPtr(new cadcam::qxWireSolidDefinition<double>(diameter, wire.GetLength(), wire.GetUnits(),
                                                                wire.IsInfinite()));
}

void qxSolidDefinitionOffsetter::qxSolidDefinitionOffsetterVisitor::Visit(
    const cadcam::qxContourTurningSolidDefinition<double>&) {
    Write("qxContourTurningSolidDefinition ...");
    Write("WARNING: qxContourTurningSolidDefinition offsetting NOT yet implemented !!");
    cadcam::ThrowUnhandledSolid(cadcam::qxSolidKind::ContourTurning);
}

void qxSolidDefinitionOffsetter::qxSolidDefinitionOffsetterVisitor::Visit(
    const cadcam::qxTurningSolidDefinition<double>&) {
    Write("qxTurningSolidDefinition ...");
    Write("WARNING: qxTurningSolidDefinition offsetting NOT yet implemented !!");
    cadcam::ThrowUnhandledSolid(cadcam::qxSolidKind::Turning);
}

void qxSolidDefinitionOffsetter::qxSolidDefinitionOffsetterVisitor::Visit(
    const cadcam::qxMeshSolidDefinition<double>& solid) {
    Write("qxMeshSolidDefinition ...");
    // The caller gets a solid either way and can't see from it whether the offset was applied.
    if (const MeshPtr mesh = OffsetMeshByVelmoraMeshOffsetter(solid.GetMesh())) {
        result = SolidPtr(new cadcam::qxMeshSolidDefinition<double>(mesh));
    } else {
        Write("WARNING: meshSolidDefinition could NOT be offset (original mesh is used) !!");
        result = cadcam::CloneSolid(solid);
    }
}

auto qxSolidDefinitionOffsetter::qxSolidDefinitionOffsetterVisitor::OffsetMeshByVelmoraMeshOffsetter(
    const cadcam::qxTMesh<double>& mesh) const -> MeshPtr {
    // Declared first: what the library has made goes before it does.
    const std::unique_ptr<void, FreeLibrary> library(misc::qxLibrary::TryLoad(u"qxVelmora.dll"));
    if (!library) {
        Write("WARNING: offsetting NOT possible (qxVelmora lib not available) !!",
              "OffsetMeshByVelmoraMeshOffsetter");
        return {};
    }
    using Create = qxMeshOffsetter* (*)();
    using Free = void (*)(qxMeshOffsetter*);
    const auto create =
        reinterpret_cast<Create>(misc::qxLibrary::GetSymbol(library.get(), "CreateMeshOffsetter"));
    const auto free = reinterpret_cast<Free>(misc::qxLibrary::GetSymbol(library.get(), "FreeMeshOffsetter"));

    // The tolerance is kept from falling below 0.01, and the cells follow it: 0.05 gives cells of
    // 3, while a requested 0.001 is raised to 0.01 and gives cells of 0.6.
    constexpr float finest = 0.01f, cellsPerTolerance = 60;
    const float tolerance = std::max(finest, float(mTolerance));
    // The library works on float meshes, so the mesh is copied into one and the outcome is copied
    // back to double at the end.
    const qxMeshOffsetter::MeshPtr source(new cadcam::qxTMesh<float>(mesh.GetUnits()));
    cadcam::qxMeshConverter::Convert(mesh, *source);
    qxMeshOffsetter::MeshPtr offsetMesh;
    {
        // The library has made the offsetter and has to free it, hence its own function as the
        // deleter. The block ends the offsetter's life once the mesh is fetched; the mesh is
        // declared outside so that it survives.
        const std::unique_ptr<qxMeshOffsetter, Free> offsetter(create(), free);
        offsetter->SetMesh(source);
        offsetter->SetOffset(float(mOffset));
        offsetter->SetCellSize(cellsPerTolerance * tolerance);
        offsetter->SetTolerance(tolerance);
        offsetter->SetMode(1);
        offsetter->SetClosed(true);
        offsetMesh = offsetter->GetOffsetMesh();
    }
    // Thins the mesh in place while it is still in float. This step takes the caller's tolerance
    // as it is, not the raised one.
    OpenMeshUtils::qxMeshDecimator::DecimateMesh::CollapseEdges(*offsetMesh, float(mTolerance), true, {});
    // The mesh that is returned is made on this side, so it doesn't depend on the library, which
    // is let go when the function returns.
    const MeshPtr converted(new cadcam::qxTMesh<double>(mesh.GetUnits()));
    cadcam::qxMeshConverter::Convert(*offsetMesh, *converted);
    return converted;
}

void qxSolidDefinitionOffsetter::qxSolidDefinitionOffsetterVisitor::Visit(
    const cadcam::qxExtrudedSolidDefinition<double>& solid) {
    Write("qxExtrudedSolidDefinition ...");
    const cadcam::qxTPoint3d<double> direction = solid.GetExtrusionDirection().GetPoint();
    // The height is measured along z, as the end faces lie across it even if the direction is
    // slanted. Without a share of z the full length of the direction is taken.
    const double height = direction.z != 0 ? std::abs(direction.z) : direction.Length();
    // Both ends move by the offset. With a height of 10, an offset of 1 gives 1.2 and thus a
    // height of 12, and -5 gives 0, so the solid is gone. A slanted direction (3, 0, 4) with an
    // offset of 1 grows by 1.5 to (4.5, 0, 6), which is 2 more along z.
    const double growth = 1 + 2 * mOffset / height;
    // Set ahead of the check, so that a vanished solid comes back as an empty one.
    result = SolidPtr(new cadcam::qxExtrudedSolidDefinition<double>(solid.GetUnits()));
    if (!(growth > 0)) return; // nothing is left

    std::vector<qx2dContour<double>> outlines;
    // Contours without elements are dropped, and the rest are closed first, because an outside
    // exists just for a closed outline.
    for (const auto& contour : solid.GetProfile().contours)
        if (!contour.GetElements().empty()) outlines.push_back(CloseOutline(contour));
    // The profile is copied whole before its contours are replaced, which carries its other fields
    // over.
    cadcam::qxExtrudedContourProfile<double> profile = solid.GetProfile();
    profile.contours = cadcam::qx2dContourOffsetterImpl::OffsetContoursOutside(outlines, mOffset);
    // The start plane moves against the extrusion. For a direction upwards and an offset of 1 it
    // drops from 0 to -1, so a solid from 0 to 10 ends up from -1 to 11. For a direction downwards
    // the sign turns, and the plane rises by 1.
    profile.planeOffset -= std::copysign(mOffset, mOffset * direction.z);
    result = SolidPtr(new cadcam::qxExtrudedSolidDefinition<double>(
        profile, cadcam::qx3dPoint<double>(direction * growth), solid.GetUnits()));
}

void qxSolidDefinitionOffsetter::qxSolidDefinitionOffsetterVisitor::Visit(
    const cadcam::qxRevolvedSolidDefinition<double>& solid) {
    Write("qxRevolvedSolidDefinition ...");
    // A solid that was empty before has no profile to offset and is copied.
    if (solid.GetContour().GetElements().empty()) {
        result = cadcam::CloneSolid(solid);
        return;
    }
    const qx2dContour<double> profile = OffsetProfile(solid.GetContour());
    // An empty profile means that the offset has used up the part, which is not an error here.
    result = SolidPtr(profile.GetElements().empty()
                          ? new cadcam::qxRevolvedSolidDefinition<double>(solid.GetUnits())
                          : new cadcam::qxRevolvedSolidDefinition<double>(profile, solid.GetUnits()));
}

qx2dContour<double> qxSolidDefinitionOffsetter::qxSolidDefinitionOffsetterVisitor::OffsetProfile(
    const qx2dContour<double>& profile) const {
    if (profile.IsValid(0)) {
        Write("-> cc::qxProfileOffsetter::OffsetByExtendingLines ...");
        const auto offsetProfile = OffsetRevolvedProfileContour(profile, mOffset, mTolerance);
        // An empty outcome is a proper answer, as nothing may be left of the profile. Only one
        // that has elements but is not valid goes on to the other way, like a profile that was not
        // valid to begin with.
        if (offsetProfile.GetElements().empty() || offsetProfile.IsValid(0)) return offsetProfile;
    }
    // The other way makes one outline of several pieces, without arcs.
    Write("-> FALLBACK: cadcam::qxRevolvedToolApproximationHelpers::BuildOffsetPartContour ...");
    // This helper counts the offset in the opposite direction, hence the minus sign.
    return cadcam::qxRevolvedToolApproximationHelpers<double>::OffsetProfile(profile, mTolerance, -mOffset,
                                                                             false);
}

} // namespace cc
