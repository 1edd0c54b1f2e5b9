/*
 * Checks the tolerance and adds single parts to a tool's mesh, by meshing the solid, moving the
 * result to its place and merging it.
 */
#include "tools/meshes/ToolMeshCreators.h"

namespace cadcam {

void qxToolMeshOptions::CheckTolerance() const {
    if (!(chordTolerance > leastTolerance)) // also when it isn't a number
        throw misc::qxException(0, " Profile Tolerance must be greater than zero. ");
}

void AddPartMesh(qxTMesh<double>& target, const qxToolPartDefinition<double>& part,
                 const qxMatrix<double, 4, 4>& placement, const qxToolMeshOptions& options) {
    qxToolPartMeshCreator<double> creator(options.offset, options.chordTolerance);
    part.GetSolidDefinition()->Accept(creator);
    if (creator.GetMesh().GetTriangles().empty()) return;
    // A copy, since the creator's mesh is still in the part's own coordinates, where the offset
    // was applied.
    qxTMesh<double> mesh(creator.GetMesh());
    Transform(mesh, placement);
    target.Merge(mesh);
}

} // namespace cadcam
