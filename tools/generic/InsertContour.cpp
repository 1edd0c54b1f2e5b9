/*
 * Builds the flat outline of a lathe insert from the parameters of its tool. GetInsertContour
 * sends a visitor to the tool, the matching Handle stores the outline in it, and the caller gets a
 * copy. Polygonal shapes are first laid out with sharp corners in their final position and then
 * rounded by CreateCornerSmoothedContour. Triangles, squares, diamonds and parallelograms lie so
 * that the centre of the cutting corner's arc is the origin, while hexagonal, octagonal,
 * pentagonal and round inserts are centred on it. A tool type without a Handle of its own throws.
 */
#include "geometry/contour/qx2dContourTransformationVisitor.h"
#include "geometry/core/qxScalarMath.h"
#include "geometry/polygon/PolyLineShape.h"
#include "geometry/utilities/qx2dTranslator.h"
#include "tools/generic/GrooveInsert.h"
#include "tools/generic/Polyline2dCornerSmoother.h"
#include "tools/qxEachTool.h"
#include "tools/qxTurningToolHelper.h"

namespace cadcam {

namespace {

using Point = qxTPoint2d<double>;
using PolyLine = qx2dPolyLine<double>;
using Contour = qx2dContour<double>;

[[noreturn]] void Fail(const char* text) {
    throw misc::qxException(
        0, std::string("`anonymous-namespace'::TypeExtrudedToolCuttingPartDefinitionGetter::") + text);
}

Point GetDirection(double angle) {
    return {mathdef::CosDeg(angle), mathdef::SinDeg(angle)};
}

PolyLine CreatePolygon(int sides, double inscribedRadius, double startAngle, const Point& center) {
    // The corners lie farther out than the inscribed circle: for 6 sides and an inscribed radius
    // of 6 they are at 6 / cos 30 = 6.93.
    const double radius = inscribedRadius / mathdef::CosDeg(180.0 / sides);
    PolyLine polygon;
    for (int i = 0; i < sides; ++i)
        polygon.AddPointIfDistinct(center + GetDirection(startAngle + 360.0 * i / sides) * radius);
    polygon.Close();
    return polygon;
}

template<class Tool> Contour CreateManySidedInsert(const Tool& tool, int sides, double startAngle) {
    return CreateCornerSmoothedContour(
        CreatePolygon(sides, tool.GetInscribedCircleDiameter() / 2, startAngle, {0, 0}),
        tool.GetCornerRadius());
}

// The corner that points in the given direction is the one that cuts.
template<class Tool> Contour CreateRegularInsert(const Tool& tool, int sides, double cornerAngle) {
    // toCorner runs from the polygon's centre to the centre of the corner arc, and moving the
    // polygon back by it puts that arc's centre on the origin. For a square with an inscribed
    // radius of 6 and a corner radius of 1 it is 5 / cos 45 = 7.07. The sharp corner is 8.49 from
    // the centre, so it lies 1.41 beyond the origin before it is rounded.
    const double inscribedRadius = tool.GetInscribedCircleDiameter() / 2,
                 toCorner = (inscribedRadius - tool.GetCornerRadius()) / mathdef::CosDeg(180.0 / sides);
    return CreateCornerSmoothedContour(
        CreatePolygon(sides, inscribedRadius, cornerAngle, GetDirection(cornerAngle) * -toCorner),
        tool.GetCornerRadius());
}

double GetStartAngle(const qxTriangleTurningTool& tool) {
    const auto holder = qxTurningToolHelper::GetTurningSolidDefinition(tool);
    switch (holder.GetType()) {
    case 0:
    case 8:
        return 150;
    case 1:
    case 2:
        return 90;
    case 3:
        return 150 - holder.GetParameterF();
    default:
        Fail("GetStartAngle: Unexpected triangle insert holder type tool.");
    }
}

// How far the holder turns an insert whose corner of the given angle points upwards.
double GetRotatedAngle(const qxTool& tool, double cornerAngle, const char* shape) {
    const auto holder = qxTurningToolHelper::GetTurningSolidDefinition(tool);
    // Turning an upward corner counter-clockwise by this much lays its right-hand side level, and
    // the holder's parameter then tips that side down. For a corner of 90 degrees and a parameter
    // of 95 the turn is 45 - 95 = -50, so a square's corner ends up pointing to 40 degrees.
    const double toVerticalSide = 90 - cornerAngle / 2;
    switch (holder.GetType()) {
    case 0:
    case 2:
        return toVerticalSide - holder.GetParameterF();
    case 1:
    case 3:
    case 9:
        return toVerticalSide - holder.GetParameterG();
    case 4:
    case 5:
    case 6:
        return 0;
    case 8:
        return toVerticalSide - holder.GetParameterD();
    case 10:
        return 90;
    default:
        Fail((std::string("GetRotatedAngle: Unexpected ") + shape + " insert holder type tool.").c_str());
    }
}

Contour CreateDiamondInsert(const qxDiamondTurningTool& tool) {
    // The arc that rounds the top corner has its centre radius / sine below it, so a corner at
    // that height puts the centre on the origin. With a form angle of 60, an inscribed radius of 6
    // and a corner radius of 1, the top is at 2, the bottom at 2 - 24 = -22 and the half width is
    // 6.93.
    const double inscribedRadius = tool.GetInscribedCircleDiameter() / 2, radius = tool.GetCornerRadius(),
                 sine = mathdef::SinDeg(tool.GetFormAngle() / 2), halfHeight = inscribedRadius / sine,
                 halfWidth = inscribedRadius / mathdef::CosDeg(tool.GetFormAngle() / 2), top = radius / sine;
    // The first corner is repeated at the end because the smoother refuses an open polygon once
    // there is a radius to apply.
    PolyLine rhombus({{0, top},
                      {-halfWidth, top - halfHeight},
                      {0, top - 2 * halfHeight},
                      {halfWidth, top - halfHeight},
                      {0, top}});
    RotatePolyLine(rhombus, GetRotatedAngle(tool, tool.GetFormAngle(), "square"));
    return CreateCornerSmoothedContour(rhombus, radius);
}

// Its left side is vertical before it is turned.
Contour CreateParallelogramInsert(const qxParallelogramTurningTool& tool) {
    // The left side is at -radius and its upper corner at top, so the arc that rounds this corner
    // is centred on the origin. The upper side falls by drop across the width: a form angle of 60
    // and a width of 4 give 4 / tan 60 = 2.31, and a form angle of 90 gives 0.
    const double width = tool.GetWidth(), height = tool.GetCuttingEdgeDistance(),
                 radius = tool.GetCornerRadius(), halfAngle = tool.GetFormAngle() / 2,
                 drop = width * mathdef::CosDeg(2 * halfAngle) / mathdef::SinDeg(2 * halfAngle),
                 top = radius * mathdef::CosDeg(halfAngle) / mathdef::SinDeg(halfAngle);
    PolyLine outline({{-radius, top},
                      {-radius, top - height},
                      {width - radius, top - height - drop},
                      {width - radius, top - drop},
                      {-radius, top}});
    // GetRotatedAngle counts from a corner that points straight up, but here one side is vertical;
    // taking off half the form angle makes up for the difference.
    RotatePolyLine(outline, GetRotatedAngle(tool, tool.GetFormAngle(), "parallelogam") - halfAngle);
    return CreateCornerSmoothedContour(outline, radius);
}

Contour CreateGrooveInsert(const qxGrooveTurningTool& tool, bool headOnly) {
    constexpr std::uint32_t sidewaysHolder = 2;
    const Contour insert =
        qx2dTranslator::Translate(BuildGrooveInsertContour(tool, headOnly), GetTranslatePoint(tool));
    // The quarter turn is about the origin, so it has to follow the move. In the other order the
    // offset would not turn with the insert.
    if (qxTurningToolHelper::GetTurningSolidDefinition(tool).GetType() != sidewaysHolder) return insert;
    return Transform2dContour(insert, qxMatrix<double, 3, 3>::Create2dRotationDeg(90));
}

class TypeExtrudedToolCuttingPartDefinitionGetter
    : public qxEachTool<TypeExtrudedToolCuttingPartDefinitionGetter> {
public:
    explicit TypeExtrudedToolCuttingPartDefinitionGetter(bool headOnly) : mHeadOnly(headOnly) {}
    const Contour& GetContour() const { return mContour; }

    void Handle(const qxHexagonalTurningTool& tool) { mContour = CreateManySidedInsert(tool, 6, 90); }
    void Handle(const qxOctagonalTurningTool& tool) { mContour = CreateManySidedInsert(tool, 8, 45); }
    void Handle(const qxPentagonalTurningTool& tool) { mContour = CreateManySidedInsert(tool, 5, 90); }
    void Handle(const qxTriangleTurningTool& tool) {
        mContour = CreateRegularInsert(tool, 3, GetStartAngle(tool));
    }
    void Handle(const qxSquareTurningTool& tool) {
        mContour = CreateRegularInsert(tool, 4, 90 + GetRotatedAngle(tool, 90, "square"));
    }
    void Handle(const qxDiamondTurningTool& tool) { mContour = CreateDiamondInsert(tool); }
    void Handle(const qxParallelogramTurningTool& tool) { mContour = CreateParallelogramInsert(tool); }
    void Handle(const qxGrooveTurningTool& tool) { mContour = CreateGrooveInsert(tool, mHeadOnly); }
    void Handle(const qxRoundTurningTool& tool) {
        mContour = Contour();
        mContour.AddGeometry(misc::MakeAuto<qx2dArc<double>>(Point(0, 0), tool.GetDiameter() / 2, 0, 360));
    }
    void Handle(const qxContourTurningTool& tool) { mContour = Contour(tool.GetContour()); }
    // Takes the tool types that have no overload above; where there is one, the exact non-template
    // match wins.
    template<class Other> void Handle(const Other& other) { Default(other); }
    void Default(const qxTool&) override { Fail("Default: Unsupported qxTypedExtrudedTool tool"); }

private:
    const bool mHeadOnly;
    Contour mContour;
};

} // namespace

Contour qxTurningToolHelper::GetInsertContour(const qxTool& tool, bool headOnly) {
    TypeExtrudedToolCuttingPartDefinitionGetter getter(headOnly);
    tool.Accept(getter);
    return getter.GetContour();
}

} // namespace cadcam
