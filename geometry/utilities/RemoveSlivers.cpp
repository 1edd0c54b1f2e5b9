/*
 * Flips the longest side of thin triangles, so that each pair of neighbours covers the same area
 * with better shapes. Run lists the slivers, enters the sides of all triangles in a map and passes
 * over the list until a pass drops nothing. An index leaves the list once its triangle has been
 * shared or is thick enough through another flip. ShareWithNeighbour overwrites two triangles in
 * place, so count and indices stay valid, and it must keep the map in step.
 */
#include "geometry/utilities/RemoveSlivers.h"

#include "geometry/utilities/ExactTurn.h"

#include <algorithm>
#include <map>

namespace cadcam {
namespace {

using Point = EarClipper::Point;
using Triangle = EarClipper::Triangle;

class SliverRemover {
public:
    SliverRemover(const std::vector<Point>& points, std::vector<Triangle>& triangles, double tolerance)
        : mPoints(points), mTriangles(triangles), mTolerance(tolerance) {}

    void Run() {
        std::vector<std::size_t> slivers;
        for (std::size_t i = 0; i < mTriangles.size(); ++i)
            if (IsSliver(mTriangles[i])) slivers.push_back(i);
        if (slivers.empty()) return;
        for (std::size_t i = 0; i < mTriangles.size(); ++i) RegisterSides(i);
        // One may have to wait until its neighbour is none any more.
        while (std::erase_if(
            slivers, [this](std::size_t i) { return !IsSliver(mTriangles[i]) || ShareWithNeighbour(i); })) {
        }
    }

private:
    using Place =
        std::pair<double, double>; // corners of touching outlines have one place, but several indices
    Place GetPlace(std::uint32_t corner) const { return {mPoints[corner].x, mPoints[corner].y}; }
    double GetLength2(std::uint32_t a, std::uint32_t b) const {
        return SquaredDistance(mPoints[a], mPoints[b]);
    }

    // With the corner first that lies opposite the longest side.
    Triangle GetSorted(Triangle triangle) const {
        // These names refer into the array, so after a rotation they read the new corners.
        // Rotating, unlike swapping, keeps the direction of turn, and two steps are enough to
        // bring any side to the back.
        auto& [a, b, c] = triangle;
        for (int i = 0; i < 2 && GetLength2(b, c) < std::max(GetLength2(a, b), GetLength2(c, a)); ++i)
            std::rotate(triangle.begin(), triangle.begin() + 1, triangle.end());
        return triangle;
    }
    int GetTurn(const Triangle& triangle) const {
        return GetExactTurn(mPoints[triangle[0]], mPoints[triangle[1]], mPoints[triangle[2]]);
    }
    double GetLongestSide(const Triangle& triangle) const {
        const auto [a, b, c] = GetSorted(triangle);
        return std::sqrt(GetLength2(b, c));
    }
    bool IsSliver(const Triangle& triangle) const {
        const auto [a, b, c] = triangle;
        const double area2 = Cross(mPoints[b] - mPoints[a], mPoints[c] - mPoints[a]);
        // Twice the area is the longest side times the height on it, so this compares the height
        // with the tolerance: for a side of 10 and a tolerance of 0.01, area2 must exceed 0.1.
        // Clockwise triangles and values that are not numbers count as slivers too.
        return !(area2 > mTolerance * GetLongestSide(triangle));
    }

    void RegisterSides(std::size_t index) {
        for (int i = 0; i < 3; ++i)
            mTriangleAtSide[{GetPlace(mTriangles[index][i]), GetPlace(mTriangles[index][(i + 1) % 3])}] =
                index;
    }

    bool ShareWithNeighbour(std::size_t index) {
        const auto [tip, start, end] = GetSorted(mTriangles[index]);
        // Neighbours that turn the same way run along their common side in opposite directions,
        // hence end before start. A side on the outer border has no entry, and the sliver stays.
        const auto side = mTriangleAtSide.find({GetPlace(end), GetPlace(start)});
        if (side == mTriangleAtSide.end()) return false;
        const std::size_t neighbour = side->second;
        const Triangle& other = mTriangles[neighbour];
        const auto opposite =
            std::find_if(other.begin(), other.end(), [&, ends = std::pair(start, end)](std::uint32_t corner) {
                return GetPlace(corner) != GetPlace(ends.first) && GetPlace(corner) != GetPlace(ends.second);
            });
        // With the same place for both tips, the new diagonal would have no length.
        if (opposite == other.end() || GetPlace(*opposite) == GetPlace(tip)) return false;
        const Triangle first{tip, start, *opposite}, second{tip, *opposite, end};
        // Two slivers back to back become shorter ones, which have other neighbours.
        const bool areShorter =
            IsSliver(other) && GetLongestSide(first) + GetLongestSide(second) <
                                   GetLongestSide(mTriangles[index]) + GetLongestSide(other);
        if ((IsSliver(first) || IsSliver(second)) && !areShorter) return false;
        // Both halves must turn left, or the four corners are not convex and the new triangles
        // would overlap or lie outside. The exact sign matters because these areas can be close to
        // zero.
        if (GetTurn(first) <= 0 || GetTurn(second) <= 0) return false;
        // Only the old diagonal goes. The four outer sides are entered again below with their new
        // owners.
        mTriangleAtSide.erase({GetPlace(start), GetPlace(end)});
        mTriangleAtSide.erase({GetPlace(end), GetPlace(start)});
        // The reference other points into this vector, so it must not be read as the old neighbour
        // after these assignments.
        mTriangles[index] = first;
        mTriangles[neighbour] = second;
        RegisterSides(index);
        RegisterSides(neighbour);
        return true;
    }

    const std::vector<Point>& mPoints;
    std::vector<Triangle>& mTriangles;
    const double mTolerance;
    std::map<std::pair<Place, Place>, std::size_t> mTriangleAtSide; // which runs along it in that direction
};

} // namespace

void RemoveSlivers(const std::vector<Point>& points, std::vector<Triangle>& triangles, double tolerance) {
    SliverRemover(points, triangles, tolerance).Run();
}

} // namespace cadcam
