#pragma once
#include "misc/src/qxUpdateHandler.h"

#include <atomic>

namespace interact {

// A pause between two calls that reach the progress handler: work that nobody can stop.
struct qxUpdateHandlerGapRecord {
    std::uint32_t pause, callNumber; // in milliseconds, as all times here
    std::uint64_t stepsCount;
    double start, end;
    std::uint64_t step;
    qxstring previousOperation;
    std::uint64_t sinceFirstCall;
};

// Finds such pauses while it is switched on.
class qxUpdateHandlerStatistics {
public:
    using Records = std::map<qxstring, qxUpdateHandlerGapRecord>; // by the operation that ended the pause

    static bool IsEnabled();
    static void SetEnabled(bool);
    static std::uint32_t GetThresholdSeconds();
    static void SetThresholdSeconds(std::uint32_t);
    static Records GetRecords();
    static void Reset();
    static void Record(const qxUpdateHandlerExecutant&);
};

// Writes three lines into that log file; nothing without an operation.
void DumpProgress(const qxProgressOperation&, const qxProgressValue&, const qxstring& operationPath,
                  const qxstring& logFile);

} // namespace interact
