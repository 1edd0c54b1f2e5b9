/*
 * Finds where the centre of a new arc may lie so that the arc passes through two given points and
 * stays within a tolerance of a line or arc. The centre moves along the bisector of the two
 * points, so it is a single number t, the signed distance from their middle. Each condition
 * becomes a linear or quadratic inequality in t, whose solution is a list of intervals. The lists
 * are intersected where conditions must hold together and united where one of them suffices.
 */
#include "geometry/fitting/FeasibleCenters.h"

#include "geometry/contour/QuadraticEquation.h"

#include <algorithm>

namespace cadcam::qxContourArcFitterInternal {
namespace {

using Point = qxTPoint2d<double>;

constexpr double Eps = qxTraits<double>::Eps;
// The width of the whole range, 1e308, still fits into a double.
constexpr double Limit = 5e307; // in place of infinity

// Returns the kind of solution and puts the roots in ascending order, whatever the sign of a2.
int Solve(double a2, double a1, double a0, double& low, double& high) {
    qxQuadraticEquation<double> equation{a2, a1, a0, -1, 0, Eps};
    const int solutions = SolveQuadraticEquation(equation, low, high);
    if (low > high) std::swap(low, high);
    return solutions;
}

// The far side of the arc's circle is no closer to the centre than the new circle.
qxIntervals GetCentersForArcInnerLimit(const qx2dArc<double>& arc, const qxBisector& bisector,
                                       double tolerance) {
    const Point fromStart = bisector.middle - bisector.start, fromCenter = bisector.middle - arc.GetCenter();
    const double reach = arc.GetRadius() + tolerance;
    // With r as the new radius and d as the distance between the centres, the condition is r <= d
    // + reach. Squared and divided by twice the reach, it reads k1 * t + k0 <= d, as the squares
    // of t cancel out.
    const double k1 = Dot(fromStart - fromCenter, bisector.normal) / reach,
                 k0 = (fromStart.Length2() - fromCenter.Length2() - reach * reach) / (2 * reach);
    qxIntervals centers = SolveLinearInequality(k1, k0);
    Intersect(centers, SolveSquareInequality(bisector.normal.Length2() - k1 * k1,
                                             2 * Dot(bisector.normal, fromCenter) - 2 * k0 * k1,
                                             fromCenter.Length2() - k0 * k0));
    // Where the left side is negative the condition holds anyway, as d can't be. Squaring was
    // valid just for the other centres.
    Unite(centers, SolveLinearInequality(-k1, -k0));
    return centers;
}

// Nor is it farther away.
qxIntervals GetCentersForArcOuterLimit(const qx2dArc<double>& arc, const qxBisector& bisector,
                                       double tolerance) {
    const Point fromStart = bisector.middle - bisector.start, fromCenter = bisector.middle - arc.GetCenter();
    const double reach = arc.GetRadius() - tolerance;
    // The division below needs a positive reach, so a tolerance as large as the arc's radius
    // leaves no centres.
    if (reach <= Eps) return {};
    const double k1 = Dot(fromStart - fromCenter, bisector.normal) / reach,
                 k0 = (fromStart.Length2() - fromCenter.Length2() - reach * reach) / (2 * reach);
    // Here r >= d + reach, so k1 * t + k0 must be at least d and can't be negative; hence no union
    // as above. For an arc of radius 10, d = 2 and tolerance 0.1, both limits together keep r
    // between 11.9 and 12.1.
    qxIntervals centers = SolveLinearInequality(k1, k0);
    Intersect(centers, SolveSquareInequality(k1 * k1 - bisector.normal.Length2(),
                                             2 * k0 * k1 - 2 * Dot(bisector.normal, fromCenter),
                                             k0 * k0 - fromCenter.Length2()));
    return centers;
}

} // namespace

const qxIntervals AllCenters{{-Limit, Limit}};

// The points must differ, as their distance is a divisor. From (0, 0) to (4, 0) the middle is (2,
// 0) and the normal (0, 1), so t = 3 is the centre (2, 3).
qxBisector::qxBisector(const Point& from, const Point& other)
    : start(from), middle((from + other) / 2),
      normal(Point(-(other.y - from.y), other.x - from.x) / (other - from).Length()) {}

// Compares all pairs. [0, 2], [5, 9] with [1, 6] gives [1, 2], [5, 6]. Intervals that just touch
// leave a single point.
void Intersect(qxIntervals& intervals, const qxIntervals& other) {
    qxIntervals common;
    for (auto a = intervals.begin(), end = intervals.end(); a != end; ++a)
        for (const qxInterval& b : other)
            if (const qxInterval both{std::max(a->low, b.low), std::min(a->high, b.high)};
                both.low <= both.high)
                common.push_back(both);
    intervals = std::move(common);
}

void Unite(qxIntervals& intervals, const qxIntervals& other) {
    intervals.insert(intervals.end(), other.begin(), other.end());
    std::sort(intervals.begin(), intervals.end(), [](const auto& a, const auto& b) { return a.low < b.low; });
    qxIntervals joined;
    for (const qxInterval& next : intervals) {
        // After sorting, an interval can only join the last one. The maximum matters when it lies
        // inside that one: [0, 9] and [1, 2] stay [0, 9].
        if (!joined.empty() && next.low <= joined.back().high)
            joined.back().high = std::max(joined.back().high, next.high);
        else
            joined.push_back(next);
    }
    intervals = std::move(joined);
}

// Solves a1 * x + a0 >= 0. For 2x - 6 the result starts at 3, for -2x + 6 it ends there. Without a
// slope the constant decides for all x.
qxIntervals SolveLinearInequality(double a1, double a0) {
    if (std::abs(a1) <= Eps) return a0 >= 0 ? AllCenters : qxIntervals{};
    const double x = -a0 / a1;
    return {a1 > 0 ? qxInterval{x, Limit} : qxInterval{-Limit, x}};
}

// Solves a2 * x² + a1 * x + a0 >= 0. x² - 4 holds outside -2 and 2, and 4 - x² between them.
qxIntervals SolveSquareInequality(double a2, double a1, double a0) {
    double low = 0, high = 0;
    switch (Solve(a2, a1, a0, low, high)) {
    case qxTwoRoots:
        if (a2 > 0) return {{-Limit, low}, {high, Limit}};
        return {{low, high}};
    case qxOneRoot:
        // A parabola that touches zero holds everywhere if it opens upwards, otherwise at the root
        // alone. Without a square term it is a line, and its slope tells the side.
        if (std::abs(a2) > Eps) return a2 > 0 ? AllCenters : qxIntervals{{low, low}};
        return {a1 > 0 ? qxInterval{low, Limit} : qxInterval{-Limit, low}};
    case qxEverything:
        return AllCenters;
    case qxNoRealRoot:
    case qxNothing:
        // Without a root the sign never changes, so the value at 0 decides.
        return a0 >= 0 ? AllCenters : qxIntervals{};
    }
    throw misc::qxException(0, u"cadcam::qxContourArcFitterInternal::SolveSquareInequality: Unknown type of "
                               u"solution of square equation in SolveSquareInequality");
}

// Points 6 apart with a maximum radius of 5 give t² + 9 - 25 <= 0, so t runs from -4 to 4. There
// is no root when half the distance exceeds the maximum.
qxIntervals GetCentersForMaxRadius(const qxBisector& bisector, double maximumRadius) {
    const Point fromStart = bisector.middle - bisector.start;
    double low, high;
    const int solutions = Solve(bisector.normal.Length2(), 2 * Dot(fromStart, bisector.normal),
                                fromStart.Length2() - maximumRadius * maximumRadius, low, high);
    if (solutions == qxNoRealRoot) return {};
    return {{low, high}};
}

// The point's distance from the centre may differ from the radius by the tolerance: for radius 5
// and 0.1, from 4.9 to 5.1. Squaring turns both bounds into one inequality, (k1 * t + k0)² <=
// radius². The tolerance is a divisor and must not be zero.
qxIntervals GetCentersForPoint(const Point& point, const qxBisector& bisector, double tolerance) {
    const auto& [start, middle, normal] = bisector;
    const double k1 = Dot(start - point, normal) / tolerance,
                 k0 = ((point - middle).Length2() - (start - middle).Length2() - tolerance * tolerance) /
                      (2 * tolerance);
    return SolveSquareInequality(normal.Length2() - k1 * k1, 2 * (Dot(middle - start, normal) - k1 * k0),
                                 (middle - start).Length2() - k0 * k0);
}

qxIntervals GetCentersForSegmentInterior(const Point& segmentStart, const Point& segmentEnd,
                                         const qxBisector& bisector, double tolerance) {
    const auto& [start, middle, normal] = bisector;
    const Point along = segmentEnd - segmentStart;
    const double length = along.Length();
    if (length == 0) return AllCenters;
    // The distance of the centre from the segment's line, to the left, is slope * t + ofMiddle.
    const double slope = Cross(along, normal) / length,
                 ofMiddle = Cross(along, middle - segmentStart) / length;
    // Requires the segment's line to be at least the radius less the tolerance away, with the
    // centre on the given side. The linear condition removes solutions that squaring adds from the
    // other side.
    const auto getCentersOnSide = [&](double side) {
        const double margin = ofMiddle + side * tolerance;
        qxIntervals centers = SolveSquareInequality(slope * slope - normal.Length2(),
                                                    2 * (Dot(start - middle, normal) + margin * slope),
                                                    margin * margin - (start - middle).Length2());
        Intersect(centers, SolveLinearInequality(side * slope, side * margin));
        return centers;
    };
    qxIntervals centers = getCentersOnSide(1);
    Unite(centers, getCentersOnSide(-1));

    // Beyond the segment's ends its nearest point is an end, which has its own condition.
    const double speed = Dot(normal, along);
    // The foot of the perpendicular from the centre doesn't move with t here. If both ends lie on
    // the same side of the bisector, it never falls within the segment.
    if (std::abs(speed) <= Eps) {
        if (Cross(segmentStart - middle, normal) * Cross(segmentEnd - middle, normal) > 0) return AllCenters;
    } else {
        // These are the values of t at which the foot passes the ends. For the segment (0, 0) to
        // (4, 0), middle (1, 5) and normal (1, 0) they are -1 and 3, and centres beyond them are
        // free of this condition.
        const auto [first, last] =
            std::minmax({Dot(segmentStart - middle, along) / speed, Dot(segmentEnd - middle, along) / speed});
        Unite(centers, {{-Limit, first}, {last, Limit}});
    }
    return centers;
}

qxIntervals GetCentersForLine(const qx2dLine<double>& line, const qxBisector& bisector, double maximumRadius,
                              double tolerance) {
    qxIntervals centers = GetCentersForMaxRadius(bisector, maximumRadius);
    Intersect(centers, GetCentersForPoint(line.GetStartPoint(), bisector, tolerance));
    Intersect(centers, GetCentersForPoint(line.GetEndPoint(), bisector, tolerance));
    Intersect(centers,
              GetCentersForSegmentInterior(line.GetStartPoint(), line.GetEndPoint(), bisector, tolerance));
    return centers;
}

// The ends are tested as points, while the two limits look at the arc's whole circle and ignore
// its sweep.
qxIntervals GetCentersForArc(const qx2dArc<double>& arc, const qxBisector& bisector, double maximumRadius,
                             double tolerance) {
    qxIntervals centers = GetCentersForMaxRadius(bisector, maximumRadius);
    Intersect(centers, GetCentersForPoint(arc.GetStartPoint(), bisector, tolerance));
    Intersect(centers, GetCentersForPoint(arc.GetEndPoint(), bisector, tolerance));
    Intersect(centers, GetCentersForArcInnerLimit(arc, bisector, tolerance));
    Intersect(centers, GetCentersForArcOuterLimit(arc, bisector, tolerance));
    return centers;
}

} // namespace cadcam::qxContourArcFitterInternal
