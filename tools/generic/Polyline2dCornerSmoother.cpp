/*
 * Replaces corners of a closed polygon by tangent arcs. The corners are first worked out one by
 * one as two tangent points and a centre. The path is then strung together from them: a line to
 * the start of a corner, an arc to its end if it is round, and at last the way back to the first
 * start.
 */
#include "tools/generic/Polyline2dCornerSmoother.h"

#include "tools/qxOutlinePath.h"

#include <algorithm>

namespace cadcam {

namespace {

using Point = qxTPoint2d<double>;
constexpr double eps = qxTraits<double>::Eps;

struct Corner {
    Point start, end; // both are the corner itself when it stays sharp
    Point center{};
    bool isRound = false, isClockwise = false;
};

void Check(bool condition, const char* text) {
    if (!condition) throw misc::qxException(0, std::string("Polyline2dCornerSmoother::") + text);
}

Corner RoundCorner(const Point& before, const Point& corner, const Point& after, double radius) {
    const Point toBefore = (before - corner).GetNormalized(), toAfter = (after - corner).GetNormalized();
    // Sides in one line have no arc that fits, and opposite ones would leave the bisector without
    // a direction, so this comes before it is normalized.
    Check(std::abs(Cross(toBefore, toAfter)) > eps, "Build: Unexpected arc found.");
    const Point bisector = (toBefore + toAfter).GetNormalized();
    // Both distances follow from half the corner's angle: at a right angle with radius 1 the
    // centre is 1.41 along the bisector and the tangent points are 1 along the sides. The sign of
    // sine tells which way the polygon turns here.
    const double sine = Cross(bisector, toBefore), toCenter = radius / std::abs(sine),
                 toSides = toCenter * Dot(bisector, toBefore);
    return {corner + toBefore * toSides, corner + toAfter * toSides, corner + bisector * toCenter, true,
            sine < 0};
}

} // namespace

qx2dContour<double> CreateCornerSmoothedContour(const qx2dPolyLine<double>& polygon, double radius,
                                                const std::vector<std::size_t>& selection) {
    const std::vector<Point>& points = polygon.GetPoints();
    if (std::abs(radius) <= eps || points.empty()) return qx2dContour<double>(polygon);
    Check(points.size() >= 3, "CreateArcs: Unexpected input polyline's points count.");
    Check(polygon.IsClosed(), "CreateArcs: Input polyline is not closed.");

    // The last point repeats the first and is no corner of its own. With 4 corners, the one before
    // corner 0 is (0 + 4 - 1) % 4 = 3.
    const std::size_t count = points.size() - 1;
    std::vector<Corner> corners;
    for (std::size_t i = 0; i < count; ++i)
        corners.push_back(selection.empty() || std::ranges::count(selection, i)
                              ? RoundCorner(points[(i + count - 1) % count], points[i], points[i + 1], radius)
                              : Corner{points[i], points[i]});

    qxOutlinePath path(corners.front().start);
    for (const Corner& corner : corners) {
        path.LineTo(corner.start);
        if (corner.isRound) path.ArcTo(corner.center, corner.end, corner.isClockwise);
    }
    return path.Close().GetContour();
}

} // namespace cadcam
