/*
 * Keeps the collision pairs that are watched between objects, together with the check state of
 * each. AddPair is the way in: a pair with a split tool or a placeholder gets a split parent,
 * which has no record slot, and ExpandPairKeys makes one entry per combination of tool parts
 * beneath it. A checked entry owns one slot, recordIndex, in both pairRecords and pairStates, and
 * changes to distances, ignored parts or activity reset its state through ForgetResult. Objects,
 * groups and records hold plain pointers to entries, so an entry has to keep its address and to
 * leave through RemovePairEntry.
 */
#include "qxVemoCollisionChecker/src/qxVemoCollisionCheckerImpl.h"
#include "tools/ToolParts.h"

#include <algorithm>

using Distances = qxVemoCollisionPairEntry::Distances;

namespace {

// One zero distance asks for no safety distance at all. An empty list is something else: AddPair
// takes it as a call for the defaults.
const Distances NoDistance{{0, 0, 0}};

// The kinds of the records that stand for an object in its pairs.
qxVemoCollisionCheckerImpl::Kinds GetCheckedKinds(const qxVemoObjectRecord& record) {
    // Kind 0 stands for the object as a whole, so a plain object still gives the loops of
    // ExpandPairKeys one pass.
    if (!qxVemoCollisionCheckerImpl::IsSplitTool(record)) return {0};
    qxVemoCollisionCheckerImpl::Kinds kinds;
    for (const auto& part : cadcam::qxToolPartKinds) kinds.push_back(part.number);
    return kinds;
}

} // namespace

void qxVemoCollisionCheckerImpl::SetDefaultSafetyDistances(const Distances& distances) {
    // Zero is stored as an empty list, as in SetThresholds. Pairs that exist already keep the
    // distances they have.
    defaultSafetyDistances = distances == NoDistance ? Distances() : distances;
}

// The kind of the first object decides, and that of the second counts only when the first is 0.
// Kinds 0 and 3 look up part 3, kinds 2 and 3 look up part 2; a part without an entry gets the
// general default.
Distances qxVemoCollisionCheckerImpl::GetDefaultSafetyDistances(qxVemoPairKey key) const {
    const std::uint32_t firstKind = KindOf(FirstOf(key));
    const auto part = toolPartDistances.find(std::uint8_t(firstKind ? firstKind : KindOf(SecondOf(key))));
    return part == toolPartDistances.end() ? defaultSafetyDistances : Distances{part->second};
}

qxVemoCollisionPairEntry* qxVemoCollisionCheckerImpl::FindPair(qxVemoPairKey key) {
    const auto found = pairs.find(key);
    return found == pairs.end() ? nullptr : &found->second;
}

// Returns true while either object is a placeholder: then just the parent is stored with its
// distances, and no pair is expanded here. Throws when either object has no record.
bool qxVemoCollisionCheckerImpl::AddPair(qxVemoIndex first, qxVemoIndex second,
                                         const std::optional<Distances>& given) {
    const qxVemoObjectRecord *a = FindRecord(first), *b = FindRecord(second);
    if (!a || !b)
        throw qxCollisionCheckFormatException(qxVemoCollisionCheckException::InvalidCollisionPair,
                                              indexName(first) + u", " + indexName(second));
    if (!FindPair(MakePairKey(first, second)) && FindPair(MakePairKey(second, first))) {
        std::swap(first, second); // it is watched already, the other way round
        std::swap(a, b);
    }
    // An empty list becomes no value, so that CreateOrUpdatePairEntry looks up the default for
    // each pair on its own.
    const std::optional<Distances> distances = given && !given->empty() ? given : std::nullopt;
    const bool mustWait = IsPlaceholder(*a) || IsPlaceholder(*b);
    // The parent has to exist before ExpandPairKeys runs, which looks it up to choose between one
    // plain pair and a pair per part.
    if (mustWait || IsSplitTool(*a) || IsSplitTool(*b)) AddSplitParent(MakePairKey(first, second), distances);
    if (!mustWait) ExpandPairKeys(*a, *b, distances);
    return mustWait;
}

// Also serves a parent that is there already: InsertPairEntry then adds nothing, and the entry
// found by its key just gets the new distances.
void qxVemoCollisionCheckerImpl::AddSplitParent(qxVemoPairKey key, const std::optional<Distances>& given) {
    qxVemoCollisionPairEntry parent;
    parent.key = key;
    parent.split = true;
    InsertPairEntry(std::move(parent));
    qxVemoCollisionPairEntry& pair = *FindPair(key);
    pair.splitDistances = given;
    for (qxVemoCollisionPairEntry* part : pair.partPairs)
        if (part->split) part->splitDistances = given;
}

void qxVemoCollisionCheckerImpl::ExpandPairKeys(const qxVemoObjectRecord& first,
                                                const qxVemoObjectRecord& second,
                                                const std::optional<Distances>& distances) {
    const qxVemoPairKey key = MakePairKey(first.index, second.index);
    const qxVemoCollisionPairEntry* whole = FindPair(key);
    if (!whole || !whole->split) return CreateOrUpdatePairEntry(key, distances);
    if (!IsSplitTool(first) && !IsSplitTool(second)) return;
    // A split tool against a plain object gives one pair per kind; two split tools with n kinds
    // each give n times n.
    for (std::uint8_t i : GetCheckedKinds(first))
        for (std::uint8_t j : GetCheckedKinds(second))
            CreateOrUpdatePairEntry(MakePairKey(ComponentOf(first.index, i), ComponentOf(second.index, j)),
                                    distances);
}

// Adding a pair again, in either direction, sets its distances anew and turns it on if both
// objects are enabled, even when EnablePair had turned it off.
void qxVemoCollisionCheckerImpl::CreateOrUpdatePairEntry(qxVemoPairKey key,
                                                         const std::optional<Distances>& given) {
    const Distances distances = given ? *given : GetDefaultSafetyDistances(key);
    qxVemoCollisionPairEntry* known = FindPair(key);
    if (!known) known = FindPair(ReverseOf(key));
    if (known) {
        SetThresholds(*known, distances);
        SetPairActive(*known, known->first->enabled && known->second->enabled);
        return;
    }
    qxVemoObjectRecord *first = FindRecord(FirstOf(key)), *second = FindRecord(SecondOf(key));
    if (!first || !second || first->objects.empty() || second->objects.empty()) return;
    qxVemoCollisionPairEntry made;
    made.key = key;
    made.first = first;
    made.second = second;
    made.staticOnly = checkMode == Static;
    InitPairEntry(made, distances);
    // This can't give null, because the key was looked up above and found free.
    qxVemoCollisionPairEntry& pair = *InsertPairEntry(std::move(made));

    // Freed slots are used before the arrays grow. Both arrays are indexed by recordIndex, so they
    // have to grow together.
    if (freePairRecords.empty()) {
        pair.recordIndex = std::int64_t(pairRecords.size());
        pairRecords.emplace_back();
        pairStates.emplace_back();
    } else {
        pair.recordIndex = std::int64_t(*freePairRecords.begin());
        freePairRecords.erase(freePairRecords.begin());
    }
    // The margins are copied here because SetThresholds ran before the pair had a slot to write
    // them to.
    pairRecords[std::size_t(pair.recordIndex)] = {&pair, pair.first, pair.second, pair.boxMargins, {}};
    for (qxVemoObjectRecord* object : {first, second})
        object->pairRecords.push_back(std::size_t(pair.recordIndex));
    ForgetResult(pair);
}

void qxVemoCollisionCheckerImpl::InitPairEntry(qxVemoCollisionPairEntry& pair, const Distances& distances) {
    pair.checker = MakePairChecker(*pair.first, pair.first->base, *pair.second, pair.second->base, tolerance,
                                   {}, checkMode == Dynamic);
    pair.checkersByTolerance[pair.first->tolerance] = pair.checker;
    // Has to be set before SetThresholds, which adds it to the box margins.
    pair.baseDistance = pair.first->tolerance + pair.second->tolerance; // by which the objects are smaller
    SetThresholds(pair, distances);
}

// Gives nothing when the key is taken.
qxVemoCollisionPairEntry* qxVemoCollisionCheckerImpl::InsertPairEntry(qxVemoCollisionPairEntry&& made) {
    // Copied first, since made is moved from when the key is new.
    const qxVemoPairKey key = made.key;
    const auto [place, isNew] = pairs.try_emplace(key, std::move(made));
    if (!isNew) return nullptr;
    qxVemoCollisionPairEntry& pair = place->second;
    // Both ends of the key need a record by now, as the pointers are used without a test.
    pair.first = FindRecord(FirstOf(key));
    pair.second = FindRecord(SecondOf(key));
    pair.dynamicCapable = pair.first->IsTool() || pair.second->IsTool();
    pair.active = pair.first->enabled && pair.second->enabled;
    pair.first->pairs.push_back(&pair);
    pair.second->pairs.push_back(&pair);
    // A pair of parts enters its group if there is one. A split parent that comes later gathers
    // the part pairs that were there before it.
    if (key != WholeKeyOf(key)) {
        if (qxVemoCollisionPairEntry* group = FindGroup(key)) {
            group->partPairs.push_back(&pair);
            IgnoreParts(pair, group->ignoredParts);
        }
    } else if (pair.split) {
        JoinOlderPartPairs(pair);
    }
    return &pair;
}

void qxVemoCollisionCheckerImpl::JoinOlderPartPairs(qxVemoCollisionPairEntry& group) {
    const auto join = [&](qxVemoPairKey key) {
        qxVemoCollisionPairEntry* pair = key == WholeKeyOf(key) ? nullptr : FindPair(key);
        if (pair && std::ranges::count(group.partPairs, pair) == 0) group.partPairs.push_back(pair);
    };
    // Kind 0 is included so that pairs of a part with a plain object are found too. The numbers in
    // qxToolPartKinds have to lie between 1 and the size of that table, or their pairs are missed.
    constexpr auto kindsCount = std::uint32_t(cadcam::qxToolPartKinds.size());
    for (std::uint32_t i = 0; i <= kindsCount; ++i)
        for (std::uint32_t j = 0; j <= kindsCount; ++j) {
            const qxVemoPairKey key =
                MakePairKey(ComponentOf(FirstOf(group.key), i), ComponentOf(SecondOf(group.key), j));
            join(key);
            join(ReverseOf(key));
        }
}

// What groups the pair of a part with others, if anything does.
qxVemoCollisionPairEntry* qxVemoCollisionCheckerImpl::FindGroup(qxVemoPairKey partKey) {
    qxVemoCollisionPairEntry* group = FindPair(WholeKeyOf(partKey));
    return group ? group : FindPair(ReverseOf(WholeKeyOf(partKey)));
}

void qxVemoCollisionCheckerImpl::SetThresholds(qxVemoCollisionPairEntry& pair, const Distances& distances) {
    pair.zone = 0;
    // Kept in the caller's order, so that ApplySafetyDistances can tell whether a new list
    // differs.
    pair.givenThresholds = distances;
    pair.thresholds = distances;
    if (distances == NoDistance) {
        pair.givenThresholds.clear();
        pair.thresholds.clear();
        return;
    }
    // Sorted from the largest x down: (1, 5, 1) and (3, 2, 2) become (3, 2, 2), (1, 5, 1), and
    // since 5 exceeds 2 they aren't nested. Comparing neighbours is enough, because y and z can't
    // rise over the whole list without rising between two neighbours.
    std::sort(pair.thresholds.begin(), pair.thresholds.end(),
              [](const auto& a, const auto& b) { return std::tie(a.x, a.y, a.z) > std::tie(b.x, b.y, b.z); });
    const auto isExceeded = [](const auto& wider, const auto& next) { // in x it never is
        return next.y > wider.y || next.z > wider.z;
    };
    pair.areNested = std::ranges::adjacent_find(pair.thresholds, isExceeded) == pair.thresholds.end();
    qxTPoint3d<double> largest;
    for (const auto& d : distances)
        largest = {std::max(largest.x, d.x), std::max(largest.y, d.y), std::max(largest.z, d.z)};
    if (pair.baseDistance > 0)
        largest += qxTPoint3d<double>(pair.baseDistance, pair.baseDistance, pair.baseDistance);
    // Each axis takes its largest value, even from different entries: (1, 5, 1) and (3, 2, 2) give
    // (3, 5, 2), and with a baseDistance of 0.2 the margins become (1.6, 2.6, 1.1).
    pair.boxMargins = largest * 0.5;
    if (pair.recordIndex >= 0) pairRecords[std::size_t(pair.recordIndex)].boxMargins = pair.boxMargins;
}

// Unlike AddPair, this doesn't try the other direction: the pair has to be named in the order in
// which it is stored.
void qxVemoCollisionCheckerImpl::SetSafetyDistances(qxVemoIndex first, qxVemoIndex second,
                                                    const Distances& distances) {
    qxVemoCollisionPairEntry* pair = FindPair(MakePairKey(first, second));
    if (!pair) {
        const qxException bothIds(0, indexName(first) + u", " + indexName(second));
        throw qxException(0, u"Given collision pair for setting proximity threshold does not exist!",
                          &bothIds);
    }
    ApplySafetyDistances(*pair, distances);
}

void qxVemoCollisionCheckerImpl::ApplySafetyDistances(qxVemoCollisionPairEntry& pair,
                                                      const Distances& distances) {
    if (pair.split) {
        // Here an empty list means no distance, not the defaults, so it is stored as an explicit
        // zero.
        pair.splitDistances = distances.empty() ? NoDistance : distances;
        for (qxVemoCollisionPairEntry* part : pair.partPairs) ApplySafetyDistances(*part, distances);
        return;
    }
    // An equal list keeps the last result. The same distances in another order count as a change.
    if (pair.givenThresholds == distances) return;
    SetThresholds(pair, distances);
    // An inactive pair is Off already and has no result to forget.
    if (pair.active) ForgetResult(pair);
}

void qxVemoCollisionCheckerImpl::SetPairActive(qxVemoCollisionPairEntry& pair, bool active) {
    pair.active = active;
    ForgetResult(pair);
}

void qxVemoCollisionCheckerImpl::ForgetResult(const qxVemoCollisionPairEntry& pair) {
    if (pair.recordIndex >= 0)
        pairStates[std::size_t(pair.recordIndex)] =
            pair.active ? qxVemoPairState::NeedsCheck : qxVemoPairState::Off;
}

void qxVemoCollisionCheckerImpl::ForgetResultsOf(const qxVemoObjectRecord& object) {
    // Pairs that are Off stay so; a change to an object must not turn them on.
    for (const std::size_t index : object.pairRecords)
        if (pairStates[index] != qxVemoPairState::Off) pairStates[index] = qxVemoPairState::NeedsCheck;
}

bool qxVemoCollisionCheckerImpl::RemovePair(qxVemoIndex first, qxVemoIndex second) {
    qxVemoCollisionPairEntry* pair = FindPair(MakePairKey(first, second));
    if (!pair) return false;
    while (!pair->partPairs.empty()) RemovePairEntry(*pair->partPairs.front());
    // The parent goes last. FindGroup has to find it while its parts take themselves out of
    // partPairs, which is what ends the loop above.
    RemovePairEntry(*pair);
    return true;
}

// The slot stays in both arrays, because erasing it would shift the indexes that other pairs and
// objects hold.
void qxVemoCollisionCheckerImpl::FreePairRecord(std::size_t index) {
    pairRecords[index].entry = nullptr;
    pairStates[index] = qxVemoPairState::Off;
    freePairRecords.insert(index);
}

void qxVemoCollisionCheckerImpl::RemovePairEntry(qxVemoCollisionPairEntry& pair) {
    if (pair.recordIndex >= 0) FreePairRecord(std::size_t(pair.recordIndex));
    for (qxVemoObjectRecord* object : {pair.first, pair.second}) {
        std::erase(object->pairs, &pair);
        // For a pair without a slot the negative index turns into a huge number that isn't in the
        // list.
        std::erase(object->pairRecords, std::size_t(pair.recordIndex));
    }
    if (pair.key != WholeKeyOf(pair.key))
        if (qxVemoCollisionPairEntry* group = FindGroup(pair.key)) std::erase(group->partPairs, &pair);
    // The key is copied because the original lies in the entry being erased. The reference to the
    // pair is dead after this.
    pairs.erase(qxVemoPairKey(pair.key));
}

std::list<std::pair<qxstring, qxstring>> qxVemoCollisionCheckerImpl::RemovePairsOf(qxVemoIndex index) {
    std::list<std::pair<qxstring, qxstring>> removed;
    const auto removeAll = [&](const qxVemoObjectRecord& record) {
        // The loop ends because RemovePairEntry takes the entry out of record.pairs. Pairs of
        // single parts are removed too, but only whole pairs are reported.
        while (!record.pairs.empty()) {
            const qxVemoPairKey key = record.pairs.front()->key;
            if (key == WholeKeyOf(key))
                removed.emplace_back(GetComponentId(FirstOf(key)), GetComponentId(SecondOf(key)));
            RemovePairEntry(*record.pairs.front());
        }
    };
    const qxVemoObjectRecord* record = FindRecord(index);
    if (!record) return removed;
    if (record->composite)
        for (const qxVemoObjectRecord* component : record->components) removeAll(*component);
    removeAll(*record);
    return removed;
}

bool qxVemoCollisionCheckerImpl::EnablePair(qxVemoIndex first, qxVemoIndex second, bool enable) {
    qxVemoCollisionPairEntry* pair = FindPair(MakePairKey(first, second));
    if (!pair) return false;
    // Enabling takes effect only while both objects are enabled. An entry that is in the wanted
    // state already keeps its result.
    const auto apply = [&](qxVemoCollisionPairEntry& entry) {
        if (entry.active != enable)
            SetPairActive(entry, enable && entry.first->enabled && entry.second->enabled);
    };
    for (qxVemoCollisionPairEntry* part : pair->partPairs) apply(*part);
    apply(*pair);
    return true;
}

std::vector<qxVemoCollisionChecker::CollisionPairInfo>
qxVemoCollisionCheckerImpl::GetPairs(qxVemoIndex index, bool componentLevel) {
    std::vector<qxVemoCollisionChecker::CollisionPairInfo> infos;
    const auto list = [&](const qxVemoObjectRecord& record) {
        for (const qxVemoCollisionPairEntry* pair : record.pairs) {
            // At component level the split parents are left out and their part pairs listed;
            // otherwise it is the other way round.
            if (componentLevel ? pair->split : pair->key != WholeKeyOf(pair->key)) continue;
            bool active = pair->active;
            // The parent of a split tool counts as active if at least one part pair is, so one
            // without part pairs is reported inactive.
            if (pair->split && (IsSplitTool(*pair->first) || IsSplitTool(*pair->second)))
                active = std::any_of(pair->partPairs.begin(), pair->partPairs.end(),
                                     [](const auto* part) { return part->active; });
            infos.push_back(
                {GetComponentId(FirstOf(pair->key)), GetComponentId(SecondOf(pair->key)), active});
        }
    };
    const qxVemoObjectRecord* record = FindRecord(index);
    if (!record) return infos;
    if (record->composite)
        for (const qxVemoObjectRecord* component : record->components) list(*component);
    if (!record->composite || !componentLevel) list(*record);
    return infos;
}

void qxVemoCollisionCheckerImpl::SetIgnoreObjectParts(qxVemoIndex first, qxVemoIndex second,
                                                      std::uint32_t firstParts, std::uint32_t secondParts) {
    qxVemoCollisionPairEntry* pair = FindPair(MakePairKey(first, second));
    if (!pair) return;
    qxVemoIgnoredParts parts{firstParts & cadcam::qxAllPartsFlag, secondParts & cadcam::qxAllPartsFlag};
    // Masks add up only if both sides name parts; otherwise they replace the old ones. If the bits
    // are all in the mask, {4, 8} after {1, 2} gives {5, 10}, and {4, 0} after that leaves just
    // {4, 0}.
    if (parts.first && parts.second) {
        parts.first |= pair->ignoredParts.first;
        parts.second |= pair->ignoredParts.second;
    }
    IgnoreParts(*pair, parts);
}

void qxVemoCollisionCheckerImpl::IgnoreParts(qxVemoCollisionPairEntry& pair,
                                             const qxVemoIgnoredParts& parts) {
    pair.ignoredParts = parts;
    MarkIgnoredParts(pair);
    ForgetResult(pair);
    for (qxVemoCollisionPairEntry* part : pair.partPairs) {
        // A part pair may run the other way round than its group. Then the masks swap sides, so
        // {1, 4} is passed on as {4, 1}.
        const bool isReversed = WholeKeyOf(part->key) != pair.key;
        IgnoreParts(*part, isReversed ? qxVemoIgnoredParts{parts.second, parts.first} : parts);
    }
}

// Each checker holds its own marks, so those for motion and for depths are marked along with the
// main one. Checkers that don't exist yet are passed over.
void qxVemoCollisionCheckerImpl::MarkIgnoredParts(const qxVemoCollisionPairEntry& pair) {
    const auto mark = [&pair](const CheckerPtr& checker) {
        if (checker) checker->SetIgnored(pair.ignoredParts.first, pair.ignoredParts.second);
    };
    mark(pair.checker);
    mark(pair.motionChecker);
    for (const DepthCheckers* checkers : {&pair.firstDepthCheckers, &pair.secondDepthCheckers})
        for (const auto& [depth, checker] : *checkers) mark(checker);
}
