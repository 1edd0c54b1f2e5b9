#include "geometry/utilities/EarClipper.h"

#include "geometry/utilities/ExactTurn.h"

#include <algorithm>
#include <limits>
#include <numeric>

namespace cadcam {
namespace {

using Point = EarClipper::Point;

constexpr std::uint32_t None = ~0u;

bool IsLeftOf(const Point& a, const Point& b) {
    return a.x < b.x || (a.x == b.x && a.y < b.y);
}

bool IsBetween(const Point& point, const Point& a, const Point& b) {
    return Dot(a - point, b - point) < 0 && GetExactTurn(a, b, point) == 0;
}

} // namespace

EarClipper::EarClipper(const std::vector<Point>& points, const std::vector<Ring>& rings) : mPoints(points) {
    for (const Ring& ring : rings) {
        const auto first = std::uint32_t(mNodes.size());
        for (const std::uint32_t point : ring) {
            const auto node = std::uint32_t(mNodes.size());
            mNodes.push_back({point, node - 1, node + 1});
        }
        if (!ring.empty()) Link(std::uint32_t(mNodes.size() - 1), first);
    }
}

bool EarClipper::Clip(std::vector<Triangle>& triangles) {
    SeparateTouchingRings();
    Nodes outlines, holes;
    SortRings(outlines, holes);
    // From right to left, so that no other hole lies between one of them and what is right of it.
    std::sort(holes.begin(), holes.end(),
              [this](std::uint32_t a, std::uint32_t b) { return IsLeftOf(At(b), At(a)); });
    for (const std::uint32_t outline : outlines) AddBridgeheads(outline);
    return std::all_of(holes.begin(), holes.end(), [this](std::uint32_t hole) { return BridgeHole(hole); }) &&
           std::all_of(outlines.begin(), outlines.end(),
                       [&](std::uint32_t outline) { return ClipRing(outline, triangles); });
}

int EarClipper::GetTurn(std::uint32_t node) const {
    return GetExactTurn(Before(node), At(node), After(node));
}

// The ring runs out and back there, or stays where it is.
bool EarClipper::IsSpike(std::uint32_t node) const {
    return GetTurn(node) == 0 && Dot(Before(node) - At(node), After(node) - At(node)) >= 0;
}

// Whether the polygon's inside begins in that direction.
bool EarClipper::IsInCone(std::uint32_t node, const Point& point) const {
    const bool isLeftOfNext = GetExactTurn(At(node), After(node), point) > 0,
               isLeftOfPrevious = GetExactTurn(Before(node), At(node), point) > 0;
    return GetTurn(node) > 0 ? isLeftOfNext && isLeftOfPrevious : isLeftOfNext || isLeftOfPrevious;
}

bool EarClipper::IsRemoved(std::uint32_t node) const {
    return mNodes[node].next == None;
}

EarClipper::Nodes EarClipper::GetRing(std::uint32_t node) const {
    Nodes ring{node};
    while (mNodes[ring.back()].next != node) ring.push_back(mNodes[ring.back()].next);
    return ring;
}

void EarClipper::Link(std::uint32_t node, std::uint32_t next) {
    mNodes[node].next = next;
    mNodes[next].previous = node;
}

void EarClipper::Remove(std::uint32_t node) {
    Link(mNodes[node].previous, mNodes[node].next);
    mNodes[node].next = None;
}

void EarClipper::SeparateTouchingRings() {
    Nodes nodes(mNodes.size());
    std::iota(nodes.begin(), nodes.end(), 0);
    std::sort(nodes.begin(), nodes.end(),
              [this](std::uint32_t a, std::uint32_t b) { return IsLeftOf(At(a), At(b)); });
    for (auto first = nodes.begin(), last = first; first != nodes.end(); first = last) {
        last = std::find_if(first, nodes.end(), [&](std::uint32_t node) { return At(node) != At(*first); });
        if (last - first > 1) SeparateCorners(Nodes(first, last));
    }
}

// Where several corners stand in one place, each goes on along the first side that the polygon's inside
// meets. This joins a hole to the outline that it touches, and cuts an outline that touches itself in two.
void EarClipper::SeparateCorners(const Nodes& corners) {
    const Point& place = At(corners.front());
    struct Side {
        Point end;
        bool arrives;
        std::uint32_t corner; // here where it arrives, or else the one that it leads to
    };
    std::vector<Side> sides;
    for (const std::uint32_t corner : corners) {
        if (Before(corner) != place) sides.push_back({Before(corner), true, corner});
        if (After(corner) != place) sides.push_back({After(corner), false, mNodes[corner].next});
    }
    for (const std::uint32_t corner : corners) mNodes[corner].next = None; // repeated ones stay removed
    // Counter-clockwise. Of sides on each other the one that leaves comes first, as if the inside between
    // them had no width: then they go as a spike, whatever lies around them.
    std::sort(sides.begin(), sides.end(), [&place](const Side& a, const Side& b) {
        const bool isLeft = IsLeftOf(a.end, place);
        if (isLeft != IsLeftOf(b.end, place)) return isLeft;
        const int turn = GetExactTurn(place, a.end, b.end);
        return turn != 0 ? turn > 0 : a.arrives < b.arrives;
    });

    // The inside lies between a side that leaves and the next one that arrives.
    Nodes ahead, waiting;
    const auto goOn = [&](std::uint32_t corner) {
        Link(corner, ahead.back());
        ahead.pop_back();
    };
    for (const Side& side : sides)
        if (!side.arrives)
            ahead.push_back(side.corner);
        else if (ahead.empty())
            waiting.push_back(side.corner); // for a side at the end of the round
        else
            goOn(side.corner);
    std::for_each(waiting.begin(), waiting.end(), goOn);
}

// Each is given by its rightmost node.
void EarClipper::SortRings(Nodes& outlines, Nodes& holes) {
    std::vector<bool> isSorted(mNodes.size());
    for (std::uint32_t start = 0; start < isSorted.size(); ++start) {
        if (isSorted[start] || IsRemoved(start)) continue;
        for (const std::uint32_t node : GetRing(start)) isSorted[node] = true;
        const std::uint32_t left = RemoveSpikes(start);
        if (left == None) continue;
        const Nodes ring = GetRing(left);
        const std::uint32_t rightmost =
            *std::max_element(ring.begin(), ring.end(),
                              [this](std::uint32_t a, std::uint32_t b) { return IsLeftOf(At(a), At(b)); });
        // The ring may touch itself there.
        const auto isReflex = std::find_if(ring.begin(), ring.end(), [&](std::uint32_t node) {
            return At(node) == At(rightmost) && GetTurn(node) < 0;
        });
        if (isReflex == ring.end())
            outlines.push_back(rightmost);
        else
            holes.push_back(*isReflex);
    }
}

// Gives a node that is left. A ring that encloses nothing goes altogether, as it would stand before bridges.
std::uint32_t EarClipper::RemoveSpikes(std::uint32_t node) {
    std::size_t left = GetRing(node).size();
    for (std::size_t checked = 0; checked < left;) {
        if (IsSpike(node)) {
            if (--left < 3) {
                for (const std::uint32_t rest : GetRing(node)) mNodes[rest].next = None;
                return None;
            }
            node = mNodes[node].previous;
            Remove(mNodes[node].next);
            checked -= checked > 0;
        } else {
            node = mNodes[node].next;
            ++checked;
        }
    }
    return node;
}

void EarClipper::AddBridgeheads(std::uint32_t node) {
    const Nodes ring = GetRing(node);
    mBridgeheads.insert(mBridgeheads.end(), ring.begin(), ring.end());
}

// Makes the hole a part of an outline, which runs there and back between the two nearest corners that see
// each other.
bool EarClipper::BridgeHole(std::uint32_t holeNode) {
    using Candidate = std::pair<double, std::uint32_t>;
    Candidate nearest(-1, 0);
    do {
        const Candidate tried = nearest;
        nearest = {std::numeric_limits<double>::infinity(), None};
        for (const std::uint32_t node : mBridgeheads) {
            if (!IsLeftOf(At(holeNode), At(node))) continue;
            const Candidate candidate(SquaredDistance(At(node), At(holeNode)), node);
            if (tried < candidate && candidate < nearest) nearest = candidate;
        }
        if (nearest.second == None) return false;
    } while (!CanBridge(nearest.second, holeNode));

    AddBridgeheads(holeNode);
    const std::uint32_t outlineNode = nearest.second;
    const auto holeEnd = std::uint32_t(mNodes.size()), outlineRest = holeEnd + 1;
    mNodes.push_back(mNodes[holeNode]);
    mNodes.push_back(mNodes[outlineNode]);
    Link(mNodes[holeNode].previous, holeEnd);
    Link(holeEnd, outlineRest);
    Link(outlineRest, mNodes[outlineNode].next);
    Link(outlineNode, holeNode);
    mBridgeheads.insert(mBridgeheads.end(), {holeEnd, outlineRest});
    return true;
}

bool EarClipper::CanBridge(std::uint32_t node, std::uint32_t holeNode) const {
    const Point &from = At(holeNode), &to = At(node);
    if (!IsInCone(node, from) || !IsInCone(holeNode, to)) return false;
    const auto [left, right] = std::minmax(from.x, to.x);
    const auto [low, high] = std::minmax(from.y, to.y);
    const auto areApart = [](const Point& a, const Point& b, const Point& c, const Point& d) {
        return GetExactTurn(a, b, c) * GetExactTurn(a, b, d) < 0;
    };
    for (const Node& side : mNodes) {
        if (side.next == None) continue;
        const Point &a = mPoints[side.point], &b = At(side.next);
        if (std::max(a.x, b.x) < left || std::min(a.x, b.x) > right || std::max(a.y, b.y) < low ||
            std::min(a.y, b.y) > high)
            continue;
        if (IsBetween(a, from, to) || (areApart(from, to, a, b) && areApart(a, b, from, to))) return false;
    }
    return true;
}

bool EarClipper::ClipRing(std::uint32_t node, std::vector<Triangle>& triangles) {
    SortByX(node);
    std::size_t left = mByX.size(), tried = 0;
    while (left > 2) {
        const auto [point, previous, next] = mNodes[node];
        const bool isSpike = IsSpike(node);
        const bool mayBeSliver = tried > left; // only when there is nothing else
        if (!isSpike && ((!mayBeSliver && IsSliver(node)) || !IsEar(node))) {
            if (++tried > 2 * left + 1) return false;
            node = next;
            continue;
        }
        if (!isSpike) triangles.push_back({mNodes[previous].point, point, mNodes[next].point});
        Remove(node);
        tried = 0;
        if (--left < mByX.size() / 2) SortByX(next);
        node = isSpike ? previous : mNodes[next].next; // ears side by side would become ever thinner
    }
    return true;
}

// Between corners that lie on one line, but for rounding.
bool EarClipper::IsSliver(std::uint32_t tip) const {
    const Point &a = Before(tip), &b = At(tip), &c = After(tip);
    constexpr double leastHeight = 1e-4; // as a part of the base
    return Cross(b - a, c - a) <= leastHeight * SquaredDistance(a, c);
}

void EarClipper::SortByX(std::uint32_t node) {
    mByX = GetRing(node);
    std::sort(mByX.begin(), mByX.end(),
              [this](std::uint32_t a, std::uint32_t b) { return At(a).x < At(b).x; });
}

// Whether no other corner lies in the triangle there. Those that stand on its own corners look away from it.
bool EarClipper::IsEar(std::uint32_t tip) const {
    if (GetTurn(tip) <= 0) return false;
    const Point &a = Before(tip), &b = At(tip), &c = After(tip);
    const auto [left, right] = std::minmax({a.x, b.x, c.x});
    const auto [low, high] = std::minmax({a.y, b.y, c.y});
    auto candidate = std::lower_bound(mByX.begin(), mByX.end(), left,
                                      [this](std::uint32_t node, double x) { return At(node).x < x; });
    for (; candidate != mByX.end() && At(*candidate).x <= right; ++candidate) {
        const Point& point = At(*candidate);
        if (point.y >= low && point.y <= high && !IsRemoved(*candidate) && point != a && point != b &&
            point != c && GetExactTurn(a, b, point) >= 0 && GetExactTurn(b, c, point) >= 0 &&
            GetExactTurn(c, a, point) >= 0)
            return false;
    }
    return true;
}

} // namespace cadcam
