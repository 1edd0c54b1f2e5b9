#pragma once
#include <boost/function.hpp>
#include <boost/thread.hpp>
#include <boost/thread/future.hpp>
#include <exception>

// Runs one task at a time, in the order in which they are posted.
class qxCollisionCheckerPersistentThread {
public:
    qxCollisionCheckerPersistentThread();
    qxCollisionCheckerPersistentThread(const qxCollisionCheckerPersistentThread&) = delete;
    // A task that is posted already still runs.
    ~qxCollisionCheckerPersistentThread();

    // Gives the exception that ended the task, or none.
    boost::future<std::exception_ptr> PostTask(const boost::function<void()>& task);

private:
    void Run();

    bool mStop = false;
    boost::function<void()> mTask;
    boost::thread mThread;
    boost::mutex mMutex;
    boost::condition_variable mCondition;
};
