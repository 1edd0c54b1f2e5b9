/*
 * Turns closed outlines with holes into triangles and, for a mesh, lifts them onto a plane of the
 * axes. EarClipPolygon puts all points into one list, describes outline and holes as rings of
 * indices into it, clips ears, tries again with shared corners if that fails, and finally removes
 * slivers. The indices keep to the order of the polylines and their points throughout, and
 * TriangulatePolyLines builds its 3d points in that same order.
 */
#include "geometry/contour/SignedArea.h"
#include "geometry/mesh/qxTMeshBuilder.h"
#include "geometry/polygon/ContourNesting.h"
#include "geometry/polygon/ShareCorners.h"
#include "geometry/utilities/EarClipper.h"
#include "geometry/utilities/RemoveSlivers.h"
#include "geometry/utilities/WMAdapter.h"
#include "geometry/utilities/qxWMException.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numeric>

namespace cadcam::WMAdapter {
namespace {

using Point = EarClipper::Point;
using Rings = std::vector<EarClipper::Ring>;

template<class T> bool IsDegenerate(const qx2dPolyLine<T>& polyLine) {
    if (polyLine.GetPoints().size() < 3 || GetPolygonSignedArea(polyLine) == 0) return true;
    const qxTPoint2d<T> size = polyLine.GetBoundingBox().GetSize();
    // An outline no wider or no higher than Eps counts as a line, even if its area is not exactly
    // 0.
    return std::min(size.x, size.y) <= qxTraits<T>::Eps;
}

template<class T> std::vector<Point> CollectPoints(const std::vector<qx2dPolyLine<T>>& polyLines) {
    std::vector<Point> points;
    for (const qx2dPolyLine<T>& polyLine : polyLines)
        for (const qxTPoint2d<T>& point : polyLine.GetPoints()) points.emplace_back(point.x, point.y);
    return points;
}

// The outline runs counter-clockwise, and the holes clockwise. Holes without area are left out.
template<class T> Rings CollectRings(const std::vector<qx2dPolyLine<T>>& polyLines) {
    Rings rings;
    std::uint32_t first = 0;
    for (const qx2dPolyLine<T>& polyLine : polyLines) {
        const auto count = std::uint32_t(polyLine.GetPoints().size());
        if (!IsDegenerate(polyLine)) {
            // The last point is left out, as it repeats the first one of a closed polyline.
            EarClipper::Ring ring(count - 1);
            std::iota(ring.begin(), ring.end(), first);
            // The list is empty only for the outline, because EarClipPolygon returns early when
            // the first polyline is degenerate. Otherwise a hole would take its place and
            // direction.
            if ((GetPolygonSignedArea(polyLine) > 0) != rings.empty()) std::reverse(ring.begin(), ring.end());
            rings.push_back(std::move(ring));
        }
        // Skipped polylines count as well, since their points are in the list. After polylines of
        // 5 and 4 points, the third starts at 9 whether or not the second was used.
        first += count;
    }
    return rings;
}

// Rings that touch within the tolerance get the same corners there.
Rings ShareCorners(const std::vector<Point>& points, const Rings& rings, double tolerance) {
    // Sized at once, because the pointers collected below would dangle if the vector grew.
    std::vector<qxClosedRing> outlines(rings.size());
    std::vector<qxClosedRing*> all;
    for (std::size_t i = 0; i < rings.size(); ++i) {
        for (const std::uint32_t point : rings[i]) outlines[i].push_back(points[point]);
        outlines[i].push_back(outlines[i].front());
        all.push_back(&outlines[i]);
    }
    cadcam::ShareCorners(all, tolerance);

    std::map<std::pair<double, double>, std::uint32_t> indices;
    // Of points at the same place, the first index wins, so rings that touch there get the same
    // corner.
    for (std::uint32_t i = 0; i < points.size(); ++i) indices.try_emplace({points[i].x, points[i].y}, i);
    Rings shared;
    for (const qxClosedRing& outline : outlines) {
        EarClipper::Ring& ring = shared.emplace_back();
        // The lookup throws for a place that is not in the list, so sharing may only reuse
        // existing corners and not create new ones.
        for (const Point& corner : outline) ring.push_back(indices.at({corner.x, corner.y}));
        ring.pop_back(); // repeats the first one
    }
    return shared;
}

// The value k fills the axis across the plane: (2, 3) with k = 7 becomes (2, 7, 3) in XZ.
template<class T> qxTPoint3d<T> ToPoint3d(const qxTPoint2d<T>& p, T k, std::int32_t planeMode) {
    return planeMode == qxPlaneXY   ? qxTPoint3d<T>(p.x, p.y, k)
           : planeMode == qxPlaneXZ ? qxTPoint3d<T>(p.x, k, p.y)
                                    : qxTPoint3d<T>(k, p.x, p.y);
}

} // namespace

template<class T>
std::vector<std::array<std::uint32_t, 3>> EarClipPolygon(const std::vector<qx2dPolyLine<T>>& polyLines) {
    std::vector<EarClipper::Triangle> triangles;
    if (polyLines.empty() || IsDegenerate(polyLines.front())) return triangles;
    const std::vector<Point> points = CollectPoints(polyLines);
    if (!std::all_of(points.begin(), points.end(),
                     [](const Point& point) { return std::isfinite(point.x) && std::isfinite(point.y); }))
        throw qxWMException(qxWMException::TriangulationError);
    Rings rings = CollectRings(polyLines);
    // Starting at 1 keeps the tolerance from shrinking below 10 Eps for small shapes.
    double scale = 1;
    for (const Point& point : points) scale = std::max({scale, std::abs(point.x), std::abs(point.y)});
    // Eps is that of T, not of double: coordinates that came from float keep their coarser
    // rounding after conversion.
    const double rounding = 10 * qxTraits<T>::Eps * scale;
    if (!EarClipper(points, rings).Clip(triangles)) {
        // Corners on slanted sides never lie exactly there.
        triangles.clear();
        rings = ShareCorners(points, rings, rounding);
        if (!EarClipper(points, rings).Clip(triangles))
            throw qxWMException(qxWMException::TriangulationError);
    }
    RemoveSlivers(points, triangles, rounding);
    return triangles;
}

template<class T>
void TriangulatePolyLines(misc::qxAutoPointer<qxTMesh<T>>& mesh,
                          const std::vector<qx2dPolyLine<T>>& polyLines, const T& k, std::int32_t units,
                          const bool& flip, std::int32_t planeMode) {
    // Created before the plane is checked, so an unknown plane mode leaves an empty mesh and not
    // the previous one.
    mesh = misc::MakeAuto<qxTMesh<T>>(units);
    if (planeMode < qxPlaneXY || planeMode > qxPlaneYZ) return;
    qxTMeshBuilder<T> builder(qxTraits<T>::Eps);
    std::vector<qxContourIndices> inclusionNumbers;
    auto polygons = qx2dContourUtils::CreatePolygonsWithHoles(polyLines, 2, inclusionNumbers);
    for (std::size_t i = 0; i < polygons.size(); ++i) {
        const qxContourIndices& numbers = inclusionNumbers[i];
        // The polyline numbered 0 is the outline, and each polygon must have one. It is swapped to
        // the front, where EarClipPolygon looks for it, before the points are collected, or the
        // indices would not match.
        const auto outline = std::find(numbers.begin(), numbers.end(), 0) - numbers.begin();
        std::swap(polygons[i].front(), polygons[i][std::size_t(outline)]);
        std::vector<qxTPoint3d<T>> points;
        for (const qx2dPolyLine<T>& polyLine : polygons[i])
            for (const qxTPoint2d<T>& point : polyLine.GetPoints())
                points.push_back(ToPoint3d(point, k, planeMode));
        for (const auto& [first, second, third] : EarClipPolygon(polygons[i])) {
            const auto &a = points[first], &b = points[flip ? third : second],
                       &c = points[flip ? second : third];
            // The normal comes from the corners as already ordered, so flip turns it too. In XY,
            // (0, 0), (1, 0), (0, 1) gives +z, and flipped -z.
            builder.AddTriangle(a, b, c, Cross(c - b, a - b));
        }
    }
    mesh->AssignWeldingPoints(builder);
}

#define QX_PRECISION(T)                                                                                      \
    template std::vector<std::array<std::uint32_t, 3>> EarClipPolygon(const std::vector<qx2dPolyLine<T>>&);  \
    template void TriangulatePolyLines(misc::qxAutoPointer<qxTMesh<T>>&,                                     \
                                       const std::vector<qx2dPolyLine<T>>&, const T&, std::int32_t,          \
                                       const bool&, std::int32_t);
QX_PRECISION(float)
QX_PRECISION(double)

} // namespace cadcam::WMAdapter
