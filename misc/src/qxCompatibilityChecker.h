#pragma once
#include "misc/src/qxstring.h"

#include <string>
#include <vector>

namespace misc {

// The settings that one part of a program was built with. Making one also migrates older settings of the
// user.
class qxCompatibilityChecker {
public:
    qxCompatibilityChecker();
    virtual ~qxCompatibilityChecker() = default;

    std::int32_t iteratorDebugLevel = 0, secureCheckedIterators = 0, isDebugBuild = 0, compilerVersion = 1915,
                 iteratorDebugging = 0, sizeOfString = sizeof(std::string),
                 sizeOfVector = sizeof(std::vector<double>),
                 sizeOfIterator = sizeof(std::vector<double>::iterator);
    const char* versionText = "Unknown Version";
    std::int32_t revision = 840843;
    bool reportOnce = false; // one error message for each process
};

// Compares with the library's own settings. Differences throw, unless a message is shown and the user goes
// on.
void CheckCompatibility(const qxCompatibilityChecker&, bool showMessage);
bool IsCompilerCompatible(std::int32_t a, std::int32_t b);
int ShowCompatibilityMessage(const qxCompatibilityChecker&, const std::string& text, bool isError);

// About this build.
qxstring GetCompilerName();
qxstring GetConfigurationName();
qxstring GetNotice();
bool GetBuildFlag();
qxstring GetPlatformName();
qxstring GetVersion();
qxstring GetVersionText();
std::int32_t GetRevision();
qxstring GetRevisionText();
qxstring GetRevisionTag();
qxstring GetSwitchText();
std::int32_t GetYear();

} // namespace misc
