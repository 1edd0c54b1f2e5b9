// The compiler doesn't see that Boost.Geometry sets every box before it reads it.
#pragma GCC diagnostic ignored "-Wmaybe-uninitialized"
#define BOOST_ALLOW_DEPRECATED_HEADERS // Boost.Geometry includes some
#include "geometry/polygon/qx2dPolygonBooleanUtils.h"

#include "geometry/contour/qx2dGeometryPolygonizer.h"
#include "geometry/contour/qx2dSelfIntersectionChecker.h"
#include "geometry/joining/qx2dSelfintersectionResolver.h"
#include "geometry/polygon/RestoreArcs.h"
#include "geometry/polygon/ShareCorners.h"
#include "geometry/reduction/RemoveShortSegments.h"

#include <boost/exception/diagnostic_information.hpp>
#include <boost/geometry.hpp>
#include <boost/geometry/geometries/polygon.hpp>
#include <boost/geometry/geometries/register/point.hpp>
#include <optional>

BOOST_GEOMETRY_REGISTER_POINT_2D(cadcam::qxTPoint2d<double>, double, cs::cartesian, x, y)

namespace cadcam::qx2dPolygonBooleanUtils {
namespace {

namespace bg = boost::geometry;

// Coordinates of either precision fit in without a change.
using Point = qxTPoint2d<double>;
using Polygon = bg::model::polygon<Point>; // outer rings run clockwise, like those of the sets
using Ring = Polygon::ring_type;
using MultiPolygon = bg::model::multi_polygon<Polygon>;
using Box = qx2dBoundingBox<double>;

constexpr std::size_t FewestPoints = 4; // of a closed outline that encloses anything

template<class T> using Sets = std::vector<qx2dMultipleClosedPolyLine<T>>;

template<class T> Polygon ToPolygon(const qx2dMultipleClosedPolyLine<T>& set) {
    Polygon polygon;
    for (std::uint64_t i = 0; i < set.GetContoursCount(); ++i) {
        Ring ring;
        for (const auto& point : set.GetContour(i).GetPoints()) ring.push_back(Point(point.x, point.y));
        if (set.IsHole(i))
            polygon.inners().push_back(std::move(ring));
        else
            polygon.outer() = std::move(ring);
    }
    return polygon;
}

template<class Polygons> Box GetBox(const Polygons& polygons) {
    Box box;
    bg::for_each_point(polygons, [&box](const Point& point) { box.Add(point); });
    return box;
}

std::vector<qxRing*> GetRings(MultiPolygon& polygons) {
    std::vector<qxRing*> rings;
    for (Polygon& polygon : polygons) {
        rings.push_back(&polygon.outer());
        for (Ring& hole : polygon.inners()) rings.push_back(&hole);
    }
    return rings;
}

enum class Mirror { None, X, Y, Diagonal };

// Exact, and its own inverse.
MultiPolygon GetMirrored(MultiPolygon polygons, Mirror mirror) {
    if (mirror == Mirror::None) return polygons;
    bg::for_each_point(polygons, [mirror](Point& point) {
        point = mirror == Mirror::X   ? Point(-point.x, point.y)
                : mirror == Mirror::Y ? Point(point.x, -point.y)
                                      : Point(point.y, point.x);
    });
    bg::reverse(polygons);
    return polygons;
}

// Boost.Geometry works on a grid of a ten-millionth of the size. Sides that nearly lie on each other there
// can make it take what touches for what lies inside, so they are made the same before. The few results that
// are wrong all the same don't add up, and come out right in a mirror.
template<class T>
std::optional<MultiPolygon> TryOverlay(MultiPolygon a, MultiPolygon b, qx2dBooleanOperationType operation) {
    Box box = GetBox(a);
    box.Add(GetBox(b));
    const double largest = std::max({-box.min.x, -box.min.y, box.max.x, box.max.y}),
                 tolerance = std::max(3e-7 * box.GetDiagonalLength(), qxTraits<T>::Eps / 3 * largest);
    ShareCorners(GetRings(a), GetRings(b), tolerance);

    const double areaOfA = bg::area(a), areaOfB = bg::area(b),
                 rounding = 3 * tolerance * (bg::perimeter(a) + bg::perimeter(b));
    for (const Mirror mirror : {Mirror::None, Mirror::X, Mirror::Y, Mirror::Diagonal}) {
        const MultiPolygon first = GetMirrored(a, mirror), second = GetMirrored(b, mirror);
        MultiPolygon common, result;
        bg::intersection(first, second, common);
        if (operation == qxDifference)
            bg::difference(first, second, result);
        else
            bg::union_(first, second, result);
        const double areaOfCommon = bg::area(common),
                     expected = operation == qxDifference ? areaOfA : areaOfA + areaOfB;
        if (std::abs(bg::area(result) + areaOfCommon - expected) <= rounding &&
            areaOfCommon <= std::min(areaOfA, areaOfB) + rounding)
            return GetMirrored(std::move(operation == qxIntersection ? common : result), mirror);
    }
    return {};
}

// One after another of the first set.
template<class T>
std::optional<MultiPolygon> TryEach(const MultiPolygon& a, const MultiPolygon& b,
                                    qx2dBooleanOperationType operation) {
    MultiPolygon result = operation == qxUnion ? b : MultiPolygon();
    for (const Polygon& member : a) {
        const auto next = TryOverlay<T>({member}, operation == qxUnion ? result : b, operation);
        if (!next) return {};
        if (operation == qxUnion)
            result = *next;
        else
            result.insert(result.end(), next->begin(), next->end());
    }
    return result;
}

// Polygons of one set that touch in corners can spoil an overlay that works with each alone.
template<class T>
MultiPolygon Overlay(const MultiPolygon& a, const MultiPolygon& b, qx2dBooleanOperationType operation) {
    auto result = TryOverlay<T>(a, b, operation);
    if (!result) result = TryEach<T>(a, b, operation);
    if (!result && operation != qxDifference) result = TryEach<T>(b, a, operation);
    if (!result) throw misc::qxException(0, "Exception from boost::geometry: the areas don't add up.");
    return std::move(*result);
}

// The members of a multi-polygon must not overlap.
template<class T> void AddMember(MultiPolygon& members, std::vector<Box>& boxes, const Polygon& polygon) {
    const Box box = GetBox(polygon);
    const bool isApart = std::none_of(boxes.begin(), boxes.end(),
                                      [&box](const Box& other) { return Box::IsOverlapping(box, other, 0); });
    boxes.push_back(box);
    if (isApart)
        members.push_back(polygon);
    else
        members = Overlay<T>(members, {polygon}, qxUnion);
}

template<class T> using PolyLines = std::vector<qx2dPolyLine<T>>;

// Those with points.
template<class T> PolyLines<T> GetClosedOutlines(const PolyLines<T>& polyLines) {
    PolyLines<T> outlines;
    for (const qx2dPolyLine<T>& polyLine : polyLines) {
        if (polyLine.GetPoints().empty()) continue;
        if (!polyLine.IsClosed()) throw misc::qxException(0, "src must be closed poly line.");
        outlines.push_back(polyLine);
    }
    return outlines;
}

// A closed outline that passes a corner twice is two there.
template<class T> void CutAtRepeatedCorners(const qx2dPolyLine<T>& outline, PolyLines<T>& loops) {
    std::vector<qxTPoint2d<T>> path;
    for (const qxTPoint2d<T>& corner : outline.GetPoints()) {
        const auto start = std::find(path.begin(), path.end(), corner);
        if (start != path.end()) {
            loops.emplace_back(std::vector(start, path.end())).GetPoints().push_back(corner);
            path.erase(start, path.end());
        }
        path.push_back(corner);
    }
}

// Boost.Geometry takes off what loops enclose that run the other way than their outline. So each loop of an
// outline that crosses itself becomes one of its own.
template<class T> PolyLines<T> SeparateLoops(const PolyLines<T>& outlines) {
    const PolyLines<T> withoutTinySides = RemoveNegligibleSegments(outlines);
    PolyLines<T> separate;
    for (std::size_t i = 0; i < outlines.size(); ++i) {
        if (withoutTinySides[i].GetPoints().size() > FewestPoints &&
            qx2dSelfIntersectionChecker::HasSelfIntersections(withoutTinySides[i])) {
            PolyLines<T> touching;
            qx2dSelfintersectionResolver::ResolveToTouching<qx2dPolyLine<T>>({outlines[i]}, touching);
            for (const qx2dPolyLine<T>& loops : touching) CutAtRepeatedCorners(loops, separate);
        } else {
            separate.push_back(outlines[i]);
        }
    }
    return separate;
}

template<class T> MultiPolygon ToMultiPolygon(const Sets<T>& sets) {
    MultiPolygon members;
    std::vector<Box> boxes;
    for (const auto& set : sets)
        for (const auto& part : qx2dMultipleClosedPolyLine<T>::CreateFromPolyLines(
                 SeparateLoops(GetClosedOutlines(set.GetContours())), 2, false))
            if (const Polygon polygon = ToPolygon(part); polygon.outer().size() >= FewestPoints)
                AddMember<T>(members, boxes, polygon);
    return members;
}

template<class T> qx2dPolyLine<T> RingToPolyLine(const Ring& ring) {
    qx2dPolyLine<T> polyLine;
    for (const Point& point : ring) polyLine.AddPointIfDistinct({T(point.x), T(point.y)});
    if (polyLine.GetPoints().size() < 2) return {};
    polyLine.Close(); // its last point may have been left out
    return polyLine.GetPoints().size() < FewestPoints ? qx2dPolyLine<T>() : polyLine;
}

template<class T> Sets<T> FromMultiPolygon(const MultiPolygon& polygons) {
    Sets<T> sets;
    for (const Polygon& polygon : polygons) {
        std::vector<qx2dPolyLine<T>> contours{RingToPolyLine<T>(polygon.outer())};
        if (contours.front().GetPoints().empty()) continue;
        for (const Ring& hole : polygon.inners())
            if (auto contour = RingToPolyLine<T>(hole); !contour.GetPoints().empty())
                contours.push_back(std::move(contour));
        qxContourIndices inclusionNumbers(contours.size(), 1);
        inclusionNumbers.front() = 0;
        sets.emplace_back(contours, inclusionNumbers);
    }
    return sets;
}

template<class T>
MultiPolygon PerformOperation(const MultiPolygon& a, const MultiPolygon& b, std::uint32_t operation) {
    switch (operation) {
    case qxIntersection:
        return a.empty() || b.empty() ? MultiPolygon() : Overlay<T>(a, b, qxIntersection);
    case qxDifference:
        return a.empty() || b.empty() ? a : Overlay<T>(a, b, qxDifference);
    case qxSymmetricDifference:
        return PerformOperation<T>(PerformOperation<T>(a, b, qxDifference),
                                   PerformOperation<T>(b, a, qxDifference), qxUnion);
    case qxUnion:
        return a.empty() ? b : b.empty() ? a : Overlay<T>(a, b, qxUnion);
    default:
        throw misc::qxException(0, "Operation is not defined.");
    }
}

template<class T> Sets<T> Combine(const Sets<T>& first, const Sets<T>& second, std::uint32_t operation) {
    try {
        return FromMultiPolygon<T>(
            PerformOperation<T>(ToMultiPolygon(first), ToMultiPolygon(second), operation));
    } catch (const misc::qxException&) {
        throw;
    } catch (const std::exception& error) {
        throw misc::qxException(0, "Exception from boost::geometry: " + boost::diagnostic_information(error));
    } catch (...) {
        throw misc::qxException(0, "Unknown exception from boost.geometry");
    }
}

template<class T>
PolyLines<T> CombinePolyLines(const PolyLines<T>& first, const PolyLines<T>& second,
                              std::uint32_t operation) {
    using Set = qx2dMultipleClosedPolyLine<T>;
    return Set::CollectPolyLines(Combine(Set::CreateFromPolyLines(GetClosedOutlines(first), 0, false),
                                         Set::CreateFromPolyLines(GetClosedOutlines(second), 0, false),
                                         operation));
}

} // namespace

template<class T>
void BooleanOperation(const Sets<T>& first, const Sets<T>& second, Sets<T>& result, std::uint32_t operation) {
    result = Combine(first, second, operation);
}

template<class T>
void BooleanOperation(const std::vector<qx2dPolyLine<T>>& first, const std::vector<qx2dPolyLine<T>>& second,
                      std::vector<qx2dPolyLine<T>>& result, std::uint32_t operation) {
    result = CombinePolyLines(first, second, operation);
}

template<class T>
void BooleanOperation(const std::vector<qx2dContour<T>>& first, const std::vector<qx2dContour<T>>& second,
                      std::vector<qx2dContour<T>>& result, std::uint32_t operation, T tolerance) {
    using Polygonizer = qx2dGeometryPolygonizer<T>;
    const auto polyLines = CombinePolyLines(Polygonizer::Polygonize(first, tolerance),
                                            Polygonizer::Polygonize(second, tolerance), operation);
    std::vector<qx2dContour<T>> sources(second);
    sources.insert(sources.end(), first.begin(), first.end());
    result = qx2dContourUtils::RestoreArcs(std::vector<qx2dContour<T>>(polyLines.begin(), polyLines.end()),
                                           sources, tolerance);
}

#define QX_PRECISION(T)                                                                                      \
    template void BooleanOperation(const Sets<T>&, const Sets<T>&, Sets<T>&, std::uint32_t);                 \
    template void BooleanOperation(const std::vector<qx2dPolyLine<T>>&, const std::vector<qx2dPolyLine<T>>&, \
                                   std::vector<qx2dPolyLine<T>>&, std::uint32_t);                            \
    template void BooleanOperation(const std::vector<qx2dContour<T>>&, const std::vector<qx2dContour<T>>&,   \
                                   std::vector<qx2dContour<T>>&, std::uint32_t, T);
QX_PRECISION(float)
QX_PRECISION(double)

} // namespace cadcam::qx2dPolygonBooleanUtils
