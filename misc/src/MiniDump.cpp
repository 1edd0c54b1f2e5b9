#include "misc/src/MiniDump.h"

#include "misc/src/qxFileSystem.h"
#include "misc/src/qxmiscException.h"
#include "platform/Process.h"

#include <atomic>
#include <cinttypes>
#include <cstdlib>
#include <mutex>

namespace misc {
namespace {

struct Settings {
    std::atomic<bool> isInitialised{false}, isEnabled{false};
    bool testDump = false;
    std::atomic<bool> terminateAfterFirstDump = false;
    std::uint32_t dumpType = 0x1A25;
    qxstring programPath = u"MiniDump.exe";
    std::recursive_mutex lock;
};

Settings& GetSettings() {
    static Settings& settings = *new Settings;
    return settings;
}

void CheckAndFixPathToMiniDumpExe(qxstring& path) {
    if (!qxFileSystem::IsAbsolutePath(path)) {
        const std::u16string program = qxFileSystem::GetExecutablePath().Text();
        path = qxFileSystem::CombinePath(program.substr(0, program.rfind(u'\\')), path);
    }
    if (!qxFileSystem::FileExists(path))
        throw qxException(0, u"misc::`anonymous-namespace'::CheckAndFixPathToMiniDumpExe: " + path +
                                 u" does not exist.");
}

// The caller holds the lock.
void Finish(Settings& settings) {
    CheckAndFixPathToMiniDumpExe(settings.programPath);
    if (settings.testDump) WriteMiniDump(nullptr);
    settings.isInitialised = true;
}

bool IsSwitchedOn(const char* variable) {
    return platform::GetEnvironmentText(variable) == "1";
}

} // namespace

void InitMiniDump() {
    Settings& settings = GetSettings();
    if (settings.isInitialised) return;
    const std::lock_guard guard(settings.lock);
    if (settings.isInitialised) return;
    settings.isEnabled = IsSwitchedOn("QX_MINIDUMP_ENABLED");
    if (!settings.isEnabled) {
        settings.isInitialised = true;
        return;
    }
    settings.testDump = IsSwitchedOn("QX_MINIDUMP_TESTDUMP");
    settings.terminateAfterFirstDump = IsSwitchedOn("QX_MINIDUMP_TERMINATE_AFTER_FIRST_DUMP");
    const std::string type = platform::GetEnvironmentText("QX_MINIDUMP_TYPE");
    if (!type.empty()) {
        char* end;
        const unsigned long number = std::strtoul(type.c_str(), &end, 16);
        if (end == type.c_str()) throw qxmiscException(qxmiscException::FromStringFailed);
        settings.dumpType = std::uint32_t(number);
    }
    const std::string path = platform::GetEnvironmentText("QX_MINIDUMP_EXE_PATH");
    if (!path.empty()) {
        settings.programPath = path;
        qxFileSystem::NormalizePath(settings.programPath, false);
    }
    Finish(settings);
}

void SetMiniDumpSettings(bool enabled, bool testDump, bool terminateAfterFirstDump, std::uint32_t dumpType,
                         const qxstring& dumpProgramPath) {
    Settings& settings = GetSettings();
    const std::lock_guard guard(settings.lock);
    settings.isEnabled = enabled;
    settings.testDump = testDump;
    settings.terminateAfterFirstDump = terminateAfterFirstDump;
    settings.dumpType = dumpType;
    settings.programPath = dumpProgramPath;
    Finish(settings);
}

bool WriteMiniDump(const void* faultInformation) {
    char address[20];
    std::snprintf(address, sizeof address, "%016" PRIXPTR,
                  reinterpret_cast<std::uintptr_t>(faultInformation));
    Settings& settings = GetSettings();
    std::unique_lock guard(settings.lock);
    const qxstring program = settings.programPath;
    const std::int32_t dumpType = std::int32_t(settings.dumpType);
    guard.unlock(); // the program may run for long
    return platform::RunProgram(program,
                                {std::to_string(platform::GetProcessId()),
                                 std::to_string(platform::GetThreadId()), address, std::to_string(dumpType)});
}

bool TryWriteMiniDump(const void* faultInformation) {
    const Settings& settings = GetSettings();
    if (!settings.isEnabled) return false;
    InitMiniDump();
    const bool wasStarted = WriteMiniDump(faultInformation);
    if (wasStarted && settings.terminateAfterFirstDump) std::abort();
    return wasStarted;
}

} // namespace misc
