/*
 * Checks how progress travels from an operation through the ranges of its parents to the handler,
 * and how a wish to stop travels back as an exception. The handler here records what it is told.
 * The manager gets it inside an operation tree and hands out the root executant, below which the
 * tests create their operations.
 */
#include "misc/src/qxUpdateHandlerStatistics.h"

#include <gtest/gtest.h>

using namespace interact;

namespace {

// Keeps all reports for the checks, and mustStop plays the user who wants to stop.
struct Handler : qxUpdateHandlerGeneric {
    void ReportOperation(const qxProgressReport& report, bool) override { reports.push_back(report); }
    void ReportOverallPercent(double percent) override { percents.push_back(percent); }
    bool IsUserBreak() override { return mustStop; }
    void OnObjectType(std::int32_t type) override { types.push_back(type); }

    std::vector<qxProgressReport> reports;
    std::vector<double> percents;
    std::vector<std::int32_t> types;
    bool mustStop = false;
};

class UpdateHandler : public testing::Test {
protected:
    // The order of these members matters, as each is used to initialize the next.
    misc::qxAutoPointer<Handler> handler{new Handler};
    qxUpdateHandlerManager manager{
        misc::qxAutoPointer<qxUpdateHandlerOperationTree>(new qxUpdateHandlerOperationTree(handler))};
    qxUpdateHandlerExecutant::Ptr root = manager.GetRootExecutant();
};

} // namespace

TEST_F(UpdateHandler, ProgressIsMappedIntoTheParents) {
    // The child covers 0.3 to 0.6 of the whole, and the grandchild the upper half of that, 0.45 to
    // 0.6.
    const auto child = CreateSubOperation(root, u"child", 3, 0.3, 0.6),
               grandchild = CreateSubOperation(child, u"grandchild", 0, 0.5, 1);
    child->SetProgress(0.5);
    // This would raise the total from 45 to 45.15 percent only, so the handler is not told.
    child->SetProgress(0.505); // too little
    // Half of the range from 0.45 to 0.6 gives 52.5 percent in total.
    grandchild->SetProgress(0.5);
    ASSERT_EQ(handler->percents.size(), 2u);
    EXPECT_NEAR(handler->percents[0], 45, 1e-9);
    EXPECT_NEAR(handler->percents[1], 52.5, 1e-9);
    EXPECT_TRUE(handler->reports.empty());
    // Counting starts at 1 and stops at the 3 steps announced, so one step too many does no harm.
    for (const std::uint64_t step : {2, 3, 3}) {
        child->Step();
        EXPECT_EQ(child->GetStep(), step);
    }
    EXPECT_THROW(CreateSubOperation(root, u"", 0, 0.6, 0.5), misc::qxException);
    // Without a parent there is simply no operation, and no error.
    EXPECT_FALSE(CreateSubOperation({}, u"", 0, 0, 1));
}

TEST_F(UpdateHandler, RegisteredOperationsShowTheirOwnProgress) {
    manager.GetRegistry().Register(u"milling", {7, 9});
    EXPECT_THROW(manager.GetRegistry().Register(u"milling", {1, 1}), misc::qxException);
    const auto milling = CreateSubOperation(root, u"milling", 5, 0.5, 1);
    // Its own progress is cut to 99 percent rather than rounded to 100. The total is 0.5 + 0.5 *
    // 0.999, which is 99.95 percent.
    milling->SetProgress(0.999);
    ASSERT_EQ(handler->reports.size(), 1u);
    const qxProgressReport& report = handler->reports.front();
    EXPECT_EQ(report.objectType, 7);
    EXPECT_EQ(report.operation, 9u);
    EXPECT_EQ(report.stepsCount, 5u);
    EXPECT_EQ(report.percent, 99);
    EXPECT_NEAR(handler->percents.front(), 99.95, 1e-9);
    milling->AnnounceObjectType(3);
    // A type that has not changed is not reported again.
    milling->AnnounceObjectType(3);
    EXPECT_EQ(handler->types, std::vector<std::int32_t>{3});
}

TEST_F(UpdateHandler, StopsTheWork) {
    const auto child = CreateSubOperation(root, u"child", 0, 0, 1);
    handler->mustStop = true;
    EXPECT_THROW(child->CheckUserBreak(), misc::qxException);
    // The wish to stop is looked at before anything is reported, so the percents stay empty.
    EXPECT_THROW(child->SetProgress(0.5), misc::qxException);
    EXPECT_TRUE(handler->percents.empty());
    EXPECT_NO_THROW(qxUpdateHandlerManager::CreateRootExecutant(u"check").SetProgress(0.5)); // nobody listens
}

TEST_F(UpdateHandler, FindsPauses) {
    // With a threshold of zero any time between two checks counts as a pause.
    qxUpdateHandlerStatistics::SetThresholdSeconds(0);
    qxUpdateHandlerStatistics::SetEnabled(true);
    root->CheckUserBreak(); // only notes the time
    EXPECT_TRUE(qxUpdateHandlerStatistics::GetRecords().empty());
    CreateSubOperation(root, u"child", 4, 0.25, 1)->CheckUserBreak();
    const auto records = qxUpdateHandlerStatistics::GetRecords();
    // The records were copied before, and resetting ahead of the assertion leaves nothing behind
    // if it fails.
    qxUpdateHandlerStatistics::Reset();
    ASSERT_EQ(records.size(), 1u);
    EXPECT_EQ(records.begin()->first.Text().find(u"child_"), 0u);
    EXPECT_EQ(records.begin()->second.stepsCount, 4u);
    // The check on the root was the first call, so the one that ended the pause is the second.
    EXPECT_EQ(records.begin()->second.callNumber, 2u);
    EXPECT_TRUE(qxUpdateHandlerStatistics::GetRecords().empty());
}
