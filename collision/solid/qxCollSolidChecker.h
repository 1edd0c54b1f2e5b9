#pragma once
#include "collision/objects/CollInterfaces.h"
#include "collision/objects/qxCollEvent.h"
#include "collision/solid/qxCollSolidObject.h"

#include <vector>

namespace solid {

// Tests every leaf of the first object against every leaf of the second, in a kernel scene of its own. Move
// the leaves between two tests as you like; the checker reads their places from the kernel. Checkers that
// share a leaf may test at once on different threads, but are made and destroyed on one.
//
// Levels run from the widest safety distance to the narrowest. With an event receiver the kernel looks for
// common points and leaves the distances out.
class qxCollSolidChecker : public collision::qxCollChecker<double> {
public:
    using Point = cadcam::qxTPoint3d<double>;
    using EventPtr = misc::qxAutoPointer<collision::qxCollEvent<double>>;

    // The distances given here count twice; that of SetSingleLevel counts as it stands.
    qxCollSolidChecker(const ObjectPtr& first, const ObjectPtr& second, const EventPtr& receiver,
                       const std::vector<double>& safetyDistances);
    qxCollSolidChecker(const ObjectPtr& first, const ObjectPtr& second, const EventPtr& receiver,
                       const std::vector<Point>& safetyDistances);
    qxCollSolidChecker(const ObjectPtr& first, const ObjectPtr& second,
                       const std::vector<double>& safetyDistances);
    qxCollSolidChecker(const ObjectPtr& first, const ObjectPtr& second,
                       const std::vector<Point>& safetyDistances);
    qxCollSolidChecker(const qxCollSolidChecker&) = delete;
    ~qxCollSolidChecker() override;

    bool Check() override;
    double GetDistance(Point& onFirst, Point& onSecond) override;
    std::int32_t GetLevelIndex() const override { return mLevelIndex; }
    bool IsLastLevel() const override { return mLevelIndex == std::int32_t(mLevels.size()) - 1; }

    bool TestLevel(std::size_t index);
    void ApplyLevel(std::size_t index);
    void SetSingleLevel(const Point& safetyDistance);
    bool AreLevelsDescending() const;
    [[noreturn]] void ShowCurrentScene() const;

private:
    void AddLeaves(std::vector<ObjectPtr>& leaves, const ObjectPtr& root);
    void AddResponses();
    void Release();
    static int OnPairResponse(void* checker, void* first, void* second, const DT_ContactData* contact);

    std::vector<Point> mLevels;
    EventPtr mReceiver;
    std::int32_t mLevelIndex = 0;
    bool mCollided = false;
    DT_Scene* mScene;
    DT_RespTable* mResponses;
    std::vector<ObjectPtr> mFirstLeaves, mSecondLeaves;
};

} // namespace solid
