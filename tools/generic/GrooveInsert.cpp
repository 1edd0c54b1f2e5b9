/*
 * Draws the outline of a grooving insert from the tool's lettered parameters, with the body's
 * lower left corner at the origin and the head on top. The groove type selects one of five
 * builders, which share the values that Groove derives once. Without the body, an outline starts
 * and ends at the foot of the head. GetTranslatePoint repeats the builders' arithmetic for the
 * centre of the left corner, so a change to a head's position has to be made in both places.
 */
#include "tools/generic/GrooveInsert.h"

#include "geometry/core/qxScalarMath.h"
#include "tools/generic/Polyline2dCornerSmoother.h"
#include "tools/qxOutlinePath.h"

namespace cadcam {

namespace {

using Point = qxTPoint2d<double>;
using Contour = qx2dContour<double>;

struct Groove {
    explicit Groove(const qxGrooveTurningTool& tool)
        : a(tool.GetParameterA()), b(tool.GetParameterB()), c(tool.GetParameterC()), d(tool.GetParameterD()),
          radius(tool.GetCornerRadius()), sine(mathdef::SinDeg(tool.GetParameterE())),
          cosine(mathdef::CosDeg(tool.GetParameterE())), slope(sine / cosine),
          bodyHeight(GetBodyHeight(tool)) {}

    // In the builders, a is the height of the top above the x axis, d the body's width and b the
    // head's width, which for the widening head is just the flat part between its round corners.
    const double a, b, c, d, radius;
    // The order of declaration matters, as slope is initialized from sine and cosine.
    const double sine, cosine, slope; // of the angle E
    const double bodyHeight;
};

// The top of a head falls from its left corner to the right side. Where it would reach the foot inside the
// body, it ends there.
Point GetTopEnd(const Groove& g, const Point& topStart, double right, double foot) {
    const auto getHeight = [&](double x) { return topStart.y - g.slope * (x - topStart.x); };
    // The test is made at the body's right side, even if the head reaches further. From (2, 10)
    // with slope 0.5, d = 10 and right = 12, a foot of 4 gives (12, 5), while a foot of 8 gives
    // (6, 8). A level top that isn't below the foot returns here, before the division by the
    // slope.
    if (getHeight(g.d) >= foot) return {right, getHeight(right)};
    return {topStart.x + (topStart.y - foot) / g.slope, foot};
}

// A rectangular head at the left side of the body.
Contour BuildRectangularHead(const Groove& g, bool headOnly) {
    qx2dPolyLine<double> polygon;
    const auto add = [&](std::initializer_list<Point> points) {
        for (const Point& point : points) polygon.AddPointIfDistinct(point);
    };
    if (headOnly)
        add({{0, g.bodyHeight}});
    else
        add({{0, 0}, {g.d, 0}, {g.d, g.bodyHeight}});
    add({{g.b, g.bodyHeight}, {g.b, g.a}, {0, g.a}});
    // The last two points are the head's upper corners, the ones to be rounded. They are counted
    // from the end because the start varies with headOnly, and a point is dropped when b equals d.
    // The count is taken before closing, so it covers just the points added here.
    const std::size_t count = polygon.GetPoints().size();
    polygon.Close();
    return CreateCornerSmoothedContour(polygon, g.radius, {count - 2, count - 1});
}

// A head in the middle, whose sides widen towards the body by the angle E.
Contour BuildWideningHead(const Groove& g, bool headOnly) {
    // These are the centres of the corner arcs, so the head is wider than b: with d = 10, b = 4,
    // radius 1 and an angle of 0 its sides stand at 2 and 8.
    const double top = g.a - g.radius, left = (g.d - g.b) / 2, right = (g.d + g.b) / 2;
    // The sides touch the arcs where the radius is tilted by E. The left points mirror the right
    // ones about d / 2.
    const Point rightSide(right + g.radius * g.cosine, top + g.radius * g.sine),
        leftSide(left - g.radius * g.cosine, rightSide.y),
        rightFoot(rightSide.x + g.slope * (rightSide.y - g.c), g.c), leftFoot(g.d - rightFoot.x, g.c);
    qxOutlinePath path(headOnly ? leftFoot : Point(0, 0));
    if (!headOnly) path.LinesTo({{g.d, 0}, {g.d, g.c}});
    path.LinesTo({rightFoot, rightSide}).ArcTo({right, top}, {right, g.a});
    path.LineTo({left, g.a}).ArcTo({left, top}, leftSide).LineTo(leftFoot);
    if (!headOnly) path.LineTo({0, g.c});
    return path.Close().GetContour();
}

// A head at the right side of the body, with a round corner on the left.
Contour BuildSlopingHead(const Groove& g, bool headOnly) {
    const double left = g.d - g.b, foot = headOnly ? g.bodyHeight : 0;
    // The top starts where the radius is perpendicular to its slope, so arc and line meet without
    // a kink.
    const Point center(left + g.radius, g.a - g.radius),
        topStart(center.x + g.radius * g.sine, center.y + g.radius * g.cosine),
        topEnd = GetTopEnd(g, topStart, g.d, foot);
    qxOutlinePath path(headOnly ? Point(left, foot) : Point(0, 0));
    if (!headOnly) path.LinesTo({{0, g.bodyHeight}, {left, g.bodyHeight}});
    // This outline runs clockwise, up the left side and over the top, hence the last argument.
    path.LineTo({left, center.y}).ArcTo(center, topStart, true);
    path.LinesTo({topEnd, {topEnd.x, foot}});
    return path.Close().GetContour();
}

// A head that is wider than the body: its sides lead from the body's corners outwards.
Contour BuildWideHead(const Groove& g, bool headOnly) {
    const double top = g.a - g.radius, left = (g.d - g.b) / 2 + g.radius, right = (g.d + g.b) / 2 - g.radius;
    // The direction from a body corner to the head's outer corner, scaled to the radius. Turned by
    // a quarter, it leads from an arc's centre to the arc's end: for b - d = 6, a - c = 4 and
    // radius 1 it is (0.6, 0.8), and the right arc starts 0.8 beside and 0.6 below its centre.
    const Point side = Point((g.b - g.d) / 2, g.a - g.c).GetNormalized() * g.radius;
    qxOutlinePath path(headOnly ? Point(0, g.c) : Point(0, 0));
    if (!headOnly) path.LineTo({g.d, 0});
    path.LinesTo({{g.d, g.c}, {right + side.y, top - side.x}}).ArcTo({right, top}, {right, g.a});
    path.LineTo({left, g.a}).ArcTo({left, top}, {left - side.y, top - side.x}).LineTo({0, g.c});
    return path.Close().GetContour();
}

// The same with a round corner on the left only.
Contour BuildWideSlopingHead(const Groove& g, bool headOnly) {
    const Point center((g.d - g.b) / 2 + g.radius, g.a - g.radius);
    const Point side = Point((g.b - g.d) / 2, center.y - g.c).GetNormalized() * g.radius,
                topStart(center.x + g.radius * g.sine, center.y + g.radius * g.cosine),
                topEnd = GetTopEnd(g, topStart, (g.d + g.b) / 2, g.c);
    qxOutlinePath path(headOnly ? Point(0, g.c) : Point(0, 0));
    path.LinesTo({{0, g.c}, {center.x - side.y, center.y - side.x}}).ArcTo(center, topStart, true);
    path.LineTo(topEnd);
    // A top that ends on the foot line is closed directly to the start; going on to the body's
    // right corner would add a spike to the bare head. The exact comparison works because
    // GetTopEnd returns the foot's height unchanged.
    if (!headOnly || topEnd.y != g.c) path.LineTo({g.d, g.c});
    if (!headOnly) path.LineTo({g.d, 0});
    return path.Close().GetContour();
}

} // namespace

Contour BuildGrooveInsertContour(const qxGrooveTurningTool& tool, bool headOnly) {
    const Groove groove(tool);
    switch (tool.GetGrooveType()) {
    case 0:
        return BuildRectangularHead(groove, headOnly);
    case 1:
        return BuildWideningHead(groove, headOnly);
    case 2:
        return BuildSlopingHead(groove, headOnly);
    case 3:
        return BuildWideHead(groove, headOnly);
    default:
        return BuildWideSlopingHead(groove, headOnly);
    }
}

Point GetTranslatePoint(const qxGrooveTurningTool& tool) {
    // For a = 20, b = 4, d = 10 and radius 0.5, type 1 gives (-3, -19.5) and type 2 gives (-6.5,
    // -19.5).
    const double radius = tool.GetCornerRadius(), sideways = tool.GetParameterB() - tool.GetParameterD(),
                 down = radius - tool.GetParameterA();
    switch (tool.GetGrooveType()) {
    case 0:
        return {-radius, down};
    case 1:
        return {sideways / 2, down};
    case 2:
        return {sideways - radius, down};
    default:
        return {sideways / 2 - radius, down};
    }
}

} // namespace cadcam
