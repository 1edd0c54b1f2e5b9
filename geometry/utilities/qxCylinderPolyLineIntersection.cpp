/*
 * Builds the mesh of a solid that has a polyline in the (u, v) plane as its outline and is bounded
 * above and below by a round surface along u and its mirror image, both cut off at given heights.
 * In the mesh x is u, y is the height and z is v. The constructor triangulates the outline, cuts
 * the triangles at common levels of v and gives the pieces to a mesher, which spans both surfaces
 * and adds the side walls. Thickening and thinning afterwards move the finished points up or down.
 */
#include "geometry/utilities/qxCylinderPolyLineIntersection.h"

#include "geometry/contour/ArcChords.h"
#include "geometry/mesh/qxWriteSTL.h"
#include "geometry/utilities/WMAdapter.h"
#include "geometry/utilities/qxWMException.h"
#include "misc/src/NumberText.h"

#include <algorithm>
#include <map>
#include <numbers>
#include <set>

namespace intersect {
namespace {

using Point = qxTPoint2d<double>; // (u, v)
using Polygon = std::vector<Point>;

// Compares exactly. Two corners are the same if their coordinates match to the last bit, so cells
// that share a corner must have computed it the same way.
struct ByCoordinates {
    bool operator()(const Point& a, const Point& b) const { return std::tie(a.x, a.y) < std::tie(b.x, b.y); }
};

// The heights between which the solid lies depend on v only.
class Surfaces {
public:
    Surfaces(const qx2dBoundingBox<double>& profile, double tolerance, double radius, double height1,
             double height2)
        : mLowest(std::min(height1, height2)), mHighest(std::max(height1, height2)) {
        const double reach = std::max(std::abs(profile.min.y), std::abs(profile.max.y));
        radius = std::abs(radius);
        // With a reach of 10 and a tolerance of 0.1 a radius of 9.8 throws, while 9.95 is raised
        // to 10. A radius of 0 asks for the smallest possible one, the reach itself.
        if (radius > 0 && radius <= reach - tolerance)
            throw qxCylinderPolyLineIntersection::RadiusException(reach, radius);
        mRadius = std::max(radius, reach);
        // Sinks the round surface so that its crest at v = 0 is as high as the reach, whatever the
        // radius. Radius 13 and reach 5 lower it by 8: the height is 5 at v = 0 and 12 - 8 = 4 at
        // v = 5.
        mLowered = mRadius - reach;
    }

    double GetRadius() const { return mRadius; }
    double GetUpper(double v) const { return std::min(GetHeight(v), mHighest); }
    double GetLower(double v) const { return std::max(-GetHeight(v), mLowest); }
    // The largest v at which the round surface is so high, or a negative number when it is lower everywhere.
    double GetReachAt(double height) const {
        // The inverse of GetHeight: with radius 13 lowered by 8, height 4 gives z = 12 and v = 5.
        // Heights below 0 count as 0, where the round surface meets its mirror image.
        const double z = std::max(height, 0.0) + mLowered;
        return z < mRadius ? std::sqrt((mRadius - z) * (mRadius + z)) : -1;
    }
    // Beyond it the round surfaces don't come into the range of heights.
    double GetReach() const { return GetReachAt(std::max(mLowest, -mHighest)); }

    // Where the surfaces bend, and as many places between that the chords stay within the tolerance.
    std::vector<double> GetLevels(double tolerance, double lowest, double highest) const {
        constexpr double largestStep = 3, smallestStep = 0.01; // degrees
        const double step = cadcam::GetArcSegmentStepAngle(tolerance, mRadius) * qxTraits<double>::RadToDeg;
        if (step > 90) throw qxCylinderPolyLineIntersection::StepSizeException();
        // The half circle gets between 60 and 18000 steps, however coarse or fine the tolerance
        // is.
        const int count = int(std::ceil(180 / std::clamp(step, smallestStep, largestStep)));
        std::vector<double> levels{lowest, highest};
        // The steps are even in angle, not in v, so the levels crowd towards the rims, where the
        // surface is steep.
        for (int i = 0; i <= count; ++i)
            levels.push_back(mRadius * std::sin((double(i) / count - 0.5) * std::numbers::pi));
        // Where a flat part meets the round one there has to be a level, or a chord would cut
        // across the bend.
        for (const double reach : {GetReachAt(mHighest), GetReachAt(-mLowest)})
            if (reach >= 0) levels.insert(levels.end(), {reach, -reach});
        // The two limits themselves pass this test, so after sorting they are the first and the
        // last level.
        std::erase_if(levels, [=](double v) { return v < lowest || v > highest; });
        std::sort(levels.begin(), levels.end());
        levels.erase(std::unique(levels.begin(), levels.end()), levels.end());
        return levels;
    }

private:
    double GetHeight(double v) const {
        // Rounding can put v slightly beyond the radius, and without the maximum the root would
        // then be NaN.
        return std::sqrt(std::max(0.0, (mRadius - v) * (mRadius + v))) - mLowered;
    }

    double mLowest, mHighest, mRadius, mLowered;
};

// The same for both directions of the edge, so that neighbours share the point.
Point CrossLevel(Point a, Point b, double level) {
    if (ByCoordinates()(b, a)) std::swap(a, b);
    // The edge must not be level, which Clip ensures by asking just for edges with ends strictly
    // on both sides. From (0, 0) to (4, 2) level 1 is crossed at (2, 1).
    return {a.x + (level - a.y) / (b.y - a.y) * (b.x - a.x), level};
}

// The part of a convex polygon on one side of a level.
Polygon Clip(const Polygon& polygon, double level, double side) {
    Polygon kept;
    for (std::size_t i = 0; i < polygon.size(); ++i) {
        const Point &a = polygon[i], &b = polygon[(i + 1) % polygon.size()];
        const double ofA = side * (a.y - level), ofB = side * (b.y - level);
        // Corners exactly on the level belong to both sides and aren't crossings. Cut at level 1
        // with side 1, the triangle (0, 0), (4, 0), (0, 2) leaves (2, 1), (0, 2), (0, 1), in the
        // same sense of rotation.
        if (ofA >= 0) kept.push_back(a);
        if ((ofA > 0 && ofB < 0) || (ofA < 0 && ofB > 0)) kept.push_back(CrossLevel(a, b, level));
    }
    return kept;
}

// Builds both surfaces over convex cells that share their corners, and walls where cells have no neighbour.
class Mesher {
public:
    explicit Mesher(const Surfaces& surfaces) : mSurfaces(surfaces) {}

    void AddCell(const Polygon& counterClockwise) {
        // A polygon that merely touches a level leaves one or two corners after clipping, which
        // make no cell.
        if (counterClockwise.size() < 3) return;
        for (std::size_t i = 2; i < counterClockwise.size(); ++i) {
            const Ends a = GetEnds(counterClockwise[0]), b = GetEnds(counterClockwise[i - 1]),
                       c = GetEnds(counterClockwise[i]);
            // The cell is split into a fan around its first corner. The lower triangles keep the
            // order and face down, the upper ones reverse it and face up, so both look out of the
            // solid.
            AddTriangle(a.lower, b.lower, c.lower);
            AddTriangle(a.upper, c.upper, b.upper);
        }
        for (std::size_t i = 0; i < counterClockwise.size(); ++i) {
            const Point &a = counterClockwise[i], &b = counterClockwise[(i + 1) % counterClockwise.size()];
            // A neighbour runs through the shared edge the other way, so the second cell cancels
            // the entry of the first. What remains at the end is the rim. This needs the same
            // sense of rotation for the cells.
            if (!mOpenEdges.erase({b, a})) mOpenEdges.insert({a, b});
        }
    }

    // To be called once, after the last cell, since an earlier call would put walls on edges that
    // still get a neighbour. Each wall has two triangles facing outwards; where the surfaces meet,
    // AddTriangle drops those that collapse.
    misc::qxAutoPointer<qxTMesh<double>> Finish() {
        for (const auto& [start, end] : mOpenEdges) {
            const Ends a = GetEnds(start), b = GetEnds(end);
            AddTriangle(a.lower, a.upper, b.upper);
            AddTriangle(b.lower, a.lower, b.upper);
        }
        return misc::MakeAuto<qxTMesh<double>>(mPoints, mTriangles, measures::qxMetric);
    }

private:
    struct Ends {
        std::uint32_t lower, upper; // one point where the surfaces meet
    };
    struct ByPoints {
        using Edge = std::pair<Point, Point>;
        bool operator()(const Edge& a, const Edge& b) const {
            return std::tie(a.first.x, a.first.y, a.second.x, a.second.y) <
                   std::tie(b.first.x, b.first.y, b.second.x, b.second.y);
        }
    };

    Ends GetEnds(const Point& point) {
        // Each (u, v) position is entered once, so cells and walls that meet there share the mesh
        // points.
        const auto [position, isNew] = mEnds.try_emplace(point);
        Ends& ends = position->second;
        if (isNew) {
            constexpr double nothing = 1e-12;
            const double lower = mSurfaces.GetLower(point.y), upper = mSurfaces.GetUpper(point.y);
            ends.lower = ends.upper = std::uint32_t(mPoints.size());
            mPoints.emplace_back(point.x, lower, point.y);
            if (upper - lower > nothing) {
                ends.upper = ends.lower + 1;
                mPoints.emplace_back(point.x, upper, point.y);
            }
        }
        return ends;
    }

    void AddTriangle(std::uint32_t a, std::uint32_t b, std::uint32_t c) {
        if (a == b || b == c || c == a) return;
        const auto normal = Cross(mPoints[b] - mPoints[a], mPoints[c] - mPoints[a]);
        mTriangles.push_back({{a, b, c}, {-1, -1, -1}, normal});
    }

    // Held by reference, so the surfaces must outlive the mesher.
    const Surfaces& mSurfaces;
    std::map<Point, Ends, ByCoordinates> mEnds;
    std::set<std::pair<Point, Point>, ByPoints> mOpenEdges;
    qxTMesh<double>::Points mPoints;
    qxTMesh<double>::Triangles mTriangles;
};

// As long as twice the triangle's area.
void UpdateFaceNormals(qxTMesh<double>& mesh) {
    const auto& points = std::as_const(mesh).GetPoints();
    for (auto& triangle : mesh.GetTriangles()) {
        const auto& start = points.at(triangle.point[0]);
        triangle.faceNormal =
            Cross(points.at(triangle.point[1]) - start, points.at(triangle.point[2]) - start);
    }
}

} // namespace

qxCylinderPolyLineIntersection::ToleranceException::ToleranceException()
    : qxRaisable(1, "Tolerance must be greater than 0.") {}

qxCylinderPolyLineIntersection::RadiusException::RadiusException(double smallest, double given)
    : qxRaisable(2, u"For this profile the radius must be at least " + misc::ToString(smallest) +
                        u" . You have inserted " + misc::ToString(given)) {}

qxCylinderPolyLineIntersection::StepSizeException::StepSizeException()
    : qxRaisable(3, "Impossible to subdivide the contour at least once. Please decrease tolerance.") {}

qxCylinderPolyLineIntersection::qxCylinderPolyLineIntersection(const qx2dPolyLine<double>& profile,
                                                               double chordTolerance, double radius,
                                                               double height1, double height2, double lowerV,
                                                               double upperV) {
    const double tolerance = std::abs(chordTolerance);
    if (tolerance == 0) throw ToleranceException();
    const auto triangles = cadcam::WMAdapter::EarClipPolygon<double>({profile});
    const qx2dBoundingBox<double>& box = profile.GetBoundingBox();
    const Surfaces surfaces(box, tolerance, radius, height1, height2);

    const double reach = surfaces.GetReach();
    // The signs of the limits don't matter: 3 and -3 both stand for v >= -3 as lowerV. With 4 as
    // upperV, a reach of 5 and a profile from -2 to 10, the range is -2 to 4.
    const double lowest = std::max({-std::abs(lowerV), -reach, box.min.y}),
                 highest = std::min({std::abs(upperV), reach, box.max.y});
    // A reach of -1, when the surfaces miss the heights entirely, also ends here, as lowest is
    // then at least 1 and highest at most -1.
    if (triangles.empty() || !(lowest < highest)) // nothing is left
        throw cadcam::qxWMException(cadcam::qxWMException::TriangulationError);
    const std::vector<double> levels = surfaces.GetLevels(tolerance, lowest, highest);
    Mesher mesher(surfaces);
    for (const auto& triangle : triangles) {
        Polygon rest;
        for (const std::uint32_t corner : triangle) rest.push_back(profile.GetPoints()[corner]);
        // Triangles are cut at the same levels in the same order, so that neighbours get identical
        // points on their common edge. Each pass splits off the strip below the next level, and
        // what lies above the last one is dropped.
        rest = Clip(rest, levels.front(), 1);
        for (std::size_t i = 1; i < levels.size() && !rest.empty(); ++i) {
            mesher.AddCell(Clip(rest, levels[i], -1));
            rest = Clip(rest, levels[i], 1);
        }
    }
    mResult = mesher.Finish();
}

qxCylinderPolyLineIntersection::~qxCylinderPolyLineIntersection() = default;

misc::qxAutoPointer<qxTMesh<double>> qxCylinderPolyLineIntersection::GetResultingMesh() const {
    return mResult;
}

void qxCylinderPolyLineIntersection::Thicken(double distance) {
    ThickenMesh(*mResult, distance);
    mThickened += std::abs(distance);
}

void qxCylinderPolyLineIntersection::Thin(double distance) {
    // No more can be taken away than was added, and a larger request is ignored without an error.
    // After thickening by 2, thinning by 3 does nothing, while thinning by 1.5 leaves 0.5.
    if (std::abs(distance) > mThickened) return;
    ThinMesh(*mResult, distance);
    mThickened -= std::abs(distance);
}

void qxCylinderPolyLineIntersection::ThickenMesh(qxTMesh<double>& mesh, double distance) {
    for (auto& point : mesh.GetPoints()) ThickenPoint(point, distance);
    UpdateFaceNormals(mesh);
}

void qxCylinderPolyLineIntersection::ThinMesh(qxTMesh<double>& mesh, double distance) {
    for (auto& point : mesh.GetPoints()) ThinPoint(point, distance);
    UpdateFaceNormals(mesh);
}

void qxCylinderPolyLineIntersection::ThickenPoint(qxTPoint3d<double>& point, double distance) {
    // Points at or above height 0 go up and the others down, so a solid on both sides of 0 grows
    // by twice the distance.
    MovePoint(point, distance, point.y >= 0);
}

void qxCylinderPolyLineIntersection::ThinPoint(qxTPoint3d<double>& point, double distance) {
    // The opposite of ThickenPoint: by 1, a point at 3 goes to 2 and one at -3 to -2. A point
    // closer to 0 than the distance would change sides, which the limit in Thin prevents.
    MovePoint(point, distance, point.y < 0);
}

void qxCylinderPolyLineIntersection::MovePoint(qxTPoint3d<double>& point, double distance, bool up) {
    point.y += up ? std::abs(distance) : -std::abs(distance);
}

void qxCylinderPolyLineIntersection::WriteResultingMeshToStl(const misc::qxstring& folder) const {
    // The folder is expected without a closing backslash, as one is put before the name.
    WriteMeshToStl(folder + u"\\qxvCPLIResultingMesh.stl", *mResult);
}

void qxCylinderPolyLineIntersection::WriteMeshToStl(const misc::qxstring& fileName,
                                                    const qxTMesh<double>& mesh) {
    cadcam::qxWriteSTL(misc::qxFileName(fileName), mesh, false, true, true);
}

} // namespace intersect
