#pragma once
#include "misc/src/qxstring.h"

// Lets a program of the user's write a dump of this process when it meets a fault. Off unless the environment
// says otherwise: QX_MINIDUMP_ENABLED=1, and _TESTDUMP, _TERMINATE_AFTER_FIRST_DUMP, _TYPE and _EXE_PATH.
namespace misc {

void InitMiniDump(); // reads the environment, once
void SetMiniDumpSettings(bool enabled, bool testDump, bool terminateAfterFirstDump, std::uint32_t dumpType,
                         const qxstring& dumpProgramPath);
// True when the program was started. Returns when it has ended.
bool WriteMiniDump(const void* faultInformation);
bool TryWriteMiniDump(const void* faultInformation); // when dumps are enabled; may end the process

} // namespace misc
