/*
 * Splits a polyline in space into flat runs and fits lines and arcs to each in its own plane. Fit
 * takes a flat start of what is left, hands it to FitPlanarRun and goes on from its last point, so
 * neighbouring runs share a point. FitPlanarRun turns the run level, has it fitted in 2D and turns
 * the result back. FindPlane serves both the flatness test and that turn.
 */
#include "geometry/fitting/qxPolyLineArcFitter.h"

#include "geometry/contour/GeometryConversion.h"
#include "geometry/contour/qxMinSquaredDistance.h"
#include "geometry/mesh/qx3dObjectTransformation.h"

#include <numbers>
#include <optional>
#include <span>

namespace cadcam {
namespace {

using Point = qxTPoint3d<double>;
using Points = std::span<const Point>;

// Also the planarity tolerance of FitInCoordinatePlanes, so a larger value would let tilted planes
// through there.
constexpr double kNothing = 1e-12;       // lengths and areas
constexpr std::size_t kFewestPoints = 4; // three are always flat

bool ArePointsAligned(const Point& a, const Point& b, const Point& point, double tolerance) {
    double parameter;
    Point foot;
    return (b - a).Length() <= tolerance ||
           qxMinSquaredDistance::CalculateToLine(point, a, b, parameter, foot) <= tolerance * tolerance;
}

// Through the last point, the one farthest from it, and one far from both.
struct RunPlane {
    Point farthest, middle, normal;
};

// None when the run has two places only.
std::optional<RunPlane> FindPlane(Points run, double tolerance) {
    const Point last = run.back();
    const Points others = run.first(run.size() - 1);
    const auto farthest = std::max_element(others.begin(), others.end(), [&](const Point& a, const Point& b) {
        return SquaredDistance(a, last) < SquaredDistance(b, last);
    });
    if (farthest == others.end()) return {};

    // A point beside the chord beats one on it, and among those the one farther from its nearer
    // end wins, since a short arm makes the normal unsteady. Points that coincide with an end are
    // passed over.
    const Point* middle = nullptr;
    bool isMiddleAside = false;
    double largest = 0;
    for (const Point& point : others) {
        const double reach = std::min((point - *farthest).Length(), (point - last).Length());
        if (reach <= 0) continue;
        const bool isAside = !ArePointsAligned(*farthest, last, point, tolerance);
        if (!middle || (isAside && (!isMiddleAside || reach > largest))) {
            middle = &point;
            isMiddleAside = isAside;
            largest = reach;
        }
    }
    if (!middle) return {};

    const Point chord = last - *farthest;
    // When no point strays beyond the tolerance, middle is the first usable one, so this walk
    // still finds a slight bend: a chord of 10 and an offset of 0.001 give a product of 0.01.
    for (const Point* point = middle; point != &run.back(); ++point) {
        const Point normal = Cross(chord, *point - *farthest);
        if (normal.Length() > kNothing) return RunPlane{*farthest, *point, normal.GetNormalized()};
    }
    // A straight run lies in many planes: take the one that stands upright.
    const Point across(chord.y, -chord.x, 0);
    return RunPlane{*farthest, others.back(),
                    across.Length() > kNothing ? across.GetNormalized() : Point(1, 0, 0)};
}

// Needs a vector of length 1, whose largest component reaches 1 just on an axis: (0, 0.6, 0.8)
// gives 0.2 and fails for a small tolerance.
bool IsAlongCoordinateAxis(const Point& direction, double tolerance) {
    return 1 - std::max({std::abs(direction.x), std::abs(direction.y), std::abs(direction.z)}) <= tolerance;
}

bool IsPlanar(Points run, double tolerance, bool inAnyPlane) {
    if (run.size() < kFewestPoints) return true;
    const auto plane = FindPlane(run, tolerance);
    if (!plane) return true;
    if (!inAnyPlane && !IsAlongCoordinateAxis(plane->normal, tolerance)) return false;
    const Point normal = Cross(run.back() - plane->farthest, plane->middle - plane->farthest);
    if (normal.Length() <= kNothing) return true;
    const Point unitNormal = normal.GetNormalized();
    return std::all_of(run.begin(), run.end(), [&](const Point& point) {
        return std::abs(Dot(point - plane->farthest, unitNormal)) <= tolerance;
    });
}

// How many points the longest flat run from the first one has. Longer runs are taken to be flat no more.
std::size_t CountPlanarPoints(Points points, double tolerance, bool inAnyPlane) {
    // Halves the gap between a length that is flat and one that isn't, or lies past the end. With
    // 10 points of which 6 are flat it tries 5, 8, 6 and 7. As up to three points pass, two or
    // more points give at least 2, which Fit needs to move on.
    std::size_t planar = 0, notPlanar = points.size() + 1;
    while (notPlanar - planar > 1) {
        const std::size_t middle = (planar + notPlanar) / 2;
        (IsPlanar(points.first(middle), tolerance, inAnyPlane) ? planar : notPlanar) = middle;
    }
    return planar;
}

} // namespace

qx3dContour<double> qxPolyLineArcFitter::Fit(const qx3dPolyLine<double>& polyLine, double planarityTolerance,
                                             double fitTolerance, bool inAnyPlane) const {
    Points rest = polyLine.GetPoints();
    if (rest.size() < kFewestPoints) return qx3dContour<double>(polyLine);
    qx3dContour<double> result;
    while (rest.size() > 1) {
        const std::size_t count = CountPlanarPoints(rest, planarityTolerance, inAnyPlane);
        std::vector<Point> run;
        for (const Point& point : rest.first(count))
            if (run.empty() || (point - run.back()).Length() > kNothing) run.push_back(point);
        if (run.size() > 1) {
            const auto fitted = FitPlanarRun(qx3dPolyLine<double>(std::move(run)), fitTolerance);
            for (const auto& element : fitted.GetElements()) result.AddGeometry(element);
        }
        rest = rest.subspan(count - 1); // the next run starts where this one ends
    }
    return result;
}

qx3dContour<double> qxPolyLineArcFitter::FitInAnyPlane(const qx3dPolyLine<double>& polyLine,
                                                       double tolerance) const {
    // The two errors stand at right angles: a tolerance of 0.01 gives 0.00707 to each, and
    // together they come to 0.01 again.
    const double share = tolerance / std::numbers::sqrt2; // across the plane and within it
    return Fit(polyLine, share, share, true);
}

qx3dContour<double> qxPolyLineArcFitter::FitInCoordinatePlanes(const qx3dPolyLine<double>& polyLine,
                                                               double tolerance) const {
    return Fit(polyLine, kNothing, tolerance, false);
}

qx3dContour<double> qxPolyLineArcFitter::FitPlanarRun(const qx3dPolyLine<double>& run,
                                                      double tolerance) const {
    const auto plane =
        run.GetPoints().size() < kFewestPoints ? std::nullopt : FindPlane(run.GetPoints(), tolerance);
    if (!plane) return qx3dContour<double>(run);

    using Matrix = qxMatrix4<double>;
    Matrix toLevel, fromLevel;
    // The cross product of the normal and the z axis, so its length is the sine of the tilt. The
    // normal (1, 0, 0) gives (0, -1, 0) and an angle of 90. It vanishes for a normal straight up
    // or down, where the run is level already.
    const Point axis(plane->normal.y, -plane->normal.x, 0); // of the turn that lays the plane level
    if (const double sine = axis.Length(); sine > kNothing) {
        // An arc cosine would take slight tilts for none.
        const double angle = std::atan2(sine, plane->normal.z) * qxTraits<double>::RadToDeg;
        const auto& box = run.GetBoundingBox();
        const Point center = box.min + box.GetSize() / 2.0;
        // Both turns need the same axis and centre, or the result would not come back to the run's
        // place.
        toLevel = Matrix::CreateRotationAroundPointDeg(axis.GetNormalized(), center, angle);
        fromLevel = Matrix::CreateRotationAroundPointDeg(axis.GetNormalized(), center, -angle);
    }
    qx3dPolyLine<double> levelRun = run;
    for (Point& point : levelRun.GetPoints()) point.Transform(toLevel, false);
    // The 2D fit has no height. This point lies in the plane itself, so its z serves for the whole
    // result.
    Point onPlane = plane->farthest;
    onPlane.Transform(toLevel, false);

    const auto fitted =
        Convert2dTo3d(mContourFitter.FitPolyLine(Convert3dTo2d(levelRun), tolerance), onPlane.z);
    qx3dContour<double> result;
    for (const auto& element : fitted.GetElements())
        result.AddGeometry(qx3dObjectTransformation::Transform(std::as_const(*element), fromLevel));
    return result;
}

} // namespace cadcam
