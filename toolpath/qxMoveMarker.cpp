/*
 * Attaches generic markers to the moves of a toolpath and defines how such a marker is copied. A
 * marker holds either a plain number or an object that it owns, and in the second case its value
 * is the address of that object. The toolpath keeps lists of markers in a map keyed by move, so
 * attaching, looking up and removing go by the move that a position points to.
 */
#include "toolpath/qxMoveMarker.h"

#include "toolpath/qxToolPath.h"

namespace cadcam {
namespace {

// Only markers that own an object have the type of objects.
void CheckIsNumber(std::uint32_t type) {
    if (type == qxMoveGenericMarker::ObjectType)
        throw misc::qxException(0, "A marker can't change between a number and an object");
}

const qxCNCMovePtr& GetLastMove(const qxToolPath& toolPath) {
    const auto end = toolPath.end();
    if (toolPath.begin() == end)
        throw misc::qxException(0, "No moves are present in the toolpath, cannot attach any marker");
    return *std::prev(end);
}

} // namespace

qxMoveGenericMarker::qxMoveGenericMarker(std::uint64_t value, std::uint32_t type)
    : mValue(value), mType(type) {
    CheckIsNumber(type);
}

// The address is read before the pointer is moved away. Members are initialized in the order of
// their declaration, so mValue has to stay declared ahead of mMarker.
qxMoveGenericMarker::qxMoveGenericMarker(std::unique_ptr<qxMoveMarker> marker)
    : mValue(reinterpret_cast<std::uintptr_t>(marker.get())), mType(ObjectType), mMarker(std::move(marker)) {}

qxMoveGenericMarker::qxMoveGenericMarker(const qxMoveGenericMarker& other)
    : mValue(other.mValue), mType(other.mType) {
    if (!other.mMarker) return;
    mMarker = other.mMarker->Clone();
    // The value copied above is the address of the other marker's object, so it has to be replaced
    // by that of the clone.
    mValue = reinterpret_cast<std::uintptr_t>(mMarker.get());
}

// The argument is already a copy, so a failing clone throws before anything here changes, and
// assigning a marker to itself works.
qxMoveGenericMarker& qxMoveGenericMarker::operator=(qxMoveGenericMarker other) noexcept {
    std::swap(mValue, other.mValue);
    std::swap(mType, other.mType);
    mMarker.swap(other.mMarker);
    return *this;
}

void qxMoveGenericMarker::SetValue(std::uint64_t value) {
    CheckIsNumber(mType);
    mValue = value;
}

// Checks the present type as well as the new one, since a change in either direction would part
// the type from what the marker holds.
void qxMoveGenericMarker::SetType(std::uint32_t type) {
    CheckIsNumber(mType);
    CheckIsNumber(type);
    mType = type;
}

qxGenericMarkers CloneMarkers(const qxGenericMarkers& markers) {
    qxGenericMarkers clones;
    for (const qxMoveGenericMarkerPtr& marker : markers)
        clones.push_back(misc::MakeAuto<qxMoveGenericMarker>(*marker));
    return clones;
}

void qxToolPath::AttachMarker(const qxMoveGenericMarkerPtr& marker) {
    mMarkers[{GetLastMove(*this)}].push_back(marker);
}

void qxToolPath::AttachMarker(const iterator& position, const qxMoveGenericMarkerPtr& marker) {
    mMarkers[{*position}].push_back(marker);
}

void qxToolPath::AttachMarkers(const qxGenericMarkers& markers) {
    // If the last move already has an entry, insert leaves it as it is and the given markers
    // aren't added; SetMarkers replaces the list instead.
    mMarkers.insert({{GetLastMove(*this)}, markers});
}

void qxToolPath::SetMarkers(const iterator& position, const qxGenericMarkers& markers) {
    mMarkers[{*position}] = markers;
}

auto qxToolPath::GetMarkers() const -> MarkedMoves {
    MarkedMoves marked;
    if (mMarkers.empty()) return marked;
    // Walking the toolpath instead of the map gives the result in the order of the moves and
    // leaves out entries whose move isn't in it.
    for (const qxCNCMovePtr& move : *this)
        if (const auto found = mMarkers.find({move}); found != mMarkers.end())
            marked.emplace_back(move, found->second);
    return marked;
}

const qxGenericMarkers& qxToolPath::GetMarkers(const qxCNCMovePtr& move) const {
    const auto found = mMarkers.find({move});
    if (found == mMarkers.end())
        throw misc::qxException(0, "No generic markers are found for the current position");
    return found->second;
}

void qxToolPath::RemoveMarkers(const iterator& position) {
    if (mMarkers.erase({*position}) == 0)
        throw misc::qxException(0, "Marker selected for removing could not be found");
}

} // namespace cadcam
