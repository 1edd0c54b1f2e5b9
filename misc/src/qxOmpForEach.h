#pragma once
#include <cstdint>
#include <functional>

enum qxOmpScheduleType : std::uint32_t { OMP_SCHEDULE_DYNAMIC, OMP_SCHEDULE_STATIC, OMP_SCHEDULE_GUIDED };

struct qxOmpForEachParams {
    std::int32_t chunkSize = 1; // how many indices a thread takes at a time
    std::uint32_t scheduleType = OMP_SCHEDULE_DYNAMIC;
    bool parallel = true;
};

// Calls the body for each index from begin to end - 1. In parallel it may run for several of them at once, in
// threads that calculate like the caller's and let others go first; inside a parallel region it runs in the
// caller's thread. After an error no further index is begun, and the caller gets it once all threads are
// done: errors of the library as they are, others as a qxException with their text.
void qxOmpForEach(const qxOmpForEachParams&, std::int32_t begin, std::int32_t end,
                  const std::function<void(std::int32_t)>& body);
