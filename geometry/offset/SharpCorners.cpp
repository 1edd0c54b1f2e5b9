/*
 * Replaces arcs of a given radius and direction by the tangents at their ends, lengthened until
 * they meet or reach a limit. The public functions convert to double, make the offset where one is
 * wanted, and describe the arcs to replace in a CornerRule. SharpenOutlines then goes through the
 * outlines in order with one CornerChecker. A new corner is tested against the outlines as they
 * are by then, the corners accepted earlier in the same outline and, if given, the input. Of two
 * corners that would collide, the earlier one therefore wins.
 */
#include "geometry/offset/SharpCorners.h"

#include "geometry/contour/ArcOrLineVisitors.h"
#include "geometry/contour/CalculateIntersections.h"
#include "geometry/contour/LinesIntersection.h"
#include "geometry/contour/TreeIntersections.h"
#include "geometry/contour/qx2dArcMerger.h"
#include "geometry/contour/qx2dContourUtils.h"
#include "geometry/offset/FixContourJoints.h"
#include "geometry/offset/PrecisionOfContours.h"
#include "geometry/offset/qx2dContourOffsetterImpl.h"
#include "geometry/polygon/ContourOrientation.h"

#include <algorithm>

namespace cadcam {
namespace {

using Point = qxTPoint2d<double>;
using Line = qx2dLine<double>;
using Arc = qx2dArc<double>;
using Contour = qx2dContour<double>;
using Contours = std::vector<Contour>;
using Element = misc::qxAutoPointer<qx2dGeometry<double>>;
using InputTree = qxBoundingBoxesTree<qx2dGeometry<double>, misc::qxAutoPointer, qxBBoxTreeContainer>;

constexpr double Eps = qxTraits<double>::Eps;
// A little more than a half circle, so that one whose sweep was rounded up still counts.
constexpr double WidestArc = 180.001; // degrees

// Which arcs are taken for corners, and how far their tangents may reach. The angles in the limits
// are those between the sides of the corner, in degrees.
struct CornerRule {
    double radius;
    bool areClockwise;
    qxSharpCornerLimits<double> limits;
};

[[noreturn]] void Fail(const char* operation, const char* message) {
    throw misc::qxException(
        0, misc::qxstring("cadcam::qx2dContourOffsetterImpl::" + std::string(operation) + ": " + message));
}

// Checks the limits in the caller's precision, because the room left for rounding has to fit that
// type. Angles from 5 to 179 degrees pass.
template<class T> CornerRule MakeRule(T radius, bool areClockwise, const qxSharpCornerLimits<T>& limits) {
    const char* const operation = "ReplaceArcsWithSharpCorners";
    constexpr T eps = qxTraits<T>::Eps;
    if (radius <= eps) Fail(operation, "Arc radius must be greater than zero.");
    if (limits.startAngle < 5 - eps) Fail(operation, "Start angle must be greater or equal to 5 degrees.");
    if (limits.endAngle > 179 + eps) Fail(operation, "End angle must be lower or equal to 179 degrees.");
    if (limits.extensionLength <= eps) Fail(operation, "Extension length must be greater than zero.");
    return {radius, areClockwise, {limits.extensionLength, limits.startAngle, limits.endAngle}};
}

template<class E> void Add(Contour& contour, const E& element) {
    contour.AddGeometry(misc::MakeAuto<E>(element));
}

// Where the tangents at the arc's ends meet. When that is farther than the length beyond the arc, they end
// before, and an arc between them reaches just as far.
Contour ReplaceArcWithSharpCorner(const Arc& arc, double length) {
    constexpr double smallestSweep = 5, halfCircle = 0.001;
    const Point &start = arc.GetStartPoint(), &end = arc.GetEndPoint(), center = arc.GetCenter();
    const double sweep = arc.GetSweepAngle();
    Contour corner;
    // Such an arc comes back as it is, as the only element of the corner: nearly flat, wider than
    // a half circle, or with ends that coincide.
    if (std::abs(sweep) <= smallestSweep + Eps || std::abs(sweep) > WidestArc ||
        SquaredDistance(start, end) <= qxTraits<double>::Eps2) {
        Add(corner, arc);
        return corner;
    }
    // The unit tangent in the direction of travel, which is the radius turned left for
    // counter-clockwise arcs and right for clockwise ones.
    const auto getTangent = [&](const Point& point) {
        const Point radius = (point - center).GetNormalized();
        return sweep < 0 ? Point(radius.y, -radius.x) : Point(-radius.y, radius.x);
    };
    // The one at the end is turned round, so that both lead from the arc towards the tip.
    const Point alongStart = getTangent(start), alongEnd = Point() - getTangent(end); // away from the arc
    // Goes out along one tangent, round an arc in the same direction as the old one, and back
    // along the other. Both tangents get the same length, so the new centre has to be equally far
    // from both new ends.
    const auto addRoundCorner = [&](const Point& newCenter, double tangentLength) {
        const Point arcStart = start + alongStart * tangentLength, arcEnd = end + alongEnd * tangentLength;
        Add(corner, Line(start, arcStart));
        Add(corner, Arc(newCenter, arcStart, arcEnd, sweep < 0));
        Add(corner, Line(arcEnd, end));
    };
    // The tangents of a half circle are parallel and have no tip, so this has to come before they
    // are intersected. The half circle keeps its radius and moves outwards by the length.
    if (std::abs(std::abs(sweep) - 180) <= halfCircle) {
        addRoundCorner(center + (alongStart + alongEnd) * (length / 2), length);
        return corner;
    }

    Point tip;
    if (!CalcLinesIntersectionPoint(Line(start, start + alongStart), Line(end, end + alongEnd), tip))
        return corner;
    const double radius = arc.GetRadius(), toTip = (tip - center).Length();
    // A quarter circle of radius 1 about (0,0) from (1,0) to (0,1) has its tip at (1,1), which is
    // 0.414 beyond the arc. A length of 0.5 is enough for two lines.
    if (toTip - radius <= length + Eps) {
        Add(corner, Line(start, tip));
        Add(corner, Line(tip, end));
        return corner;
    }
    // Circles that touch both tangents lie on the line to the tip, and grow smaller towards it in proportion.
    const double tangentLength = (start - tip).Length() * length / (toTip - radius);
    // For the same quarter circle a length of 0.2 gives the ratio 0.2 / 0.414 = 0.483. The lines
    // are 0.483 long, the centre is (0.483, 0.483) and the radius 0.517, so the new arc reaches
    // 1.2 from the old centre, just 0.2 beyond the old arc.
    addRoundCorner(center + (tip - center) * (length / (toTip - radius)), tangentLength);
    return corner;
}

// Finds out whether new corners cut into anything else.
class CornerChecker {
public:
    // The outlines are copied, since finished ones replace them. The input is only referred to and
    // has to outlive the checker.
    CornerChecker(const Contours& outlines, const InputTree& input, double clearance)
        : mOutlines(outlines), mInput(input), mClearance(clearance) {}

    // The answer depends on what AddCorner and FinishOutline were given before. The input comes
    // last, as that test has to offset the corner first.
    bool IsFree(const Contour& corner) const {
        for (const Contour& outline : mOutlines)
            if (MeetsInside(corner, outline)) return false;
        return !MeetsInside(corner, mCorners) && !MeetsInput(corner);
    }
    void AddCorner(const Contour& corner) { mCorners.AppendContour(corner); }
    // The corners of a finished outline are part of it.
    void FinishOutline(std::size_t index, const Contour& outline) {
        // The index is the position in the list given to the constructor. The corners are
        // forgotten because the new outline contains them; the next outline starts without any.
        mOutlines[index] = outline;
        mCorners = {};
    }

private:
    // The corner always meets the outline at its own ends.
    static bool MeetsInside(const Contour& corner, const Contour& others) {
        // Intersections this close to either end of the corner don't count. The arc being replaced
        // is still in the outline, and touches its tangents just there.
        constexpr double nearEnd = 1e-4;
        const auto box = corner.GetBoundingBox();
        const Point start = corner.GetStartPoint(), end = corner.GetEndPoint();
        return std::ranges::any_of(others.GetElements(), [&](const auto& other) {
            // Comparing boxes is cheap and spares the intersection with elements that are far
            // away.
            if (!qx2dBoundingBox<double>::IsOverlapping(box, std::as_const(*other).GetBoundingBox(), 0))
                return false;
            const auto records =
                CalculateIntersections<double>(static_cast<const qx2dGeometry<double>&>(corner), *other);
            return std::ranges::any_of(records, [&](const auto& record) {
                return (record.point - start).Length() > nearEnd && (record.point - end).Length() > nearEnd;
            });
        });
    }
    bool MeetsInput(const Contour& corner) const {
        // Callers without an input pass an empty tree, and no offset of the corner is needed.
        if (mInput.GetElements().empty()) return false;
        // It is not the corner itself that must stay off the input, but the corner moved to its
        // left by the clearance.
        const Contours moved = qx2dContourOffsetterImpl::OffsetContoursLeft<double>({corner}, mClearance);
        return std::ranges::any_of(
            moved, [this](const Contour& contour) { return DoesContourIntersectTree(contour, mInput); });
    }

    Contours mOutlines;
    // Accepted corners of the outline in progress, which mOutlines still holds with its arcs.
    Contour mCorners;
    const InputTree& mInput;
    const double mClearance;
};

// An arc made by an offset has the distance as its radius, up to rounding: for a radius of 10 a
// difference of 1e-5 is allowed. Arcs of other radii, or that turn the other way, are part of the
// shape and stay.
bool IsCorner(const Arc& arc, const CornerRule& rule) {
    const double sweep = arc.GetSweepAngle(), radius = arc.GetRadius();
    return std::abs(sweep) <= WidestArc &&
           std::abs(radius - rule.radius) <= std::min(radius, rule.radius) * 1e-6 &&
           (sweep <= Eps) == rule.areClockwise;
}

// Empty when the arc has to stay.
Contour FindSharpCorner(const Arc& arc, const CornerRule& rule, const CornerChecker& checker) {
    constexpr double firstExtension = 1000;
    const auto& limits = rule.limits;
    // The angle between the sides of the corner: a sweep of 90 leaves 90 degrees, a sweep of 170 a
    // narrow corner of 10.
    const double angle = 180 - std::abs(arc.GetSweepAngle());
    // Within the angle limits a length 1000 times as large is tried first, which normally reaches
    // the tip. If that corner hits something, the plain length follows. With limits of 30 and 150,
    // a corner of 90 degrees gets both tries and one of 10 degrees just the second.
    std::vector<double> lengths{limits.extensionLength};
    if (angle + Eps >= limits.startAngle && limits.endAngle + Eps >= angle)
        lengths.insert(lengths.begin(), firstExtension * limits.extensionLength);
    for (const double length : lengths)
        if (Contour corner = ReplaceArcWithSharpCorner(arc, length); checker.IsFree(corner)) return corner;
    return {};
}

Contour SharpenOutline(const Contour& outline, const CornerRule& rule, CornerChecker& checker) {
    // An arc may come in several pieces. They have to be joined first, as each piece would
    // otherwise get a corner of its own.
    const Contour merged = qx2dArcMerger::MergeArcs(Contour(outline), false);
    const bool isClosed = outline.IsClosed();
    Contour result;
    auto& elements = result.EditElements();
    std::size_t toTip = 0; // from the last element back to the tip that the outline begins with
    bool beginsWithCorner = false;
    for (const Element& element : merged.GetElements()) {
        qx2dArcOrLineConstVisitor<double> kind;
        std::as_const(*element).AcceptVisitor(kind);
        Contour corner;
        if (kind.arc && IsCorner(*kind.arc, rule)) corner = FindSharpCorner(*kind.arc, rule, checker);
        if (corner.GetElements().empty()) {
            elements.push_back(element);
            continue;
        }
        // From now on later corners of this outline are tested against this one too.
        checker.AddCorner(corner);
        const bool isFirst = &element == &merged.GetElements().front(),
                   isLast = &element == &merged.GetElements().back();
        if (isFirst) beginsWithCorner = true;
        // Two lines give 1, and lines with an arc between them give 2. An arc that came back
        // unchanged gives 0, and nothing is moved.
        if (isLast) toTip = corner.GetElements().size() - 1;
        // Open outlines begin and end at a tip.
        if (!isClosed && isFirst)
            corner.EditElements().pop_front();
        else if (!isClosed && isLast)
            corner.EditElements().pop_back();
        result.AppendContour(corner);
    }
    // Only the starting point of the ring changes. When the last corner is S-T and T-E, T-E moves
    // to the front and the outline begins at the tip T. Otherwise, if the first corner is A-T and
    // T-B, A-T moves to the end.
    if (isClosed && toTip > 0)
        elements.splice(elements.begin(), elements, std::prev(elements.end(), std::ptrdiff_t(toTip)),
                        elements.end());
    else if (isClosed && beginsWithCorner)
        elements.splice(elements.end(), elements, elements.begin());

    // Compared with the outline that came in, not with true: one that was not valid before need
    // not become so.
    if (result.IsValid(0) != outline.IsValid(0))
        Fail("ReplaceArcsWithSharpCorners", "Bad output, IsContinuous check failed.");
    if (result.IsClosed() != isClosed)
        Fail("ReplaceArcsWithSharpCorners", "Bad output, IsClosed check failed.");
    return result;
}

// By default there is no input to avoid. Outlines are replaced in the checker one by one, so later
// ones are tested against the sharp corners of those before them.
Contours SharpenOutlines(const Contours& outlines, const CornerRule& rule,
                         const InputTree& input = InputTree(), double clearance = 0) {
    CornerChecker checker(outlines, input, clearance);
    Contours results;
    for (const Contour& outline : outlines) {
        results.push_back(SharpenOutline(outline, rule, checker));
        checker.FinishOutline(results.size() - 1, results.back());
    }
    return results;
}

// Lines that run straight back along the line before them.
void RemoveReversedLinePairs(Contour& outline) {
    auto& elements = outline.EditElements();
    const auto isReversed = [](const Element& a, const Element& b) {
        qx2dArcOrLineConstVisitor<double> first, second;
        std::as_const(*a).AcceptVisitor(first);
        std::as_const(*b).AcceptVisitor(second);
        // The points are compared exactly, so a line that runs back but stops short of the start
        // is kept.
        return first.line && second.line && a->GetStartPoint() == b->GetEndPoint() &&
               a->GetEndPoint() == b->GetStartPoint();
    };
    for (auto pair = std::ranges::adjacent_find(elements, isReversed); pair != elements.end();
         pair = std::adjacent_find(pair, elements.end(), isReversed))
        pair = elements.erase(pair, std::next(pair, 2));
}

// Everything is done in double.
template<class T> Contours ToDouble(const std::vector<qx2dContour<T>>& contours) {
    // Copied in double as well, so that later changes in place don't reach the caller's elements.
    if constexpr (std::is_same_v<T, double>)
        return qx2dContour<double>::CopyDeep(contours);
    else
        return ToDoubleContours(contours);
}
// In float the result can have fewer outlines, as those that round to nothing are left out.
template<class T> std::vector<qx2dContour<T>> Round(const Contours& contours) {
    if constexpr (std::is_same_v<T, double>)
        return contours;
    else
        return ToFloatContours(contours);
}

template<class T> void CheckLength(const char* operation, const qxSharpCornerLimits<T>& limits) {
    if (limits.extensionLength < 0) Fail(operation, "Extension length must be greather or equal to zero");
}

} // namespace

template<class T>
std::vector<qx2dContour<T>> SharpCornersOffsetContourOutside(const std::vector<qx2dContour<T>>& contours,
                                                             T distance,
                                                             const qxSharpCornerLimits<T>& limits) {
    CheckLength("SharpCornersOffsetContourOutside", limits);
    Contours offsets = qx2dContourOffsetterImpl::OffsetContoursOutside<double>(ToDouble(contours), distance);
    if (offsets.empty()) return {};
    // The arcs around corners turn left then, also when the region shrinks.
    qx2dContourUtils::OrientClosed(offsets, distance < 0);
    // The rule goes by the direction of arcs, so the outlines had to be oriented before.
    Contours results = SharpenOutlines(offsets, MakeRule(std::abs(distance), false, limits));
    // Tips can leave lines that run out and back; these go before the joints are mended.
    for (Contour& outline : results) {
        RemoveReversedLinePairs(outline);
        FixContourJoints(outline);
    }
    return Round<T>(results);
}

template<class T>
std::vector<qx2dContour<T>> SharpCornersOffsetContourLeft(const std::vector<qx2dContour<T>>& contours,
                                                          T distance, const qxSharpCornerLimits<T>& limits,
                                                          T clearance) {
    CheckLength("SharpCornersOffsetContourLeft", limits);
    const Contours input = ToDouble(contours),
                   offsets = qx2dContourOffsetterImpl::OffsetContoursLeft<double>(input, distance);
    if (offsets.empty()) return {};
    // To the left of the input, arcs about its corners run clockwise, and to the right, for a
    // negative distance, counter-clockwise. The tree is a temporary that lives until the whole
    // expression is done, which is as long as the checker refers to it.
    return Round<T>(SharpenOutlines(offsets, MakeRule(std::abs(distance), distance > 0, limits),
                                    InputTree(qx2dContourUtils::CollectGeometries(input)), clearance));
}

template<class T>
std::vector<qx2dContour<T>> ReplaceArcsWithSharpCorners(const std::vector<qx2dContour<T>>& contours, T radius,
                                                        bool areClockwise,
                                                        const qxSharpCornerLimits<T>& limits) {
    // Without contours the radius and the limits aren't checked.
    if (contours.empty()) return {};
    // No input is passed, so corners are tested only against the outlines and each other.
    return Round<T>(SharpenOutlines(ToDouble(contours), MakeRule(radius, areClockwise, limits)));
}

#define QX_PRECISION(T)                                                                                      \
    template std::vector<qx2dContour<T>> SharpCornersOffsetContourOutside(                                   \
        const std::vector<qx2dContour<T>>&, T, const qxSharpCornerLimits<T>&);                               \
    template std::vector<qx2dContour<T>> SharpCornersOffsetContourLeft(const std::vector<qx2dContour<T>>&,   \
                                                                       T, const qxSharpCornerLimits<T>&, T); \
    template std::vector<qx2dContour<T>> ReplaceArcsWithSharpCorners(const std::vector<qx2dContour<T>>&, T,  \
                                                                     bool, const qxSharpCornerLimits<T>&);
QX_PRECISION(float)
QX_PRECISION(double)

} // namespace cadcam
