/*
 * Compares two toolpaths and reports one row for each category. CompareToolpaths first pairs moves
 * of the same pose, wherever they stand in the order, and PropertyDifferences collects what else
 * differs within a pair. The moves left without partners decide about positions and axes:
 * JudgePoses compares them rank by rank if both toolpaths have as many left, and otherwise asks
 * whether the paths run within tolerance of each other. ComparedToolPath keeps track of the
 * pairing for either side, which has to be complete before the judging starts.
 */
#include "geometry/core/qxVectorAngles.h"
#include "misc/src/NumberText.h"
#include "toolpath/AreNear.h"
#include "toolpath/qxMoveDifferenceTable.h"
#include "toolpath/qxMovePositionIndex.h"
#include "toolpath/qxTPAttributesComparer.h"
#include "toolpath/qxTPUtils.h"

namespace cadcam {
namespace {

using misc::qxstring;
using Moves = qxMovePositionIndex::Moves;
using Point = qxTPoint3d<double>;

constexpr const char *Equal = "Eq", *WithinTolerance = "Tol", *Different = "Dif", *NotAvailable = "n/a";
constexpr double Eps = qxTraits<double>::Eps;

bool HaveSamePosition(const qxIndexedMove& a, const qxIndexedMove& b) {
    return a.position.IsWithinDistance(b.position, Eps);
}
bool HaveSameAxis(const qxIndexedMove& a, const qxIndexedMove& b) {
    return a.move->GetOrientation().IsWithinDistance(b.move->GetOrientation(), Eps);
}
bool AreAxesWithin(const qxIndexedMove& a, const qxIndexedMove& b, double minCosine) {
    return IsSameDirectionCos(a.move->GetOrientation(), b.move->GetOrientation(), minCosine);
}

// One of the two toolpaths, with those of its moves that have no partner in the other one yet.
class ComparedToolPath {
public:
    explicit ComparedToolPath(const qxToolPath& toolPath)
        : mToolPath(toolPath), mIndex(toolPath), mIsPaired(mIndex.GetMoves().size()) {}

    const qxToolPath& GetToolPath() const { return mToolPath; }
    const std::vector<qxIndexedMove>& GetMoves() const { return mIndex.GetMoves(); }
    void SetPaired(const qxIndexedMove& move) {
        // The place in the vector is worked out from the address, so the move has to be the
        // element of GetMoves() itself and not a copy.
        mIsPaired[&move - GetMoves().data()] = true;
        mIndex.StopFinding(move);
    }
    // Keeps the order of GetMoves(). The pointers lead into the index of this object and must not
    // outlive it.
    Moves GetUnpairedMoves() const {
        Moves moves;
        for (const qxIndexedMove& move : GetMoves())
            if (!mIsPaired[&move - GetMoves().data()]) moves.push_back(&move);
        return moves;
    }
    // The first one there that is wanted, or null.
    template<class IsWanted>
    const qxIndexedMove* FindUnpairedMoveAt(const Point& position, IsWanted isWanted) const {
        return mIndex.FindMoveAt(position, isWanted);
    }
    const qxMoveReports* GetReports(const qxIndexedMove& move) const {
        const qxMoveReportsToolPathMapper& mapper = mToolPath.GetMoveReportsMapper();
        return mapper.HasMoveReports(move.move) ? &mapper.GetMoveReports(move.move) : nullptr;
    }

private:
    const qxToolPath& mToolPath;
    // Has to stay ahead of mIsPaired, whose size is taken from it during construction.
    qxMovePositionIndex mIndex;
    std::vector<bool> mIsPaired;
};

// The first move with the same pose. Links have partners in links of their type only.
const qxIndexedMove* FindPartner(const qxIndexedMove& move, const ComparedToolPath& other) {
    return other.FindUnpairedMoveAt(move.position, [&](const qxIndexedMove& candidate) {
        // A contour move may be paired with a move of a link; PropertyDifferences::Add then lists
        // the two under links.
        return !(move.isLink && move.linkType != candidate.linkType) && HaveSamePosition(move, candidate) &&
               HaveSameAxis(move, candidate);
    });
}

qxstring MoveTypeToString(std::uint32_t type) {
    constexpr const char* names[] = {"MOVE_INVALID", "MOVE_NORMAL", "MOVE_COMPENSATION", "MOVE_OFFSET"};
    // The value serves as the index, so 1 gives MOVE_NORMAL, and the names have to keep the order
    // of the values. From 4 on this throws, which ends the whole comparison.
    if (type >= std::size(names)) throw misc::qxException(0, "String not found");
    return names[type];
}

// What differs between moves that are partners.
struct PropertyDifferences {
    qxMoveDifferenceTable attributes, links, types, feedrates, reports;

    void Add(const ComparedToolPath& first, const qxIndexedMove& former, const ComparedToolPath& second,
             const qxIndexedMove& current);
};

void PropertyDifferences::Add(const ComparedToolPath& first, const qxIndexedMove& former,
                              const ComparedToolPath& second, const qxIndexedMove& current) {
    const qxMoveNumberPair numbers{current.moveNumber, former.moveNumber};
    const auto add = [&](qxMoveDifferenceTable& table, const qxstring& before, const qxstring& after) {
        // Pairs with the same change share an entry: those that went from MOVE_NORMAL to
        // MOVE_OFFSET are all under MOVE_NORMAL->MOVE_OFFSET, with the number of the current move
        // first in each pair.
        table[before + "->" + after].insert(numbers);
    };
    const auto addUnlessNear = [&](qxMoveDifferenceTable& table, const char* name, double before,
                                   double after, std::uint16_t decimals) {
        if (!AreNear(before, after))
            add(table, name + misc::ToString(before, decimals), misc::ToString(after, decimals));
    };
    const qxCNCMove &a = *former.move, &b = *current.move;
    if (a.GetMoveType() != b.GetMoveType())
        add(types, MoveTypeToString(a.GetMoveType()), MoveTypeToString(b.GetMoveType()));
    // Rapid flags, collision states and parameterizations share the table of the move types, so
    // they carry a label to be told apart.
    if (a.IsRapid() != b.IsRapid())
        add(types, "Rapid move status:" + misc::ToString(a.IsRapid()), misc::ToString(b.IsRapid()));
    if (a.GetCollisionState() != b.GetCollisionState())
        add(types, "Collision state:" + misc::ToString(std::int32_t(a.GetCollisionState())),
            misc::ToString(std::int32_t(b.GetCollisionState())));
    addUnlessNear(types, "Parameterization against original path:", a.GetParameterization(),
                  b.GetParameterization(), 6);
    addUnlessNear(feedrates, "", a.GetFeedrate(), b.GetFeedrate(), 4);
    if (former.isLink != current.isLink)
        add(links, misc::ToString(former.isLink), misc::ToString(current.isLink));
    for (const qxstring& line : qxTPAttributesComparer::CompareAll(former.attributes, current.attributes))
        attributes[line].insert(numbers);

    const qxMoveReports *before = first.GetReports(former), *after = second.GetReports(current);
    const auto hasReport = [](const qxMoveReports* r) -> qxstring { return r ? "HasReport" : "NoReport"; };
    // Two null pointers are equal, and a single one is a difference. Two reports with different
    // contents are listed as HasReport->HasReport.
    if (before && after ? !(*before == *after) : before != after)
        add(reports, hasReport(before), hasReport(after));
}

// How well moves agree with their counterparts. The order of the fields is that of their weight.
struct PoseAgreement {
    // The comparison goes through the fields as declared, and true is above false, so near axes
    // outweigh all the rest. The flags start as true and are only ever cleared, which makes the
    // default the best value there is.
    bool hasNearAxes = true, hasNearPositions = true, hasEqualAxes = true, hasEqualPositions = true;
    auto operator<=>(const PoseAgreement&) const = default;
};

PoseAgreement CompareOneByOne(const Moves& first, const Moves& second, double tolerance,
                              double minAxisCosine) {
    PoseAgreement agreement;
    // The second list needs at least as many moves as the first. Stopping early loses nothing:
    // what isn't near isn't equal either, so all four flags are false by then.
    for (std::size_t i = 0; i < first.size() && (agreement.hasNearAxes || agreement.hasNearPositions); ++i) {
        const qxIndexedMove &a = *first[i], &b = *second[i];
        // Positions within Eps of each other stay near even if the tolerance is 0.
        if (!HaveSamePosition(a, b)) {
            agreement.hasEqualPositions = false;
            if (!(SquaredDistance(a.position, b.position) < tolerance * tolerance))
                agreement.hasNearPositions = false;
        }
        if (!HaveSameAxis(a, b)) {
            agreement.hasEqualAxes = false;
            if (!AreAxesWithin(a, b, minAxisCosine)) agreement.hasNearAxes = false;
        }
    }
    return agreement;
}

// Of as many moves of either toolpath. Sorted by position they agree where the order of the contours has
// changed; in their own order where rounding decides which of them comes first.
PoseAgreement CompareByRank(const Moves& first, const Moves& second, double tolerance, double minAxisCosine) {
    // Sorts copies, because the lists are needed in their own order further down.
    Moves sortedFirst = first, sortedSecond = second;
    qxMovePositionIndex::SortByPosition(sortedFirst);
    qxMovePositionIndex::SortByPosition(sortedSecond);
    const PoseAgreement sorted = CompareOneByOne(sortedFirst, sortedSecond, tolerance, minAxisCosine);
    // Nothing can beat full agreement, so the second comparison is spared.
    if (sorted == PoseAgreement()) return sorted;
    // Takes the better of the two results as a whole and doesn't mix their fields.
    return std::max(sorted, CompareOneByOne(first, second, tolerance, minAxisCosine));
}

struct Verdict {
    qxToolpathsAgreement agreement;
    const char *positions, *axes;
};

Verdict JudgeByRank(const PoseAgreement& poses, const qxToolPath& first, const qxToolPath& second,
                    const qxPathTolerances& tolerances) {
    Verdict verdict{TOOLPATHS_DIFFERENT, Different, Different};
    // Without near axes the toolpaths differ whatever the positions do, and the paths aren't
    // examined. The positions still get their own verdict: equal ones with axes too far apart give
    // Eq and Dif.
    if (poses.hasNearAxes) {
        if (poses.hasNearPositions)
            verdict.agreement = TOOLPATHS_MOVES_NEAR;
        else if (qxTPUtils::AreToolpathsWithinTolerance(first, second, tolerances))
            verdict.agreement = TOOLPATHS_PATHS_NEAR;
        verdict.axes = poses.hasEqualAxes ? Equal : WithinTolerance;
    }
    if (poses.hasEqualPositions)
        verdict.positions = Equal;
    else if (poses.hasNearPositions || verdict.agreement == TOOLPATHS_PATHS_NEAR)
        verdict.positions = WithinTolerance;
    return verdict;
}

// Moves without partners that stand in one place have to tilt alike, too.
Verdict JudgeByPath(const ComparedToolPath& first, const ComparedToolPath& second,
                    const qxPathTolerances& tolerances, double minAxisCosine) {
    constexpr Verdict different{TOOLPATHS_DIFFERENT, Different, Different};
    if (!qxTPUtils::AreToolpathsWithinTolerance(first.GetToolPath(), second.GetToolPath(), tolerances))
        return different;
    // Looks for a counterpart that speaks against agreement. HaveSameAxis is asked as well so that
    // axes within Eps pass even if rounding puts their cosine just below a limit of 1.
    for (const qxIndexedMove* move : first.GetUnpairedMoves())
        if (second.FindUnpairedMoveAt(move->position, [&](const qxIndexedMove& counterpart) {
                return !HaveSameAxis(*move, counterpart) && !AreAxesWithin(*move, counterpart, minAxisCosine);
            }))
            return different;
    return {TOOLPATHS_PATHS_NEAR, WithinTolerance, WithinTolerance};
}

Verdict JudgePoses(const ComparedToolPath& first, const ComparedToolPath& second, bool hasSameProperties,
                   const qxPathTolerances& tolerances, double minAxisCosine) {
    const Moves firstMoves = first.GetUnpairedMoves(), secondMoves = second.GetUnpairedMoves();
    // Different numbers of moves can't be compared by rank. If no moves are left and no properties
    // differ, the toolpaths were still unequal as a whole, for instance in the order of their
    // moves, and the path has to decide.
    if (firstMoves.size() != secondMoves.size() || (firstMoves.empty() && hasSameProperties))
        return JudgeByPath(first, second, tolerances, minAxisCosine);
    // Every move has a partner with the same pose here, so the properties alone make the
    // difference.
    if (firstMoves.empty()) return {TOOLPATHS_DIFFERENT, Equal, Equal};
    return JudgeByRank(CompareByRank(firstMoves, secondMoves, tolerances.position, minAxisCosine),
                       first.GetToolPath(), second.GetToolPath(), tolerances);
}

bool IsOnPath(const qxPolyLineSnakeCompare::Path& examined, const qxPolyLineSnakeCompare::Path& reference,
              const qxPathTolerances& tolerances) {
    // A reference without positions takes this way, too; only one with a single position goes to
    // FindDifferences.
    if (reference.positions.size() != 1)
        return qxPolyLineSnakeCompare::HasNoDifferences(examined, reference, tolerances, nullptr);
    return qxPolyLineSnakeCompare::FindDifferences(examined, reference, tolerances, nullptr, 1).empty();
}

} // namespace

bool qxTPUtils::AreToolpathsWithinTolerance(const qxToolPath& first, const qxToolPath& second,
                                            const qxPathTolerances& tolerances) {
    const qxPolyLineSnakeCompare::Path a(first, tolerances.axisLength), b(second, tolerances.axisLength);
    // Both directions have to pass: a path from 0 to 5 lies on one from 0 to 10, but not the other
    // way round.
    return IsOnPath(b, a, tolerances) && IsOnPath(a, b, tolerances);
}

qxToolpathsAgreement qxTPUtils::CompareToolpaths(const qxToolPath& first, const qxToolPath& second,
                                                 const qxPathTolerances& tolerances, double minAxisCosine,
                                                 qxTPComparisonReport& report) {
    if (first == second) {
        // The categories come in another order here than further down, so rows have to be looked
        // up by name and not by place.
        for (const char* category : {"attr", "link", "type", "feed", "movereport", "xyz", "abc"})
            report.emplace_back(category, Equal);
        return TOOLPATHS_EQUAL;
    }
    ComparedToolPath formerMoves(first), currentMoves(second);
    PropertyDifferences differences;
    // Without a single pair no properties were compared, and their rows say so instead of claiming
    // equality.
    const char* status = NotAvailable;
    for (const qxIndexedMove& move : currentMoves.GetMoves())
        if (const qxIndexedMove* partner = FindPartner(move, formerMoves)) {
            differences.Add(formerMoves, *partner, currentMoves, move);
            // Marking both sides lets a move be paired only once, so moves repeated in one place
            // are matched one to one. SetPaired runs while the loop is still in GetMoves(), so it
            // must not add to or reorder that vector.
            formerMoves.SetPaired(*partner);
            currentMoves.SetPaired(move);
            status = Equal;
        }

    const std::pair<const char*, const qxMoveDifferenceTable*> properties[] = {
        {"attr", &differences.attributes},
        {"type", &differences.types},
        {"feed", &differences.feedrates},
        {"link", &differences.links},
        {"movereport", &differences.reports}};
    // The rows are kept apart until the verdict is known, so an exception up to then leaves the
    // report as it was.
    qxTPComparisonReport rows;
    bool hasSameProperties = true;
    for (const auto& [category, table] : properties) {
        // Also stays true when no moves were paired, since the tables are empty then.
        hasSameProperties = hasSameProperties && table->empty();
        rows.emplace_back(category, table->empty() ? status : FormatDifferenceTable(*table));
    }
    const Verdict verdict =
        JudgePoses(formerMoves, currentMoves, hasSameProperties, tolerances, minAxisCosine);
    rows.emplace_back("xyz", verdict.positions);
    rows.emplace_back("abc", verdict.axes);
    report.insert(report.end(), rows.begin(), rows.end());
    return verdict.agreement;
}

} // namespace cadcam
