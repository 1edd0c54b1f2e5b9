/*
 * Lets a stream version pass if it lies between the oldest and newest supported ones, and throws
 * otherwise.
 */
#include "serialization/StreamVersion.h"

#include "geometry/core/qxcadcamException.h"

#include <string>

namespace cadcam {

void CheckStreamVersion(std::uint32_t version, std::uint32_t oldest, std::uint32_t newest) {
    // Both bounds are included: with 10 to 20, versions 10 and 20 pass, while 9 and 21 throw.
    if (version >= oldest && version <= newest) return;
    constexpr std::uint32_t WrongVersion = 2335;
    const misc::qxException mismatch(
        0, misc::qxstring("binary log file version doesn't match logger supported versions.\nVersion read: " +
                          std::to_string(version) + ", version known: " + std::to_string(oldest) + " to " +
                          std::to_string(newest) + ". Cannot process this file."));
    throw qxcadcamException(WrongVersion, &mismatch);
}

} // namespace cadcam
