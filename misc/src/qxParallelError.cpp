/*
 * Carries one error out of a parallel region; the atomic exchange lets a single thread write
 * mError.
 */
#include "misc/src/qxParallelError.h"

#include "misc/src/qxException.h"

#include <utility>

namespace misc {
namespace {

std::exception_ptr CurrentError() noexcept {
    try {
        // The copy drops derived types. Should copying itself throw, the outer handler keeps that
        // error instead.
        try {
            throw;
        } catch (const qxException& error) {
            throw qxException(error);
        }
    } catch (...) {
        return std::current_exception();
    }
}

} // namespace

void qxParallelError::Capture() noexcept {
    if (!mCaptured.exchange(true)) mError = CurrentError();
}

void qxParallelError::Rethrow() {
    if (!mCaptured.exchange(false)) return;
    std::rethrow_exception(std::exchange(mError, nullptr));
}

} // namespace misc
