#include "misc/src/qxCompatibilityChecker.h"

// Runs once, when the library is loaded.
[[maybe_unused]] static const bool isChecked = [] {
    try {
        misc::qxCompatibilityChecker checker;
        checker.reportOnce = true;
        misc::CheckCompatibility(checker, true);
    } catch (...) {
        return false; // older settings that can't be read must not keep the host from starting
    }
    return true;
}();
