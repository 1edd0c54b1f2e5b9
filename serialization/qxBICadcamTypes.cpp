/*
 * Holds the stream, the readers and the version limits that later generations of cadcam readers
 * build on.
 */
#include "serialization/qxBICadcamTypes.h"

#include "serialization/StreamVersion.h"

namespace cadcam {

qxBICadcamTypes::qxBICadcamTypes(Stream& stream, std::uint32_t version, bool compact,
                                 std::vector<misc::qxBILostData>* lostData, bool twoByteChars, bool longSizes)
    : mStream(stream), mReader(&stream, compact, twoByteChars, longSizes),
      mHelper(stream, version, compact, twoByteChars, longSizes), mVersion(version), mLostData(lostData) {}

std::uint32_t qxBICadcamTypes::GetMaximumVersion() const {
    return 4;
}

std::uint32_t qxBICadcamTypes::GetMinimumVersion() const {
    return OldestStreamVersion;
}

// The units go in first, as the tool reader may fall back on them. It exists only once the derived
// constructor has created mTools.
misc::qxAutoPointer<qxTool> qxBICadcamTypes::ReadTool(std::int32_t units) {
    mTools->SetDefaultUnits(units);
    return mTools->ReadTool();
}

// While the base part is under construction, GetMaximumVersion would give 4 and refuse newer
// streams.
void qxBICadcamTypes::CheckVersion() const {
    CheckStreamVersion(mVersion, GetMinimumVersion(), GetMaximumVersion());
}

} // namespace cadcam
