/*
 * Reads tool records from streams of all supported versions. A record starts with a code, which
 * old streams number differently; it is translated first, and then the readers for revolved,
 * turning and special tools are tried in turn. The version decides how codes and units are read,
 * and values that had to be given up can be noted in a list of the caller.
 */
#include "serialization/qxBITools.h"

#include "geometry/core/qxcadcamException.h"
#include "serialization/StreamCounts.h"
#include "serialization/StreamVersion.h"

#include <array>

namespace cadcam {
namespace {

// Used both for an old number outside the table and for a code that none of the tool readers
// takes.
constexpr std::uint32_t UnknownTool = 2339;

// Before version 698 classes had other numbers.
constexpr std::int32_t OldCodeOfAbsentTool = 9999;
// The position is the old number, so entries must not be moved, removed or inserted: 0 is BoreBar,
// 7 is Drill and 40, the last, is BarrelDProfMill.
constexpr auto OldToolCodes = [] {
    using enum ToolRecordCode;
    return std::array{BoreBar,
                      BullMill,
                      ChamferMill,
                      CntrBore,
                      CSink,
                      CtrDrill,
                      DoveMill,
                      Drill,
                      EndMill,
                      FaceMill,
                      LolMill,
                      RadMill,
                      Reamer,
                      SlotMill,
                      SpherMill,
                      SpotDrill,
                      TaperMill,
                      TapLH,
                      TapRH,
                      GenericExtrudedTool,
                      BarrelMill,
                      ConvexTipMill,
                      GenericRevolvedTool,
                      WireTool,
                      GenericSawingTool,
                      ChainSawTool,
                      TriangleTurningTool,
                      DiamondTurningTool,
                      ParallelogramTurningTool,
                      SquareTurningTool,
                      PentagonalTurningTool,
                      RoundTurningTool,
                      OctagonalTurningTool,
                      HexagonalTurningTool,
                      GrooveTurningTool,
                      BarrelAdvancedMill,
                      BarrelTangentMill,
                      BarrelLensMill,
                      BarrelTaperMill,
                      BarrelBarrSecMill,
                      BarrelDProfMill};
}();

// Builds one message from four texts: the error, the version of the file, the newest readable
// version and the advice to the user.
[[noreturn]] void ThrowUnknownVersion(std::uint32_t version, std::uint32_t newest) {
    constexpr std::uint32_t wrongVersion = 2335, useNewerSoftware = 3417, fileVersion = 3418,
                            softwareVersion = 3419;
    // An exception object is made only to look up the text for its number; it isn't thrown.
    const auto textOf = [](std::uint32_t id) { return qxcadcamException(id).GetMessage(); };
    const auto line = [&](std::uint32_t id, std::uint32_t number) {
        return textOf(id) + qxstring(": " + std::to_string(number) + "\n");
    };
    throw misc::qxException(wrongVersion, textOf(wrongVersion) + qxstring("\n") + line(fileVersion, version) +
                                              line(softwareVersion, newest) + textOf(useNewerSoftware));
}

} // namespace

qxBITools::qxBITools(misc::qxBinInputStream& stream, std::uint32_t version, bool compact,
                     std::vector<misc::qxBILostData>* lostData, bool twoByteChars, bool longSizes,
                     std::int32_t defaultUnits)
    : mStream(stream), mReader(&stream, compact, twoByteChars, longSizes),
      mHelper(stream, version, compact, twoByteChars, longSizes), mVersion(version),
      mDefaultUnits(defaultUnits), mLostData(lostData) {
    // During construction this gives the limit of this class, even if a derived class has another.
    const std::uint32_t newest = GetMaximumVersion();
    if (version < OldestStreamVersion || version > newest) ThrowUnknownVersion(version, newest);
}

std::uint32_t qxBITools::GetMaximumVersion() const {
    return SessionLogVersion;
}

misc::qxAutoPointer<qxTool> qxBITools::ReadTool() {
    const auto code = ReadToolCode();
    // Only streams before 698 get here without a code; their mark for an absent tool gives an
    // empty pointer.
    if (!code) return {};
    Tool tool = ReadRevolvedTool(*code);
    // An empty result means that the code belongs to another group, so it is passed on without
    // being read again.
    if (!tool) tool = ReadTurningTool(*code);
    if (!tool) tool = ReadSpecialTool(*code);
    if (!tool) throw qxcadcamException(UnknownTool);
    return tool;
}

std::optional<ToolRecordCode> qxBITools::ReadToolCode() {
    const auto code = Read<std::int32_t>();
    // The number is taken over unchecked; an unknown one is caught in ReadTool when no reader
    // accepts it.
    if (IsFrom(698)) return ToolRecordCode(code);
    // Has to precede the range check, because 9999 lies outside the table and would be refused as
    // unknown.
    if (code == OldCodeOfAbsentTool) return {};
    // Negative numbers are excluded first, as the conversion to an unsigned size would turn them
    // into huge ones.
    if (code < 0 || std::size_t(code) >= OldToolCodes.size()) throw qxcadcamException(UnknownTool);
    return OldToolCodes[std::size_t(code)];
}

std::int32_t qxBITools::ReadUnits() {
    if (mVersion >= 25) {
        std::int32_t units;
        mHelper >> units;
        return units;
    }
    constexpr std::uint32_t noDefaultUnits = 2139;
    // Streams before 25 don't store units, so the caller must have given some; 0 stands for none.
    if (mDefaultUnits == 0) throw qxcadcamException(noDefaultUnits);
    return mDefaultUnits;
}

std::size_t qxBITools::ReadCount() {
    // The qualification is needed, since the plain name would find this member, which takes no
    // arguments.
    return cadcam::ReadCount(mReader, mStream);
}

void qxBITools::AddLostData(std::uint32_t code) {
    // The list is optional; without one the loss goes unrecorded and reading continues. Entries
    // share one text and differ by code.
    if (mLostData) mLostData->push_back({"BinLostData", code});
}

} // namespace cadcam
