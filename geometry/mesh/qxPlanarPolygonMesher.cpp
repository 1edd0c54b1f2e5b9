#include "geometry/mesh/qxPlanarPolygonMesher.h"

#include "geometry/contour/SignedArea.h"
#include "geometry/contour/qx2dSelfIntersectionChecker.h"
#include "geometry/contour/qxMinSquaredDistance.h"
#include "geometry/core/qxGeometryUtils.h"
#include "geometry/mesh/ComputeFaceNormals.h"
#include "geometry/mesh/FlatRegion.h"
#include "geometry/reduction/DouglasPeuckerReduce.h"
#include "geometry/utilities/WMAdapter.h"

#include <algorithm>
#include <limits>
#include <map>
#include <numeric>
#include <optional>
#include <tuple>

namespace cadcam {
namespace {

template<class T> using Outlines = std::vector<qx2dPolyLine<T>>;

double GetMillimetre(std::int32_t units) {
    return units == measures::qxInch ? measures::GetMetricToInchFactor() : 1;
}

// A frame in the plane of the points, computed in double: float would hardly find its own points there. Its
// normal doesn't point downwards.
template<class T> class Plane {
public:
    Plane(const std::vector<qxTPoint3d<T>>& points, T tolerance) {
        const auto toTuple = [](const auto& p) { return std::tie(p.x, p.y, p.z); };
        mOrigin = Space(*std::min_element(points.begin(), points.end(), [&](const auto& a, const auto& b) {
            return toTuple(a) < toTuple(b);
        }));
        const Space far = FindFarthest(points, [&](const Space&p) { return SquaredDistance(p, mOrigin); }),
                    aside = FindFarthest(points, [&](const Space&p) {
                        return qxMinSquaredDistance::SquaredDistancePointToSegment(p, mOrigin, far);
                    });
        mNormal = Cross(far - mOrigin, aside - mOrigin).GetNormalized();
        mX = (far - mOrigin).GetNormalized();
        mY = Cross(mNormal, mX);
        if (mNormal.z < 0) {
            std::swap(mX, mY);
            mNormal *= -1;
        }
        double scale = 0;
        for (const auto& point : points)
            scale = std::max(scale, double(qxGeometryUtils::LargestCoordinate(point)));
        // Coordinates of points in a slanted plane are rounded.
        constexpr double rounding = 8 * std::numeric_limits<T>::epsilon();
        mTolerance = tolerance + rounding * scale;
    }

    qxTPoint2d<T> Project(const qxTPoint3d<T>& point) const {
        const Space offset = Space(point) - mOrigin;
        if (!(std::abs(Dot(offset, mNormal)) <= mTolerance))
            throw misc::qxException(0, u"Given points are not in one plane.");
        return {T(Dot(offset, mX) + GetReach(mX)), T(Dot(offset, mY) + GetReach(mY))};
    }

private:
    using Space = qxTPoint3d<double>;

    // The first of several.
    template<class Measure>
    static Space FindFarthest(const std::vector<qxTPoint3d<T>>& points, const Measure& measure) {
        return Space(*std::max_element(points.begin(), points.end(), [&](const auto& a, const auto& b) {
            return measure(Space(a)) < measure(Space(b));
        }));
    }

    // Where the origin lies along an axis. Coordinates there are as large as those that they are made of, so
    // that tolerances in proportion to them cover what was rounded.
    double GetReach(const Space& axis) const {
        return std::abs(axis.x * mOrigin.x) + std::abs(axis.y * mOrigin.y) + std::abs(axis.z * mOrigin.z);
    }

    Space mOrigin, mX, mY, mNormal;
    double mTolerance;
};

template<class T> void CheckOutline(const qx2dPolyLine<T>& outline) {
    if (qx2dSelfIntersectionChecker::HasSelfIntersections(outline))
        throw misc::qxException(0, u"Given points do not form a self-intersection free polygon.");
}

// Closes an outline without corners that repeat the one before, and tells which ones stay.
template<class T> std::vector<std::size_t> FindCorners(const std::vector<qxTPoint2d<T>>& points) {
    std::vector<std::size_t> corners;
    const auto isRepeated = [&](std::size_t a, std::size_t b) {
        return SquaredDistance(points[a], points[b]) <= qxTraits<T>::Eps2;
    };
    for (std::size_t i = 0; i < points.size(); ++i)
        if (corners.empty() || !isRepeated(corners.back(), i)) corners.push_back(i);
    while (corners.size() > 1 && isRepeated(corners.front(), corners.back())) corners.pop_back();
    if (corners.size() < 2) throw qxcadcamException(2216);
    corners.push_back(corners.front());
    return corners;
}

// Outlines in their plane, and where their corners came from.
template<class T> struct FlatOutlines {
    Outlines<T> outlines;
    std::map<std::pair<T, T>, qxTPoint3d<T>> origins;
};

template<class T>
FlatOutlines<T> PrepareContours(const std::vector<std::vector<qxTPoint3d<T>>>& contours, T tolerance,
                                std::int32_t units) {
    const T negligible = T(0.01 * GetMillimetre(units));
    std::vector<qxTPoint3d<T>> all;
    for (const auto& contour : contours) all.insert(all.end(), contour.begin(), contour.end());
    FlatOutlines<T> flat;
    if (all.empty()) return flat;
    const Plane<T> plane(all, tolerance);
    Outlines<T> complete;
    for (const auto& contour : contours) {
        if (contour.empty()) throw qxcadcamException(2190);
        std::vector<qxTPoint2d<T>> projected, corners;
        for (const auto& point : contour) projected.push_back(plane.Project(point));
        for (const std::size_t i : FindCorners(projected)) {
            corners.push_back(projected[i]);
            flat.origins.try_emplace({projected[i].x, projected[i].y}, contour[i]);
        }
        const qx2dPolyLine<T>& outline = complete.emplace_back(corners);
        CheckOutline(outline);
        const auto reduced = DouglasPeuckerReduce(outline, negligible);
        const bool isSound = reduced.GetPoints().size() > 3 && reduced.IsClosed() &&
                             !qx2dSelfIntersectionChecker::HasSelfIntersections(reduced);
        flat.outlines.push_back(isSound ? reduced : outline);
    }
    if (qx2dSelfIntersectionChecker::HasSelfIntersections(flat.outlines))
        flat.outlines = complete; // neighbours may have lost their gap, or the corner where they touch
    return flat;
}

template<class T> class MeshAssembler {
public:
    using Mesh = qxTMesh<T>;
    using Point = qxTPoint3d<T>;
    using Corner = std::pair<std::uint64_t, std::int64_t>; // indices of a point and of its normal, or -1

    // Triangles up to a negligible area, in square millimetres, are left out.
    MeshAssembler(const std::vector<Point>& points, std::int32_t units, double negligible = 1e-6)
        : mPoints(points), mUnits(units),
          mNegligibleArea(negligible * GetMillimetre(units) * GetMillimetre(units)) {}

    bool HasArea(std::uint64_t a, std::uint64_t b, std::uint64_t c) const {
        const Point& p = mPoints[a];
        return Cross(mPoints[b] - p, mPoints[c] - p).Length() > mNegligibleArea;
    }
    void AddTriangle(const Corner& a, const Corner& b, const Corner& c) {
        if (!HasArea(a.first, b.first, c.first)) return;
        typename Mesh::Triangle triangle;
        int i = 0;
        for (const Corner& corner : {a, b, c}) {
            triangle.point[i] = std::uint32_t(corner.first);
            triangle.normal[i++] = std::int32_t(corner.second);
        }
        mTriangles.push_back(triangle);
    }
    void AddTriangle(std::uint64_t a, std::uint64_t b, std::uint64_t c) {
        AddTriangle(Corner(a, -1), Corner(b, -1), Corner(c, -1));
    }

    misc::qxAutoPointer<Mesh> Finish(const std::vector<Point>& normals) const {
        auto mesh = misc::MakeAuto<Mesh>(mPoints, normals, mTriangles, mUnits);
        ComputeFaceNormals(*mesh);
        return mesh;
    }

private:
    const std::vector<Point>& mPoints;
    std::int32_t mUnits;
    double mNegligibleArea;
    typename Mesh::Triangles mTriangles;
};

template<class Values> void CheckIndex(const Values& values, std::uint64_t index) {
    if (index >= values.size()) throw misc::qxIdxRangeException<std::uint64_t>(values.size() - 1, index);
}

// Up to the highest index.
template<class Values> Values GetUsed(const Values& values, const std::vector<std::uint64_t>& indices) {
    if (indices.empty()) return {};
    const std::uint64_t highest = *std::max_element(indices.begin(), indices.end());
    CheckIndex(values, highest);
    return Values(values.begin(), values.begin() + std::ptrdiff_t(highest) + 1);
}

// The corners of each outline of one polygon, counted through those of all polygons. The last one is the
// first.
using PolygonCorners = std::vector<std::vector<std::uint64_t>>;

std::vector<PolygonCorners> ReadPolygons(const std::vector<std::uint64_t>& outlineCounts,
                                         const std::vector<std::uint64_t>& cornerCounts,
                                         std::uint64_t available) {
    std::vector<PolygonCorners> polygons;
    std::uint64_t outline = 0, corner = 0;
    for (const std::uint64_t outlineCount : outlineCounts) {
        PolygonCorners& polygon = polygons.emplace_back();
        for (std::uint64_t i = 0; i < outlineCount; ++i, ++outline) {
            CheckIndex(cornerCounts, outline);
            const std::uint64_t count = cornerCounts[outline];
            if (count < 3) throw qxcadcamException(2216);
            if (count > available - corner)
                throw misc::qxIdxRangeException<std::uint64_t>(available - 1, corner + count - 1);
            std::vector<std::uint64_t>& corners = polygon.emplace_back(count + 1);
            std::iota(corners.begin(), corners.end(), corner);
            corners.back() = corner;
            corner += count;
        }
    }
    return polygons;
}

} // namespace

template<class T>
auto qxPlanarPolygonMesher<T>::CreateMeshFromPlanarContours(const std::vector<Points>& outlines,
                                                            const Point& direction, T offset, T tolerance,
                                                            std::int32_t units) -> MeshPtr {
    const FlatOutlines<T> flat = PrepareContours(outlines, tolerance, units);
    const FlatRegion<T> region = TriangulateRegion(flat.outlines);
    Points points;
    for (const auto& corner : region.corners)
        points.push_back(flat.origins.at({corner.x, corner.y}) + direction * offset);
    MeshAssembler<T> assembler(points, units);
    for (const auto& [a, b, c] : region.triangles) assembler.AddTriangle(a, b, c);
    return assembler.Finish({direction});
}

template<class T>
auto qxPlanarPolygonMesher<T>::CreateExtrudedMeshFromContours(const std::vector<Points>& outlines,
                                                              const Point& direction, T offsetTop,
                                                              T offsetBottom, T tolerance, std::int32_t units)
    -> MeshPtr {
    const FlatOutlines<T> flat = PrepareContours(outlines, tolerance, units);
    const FlatRegion<T> region = TriangulateRegion(flat.outlines);
    Points points;
    for (const T offset : {offsetBottom, offsetTop})
        for (const auto& corner : region.corners)
            points.push_back(flat.origins.at({corner.x, corner.y}) + direction * offset);
    MeshAssembler<T> assembler(points, units, 0); // without its smallest faces a solid would be open
    const auto hasArea = [&](const FlatRegionTriangle& triangle) {
        return assembler.HasArea(triangle[0], triangle[1], triangle[2]);
    };
    const auto cornerCount = std::uint32_t(region.corners.size());
    for (const auto& [a, b, c] : ExtrudeTriangles(region.triangles, cornerCount, hasArea))
        assembler.AddTriangle(a, b, c);
    return assembler.Finish({direction});
}

template<class T>
auto qxPlanarPolygonMesher<T>::CreateMeshFromPolygons(const Indices& outlineCounts,
                                                      const Indices& cornerCounts,
                                                      const Indices& pointIndices, const Points& points,
                                                      const Indices& normalIndices, const Points& normals,
                                                      std::int32_t units) -> MeshPtr {
    const Points usedPoints = GetUsed(points, pointIndices), usedNormals = GetUsed(normals, normalIndices);
    const std::uint64_t cornerCount =
        normalIndices.empty() ? pointIndices.size() : std::min(pointIndices.size(), normalIndices.size());
    MeshAssembler<T> assembler(usedPoints, units);
    const auto addTriangle = [&](std::uint64_t a, std::uint64_t b, std::uint64_t c) {
        const auto getCorner = [&](std::uint64_t corner) {
            return std::pair(pointIndices[corner],
                             normalIndices.empty() ? -1 : std::int64_t(normalIndices[corner]));
        };
        assembler.AddTriangle(getCorner(a), getCorner(b), getCorner(c));
    };
    std::optional<Plane<T>> plane;
    for (const PolygonCorners& polygon : ReadPolygons(outlineCounts, cornerCounts, cornerCount)) {
        if (polygon.size() == 1 && polygon[0].size() == 4) {
            addTriangle(polygon[0][0], polygon[0][1], polygon[0][2]);
            continue;
        }
        if (polygon.empty()) continue;
        if (!plane) {
            Points all;
            for (const auto& outline : polygon)
                for (const std::uint64_t corner : outline) all.push_back(points[pointIndices[corner]]);
            plane.emplace(all, qxTraits<T>::Eps);
        }
        std::vector<std::uint64_t> corners;
        Outlines<T> outlines;
        for (const auto& outline : polygon) {
            std::vector<qxTPoint2d<T>> projected, flat;
            for (const std::uint64_t corner : outline)
                projected.push_back(plane->Project(points[pointIndices[corner]]));
            for (const std::size_t i : FindCorners(projected)) {
                flat.push_back(projected[i]);
                corners.push_back(outline[i]);
            }
            CheckOutline(outlines.emplace_back(flat));
        }
        const bool isClockwise = GetPolygonSignedArea(outlines[0]) < 0;
        for (const auto& [a, b, c] : WMAdapter::EarClipPolygon(outlines))
            addTriangle(corners[a], corners[isClockwise ? c : b], corners[isClockwise ? b : c]);
    }
    return assembler.Finish(usedNormals);
}

template struct qxPlanarPolygonMesher<float>;
template struct qxPlanarPolygonMesher<double>;

} // namespace cadcam
