/*
 * Meshes a chain saw's blade as a flat plate and puts the holder above it. DrawBlade makes one
 * half of the outline, upwards from the cutting end, with Sides choosing width and lean and
 * DrawCorner the round corner. MeshPlate mirrors that half and gives it thickness along y. The
 * blade is made in the constructor, so measures that don't fit throw there and not in CreateMesh.
 * Holder and extended blade both end at the blade length plus the extension.
 */
#include "geometry/core/qxScalarMath.h"
#include "geometry/mesh/qxTMeshBuilder.h"
#include "tools/meshes/ToolMeshCreators.h"
#include "tools/qxSawingTools.h"

#include <cmath>

namespace cadcam {

namespace {

using Point = qxTPoint3d<double>;
using Mesh = qxTMesh<double>;
using Outline = std::vector<qxTPoint2d<double>>; // half width, height

constexpr double Tolerance = qxTraits<double>::Eps, QuarterTurn = M_PI / 2;

// The corners of a round end meet in its middle, also when their radius was rounded up.
double GetFittingCornerRadius(const qxChainSawTool& saw) {
    constexpr double rounding = 5e-3;
    const double corner = saw.GetCornerRadius(), half = saw.GetBladeWidth() / 2;
    // A width of 5 has a half of 2.5, so corners up to 2.5125 count as rounded up and become 2.5.
    const bool isRoundedUp = saw.GetIntOption1() != 1 && corner > half && corner <= half * (1 + rounding);
    return isRoundedUp ? half : corner;
}

// The sides of the blade and their angle with its axis, positive where it becomes narrower.
struct Sides {
    double halfWidth, halfUpperWidth, angle = 0;
    bool startStraight; // up to the straight length, and lean from there on

    // With option 1 the corner radius is also half the width, which makes the end round.
    explicit Sides(const qxChainSawTool& saw, bool extended)
        : halfWidth(saw.GetIntOption1() == 1 ? saw.GetCornerRadius() : saw.GetBladeWidth() / 2),
          halfUpperWidth(saw.GetBladeUpperWidth() / 2), startStraight(saw.GetIntOption2() == 0) {
        const double length = saw.GetBladeLength(), corner = GetFittingCornerRadius(saw),
                     taperLength = length - saw.GetStraightBladeLength();
        // A corner as high as the blade leaves no side that could lean.
        if (corner >= length) return;
        // Without a taper length the division below would fail. An extended blade that doesn't
        // widen gets parallel sides at its lower width.
        if ((startStraight && taperLength <= Tolerance) || (extended && halfWidth >= halfUpperWidth)) {
            startStraight = true;
            halfUpperWidth = halfWidth;
        } else if (startStraight) {
            // Half widths of 3 and 2 over a taper of 20 give atan(0.05), or 2.9 degrees.
            angle = std::atan((halfWidth - halfUpperWidth) / taperLength);
        } else {
            // The tangent from the upper corner to the circle of the lower one.
            const double across = halfUpperWidth - halfWidth + corner, along = length - corner;
            // Above 1 when the upper corner lies inside the circle, from where there is no
            // tangent. For equal widths the two angles below cancel out and the sides are
            // parallel.
            const double sine = corner / std::hypot(along, across);
            if (!(sine <= 1))
                throw misc::qxException(0, " Tool can not be constructed. The upper tool width is to small "
                                           "for the choosen tool height. ");
            angle = std::asin(sine) + std::atan2(-across, along);
        }
    }
};

// The arc of the lower corner, which ends early where the blade does.
void DrawCorner(Outline& outline, const qxTPoint2d<double>& center, double radius, double sweep, double end,
                double chordTolerance) {
    // The angle counts from the lowest point of the circle, where the height is center.y - radius.
    // With centre and radius at 3 and an end at 2 the cosine is 1/3, so the arc stops at 70.5
    // degrees instead of 90.
    const double cosineAtEnd = (center.y - end) / radius;
    if (cosineAtEnd > -1) sweep = std::min(sweep, std::acos(std::min(cosineAtEnd, 1.0)));
    // The widest chord that stays within the tolerance: radius 2 and tolerance 0.01 give 0.2
    // radians, so a quarter turn takes 8 steps. A tolerance beyond the diameter gives a full turn,
    // and then one step.
    const double step = 2 * std::acos(std::max(1 - chordTolerance / radius, -1.0));
    constexpr double mostSteps = 10000; // a tolerance may be lost in the rounding of the radius
    const double steps = std::fmin(std::fmax(std::ceil(sweep / step), 1), mostSteps);
    for (double i = 0; i <= steps; ++i) {
        const double angle = sweep * i / steps;
        outline.emplace_back(center.x + radius * mathdef::Sin(angle),
                             center.y - radius * mathdef::Cos(angle));
    }
}

// One half of the blade, from its cutting end to that at the holder.
Outline DrawBlade(const qxChainSawTool& saw, const qxToolMeshOptions& options) {
    const double length = saw.GetBladeLength(), corner = GetFittingCornerRadius(saw), offset = options.offset;
    const bool extended = options.extension > 0;
    const Sides sides(saw, extended);

    // The arc ends where the side touches it: after a quarter turn for a straight start, later for
    // a side that narrows at once and earlier for one that widens.
    const double lean = sides.startStraight ? 0 : sides.angle, sweep = QuarterTurn + lean;
    // The offset makes the arc smaller about the same centre, which is why the centre is taken
    // from the full corner.
    const double radius = corner - offset;
    const qxTPoint2d<double> center(sides.halfWidth - corner, corner);
    // At the holder a narrowing blade keeps more of its length, and a widening one loses width.
    const double least = offset * std::max(mathdef::Tan((QuarterTurn - sides.angle) / 2), 0.0);
    const double upper = sides.halfUpperWidth - std::max(least, offset);
    double end = length - std::min(least, offset);
    const double extendedEnd = std::max(end, length - offset + std::max(options.extension, 0.0));
    // A widening blade first uses the extension to regain its full length along the taper; the
    // rest is added straight on top.
    if (extended && sides.halfUpperWidth > sides.halfWidth) end = std::min(length, extendedEnd);

    Outline outline;
    if (radius > 0)
        DrawCorner(outline, center, radius, sweep, end, options.chordTolerance);
    else // the sides meet the end in a sharp corner
        outline.emplace_back(center.x + radius * (1 + mathdef::Sin(lean)) / mathdef::Cos(lean), offset);

    // The arc may have reached the end already, and then there are no sides to draw.
    if (outline.back().y < end - Tolerance) {
        // The kink moves along the side as the offset grows: 10 becomes 9.96 for an offset of 0.5
        // and a lean of 10 degrees.
        const double taperStart = saw.GetStraightBladeLength() - offset * mathdef::Tan(sides.angle / 2);
        const bool isStraight = sides.startStraight && taperStart >= end;
        // A kink at or below the end of the arc is left out, since the outline has to go upwards.
        if (sides.startStraight && !isStraight && taperStart > outline.back().y + Tolerance)
            outline.emplace_back(outline.back().x, taperStart);
        outline.emplace_back(isStraight ? outline.back().x : upper, end);
    }
    if (extendedEnd > end + Tolerance) outline.emplace_back(outline.back().x, extendedEnd);

    // A negative half width would make the blade cross its mirror image, and an outline that
    // doesn't rise above the offset has no height left.
    const bool isPossible =
        outline.back().y > offset && std::ranges::all_of(outline, [](const auto& p) { return p.x >= 0; });
    if (!isPossible)
        throw misc::qxException(0, " Lower/ upper blade width is not big enough for the coll det tolernace.");
    return outline;
}

void AddQuad(qxTMeshBuilder<double>& builder, const Point& a, const Point& b, const Point& c,
             const Point& d) {
    // The corners go counter-clockwise as seen from outside, which points the normals outwards.
    // They keep the length of the cross product.
    builder.AddTriangle(a, b, c, Cross(c - b, a - b));
    builder.AddTriangle(a, c, d, Cross(d - c, a - c));
}

// The plate over the outline and its mirror image.
Mesh MeshPlate(const Outline& outline, double halfThickness, std::int32_t units) {
    qxTMeshBuilder<double> builder(Tolerance);
    const double y = halfThickness;
    // The order of from and to decides which way the end faces: -y to y looks down, y to -y looks
    // up.
    const auto addEnd = [&](const qxTPoint2d<double>& p, double from, double to) {
        AddQuad(builder, {-p.x, from, p.y}, {-p.x, to, p.y}, {p.x, to, p.y}, {p.x, from, p.y});
    };
    addEnd(outline.front(), -y, y);
    for (std::size_t i = 1; i < outline.size(); ++i) {
        const auto &p = outline[i - 1], &q = outline[i];
        AddQuad(builder, {-p.x, -y, p.y}, {p.x, -y, p.y}, {q.x, -y, q.y}, {-q.x, -y, q.y});
        AddQuad(builder, {p.x, y, p.y}, {-p.x, y, p.y}, {-q.x, y, q.y}, {q.x, y, q.y});
        AddQuad(builder, {p.x, -y, p.y}, {p.x, y, p.y}, {q.x, y, q.y}, {q.x, -y, q.y});
        AddQuad(builder, {-p.x, y, p.y}, {-p.x, -y, p.y}, {-q.x, -y, q.y}, {-q.x, y, q.y});
    }
    addEnd(outline.back(), y, -y);
    Mesh mesh(units);
    mesh.AssignWeldingPoints(builder);
    return mesh;
}

class qxSawingToolMeshCreator : public qxToolMeshBase<double> {
public:
    qxSawingToolMeshCreator(const qxChainSawTool& saw, const qxToolMeshOptions& options)
        : mSaw(saw), mOptions(options), mBlade(saw.GetUnits()) {
        if (!options.Has(qxCuttingPartFlag)) return;
        options.CheckTolerance();
        const double halfThickness = saw.GetBladeThickness() / 2 - options.offset;
        // Written this way round, the test also stops a thickness that isn't a number. A plate of
        // thickness 0 is allowed.
        if (!(halfThickness >= 0))
            throw misc::qxException(0, " Blade thickness is not big enough for the coll det tolernace.");
        mBlade = MeshPlate(DrawBlade(saw, options), halfThickness, saw.GetUnits());
    }

    misc::qxAutoPointer<Mesh> CreateMesh(bool) override {
        auto mesh = misc::MakeAuto<Mesh>(mSaw.GetUnits());
        const double length = mSaw.GetBladeLength() + std::max(mOptions.extension, 0.0);
        if (mOptions.Has(qxHolderFlag))
            AddPartMesh(*mesh, mSaw.GetHolder(), qxMatrix<double, 4, 4>::CreateTranslation({0, 0, length}),
                        mOptions);
        if (mOptions.Has(qxCuttingPartFlag)) mesh->Merge(mBlade);
        return mesh;
    }

private:
    const qxChainSawTool& mSaw;
    qxToolMeshOptions mOptions;
    Mesh mBlade;
};

} // namespace

qxToolMeshCreatorPtr MakeMeshCreator(const qxSawingTool& saw, const qxToolMeshOptions& options) {
    // Other saws have no mesh creator here and end in the exception.
    if (const auto* chainSaw = dynamic_cast<const qxChainSawTool*>(&saw))
        return qxToolMeshCreatorPtr(new qxSawingToolMeshCreator(*chainSaw, options));
    throw misc::qxException(0, "qxSawingToolMeshCreator: Not implemented!");
}

} // namespace cadcam
