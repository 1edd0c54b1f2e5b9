/*
 * Turns the half section of a revolved body into collision primitives: cones, cylinders, arc
 * solids and bores. Rising elements of the profile are outer sides and falling ones are walls of
 * bores, so a first pass collects the walls before a second one adds the solids and hollows them.
 * Polylines that never fall are fitted with arcs first, and arcs that AddArc turns down go through
 * the polyline path as chords. The public functions fill a list of their own and append it at the
 * end, so an exception during the conversion leaves the target as it was.
 */
#include "collision/conversion/qxContour2PrimitiveConversion.h"

#include "collision/conversion/qxCollPrimitiveTypeTeller.h"
#include "geometry/contour/ArcOrLineVisitors.h"
#include "geometry/contour/qx2dContourUtils.h"
#include "geometry/contour/qx2dGeometryPolygonizer.h"
#include "geometry/fitting/qxContourArcFitter.h"

#include <algorithm>

namespace cc {
namespace {

using Point = cadcam::qxTPoint2d<double>;
using Line = cadcam::qx2dLine<double>;
using Arc = cadcam::qx2dArc<double>;
using Contour = cadcam::qx2dContour<double>;
using PolyLine = cadcam::qx2dPolyLine<double>;

constexpr double Slack = 1e-12;
// The arcs of offset profiles run past their tangent points by up to half of this. Faces that are off level
// by so little are no bores.
constexpr double EqualHeight = 1e-5;
constexpr double LowestSolid = 1e-6;
constexpr double SmallestRadius = 1e-9;
// Solids along a polyline overlap by this much.
constexpr double ExtraHeight = 1e-12;
// The largest radius that is fitted to a polyline.
constexpr double MaximumRadius = 1000;

bool IsOnAxis(const Point& point) {
    return std::abs(point.x) <= Slack;
}
double GetSolidRadius(const Point& point) {
    return std::max(point.x, SmallestRadius);
}
// A half circle is not wide yet; the sweep has to exceed 180 degrees.
bool IsWide(const Arc& arc) {
    return std::abs(arc.GetSweepAngle()) > 180 + Slack;
}
bool IsFalling(const Point& start, const Point& end) {
    return start.y > end.y + EqualHeight;
}

// The pieces of a line before and after a height.
std::pair<Line, Line> SplitLineAtHeight(const Line& line, double height) {
    const Point start = line.GetStartPoint(), end = line.GetEndPoint();
    // Both callers pass a height between the two ends, so the divisor isn't zero. The direction
    // doesn't matter: (2, 0) to (4, 10) and its reverse both give x = 3 at height 5. The pieces
    // keep the direction, so the first one is the lower piece of a side but the upper piece of a
    // wall.
    const Point middle(std::lerp(start.x, end.x, (height - start.y) / (end.y - start.y)), height);
    return {Line(start, middle), Line(middle, end)};
}

// Holds the state of one profile's conversion. Solids reach the target in the order in which they
// are made, and a bore directly follows the solid that it hollows.
class Conversion {
public:
    Conversion(qxPrimitiveVector& target, double z, std::uint32_t offsetType, double fittingTolerance,
               bool rejectsWideArcs)
        : mTarget(target), mZ(z), mOffsetType(offsetType), mFittingTolerance(std::abs(fittingTolerance)),
          mRejectsWideArcs(rejectsWideArcs) {}

    void ConvertContour(const Contour&);
    void ConvertPolyLine(const PolyLine&);

private:
    void ConvertRisingPolyLine(const PolyLine&);
    void AddInnerWalls(const cadcam::qx2dGeometry<double>&);
    PolyLine Polygonize(const cadcam::qx2dGeometry<double>&) const;
    void AddLine(Line);
    bool AddArc(const Arc&);
    void AddConeOrCylinder(const Line&);
    std::vector<Line>::iterator FindInnerWall(const Line&);

    qxPrimitiveVector& mTarget;
    double mZ;
    std::uint32_t mOffsetType;
    double mFittingTolerance;
    bool mRejectsWideArcs;
    // Stays 0 until ConvertPolyLine sets it, and then lengthens cones, cylinders and bores alike.
    double mExtraHeight = 0;
    std::vector<Line> mInnerWalls; // these run downwards and wait for the outer sides that they belong to
};

void Conversion::ConvertContour(const Contour& contour) {
    // The walls have to be known before the first side is added, because AddLine looks them up
    // there. An element that falls along the axis encloses no bore and is left out.
    for (const auto& element : contour.GetElements()) {
        const Point start = element->GetStartPoint(), end = element->GetEndPoint();
        if (IsFalling(start, end) && !(IsOnAxis(start) && IsOnAxis(end))) AddInnerWalls(*element);
    }
    for (const auto& element : contour.GetElements()) {
        if (IsFalling(element->GetStartPoint(), element->GetEndPoint())) continue;
        cadcam::qx2dArcOrLineConstVisitor<double> kind;
        std::as_const(*element).AcceptVisitor(kind);
        if (kind.line) {
            AddLine(*kind.line);
        } else if (!AddArc(*kind.arc)) {
            // A conversion of its own keeps the extra height and the walls of the chords apart
            // from those of this contour, while both add to the same target.
            Conversion chords(mTarget, mZ, mOffsetType, mFittingTolerance, mRejectsWideArcs);
            chords.ConvertPolyLine(Polygonize(*kind.arc));
        }
    }
}

// Bores are cones: an arc becomes its chords. One that turns back upwards becomes a single chord.
void Conversion::AddInnerWalls(const cadcam::qx2dGeometry<double>& element) {
    const PolyLine chords = Polygonize(element);
    const auto& points = chords.GetPoints();
    // Chords at equal height pass this test; only a rise breaks the order. It matters because
    // AddLine and FindInnerWall take the start of a wall for its top.
    if (!std::ranges::is_sorted(points, std::greater(), &Point::y)) {
        mInnerWalls.emplace_back(element.GetStartPoint(), element.GetEndPoint());
        return;
    }
    for (std::size_t i = 1; i < points.size(); ++i) mInnerWalls.emplace_back(points[i - 1], points[i]);
}

PolyLine Conversion::Polygonize(const cadcam::qx2dGeometry<double>& element) const {
    return cadcam::qx2dGeometryPolygonizer<double>::Polygonize(element,
                                                               std::abs(mTarget.GetTolerance().GetValue()));
}

void Conversion::ConvertPolyLine(const PolyLine& polyLine) {
    mExtraHeight = ExtraHeight;
    PolyLine distinct;
    for (const Point& point : polyLine.GetPoints()) distinct.AddPointIfDistinct(point);
    const auto& points = distinct.GetPoints();
    // A falling step needs the collecting pass of ConvertContour. The other path adds sides only,
    // so it is taken when no step falls by more than EqualHeight.
    const bool hasDescendingStep = std::ranges::adjacent_find(points, IsFalling) != points.end();
    if (hasDescendingStep)
        ConvertContour(Contour(distinct));
    else
        ConvertRisingPolyLine(distinct);
}

// Where no solid follows a fitted arc, its chords take its place.
void Conversion::ConvertRisingPolyLine(const PolyLine& polyLine) {
    const Contour fitted = cadcam::qxContourArcFitter(MaximumRadius).FitPolyLine(polyLine, mFittingTolerance);
    auto point = polyLine.GetPoints().begin();
    for (const auto& element : fitted.GetElements()) {
        const auto end = std::find(point + 1, polyLine.GetPoints().end(), element->GetEndPoint());
        // Wide arcs are sorted out before AddArc is called, as it could throw for them. A fitted
        // arc is no part of the caller's profile, and its chords are at hand.
        cadcam::qx2dArcOrLineConstVisitor<double> kind;
        std::as_const(*element).AcceptVisitor(kind);
        if (kind.line)
            AddLine(*kind.line);
        else if (IsWide(*kind.arc) || !AddArc(*kind.arc))
            for (auto chord = point; chord != end; ++chord) AddLine({chord[0], chord[1]});
        point = end;
    }
}

// Of a side with a bore, only the part beside the wall is hollow. What is left of the side or of the wall is
// dealt with by itself.
void Conversion::AddLine(Line line) {
    if (line.GetEndPoint().y - line.GetStartPoint().y <= LowestSolid) return; // makes nothing to be hollow
    const auto found = FindInnerWall(line);
    if (found == mInnerWalls.end()) return AddConeOrCylinder(line);
    // Copied and erased before anything else happens: the steps below add to the vector and call
    // AddLine again, which must not find this wall a second time.
    Line wall = *found;
    mInnerWalls.erase(found);

    const double bottom = line.GetStartPoint().y, top = line.GetEndPoint().y;
    const double wallBottom = wall.GetEndPoint().y, wallTop = wall.GetStartPoint().y;
    // Side and wall are cut until they cover the same heights. For a side from 0 to 10 and a wall
    // from 6 down to 2, the side's piece from 0 to 2 goes through AddLine first, then the one from
    // 6 to 10, and 2 to 6 remains for the bore. Surplus pieces of a wall return to the vector and
    // wait for another side.
    if (bottom > wallBottom + EqualHeight) {
        const auto [upper, lower] = SplitLineAtHeight(wall, bottom);
        wall = upper;
        mInnerWalls.push_back(lower);
    } else if (wallBottom > bottom + EqualHeight) {
        const auto [lower, upper] = SplitLineAtHeight(line, wallBottom);
        AddLine(lower);
        line = upper;
    }
    if (wallTop > top + EqualHeight) {
        const auto [upper, lower] = SplitLineAtHeight(wall, top);
        wall = lower;
        mInnerWalls.push_back(upper);
    } else if (top > wallTop + EqualHeight) {
        const auto [lower, upper] = SplitLineAtHeight(line, wallTop);
        AddLine(upper);
        line = lower;
    }

    // The rest of the side has been added by now, so nothing comes between this solid and its
    // bore. The bore is given by radii and height alone, without a position.
    AddConeOrCylinder(line);
    const double height = line.GetEndPoint().y - line.GetStartPoint().y + mExtraHeight;
    // Where the two meet in an edge, rounding must not let the bore stand out.
    const auto getBoreRadius = [](const Point& onSide, const Point& onWall) {
        // With 5 on both side and wall, the bore gets 5 - 1e-9. A wall that reaches the axis gives
        // 1e-9 instead of 0.
        return std::max(std::min(onSide.x - SmallestRadius, onWall.x), SmallestRadius);
    };
    // The wall runs downwards, so its end belongs to the start of the side.
    const double bottomRadius = getBoreRadius(line.GetStartPoint(), wall.GetEndPoint()),
                 topRadius = getBoreRadius(line.GetEndPoint(), wall.GetStartPoint());
    if (std::abs(topRadius - bottomRadius) <= Slack)
        mTarget.AddInteriorCylinder(topRadius, height);
    else
        mTarget.AddInteriorCone(bottomRadius, topRadius, height);
}

// The wall nearest to the side, of those that share heights with it and lie within.
std::vector<Line>::iterator Conversion::FindInnerWall(const Line& line) {
    const Point start = line.GetStartPoint(), end = line.GetEndPoint();
    const auto getRadius = [](const Line& wall) {
        return std::max(wall.GetStartPoint().x, wall.GetEndPoint().x);
    };
    auto nearest = mInnerWalls.end();
    for (auto wall = mInnerWalls.begin(); wall != mInnerWalls.end(); ++wall) {
        const Point top = wall->GetStartPoint(), bottom = wall->GetEndPoint();
        // They must share more than EqualHeight of height. The cross product divided by the length
        // is the distance of the wall's lower end from the side, and it is negative towards the
        // axis. A wall that touches the side still counts, within 1e-9.
        const bool isBeside = top.y > start.y + EqualHeight && end.y > bottom.y + EqualHeight &&
                              Cross(bottom - start, end - start) <= SmallestRadius * line.GetLength();
        // Nearest means the largest radius: beside a side at 5, a wall at 3 wins over one at 2.
        // Among equal radii the first one stays.
        if (isBeside && (nearest == mInnerWalls.end() || getRadius(*wall) > getRadius(*nearest) + Slack))
            nearest = wall;
    }
    return nearest;
}

// A line along the axis has no volume and adds nothing. If just one end is on the axis, its radius
// becomes 1e-9, so a tip is a very thin cone end. A start height within Slack of 0 counts as
// exactly 0 before the z shift.
void Conversion::AddConeOrCylinder(const Line& line) {
    const Point start = line.GetStartPoint(), end = line.GetEndPoint();
    if (IsOnAxis(start) && IsOnAxis(end)) return;
    mTarget.AddConeOrCylinder(GetSolidRadius(start), GetSolidRadius(end), end.y - start.y + mExtraHeight,
                              (std::abs(start.y) <= Slack ? 0 : start.y) + mZ, mOffsetType);
}

// False for grooves and for arcs that aren't on the outer half of their circle.
bool Conversion::AddArc(const Arc& arc) {
    // The order of the tests matters: a wide arc throws if the caller rejects such arcs, and
    // otherwise returns false to be split into chords. A clockwise arc that rises is hollow
    // towards the outside, which makes it a groove.
    const Point start = arc.GetStartPoint(), end = arc.GetEndPoint(), center = arc.GetCenter();
    if (IsWide(arc) && mRejectsWideArcs)
        throw misc::qxException(0, "Sweep angle more than 180 degrees is not supported in conversion");
    if (IsWide(arc) || arc.IsClockwise() || center.x > std::min(start.x, end.x) + EqualHeight) return false;
    // The ends are passed as heights above the lowest point of the full circle. For a center at
    // (5, 10), radius 2 and an arc from (5, 8) to (7, 10), the largest radius is 7 and the heights
    // are 0 and 2.
    const double radius = arc.GetRadius(), lowest = center.y - radius;
    mTarget.AddTruncatedTorusSphereOrBarrel(center.x + radius, radius, start.y + mZ, start.y - lowest,
                                            end.y - lowest, mOffsetType);
    return true;
}

// Whole solids are easier to check than truncated ones. Beside a bore they could reach into it.
void Append(qxPrimitiveVector& target, qxPrimitiveVector& solids) {
    // A single bore keeps all solids of this profile truncated. Solids that were in the target
    // before are not looked at.
    bool hasBore = false;
    for (std::size_t i = 0; i < solids.GetCount(); ++i)
        hasBore |= qxCollPrimitiveTypeTeller::GetType(solids.GetPrimitive(i)) == qxCollPrimitiveType::Hollow;
    if (!hasBore) solids.ConvertTruncatedPrimitives();
    target.AppendClones(solids);
}

} // namespace

void qxContour2PrimitiveConversion::ConvertContour(const cadcam::qx2dGeometry<double>& profile, double z,
                                                   std::uint32_t offsetType, qxPrimitiveVector& target,
                                                   double fittingTolerance, bool rejectsWideArcs) {
    // Takes over the target's tolerance, which sets how finely Polygonize splits arcs. The fitting
    // tolerance only serves the arc fitter.
    qxPrimitiveVector solids(target.GetTolerance());
    Conversion(solids, z, offsetType, fittingTolerance, rejectsWideArcs)
        .ConvertContour(cadcam::qx2dContourUtils::FlattenContour(profile));
    Append(target, solids);
}

void qxContour2PrimitiveConversion::ConvertPolyLine(const cadcam::qx2dPolyLine<double>& profile, double z,
                                                    std::uint32_t offsetType, qxPrimitiveVector& target,
                                                    double fittingTolerance, bool rejectsWideArcs) {
    qxPrimitiveVector solids(target.GetTolerance());
    Conversion(solids, z, offsetType, fittingTolerance, rejectsWideArcs).ConvertPolyLine(profile);
    Append(target, solids);
}

} // namespace cc
