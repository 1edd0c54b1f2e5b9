/*
 * Finds the nearest mesh point for a query by moving one kernel point object there and asking the
 * kernel for the closest pair with the mesh. The search is limited by a bound taken from the mesh
 * points that earlier queries found, and a successful search adds its own point to that history.
 * Queries that follow one another closely therefore get tight bounds. A query changes both the
 * point object and the history, so calls on one calculator must not overlap.
 */
#include "collision/distance/qxSolidDistCalcMesh.h"

#include "collision/solid/Factories.h"

#include <algorithm>

namespace solid {
namespace {

constexpr double LargestBound = 1e6;
constexpr double BoundMargin = 0.001; // keeps the nearest point strictly within the bound
constexpr std::size_t HistoryCapacity = 10;

[[noreturn]] void ThrowNotImplemented() {
    throw misc::qxException(0, "Not implemented");
}

} // namespace

qxSolidDistCalcMesh::qxSolidDistCalcMesh(const cadcam::qxTMesh<double>& mesh, const double& bound)
    : mMesh(&mesh), mQuery(&mOrigin), mFirstBound(bound) {
    mRecentPoints.reserve(HistoryCapacity);
}

std::size_t qxSolidDistCalcMesh::GetClosestTriangle(const Point&) {
    ThrowNotImplemented();
}
qxSolidDistCalcMesh::Point qxSolidDistCalcMesh::GetClosestNormal(const Point&) {
    ThrowNotImplemented();
}
double qxSolidDistCalcMesh::GetSignedDistance(const Point&) {
    ThrowNotImplemented();
}

double qxSolidDistCalcMesh::GetDistanceWithClosestPoint(const Point& point, Point& onMesh) {
    DT_SetPosition(mQuery.GetObjectHandle(), point.Data());
    double distance;
    // Far from the mesh the kernel's error may exceed the margin, so that it finds nothing within the bound.
    if (Search(GetBound(point), distance, onMesh) || Search(LargestBound, distance, onMesh)) Remember(onMesh);
    // When both searches fail, this is the kernel's result for LargestBound and onMesh holds no
    // answer.
    return distance;
}

double qxSolidDistCalcMesh::GetDistance(const Point& point) {
    Point onMesh;
    return GetDistanceWithClosestPoint(point, onMesh);
}

double qxSolidDistCalcMesh::GetSquaredDistance(const Point& point) {
    const double distance = GetDistance(point);
    return distance * distance;
}

double qxSolidDistCalcMesh::GetBound(const Point& point) const {
    if (mRecentPoints.empty()) return mFirstBound;
    double nearest = LargestBound;
    // Remembered points 5 and 2 away give a bound of 2.001: the mesh can't be farther than 2.
    for (const Point& recent : mRecentPoints) nearest = std::min(nearest, (recent - point).Length());
    return nearest + BoundMargin;
}

// The kernel writes no point when it finds nothing within the bound.
bool qxSolidDistCalcMesh::Search(double bound, double& distance, Point& onMesh) {
    Point onQuery;
    distance = DT_GetClosestPair(mMesh.GetObjectHandle(), mQuery.GetObjectHandle(), bound, onMesh.Data(),
                                 onQuery.Data());
    // A distance equal to the bound counts as a miss.
    return distance < bound;
}

void qxSolidDistCalcMesh::Remember(const Point& onMesh) {
    if (mRecentPoints.size() < HistoryCapacity) {
        mRecentPoints.push_back(onMesh);
        return;
    }
    // The slots are full, so the oldest point gives way; after slot 9 comes slot 0.
    mRecentPoints[mNextSlot] = onMesh;
    mNextSlot = (mNextSlot + 1) % HistoryCapacity;
}

misc::qxAutoPointer<distcalc::qx3dIDistCalcMesh<double>>
CreateDistCalcMesh(const cadcam::qxTMesh<double>& mesh) {
    return misc::MakeAuto<qxSolidDistCalcMesh>(mesh, LargestBound);
}

} // namespace solid
