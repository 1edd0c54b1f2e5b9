/*
 * Answers whether, when and with which parts a tool touches the obstacle, at a position or during
 * a move. Each public method places the tool first, since the primitives are tested as they were
 * last placed, and then goes through the parts from the tip. A filter proposes triangles by number
 * and TestTriangle decides on each, while meshes answer through CheckMain. Yes-or-no questions end
 * at the first hit; EachContact passes on contact times for the others.
 */
#include "collision/operation/qxCheckCollTool.h"

#include "collision/primitives/VisitPrimitive.h"

namespace cc {

// Moments of a move, which runs from 0 to 1, count as equal within this distance.
constexpr double Same = 1e-12;

qxCollMesh* GetMeshPrimitive(qxCollPrimitiveGeo& primitive) {
    qxCollMesh* mesh = nullptr;
    VisitPrimitive(
        primitive, [&mesh](qxCollMesh& itself) { mesh = &itself; }, [](qxCollPrimitiveGeo&) {});
    return mesh;
}

// A part of a move blends its axes anew, and turns at other moments than the whole move does. This is how far
// apart their two unit axes can be at one moment, for a part that takes the given share of the time.
static double GetLag(const qxCollFramePair& move, double share) {
    const qxCollFrame::Point &first = move.start.axis, &last = move.end.axis;
    // For unit axes the quotient is the squared tangent of half the angle between them. At 90
    // degrees it is 1, so the whole move gives 1/3 and half of it 1/12. It grows without limit
    // towards opposite axes, which is why the caller caps it.
    return share * share * (last - first).Length2() / (last + first).Length2() / 3;
}

void InsertInterval(CollisionIntervalList& intervals, CollisionInterval added) {
    constexpr double rounding = 5e-9;
    if (added.start > added.end) {
        // Ends that rounding has put in the wrong order are swapped; a larger difference is an
        // error.
        if (!(added.start - added.end < rounding)) throw misc::qxException(0, "Interval compare failed");
        std::swap(added.start, added.end);
    }
    // The first interval that does not end before the new one starts. This relies on the list
    // being sorted and free of overlaps.
    const auto first = std::ranges::find_if(
        intervals, [&added](const CollisionInterval& known) { return known.end >= added.start - Same; });
    auto last = first;
    // Adding 0.2 to 0.45 to the intervals 0.1 to 0.2, 0.4 to 0.5 and 0.8 to 0.9 takes in the first
    // two and gives 0.1 to 0.5.
    for (; last != intervals.end() && last->start <= added.end + Same; ++last)
        added = {std::min(added.start, last->start), std::max(added.end, last->end)};
    // erase returns the place behind the removed ones, where the joined interval belongs. If none
    // was removed, this is a plain insertion in order.
    intervals.insert(intervals.erase(first, last), added);
}

bool qxCheckCollTool::CheckPosition(qxCollTool& tool, const qxCollFrame& frame) {
    tool.SetPosition(frame);
    return std::ranges::any_of(qxPartsFromTip, [&](auto part) { return DoesCollide(tool, part, frame); });
}

bool qxCheckCollTool::CheckMove(qxCollTool& tool, const qxCollFramePair& move) {
    tool.SetMovement(move);
    return std::ranges::any_of(qxPartsFromTip, [&](auto part) { return DoesCollide(tool, part, move); });
}

std::uint32_t qxCheckCollTool::GetCollidingPartsPosition(qxCollTool& tool, const qxCollFrame& frame) {
    tool.SetPosition(frame);
    std::uint32_t colliding = 0;
    // No early end here: a hit in one part says nothing about the others.
    for (const auto part : qxPartsFromTip)
        if (DoesCollide(tool, part, frame)) colliding |= GetPartFlag(part);
    return colliding;
}

std::uint32_t qxCheckCollTool::GetCollidingPartsMove(qxCollTool& tool, const qxCollFramePair& move) {
    tool.SetMovement(move);
    std::uint32_t colliding = 0;
    for (const auto part : qxPartsFromTip)
        if (DoesCollide(tool, part, move)) colliding |= GetPartFlag(part);
    return colliding;
}

template<class Placement>
bool qxCheckCollTool::DoesCollide(qxCollTool& tool, qxCollToolPartIndex index, const Placement& placement) {
    qxCollToolPart& part = tool.GetPart(index);
    if (!part.isActive) return false;
    for (qxPrimitiveVector& list : part.lists)
        for (std::size_t i = 0; i < list.GetCount(); ++i) {
            qxCollPrimitiveGeo& primitive = list.GetPrimitive(i);
            qxCollMesh* const mesh = GetMeshPrimitive(primitive);
            // The type of the placement selects the overload for a position or for a move.
            if (mesh ? mesh->CheckMain().collides
                     : DoesCollide(primitive, mFilters.GetFilter(index), placement))
                return true;
        }
    return false;
}

bool qxCheckCollTool::DoesCollide(qxCollPrimitiveGeo& primitive, CollFilterBoxBased& filter,
                                  const qxCollFrame& frame) {
    filter.StartPosition(primitive, frame);
    return DoesTouchCandidate(primitive, filter);
}

bool qxCheckCollTool::DoesCollide(qxCollPrimitiveGeo& primitive, CollFilterBoxBased& filter,
                                  const qxCollFramePair& move) {
    // Once for the whole move, before the recursion starts its parts one by one.
    filter.Begin();
    return DoesCollide(primitive, filter, move, 0, 1);
}

bool qxCheckCollTool::DoesCollide(qxCollPrimitiveGeo& primitive, CollFilterBoxBased& filter,
                                  const qxCollFramePair& move, double from, double to) {
    constexpr double farTurn = 0.1; // radians
    const qxCollFramePair part = move.SubPair(from, to);
    // The distance between the unit axes, close to the angle in radians when that is small. A turn
    // of 0.3 is halved twice, to about 0.075, before triangles are tested.
    const double turn = (part.end.axis - part.start.axis).Length();
    filter.StartPart(primitive, part, std::min(GetLag(move, to - from), turn));
    // A part without candidates is done, however far it turns, so halving goes on only near the
    // obstacle.
    if (filter.AtEnd()) return false;
    if (turn <= farTurn) return DoesTouchCandidate(primitive, filter);
    const double middle = (from + to) / 2;
    return DoesCollide(primitive, filter, move, from, middle) ||
           DoesCollide(primitive, filter, move, middle, to);
}

bool qxCheckCollTool::DoesTouchCandidate(qxCollPrimitiveGeo& primitive, CollFilterBoxBased& filter) {
    for (; !filter.AtEnd(); filter.MoveNext())
        if (primitive.TestTriangle(mObstacle.GetTriangles()[filter.GetCurrent()]).collides) {
            // Reported while the filter still stands on the triangle that was hit.
            filter.ReportHit();
            return true;
        }
    return false;
}

// False means that the function asked to stop. An inactive part has no contacts and returns true,
// so that the caller goes on with the next one.
template<class Function>
bool qxCheckCollTool::EachContact(qxCollTool& tool, qxCollToolPartIndex index, const qxCollFramePair& move,
                                  const Function& function) {
    qxCollToolPart& part = tool.GetPart(index);
    if (!part.isActive) return true;
    CollFilterBoxBased& filter = mFilters.GetFilter(index);
    for (qxPrimitiveVector& list : part.lists)
        for (std::size_t i = 0; i < list.GetCount(); ++i) {
            qxCollPrimitiveGeo& primitive = list.GetPrimitive(i);
            if (qxCollMesh* const mesh = GetMeshPrimitive(primitive)) {
                const qxCheckRes contact = mesh->CheckMain();
                if (contact.collides && !function(CollisionInterval{contact.entry, contact.exit}))
                    return false;
                continue;
            }
            // The whole move in one pass, without halving and without ending at a hit, as each
            // further triangle may widen the time of contact.
            for (filter.StartMove(primitive, move); !filter.AtEnd(); filter.MoveNext()) {
                const qxCheckRes contact =
                    primitive.TestTriangle(mObstacle.GetTriangles()[filter.GetCurrent()]);
                // A touch of a single moment ends where the move does.
                if (contact.collides && std::abs(contact.exit - contact.entry) > Same &&
                    !function(CollisionInterval{contact.entry, contact.exit}))
                    return false;
            }
        }
    return true;
}

CollisionIntervalList qxCheckCollTool::GetCheckInfo(qxCollTool& tool, const qxCollFramePair& move,
                                                    interact::qxUpdateHandlerExecutant* reporter) {
    tool.SetMovement(move);
    CollisionIntervalList intervals;
    double done = 0;
    for (const auto part : qxPartsFromTip) {
        const bool goesOn = EachContact(tool, part, move, [&intervals](const CollisionInterval& contact) {
            InsertInterval(intervals, contact);
            // Once the joined intervals cover the whole move, no contact can add to them, so the
            // remaining parts are skipped.
            const bool isWholeMove = intervals.front().start < Same && intervals.front().end > 1 - Same;
            return !isWholeMove;
        });
        if (reporter) reporter->SetProgress((done += 1) / std::size(qxPartsFromTip));
        if (!goesOn) break;
    }
    return intervals;
}

double qxCheckCollTool::GetFirstContactParameter(qxCollTool& tool, const qxCollFramePair& move) {
    tool.SetMovement(move);
    double first = 1;
    for (const auto part : qxPartsFromTip) {
        const bool goesOn = EachContact(tool, part, move, [&first](const CollisionInterval& contact) {
            first = std::min(first, contact.start);
            // No contact can matter more than one at the start, so the search ends there and the
            // result is exactly 0. Otherwise contacts may come in any order: starts of 0.6 and
            // 0.25 give 0.25.
            return first > Same;
        });
        if (!goesOn) return 0;
    }
    return first;
}

} // namespace cc
