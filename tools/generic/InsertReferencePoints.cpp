/*
 * Finds the points by which a lathe tool is positioned, using the bounding box of its turned
 * insert instead of the true outline. GetReferencePoint takes the box from GetInsertBox, drops the
 * corners that lie behind its direction and lets FindRefPointType1 choose by side. Mirroring the
 * insert and choosing the side depend on the same comparison of the holder's hand with the flipped
 * flag, so the two must change together.
 */
#include "tools/generic/InsertReferencePoints.h"

#include "geometry/contour/qx2dContourTransformationVisitor.h"
#include "geometry/core/qxScalarMath.h"
#include "tools/MillParameters.h"
#include "tools/generic/qxToolRadiusCalculator.h"
#include "tools/qxExtrudedTools.h"
#include "tools/qxTurningToolHelper.h"

namespace cadcam {

namespace {

using Point = qxTPoint2d<double>;
using Box = qx2dBoundingBox<double>;

bool IsHandZero(const qxTool& tool) {
    return qxTurningToolHelper::GetTypedExtrudedSolidDefinition(*tool.GetHolder().GetSolidDefinition())
               .GetHand() == 0;
}

// Mirrors at the y axis when asked, then turns.
qxMatrix<double, 3, 3> CreatePlacement(double angle, bool mirrored) {
    qxMatrix<double, 3, 3> mirror;
    if (mirrored) mirror(0, 0) = -1;
    return qxMatrix<double, 3, 3>::Create2dRotationDeg(angle) * mirror;
}

std::vector<Point> GetBoxCorners(const Box& box) {
    // Clockwise from the top left. FindRefPointType1 returns the first match, so this order
    // decides between corners on the same side.
    return {{box.min.x, box.max.y}, box.max, {box.max.x, box.min.y}, box.min};
}

bool IsCornerBehind(const Point& corner, const Point& direction) {
    return Dot(corner.GetNormalized(), direction) < -GeometricTolerance;
}

[[noreturn]] void FailToFindPoint(const char* text) {
    throw misc::qxException(0, std::string("`anonymous-namespace'::FindRefPointType1: ") + text);
}

// The first one at the side to which the tool works.
Point FindRefPointType1(const std::vector<Point>& corners, const Point& direction, const qxTool& tool,
                        bool flipped) {
    if (corners.empty()) FailToFindPoint("No any reference points provided!");
    if (corners.size() == 1) return corners.front();
    // A positive cross product puts the corner to the left of the direction. With the direction
    // (0, -1) and the corners (5, -3) and (-1, -3), side 1 picks the first and side -1 the second.
    const double side = IsHandZero(tool) == flipped ? 1 : -1;
    for (const Point& corner : corners)
        if (Cross(direction, corner.GetNormalized()) * side > GeometricTolerance) return corner;
    FailToFindPoint("Can't find reference point type 1!");
}

} // namespace

Box qxTurningToolHelper::GetInsertBox(const qxTool& tool, double angle, bool flipped) {
    const auto* groove = dynamic_cast<const qxGrooveTurningTool*>(&tool);
    // This type gets a square around the origin whatever the angle, so no outline is built for it.
    if (groove && groove->GetGrooveType() == 1) {
        const double radius = qxToolRadiusCalculator::GetCornerRadius(tool);
        return {{-radius, -radius}, {radius, radius}};
    }
    return Transform2dContour(GetInsertContour(tool, true),
                              CreatePlacement(-angle, IsHandZero(tool) == flipped))
        .GetBoundingBox();
}

Point qxTurningToolHelper::GetReferencePoint(const qxTool& tool, double angle, bool flipped) {
    // Straight down, turned by -angle just as GetInsertBox turns the insert: 0 gives (0, -1) and
    // 90 gives (-1, 0).
    const Point direction(-mathdef::SinDeg(angle), -mathdef::CosDeg(angle));
    std::vector<Point> corners = GetBoxCorners(GetInsertBox(tool, angle, flipped));
    std::erase_if(corners, [&](const Point& corner) { return IsCornerBehind(corner, direction); });
    return FindRefPointType1(corners, direction, tool, flipped);
}

Point qxTurningToolHelper::GetOppositeReferencePoint(const qxTool& tool, double angle, bool flipped) {
    return GetReferencePoint(tool, angle + 180, flipped);
}

double qxTurningToolHelper::GetOverallLength(const qxTool& tool) {
    // A turn of 360 places the insert as 0 does, with the direction straight down.
    return GetReferencePoint(tool, 360, true).y + GetHolderLength(tool);
}

double qxTurningToolHelper::AddHolderLengthToX(const qxTool& tool, const Point& point) {
    return point.x + GetHolderLength(tool);
}

qx2dContour<double> qxTurningToolHelper::TransformInsertContour(const qx2dContour<double>& contour,
                                                                const qxTool& tool, double angle,
                                                                bool flipped, bool fromBelow, bool halfTurn,
                                                                bool mirrored) {
    // With both fromBelow and halfTurn the fixed terms cancel and leave -angle, the turn that
    // GetInsertBox uses. With neither, an angle of 30 gives 60.
    const double rotation = (halfTurn ? 180 : 0) + (fromBelow ? -180 : 90) - angle;
    return Transform2dContour(contour, CreatePlacement(rotation, (IsHandZero(tool) == flipped) != mirrored));
}

} // namespace cadcam
