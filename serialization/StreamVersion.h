#pragma once
#include <cstdint>

namespace cadcam {

// The format that every writer writes and the newest that the readers know.
constexpr std::uint32_t SessionLogVersion = 2149;
constexpr std::uint32_t OldestStreamVersion = 3;
// Follows the last record of a session log.
constexpr std::uint32_t SessionLogEndCode = 100000;

// Throws for a stream outside the versions that a reader knows.
void CheckStreamVersion(std::uint32_t version, std::uint32_t oldest, std::uint32_t newest);

} // namespace cadcam
using cadcam::SessionLogEndCode;
using cadcam::SessionLogVersion;
