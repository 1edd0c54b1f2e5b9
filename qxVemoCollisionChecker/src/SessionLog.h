/*
 * Fixes the operation codes of a session log and the first log versions that hold certain data.
 */
#pragma once
#include <cstdint>

// The numbers of a session log. Each record is named after the call that it holds.
namespace SessionLog {

// The versions rise in this order, so a log that is new enough for the last has reached the other
// two as well.
constexpr std::uint32_t FirstVersionWithThresholds = 821, FirstVersionWithDynamicFlags = 1080,
                        FirstVersionWithForcedStatic = 1086;

// The values are written out so that moving or inserting a name can't renumber the others. The
// number 10 isn't taken by any name.
enum OperationCode : std::uint32_t {
    AddObjectTool = 1,
    AddObjectMesh = 2,
    RemoveObject = 3,
    EnableObject = 4,
    AddCollisionPairNoSafetyDistances = 5,
    AddCollisionPairSafetyDistance = 6,
    ObjectChanged = 7,
    CheckCollision = 8,
    GetSpatialInformation = 9,
    Reset = 11,
    SimulateMotion = 12,
    RemoveCollisionPair = 13,
    AddCollisionPairSafetyDistances = 14,
    SetSafetyDistances = 15,
    AddObjectToolWithAdditionalDepthThresholds = 16,
    SetIgnoreObjectParts = 17,
    AddObjectToolWithAdditionalDepthThresholdsEnableComponentsChecking = 18,
    AddCollisionPairNonUniformSafetyDistances = 19,
    SetNonUniformSafetyDistances = 20,
    ObjectChangedSimple = 21,
    SetCollisionDetectionTolerance = 22,
    SetDynamicCollisionEnabled = 23,
    SetToolPartSafetyDistances = 24,
    RemoveCollisionPairsWithObject = 25,
    SetMaxNumberOfParallelChecks = 26,
    AddObjectShape = 27,
    ThreadSafeNotification = 28,
    RunCheckOnSeparateThread = 29,
    EnableCollisionPair = 30,
    CheckCollisionForObject = 31
};

} // namespace SessionLog
