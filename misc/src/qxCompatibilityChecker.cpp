#include "misc/src/qxCompatibilityChecker.h"

#include "misc/src/CompilerVersion.h"
#include "misc/src/RegistryMigration.h"
#include "platform/MessageBox.h"

#include <atomic>
#include <stdexcept>

namespace misc {
namespace {

constexpr std::int32_t OwnCompilerVersion = 1915, OwnRevision = 840843;

// "Your" side is the library's, the other the checker's.
std::string Compare(const std::string& what, const std::string& own, const std::string& other,
                    const std::string& ownText = "Your setting: ",
                    const std::string& otherText = ", Quenterra compiled value: ") {
    return what + " Mismatch!\n" + ownText + own + otherText + other + "\n\n";
}
std::string CompareNumbers(const std::string& what, std::int32_t own, std::int32_t other) {
    return own == other ? std::string() : Compare(what, std::to_string(own), std::to_string(other));
}

std::string MakeReport(const qxCompatibilityChecker& checker) {
    std::string report;
    if (checker.compilerVersion != OwnCompilerVersion)
        report += Compare("Visual Studio Version", GetCompilerVersionName(OwnCompilerVersion),
                          GetCompilerVersionName(checker.compilerVersion),
                          "Your compiler: ", ", Quenterra compiled with: ");
    if (checker.isDebugBuild != 0)
        report += Compare("DEBUG / RELEASE", "RELEASE", checker.isDebugBuild == 1 ? "DEBUG" : "RELEASE",
                          "Your configuration is: ", ", Quenterra compiled as: ");
    report += CompareNumbers("_ITERATOR_DEBUG_LEVEL", 0, checker.iteratorDebugLevel) +
              CompareNumbers("_SECURE_SCL", 0, checker.secureCheckedIterators) +
              CompareNumbers("_HAS_ITERATOR_DEBUGGING", 0, checker.iteratorDebugging) +
              CompareNumbers("Size of string", sizeof(std::string), checker.sizeOfString) +
              CompareNumbers("Size of vector<double>", sizeof(std::vector<double>), checker.sizeOfVector) +
              CompareNumbers("Size of vector<double>::iterator", sizeof(std::vector<double>::iterator),
                             checker.sizeOfIterator);
    if (checker.revision != OwnRevision)
        report += "Revision of Quenterra-Library Mismatch! (Not critical)\nExpected: " +
                  std::to_string(OwnRevision) +
                  ", Quenterra compiled with: " + std::to_string(checker.revision) + "\n\n";
    return report +
           "Make sure you are not mixing debug and release DLLs or Assemblies.\nPlease contact Quenterra "
           "Support if you need advice on how to resolve the incompatibilities, thank you!";
}

} // namespace

qxCompatibilityChecker::qxCompatibilityChecker() {
    MigrateOldRegistryKeys();
}

void CheckCompatibility(const qxCompatibilityChecker& checker, bool showMessage) {
    const bool isCompatible =
        checker.iteratorDebugLevel == 0 && checker.secureCheckedIterators == 0 && checker.isDebugBuild == 0 &&
        IsCompilerCompatible(checker.compilerVersion, OwnCompilerVersion) && checker.iteratorDebugging == 0 &&
        checker.sizeOfVector == sizeof(std::vector<double>) &&
        checker.sizeOfIterator == sizeof(std::vector<double>::iterator) &&
        checker.sizeOfString == sizeof(std::string);
    if (isCompatible) return;
    const std::string report = MakeReport(checker);
    if (showMessage && ShowCompatibilityMessage(checker, report, true) != platform::MessageCancel) return;
    throw std::runtime_error(report);
}

bool IsCompilerCompatible(std::int32_t a, std::int32_t b) {
    constexpr std::int32_t family = 1900, size = 100;
    return a == b || (a % family < size && b % family < size);
}

int ShowCompatibilityMessage(const qxCompatibilityChecker& checker, const std::string& text, bool isError) {
    constexpr int information = 0x40, errorWithCancel = 0x11;
    if (!isError) return platform::ShowMessageBox(text, u"Compilation Settings", information);
    static std::atomic<bool> wasShown{false};
    if (wasShown.exchange(true) && checker.reportOnce) return 0;
    return platform::ShowMessageBox(text + "\n\nPress OK to ignore the error or Cancel to quit!",
                                    u"Incompatible Quenterra-Version!", errorWithCancel);
}

qxstring GetCompilerName() {
    return u"VS2017";
}
qxstring GetConfigurationName() {
    return u"Release Unicode";
}
qxstring GetNotice() {
    return u"All rights reserved by the maker of this library.";
}
bool GetBuildFlag() {
    return false;
}
qxstring GetPlatformName() {
    return u"x64";
}
qxstring GetVersion() {
    return u"2018.12.11.2";
}
qxstring GetVersionText() {
    return u"2018, 12, 11, 2";
}
std::int32_t GetRevision() {
    return OwnRevision;
}
qxstring GetRevisionText() {
    return u"  Revision: 840843, x64";
}
qxstring GetRevisionTag() {
    return u"N/A@840843";
}
qxstring GetSwitchText() {
    return u"off";
}
std::int32_t GetYear() {
    return 2019;
}

} // namespace misc
