#include "geometry/fitting/qxContourArcFitter.h"

#include "geometry/contour/ArcOrLineVisitors.h"
#include "geometry/contour/NegligibleLength.h"
#include "geometry/contour/qx2dSelfIntersectionChecker.h"
#include "geometry/contour/qxGeometryEvaluator.h"
#include "geometry/contour/qxMinSquaredDistance.h"
#include "geometry/contour/qxPolyLineUtils.h"
#include "geometry/core/qxGeometryCopy.h"
#include "geometry/core/qxVectorAngles.h"
#include "geometry/fitting/FeasibleCenters.h"

#include <optional>

namespace cadcam {
namespace {

using Point = qxTPoint2d<double>;
using Line = qx2dLine<double>;
using Arc = qx2dArc<double>;
using ElementPtr = misc::qxAutoPointer<qx2dGeometry<double>>;

constexpr double Eps = qxTraits<double>::Eps;
// How many elements that don't fit are passed over in search of a longer run.
constexpr int MaxMisses = 8;

// An element of the outline; one of the two pointers is set.
struct Element {
    const qx2dGeometry<double>* geometry;
    const Line* line;
    const Arc* arc;
    Point start, middle, end;
};
using Position = std::vector<Element>::const_iterator;

// Those without length have no direction, and their neighbours hold the same point.
std::vector<Element> ReadElements(const qx2dContour<double>& contour) {
    std::vector<Element> elements;
    elements.reserve(contour.GetElements().size());
    for (const auto& pointer : contour.GetElements()) {
        const qx2dGeometry<double>& element = *pointer;
        qx2dArcOrLineConstVisitor<double> visitor;
        element.AcceptVisitor(visitor);
        if (element.GetLength() == 0) continue;
        elements.push_back({&element, visitor.line, visitor.arc, element.GetStartPoint(),
                            qxGeometryEvaluator::GetPointFromParameter(element, 0.5), element.GetEndPoint()});
    }
    return elements;
}

// Whether the places that decide how far an element strays are near: its start, its middle, and where an arc
// is extreme along a direction. Its end is the start of the next one.
template<class Condition>
bool IsElementNear(const Element& element, const Point& direction, const Condition& isNear) {
    if (!isNear(element.start) || !isNear(element.middle)) return false;
    if (element.line || direction == Point() || element.arc->GetLength() == 0) return true;
    const Point radius = element.arc->GetRadius() * direction.GetNormalized();
    for (const Point& extreme : {element.arc->GetCenter() - radius, element.arc->GetCenter() + radius})
        if (qxGeometryEvaluator::GetProjectionPointParameter(*element.arc, extreme) <= 1 && !isNear(extreme))
            return false;
    return true;
}

// The line from the start of the run to its end, if the run stays beside it.
std::optional<Line> FitLine(Position first, Position end, double tolerance) {
    const Line fitted(first->start, end[-1].end);
    if (fitted.GetLength() <= Eps) return {};
    const Point along = fitted.GetEndPoint() - fitted.GetStartPoint(), across(-along.y, along.x);
    const auto isNearLine = [&](const Point& point) {
        return std::sqrt(qxMinSquaredDistance::SquaredDistancePointToSegment(
                   point, fitted.GetStartPoint(), fitted.GetEndPoint())) <= tolerance + Eps;
    };
    const bool isLine = std::all_of(
        first, end, [&](const Element& element) { return IsElementNear(element, across, isNearLine); });
    if (!isLine) return {};
    return fitted;
}

// The middle of the lowest range of centres that suit all elements.
std::optional<Point> FindCenter(Position first, Position end, double maximumRadius, double tolerance) {
    using namespace qxContourArcFitterInternal;
    Position other = end;
    while (other != first && (other[-1].end - first->start).Length() <= Eps) --other;
    if (other == first) return {};
    const qxBisector bisector(first->start, other[-1].end);
    qxIntervals centers = AllCenters;
    for (Position element = first; element != end; ++element) {
        Intersect(centers, element->line
                               ? GetCentersForLine(*element->line, bisector, maximumRadius, tolerance)
                               : GetCentersForArc(*element->arc, bisector, maximumRadius, tolerance));
        if (centers.empty()) return {};
    }
    return bisector.GetCenter((centers[0].low + centers[0].high) / 2);
}

// How far the run turns about a point, in degrees.
double GetTurn(Position first, Position end, const Point& center) {
    double turn = 0;
    for (Position element = first; element != end; ++element) {
        const int steps = element->line ? 1 : 4; // each of less than half a turn
        Point from = element->start;
        for (int i = 1; i <= steps; ++i) {
            const Point to =
                qxGeometryEvaluator::GetPointFromParameter(*element->geometry, double(i) / steps);
            turn += GetSignedAngle(from - center, to - center);
            from = to;
        }
    }
    return turn * qxTraits<double>::RadToDeg;
}

std::optional<Arc> FitArc(Position first, Position end, double maximumRadius, double tolerance) {
    const std::optional<Point> center = FindCenter(first, end, maximumRadius, tolerance);
    if (!center) return {};
    const Point start = first->start, last = end[-1].end;
    const double startAngle = GetDirectionAngleDeg(start - *center);
    const double difference = GetDirectionAngleDeg(last - *center) - startAngle;
    const double sweep = difference + 360 * std::round((GetTurn(first, end, *center) - difference) / 360);
    if (sweep == 0 || std::abs(sweep) > 360) return {};

    const Arc arc(*center, (start - *center).Length(), startAngle, sweep, start, last);
    const auto isNearArc = [&](const Point& point) {
        return qxMinSquaredDistance::CalculateToGeometry(point, arc) <= tolerance * tolerance + Eps;
    };
    const bool isArc = std::all_of(first, end, [&](const Element& element) {
        return IsElementNear(element, element.arc ? element.arc->GetCenter() - *center : Point(), isNearArc);
    });
    if (!isArc) return {};
    return arc;
}

// Lines that run along the first one, or back along it, need no trial.
Position SkipParallelLines(Position first, Position end) {
    if (!first->line) return first;
    const Point direction = (first->end - first->start).GetNormalized();
    return std::find_if(first + 1, end, [&](const Element& element) {
        return !element.line || !(std::abs(Cross(direction, element.end - element.start)) <= Eps);
    });
}

// The end of the longest run that an arc seems to fit. Elements on the circle found last are taken without
// a new fit.
Position FindEndOfRun(Position first, Position end, double maximumRadius, double tolerance) {
    Position next = SkipParallelLines(first, end);
    if (next == end) return end;
    Position endOfRun = next + 1;
    std::optional<Arc> circle;
    const auto isOnCircle = [&](const Element& element) {
        const Point& center = circle->GetCenter();
        return std::abs((element.end - center).Length() - circle->GetRadius()) <= tolerance &&
               (element.line || (element.arc->GetCenter() - center).Length() <= tolerance);
    };
    for (int misses = 0; misses < MaxMisses && next != end; ++next) {
        bool fits = circle && isOnCircle(*next);
        if (!fits) {
            if (const auto arc = FitArc(first, next + 1, maximumRadius, tolerance)) {
                circle = arc;
                fits = true;
            }
        }
        if (fits) endOfRun = next + 1;
        misses = fits ? 0 : misses + 1;
    }
    return endOfRun;
}

// What takes the place of a run, and where the next one starts.
struct Replacement {
    ElementPtr element;
    Position end;
};

// Even a single element is fitted, but for the last one.
Replacement ReplaceRun(Position first, Position end, double maximumRadius, double tolerance) {
    if (first + 1 != end)
        for (Position next = FindEndOfRun(first, end, maximumRadius, tolerance); next != first; --next) {
            if (const auto line = FitLine(first, next, tolerance)) return {ElementPtr(new Line(*line)), next};
            if (const auto arc = FitArc(first, next, maximumRadius, tolerance))
                return {ElementPtr(new Arc(*arc)), next};
        }
    return {qxGeometryCopy::CopyGeometry2dPtr(*first->geometry), first + 1};
}

} // namespace

qx2dContour<double> qxContourArcFitter::Fit(const qx2dContour<double>& contour, double maximumRadius,
                                            double tolerance) {
    if (contour.GetElements().size() < 2) return contour;
    const std::vector<Element> elements = ReadElements(contour);
    if (elements.empty()) return contour;
    qx2dContour<double> fitted;
    for (Position first = elements.begin(); first != elements.end();) {
        const Replacement replacement = ReplaceRun(first, elements.end(), maximumRadius, tolerance);
        fitted.AddGeometry(replacement.element);
        first = replacement.end;
    }
    return fitted;
}

qx2dContour<double> qxContourArcFitter::FitContour(const qx2dContour<double>& contour,
                                                   double tolerance) const {
    return tolerance == 0 ? contour : Fit(contour, mMaximumRadius, tolerance);
}

qx2dContour<double> qxContourArcFitter::FitPolyLine(const qx2dPolyLine<double>& polyLine,
                                                    double tolerance) const {
    constexpr std::size_t fewestPoints = 5;
    const qx2dContour<double> lines(polyLine);
    return polyLine.GetPoints().size() < fewestPoints ? lines : FitContour(lines, tolerance);
}

std::vector<qx2dContour<double>>
qxContourArcFitter::FitPolyLines(const std::vector<qx2dPolyLine<double>>& polyLines, double tolerance) const {
    constexpr int maxAttempts = 11;
    const bool isFittable = tolerance > 0 && !qx2dSelfIntersectionChecker::HasSelfIntersections(polyLines);
    for (int attempt = 0; isFittable && attempt < maxAttempts; ++attempt, tolerance /= 2) {
        std::vector<qx2dContour<double>> fitted;
        for (const qx2dPolyLine<double>& polyLine : polyLines) {
            qx2dContour<double> contour = FitPolyLine(polyLine, tolerance);
            if (!IsContourLengthNegligible(contour)) fitted.push_back(std::move(contour));
        }
        if (!qx2dSelfIntersectionChecker::HasSelfIntersections(fitted)) return fitted;
    }
    return qxPolyLineUtils::ToContours(polyLines);
}

} // namespace cadcam
