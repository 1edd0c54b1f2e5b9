/*
 * Lets other threads run, keeping the thread header out of Atomics.h.
 */
#include "misc/src/Atomics.h"

#include <thread>

void misc::YieldThread() {
    std::this_thread::yield();
}
