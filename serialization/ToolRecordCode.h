/*
 * Gives the numbers by which records in a stream name their class, so an entry must keep its
 * value: a new one in the middle would shift those behind it.
 */
#pragma once
#include <cstdint>

namespace cadcam {

// What a tool's record begins with: its class.
enum class ToolRecordCode : std::int32_t {
    CtrDrill = 1,
    SpotDrill,
    Drill,
    TapRH,
    TapLH,
    Reamer,
    BoreBar,
    CntrBore,
    CSink,
    EndMill,
    SpherMill,
    ChamferMill,
    FaceMill,
    SlotMill,
    RadMill,
    DoveMill,
    TaperMill,
    LolMill,
    BullMill,
    BarrelMill,
    ConvexTipMill,
    TriangleTurningTool,
    DiamondTurningTool,
    ParallelogramTurningTool,
    SquareTurningTool,
    PentagonalTurningTool,
    RoundTurningTool,
    OctagonalTurningTool,
    HexagonalTurningTool,
    GenericRevolvedTool,
    GrooveTurningTool,
    // The numbers 32 to 39 aren't assigned; counting resumes at 40.
    GenericExtrudedTool = 40,
    WireTool,
    GenericSawingTool,
    ChainSawTool,
    // 44 is left out as well. From here the values run on to 54.
    GenericTool = 45,
    BarrelAdvancedMill,
    OpticDiamondTool,
    RavlinTool,
    ContourTurningTool,
    BarrelTangentMill,
    BarrelLensMill,
    BarrelTaperMill,
    BarrelBarrSecMill,
    BarrelDProfMill
};

// The kinds of solids and of tool parts within such a record.
enum class SolidTag : std::int32_t { Revolved, Extruded, Mesh, Turning, Wire, ContourTurning };
// Both tag lists count from 0, so Holder is 3.
enum class ToolPartTag : std::int32_t { CuttingPart, NonCuttingPart, Arbor, Holder };

} // namespace cadcam
