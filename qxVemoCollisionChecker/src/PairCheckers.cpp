/*
 * Builds the checkers that test two objects against each other part by part, and measures the
 * shortest distance between two registered objects. A checker gets a static entry for each
 * combination of parts and, on request, a dynamic entry for sweeps. Safety distances and ignored
 * parts are set on a finished checker, so that one checker serves many thresholds. Distance
 * queries use the same static entries.
 */
#include "qxVemoCollisionChecker/src/GrowTools.h"
#include "qxVemoCollisionChecker/src/qxVemoCollisionCheckerImpl.h"

using col::core::qxColChecker;
using col::core::qxColDynamicEntry;
using col::core::qxColKind;
using col::core::qxColStaticEntry;

void qxColChecker::SetSafetyDistances(const qxTPoint3d<double>& newDistances, double shrinkage) {
    distances = newDistances;
    // Only the static solids get the shrinkage on top, while the stored distances stay without it:
    // a distance of 2 with a shrinkage of 0.5 is tested at 2.5 on that axis.
    for (const qxColStaticEntry& entry : staticEntries)
        entry.checker->SetSingleLevel(distances + qxTPoint3d<double>(shrinkage, shrinkage, shrinkage));
}

void qxColChecker::SetIgnored(std::uint32_t firstParts, std::uint32_t secondParts) {
    // Kinds count from 1 and bits from 0, so kind 3 is looked up as bit 2 (mask 4). A part without
    // a kind is never ignored, and the check for it must come before the shift.
    const auto isAmong = [](qxColKind kind, std::uint32_t parts) { return kind && parts >> (*kind - 1) & 1; };
    for (qxColStaticEntry& entry : staticEntries)
        entry.ignored = isAmong(entry.firstKind, firstParts) || isAmong(entry.secondKind, secondParts);
    for (qxColDynamicEntry& entry : dynamicEntries) entry.Ignore(firstParts, secondParts);
}

qxVemoCollisionCheckerImpl::CheckerPtr
qxVemoCollisionCheckerImpl::MakeCheckerObject(const ObjectPtr& first, const ObjectPtr& second) {
    const auto checker = std::make_shared<qxColChecker>();
    checker->first = first;
    checker->second = second;
    // Two parts against three give six entries. An object without parts gives none, and TestStatic
    // then finds no hit.
    for (const col::core::qxColPart& p : first->parts)
        for (const col::core::qxColPart& q : second->parts)
            checker->staticEntries.push_back(
                {p.kind, q.kind, false,
                 std::make_shared<solid::qxCollSolidChecker>(p.object, q.object, std::vector<double>{0.0})});
    checker->SetSafetyDistances({});
    return checker;
}

qxVemoCollisionCheckerImpl::CheckerPtr qxVemoCollisionCheckerImpl::MakePairChecker(
    const qxVemoObjectRecord& first, const ObjectPtr& firstObject, const qxVemoObjectRecord& second,
    const ObjectPtr& secondObject, double depth, std::optional<double> depthTolerance, bool dynamicEntries) {
    const CheckerPtr checker = MakeCheckerObject(firstObject, secondObject);
    // Depth and tolerance matter only here; the static entries take the objects in the shape they
    // are passed in.
    if (dynamicEntries) AddDynamicEntry(*checker, first, second, depth, depthTolerance);
    return checker;
}

void qxVemoCollisionCheckerImpl::MakeDepthCheckers(qxVemoCollisionPairEntry& pair) {
    const bool isDynamic = !pair.checker->dynamicEntries.empty();
    pair.firstDepthCheckers = MakeDepthCheckers(*pair.first, *pair.second, false, isDynamic);
    // The swap keeps the pair's first object first in the checker, although the depths now come
    // from the second one.
    pair.secondDepthCheckers = MakeDepthCheckers(*pair.second, *pair.first, true, isDynamic);
    pair.hasDepthCheckers = true;
    // New entries start as not ignored, so this has to follow the creation of both sets.
    MarkIgnoredParts(pair);
}

// The checks of a collision's depth move their objects, so that every pair has its own.
qxVemoCollisionCheckerImpl::DepthCheckers qxVemoCollisionCheckerImpl::MakeDepthCheckers(
    const qxVemoObjectRecord& ofThresholds, const qxVemoObjectRecord& other, bool swap, bool dynamicEntries) {
    const qxVemoObjectRecord &first = swap ? other : ofThresholds, &second = swap ? ofThresholds : other;
    DepthCheckers checkers;
    for (double depth : ofThresholds.depthThresholds) {
        if (const ObjectPtr object = GetCollisionObjectAt(ofThresholds, depth)) {
            const ObjectPtr mine = object->Clone(), others = GetCollisionObjectOrBase(other, 0.0)->Clone();
            checkers[depth] = MakePairChecker(first, swap ? others : mine, second, swap ? mine : others,
                                              depth, tolerance, dynamicEntries);
        } else if (dynamicEntries) {
            // Without an object for this depth only a sweep can test it. The bases are used
            // uncloned here, and ComputeMargins leaves them where they are.
            const auto checker = std::make_shared<qxColChecker>();
            checker->first = first.base;
            checker->second = second.base;
            AddDynamicEntry(*checker, first, second, depth, tolerance);
            // A checker without entries would never hit, and ComputeMargins would take this depth
            // as the first one free of collision.
            if (!checker->dynamicEntries.empty()) checkers[depth] = checker;
        }
    }
    return checkers;
}

qxVemoCollisionCheckerImpl::ObjectPtr
qxVemoCollisionCheckerImpl::GetCollisionObjectAt(const qxVemoObjectRecord& record, double depth) {
    const auto found = record.objects.find(depth);
    return found == record.objects.end() ? nullptr : found->second;
}

qxVemoCollisionCheckerImpl::ObjectPtr
qxVemoCollisionCheckerImpl::GetCollisionObjectOrBase(const qxVemoObjectRecord& record, double depth) {
    const ObjectPtr object = GetCollisionObjectAt(record, depth);
    return object ? object : record.base;
}

qxVemoCollisionChecker::SpatialInformation
qxVemoCollisionCheckerImpl::GetSpatialInformation(qxVemoIndex first, qxVemoIndex second) {
    using Exception = qxVemoCollisionCheckException;
    for (qxVemoIndex index : {first, second})
        if (!FindRecord(index))
            throw qxCollisionCheckFormatException(Exception::ObjectDoesNotExist, indexName(index));
    const qxstring bothIds = indexName(first) + u", " + indexName(second);
    const qxVemoCollisionPairEntry* pair = FindPair(MakePairKey(first, second));
    if (!pair) throw qxCollisionCheckFormatException(Exception::NoCollisionPair, bothIds);

    std::optional<qxVemoCollisionChecker::SpatialInformation> nearest;
    const auto consider = [&nearest](const qxVemoCollisionPairEntry& entry) {
        // A split pair is measured through its part pairs instead.
        if (!entry.active || entry.split) return;
        for (const col::core::qxColStaticEntry& part : entry.checker->staticEntries) {
            qxVemoCollisionChecker::SpatialInformation found;
            found.distance = part.checker->GetDistance(found.firstPoint, found.secondPoint);
            GrowTools(found, entry.first->tolerance, entry.second->tolerance);
            // Compared after GrowTools has adjusted the result; of equal distances the first one
            // found stays.
            if (!nearest || found.distance < nearest->distance) nearest = found;
        }
    };
    consider(*pair);
    for (const qxVemoCollisionPairEntry* part : pair->partPairs) consider(*part);
    // Also reached when the active pairs have no static entries to measure.
    if (!nearest) throw qxCollisionCheckFormatException(Exception::InactiveObjectPair, bothIds);
    return *nearest;
}
