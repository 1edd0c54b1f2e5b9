/*
 * Compares reports on moves and keeps sets of them for the moves of a toolpath. A set is a tuple
 * of slots that may be empty, and copying and comparing go through them slot by slot. The mapper
 * keys the sets by move, and its lookups and removals throw when a move has none.
 */
#include "toolpath/qxMoveReports.h"

#include "toolpath/AreNear.h"
#include "toolpath/qxToolPath.h"

namespace cadcam {

bool qxMoveSwarfReport::operator==(const qxMoveSwarfReport& other) const {
    return AreNear(mFirst, other.mFirst) && AreNear(mSecond, other.mSecond) && AreNear(mThird, other.mThird);
}

bool qxMoveGeodesicReport::operator==(const qxMoveGeodesicReport& other) const {
    return AreNear(mFirst, other.mFirst) && AreNear(mSecond, other.mSecond);
}

bool qxMoveGrindingReport::operator==(const qxMoveGrindingReport& other) const {
    return AreNear(GetValue(), other.GetValue());
}

void qxMoveAdaptiveRoughReport::SetDirection(std::uint32_t direction) {
    // Only 0 and 1 are accepted; with other values the old direction stays.
    if (direction > 1)
        throw misc::qxException(0, "cadcam::qxMoveAdaptiveRoughReport::SetDirection: Invalid enum value");
    mDirection = direction;
}

void qxMoveReports::DeepCopyFrom(const qxMoveReports& source) {
    const auto copyOf = []<class Report>(const misc::qxAutoPointer<Report>& report) {
        return report ? misc::MakeAuto<Report>(*report) : misc::qxAutoPointer<Report>();
    };
    // The copies are complete before the slots are assigned, so a failing copy leaves the old
    // reports in place.
    std::apply([&](const auto&... reports) { mSlots = {copyOf(reports)...}; }, source.mSlots);
}

bool qxMoveReports::operator==(const qxMoveReports& other) const {
    const auto isSame = [&]<class Report>(const misc::qxAutoPointer<Report>& report) {
        const misc::qxAutoPointer<Report>& others = other.Get<Report>();
        // Two empty slots, or two with the same object, are settled by the pointers. Otherwise
        // both have to be filled, and the contents decide.
        return report == others || (report && others && *report == *others);
    };
    return std::apply([&](const auto&... reports) { return (isSame(reports) && ...); }, mSlots);
}

void qxMoveReportsToolPathMapper::AttachMoveReports(const qxMoveReports& reports) {
    const auto end = mToolPath.end();
    // Checked first, since an empty toolpath has no position before its end.
    if (mToolPath.begin() == end)
        throw misc::qxException(
            0,
            "qxMoveReportsToolPathMapper -> No moves are present in the toolpath, cannot attach move report");
    SetMoveReports(std::prev(end), reports);
}

const qxMoveReports& qxMoveReportsToolPathMapper::GetMoveReports(const qxCNCMovePtr& move) const {
    const auto found = mEntries.find({move});
    if (found == mEntries.end())
        throw misc::qxException(
            0, "qxMoveReportsToolPathMapper ->  No move report found for the given toolpath move.");
    // The reference leads into the map, so it ends with the entry, be it through RemoveMoveReports
    // or CopyMoveReports.
    return found->second;
}

void qxMoveReportsToolPathMapper::RemoveMoveReports(const qxCNCMovePtr& move) {
    if (mEntries.erase({move}) == 0)
        throw misc::qxException(
            0, "qxMoveReportsToolPathMapper ->  Report selected for removing could not be found.");
}

// Moves are matched by their place: reports of the third move of the source go to the third move
// here, whatever the two moves are. This toolpath needs at least as many moves as the source, as
// position isn't compared with the end. The old entries are given up, also when the source has
// none.
void qxMoveReportsToolPathMapper::CopyMoveReports(const qxMoveReportsToolPathMapper& source, bool deep) {
    // Filled aside and swapped in last, so that an exception on the way leaves the entries as they
    // were.
    std::map<qxMarkerKeyWrapper, qxMoveReports> copies;
    if (!source.IsEmpty()) {
        Position position = mToolPath.begin();
        for (const qxCNCMovePtr& move : source.mToolPath) {
            if (const auto found = source.mEntries.find({move}); found != source.mEntries.end()) {
                qxMoveReports& copy = copies[{*position}];
                if (deep)
                    copy.DeepCopyFrom(found->second);
                else
                    copy = found->second;
            }
            ++position;
        }
    }
    mEntries.swap(copies);
}

} // namespace cadcam
