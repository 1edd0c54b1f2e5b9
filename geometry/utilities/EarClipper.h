#pragma once
#include "geometry/core/qxTPoint.h"

#include <array>
#include <cstdint>
#include <vector>

namespace cadcam {

// Cuts a polygon with holes into triangles between its own corners, one ear after the other. All triangles
// run counter-clockwise, so that they can't cover anything twice or what lies outside.
class EarClipper {
public:
    using Point = qxTPoint2d<double>;
    using Ring = std::vector<std::uint32_t>; // positions in the points; closed by itself
    using Triangle = std::array<std::uint32_t, 3>;

    // Outlines run counter-clockwise and holes clockwise. They may touch at corners.
    EarClipper(const std::vector<Point>& points, const std::vector<Ring>& rings);

    // Once. False when the rings cross, or when a corner touches a side that has none there.
    bool Clip(std::vector<Triangle>& triangles);

private:
    // A corner of a ring. Several may stand in one place.
    struct Node {
        std::uint32_t point, previous, next;
    };
    using Nodes = std::vector<std::uint32_t>;

    const Point& At(std::uint32_t node) const { return mPoints[mNodes[node].point]; }
    const Point& Before(std::uint32_t node) const { return At(mNodes[node].previous); }
    const Point& After(std::uint32_t node) const { return At(mNodes[node].next); }
    int GetTurn(std::uint32_t node) const;
    bool IsSpike(std::uint32_t node) const;
    bool IsInCone(std::uint32_t node, const Point&) const;
    bool IsRemoved(std::uint32_t node) const;
    Nodes GetRing(std::uint32_t node) const;
    void Link(std::uint32_t node, std::uint32_t next);
    void Remove(std::uint32_t node);

    void SeparateTouchingRings();
    void SeparateCorners(const Nodes&);
    void SortRings(Nodes& outlines, Nodes& holes);
    std::uint32_t RemoveSpikes(std::uint32_t node);
    void AddBridgeheads(std::uint32_t node);
    bool BridgeHole(std::uint32_t holeNode);
    bool CanBridge(std::uint32_t node, std::uint32_t holeNode) const;
    bool ClipRing(std::uint32_t node, std::vector<Triangle>& triangles);
    void SortByX(std::uint32_t node);
    bool IsEar(std::uint32_t tip) const;
    bool IsSliver(std::uint32_t tip) const;

    const std::vector<Point>& mPoints;
    std::vector<Node> mNodes;
    Nodes mBridgeheads; // of the outlines, with all holes that are part of them by now
    Nodes mByX;         // of the ring that is clipped; some may have been removed
};

} // namespace cadcam
