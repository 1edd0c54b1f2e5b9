/*
 * Keeps one worker thread and hands it tasks through a single slot, mTask, guarded by mMutex.
 * PostTask fills the slot and wakes Run, which runs the task and empties the slot. Run holds the
 * mutex meanwhile, so a task must not post to its own thread: it would wait for itself.
 */
#include "qxVemoCollisionChecker/src/qxCollisionCheckerPersistentThread.h"

#include "misc/src/qxException.h"

#include <boost/make_shared.hpp>

// The thread starts last, when everything that it uses is there.
qxCollisionCheckerPersistentThread::qxCollisionCheckerPersistentThread() {
    mThread = boost::thread([this] { Run(); });
}

qxCollisionCheckerPersistentThread::~qxCollisionCheckerPersistentThread() {
    {
        const boost::lock_guard<boost::mutex> lock(mMutex);
        mStop = true;
    }
    mCondition.notify_one();
    mThread.join();
}

boost::future<std::exception_ptr>
qxCollisionCheckerPersistentThread::PostTask(const boost::function<void()>& task) {
    const auto promise = boost::make_shared<boost::promise<std::exception_ptr>>();
    boost::future<std::exception_ptr> done = promise->get_future();
    {
        const boost::lock_guard<boost::mutex> lock(mMutex);
        // Reached when the thread hasn't picked up an earlier post yet; a running task makes the
        // lock wait instead.
        if (mTask) throw misc::qxException(0, u"Task not completed");
        mTask = [task, promise] {
            std::exception_ptr error;
            try {
                task();
            } catch (...) {
                error = std::current_exception();
            }
            promise->set_value(error);
        };
    }
    mCondition.notify_one();
    return done;
}

// The mutex stays locked while a task runs, so that a post waits for its end.
void qxCollisionCheckerPersistentThread::Run() {
    boost::unique_lock<boost::mutex> lock(mMutex);
    for (;;) {
        mCondition.wait(lock, [this] { return mTask || mStop; });
        // A stop with a task still in the slot runs that task first and ends on the next round.
        if (!mTask) return;
        mTask();
        mTask.clear();
    }
}
