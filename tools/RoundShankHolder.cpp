/*
 * Builds holder meshes from solids that are rounded about a lengthwise axis. Each solid is made
 * around height zero, moved to its place by Append and added to one holder mesh.
 * CreateRoundShankHolderWithoutHead cuts the profile to a window and rounds what is left, while
 * CreateRoundShankHolder joins a rounded head to a shank that it draws itself. The caller's
 * rotation comes last in both, since it turns the whole holder about the origin and the placements
 * before it are given in unturned coordinates.
 */
#include "geometry/contour/qx2dContourUtils.h"
#include "geometry/polygon/qx2dPolygonBooleanUtils.h"
#include "geometry/utilities/qxCylinderPolyLineIntersection.h"
#include "tools/qxGenericExtrudedToolHelper.h"

#include <numbers>

namespace cadcam {
namespace {

using HolderMesh = qxTMesh<double>;
using PolyLine = qx2dPolyLine<double>;
using Matrix = qxMatrix4<double>;

constexpr double kUnlimited = qxTraits<double>::Huge;
constexpr double kNothing = 1e-12;

// Takes the polyline by value, so the caller's profile stays where it is.
PolyLine Raised(PolyLine polyLine, double by) {
    for (auto& point : polyLine.GetPoints()) point.y += by;
    return polyLine;
}

// Adds the round solid of a profile to the holder.
void Append(HolderMesh& holder, const PolyLine& profile, double radius, double height1, double height2,
            double chordTolerance, const Matrix& placement) {
    const auto mesh = intersect::qxCylinderPolyLineIntersection(profile, chordTolerance, radius, height1,
                                                                height2, -kUnlimited, kUnlimited)
                          .GetResultingMesh();
    // The new mesh takes the holder's units before it is appended, so both agree.
    mesh->SetUnits(holder.GetUnits(), true);
    Transform(*mesh, placement);
    holder.Append(*mesh);
}

// Fills only the rotation part. The last row and column stay as the default constructor leaves
// them.
Matrix ToPlacement(const qxMatrix<double, 3, 3>& rotation) {
    Matrix placement;
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column) placement(row, column) = rotation(row, column);
    return placement;
}

// How far the head is moved aside to meet the shank.
double FindHeadOffset(double shankRadius, double headRadius) {
    // Compares the two circles at the shank's 45 degree point. With a shank radius of 4.243 the
    // side is 3, and a head radius of 5 reaches 4 there, so the gap is 1 and the offset 0.707.
    // Equal radii give 0. For a head radius below the side, the root is held at 0 and the offset
    // is half the shank radius.
    if (shankRadius <= kNothing || headRadius <= kNothing) return 0;
    const double side = shankRadius / std::numbers::sqrt2;
    const double gap = std::sqrt(std::max(0.0, headRadius * headRadius - side * side)) - side;
    return std::abs(gap) / std::numbers::sqrt2;
}

// How much lower a round bar is at a distance from its middle.
double FindSagitta(double radius, double aside) {
    // A radius of 5 at a distance of 3 gives 5 - 4 = 1. At the edge of the bar or beyond it the
    // result is 0, not the full radius.
    if (radius <= kNothing || std::abs(aside) >= radius - kNothing) return 0;
    return radius - std::sqrt(radius * radius - aside * aside);
}

void AppendHead(HolderMesh& holder, const PolyLine& profile, bool isFirstHand, double width, double positionY,
                double chordTolerance) {
    const auto& box = profile.GetBoundingBox();
    // The head's diameter is the height of its profile, not the width of the shank.
    const double radius = (box.max.y - box.min.y) / 2, centerY = box.min.y + radius;
    const double offset = FindHeadOffset(width / 2, radius), clearance = width / 300;
    // With a width of 30 and an offset of 2, near is 0.1 + 2 = 2.1 and far is 17.1. For the other
    // hand both become negative, so the first height passed to Append is then the greater one.
    const double near = clearance + offset, far = near + width / 2, side = isFirstHand ? 1 : -1;
    // The lift goes towards the height of the position: down when the head's middle lies above it,
    // otherwise up.
    const double lift = FindSagitta(radius, offset) * (centerY > positionY ? -1 : 1);
    Append(holder, Raised(profile, -centerY), radius, side * near, side * far, chordTolerance,
           Matrix::CreateTranslation({0, -side * offset, centerY + lift}));
}

} // namespace

template<class T>
auto qxGenericExtrudedToolHelper<T>::CreateRoundShankHolderWithoutHead(
    const PolyLine& holderProfile, double diameter, double width, const Point& position,
    const Rotation& rotation, std::int32_t units, double chordTolerance) -> Mesh {
    const qxTPoint2d<double> center(position.x, position.y), half(width / 2, diameter / 2);
    std::vector<PolyLine> window(1), kept;
    // Without points, or with a width or diameter that is not above zero, nothing is kept. This
    // ends in the same exception as a window that misses the profile.
    if (!holderProfile.GetPoints().empty() && width > 0 && diameter > 0) {
        PolyLine profile = holderProfile;
        profile.Close();
        qx2dContourUtils::ConvertBox({center - half, center + half}, window[0]);
        qx2dPolygonBooleanUtils::BooleanOperation({profile}, window, kept,
                                                  qx2dPolygonBooleanUtils::qxIntersection);
    }
    if (kept.empty())
        throw misc::qxException(0,
                                "Cannot create a holder from an empty holderProfile in "
                                "cadcam::qxGenericExtrudedToolHelper<T>::CreateRoundShankHolderWithoutHead");

    const auto holder = misc::MakeAuto<HolderMesh>(units);
    // The limits lie beyond the radius by the chord tolerance, so they do not cut into the round
    // solid. A diameter of 20 and a tolerance of 0.1 give 10.1 on either side.
    const double reach = half.y + chordTolerance;
    // The cut can leave several separate parts, and each becomes a solid of its own. All are
    // rounded about the height of the position, not about their own middles.
    for (const PolyLine& part : kept)
        Append(*holder, Raised(part, -position.y), half.y, -reach, reach, chordTolerance,
               Matrix::CreateTranslation({0, 0, position.y}));
    Transform(*holder, ToPlacement(rotation));
    return holder;
}

template<class T>
auto qxGenericExtrudedToolHelper<T>::CreateRoundShankHolder(const PolyLine& holderProfile, std::int32_t hand,
                                                            double width, double length,
                                                            const Point& position, const Rotation& rotation,
                                                            std::int32_t units, double chordTolerance)
    -> Mesh {
    const auto holder = misc::MakeAuto<HolderMesh>(units);
    const bool isFirstHand = hand == 1, hasHead = !holderProfile.GetPoints().empty();
    if (hasHead) AppendHead(*holder, holderProfile, isFirstHand, width, position.y, chordTolerance);

    // The shank starts at the head's greatest x, and end is its length from there. With the
    // position at 0, a length of 100 and a head that reaches 20, it starts at 20 and is 30 long.
    // Without a head it starts at -50 and is 100 long.
    const double begin = hasHead ? holderProfile.GetBoundingBox().max.x : position.x - length / 2,
                 end = position.x + length / 2 - begin, radius = width / 2;
    // The chamfer runs from the middle of the front to the full radius at 45 degrees, on one side
    // only. The opposite quarter turns below put it on the side that suits the hand.
    const PolyLine outline({{0, 0}, {radius, radius}, {end, radius}, {end, -radius}, {0, -radius}, {0, 0}});
    Append(*holder, outline, 0, -kUnlimited, kUnlimited, chordTolerance,
           Matrix::CreateTranslation({begin, 0, position.y}) *
               Matrix::CreateRotationDeg({1, 0, 0}, isFirstHand ? 90 : -90));
    Transform(*holder, ToPlacement(rotation));
    return holder;
}

#define QX_ROUND_SHANK_HOLDERS(T)                                                                            \
    template auto qxGenericExtrudedToolHelper<T>::CreateRoundShankHolderWithoutHead(                         \
        const PolyLine&, double, double, const Point&, const Rotation&, std::int32_t, double)                \
        ->Mesh;                                                                                              \
    template auto qxGenericExtrudedToolHelper<T>::CreateRoundShankHolder(                                    \
        const PolyLine&, std::int32_t, double, double, const Point&, const Rotation&, std::int32_t, double)  \
        ->Mesh;
// The bodies are defined in this file, so each type that callers use needs its line here.
QX_ROUND_SHANK_HOLDERS(float)
QX_ROUND_SHANK_HOLDERS(double)

} // namespace cadcam
