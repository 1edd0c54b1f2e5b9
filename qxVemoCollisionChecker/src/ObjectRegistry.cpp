/*
 * Keeps the checker's objects under numeric indices and builds what the kernel tests from tools,
 * shapes and meshes. New records go through InsertRecord, which keeps an older object or fills a
 * placeholder, and then RebuildPairsOf makes the pairs anew. A tool is stored whole, or as a
 * composite whose parts have records of their own. A null pointer leaves a placeholder, where
 * pairs, placement and the enabled flag wait for the real object. Placements arrive through
 * ObjectChanged, which first ends the moves that a check has followed and then numbers the new one
 * for the next check.
 */
#include "geometry/mesh/BoxAlignment.h"
#include "geometry/mesh/qxMeshConverter.h"
#include "qxVemoCollisionChecker/src/AddDetail.h"
#include "qxVemoCollisionChecker/src/RequireFinite.h"
#include "qxVemoCollisionChecker/src/qxVemoCollisionCheckerImpl.h"
#include "tools/ToolParts.h"

#include <algorithm>

using cadcam::qxToolPartKinds;
using col::core::qxColObject;
using col::core::qxColToolRequest;

namespace {

qxstring MakeComponentId(const qxstring& id, const cadcam::qxToolPartKind& part) {
    return id + u" (" + part.name + u")";
}

// One corner that isn't finite would hide the whole mesh. Its triangles shrink to a corner of another one.
void LeaveOutInfiniteTriangles(qxTMesh<double>& mesh) {
    if (IsFinite(std::as_const(mesh).GetPoints())) return;
    auto& points = mesh.GetPoints();
    auto& triangles = mesh.GetTriangles();
    // A triangle is also unsound if it names a point that the mesh doesn't have.
    const auto isSound = [&points](const auto& triangle) {
        return std::ranges::all_of(
            triangle.point, [&](auto corner) { return corner < points.size() && IsFinite(points[corner]); });
    };
    const auto sound = std::ranges::find_if(triangles, isSound);
    // Also reached by a mesh without triangles if one of its points isn't finite.
    if (sound == triangles.end()) throw qxException(0, "None of the mesh's triangles is finite");
    const auto anchor = sound->point[0];
    for (auto& triangle : triangles)
        if (!isSound(triangle)) std::ranges::fill(triangle.point, anchor);
    // Must follow the loop above: once the points are replaced, a broken triangle would pass for a
    // sound one.
    for (auto& point : points)
        if (!IsFinite(point)) point = points[anchor];
}

} // namespace

// False for the placeholder of a null pointer, but true for the record of a split tool, which has
// no collision object of its own either.
bool qxVemoObjectRecord::HasSource() const {
    if (const auto* tool = std::get_if<qxVemoToolSource>(&source)) return bool(tool->tool);
    if (const auto* mesh = std::get_if<qxAutoPointer<qxTMesh<float>>>(&source)) return bool(*mesh);
    return bool(std::get<qxAutoPointer<qx3dShape<double>>>(source));
}

// The records stay, as a check that reports to the host may be walking them.
void qxVemoCollisionCheckerImpl::Reset() {
    // Ids and names aren't cleared, so an id keeps its index after a reset.
    for (std::size_t i = 0; i < pairRecords.size(); ++i) FreePairRecord(i);
    pairs.clear();
    objects.clear();
    preparedObstacles = cc::CollOptMeshCache(1000);
}

// Both a split tool and a placeholder are composite; the source tells them apart.
bool qxVemoCollisionCheckerImpl::IsSplitTool(const qxVemoObjectRecord& record) {
    return record.composite && record.IsTool() && record.HasSource();
}

bool qxVemoCollisionCheckerImpl::IsPlaceholder(const qxVemoObjectRecord& record) {
    return record.composite && !record.HasSource();
}

// Never fails: an unknown id is registered by being asked for. Its parts get their ids at the same
// time, so the host can name a part of a tool as it names an object.
qxVemoIndex qxVemoCollisionCheckerImpl::FindIndex(const qxstring& id) {
    if (const auto known = ids.find(id); known != ids.end()) return known->second;
    const qxVemoIndex index = nextObjectNumber++;
    ids[id] = index;
    names[index] = id;
    for (const auto& part : qxToolPartKinds) {
        const qxstring componentId = MakeComponentId(id, part);
        ids[componentId] = ComponentOf(index, part.number);
        names[ComponentOf(index, part.number)] = componentId;
    }
    return index;
}

// The second id is the first to be registered.
std::pair<qxVemoIndex, qxVemoIndex> qxVemoCollisionCheckerImpl::FindIndices(const qxstring& firstId,
                                                                            const qxstring& secondId) {
    const qxVemoIndex second = FindIndex(secondId);
    return {FindIndex(firstId), second};
}

qxstring qxVemoCollisionCheckerImpl::GetComponentId(qxVemoIndex index) const {
    const qxstring id = indexName(ObjectOf(index));
    for (const auto& part : qxToolPartKinds)
        if (part.number == KindOf(index)) return MakeComponentId(id, part);
    // An index of a whole object matches no part and gives the plain id.
    return id;
}

qxVemoObjectRecord* qxVemoCollisionCheckerImpl::FindRecord(qxVemoIndex index) {
    const auto found = objects.find(index);
    return found == objects.end() ? nullptr : &found->second;
}

void qxVemoCollisionCheckerImpl::CheckDepthThresholds(const std::set<double>& thresholds) const {
    // The set is sorted, so its first threshold is the smallest. With a tolerance of 0.1, the
    // thresholds 0.05 and 0.2 are refused because of the first one.
    if (!thresholds.empty() && tolerance > *thresholds.begin())
        throw qxException(
            0, u"Additional depth thresholds need to be larger than the collision detection tolerance");
}

void qxVemoCollisionCheckerImpl::AddTool(const qxstring& id, const qxAutoPointer<const qxTool>& tool,
                                         double toolTolerance, const std::set<double>& thresholds,
                                         bool splitIntoComponents) {
    const qxVemoIndex index = FindIndex(id);
    Kinds missingParts;
    // Without a list to fill, the search for missing parts is spared.
    AddToolObject(index, tool, toolTolerance, splitIntoComponents, thresholds,
                  notifyDisabledComponents ? &missingParts : nullptr);
    // Comes last, when the records and pairs are in place, as a handler may call the checker. If
    // adding the tool throws, it isn't reached.
    NotifyComponentsCheckingDisabled(index, missingParts);
}

void qxVemoCollisionCheckerImpl::AddToolObject(qxVemoIndex index, const qxAutoPointer<const qxTool>& tool,
                                               double toolTolerance, bool splitIntoComponents,
                                               const std::set<double>& thresholds, Kinds* missingParts) {
    // Unlike a tool that is already there, a null pointer does replace the older object, and its
    // pairs go with it.
    if (!tool) return ReplaceByPlaceholder(index, qxVemoToolSource());
    qxColToolRequest request{tool, 0, toolTolerance, tolerance};
    if (!splitIntoComponents) return AddWholeTool(index, request, thresholds, missingParts);
    StorePlaceholder(index, qxVemoToolSource{tool});
    const qxVemoObjectRecord& kept = *FindRecord(index); // an older one, if there was any
    // An older whole tool or mesh under this index stays as it is and gets no parts.
    if (IsSplitTool(kept)) {
        // The older tool provides the parts that are still lacking, so that parts of two tools
        // don't mix.
        request.tool = std::get<qxVemoToolSource>(kept.source).tool;
        for (const auto& part : qxToolPartKinds) {
            request.selector = part.number;
            AddToolComponent(ComponentOf(index, part.number), request, thresholds, missingParts);
        }
    }
    // Building a part renewed the pairs of that part; now the tool's own pairs are made with its
    // parts in place.
    RebuildPairsOf(index);
}

void qxVemoCollisionCheckerImpl::AddWholeTool(qxVemoIndex index, const qxColToolRequest& request,
                                              const std::set<double>& thresholds, Kinds* missingParts) {
    DoNamed(indexName(index), [&] { BuildToolRecord(index, request, thresholds); });
    if (!missingParts) return;
    // Read from the stored record, which may be an older one that stayed. Without a base nothing
    // of the tool is left at this tolerance, and each kind counts as missing.
    const ObjectPtr base = FindRecord(index)->base;
    for (const auto& kind : qxToolPartKinds) {
        const auto isOfKind = [&kind](const col::core::qxColPart& part) { return part.kind == kind.number; };
        if (!base || std::none_of(base->parts.begin(), base->parts.end(), isOfKind))
            missingParts->push_back(kind.number);
    }
}

// A part that can't be built is only left out of the checks; the host hears of it. One that is there already
// stays.
void qxVemoCollisionCheckerImpl::AddToolComponent(qxVemoIndex index, const qxColToolRequest& request,
                                                  const std::set<double>& thresholds, Kinds* missingParts) {
    const qxVemoObjectRecord* record = FindRecord(index);
    if (!record || !record->HasSource()) {
        try {
            BuildToolRecord(index, request, thresholds);
        } catch (...) { // it has become a placeholder
        }
        // Looked up again, as building may have created the record or put another in its place.
        record = FindRecord(index);
    }
    // A part also counts as missing if it was built without an error but has no body.
    if (missingParts && (!record || !record->base)) missingParts->push_back(request.selector);
}

// The request is a copy, since its depth changes for each threshold.
void qxVemoCollisionCheckerImpl::BuildToolRecord(qxVemoIndex index, qxColToolRequest request,
                                                 const std::set<double>& thresholds) {
    qxVemoObjectRecord record;
    record.index = index;
    record.source = qxVemoToolSource{request.tool, request.selector};
    record.tolerance = request.depth;
    record.depthThresholds = thresholds;
    try {
        record.objects[request.depth] = CreateToolObject(request);
    } catch (...) {
        // A tool that fails takes the place of the older record under this index, so a failure
        // isn't without effect: that record's pairs are gone.
        ReplaceByPlaceholder(index, qxVemoToolSource{{}, request.selector});
        throw;
    }
    // The depths rise, and a tool that vanishes at one of them is taken to vanish at the deeper
    // ones. With 0.1, 0.5 and 2, a tool that vanishes at 0.5 keeps its object for 0.1, gets 0.5 as
    // vanishing depth, and 2 isn't tried.
    for (double depth : thresholds) {
        request.depth = depth;
        bool vanishes = false;
        try {
            if (const ObjectPtr object = CreateToolObject(request))
                record.objects[depth] = object;
            else
                vanishes = true;
        } catch (const qxException& error) { // other errors only leave this depth out
            vanishes = error.HasErrorCode(qxVemoCollisionCheckException::ProfileToleranceTooLarge);
        } catch (...) {
        }
        if (vanishes) {
            record.vanishingDepth = depth;
            break;
        }
    }
    InsertRecord(std::move(record));
    RebuildPairsOf(index);
}

qxVemoCollisionCheckerImpl::ObjectPtr
qxVemoCollisionCheckerImpl::CreateToolObject(const qxColToolRequest& request) {
    // The last method in the list does the work. No parts give a null pointer, not an error; at
    // the tool's own tolerance InsertRecord makes a placeholder of it.
    std::vector<col::core::qxColPart> parts = toolMethods.back()->CreateParts(request);
    return parts.empty() ? nullptr : std::make_shared<qxColObject>(std::move(parts));
}

void qxVemoCollisionCheckerImpl::AddShapeObject(qxVemoIndex index,
                                                const qxAutoPointer<qx3dShape<double>>& shape) {
    if (!shape) return ReplaceByPlaceholder(index, shape);
    DoNamed(indexName(index), [&] {
        std::vector<col::core::qxColPart> parts{{solidFactory.CreateFrom3dObject(*shape, qxstring()), {}}};
        const auto object = std::make_shared<qxColObject>(std::move(parts));
        // Its box has a size only if all of its numbers are finite.
        RequireFinite(u"The shape", object->box.max - object->box.min);
        // Comes after the test, so a shape that fails it leaves the registry unchanged.
        AddSolid(index, shape, object);
    });
}

void qxVemoCollisionCheckerImpl::AddMeshObject(qxVemoIndex index, const qxAutoPointer<qxTMesh<float>>& mesh) {
    if (!mesh) return ReplaceByPlaceholder(index, mesh);
    DoNamed(indexName(index), [&] { AddSolid(index, mesh, CreateMeshObject(*mesh)); });
}

qxVemoCollisionCheckerImpl::ObjectPtr
qxVemoCollisionCheckerImpl::CreateMeshObject(const qxTMesh<float>& source) {
    qxTMesh<double> mesh(source.GetUnits());
    cadcam::qxMeshConverter::Convert(source, mesh);
    // Must come before the alignment, which would otherwise work with corners that aren't finite.
    LeaveOutInfiniteTriangles(mesh);
    // The boxes of the kernel's tree fit best when the mesh lies along its own axes.
    constexpr double boxTolerance = 0.05;
    qxMatrix<double, 4, 4> placement;
    // A mesh without triangles has nothing to align to.
    if (mesh.GetTrianglesCount() > 0) cadcam::AlignBoxLikeMesh(boxTolerance, mesh, placement);
    std::vector<col::core::qxColPart> parts{
        {solidFactory.CreatePlacedFrom3dObject(mesh, placement, qxstring()), {}}};
    return std::make_shared<qxColObject>(std::move(parts));
}

void qxVemoCollisionCheckerImpl::AddSolid(qxVemoIndex index, const qxVemoSource& source,
                                          const ObjectPtr& object) {
    qxVemoObjectRecord record;
    record.index = index;
    record.source = source;
    // Shapes and meshes aren't made smaller by a tolerance, so they have a single object, at depth
    // 0.
    record.objects[0.0] = object;
    InsertRecord(std::move(record));
    RebuildPairsOf(index);
}

// An object that is there already stays, unless it stands for a null pointer: then its pairs wait for this
// one.
void qxVemoCollisionCheckerImpl::InsertRecord(qxVemoObjectRecord&& record) {
    // One empty depth makes the whole record a placeholder. The call comes back here just once, as
    // a placeholder has no objects.
    for (const auto& [depth, object] : record.objects)
        if (!object) return StorePlaceholder(record.index, record.source);
    const auto [place, isNew] = objects.try_emplace(record.index);
    qxVemoObjectRecord& kept = place->second;
    if (isNew) {
        kept = std::move(record);
        // A part joins its tool and takes over what the host has set for the tool in the meantime.
        // The tool keeps a pointer to it, so records mustn't change their address in the map.
        qxVemoObjectRecord* parent = KindOf(kept.index) ? FindRecord(ObjectOf(kept.index)) : nullptr;
        if (parent) {
            kept.enabled = parent->enabled;
            kept.waitingPlacement = parent->waitingPlacement;
            parent->components.push_back(&kept);
        }
    } else if (!kept.HasSource() && record.HasSource()) {
        // The new content moves into the old record, whose address stays, since pairs and the
        // parent point to it. What belongs to the place and not to the object is carried over
        // first.
        record.enabled = kept.enabled;
        record.waitingPlacement = kept.waitingPlacement;
        record.components = std::move(kept.components);
        record.pairs = std::move(kept.pairs);
        kept = std::move(record);
    }
    kept.base = GetCollisionObjectAt(kept, kept.tolerance);
    // A placement that came before there was anything to place is used up here. With no start
    // given, the object appears there without a move.
    if (kept.base && kept.waitingPlacement) {
        std::optional<Matrix> start;
        ApplyPlacement(kept, *std::exchange(kept.waitingPlacement, {}), start);
    }
}

void qxVemoCollisionCheckerImpl::StorePlaceholder(qxVemoIndex index, const qxVemoSource& source) {
    qxVemoObjectRecord record;
    record.index = index;
    record.source = source;
    record.composite = true;
    InsertRecord(std::move(record));
}

void qxVemoCollisionCheckerImpl::ReplaceByPlaceholder(qxVemoIndex index, const qxVemoSource& source) {
    // The old record has to go first, because InsertRecord wouldn't let a placeholder replace an
    // object with a source.
    RemoveRecord(index);
    StorePlaceholder(index, source);
}

bool qxVemoCollisionCheckerImpl::RemoveRecord(qxVemoIndex index) {
    // Parts and pairs go before the record that they point to. Each removed part takes itself off
    // its parent's list, which is what ends the loop over the parts.
    qxVemoObjectRecord* record = FindRecord(index);
    if (!record) return false;
    while (!record->components.empty()) RemoveRecord(record->components.front()->index);
    while (!record->pairs.empty()) RemovePairEntry(*record->pairs.front());
    if (KindOf(index))
        if (qxVemoObjectRecord* parent = FindRecord(ObjectOf(index))) std::erase(parent->components, record);
    // The pointer is dead from here on, so the parent had to drop it before.
    objects.erase(index);
    return true;
}

// Makes the pairs of an object anew, for its present collision objects and with the settings that they had.
void qxVemoCollisionCheckerImpl::RebuildPairsOf(qxVemoIndex index) {
    // Copies, as removing the pairs destroys the entries that hold the settings.
    struct Settings {
        bool split;
        std::optional<Distances> splitDistances;
        Distances distances;
        qxVemoIgnoredParts ignoredParts;
    };
    std::map<qxVemoPairKey, Settings> known;
    std::vector<qxVemoPairKey>
        keys; // those of parts first, so that they stay in the order that the host knows
    const auto collect = [&](const qxVemoObjectRecord& owner) {
        for (const qxVemoCollisionPairEntry* pair : owner.pairs) {
            const Settings settings{pair->split, pair->splitDistances, pair->givenThresholds,
                                    pair->ignoredParts};
            // A pair of an object with itself, or of two parts of the same tool, turns up twice
            // and is kept once.
            if (known.emplace(pair->key, settings).second) keys.push_back(pair->key);
        }
    };
    const qxVemoObjectRecord* record = FindRecord(index);
    if (!record) return;
    collect(*record);
    for (const qxVemoObjectRecord* component : record->components) collect(*component);
    // A key that differs from its whole key belongs to a part. The partition is stable, so within
    // both groups the order stays.
    std::ranges::stable_partition(keys, [](qxVemoPairKey key) { return key != WholeKeyOf(key); });

    // The old pairs are all removed before the first is added, so none of them is mistaken for a
    // new one.
    for (qxVemoPairKey key : keys) RemovePair(FirstOf(key), SecondOf(key));
    for (qxVemoPairKey key : keys) AddPair(FirstOf(key), SecondOf(key), known[key].splitDistances);
    for (const auto& [key, settings] : known)
        if (qxVemoCollisionPairEntry* pair = FindPair(key)) {
            // A split pair got its distances through AddPair already; the others get theirs back
            // here. A key for which no pair was made is passed over.
            if (!settings.split) ApplySafetyDistances(*pair, settings.distances);
            IgnoreParts(*pair, settings.ignoredParts);
        }
}

void qxVemoCollisionCheckerImpl::NotifyComponentsCheckingDisabled(qxVemoIndex index,
                                                                  const Kinds& missingParts) {
    if (!notifyDisabledComponents || missingParts.empty()) return;
    std::set<qxstring> componentIds;
    for (std::uint8_t kind : missingParts) componentIds.insert(GetComponentId(ComponentOf(index, kind)));
    NotifyHandlers(
        [&](auto& handler) { handler.ObjectComponentsCheckingDisabled(componentIds, indexName(index)); });
}

void qxVemoCollisionCheckerImpl::EnableObject(qxVemoIndex index, bool enabled) {
    qxVemoObjectRecord* record = FindRecord(index);
    if (!record) return;
    if (record->composite)
        for (qxVemoObjectRecord* component : record->components) SetObjectEnabled(*component, enabled);
    // The composite keeps the flag too, so that a part added later starts with it.
    SetObjectEnabled(*record, enabled);
}

void qxVemoCollisionCheckerImpl::SetObjectEnabled(qxVemoObjectRecord& record, bool enabled) {
    if (record.enabled == enabled) return;
    // Must be set before the loop, which reads it through the pairs. A pair is active only while
    // both of its objects are enabled: enabling one of them isn't enough.
    record.enabled = enabled;
    for (qxVemoCollisionPairEntry* pair : record.pairs)
        SetPairActive(*pair, pair->first->enabled && pair->second->enabled);
}

// What isn't moved again stands still, and what it met on its way is behind it.
void qxVemoCollisionCheckerImpl::EndMove(qxVemoObjectRecord& record) {
    // Nothing to end: there is no object, it never moved, or its last move has been ended already.
    if (!record.base || !record.base->previous || record.base->previous == record.base->placement) return;
    if (record.base->latestMove > checkedMoves) return; // moved by a handler
    // From now on the move has no length. Dynamic results that came from the old path are dropped,
    // while static ones depend on the placement alone.
    record.base->SetPreviousPlacement(record.base->placement);
    if (checkMode != Static) ForgetResultsOf(record);
}

void qxVemoCollisionCheckerImpl::ObjectChanged(qxVemoIndex index, const Matrix& placement,
                                               std::optional<Matrix> start) {
    qxVemoObjectRecord* record = FindRecord(index);
    if (!record) return;
    // The first move after a complete check ends the older ones. The flag is cleared at once, so
    // the next objects moved before another check don't end the moves of this batch.
    if (std::exchange(movesWereChecked, false) && dynamicAllowed) // static checks don't ask where moves began
        for (auto& [other, moved] : objects) EndMove(moved);
    // The start is passed by reference: if none was given, the first object that has a base sets
    // it, and the parts after it move from the same place.
    ApplyPlacement(*record, placement, start);
    for (qxVemoObjectRecord* component : record->components) ApplyPlacement(*component, placement, start);
}

// Without a start the move begins where the last one ended; an object that never moved just appears.
void qxVemoCollisionCheckerImpl::ApplyPlacement(qxVemoObjectRecord& record, const Matrix& placement,
                                                std::optional<Matrix>& start) {
    if (!record.base) {
        // Kept until InsertRecord gets an object to place; a later placement replaces it.
        record.waitingPlacement = placement;
        return;
    }
    qxColObject& object = *record.base;
    // An object at 0 that is first moved to 5 starts at 5, so it just appears. Moved on to 8, it
    // goes from 5 to 8.
    if (!start) start = object.previous ? object.placement : placement;
    // The same move once more is a new one, as others may stand in its way by now.
    const bool standsStill = start == placement && object.previous == start;
    // In static mode the same placement changes nothing. Otherwise the object must also have been
    // at rest there, or else its path would still have to be followed.
    if (placement == object.placement && (checkMode == Static || standsStill)) return;
    object.SetPlacement(placement);
    object.SetPreviousPlacement(start);
    // The number lets EndMove tell whether the last check came before or after this move.
    object.latestMove = ++moveCount;
    ForgetResultsOf(record);
}
