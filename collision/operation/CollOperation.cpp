/*
 * Answers collision questions for one tool against one obstacle and builds retracting and dropping
 * on top of them. Each question fetches the tool for its parameters from mTools and passes it to
 * mCheck or to a qxRetractContext; both work with the same mFilters. The drops come in two kinds:
 * DropTool3d and DropTool2d start with the tip beyond the obstacle and pull the tool back with
 * Retract until it is free, while DropAlongLine and DropVertically sweep it along a move and take
 * the first contact. SetToolInfo has to come before the questions.
 */
#include "collision/operation/CollOperation.h"

#include "geometry/core/qxcadcamException.h"
#include "geometry/utilities/WMAdapter.h"

#include <cmath>

namespace cc {
namespace {

constexpr double Same = 1e-12;

CollOperation::Point GetUnit(const CollOperation::Point& direction) {
    // The squared length is tested, so a vector as short as 1e-200 also throws: its square
    // underflows to zero.
    if (direction.Length2() == 0) throw cadcam::qxcadcamException(2189);
    return direction.GetNormalized();
}

} // namespace

CollOperation::CollOperation(interact::qxUpdateHandlerExecutant& reporter, std::int32_t units,
                             const std::vector<MeshPtr>& obstacles, CollOptMeshCache& cache,
                             const qxCollOpSettings& settings, double tolerance)
    : CollOperation(units, cache.GetOrCreate(obstacles, reporter), settings, tolerance) {}

CollOperation::CollOperation(std::int32_t units, const misc::qxAutoPointer<CollOptMesh>& obstacle,
                             const qxCollOpSettings& settings, double tolerance)
    : mUnits(units), mSettings(settings), mObstacle(obstacle), mTools(tolerance, obstacle),
      mFilters(*obstacle) {}

// Written out because mFilters and mCheck must belong to the copy: the filters start without
// earlier hits, and mCheck's initialiser in the class binds it to them. mObstacle is declared
// before both and is therefore ready for use here.
CollOperation::CollOperation(const CollOperation& other)
    : mUnits(other.mUnits), mSettings(other.mSettings), mObstacle(other.mObstacle), mTools(other.mTools),
      mFilters(*mObstacle) {}

void CollOperation::SetToolInfo(const qxToolManager::ToolPtr& tool, const qxCollOpSettings& settings,
                                bool toolBuildFlag) {
    // Stored first, as the other overload hands mSettings to the tool manager.
    mSettings = settings;
    SetToolInfo(tool, toolBuildFlag);
}
void CollOperation::SetToolInfo(const qxToolManager::ToolPtr& tool, bool toolBuildFlag) {
    mTools.SetToolInfo(tool, mSettings, mUnits, toolBuildFlag);
}

void CollOperation::SetSettings(const qxCollOpSettings& settings) {
    mSettings = settings;
    mTools.SetSettings(settings);
}

bool CollOperation::CheckMove(const qxCollFramePair& move, const qxCollOpToolParams& params) {
    return mCheck.CheckMove(mTools.GetTool(params), move);
}
bool CollOperation::CheckPosition(const qxCollFrame& frame, const qxCollOpToolParams& params) {
    return mCheck.CheckPosition(mTools.GetTool(params), frame);
}
std::uint32_t CollOperation::GetCollidingPartsMove(const qxCollFramePair& move,
                                                   const qxCollOpToolParams& params) {
    return mCheck.GetCollidingPartsMove(mTools.GetTool(params), move);
}
std::uint32_t CollOperation::GetCollidingPartsPosition(const qxCollFrame& frame,
                                                       const qxCollOpToolParams& params) {
    return mCheck.GetCollidingPartsPosition(mTools.GetTool(params), frame);
}
CollisionIntervalList CollOperation::GetCheckInfo(const qxCollFramePair& move,
                                                  const qxCollOpToolParams& params,
                                                  interact::qxUpdateHandlerExecutant* reporter) {
    return mCheck.GetCheckInfo(mTools.GetTool(params), move, reporter);
}
double CollOperation::GetFirstContactParameter(const qxCollFramePair& move,
                                               const qxCollOpToolParams& params) {
    return mCheck.GetFirstContactParameter(mTools.GetTool(params), move);
}

// With a length of 50, a first contact at 0.25 gives a distance of 12.5. A contact at the very end
// can't be told from none and counts as free. If the tool touches at the start, the way out is
// sought backwards and its length returned as a negative distance.
qxDirectionCollisionResult CollOperation::FindCollisionAlongDirection(const qxCollFrame& frame,
                                                                      const Point& direction, double length,
                                                                      const qxCollOpToolParams& params) {
    const Point unit = GetUnit(direction);
    qxCollFrame end = frame;
    end.origin += unit * length;
    const double first = GetFirstContactParameter({frame, end}, params);
    if (std::abs(first - 1) <= Same) return {};
    if (first > Same) return {false, first * length};
    // The caller's frame is const and stays where it is; only this copy is moved.
    qxCollFrame free = frame;
    const double back = Retract(free, unit * -1.0, params, nullptr);
    if (back <= Same) return {};
    return {false, -back};
}

double CollOperation::RetractAlongVector(qxCollFrame& frame, const Point& vector,
                                         const qxCollOpToolParams& params) {
    return Retract(frame, vector, params, nullptr);
}
double CollOperation::RetractStepWithWitness(qxCollFrame& frame, const Point& vector,
                                             const qxCollOpToolParams& params, Point& contactPoint) {
    return qxRetractContext(mTools.GetTool(params), *mObstacle, mFilters)
        .RetractToolWithWitness(frame, vector, contactPoint);
}

// Repeats single passes, since a tool freed from one place may still collide at another. Two
// passes of 2 and 0.5 return 2.5. If the tool is free from the start, the result is 0 and the
// contact point isn't written.
double CollOperation::Retract(qxCollFrame& frame, const Point& vector, const qxCollOpToolParams& params,
                              Point* contactPoint) {
    constexpr double shortestPass = 1e-9;
    double total = 0;
    while (CheckPosition(frame, params)) {
        Point contact;
        const double pass =
            contactPoint
                ? RetractStepWithWitness(frame, vector, params, contact)
                : qxRetractContext(mTools.GetTool(params), *mObstacle, mFilters).RetractTool(frame, vector);
        // Ends the loop when a pass no longer gets anywhere; otherwise a tool that can't be freed
        // would keep it running forever. The limit is in multiples of the vector, so for a vector
        // of length 100 it means 1e-7. The contact point stays that of the last pass that counted.
        if (std::abs(pass) < shortestPass) break;
        total += pass;
        if (contactPoint) *contactPoint = contact;
    }
    return total;
}

auto CollOperation::FindEndsOfTravel(const qxAxisLine& line, const qxCollOpToolParams& params)
    -> std::vector<Point> {
    const double extent = GetToolExtent(params);
    // A copy, so that growing it leaves the obstacle's own box alone. A box from 0 to 100 and a
    // tool diagonal of 30 give -30 to 130.
    auto box = GetMeshBox();
    box.min -= Point(extent, extent, extent);
    box.max += Point(extent, extent, extent);
    auto ends = cadcam::WMAdapter::IntersectLineBox(
                    cadcam::qx3dLine<double>(line.point, line.point + line.direction), box, false)
                    .points;
    // Callers rely on the order: the first end is where the line enters when followed in its
    // direction, the last where it leaves.
    if (ends.size() > 1 && Dot(ends.back() - ends.front(), line.direction) < 0) std::ranges::reverse(ends);
    return ends;
}

qxDropResult3d CollOperation::DropTool3d(const qxAxisLine& line, const qxCollOpToolParams& params) {
    // The tool starts at the near end and may have the whole obstacle ahead of it. Without the
    // extender a short tool could be free there already, and Retract would stop at once.
    if (!IsExtenderActive(params))
        throw misc::qxException(5051, "Infinite Extender Part must be active for using 3D Drop Tool");
    const Point unit = GetUnit(line.direction);
    const auto ends = FindEndsOfTravel(line, params);
    if (ends.empty()) return {};
    if (ends.size() == 1) return {false, ends.front()};
    qxCollFrame frame(ends.front(), unit, {1, 0, 0});
    Point contact;
    Retract(frame, unit, params, &contact);
    // A tool that hasn't moved from its starting point met nothing.
    return {(frame.origin - ends.front()).Length() <= Same, frame.origin, contact};
}

qxDropResult2d CollOperation::DropTool2d(double x, double y, const qxCollOpToolParams& params) {
    if (!IsExtenderActive(params))
        throw misc::qxException(5400, "Infinite Extender Part must be active for u/sing 2D Drop Tool");
    // Low enough that the tip starts below the obstacle by the tool's whole diagonal: a bottom at
    // -5 and a diagonal of 30 give -35.
    const double lowest = GetMeshBox().min.z - GetToolExtent(params);
    qxCollFrame frame({x, y, lowest}, {0, 0, 1}, {1, 0, 0});
    qxDropResult2d result;
    Retract(frame, {0, 0, 1}, params, &result.contactPoint);
    if (std::abs(frame.origin.z - lowest) <= Same) return result;
    result.noContact = false;
    result.height = frame.origin.z;
    return result;
}

qxDropResult3d CollOperation::DropAlongLine(const qxAxisLine& line, const qxCollOpToolParams& params) {
    const Point unit = GetUnit(line.direction);
    const auto ends = FindEndsOfTravel(line, params);
    if (ends.empty()) return {};
    if (ends.size() == 1) return {false, ends.front()};
    // Runs from the last end to the first, against the line, while the axis keeps the line's
    // direction. With ends at -30 and 130, a first contact at 0.25 puts the tip at 90. Without
    // contact the parameter is 1 and the position is the first end.
    const qxCollFramePair move(ends.back(), ends.front(), unit);
    const double first = GetFirstContactParameter(move, params);
    return {std::abs(first - 1) <= Same, move.FrameAt(first).origin};
}

qxDropResult2d CollOperation::DropVertically(double x, double y, const qxCollOpToolParams& params) {
    const auto& box = GetMeshBox();
    // The box isn't grown here, so a tool that touches already at the top gets the top as its
    // height. For a box from 0 to 100, a first contact at 0.25 gives 75; without contact the
    // height is the bottom, 0, and not -1e308.
    const qxCollFramePair move({x, y, box.max.z}, {x, y, box.min.z}, {0, 0, 1});
    const double first = GetFirstContactParameter(move, params);
    return {std::abs(first - 1) <= Same, move.FrameAt(first).origin.z, {}};
}

} // namespace cc
