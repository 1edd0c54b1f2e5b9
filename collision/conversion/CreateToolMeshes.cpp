/*
 * Makes tool meshes in two ways: as one body turned from the joint outline of several parts, or
 * part by part through a visitor.
 */
#include "collision/conversion/CreateToolMeshes.h"

#include "collision/conversion/qxVemoCollisionCheckException.h"
#include "geometry/mesh/qxMeshFactory.h"
#include "tools/qxRevolvedTool.h"
#include "tools/qxRevolvedToolApproximationHelpers.h"
#include "tools/qxRevolvedToolMeshCreator.h"
#include "tools/qxToolMeshCreator.h"
#include "tools/qxToolTypeQuery.h"

namespace cc {

ToolMeshPtr CreateRevolvedToolMesh(const cadcam::qxTool& tool, cadcam::qxToolPartFlags parts,
                                   double tolerance, double offset) {
    constexpr double same = 1e-12;
    // A diameter of 10 throws from an offset of 5 on. ShrinkTool looks for this error code to tell
    // a tool that is used up from other failures.
    if (offset + same >= cadcam::qxToolCaster::CastToRevolvedTool(tool).GetDiameter() / 2)
        throw qxVemoCollisionCheckException(qxVemoCollisionCheckException::ProfileToleranceTooLarge);
    // The profile is made without an offset, as the whole outline is offset further down.
    const cadcam::qxRevolvedToolMeshCreator<double> creator(tool, tolerance, 0, std::uint32_t(parts));
    std::vector<cadcam::qxTPoint2d<double>> outline;
    for (const auto& point : creator.GetProfile().GetPoints()) {
        const cadcam::qxTPoint2d<double> next(point.x, point.z);
        // Repeated points are dropped, since a segment without length has no direction to offset
        // along.
        if (outline.empty() || SquaredDistance(outline.back(), next) > same * same) outline.push_back(next);
    }
    const auto profile = cadcam::qxRevolvedToolApproximationHelpers<double>::OffsetProfilePolyline(
        cadcam::qx2dPolyLine<double>(std::move(outline)), tolerance, offset, true);
    return cadcam::qxMeshFactory<double>::CreateRevolvedProfile(tool.GetUnits(), profile, tolerance, 2,
                                                                false);
}

ToolMeshPtr CreatePartMesh(const cadcam::qxTool& tool, cadcam::qxToolPartFlags singlePart, double tolerance,
                           double offset) {
    cadcam::qxToolMeshCreator<double> creator(tolerance, offset, std::uint32_t(singlePart));
    // The visit builds the mesh, so it has to come before GetMesh.
    tool.Accept(creator);
    return creator.GetMesh();
}

} // namespace cc
