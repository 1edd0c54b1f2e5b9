/*
 * Builds the triangle mesh of a solid swept from flat profiles along a straight direction, with an
 * offset applied to its sides and ends. The contours are flattened and then handled in double
 * precision, whatever T is. Each profile becomes polygons that are copied to a lower and an upper
 * end, and the walls and both caps are made from those same points. The pieces are merged into one
 * mesh at the end. The axis tells which coordinate takes the height. Axis 1 mirrors the outlines,
 * so walls and caps both change their direction for it.
 */
#include "tools/CreateExtrudedSolidMesh.h"

#include "geometry/contour/SignedArea.h"
#include "geometry/contour/qx2dArcMerger.h"
#include "geometry/contour/qx2dContourUtils.h"
#include "geometry/contour/qx2dGeometryPolygonizer.h"
#include "geometry/joining/MakeContourContinuous.h"
#include "geometry/mesh/MergeMeshes.h"
#include "geometry/mesh/qxMeshConverter.h"
#include "geometry/mesh/qxTMeshBuilder.h"
#include "geometry/offset/PrecisionOfContours.h"
#include "geometry/offset/qx2dContourOffsetterImpl.h"
#include "geometry/reduction/qxParallelSegmentsEliminator.h"
#include "geometry/utilities/WMAdapter.h"

namespace cadcam {

namespace {

using Contour = qx2dContour<double>;
using PolyLine = qx2dPolyLine<double>;
using Point = qxTPoint3d<double>;
using Mesh = qxTMesh<double>;
using Meshes = std::vector<misc::qxAutoPointer<Mesh>>;

constexpr double Tolerance = 1e-6;

// One end of a solid: its outlines where the sweep has brought them.
struct End {
    std::vector<PolyLine> outlines;
    double height;
};

// Hands back the caller's own vector without a copy, so that vector must outlive the use of the
// result. The overload for float returns a new one.
const std::vector<Contour>& ToDouble(const std::vector<Contour>& contours) {
    return contours;
}
std::vector<Contour> ToDouble(const std::vector<qx2dContour<float>>& contours) {
    return ToDoubleContours(contours);
}

// Outer outlines run counter-clockwise and holes, which growing can leave, clockwise.
std::vector<PolyLine> OffsetOutlines(const Contour& profile, double offset, double chordTolerance) {
    Contour outline(profile);
    if (!outline.IsClosed()) qx2dContourUtils::CloseRoundingGaps(outline);
    qxParallelSegmentsEliminator::Eliminate(outline, Tolerance, false);
    std::vector<PolyLine> outlines;
    for (const Contour& moved : qx2dContourOffsetterImpl::OffsetContoursOutside<double>({outline}, offset)) {
        const PolyLine chords = qx2dGeometryPolygonizer<double>::Polygonize(
            qx2dArcMerger::MergeArcs(moved, false), chordTolerance);
        PolyLine polygon;
        for (const auto& point : chords.GetPoints()) polygon.AddPointIfDistinct(point);
        // Fewer than three points enclose no area, so such an outline is left out. The test comes
        // before Close, so that a repeated first point cannot count as a corner.
        if (polygon.GetPoints().size() < 3) continue;
        polygon.Close();
        // A cap has no triangles at points on straight sides, so the walls may have none either.
        qxParallelSegmentsEliminator::Eliminate(polygon, Tolerance, false);
        outlines.push_back(std::move(polygon));
    }
    // A lone outline cannot be a hole, so a clockwise one, whose area is negative, is turned
    // round. Among several outlines the direction tells holes from outer ones and stays as it is.
    if (outlines.size() == 1 && GetPolygonSignedArea(outlines.front()) < 0) outlines.front().Reverse();
    return outlines;
}

// Works on a copy, so both ends have the same outlines with the same points in the same order.
// AddWalls relies on this when it pairs them by index.
End Move(const std::vector<PolyLine>& outlines, const qxTPoint2d<double>& shift, double height) {
    End end{outlines, height};
    for (PolyLine& outline : end.outlines)
        for (auto& point : outline.GetPoints()) point = point + shift;
    return end;
}

// With p = (1, 2) and a height of 5, axis 0 gives (1, 2, 5), axis 1 gives (1, 5, 2) and any other
// value gives (5, 1, 2).
Point MakeAxisPoint(const qxTPoint2d<double>& p, double height, std::int32_t axis) {
    return axis == 0   ? Point(p.x, p.y, height)
           : axis == 1 ? Point(p.x, height, p.y)
                       : Point(height, p.x, p.y);
}

void AddWalls(Meshes& pieces, const End& low, const End& high, std::int32_t axis, std::int32_t units) {
    qxTMeshBuilder<double> builder(qxTraits<double>::Eps);
    const auto add = [&](const Point& a, const Point& b, const Point& c) {
        // The normal follows the order of the corners and is not scaled to unit length here. For a
        // = (0, 0, 0), b = (1, 0, 0) and c = (1, 0, 1) it is (0, -1, 0), which points away from
        // the inside of a counter-clockwise outline.
        builder.AddTriangle(a, b, c, Cross(c - b, a - b));
    };
    for (std::size_t i = 0; i < low.outlines.size(); ++i) {
        const auto &bottom = low.outlines[i].GetPoints(), &top = high.outlines[i].GetPoints();
        // Each pair of successive points makes one wall, so the last wall, back to the first
        // point, depends on the polygon having been closed.
        for (std::size_t k = 1; k < bottom.size(); ++k) {
            // In the xz plane, outlines run the other way round their solid.
            const std::size_t from = axis == 1 ? k : k - 1, to = axis == 1 ? k - 1 : k;
            const Point a = MakeAxisPoint(bottom[from], low.height, axis),
                        b = MakeAxisPoint(bottom[to], low.height, axis),
                        c = MakeAxisPoint(top[to], high.height, axis),
                        d = MakeAxisPoint(top[from], high.height, axis);
            add(a, b, c);
            add(a, c, d);
        }
    }
    auto walls = misc::MakeAuto<Mesh>(units);
    walls->AssignWeldingPoints(builder);
    pieces.push_back(walls);
}

void AddCap(Meshes& pieces, const End& end, bool isUpper, std::int32_t axis, std::int32_t units) {
    auto cap = misc::MakeAuto<Mesh>(units);
    // The flag is true for the lower cap, but for the upper one on axis 1, because the xz plane
    // mirrors the outline.
    WMAdapter::TriangulatePolyLines(cap, end.outlines, end.height, units, isUpper == (axis == 1), axis);
    pieces.push_back(cap);
}

misc::qxAutoPointer<Mesh> CreateMesh(const std::vector<Contour>& profiles, double planeOffset,
                                     const Point& sweep, double offset, double chordTolerance,
                                     std::int32_t axis, std::int32_t units) {
    const bool isUpwards = sweep.z >= 0;
    // With the plane at 10, a sweep of -4 and an offset of 1, the ends lie at 5 and 11. An offset
    // of -3 would give 9 and 7, so both ends go to the middle, 8.
    double low = planeOffset + std::min(sweep.z, 0.0) - offset,
           high = planeOffset + std::max(sweep.z, 0.0) + offset;
    if (high < low) low = high = planeOffset + sweep.z / 2; // thinner than what was taken off

    Meshes pieces;
    for (const Contour& profile : profiles) {
        const std::vector<PolyLine> outlines = OffsetOutlines(profile, offset, chordTolerance);
        if (outlines.empty()) continue;
        const qxTPoint2d<double> shift(sweep.x, sweep.y), none(0, 0);
        // The sideways shift belongs to the far end of the sweep, which is the bottom when the
        // sweep goes down.
        const End bottom = Move(outlines, isUpwards ? none : shift, low),
                  top = Move(outlines, isUpwards ? shift : none, high);
        AddWalls(pieces, bottom, top, axis, units);
        AddCap(pieces, bottom, false, axis, units);
        AddCap(pieces, top, true, axis, units);
    }
    auto mesh = misc::MakeAuto<Mesh>(units);
    MergeMeshes(*mesh, std::as_const(pieces).begin(), std::as_const(pieces).end());
    return mesh;
}

} // namespace

template<class T>
misc::qxAutoPointer<qxTMesh<T>> CreateExtrudedSolidMesh(const qxExtrudedSolidDefinition<T>& solid, T offset,
                                                        T chordTolerance, std::int32_t axis) {
    const auto& profile = solid.GetProfile();
    const auto& sweep = solid.GetExtrusionDirection().GetPoint();
    std::vector<qx2dContour<T>> contours;
    for (const qx2dContour<T>& contour : profile.contours)
        contours.push_back(qx2dContourUtils::FlattenContour(contour));
    const auto mesh = CreateMesh(ToDouble(contours), profile.planeOffset, {sweep.x, sweep.y, sweep.z}, offset,
                                 chordTolerance, axis, solid.GetUnits());
    if constexpr (std::is_same_v<T, double>) {
        return mesh;
    } else {
        // Precision is reduced only here, after all geometry has been computed and merged in
        // double.
        auto converted = misc::MakeAuto<qxTMesh<T>>(solid.GetUnits());
        qxMeshConverter::Convert(*mesh, *converted);
        return converted;
    }
}

template misc::qxAutoPointer<qxTMesh<float>> CreateExtrudedSolidMesh(const qxExtrudedSolidDefinition<float>&,
                                                                     float, float, std::int32_t);
template misc::qxAutoPointer<qxTMesh<double>>
CreateExtrudedSolidMesh(const qxExtrudedSolidDefinition<double>&, double, double, std::int32_t);

} // namespace cadcam
