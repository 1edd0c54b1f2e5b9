/*
 * Checks a mesh, standing or moving, against one obstacle object given at construction. A move is
 * sampled into placements, and the samples are tested in order until one touches; bisection
 * between neighbouring samples then refines where the contact begins and ends. Setting a position
 * or a movement empties the samples, and the next CheckMain fills them again. Checks against
 * single points, lines or triangles are refused.
 */
#include "collision/primitives/qxCollMesh.h"

#include "collision/solid/Factories.h"
#include "geometry/core/qxPlacementInterpolation.h"

#include <algorithm>

namespace cc {

namespace {

[[noreturn]] void ThrowInvalidUse() {
    throw misc::qxException(0, "cc::qxCollMesh::CheckMain: invalid use of qxCollMesh");
}

// The distance counts once for each of the two objects. Without an obstacle there is nothing to check, but
// the tool's other parts may be of use.
solid::CheckerPtr MakeChecker(const qxCollMesh::ObjectPtr& obstacle, const qxCollMesh::ObjectPtr& mesh,
                              double margin) {
    if (!obstacle) return {};
    return solid::CreateCollChecker(obstacle, mesh, std::vector<double>{margin / 2});
}

} // namespace

qxCollMesh::qxCollMesh(const cadcam::qxTMesh<double>& mesh, double bottomZ, const qxTolerance& tolerance,
                       const ObjectPtr& obstacle, double margin)
    : mBottomZ(bottomZ), mMargin(margin), mTolerance(tolerance), mToleranceValues(tolerance),
      mBox(mesh.GetBoundingBox()) {
    // The radius is measured from the frame's origin with the lift by bottomZ included, because
    // that origin is what the mesh turns about. UpdatePlacement needs it to bound the way of the
    // outermost point.
    double farthest = 0; // squared
    for (const Point& point : mesh.GetPoints())
        farthest = std::max(farthest, (point + Point(0, 0, bottomZ)).Length2());
    mBoundingRadius = std::sqrt(farthest) + margin;

    if (mBox.IsInitialized()) {
        const Point room(margin, margin, margin);
        mBox.min -= room;
        mBox.max += room;
        // A negative margin can turn the box inside out: a thickness of 2 with a margin of -1.5
        // becomes -1. Such a box is emptied, so that the call below throws.
        const Point size = mBox.GetSize();
        if (std::min({size.x, size.y, size.z}) < 0) mBox = {}; // shrunk to less than nothing
    }
    mBox.GetSize(); // throws for an empty box

    mObject = solid::CreateCollObjectFactory()->CreateFrom3dObject(mesh, "checkSurfaces");
    mChecker = MakeChecker(obstacle, mObject, margin);
}

// The mesh object is cloned because TouchesAt writes the placement into it; the obstacle is handed
// on from the other checker. The checker is built on the clone, so mObject must be declared before
// mChecker. The samples are left out and are made at the copy's first check.
qxCollMesh::qxCollMesh(const qxCollMesh& other)
    : qxCollPrimitiveGeo(other), mBottomZ(other.mBottomZ), mMargin(other.mMargin),
      mBoundingRadius(other.mBoundingRadius), mTolerance(other.mTolerance),
      mToleranceValues(other.mToleranceValues), mBox(other.mBox), mPosition(other.mPosition),
      mMovement(other.mMovement), mIsMoving(other.mIsMoving), mObject(other.mObject->Clone()),
      mChecker(MakeChecker(other.mChecker ? other.mChecker->GetFirstObject() : ObjectPtr(), mObject,
                           other.mMargin)) {}

void qxCollMesh::SetMovement(const qxCollFramePair& move) {
    mMovement = move;
    mIsMoving = true;
    mSamples.clear();
}

void qxCollMesh::SetPosition(const qxCollFrame& frame) {
    mPosition = frame;
    mIsMoving = false;
    mSamples.clear();
}

void qxCollMesh::UpdatePlacement() {
    const auto lift = cadcam::qxMatrix4<double>::CreateTranslation({0, 0, mBottomZ});
    if (!mIsMoving) {
        mSamples = {mPosition.ToMatrix() * lift};
        return;
    }
    // Between two places of a point: 3 mm.
    const double spacing = 3 * measures::GetScaleFactor(measures::qxMetric, mTolerance.GetUnits());
    const auto start = mMovement.start.ToMatrix(), end = mMovement.end.ToMatrix();
    // An upper bound for the way of a point of the mesh: the shift of the origin plus the turn at
    // the bounding radius. A way of 60 mm gives 20 steps, 12 mg would be too few and is raised to
    // 10, and 3000 mm is held at 500.
    const double way = (mMovement.end.origin - mMovement.start.origin).Length() +
                       cadcam::GetFastestTurn(start, end) * mBoundingRadius;
    mSamples = cadcam::InterpolateMatrices(start, end, std::uint32_t(std::clamp(way / spacing, 10.0, 500.0)));
    for (auto& sample : mSamples) sample = sample * lift; // the frame's origin goes straight, not the mesh
}

// Needs the checker, which exists only for a mesh with an obstacle. A standing mesh in contact
// reports the whole range from 0 to 1.
qxCheckRes qxCollMesh::CheckMain() {
    if (mSamples.empty()) UpdatePlacement();
    if (!mIsMoving) return {TouchesAt(mSamples[0]), 0, 1, {}};
    for (std::size_t i = 0; i < mSamples.size(); ++i)
        if (TouchesAt(mSamples[i])) {
            const double entry = i == 0 ? 0 : BisectContact(i - 1, i);
            return {true, entry, FindExitParameter(i), {}};
        }
    return {};
}

// Leaves the object at the placement asked for last. Update has to come between setting the
// placement and the check.
bool qxCollMesh::TouchesAt(const cadcam::qxMatrix4<double>& placement) {
    mObject->placement = placement;
    mObject->Update();
    return mChecker->Check();
}

// A move that leaves the obstacle and meets it again is in contact all the time between, unless it begins and
// ends in contact: then the first contact counts.
double qxCollMesh::FindExitParameter(std::size_t firstHit) {
    // With samples 0 to 10 and contact at 3 and 4, the scan from the end finds 4 and bisects
    // between 5 and 4. With contact at 3 and at 10 the exit is 1. With contact at 0, 1 and 10 the
    // first free sample, 2, ends the contact that counts.
    const std::size_t last = mSamples.size() - 1;
    if (TouchesAt(mSamples[last])) {
        if (firstHit > 0) return 1;
        for (std::size_t i = 1; i < last; ++i)
            if (!TouchesAt(mSamples[i])) return BisectContact(i, i - 1);
        return 1;
    }
    for (std::size_t i = last - 1; i > firstHit; --i)
        if (TouchesAt(mSamples[i])) return BisectContact(i + 1, i);
    // The last sample is free in this branch, so there is a sample after firstHit.
    return BisectContact(firstHit + 1, firstHit);
}

// The parameter at which a contact begins or ends, seen from the free side.
double qxCollMesh::BisectContact(std::size_t free, std::size_t hit) {
    constexpr double accuracy = 1e-9;
    const double last = double(mSamples.size() - 1);
    double freeAt = double(free) / last, hitAt = double(hit) / last;
    auto freePlacement = mSamples[free], hitPlacement = mSamples[hit];
    while (std::abs(freeAt - hitAt) > accuracy) {
        const auto halves = cadcam::InterpolateMatrices(freePlacement, hitPlacement, 2);
        const double middleAt = (freeAt + hitAt) / 2;
        if (TouchesAt(halves.at(1))) {
            hitAt = middleAt;
            hitPlacement = halves[1];
        } else {
            freeAt = middleAt;
            freePlacement = halves[1];
        }
    }
    return freeAt;
}

qxCheckRes qxCollMesh::CheckPoint(const Point&) {
    ThrowInvalidUse();
}
qxCheckRes qxCollMesh::CheckLine(const Point&, const Point&) {
    ThrowInvalidUse();
}
qxCheckRes qxCollMesh::CheckTriangle(const collTri&) {
    ThrowInvalidUse();
}

} // namespace cc
