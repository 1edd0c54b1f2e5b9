/*
 * Tells whether two objects collide, at which safety level, and how far apart they are. The
 * constructor puts the leaves of both into one kernel scene and sorts them into response classes,
 * which decide the pairs that reach OnPairResponse; that callback sets mCollided. Check lets
 * FindDeepestLevel choose the levels, and for each of them TestLevel sets the distance, clears
 * mCollided and runs the scene. GetDistance goes past the scene and asks the kernel pair by pair.
 * mLevelIndex carries the result of one Check over to the next as its starting point.
 */
#include "collision/solid/qxCollSolidChecker.h"

#include "collision/solid/FindDeepestLevel.h"
#include "kernel/DtScene.h"

#include <algorithm>
#include <stdexcept>
#include <unordered_set>

namespace solid {
namespace {

// What GetDistance answers when no pair is nearer, as when one object has no leaves; the two
// points are then left as they were.
constexpr double LargestDistance = 3e38f;

using Point = qxCollSolidChecker::Point;

std::vector<Point> ToPoints(const std::vector<double>& distances) {
    std::vector<Point> points;
    for (double d : distances) points.push_back({d, d, d});
    return points;
}

} // namespace

qxCollSolidChecker::qxCollSolidChecker(const ObjectPtr& first, const ObjectPtr& second,
                                       const EventPtr& receiver, const std::vector<Point>& safetyDistances)
    : collision::qxCollChecker<double>(first, second), mReceiver(receiver), mScene(DT_CreateScene()),
      mResponses(DT_CreateRespTable()) {
    mScene->measuresInWorld = true;
    // The destructor doesn't run when this constructor throws, for instance on a leaf that isn't
    // solid, so the scene and the table are given back here.
    try {
        for (const Point& distance : safetyDistances) mLevels.push_back(distance * 2);
        AddLeaves(mFirstLeaves, first);
        AddLeaves(mSecondLeaves, second);
        // Needs both leaf lists complete, as it looks for the leaves that they share.
        AddResponses();
    } catch (...) {
        Release();
        throw;
    }
}
qxCollSolidChecker::qxCollSolidChecker(const ObjectPtr& first, const ObjectPtr& second,
                                       const EventPtr& receiver, const std::vector<double>& safetyDistances)
    : qxCollSolidChecker(first, second, receiver, ToPoints(safetyDistances)) {}
qxCollSolidChecker::qxCollSolidChecker(const ObjectPtr& first, const ObjectPtr& second,
                                       const std::vector<double>& safetyDistances)
    : qxCollSolidChecker(first, second, EventPtr(), safetyDistances) {}
qxCollSolidChecker::qxCollSolidChecker(const ObjectPtr& first, const ObjectPtr& second,
                                       const std::vector<Point>& safetyDistances)
    : qxCollSolidChecker(first, second, EventPtr(), safetyDistances) {}

qxCollSolidChecker::~qxCollSolidChecker() {
    Release();
}

void qxCollSolidChecker::AddLeaves(std::vector<ObjectPtr>& leaves, const ObjectPtr& root) {
    for (const ObjectPtr& leaf : CollectLeaves(root)) {
        // AsSolid throws before the leaf is added or listed. The list keeps the leaf, and with it
        // the kernel object, alive while the scene refers to it. A leaf held by both objects is
        // added twice and later removed twice.
        DT_AddObject(mScene, AsSolid(leaf).GetKernelObject());
        leaves.push_back(leaf);
    }
}

// Leaves of one object never respond to each other. Those that both objects hold have a class of their own;
// it stands between the others', as the kernel names the leaf of the lower class first.
void qxCollSolidChecker::AddResponses() {
    // The order of these three calls matters: it puts the shared class between the others. So the
    // first argument of OnPairResponse can be taken for the first object's leaf, and the second
    // for the second's.
    const std::uint32_t first = DT_GenResponseClass(mResponses), both = DT_GenResponseClass(mResponses),
                        second = DT_GenResponseClass(mResponses);
    const std::uint32_t type = mReceiver ? DT_COMMON_POINT_RESPONSE : DT_INTERSECT_RESPONSE;
    // First with first and second with second are missing on purpose, which keeps each object from
    // colliding with itself. Two different shared leaves do count, since one can stand for each
    // object.
    for (const auto& [a, b] : {std::pair(first, second), {first, both}, {both, second}, {both, both}})
        DT_AddPairResponse(mResponses, a, b, OnPairResponse, type, this);

    std::unordered_set<const DT_Object*> ofFirst;
    for (const ObjectPtr& leaf : mFirstLeaves) {
        DT_Object* object = AsSolid(leaf).GetKernelObject();
        ofFirst.insert(object);
        DT_SetResponseClass(mResponses, object, first);
    }
    // Must follow the loop above: it needs ofFirst filled, and it replaces the class that a shared
    // leaf was given there.
    for (const ObjectPtr& leaf : mSecondLeaves) {
        DT_Object* object = AsSolid(leaf).GetKernelObject();
        DT_SetResponseClass(mResponses, object, ofFirst.contains(object) ? both : second);
    }
}

// Serves the destructor and the failed constructor alike. Kernel objects belong to their leaves,
// so they are only taken out of the scene, before it goes.
void qxCollSolidChecker::Release() {
    DT_DestroyRespTable(mResponses);
    for (const auto* leaves : {&mFirstLeaves, &mSecondLeaves})
        for (const ObjectPtr& leaf : *leaves) DT_RemoveObject(mScene, AsSolid(leaf).GetKernelObject());
    DT_DestroyScene(mScene);
}

// The kernel hands back the pointers it was given: the checker from AddResponses, the leaves from
// DT_CreateObject. Each must be cast to the very type it was passed as.
int qxCollSolidChecker::OnPairResponse(void* checker, void* first, void* second,
                                       const DT_ContactData* contact) {
    constexpr int endTestOfPair = 1;
    if (first == second) return endTestOfPair; // both objects hold this leaf
    auto& self = *static_cast<qxCollSolidChecker*>(checker);
    auto &a = *static_cast<qxCollSolidObject*>(first), &b = *static_cast<qxCollSolidObject*>(second);
    // One common bit is enough to drop the pair: a mask of 6 ignores a leaf with flags 4. This
    // stands before mCollided is set, so an ignored pair is neither counted nor reported.
    if (self.ignoreFirst & a.flags || self.ignoreSecond & b.flags) return endTestOfPair;
    self.mCollided = true;
    if (self.mReceiver) {
        using PointPtr = collision::qxCollEvent<double>::PointPtr;
        const auto makePoint = [](const double(&p)[3]) {
            return PointPtr(new cadcam::qx3dPoint<double>(p[0], p[1], p[2]));
        };
        // The receiver gets pointers that don't own the leaves; the checker's lists keep those
        // alive during the call.
        self.mReceiver->OnCollision(misc::WrapUnowned<collision::qxCollObject<double>>(a),
                                    misc::WrapUnowned<collision::qxCollObject<double>>(b),
                                    makePoint(contact->point1), makePoint(contact->point2), contact->part1,
                                    contact->part2);
    }
    return endTestOfPair;
}

bool qxCollSolidChecker::Check() {
    const std::int32_t level =
        FindDeepestLevel(std::int32_t(mLevels.size()), mLevelIndex,
                         [this](std::int32_t index) { return TestLevel(std::size_t(index)); });
    // No hit gives -1, which can't serve as a starting index, so the next search begins at the
    // widest level. Without levels nothing is tested and the answer is false.
    mLevelIndex = std::max(level, 0);
    return level >= 0;
}

double qxCollSolidChecker::GetDistance(Point& onFirst, Point& onSecond) {
    double nearest = LargestDistance;
    for (const ObjectPtr& a : mFirstLeaves)
        for (const ObjectPtr& b : mSecondLeaves) {
            Point pa, pb;
            const double distance = DT_GetClosestPair(
                AsSolid(a).GetKernelObject(), AsSolid(b).GetKernelObject(), nearest, pa.Data(), pb.Data());
            // Ties are passed over, so of several equally near pairs the first one found supplies
            // the points.
            if (!(distance < nearest)) continue;
            nearest = distance;
            onFirst = pa;
            onSecond = pb;
        }
    return nearest;
}

void qxCollSolidChecker::ApplyLevel(std::size_t index) {
    if (index >= mLevels.size()) throw std::out_of_range("invalid vector<T> subscript");
    DT_SetSafetyDistance(mScene, mLevels[index].Data());
}

bool qxCollSolidChecker::TestLevel(std::size_t index) {
    // Comes first, so that a bad index throws before anything is changed or tested. mCollided must
    // then be cleared, because the callback only ever sets it.
    ApplyLevel(index);
    mCollided = false;
    DT_Test(mScene, mResponses);
    return mCollided;
}

void qxCollSolidChecker::SetSingleLevel(const Point& safetyDistance) {
    mLevels.assign(1, safetyDistance);
    // An index left from a longer list would be out of range: starting at 2 with one level left,
    // the next Check would throw in ApplyLevel.
    mLevelIndex = 0;
}

// The order on which the search in Check relies, compared axis by axis. Equal neighbours pass, and
// so do lists of one or none; (2, 2, 2) before (1, 1, 3) fails because z grows.
bool qxCollSolidChecker::AreLevelsDescending() const {
    for (std::size_t i = 1; i < mLevels.size(); ++i) {
        const Point &wider = mLevels[i - 1], &level = mLevels[i];
        if (level.x > wider.x || level.y > wider.y || level.z > wider.z) return false;
    }
    return true;
}

void qxCollSolidChecker::ShowCurrentScene() const {
    throw misc::qxException(
        0, "solid::qxCollSolidChecker::ShowCurrentScene - disabled (intended only for Quenterra "
           "internal use)!");
}

} // namespace solid
