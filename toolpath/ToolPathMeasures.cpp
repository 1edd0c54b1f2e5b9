/*
 * Measures toolpaths: angles at the vertices, lengths of segments, links and fits, and numbers of
 * moves. The angles and segment lengths are collected into lists first, and the largest, smallest
 * and total values are taken from those. The measures by kind of fit share ForEachFit, which picks
 * either helixes or polylines. Toolpaths too short to measure give 0.
 */
#include "toolpath/AreNear.h"
#include "toolpath/qxSectionFitInfoGetter.h"
#include "toolpath/qxSectionInfoGetter.h"
#include "toolpath/qxTPUtils.h"

#include <algorithm>
#include <numbers>
#include <numeric>

namespace cadcam {
namespace {

using Point = qxTPoint3d<double>;

double GetDistance(const qxCNCMovePtr& a, const qxCNCMovePtr& b) {
    return (b->GetPosition() - a->GetPosition()).Length();
}

// Rounding doesn't bend what is straight.
double GetAngle(const Point& a, const Point& b) {
    const double cosine = Dot(a.GetNormalized(), b.GetNormalized());
    // This also keeps a cosine that rounding has put just above 1 away from acos, which has no
    // result for it.
    if (AreNear(cosine, 1)) return 0;
    if (AreNear(cosine, -1)) return std::numbers::pi;
    return std::acos(cosine);
}

double Sum(const std::vector<double>& values) {
    return std::accumulate(values.begin(), values.end(), 0.);
}

double GetLargest(const std::vector<double>& values) {
    return values.empty() ? 0 : *std::max_element(values.begin(), values.end());
}
double GetSmallest(const std::vector<double>& values) {
    return values.empty() ? 0 : *std::min_element(values.begin(), values.end());
}

template<class Measure> void ForEachFit(const qxToolPath& toolPath, bool isHelix, Measure measure) {
    // The test holds for the kind asked for: with isHelix true it lets through the fits that
    // aren't polylines, and with false those that are.
    for (const qxTPSection* section : ListSections(toolPath))
        for (const auto& fit : section->GetChildren())
            if (IsPolylineFit(*fit) != isHelix) measure(*fit);
}

std::uint64_t CountFitMoves(const qxToolPath& toolPath, bool isHelix) {
    std::uint64_t count = 0;
    ForEachFit(toolPath, isHelix, [&](const qxTPSectionFit& fit) { count += fit.GetMoves().size(); });
    return count;
}

double GetFitLengths(const qxToolPath& toolPath, bool isHelix) {
    double length = 0;
    ForEachFit(toolPath, isHelix, [&](const qxTPSectionFit& fit) {
        // Each fit is measured by itself, so the way from one fit to the next doesn't count.
        for (auto move = fit.begin(); move != fit.end(); ++move)
            if (move != fit.begin()) length += GetDistance(*std::prev(move), *move);
    });
    return length;
}

} // namespace

std::vector<double> qxTPUtils::GetVertexAngles(const qxToolPath& toolPath) {
    if (toolPath.GetMovesCount() < 3) return {0};
    std::vector<double> angles;
    auto move = toolPath.begin();
    const Point* position = &(*move)->GetPosition();
    Point wayOn = (*++move)->GetPosition() - *position;
    position = &(*move)->GetPosition();
    while (++move != toolPath.end()) {
        const Point& next = (*move)->GetPosition();
        // Both directions point at the vertex. (0,0), (1,0), (1,1) give (1,0) and (0,-1), which is
        // 90 degrees. A straight path gives 180 degrees and a reversal 0.
        const Point wayBack = *position - next;
        position = &next;
        // A segment without length has no direction to take an angle from. If next repeats the
        // vertex, wayOn is kept for the segment that follows.
        if (wayBack.Length2() == 0 || wayOn.Length2() == 0) continue;
        angles.push_back(GetAngle(wayOn, wayBack));
        // Reversed, the segment leads on to the next vertex.
        wayOn = -1 * wayBack;
    }
    return angles;
}

double qxTPUtils::GetMaxVertexAngle(const qxToolPath& toolPath) {
    return GetLargest(GetVertexAngles(toolPath)) * qxTraits<double>::RadToDeg;
}

// Straight on is 180 degrees, so the smallest angle is the sharpest corner.
double qxTPUtils::GetMinVertexAngle(const qxToolPath& toolPath) {
    return GetSmallest(GetVertexAngles(toolPath)) * qxTraits<double>::RadToDeg;
}

std::vector<double> qxTPUtils::GetSegmentLengths(const qxToolPath& toolPath) {
    std::vector<double> lengths;
    const auto end = toolPath.end();
    auto move = toolPath.begin();
    // The result is never empty: fewer than two moves give a single 0.
    if (move == end) return {0};
    for (auto next = std::next(move); next != end; move = next++)
        lengths.push_back(GetDistance(*move, *next));
    return lengths.empty() ? std::vector<double>{0} : lengths;
}

double qxTPUtils::GetMaxSegmentLength(const qxToolPath& toolPath) {
    return GetLargest(GetSegmentLengths(toolPath));
}

double qxTPUtils::GetMinSegmentLength(const qxToolPath& toolPath) {
    return GetSmallest(GetSegmentLengths(toolPath));
}

double qxTPUtils::GetToolpathLength(const qxToolPath& toolPath) {
    // Takes in links as well as contours, and the ways between sections.
    return Sum(GetSegmentLengths(toolPath));
}

double qxTPUtils::GetLinkLength(const qxToolPath& toolPath) {
    double length = 0;
    const qxCNCMovePtr* before = nullptr; // when it is in a link
    for (const qxTPSection* section : ListSections(toolPath)) {
        const bool isLink = GetSectionInfo(*section).isLink;
        for (const qxCNCMovePtr& move : *section) {
            // Counts a segment when both of its moves are in links, even in two different ones
            // that follow each other. The ways from a contour into a link and out again are left
            // out.
            if (isLink && before) length += GetDistance(*before, move);
            before = isLink ? &move : nullptr;
        }
    }
    return length;
}

std::uint64_t qxTPUtils::CountHelixMoves(const qxToolPath& toolPath) {
    return CountFitMoves(toolPath, true);
}
std::uint64_t qxTPUtils::CountPolylineMoves(const qxToolPath& toolPath) {
    return CountFitMoves(toolPath, false);
}
double qxTPUtils::GetHelixLength(const qxToolPath& toolPath) {
    return GetFitLengths(toolPath, true);
}
double qxTPUtils::GetPolylineLength(const qxToolPath& toolPath) {
    return GetFitLengths(toolPath, false);
}

std::uint64_t qxTPUtils::CountMovesWithAttributes(const qxToolPath& toolPath) {
    std::uint64_t count = 0;
    // The test is made per section, and one that passes contributes all its moves.
    for (const qxTPSection* section : ListSections(toolPath))
        if (section->GetCount() > 0) count += std::distance(section->begin(), section->end());
    return count;
}

} // namespace cadcam
