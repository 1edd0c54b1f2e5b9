#include "collision/solid/qxCollSolidChecker.h"

#include <stdexcept>

namespace solid {
namespace {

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
    try {
        for (const Point& distance : safetyDistances) mLevels.push_back(distance * 2);
        AddLeaves(first, mFirstRecords);
        AddLeaves(second, mSecondRecords);
        AddPairResponses();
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

void qxCollSolidChecker::AddLeaves(const ObjectPtr& root, std::vector<LeafRecord>& records) {
    const std::list<ObjectPtr> leaves = CollectLeaves(root);
    records.reserve(leaves.size());
    for (const ObjectPtr& leaf : leaves) {
        DT_Object* object = AsSolid(leaf).GetKernelObject();
        const std::uint32_t responseClass = DT_GenResponseClass(mResponses);
        DT_AddObject(mScene, object);
        records.push_back({leaf, responseClass});
        DT_SetResponseClass(mResponses, object, responseClass);
    }
}

// Every leaf has a class of its own, so that leaves of one side never respond to each other; and the first
// side's classes are the lower ones, so that the kernel names its leaves first.
void qxCollSolidChecker::AddPairResponses() {
    const std::uint32_t type = mReceiver ? DT_COMMON_POINT_RESPONSE : DT_INTERSECT_RESPONSE;
    for (const LeafRecord& a : mFirstRecords)
        for (const LeafRecord& b : mSecondRecords)
            DT_AddPairResponse(mResponses, a.responseClass, b.responseClass, OnPairResponse, type, this);
}

void qxCollSolidChecker::Release() {
    DT_DestroyRespTable(mResponses);
    for (const auto* records : {&mFirstRecords, &mSecondRecords})
        for (const LeafRecord& record : *records)
            DT_RemoveObject(mScene, AsSolid(record.leaf).GetKernelObject());
    DT_DestroyScene(mScene);
}

int qxCollSolidChecker::OnPairResponse(void* checker, void* first, void* second,
                                       const DT_ContactData* contact) {
    constexpr int endTestOfPair = 1;
    auto& self = *static_cast<qxCollSolidChecker*>(checker);
    auto &a = *static_cast<qxCollSolidObject*>(first), &b = *static_cast<qxCollSolidObject*>(second);
    if (self.ignoreFirst & a.flags || self.ignoreSecond & b.flags) return endTestOfPair;
    self.mCollided = true;
    if (self.mReceiver) {
        using PointPtr = collision::qxCollEvent<double>::PointPtr;
        const auto makePoint = [](const double(&p)[3]) {
            return PointPtr(new cadcam::qx3dPoint<double>(p[0], p[1], p[2]));
        };
        self.mReceiver->OnCollision(misc::WrapUnowned<collision::qxCollObject<double>>(a),
                                    misc::WrapUnowned<collision::qxCollObject<double>>(b),
                                    makePoint(contact->point1), makePoint(contact->point2), contact->part1,
                                    contact->part2);
    }
    return endTestOfPair;
}

// The pair's state seldom changes much between two checks, so the search starts where the last one ended.
bool qxCollSolidChecker::Check() {
    std::int32_t level = mLevelIndex;
    if (level > 0 && !TestLevel(std::size_t(level))) {
        do --level;
        while (level >= 0 && !TestLevel(std::size_t(level)));
        mLevelIndex = std::max(level, 0);
        return level >= 0;
    }
    if (level > 0) ++level;
    while (level < std::int32_t(mLevels.size()) && TestLevel(std::size_t(level))) ++level;
    mLevelIndex = std::max(level - 1, 0);
    return level > 0;
}

double qxCollSolidChecker::GetDistance(Point& onFirst, Point& onSecond) {
    double nearest = LargestDistance;
    for (const LeafRecord& a : mFirstRecords)
        for (const LeafRecord& b : mSecondRecords) {
            Point pa, pb;
            const double distance =
                DT_GetClosestPair(AsSolid(a.leaf).GetKernelObject(), AsSolid(b.leaf).GetKernelObject(),
                                  nearest, pa.Data(), pb.Data());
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
    ApplyLevel(index);
    mCollided = false;
    DT_Test(mScene, mResponses);
    return mCollided;
}

void qxCollSolidChecker::SetSingleLevel(const Point& safetyDistance) {
    mLevels.assign(1, safetyDistance);
    mLevelIndex = 0;
}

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
