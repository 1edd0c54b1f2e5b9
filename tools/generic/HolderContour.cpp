/*
 * Computes the outline of the holder that carries a turning insert. The tool accepts a converter,
 * whose matching Handle reduces the insert to side lengths and a corner angle, or to its reach
 * from the centre, and passes these to the profile function of its family. That function switches
 * on the type of the tool's turning solid, lets HolderPath draw the edges and throws for types it
 * doesn't know. The origin is the cutting corner for straight inserts, the insert's centre for
 * round and many-sided ones, and the centre of the head's left corner for grooving inserts.
 * Contour tools bring a finished outline.
 */
#include "geometry/core/qxScalarMath.h"
#include "geometry/utilities/qx2dTranslator.h"
#include "tools/MillParameters.h"
#include "tools/generic/GrooveInsert.h"
#include "tools/qxEachTool.h"
#include "tools/qxOutlinePath.h"
#include "tools/qxTurningToolHelper.h"

namespace cadcam {

namespace {

using Point = qxTPoint2d<double>;
using Contour = qx2dContour<double>;
using Solid = qxTurningSolidDefinition<double>;

[[noreturn]] void Fail(const char* text) {
    throw misc::qxException(0, std::string("TypedExtrudedToolHolderSolidDefinitionConverter::") + text);
}

double TanDeg(double angle) {
    return mathdef::Tan(ToRadians(angle));
}

// An outline that goes down the left side of the holder, around its shank and up the right side. It knows the
// holder's lettered parameters.
struct HolderPath : qxOutlinePath {
    // The start is the holder's upper left corner in most outlines, and depths are counted
    // downwards from it as negative y.
    explicit HolderPath(const Solid& solid, const Point& start = {0, 0})
        : qxOutlinePath(start), a(solid.GetParameterA()), b(solid.GetParameterB()), c(solid.GetParameterC()),
          d(solid.GetParameterD()), e(solid.GetParameterE()), f(solid.GetParameterF()),
          g(solid.GetParameterG()), h(solid.GetParameterH()), i(solid.GetParameterI()) {}

    // Along the insert's side, from its cutting corner. A side that leans outwards is followed to its end.
    void AddSideSegment(double leaning, double cornerAngle, double length) {
        // The angle of the side against the vertical, negative when it leans outwards to the left.
        // Leaning 5 with a corner of 80 gives 5, and for b = 20 one line to (1.75, -20). Leaning
        // 15 with a corner of 90 gives -15; a side of length 10 then ends at (-2.59, -9.66), from
        // where the outline drops straight to depth b.
        const double angle = ToRadians(90 - leaning - cornerAngle), height = length * mathdef::Cos(angle);
        if (angle >= 0 || height >= b)
            LineTo({b * mathdef::Tan(angle), -b});
        else
            LinesTo({{length * mathdef::Sin(angle), -height}, {length * mathdef::Sin(angle), -b}});
    }
    // Steps sideways at depth b, so that a shank of width c ends at the given right side.
    void AddShank(double right) { LinesTo({{right - c, -b}, {right - c, -a}, {right, -a}}); }
    // The shoulder between seat and shank slopes, and ends where the shank does.
    double GetShoulderDepth(double width) const { return std::min(a, b + width / TanDeg(e)); }
    void AddCenteredShank() {
        // The seat reaches from 0 to d and the wider shank sticks out equally: d = 10 and c = 16
        // give 3 on either side. With a shoulder of 3, b = 20 and e = 45, the slope ends at depth
        // 23, but never below a. The caller adds the last point, as the height of the seat's top
        // varies.
        const double shoulder = (c - d) / 2, depth = GetShoulderDepth(shoulder);
        LinesTo({{0, -b},
                 {-shoulder, -depth},
                 {-shoulder, -a},
                 {d + shoulder, -a},
                 {d + shoulder, -depth},
                 {d, -b}});
    }
    // Here e is an angle against the vertical: 45 lets the top fall by as much as it is wide.
    // Closing the path draws the slope.
    void AddSlopingTop(double right) { LineTo({right, -right / TanDeg(e)}); }
    // Here e and f are lengths, the height and width of the bevel. What a letter means depends on
    // the solid's type.
    void AddBeveledTop() { LinesTo({{d, -e}, {d - f, 0}}); }

    // Both sides leave the cutting corner at the angle to the middle, until the holder has its full width.
    void AddNeutralHolder(double angle) {
        // If c is too wide for the angle, the sides run down to the bottom and half becomes a *
        // tan(angle). With a = 100, c = 20 and an angle of 40, half stays 10 and is reached at
        // depth 11.9.
        const double half = std::min(c / 2, a * TanDeg(angle)), depth = half / TanDeg(angle);
        LineTo({-half, -depth});
        // This point lies on the upright side and marks depth b without changing the shape.
        if (depth < b) LineTo({-half, -b});
        LinesTo({{-half, -a}, {half, -a}});
        if (depth < b) LineTo({half, -b});
        LineTo({half, -depth});
    }

    const double a, b, c, d, e, f, g, h, i;
};

// For inserts with straight sides. The lengths are those of the two sides at the cutting corner, without the
// round corners.
Contour ParallelogramHolderProfile(const Solid& solid, std::uint32_t type, double side1, double side2,
                                   double cornerAngle) {
    HolderPath path(solid);
    const double a = path.a, b = path.b, c = path.c, d = path.d, e = path.e, f = path.f, g = path.g;
    switch (type) {
    case 0:
        path.LineTo({0, -b});
        path.AddShank(d);
        path.AddSlopingTop(d);
        break;
    case 1:
        path.LineTo({0, -b});
        path.AddShank(d);
        path.AddBeveledTop();
        break;
    case 2:
        path.AddSideSegment(f, cornerAngle, side1);
        path.AddShank(d);
        path.AddSlopingTop(d);
        break;
    case 3: {
        // The top falls by the angle g until the bevel begins, so the bevel is lowered too: g = 5,
        // d = 25 and f = 5 give 1.75.
        const double drop = TanDeg(g) * (d - f);
        path.AddSideSegment(g, cornerAngle, side1);
        path.AddShank(d);
        path.LinesTo({{d, -drop - e}, {d - f, -drop}});
        break;
    }
    case 4:
        path.AddNeutralHolder(cornerAngle / 2);
        break;
    case 5:
        path.AddNeutralHolder(d);
        break;
    case 6: {
        // This leaning makes the side's angle minus half the corner, so the corner points straight
        // up. The side's end then lies left of the origin, and d is measured from there.
        path.AddSideSegment(90 - cornerAngle / 2, cornerAngle, side1);
        const double right = d + path.GetEnd().x;
        path.AddShank(right);
        path.AddSlopingTop(right);
        break;
    }
    case 8: {
        path.AddSideSegment(d, cornerAngle, side1);
        // The shank continues straight from the side's end, and d is an angle here. If the bevel
        // is wider than what lies right of the corner, it starts at the corner itself, with no
        // drop.
        const double left = path.GetEnd().x, right = left + c, top = std::max(0.0, right - f),
                     drop = TanDeg(d) * top;
        path.LinesTo({{left, -a}, {right, -a}, {right, -drop - e}, {top, -drop}});
        break;
    }
    case 9:
        // Leads to the shank at 45 degrees: d = 25, c = 20 and b = 30 go from (0, -25) to (5,
        // -30). The minimum keeps the start from rising above the corner.
        path.LineTo({0, std::min(0.0, d - c - b)});
        path.AddShank(d);
        path.AddBeveledTop();
        break;
    case 10: {
        // The corner points left, with its sides running up and down at half the angle. Depths
        // therefore count from the upper end of a side, not from the corner: an angle of 80 and a
        // side of 10 put that end at (7.66, 6.43).
        const double sine = mathdef::SinDeg(cornerAngle / 2), cosine = mathdef::CosDeg(cornerAngle / 2),
                     right = d + side1 * cosine, top = side1 * sine;
        path.LinesTo({{side1 * cosine, -top},
                      {right - c, top - b},
                      {right - c, top - a},
                      {right, top - a},
                      {right, top - e},
                      {d + side2 * cosine - f, side2 * sine},
                      {side2 * cosine, side2 * sine}});
        break;
    }
    default:
        Fail("ParallelogramHolderProfile: Unexpected parallelogram insert solid definition type.");
    }
    return path.Close().GetContour();
}

// Some types are those of the other straight inserts under other numbers.
Contour TriangleHolderProfile(const qxTriangleTurningTool& tool) {
    const Solid solid = qxTurningToolHelper::GetTurningSolidDefinition(tool);
    // The straight part of a side: an inscribed circle of 10 and a corner radius of 1 give 13.86.
    const double side = TanDeg(60) * (tool.GetInscribedCircleDiameter() - 2 * tool.GetCornerRadius());
    // The number passed here replaces the solid's own type, while its letters keep their values.
    const auto asStraightInsert = [&](std::uint32_t type) {
        return ParallelogramHolderProfile(solid, type, side, side, 60);
    };
    HolderPath path(solid);
    const double a = path.a, b = path.b, c = path.c, d = path.d;
    switch (solid.GetType()) {
    case 0:
        return asStraightInsert(1);
    case 1:
        return asStraightInsert(6);
    case 2:
        path.LinesTo({{-c / 2, -b}, {-c / 2, -a}, {c / 2, -a}, {c / 2, -b}});
        break;
    case 3:
        return asStraightInsert(0);
    case 8:
        // Here b is measured upwards from the bottom, so the shank's step lies at b - a.
        path.LinesTo({{0, -path.g}, {d - c, b - a}, {d - c, -a}, {d, -a}});
        path.AddBeveledTop();
        break;
    default:
        Fail("Convert: Unexpected triangle insert solid definition type.");
    }
    return path.Close().GetContour();
}

// For round and many-sided inserts, which reach so far sideways and upwards from their centre.
Contour RoundHolderProfile(const Solid& solid, double sideways, double upwards) {
    HolderPath path(solid);
    const double a = path.a, b = path.b, c = path.c, d = path.d, f = path.f;
    switch (solid.GetType()) {
    case 0:
        path.AddCenteredShank();
        path.LineTo({d, 0});
        return qx2dTranslator::Translate(path.Close().GetContour(), {-d / 2, 0});
    case 1: {
        // The shank is f wide and ends at c. Both shoulders are parallel: with b = 20, c = 18, d =
        // 10, e = 45 and f = 14, the right one runs from (10, -20) to (18, -28) and the left one
        // from (0, -24) to (4, -28).
        const double leftDepth = path.GetShoulderDepth(f - d), depth = path.GetShoulderDepth(c - d);
        path.LinesTo(
            {{0, -b}, {0, -leftDepth}, {c - f, -depth}, {c - f, -a}, {c, -a}, {c, -depth}, {d, -b}, {d, 0}});
        return qx2dTranslator::Translate(path.Close().GetContour(), {-d / 2, 0});
    }
    case 8:
        path.LinesTo(
            {{0, std::min(0.0, (d - c) / TanDeg(path.i) - (a - b))}, {d - c, b - a}, {d - c, -a}, {d, -a}});
        path.AddBeveledTop();
        // Sets the holder's corner h to the right of the insert's leftmost point and g below its
        // highest one.
        return qx2dTranslator::Translate(path.Close().GetContour(), {path.h - sideways, upwards - path.g});
    default:
        Fail("RoundHolderProfile: Unexpected round insert solid definition type.");
    }
}

// Where the holder's corner stands when the centre of the insert's cutting corner is the origin.
Point GetGrooveHolderReferencePoint(const qxGrooveTurningTool& tool, const Solid& solid) {
    // Starts at the top of the insert's body. A holder under a head in the middle is centred on
    // that body, so half the difference of the widths is added.
    const Point point = GetTranslatePoint(tool) +
                        Point(IsHeadAtSide(tool) ? 0 : (tool.GetParameterD() - solid.GetParameterD()) / 2,
                              GetBodyHeight(tool));
    // The outline of type 2 runs to the right instead of down, so the point takes the same quarter
    // turn.
    return solid.GetType() == 2 ? Point(-point.y, point.x) : point;
}

Contour GrooveHolderProfile(const qxGrooveTurningTool& tool, bool coversBody) {
    const Solid solid = qxTurningToolHelper::GetTurningSolidDefinition(tool);
    const double a = solid.GetParameterA(), b = solid.GetParameterB(), c = solid.GetParameterC(),
                 d = solid.GetParameterD();
    // An insert body at least as wide as the seat would hide the holder's upper part, so the
    // outline starts at the body's foot. A narrower one leaves the holder visible beside it, up to
    // the body's top.
    const bool endsBelowBody = !coversBody && tool.GetParameterD() >= d - GeometricTolerance;
    const double depth = endsBelowBody ? GetBodyHeight(tool) : 0;
    const bool isSideways = solid.GetType() == 2;
    HolderPath path(solid, isSideways ? Point(depth, 0) : Point(0, -depth));
    switch (solid.GetType()) {
    case 0:
        path.AddCenteredShank();
        path.LineTo({d, -depth});
        break;
    case 1:
        path.LinesTo({{0, -a}, {c, -a}, {c, -path.GetShoulderDepth(c - d)}, {d, -b}, {d, -depth}});
        break;
    case 2:
        path.LinesTo({{b, 0}, {b, d - a}, {b + c, d - a}, {b + c, d}, {depth, d}});
        break;
    default:
        Fail("Convert: Unexpected groove insert solid definition type.");
    }
    return qx2dTranslator::Translate(path.Close().GetContour(), GetGrooveHolderReferencePoint(tool, solid));
}

class TypedExtrudedToolHolderConverter : public qxEachTool<TypedExtrudedToolHolderConverter> {
public:
    explicit TypedExtrudedToolHolderConverter(bool coversBody) : mCoversBody(coversBody) {}
    const Contour& GetContour() const { return mContour; }

    void Handle(const qxDiamondTurningTool& tool) {
        // The round corners shorten a side just as a smaller inscribed circle would: a circle of
        // 12, a radius of 1 and an angle of 30 give 2 * 5 / 0.5 = 20.
        const double radius = tool.GetInscribedCircleDiameter() / 2 - tool.GetCornerRadius(),
                     side = 2 * radius / mathdef::SinDeg(tool.GetFormAngle());
        SetStraightHolder(tool, side, side, tool.GetFormAngle());
    }
    void Handle(const qxSquareTurningTool& tool) {
        const double side = tool.GetInscribedCircleDiameter() - 2 * tool.GetCornerRadius();
        SetStraightHolder(tool, side, side, 90);
    }
    void Handle(const qxParallelogramTurningTool& tool) {
        // Both sides lose the same length to their two corners. At 30 degrees with radius 1 that
        // is 4, so a width of 10 leaves 20 - 4 = 16.
        const double sine = mathdef::SinDeg(tool.GetFormAngle()), corners = 2 * tool.GetCornerRadius() / sine;
        SetStraightHolder(tool, tool.GetCuttingEdgeDistance() - corners, tool.GetWidth() / sine - corners,
                          tool.GetFormAngle());
    }
    void Handle(const qxTriangleTurningTool& tool) { mContour = TriangleHolderProfile(tool); }
    void Handle(const qxRoundTurningTool& tool) {
        SetRoundHolder(tool, tool.GetDiameter() / 2, tool.GetDiameter() / 2);
    }
    void Handle(const qxHexagonalTurningTool& tool) {
        SetRoundHolder(tool, tool.GetInscribedCircleDiameter() / 2, GetCornerReach(tool, 6));
    }
    void Handle(const qxOctagonalTurningTool& tool) {
        SetRoundHolder(tool, GetCornerReach(tool, 8), GetCornerReach(tool, 8));
    }
    void Handle(const qxPentagonalTurningTool& tool) {
        // One corner points up, so its neighbours lie 18 degrees above the horizontal and decide
        // the sideways reach. The radius is added after the projection, because a round corner
        // reaches equally far in each direction.
        const double radius = tool.GetCornerRadius(), toCorner = GetCornerReach(tool, 5) - radius;
        SetRoundHolder(tool, toCorner * mathdef::CosDeg(18.0) + radius, toCorner + radius);
    }
    void Handle(const qxGrooveTurningTool& tool) { mContour = GrooveHolderProfile(tool, mCoversBody); }
    void Handle(const qxContourTurningTool& tool) {
        mContour = Contour(qxTurningToolHelper::GetContourTurningSolidDefinition(tool).GetContour());
        if (mContour.GetElements().empty())
            throw misc::qxException(
                0, "`anonymous-namespace'::TypedExtrudedToolHolderConverter::Visit: Solid can't be empty!");
    }
    // Takes tools without an overload of their own. A type derived from one handled above also
    // lands here, since the template matches it exactly.
    template<class Other> void Handle(const Other& other) { Default(other); }

private:
    void SetStraightHolder(const qxTool& tool, double side1, double side2, double cornerAngle) {
        const Solid solid = qxTurningToolHelper::GetTurningSolidDefinition(tool);
        mContour = ParallelogramHolderProfile(solid, solid.GetType(), side1, side2, cornerAngle);
    }
    void SetRoundHolder(const qxTool& tool, double sideways, double upwards) {
        mContour =
            RoundHolderProfile(qxTurningToolHelper::GetTurningSolidDefinition(tool), sideways, upwards);
    }
    // From the insert's centre to the outside of a round corner.
    template<class Tool> static double GetCornerReach(const Tool& tool, int sides) {
        const double radius = tool.GetCornerRadius();
        // The first term reaches the corner arc's centre: a hexagon with a circle of 20 and radius
        // 1 gives 9 / 0.866 + 1 = 11.39.
        return (tool.GetInscribedCircleDiameter() / 2 - radius) / mathdef::CosDeg(180.0 / sides) + radius;
    }

    const bool mCoversBody;
    Contour mContour;
};

} // namespace

Contour qxTurningToolHelper::GetHolderContour(const qxTool& tool, bool coversBody) {
    TypedExtrudedToolHolderConverter converter(coversBody);
    tool.Accept(converter);
    return converter.GetContour();
}

} // namespace cadcam
