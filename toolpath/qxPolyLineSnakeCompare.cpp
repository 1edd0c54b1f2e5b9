/*
 * Compares an examined polyline with a reference by following the reference forward, move by move.
 * Each move has a position and a tip, and it agrees when both are within tolerance of the same
 * segment. SnakeSearch remembers where the last found move lay and begins there for the next, so
 * moves have to be given in order. Collect feeds it the examined moves and lists those that
 * differ; a move that isn't found leaves the remembered place as it was. References of fewer than
 * two moves have no segments and don't get a search.
 */
#include "toolpath/qxPolyLineSnakeCompare.h"

#include "geometry/contour/qxMinSquaredDistance.h"
#include "geometry/core/qxBoundingBox.h"

#include <limits>
#include <optional>

namespace cadcam {
namespace {

using Point = qxTPoint3d<double>;
using Box = qx3dBoundingBox<double>;
using Path = qxPolyLineSnakeCompare::Path;

struct MovePoints {
    const Point &position, &tip;
};

// Zero inside the box. For x from 0 to 10, a point at 12 is max(-12, 2, 0) = 2 outside. No segment
// within the box can be nearer than the result.
double GetShortestDistance(const Point& p, const Box& box) {
    const auto outside = [](double value, double min, double max) {
        return std::max({min - value, value - max, 0.});
    };
    return Point(outside(p.x, box.min.x, box.max.x), outside(p.y, box.min.y, box.max.y),
                 outside(p.z, box.min.z, box.max.z))
        .Length();
}

// Measures to the farthest corner: for x from 0 to 10, a point at 12 gives max(12, -2) = 12. No
// segment within the box can be farther away than the result.
double GetLongestDistance(const Point& p, const Box& box) {
    const auto farthest = [](double value, double min, double max) {
        return std::max(value - min, max - value);
    };
    return Point(farthest(p.x, box.min.x, box.max.x), farthest(p.y, box.min.y, box.max.y),
                 farthest(p.z, box.min.z, box.max.z))
        .Length();
}

// Looks for moves on the segments of the reference, each from where the one before was found.
class SnakeSearch {
public:
    SnakeSearch(const Path& reference, const qxPathTolerances& tolerances,
                const qxPolyLineSnakeCompare::Handler& handler);
    // None when the move lies on the reference. The first move ends the search where it leaves it again.
    std::optional<qxDifferenceType> operator()(const MovePoints&, bool isFirst);
    // Leaves the state of the search alone, so it can be asked before the first move is looked
    // for.
    bool IsOnSegment(const MovePoints& move, std::size_t segment) const {
        return IsWithin(GetDistances(move, segment));
    }

private:
    struct Boxes {
        Box positions, tips;
    };
    struct Match {
        std::size_t segment;
        double distance;
    };

    void AddPoint(const Point& position, const Point& tip);
    void MakeBoxes();
    bool IsWithin(const qxMoveDistances& distances) const {
        return distances.position <= mTolerances.position && distances.tip <= mTolerances.tip;
    }
    qxMoveDistances GetDistances(const MovePoints&, std::size_t segment) const;
    std::optional<Match> SearchAhead(const MovePoints&, std::size_t segment, const qxMoveDistances&,
                                     bool& hasPosition);
    bool CanPassOver(const Boxes&, const MovePoints&, const qxMoveDistances& start, bool hasPosition) const;

    // The tolerances and the handler are held by reference and have to outlive the search.
    const qxPathTolerances& mTolerances;
    const qxPolyLineSnakeCompare::Handler& mHandler;
    std::vector<Point> mPositions, mTips;
    std::size_t mSegmentsCount;
    std::vector<std::vector<Boxes>> mBoxes; // at n those of 2^n segments each; made when first needed
    std::size_t mStart = 0;                 // of the next search
    // Last segment on which the most recently found move lay. Up to it, a segment that doesn't
    // match never ends the next search.
    std::size_t mLastMatch = 0;
};

// Moves on the spot make no segment, except for the first one.
SnakeSearch::SnakeSearch(const Path& reference, const qxPathTolerances& tolerances,
                         const qxPolyLineSnakeCompare::Handler& handler)
    : mTolerances(tolerances), mHandler(handler) {
    for (std::size_t i = 0; i < reference.positions.size(); ++i) {
        const Point &position = reference.positions[i], &tip = reference.tips[i];
        // The second point is kept even if it equals the first, so that there is at least one
        // segment. Later ones are compared with the last point kept, so many tiny steps add up
        // until one is kept.
        const bool isRepeated = i > 1 &&
                                position.IsWithinDistance(mPositions.back(), qxTraits<double>::Eps) &&
                                tip.IsWithinDistance(mTips.back(), qxTraits<double>::Eps);
        if (isRepeated) continue;
        mPositions.push_back(position);
        mTips.push_back(tip);
    }
    // Would wrap around without points; both callers make sure that the reference has two moves or
    // more.
    mSegmentsCount = mPositions.size() - 1;
}

qxMoveDistances SnakeSearch::GetDistances(const MovePoints& move, std::size_t segment) const {
    const auto distance = [segment](const Point& p, const std::vector<Point>& line) {
        return std::sqrt(
            qxMinSquaredDistance::SquaredDistancePointToSegment(p, line[segment], line[segment + 1]));
    };
    return {distance(move.position, mPositions), distance(move.tip, mTips)};
}

std::optional<qxDifferenceType> SnakeSearch::operator()(const MovePoints& move, bool isFirst) {
    // Kept aside, because mLastMatch changes during the loop while the limit of the previous move
    // still counts.
    const std::size_t lastMatch = mLastMatch;
    bool isFound = false, isInRun = false, hasPosition = false;
    double nearest = 0;
    std::size_t runStart = 0;
    // Take points at x = 0, 10, 20 and 30, a small tolerance and tips that run alike. A move at 10
    // lies on segments 0 and 1, and segment 2 ends the search with mStart = 0 and mLastMatch = 1.
    // A move at 15 then misses segment 0, which isn't past the last match, is found on 1 and ends
    // at 2 with mStart = 1.
    for (std::size_t segment = mStart; segment < mSegmentsCount; ++segment) {
        CheckAbort(mHandler);
        const qxMoveDistances distances = GetDistances(move, segment);
        if (IsWithin(distances)) {
            if (!isInRun) runStart = segment;
            if (!isFound || distances.position < nearest) {
                nearest = distances.position;
                // The next search begins where the run with the nearest segment starts, not at
                // that segment itself, so the whole run stays open to the next move.
                mStart = runStart;
            }
            isFound = isInRun = true;
            mLastMatch = segment;
            continue;
        }
        isInRun = false;
        hasPosition = hasPosition || distances.position <= mTolerances.position;
        const bool isPastLastMatch = segment > lastMatch;
        // Once the move is found, a miss past the old match ends the search, so a later stretch of
        // the reference that crosses the same spot isn't taken for it.
        if (isFound && (isFirst || isPastLastMatch)) break;
        if (!isPastLastMatch) continue;

        const std::optional<Match> match = SearchAhead(move, segment, distances, hasPosition);
        if (!match) break;
        segment = mStart = mLastMatch = match->segment;
        nearest = match->distance;
        isFound = true;
    }
    if (isFound) return std::nullopt;
    // With hasPosition some segment had the position within tolerance but not the tip, so the
    // difference is put down to the orientation.
    return hasPosition ? qxOrientationDiffers : qxPositionDiffers;
}

// Goes on from a segment for as long as the reference is nearer to the move than there, in one of the two
// distances.
auto SnakeSearch::SearchAhead(const MovePoints& move, std::size_t segment, const qxMoveDistances& start,
                              bool& hasPosition) -> std::optional<Match> {
    if (mBoxes.empty()) MakeBoxes();
    std::size_t level = 0;
    // At level n a step covers 2^n segments, and segment is a multiple of 2^n. A box that can't be
    // passed over is opened one level down, until single segments are measured at 0. After a step
    // the level rises as far as the new segment allows: on a long reference, passing 5 leads to
    // 6-7 at level 1, and passing those to 8-15 at level 3.
    for (++segment; segment < mSegmentsCount;) {
        CheckAbort(mHandler);
        if (level > 0) {
            if (!CanPassOver(mBoxes[level][segment >> level], move, start, hasPosition)) {
                --level;
                continue;
            }
        } else {
            const qxMoveDistances distances = GetDistances(move, segment);
            if (IsWithin(distances)) return Match{segment, distances.position};
            hasPosition = hasPosition || distances.position <= mTolerances.position;
            // Compared with the segment where the search ahead began, not with the one before, so
            // the distances may rise and fall in between.
            if (distances.position >= start.position && distances.tip >= start.tip) return std::nullopt;
        }
        segment += std::size_t(1) << level;
        while (level + 1 < mBoxes.size() && (segment >> level) % 2 == 0) ++level;
    }
    return std::nullopt;
}

void SnakeSearch::MakeBoxes() {
    std::vector<Boxes> boxes(mSegmentsCount);
    for (std::size_t i = 0; i < mSegmentsCount; ++i)
        boxes[i] = {Box(mPositions[i], mPositions[i + 1]), Box(mTips[i], mTips[i + 1])};
    mBoxes.emplace_back(); // single segments are measured themselves
    while (boxes.size() > 1) {
        // An odd box at the end goes up alone: 5 segments give levels of 3, 2 and 1 boxes.
        std::vector<Boxes> larger((boxes.size() + 1) / 2);
        for (std::size_t i = 0; i < boxes.size(); ++i) {
            larger[i / 2].positions.Add(boxes[i].positions);
            larger[i / 2].tips.Add(boxes[i].tips);
        }
        mBoxes.push_back(larger);
        boxes = std::move(larger);
    }
}

// Whether looking at the segments in the boxes one by one would neither find anything nor end the search.
bool SnakeSearch::CanPassOver(const Boxes& boxes, const MovePoints& move, const qxMoveDistances& start,
                              bool hasPosition) const {
    constexpr double margin = 1e-9; // more than rounding changes a distance by
    const bool isPositionFar =
        GetShortestDistance(move.position, boxes.positions) > mTolerances.position + margin;
    // The tip can rule out a match only once hasPosition is set. Before that, a segment near the
    // position alone still has to be measured, because it decides which kind of difference is
    // reported.
    const bool canMatch = !isPositionFar && !(hasPosition && GetShortestDistance(move.tip, boxes.tips) >
                                                                 mTolerances.tip + margin);
    // The segments must also be nearer than the start in one of the distances, otherwise one of
    // them could end the search. The margin has doubtful boxes opened rather than passed over.
    return !canMatch && (GetLongestDistance(move.position, boxes.positions) + margin < start.position ||
                         GetLongestDistance(move.tip, boxes.tips) + margin < start.tip);
}

// Without segments there is no search: each move is compared with the only one of the reference, if any.
std::optional<qxDifferenceType> CompareWithOnlyMove(const MovePoints& move, const Path& reference,
                                                    const qxPathTolerances& tolerances) {
    // An empty reference counts as far, so each examined move is then reported as a difference in
    // position.
    const auto isFar = [](const Point& a, const std::vector<Point>& b, double tolerance) {
        return b.empty() || (a - b.front()).Length() > tolerance;
    };
    if (isFar(move.position, reference.positions, tolerances.position)) return qxPositionDiffers;
    if (isFar(move.tip, reference.tips, tolerances.tip)) return qxOrientationDiffers;
    return std::nullopt;
}

template<class FindDifference>
qxPolyLineDifferences Collect(const Path& examined, std::int32_t maxDifferences, FindDifference&& find) {
    // A maximum below 1 means no limit.
    const std::size_t limit = maxDifferences < 1 ? std::numeric_limits<std::size_t>::max() : maxDifferences;
    qxPolyLineDifferences differences;
    // The search carries its place from one call to the next, so the moves are passed in order and
    // once each.
    for (std::size_t i = 0; i < examined.positions.size() && differences.size() < limit; ++i)
        if (const auto difference = find(MovePoints{examined.positions[i], examined.tips[i]}, i == 0))
            differences.push_back({i, *difference});
    return differences;
}

} // namespace

qxPolyLineDifferences qxPolyLineSnakeCompare::FindDifferences(const Path& examined, const Path& reference,
                                                              const qxPathTolerances& tolerances,
                                                              const Handler& handler,
                                                              std::int32_t maxDifferences) {
    if (reference.positions.size() < 2)
        return Collect(examined, maxDifferences, [&](const MovePoints& move, bool) {
            CheckAbort(handler);
            return CompareWithOnlyMove(move, reference, tolerances);
        });
    return Collect(examined, maxDifferences, SnakeSearch(reference, tolerances, handler));
}

bool qxPolyLineSnakeCompare::HasNoDifferences(const Path& examined, const Path& reference,
                                              const qxPathTolerances& tolerances, const Handler& handler) {
    // With nothing examined, only an empty reference agrees.
    if (examined.positions.empty()) return reference.positions.empty();
    if (reference.positions.size() < 2) return true;
    CheckAbort(handler);
    const MovePoints first{examined.positions.front(), examined.tips.front()};
    SnakeSearch search(reference, tolerances, handler);
    // FindDifferences lets the first move be found further along, but here it has to lie on the
    // first segment. The limit of 1 ends the work at the first difference.
    return search.IsOnSegment(first, 0) && Collect(examined, 1, search).empty();
}

} // namespace cadcam
