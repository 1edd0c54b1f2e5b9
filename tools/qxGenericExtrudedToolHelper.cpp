/*
 * Builds closed tool profiles and refuses measures from which none can be made. The circle and the
 * drill are written down directly, while the diamond and the trapezoid become lists of sharp
 * corners that MakeOutline turns, moves and rounds. The checks come before any division by a sine,
 * cosine or tangent, which relies on angles strictly between 0 and 180 degrees. Nothing is kept
 * between calls.
 */
#include "tools/qxGenericExtrudedToolHelper.h"

#include "geometry/contour/qx2dContourTransformationVisitor.h"
#include "geometry/core/qxScalarMath.h"
#include "geometry/core/qxcadcamException.h"

namespace cadcam {

namespace {

template<class T> constexpr T Eps = qxTraits<T>::Eps;

// Serves the trapezoid, whose errors carry a text; the Validate methods throw numbered ones.
void Require(bool condition, const char* message) {
    if (!condition) throw misc::qxException(0, message);
}

// Both ends are left out: at 0 the sine and tangent of the half angle vanish, at 180 its cosine
// does, and the profiles divide by them. NaN fails as well.
template<class T> bool IsBetween0And180(T degrees) {
    return degrees > Eps<T> && degrees < 180 - Eps<T>;
}

} // namespace

// Of a polygon that runs counter-clockwise. The direction in degrees is that of the edge that follows, as
// edges can be too short to tell it.
template<class T> struct qxGenericExtrudedToolHelper<T>::Corner {
    // The sharp corner, which becomes the centre of the arc when there is a radius.
    qxTPoint2d<double> position;
    double edgeAngle;
};

// The polygon grown by the radius. It is put into its place before the elements are made, so that they share
// their ends exactly.
template<class T>
auto qxGenericExtrudedToolHelper<T>::MakeOutline(const std::vector<Corner>& corners, T radius,
                                                 double rotation, T x, T y) -> Contour {
    const double sine = mathdef::SinDeg(rotation), cosine = mathdef::CosDeg(rotation);
    const bool isRound = radius > Eps<T>;
    const auto place = [&](const qxTPoint2d<double>& p) {
        return qxTPoint2d<double>(x + cosine * p.x - sine * p.y, y + sine * p.x + cosine * p.y);
    };
    // The outside of a counter-clockwise path is on the right of its edges, 90 degrees less than
    // their direction. An edge that runs at 0 degrees is thus moved straight down by the radius.
    const auto pointBesideEdge = [&](const Corner& corner, const Corner& edge) {
        const double outwards = edge.edgeAngle - 90, offset = isRound ? radius : 0;
        return Point(place(corner.position + offset * qxTPoint2d<double>(mathdef::CosDeg(outwards),
                                                                         mathdef::SinDeg(outwards))));
    };

    Contour outline;
    // The arc at the first corner begins where the last edge ends, so the walk starts with the
    // last corner as predecessor. The list must not be empty.
    const Corner* before = &corners.back();
    for (std::size_t i = 0; i < corners.size(); ++i) {
        const Corner &corner = corners[i], &next = corners[(i + 1) % corners.size()];
        const Point edgeStart = pointBesideEdge(corner, corner), edgeEnd = pointBesideEdge(next, corner);
        if (isRound) {
            // The rotation adds to the start angle but cancels out of the sweep, which is the turn
            // between two edges. Between edges at 0 and 90 degrees the arc starts at -90, wrapped
            // to 270, and sweeps 90. At the first corner the last edge may have the larger angle:
            // 0 - 270 wraps to 90.
            const auto wrap = [](double angle) { return T(angle - 360 * std::floor(angle / 360)); };
            outline.AddGeometry(misc::MakeAuto<qx2dArc<T>>(
                Point(place(corner.position)), radius, wrap(before->edgeAngle - 90 + rotation),
                wrap(corner.edgeAngle - before->edgeAngle), pointBesideEdge(corner, *before), edgeStart));
        }
        // Corners can coincide, as when the radius uses up a whole side. The arcs then meet
        // without a line of no length between them.
        if (SquaredDistance(edgeStart, edgeEnd) > qxTraits<T>::Eps2)
            outline.AddGeometry(misc::MakeAuto<qx2dLine<T>>(edgeStart, edgeEnd));
        before = &corner;
    }
    return outline;
}

template<class T> auto qxGenericExtrudedToolHelper<T>::CreateCircularToolProfile(T diameter) -> Contour {
    ValidateCircularToolParameters(diameter);
    const T radius = diameter / 2;
    Contour outline;
    outline.AddGeometry(misc::MakeAuto<qx2dArc<T>>(Point(radius, radius), radius, T(0), T(360)));
    return outline;
}

template<class T>
auto qxGenericExtrudedToolHelper<T>::CreateDiamondToolProfile(T noseRadius, T diameter,
                                                              const Degrees& noseAngle,
                                                              const Degrees& rotation, T x, T y) -> Contour {
    ValidateDiamondToolParameters(noseRadius, diameter, noseAngle);
    // The nose is below, and the long diagonal upright.
    const double half = double(noseAngle.GetValue()) / 2, radius = double(diameter) / 2;
    // These make the sides touch the circle around (0, v). For a nose of 60 degrees and a diameter
    // of 10, v is 5 / sin(30) = 10, and the distance from there to a side is 10 * sin(30) = 5
    // again.
    const double v = radius / mathdef::SinDeg(half), w = radius / mathdef::CosDeg(half);
    const std::vector<Corner> corners{
        {{0, 0}, 90 - half}, {{w, v}, 90 + half}, {{0, 2 * v}, 270 - half}, {{-w, v}, 270 + half}};
    // The first edge was laid out at 90 - half, so taking that off leaves it at the given
    // rotation.
    return MakeOutline(corners, noseRadius, rotation.GetValue() + half - 90, x, y);
}

template<class T>
auto qxGenericExtrudedToolHelper<T>::CreateDrillToolProfile(T radius, T length, const Degrees& tipAngle)
    -> Contour {
    ValidateDrillToolParameters(radius, length, tipAngle);
    // With a radius of 5 and a tip of 90 degrees the tip is 5 / tan(45) = 5 high. The first point
    // is repeated at the end to close the outline.
    const T tipHeight = radius / std::tan(measures::qxAngleRadian<T>(tipAngle).GetValue() / 2),
            width = 2 * radius;
    return Contour(qx2dPolyLine<T>(
        {{radius, 0}, {width, tipHeight}, {width, length}, {0, length}, {0, tipHeight}, {radius, 0}}));
}

template<class T>
auto qxGenericExtrudedToolHelper<T>::CreateTrapezoidProfile(T horizontalLength, T verticalHeight,
                                                            const Degrees& sideAngle1,
                                                            const Degrees& sideAngle2, T cornerRadius,
                                                            const Degrees& rotation, T x, T y) -> Contour {
    const double angle1 = sideAngle1.GetValue(), angle2 = sideAngle2.GetValue();
    const double sine1 = mathdef::SinDeg(angle1), sine2 = mathdef::SinDeg(angle2);
    // The sines are divisors below, so they are checked before the top corners are worked out.
    Require(sine1 > Eps<T>, "Cannot create trapezoid! Please assure 0 < sideAngle1 < 180!");
    Require(sine2 > Eps<T>, "Cannot create trapezoid! Please assure 0 < sideAngle2 < 180!");
    Require(verticalHeight > Eps<T>, "Cannot create trapezoid! Please assure verticalHeight > 0!");
    Require(horizontalLength > Eps<T>, "Cannot create trapezoid! Please assure horizontalLength > 0!");
    Require(cornerRadius >= -Eps<T>, "Cannot create trapezoid! Please assure cornerRadius >= 0!");
    Require(2 * cornerRadius - Eps<T> <= horizontalLength,
            "Cannot create trapezoid! Please assure horizontalLength >= 2 * cornerRadius!");
    Require(2 * cornerRadius - Eps<T> <= verticalHeight,
            "Cannot create trapezoid! Please assure verticalHeight >= 2 * cornerRadius!");

    // The corners are arc centres, so the radius comes off at both ends: 10 by 6 with a radius of
    // 1 leaves 8 by 4. The checks let twice the radius exceed a side by the tolerance, hence the
    // lower limit of 0.
    const double length = std::max(0.0, double(horizontalLength) - 2 * double(cornerRadius)),
                 height = std::max(0.0, double(verticalHeight) - 2 * double(cornerRadius));
    const double topEnd = length - height * mathdef::CosDeg(angle2) / sine2,
                 topStart = height * mathdef::CosDeg(angle1) / sine1;
    // Equal ends are allowed and give a triangle, whose top edge MakeOutline leaves out.
    Require(topStart <= topEnd + Eps<T>,
            "Cannot create trapezoid! Please assure, that point 4 is left of point 3!");
    const std::vector<Corner> corners{{{0, 0}, 0},
                                      {{length, 0}, 180 - angle2},
                                      {{topEnd, height}, 180},
                                      {{topStart, height}, 180 + angle1}};
    return MakeOutline(corners, cornerRadius, rotation.GetValue(), x, y);
}

template<class T>
void qxGenericExtrudedToolHelper<T>::RotateAndTranslate(Contour& contour, const Degrees& angle, T x, T y) {
    using Matrix = qxMatrix<T, 3, 3>;
    // The rotation is the right-hand factor, so it acts first on column vectors: the contour turns
    // about the origin and is moved afterwards.
    contour = Transform2dContour(contour, Matrix::Create2dTranslation({x, y}) *
                                              Matrix::Create2dRotationDeg(angle.GetValue()));
}

template<class T> void qxGenericExtrudedToolHelper<T>::ValidateCircularToolParameters(T diameter) {
    if (!(diameter > Eps<T>)) throw qxcadcamException(2217);
}

template<class T>
void qxGenericExtrudedToolHelper<T>::ValidateDiamondToolParameters(T noseRadius, T diameter,
                                                                   const Degrees& noseAngle) {
    // Written as a negation so that NaN is refused too. Zero is valid and gives sharp corners.
    if (!(noseRadius >= -Eps<T>)) throw qxcadcamException(2219);
    if (!(diameter > Eps<T>)) throw qxcadcamException(2220);
    if (!IsBetween0And180(noseAngle.GetValue())) throw qxcadcamException(2221);
}

template<class T>
void qxGenericExtrudedToolHelper<T>::ValidateDrillToolParameters(T radius, T length,
                                                                 const Degrees& tipAngle) {
    if (!(radius > Eps<T>)) throw qxcadcamException(2222);
    if (!(length > Eps<T>)) throw qxcadcamException(2223);
    if (!IsBetween0And180(tipAngle.GetValue())) throw qxcadcamException(2224);
    // The same height as in CreateDrillToolProfile. It has to stay below the length, or the
    // upright walls would vanish or run downwards. The angle is checked first because of the
    // tangent.
    const T tipHeight = radius / std::tan(measures::qxAngleRadian<T>(tipAngle).GetValue() / 2);
    if (tipHeight + Eps<T> >= length) throw qxcadcamException(2225);
}

template<class T> void qxGenericExtrudedToolHelper<T>::ValidatePolygonizingTolerance(T tolerance) {
    if (!(tolerance > Eps<T>)) throw qxcadcamException(2218);
}

// The definitions are in this source file, so another number type needs an instantiation here and
// its extern declaration in the header.
template class qxGenericExtrudedToolHelper<float>;
template class qxGenericExtrudedToolHelper<double>;

} // namespace cadcam
