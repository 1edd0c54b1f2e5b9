#pragma once
#include <atomic>
#include <exception>

namespace misc {

// The way for an exception out of a parallel region, which no exception may leave by itself: the body catches
// everything and calls Capture, and Rethrow follows the region. The first error wins. An error of the library
// arrives as a plain qxException with its text, code and causes; any other keeps its type.
struct qxParallelError {
    void Capture() noexcept; // inside catch (...) only
    void Rethrow();          // does nothing when there was no error

private:
    std::atomic<bool> mCaptured = false;
    std::exception_ptr mError;
};

} // namespace misc
using misc::qxParallelError;
