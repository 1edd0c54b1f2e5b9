/*
 * Checks the profile of a revolved tool part, with x as radius and y as height. Validate turns the
 * profile into a polyline and looks in turn at its heights, negative radii, self-intersection and
 * direction. Each problem goes to a hook that throws an error number, and qxPartKindValidation
 * puts in numbers of its own. A hook may also return, and then the checks after it still run.
 */
#include "tools/qxToolPartProfileValidation.h"

#include "geometry/contour/qx2dGeometryPolygonizer.h"
#include "tools/qxRevolvedProfileValidation.h"

#include <algorithm>

namespace cadcam {
namespace {

using Point = qxTPoint2d<double>;
using Points = std::vector<Point>;

constexpr double Tolerance = 1e-6; // of heights and radii
constexpr double Eps = qxTraits<double>::Eps;

bool IsOnAxis(const Point& p) {
    return std::abs(p.x) <= Eps;
}
bool AreEqual(const Point& a, const Point& b) {
    return std::abs(a.x - b.x) <= Eps && std::abs(a.y - b.y) <= Eps;
}

qx2dPolyLine<double> RemoveDuplicatePoints(const qx2dPolyLine<double>& polyLine) {
    qx2dPolyLine<double> distinct;
    const Point* previous = nullptr;
    for (const Point& point : polyLine.GetPoints()) {
        // A point is compared with its direct predecessor, even if that one was dropped itself,
        // and not with the last point kept.
        if (!previous || !AreEqual(*previous, point)) distinct.AddPointIfDistinct(point);
        previous = &point;
    }
    return distinct;
}

// Not on parallel lines, even when these lie on one another.
bool SegmentsIntersect(const Point& a0, const Point& a1, const Point& b0, const Point& b1) {
    const Point a = a0 - a1, b = b0 - b1;
    const double determinant = Cross(a, b);
    if (std::abs(determinant) <= Eps) return false;
    // This is where the two endless lines cross. From (2, 1) to (0, 1) and from (1, 0) to (1, 2),
    // the determinant is -4 and the sum (-4, -4), which gives (1, 1). The range tests then decide
    // whether the point lies on both segments.
    const Point crossing = (Cross(a0, a1) * b - Cross(b0, b1) * a) / determinant;
    const auto isWithin = [](double value, double end1, double end2) {
        return std::min(end1, end2) - Eps <= value && value <= std::max(end1, end2) + Eps;
    };
    return isWithin(crossing.x, a0.x, a1.x) && isWithin(crossing.x, b0.x, b1.x) &&
           isWithin(crossing.y, a0.y, a1.y) && isWithin(crossing.y, b0.y, b1.y);
}

// Whether the contour bars the way straight to the axis. The segment that begins at the point doesn't count.
template<class Iterator> bool IsBarredFromAxis(Iterator point, Iterator end) {
    const Point foot(0, point->y);
    for (auto i = std::next(point); std::next(i) < end; ++i)
        if (SegmentsIntersect(*point, foot, *i, *std::next(i))) return true;
    return false;
}

// An open profile is closed by leading its ends to the axis.
void CheckHorizontalLinesThroughEnds(const Points& points) {
    if (points.size() < 4) return;
    std::size_t first = 0, last = points.size() - 1;
    while (first < last && IsOnAxis(points[first])) ++first;
    while (last > first && IsOnAxis(points[last])) --last;
    // Ends at the same height reach the axis along one line, so there is nothing to check.
    if (std::abs(points[first].y - points[last].y) <= Eps) return;
    if (IsBarredFromAxis(points.begin() + std::ptrdiff_t(first), points.end())) throw qxcadcamException(2321);
    const auto backwards = [&points](std::size_t index) {
        return std::make_reverse_iterator(points.begin() + std::ptrdiff_t(index));
    };
    // A reverse iterator refers to the element before its base, hence last + 1. With first 0 and
    // last 4 the walk visits points 4, 3, 2, 1 and 0.
    if (last > first + 2 && IsBarredFromAxis(backwards(last + 1), backwards(first)))
        throw qxcadcamException(2322);
}

void CheckSelfIntersection(const qx2dContour<double>& profile, const qx2dPolyLine<double>& outline) {
    // The profile itself is tested, but the search for a better reason uses the polyline. If an
    // end is barred from the axis, 2321 or 2322 is thrown and 2324 is never reached.
    if (!qxRevolvedProfileValidation::IsSelfIntersecting(profile)) return;
    if (!outline.IsClosed()) CheckHorizontalLinesThroughEnds(outline.GetPoints()); // a better reason
    throw qxcadcamException(2324);
}

// The outermost segment at middle height runs upwards when the profile runs counter-clockwise.
bool HasWrongPointOrder(const qx2dPolyLine<double>& outline) {
    const auto& points = outline.GetPoints();
    const auto box = outline.GetBoundingBox();
    const double middle = (box.min.y + box.max.y) / 2;
    double outermost = -qxTraits<double>::Huge;
    bool isFalling = false;
    for (std::size_t i = 1; i < points.size(); ++i) {
        const Point &start = points[i - 1], &end = points[i];
        const double x = std::min(start.x, end.x);
        // Skips segments that lie wholly above or below the middle, and those no further out than
        // the best so far. For (0, 0), (5, 0), (5, 10), (0, 10) the middle is 5 and the segment at
        // x 5 is chosen. It rises, so the order is right, and the reverse order would make it
        // fall.
        if ((start.y - middle) * (end.y - middle) > 0 || x <= outermost + Eps) continue;
        outermost = x;
        isFalling = start.y - Eps > end.y;
    }
    return isFalling;
}

} // namespace

void qxToolPartProfileValidation::Validate(const qx2dContour<double>& profile) const {
    if (profile.GetElements().empty()) return;
    const auto outline = RemoveDuplicatePoints(qx2dGeometryPolygonizer<double>::Polygonize(profile, 0.01f));
    // Fewer than two distinct points count as valid, just like an empty profile.
    if (outline.GetPoints().size() < 2) return;
    const auto box = outline.GetBoundingBox();
    // The profile has to start at or below height 0 and reach above it. Heights from 0 to 10 pass,
    // while 2 to 10 and -5 to 0 don't.
    if (box.min.y > Tolerance || box.max.y < Tolerance) OnBadStartHeight();
    if (box.min.x < -Tolerance) OnNegativeX();
    if (outline.GetPoints().size() > 2) {
        try {
            // The reason found inside is caught and handed to the hook, which reports it as the
            // cause of a more general error.
            CheckSelfIntersection(profile, outline);
        } catch (const qxcadcamException& cause) {
            OnInvalidContour(cause);
        }
    }
    if (HasWrongPointOrder(outline)) OnWrongPointOrder();
}

void qxToolPartProfileValidation::OnWrongPointOrder() const {
    throw qxcadcamException(2146);
}
void qxToolPartProfileValidation::OnBadStartHeight() const {
    throw qxcadcamException(2160);
}
void qxToolPartProfileValidation::OnNegativeX() const {
    throw qxcadcamException(2161);
}
void qxToolPartProfileValidation::OnInvalidContour(const qxcadcamException& cause) const {
    throw qxcadcamException(2243, &cause);
}

void qxPartKindValidation::OnNegativeX() const {
    // Without a number for this case, negative radii are accepted and validation goes on.
    if (mNegativeX) throw qxcadcamException(*mNegativeX);
}
void qxPartKindValidation::OnInvalidContour(const qxcadcamException& cause) const {
    throw qxcadcamException(mInvalidContour, &cause);
}

} // namespace cadcam
