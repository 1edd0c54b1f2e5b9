/*
 * Runs the checks and reports what they find. CheckCollision calls CheckPairs directly or on the
 * worker thread; CheckPairs spreads the entries over a team of threads if the scene is large
 * enough. A found event comes back through AcceptVisitor to one of the Visit methods, which pass
 * it to the handlers. This happens either after the whole check, from a collection sorted by pair
 * id, or at once under a lock.
 */
#include "misc/src/qxParallelError.h"
#include "qxVemoCollisionChecker/include/qxVemoCollisionCheckException.h"
#include "qxVemoCollisionChecker/src/qxCollisionCheck.h"

#include <omp.h>

bool qxCollisionCheck::CheckCollision(bool onlyStatic) {
    Events events;
    bool isAnyFound = false;
    const auto check = [&] {
        isAnyFound = CheckPairs(onlyStatic, mThreadSafeNotification ? &events : nullptr);
    };
    if (!mWorker)
        check();
    else if (const std::exception_ptr error = mWorker->PostTask(check).get())
        std::rethrow_exception(error);
    for (const auto& [pairId, event] : events) event->AcceptVisitor(*this);
    return isAnyFound;
}

bool qxCollisionCheck::CheckPairs(bool onlyStatic, Events* events) {
    // The loop below needs access by index, which a map doesn't offer. The pointers stay valid
    // while other entries are added, but not once their own is erased.
    if (!mIsPairVectorValid) {
        mPairVector.clear();
        for (const auto& [id, pair] : mPairs) mPairVector.emplace_back(id, &pair);
        mIsPairVectorValid = true;
    }
    const int threads = GetRequiredNumberOfThreads();
    const auto count = std::int64_t(mPairVector.size());
    std::atomic<bool> isAnyFound = false;
    std::mutex reports;
    qxParallelError firstError;
#pragma omp parallel for schedule(dynamic, 20) num_threads(threads) if (threads > 1)
    for (std::int64_t i = 0; i < count; ++i) {
        const auto& [id, pair] = mPairVector[std::size_t(i)];
        if (!pair->info.usable || !pair->info.active) continue;
        // An exception must not leave the body of an OpenMP loop, or the program ends; it is kept
        // and thrown after the loop.
        try {
            const auto event = pair->checker->Check(onlyStatic);
            if (!event) continue;
            event->SetFirstObjectId(pair->owners.first);
            event->SetSecondObjectId(pair->owners.second);
            event->SetFirstObjectCollidingComponentId(pair->info.first);
            event->SetSecondObjectCollidingComponentId(pair->info.second);
            isAnyFound = true;
            // Guards the collection, and without one makes the threads call the handlers one after
            // another.
            const std::lock_guard lock(reports);
            if (events)
                events->emplace(id, event);
            else
                event->AcceptVisitor(*this);
        } catch (...) { // the other pairs are checked all the same
            firstError.Capture();
        }
    }
    firstError.Rethrow();
    return isAnyFound;
}

// Small scenes aren't worth a team.
int qxCollisionCheck::GetRequiredNumberOfThreads() {
    constexpr double shareOfObjects = 0.33, objectsPerThread = 3, shareOfPairs = 0.5, pairsPerThread = 20;
    if (mTeamSize < 0) {
        // With 60 objects, 200 entries and a limit of 8, this gives 6 by objects and 5 by pairs,
        // thus 5 threads. Fewer than 19 objects or 80 entries stay on one thread. The result is
        // kept until objects, pairs or the limit change.
        const int byObjects = int(double(mObjects.size()) * shareOfObjects / objectsPerThread),
                  byPairs = int(double(mPairs.size()) * shareOfPairs / pairsPerThread);
        mTeamSize = std::max(1, std::min({mMaxParallelChecks, byObjects, byPairs}));
    }
    return mTeamSize;
}

void qxCollisionCheck::SetMaxNumberOfParallelChecks(int count) {
    const int processors = omp_get_num_procs();
    // On 8 processors, -1 and 20 both give 8, and 0 gives 1.
    mMaxParallelChecks = std::max(1, count < 0 || count > processors ? processors : count);
    mTeamSize = -1;
}

void qxCollisionCheck::RunCheckOnSeparateThread(bool on) {
    if (!on)
        mWorker.reset();
    else if (!mWorker)
        mWorker = std::make_shared<qxCollisionCheckerPersistentThread>();
}

void qxCollisionCheck::RegisterNotificationHandler(HandlerPtr handler, bool notifyDisabledComponents) {
    mNotificationHandlers.push_back(std::move(handler));
    // One flag for the whole checker: the latest registration decides, for tools added from then
    // on.
    mNotifyDisabledComponents = notifyDisabledComponents;
}

void qxCollisionCheck::Visit(const qxVemoProximityEvent& event) {
    for (const HandlerPtr& handler : mNotificationHandlers) handler->OnProximityEvent(event);
}

void qxCollisionCheck::Visit(const qxVemoCollisionEvent& event) {
    const unsigned depthIndex = GetDepthThresholdIndex(event);
    for (const HandlerPtr& handler : mNotificationHandlers) handler->OnCollisionEvent(event, depthIndex);
}

void qxCollisionCheck::Visit(const qxVemoObjectInterferenceEvent&) {
    throw qxVemoCollisionCheckException(qxVemoCollisionCheckException::VisitingAbstractClass);
}

unsigned qxCollisionCheck::GetDepthThresholdIndex(const qxVemoCollisionEvent& event) const {
    constexpr double slack = 1e-12;
    const double right = event.GetRightMargin();
    // Equal margins give index 0, which no other case yields.
    if (event.GetLeftMargin() == right) return 0;
    unsigned index = 1;
    for (const double threshold : mAdditionalDepthThresholds) {
        // The set is ascending, so the loop can stop at the first threshold that isn't exceeded.
        // With thresholds 1 and 2, a right margin of 0.5 or 1 gives 1, 1.5 gives 2, and 5 gives 3.
        // A margin of 0 or less passes all thresholds and gives 3, too. The slack keeps rounding
        // from lifting a margin over a threshold it merely equals.
        if (right > 0 && !(right > threshold + slack)) break;
        ++index;
    }
    return index;
}
