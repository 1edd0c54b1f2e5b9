/*
 * Builds triangle meshes for discs, boxes, extrusions, surfaces of revolution and spheres, and
 * passes shapes, flat polygons and prisms on to other code. The methods that make triangles here
 * gather them in a local builder, which Weld turns into the mesh at the end. Extrusions run
 * through Sweep, which calls back once per layer; revolutions make a ring of silhouettes, which
 * CreateFromSilhouettes joins and caps. The order of a triangle's corners fixes which way it
 * faces, so flipping and reversing come down to changing that order.
 */
#include "geometry/mesh/qxMeshFactory.h"

#include "geometry/contour/qx2dGeometryPolygonizer.h"
#include "geometry/core/qxScalarMath.h"
#include "geometry/mesh/PrismMesh.h"
#include "geometry/mesh/qxPlanarPolygonMesher.h"
#include "geometry/mesh/qxRevolveProfileSrv.h"
#include "geometry/mesh/qxShapeMeshCreator.h"
#include "geometry/mesh/qxTMeshBuilder.h"

#include <limits>

namespace cadcam {
namespace {

template<class T> constexpr T Eps = qxTraits<T>::Eps;
template<class T> constexpr T FullTurn = T(6.283185307179586);

// From the height along the axis and the two coordinates across it.
template<class T> qxTPoint3d<T> AlongAxis(std::int32_t axis, T height, T c1, T c2) {
    // An axis other than 0 or 1 counts as z. With axis 1, height 5 and coordinates 2 and 3 the
    // point is (2, 5, 3).
    return axis == 0   ? qxTPoint3d<T>(height, c1, c2)
           : axis == 1 ? qxTPoint3d<T>(c1, height, c2)
                       : qxTPoint3d<T>(c1, c2, height);
}

template<class T> T HeightOf(std::int32_t axis, const qxTPoint3d<T>& p) {
    return axis == 0 ? p.x : axis == 1 ? p.y : p.z;
}

template<class T> T CosOf(T radians) {
    return T(mathdef::Cos(radians));
}
template<class T> T SinOf(T radians) {
    return T(mathdef::Sin(radians));
}

void CheckStep(double step) {
    // The negation refuses NaN too. A step of 0 would keep the loops that add it to an angle from
    // ending.
    if (!(step > 0)) throw misc::qxException(0, u"The step has to be greater than 0.");
}

void CheckAxis(std::int32_t axis) {
    if (axis < 0 || axis > 2) throw misc::qxException(0, u"The axis has to be 0, 1 or 2.");
}

template<class T> [[noreturn]] void FailDiscSegment(const char16_t* message) {
    const misc::qxstring word(qxTraits<T>::Word), point = u"struct cadcam::qxTPoint3d<" + word + u">";
    throw misc::qxException(0, u"cadcam::qxMeshFactory<" + word + u"," + point + u"," + point +
                                   u" >::CreateDiscSegment: " + message);
}

template<class T> void CheckDiscSegment(T span, std::uint32_t steps) {
    if (span > 360 + Eps<T>) FailDiscSegment<T>(u"A disc segment cannot be greater than 360 degrees");
    if (std::abs(span - 360) <= Eps<T>) {
        // Two steps would give triangles of 180 degrees each, whose three corners lie on one line
        // through the centre.
        if (steps < 3)
            FailDiscSegment<T>(
                u"At least three steps are required for full circles. Otherwise triangles degenerate.");
    } else if (span >= 180 - Eps<T>) {
        if (steps < 2)
            FailDiscSegment<T>(u"At least three steps are required for segments > 180\u00B0. Otherwise "
                               u"triangles degenerate or flip.");
    } else if (steps < 1) {
        FailDiscSegment<T>(u"At least one step is required for segments < 180\u00B0. Otherwise no triangle "
                           u"can be created.");
    }
}

} // namespace

template<class T>
misc::qxAutoPointer<qxTMesh<T>> qxMeshFactory<T>::Weld(const Builder& builder, std::int32_t units) {
    const MeshPtr mesh(new qxTMesh<T>(units));
    mesh->AssignWeldingPoints(builder);
    return mesh;
}

template<class T>
void qxMeshFactory<T>::AddTriangleWithNormal(Builder& builder, const Point& p0, const Point& p1,
                                             const Point& p2) {
    // The normal isn't scaled here: its length is twice the triangle's area. Corners (0, 0, 0),
    // (1, 0, 0) and (0, 1, 0) give (0, 0, 1), so a triangle runs counter-clockwise seen from the
    // side it faces.
    builder.AddTriangle(p0, p1, p2, Cross(p1 - p0, p2 - p0));
}

// Swapping p and q turns the triangle over. The walls of CreateFromSilhouettes use this too.
template<class T>
void qxMeshFactory<T>::AddCapTriangle(const Point& apex, const Point& p, const Point& q, Builder& builder,
                                      bool keepOrder) {
    if (keepOrder)
        AddTriangleWithNormal(builder, apex, p, q);
    else
        AddTriangleWithNormal(builder, apex, q, p);
}

template<class T>
misc::qxAutoPointer<qxTMesh<T>>
qxMeshFactory<T>::CreateDiscSegment(std::int32_t units, const T& radius, T startAngle, T endAngle,
                                    std::uint32_t steps, const std::int32_t& axis) {
    CheckAxis(axis);
    // Keeps its sign: an end below the start makes the step negative, and the triangles then face
    // against the axis.
    const T span = endAngle - startAngle;
    CheckDiscSegment(std::abs(span), steps);
    const T start = startAngle * qxTraits<T>::DegToRad, step = span / T(steps) * qxTraits<T>::DegToRad;
    // Each angle comes from its index, not from adding up steps, so rounding doesn't build up and
    // neighbouring triangles get exactly the same corner.
    const auto pointAt = [&](std::uint32_t i) {
        const T angle = T(i) * step + start, u = T(mathdef::Cos(angle) * radius),
                w = T(mathdef::Sin(angle) * radius);
        // About y the angle has to run from z towards x: a quarter turn leads from (0, 0, r) to
        // (r, 0, 0), whose cross product points along +y. AlongAxis would turn the disc over.
        return axis == 1 ? Point(w, T(0), u) : AlongAxis(axis, T(0), u, w);
    };
    Builder builder(Eps<T>);
    for (std::uint32_t i = 0; i < steps; ++i)
        AddTriangleWithNormal(builder, Point(), pointAt(i), pointAt(i + 1));
    return Weld(builder, units);
}

template<class T>
misc::qxAutoPointer<qxTMesh<T>> qxMeshFactory<T>::CreateDisc(std::int32_t units, const T& radius,
                                                             std::uint32_t steps, const std::int32_t& axis,
                                                             bool reverse) {
    return CreateDiscSegment(units, radius, 0, T(reverse ? -360 : 360), steps, axis);
}

template<class T>
misc::qxAutoPointer<qxTMesh<T>> qxMeshFactory<T>::CreateBox(const qx3dBoundingBox<T>& box,
                                                            std::int32_t units) {
    // Corners by number: 1 for the upper x, 2 for the upper y and 4 for the upper z.
    constexpr std::uint8_t triangles[12][3] = {{0, 2, 1}, {1, 2, 3}, {4, 5, 6}, {5, 7, 6},
                                               {0, 4, 2}, {4, 6, 2}, {1, 3, 5}, {5, 3, 7},
                                               {0, 1, 4}, {1, 5, 4}, {2, 6, 3}, {3, 6, 7}};
    // Reads the number bit by bit: 5 is 1 + 4, hence upper x, lower y and upper z. The triangles
    // above face outwards as long as min isn't above max.
    const auto corner = [&box](std::uint8_t i) {
        return Point(i & 1 ? box.max.x : box.min.x, i & 2 ? box.max.y : box.min.y,
                     i & 4 ? box.max.z : box.min.z);
    };
    Builder builder(Eps<T>);
    for (const auto& t : triangles) AddTriangleWithNormal(builder, corner(t[0]), corner(t[1]), corner(t[2]));
    return Weld(builder, units);
}

template<class T>
misc::qxAutoPointer<qxTMesh<T>> qxMeshFactory<T>::CreateBoxSides(const qx3dBoundingBox<T>& box,
                                                                 T maxEdgeLength, std::int32_t units) {
    CheckStep(maxEdgeLength);
    const Point &lo = box.min, &hi = box.max;
    // Rounded up so that no layer is higher than the edge length: a height of 10 and a length of 3
    // take 4 layers of 2.5. A flat box takes 0 and gives an empty mesh.
    const double steps = std::ceil(std::abs(hi.z - lo.z) / maxEdgeLength);
    // Has to come before the conversion to an integer below, which is undefined for values out of
    // range. The negation catches NaN too.
    if (!(steps <= std::numeric_limits<std::int32_t>::max()))
        throw misc::qxException(0, u"The edge length is too small for the box.");
    // The first corner is repeated because CreateExtrudedPolyline doesn't close the line itself.
    // Running counter-clockwise seen from above makes the walls face outwards when swept upwards.
    qx3dPolyLine<T> bottom;
    for (const Point& p : {lo, Point(hi.x, lo.y, lo.z), Point(hi.x, hi.y, lo.z), Point(lo.x, hi.y, lo.z), lo})
        bottom.AddPoint(p);
    return CreateExtrudedPolyline(qxSubdividePolyLine(bottom, maxEdgeLength), Point(0, 0, hi.z - lo.z), units,
                                  std::uint32_t(steps));
}

// Splits the quad between two layers into two triangles. Both face along the cross product of b -
// a and to - from, so reversing either the segment or the sweep turns the wall over.
template<class T>
void qxMeshFactory<T>::AddSweptSegment(Builder& builder, const Point& a, const Point& b, const Point& from,
                                       const Point& to) {
    AddTriangleWithNormal(builder, a + from, b + from, a + to);
    AddTriangleWithNormal(builder, b + from, b + to, a + to);
}

template<class T>
template<class AddSegments>
misc::qxAutoPointer<qxTMesh<T>> qxMeshFactory<T>::Sweep(const Point& from, const Point& to,
                                                        std::uint32_t steps, std::int32_t units,
                                                        const AddSegments& addSegments) {
    Builder builder(Eps<T>);
    // Without steps the loop doesn't run and the mesh stays empty; the test avoids dividing by 0.
    const Point step = steps ? (to - from) * (1 / T(steps)) : Point();
    Point previous = from;
    for (std::uint32_t s = 1; s <= steps; ++s) {
        // The last layer ends on the given point itself, not on a sum of rounded steps, so the far
        // edge lies exactly where the caller asked.
        const Point next = s == steps ? to : previous + step;
        addSegments(builder, previous, next);
        previous = next;
    }
    return Weld(builder, units);
}

template<class T>
misc::qxAutoPointer<qxTMesh<T>>
qxMeshFactory<T>::CreateExtrudedPolyline(const qx3dPolyLine<T>& polyline, const Point& direction,
                                         std::int32_t units, std::uint32_t steps) {
    const Points& points = polyline.GetPoints();
    return Sweep(Point(), direction, steps, units, [&](Builder& builder, const Point& from, const Point& to) {
        for (std::size_t i = 1; i < points.size(); ++i)
            AddSweptSegment(builder, points[i - 1], points[i], from, to);
    });
}

template<class T>
misc::qxAutoPointer<qxTMesh<T>>
qxMeshFactory<T>::CreateExtrudedLoop(const Points& points, const Point& startOffset, const Point& endOffset,
                                     std::int32_t units, std::uint32_t steps) {
    return Sweep(startOffset, endOffset, steps, units,
                 [&](Builder& builder, const Point& from, const Point& to) {
                     // The remainder joins the last point to the first: with 4 points, i = 3 leads
                     // from point 3 to point 0. The first point mustn't be repeated at the end, or
                     // the closing wall would have no width.
                     for (std::size_t i = 0; i < points.size(); ++i)
                         AddSweptSegment(builder, points[i], points[(i + 1) % points.size()], from, to);
                 });
}

template<class T>
misc::qxAutoPointer<qxTMesh<T>>
qxMeshFactory<T>::CreateExtrudedLoop(const Points& points, const Point& direction, std::int32_t units,
                                     std::uint32_t steps) {
    return CreateExtrudedLoop(points, Point(), direction, units, steps);
}

template<class T>
misc::qxAutoPointer<qxTMesh<T>> qxMeshFactory<T>::CreateShapeMesh(const qx3dShape<T>& shape,
                                                                  std::int32_t units, T tolerance) {
    // The creator visits the shape and gathers the mesh during that call, so GetMesh has to come
    // after it.
    qxShapeMeshCreator<T> creator(units, tolerance);
    shape.AcceptShapeVisitor(creator);
    return creator.GetMesh();
}

template<class T> void qxMeshFactory<T>::ValidateSilhouttes(const std::vector<Silhouette>& silhouettes) {
    const auto fail = [](const char16_t* text) {
        throw misc::qxException(0, misc::qxstring(u"qxMeshFactory::ValidateSilhouttes -> ") + text);
    };
    // The order matters: the count makes front() valid, and once the first silhouette has points,
    // equal sizes mean that the others have some too. CreateFromSilhouettes relies on this when it
    // subtracts 1 from the size.
    if (silhouettes.size() < 2) fail(u"Profile list must contain at least two profiles!");
    if (silhouettes.front()->empty()) fail(u"Profiles must not be empty!");
    for (const Silhouette& silhouette : silhouettes)
        if (silhouette->size() != silhouettes.front()->size())
            fail(u"All profiles must contain the same number of points!");
}

template<class T>
misc::qxAutoPointer<qxTMesh<T>>
qxMeshFactory<T>::CreateFromSilhouettes(std::int32_t units, const std::vector<Silhouette>& silhouettes,
                                        bool flip, std::uint32_t caps, const std::int32_t& axis, T c1, T c2) {
    ValidateSilhouttes(silhouettes);
    // Both cap heights come from the first silhouette alone, so caps are flat only if the others
    // start and end at the same heights.
    const T startHeight = HeightOf(axis, silhouettes.front()->front());
    const T endHeight = HeightOf(axis, silhouettes.front()->back());
    const Point startApex = AlongAxis(axis, startHeight, c1, c2),
                endApex = AlongAxis(axis, endHeight, c1, c2);
    // Makes up for a profile that runs down the axis, which would otherwise turn the faces over.
    // Without flip, heights from 0 to 5 give false and the walls keep their corner order; from 5
    // to 0 it is true and they are swapped.
    const bool reversed = (startHeight > endHeight) != flip;
    const std::size_t last = silhouettes.front()->size() - 1;

    Builder builder(Eps<T>);
    for (std::size_t k = 0; k < silhouettes.size(); ++k) {
        const Points &p = *silhouettes[k], &q = *silhouettes[(k + 1) % silhouettes.size()];
        // Faces on the same side of a surface run along their shared edge in opposite directions,
        // so caps take the reverse of the walls' order.
        if (caps & StartCap) AddCapTriangle(startApex, p[0], q[0], builder, reversed);
        // Where the silhouettes end in one point there is neither a second triangle nor a cap.
        const bool endsApart = (p[last] - q[last]).Length() > Eps<T>;
        for (std::size_t j = 0; j < last; ++j) {
            AddCapTriangle(p[j], q[j], p[j + 1], builder, !reversed);
            if (j + 1 < last || endsApart) AddCapTriangle(q[j], q[j + 1], p[j + 1], builder, !reversed);
        }
        if (endsApart && caps & EndCap) AddCapTriangle(endApex, q[last], p[last], builder, reversed);
    }
    return Weld(builder, units);
}

template<class T>
misc::qxAutoPointer<qxTMesh<T>>
qxMeshFactory<T>::CreateFromSilhouettes(std::int32_t units, const std::list<PolyLinePtr>& silhouettes,
                                        bool flip, std::uint32_t caps, const std::int32_t& axis, T c1, T c2) {
    std::vector<Silhouette> points;
    points.reserve(silhouettes.size());
    for (const PolyLinePtr& silhouette : silhouettes)
        points.push_back(Silhouette(new Points(std::as_const(*silhouette).GetPoints())));
    return CreateFromSilhouettes(units, points, flip, caps, axis, c1, c2);
}

template<class T>
misc::qxAutoPointer<qxTMesh<T>>
qxMeshFactory<T>::CreateRevolved(std::int32_t units, const qx2dPolyLine<T>& profile, const T& angleStep,
                                 bool flip, std::uint32_t caps, T c1, T c2, const std::int32_t& axis) {
    CheckStep(angleStep);
    // Half a step short of the full turn, so that rounding can't add a silhouette on top of the
    // first. A step of 90 degrees stops below 315 and gives 0, 90, 180 and 270. Steps above 240
    // leave a single silhouette, which ValidateSilhouttes refuses.
    const T step = angleStep * qxTraits<T>::DegToRad, limit = FullTurn<T> - step / 2;
    std::list<PolyLinePtr> silhouettes;
    for (T angle = 0; angle < limit; angle += step) {
        const PolyLinePtr silhouette(new qx3dPolyLine<T>);
        // Any other axis leaves the silhouettes empty, and ValidateSilhouttes then throws.
        if (axis >= 0 && axis <= 2)
            for (const qxTPoint2d<T>& p : profile.GetPoints())
                silhouette->AddPoint(AlongAxis(axis, p.x, p.y * CosOf(angle) + c1, p.y * SinOf(angle) + c2));
        silhouettes.push_back(silhouette);
    }
    return CreateFromSilhouettes(units, silhouettes, flip, caps, axis, c1, c2);
}

template<class T>
misc::qxAutoPointer<qxTMesh<T>>
qxMeshFactory<T>::CreateRevolvedSegment(std::int32_t units, const qx2dPolyLine<T>& profile,
                                        const T& startAngle, const T& endAngle, const T& angleStep, T ox,
                                        T oy, T oz, bool flip, std::uint32_t caps, const std::int32_t& axis,
                                        std::int32_t mode) {
    constexpr std::int32_t closeAlongAxis = 0, capAtChord = 1;
    CheckStep(angleStep);
    // The end itself is reached in spite of the steps' rounding.
    const T start = startAngle * qxTraits<T>::DegToRad, step = angleStep * qxTraits<T>::DegToRad;
    // The larger of the two keeps the margin above 0 even for an end angle of 0: from -90 to 0 in
    // steps of 30 it is 0.0003 degrees. A range that isn't a whole number of steps stops short: 0
    // to 100 in steps of 30 ends at 90.
    const T limit =
        (endAngle + std::max(std::abs(endAngle), angleStep) * T(0.00001f)) * qxTraits<T>::DegToRad;
    const T height = HeightOf(axis, Point(ox, oy, oz));
    T c1 = axis == 0 ? oy : ox, c2 = axis == 0 || axis == 1 ? oz : oy;
    std::vector<Silhouette> silhouettes;
    const auto addSilhouette = [&](T cosine, T sine) {
        const Silhouette silhouette(new Points);
        if (axis >= 0 && axis <= 2)
            for (const qxTPoint2d<T>& p : profile.GetPoints())
                silhouette->push_back(AlongAxis(axis, p.x + height, p.y * cosine + c1, p.y * sine + c2));
        silhouettes.push_back(silhouette);
    };
    for (T angle = start; angle <= limit; angle += step) addSilhouette(CosOf(angle), SinOf(angle));
    // With cosine and sine 0 each point falls onto the axis at its own height. The ring then
    // closes over the axis with two flat side walls, not with one surface from the last angle
    // straight to the first.
    if (mode == closeAlongAxis) addSilhouette(0, 0);
    if (mode == capAtChord && std::abs(endAngle - startAngle) < 180) {
        const double rs = profile.GetStartPoint().y, re = profile.GetEndPoint().y;
        // With both radii 1 and angles from 0 to 90 degrees, c1 and c2 each grow by about 0.5, to
        // the middle of the chord. This must wait until the silhouettes exist, since addSilhouette
        // reads the same two variables and would move them as well.
        c1 = T(c1 + (rs * mathdef::Cos(start) + re * mathdef::Cos(limit)) / 2);
        c2 = T(c2 + (rs * mathdef::Sin(start) + re * mathdef::Sin(limit)) / 2);
    }
    return CreateFromSilhouettes(units, silhouettes, flip, caps, axis, c1, c2);
}

template<class T>
misc::qxAutoPointer<qxTMesh<T>>
qxMeshFactory<T>::CreateRevolvedProfile(std::int32_t units, const PolyLinePtr& profile, T tolerance,
                                        const std::int32_t& axis, bool shift) {
    const Points& points = std::as_const(*profile).GetPoints();
    if (points.size() < 2) return MeshPtr(new qxTMesh<T>(units));
    std::list<PolyLinePtr> silhouettes;
    qxRevolveProfileSrv<T>(tolerance).Revolve(profile, silhouettes, true, axis, false);
    // A closed profile already sweeps out a closed surface, so there is no open end to cap.
    const std::uint32_t caps = points.front() == points.back() ? NoCaps : BothCaps;
    return CreateFromSilhouettes(units, silhouettes, false, caps, axis, T(shift), 0);
}

template<class T>
misc::qxAutoPointer<qxTMesh<T>>
qxMeshFactory<T>::CreateRevolvedProfile(std::int32_t units, const qx2dPolyLine<T>& profile, T tolerance,
                                        const std::int32_t& axis, bool shift) {
    return CreateRevolvedProfile(units, qxMake3dProfile(profile), tolerance, axis, shift);
}

template<class T>
misc::qxAutoPointer<qxTMesh<T>>
qxMeshFactory<T>::CreateRevolvedProfile(std::int32_t units, const qx2dContour<T>& profile, T tolerance,
                                        const std::int32_t& axis, bool shift) {
    return CreateRevolvedProfile(units, qx2dGeometryPolygonizer<T>::Polygonize(profile, tolerance), tolerance,
                                 axis, shift);
}

template<class T>
misc::qxAutoPointer<qxTMesh<T>> qxMeshFactory<T>::CreateSphereMesh(std::int32_t units, const Point& center,
                                                                   T radius, T angleStep, bool flip,
                                                                   const std::int32_t& axis) {
    CheckStep(angleStep);
    // Slightly less than pi, so that rounding can't make the loop add a point next to the pole
    // that follows it.
    constexpr T halfTurn = std::is_same_v<T, float> ? T(3.1415918f) : T(3.141592653588793);
    qx2dPolyLine<T> halfCircle;
    for (T angle = 0; angle < halfTurn; angle += angleStep * qxTraits<T>::DegToRad)
        halfCircle.AddPointIfDistinct({T(radius * mathdef::Cos(angle)), T(radius * mathdef::Sin(angle))});
    // The pole has a radius of exactly 0, so all silhouettes end in one point and need no cap. In
    // steps of 45 degrees the loop gives 0, 45, 90 and 135, and this adds 180.
    halfCircle.AddPointIfDistinct({-radius, T(0)});
    const MeshPtr mesh = CreateRevolved(units, halfCircle, angleStep, flip, NoCaps, 0, 0, axis);
    // The sphere is built around the origin and moved afterwards, which leaves its normals valid.
    if (center.Length() > Eps<T>)
        for (Point& point : mesh->GetPoints()) point += center;
    return mesh;
}

template<class T>
auto qxMeshFactory<T>::CreatePlanarPolygon(const Points& polygon, const Point& normal, T tolerance,
                                           std::int32_t units) -> MeshPtr {
    return qxPlanarPolygonMesher<T>::CreateMeshFromPlanarContours({polygon}, normal, 0, tolerance, units);
}

template<class T>
auto qxMeshFactory<T>::CreatePolygonFaces(const std::vector<std::uint64_t>& outlineCounts,
                                          const std::vector<std::uint64_t>& cornerCounts,
                                          const std::vector<std::uint64_t>& pointIndices,
                                          const Points& points,
                                          const std::vector<std::uint64_t>& normalIndices,
                                          const Points& normals, std::int32_t units) -> MeshPtr {
    return qxPlanarPolygonMesher<T>::CreateMeshFromPolygons(outlineCounts, cornerCounts, pointIndices, points,
                                                            normalIndices, normals, units);
}

template<class T>
auto qxMeshFactory<T>::CreateExtrudedContours(std::int32_t units,
                                              const std::vector<qx2dPolyLine<T>>& outlines, T height,
                                              const Point& shift) -> MeshPtr {
    return CreatePrismMesh(units, outlines, height, shift);
}

template<class T>
qx3dBoundingBox<T> GetMeshesBoundingBox(const std::vector<misc::qxAutoPointer<qxTMesh<T>>>& meshes) {
    qx3dBoundingBox<T> box;
    for (const auto& mesh : meshes) box.Add(std::as_const(*mesh).GetBoundingBox());
    return box;
}

// The members are defined in this .cpp, so other files can link only against the types
// instantiated here.
template class qxMeshFactory<float>;
template class qxMeshFactory<double>;
template qx3dBoundingBox<float> GetMeshesBoundingBox(const std::vector<misc::qxAutoPointer<qxTMesh<float>>>&);
template qx3dBoundingBox<double>
GetMeshesBoundingBox(const std::vector<misc::qxAutoPointer<qxTMesh<double>>>&);

} // namespace cadcam
