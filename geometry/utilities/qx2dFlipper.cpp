/*
 * Mirrors flat elements about the x axis, the y axis or the origin by changing the signs of their
 * coordinates. One function object holds the two signs, and each public method applies it either
 * directly to an element of known type or through MapElement to a geometry known by its base
 * class. A contour hands the same object on to MapElements for its elements.
 */
#include "geometry/utilities/qx2dFlipper.h"

#include "geometry/utilities/MapElement.h"
#include "misc/src/AngleFunctions.h"

namespace cadcam {

namespace {

// The signs are 1 or -1, so lengths don't change and an arc can keep its radius.
struct Flip {
    double xSign, ySign;

    qxTPoint2d<double> operator()(const qxTPoint2d<double>& p) const { return {p.x * xSign, p.y * ySign}; }
    qx2dPoint<double> operator()(const qx2dPoint<double>& point) const {
        return qx2dPoint<double>((*this)(point.GetPoint()));
    }
    qx2dLine<double> operator()(const qx2dLine<double>& line) const {
        return {(*this)(line.GetStartPoint()), (*this)(line.GetEndPoint())};
    }
    // Mirrored in one axis, an arc turns the other way.
    qx2dArc<double> operator()(const qx2dArc<double>& arc) const {
        const double sense = xSign * ySign;
        // A start angle of 30 degrees becomes 330 about the x axis (-30 wrapped), 150 about the y
        // axis and 210 about the origin. A sweep of 60 becomes -60, -60 and 60, as two mirrorings
        // make a half turn.
        double startAngle = (xSign < 0 ? 180 : 0) + sense * arc.GetStartAngle();
        // The end points are mirrored themselves instead of being derived from the angles, so they
        // still meet neighbours mirrored the same way.
        return {(*this)(arc.GetCenter()),       arc.GetRadius(),
                misc::WrapAngle360(startAngle), sense * arc.GetSweepAngle(),
                (*this)(arc.GetStartPoint()),   (*this)(arc.GetEndPoint())};
    }
    qx2dContour<double> operator()(const qx2dContour<double>& contour) const {
        return MapElements(contour, *this);
    }
};

constexpr Flip aboutXAxis{1, -1}, aboutYAxis{-1, 1}, aboutOrigin{-1, -1};

} // namespace

// The templates are defined in a source file, so each element type that callers pass needs its own
// instantiation here.
#define QX_FLIP(Name, flip)                                                                                  \
    template<class E> E qx2dFlipper::Name(const E& element) {                                                \
        return flip(element);                                                                                \
    }                                                                                                        \
    misc::qxAutoPointer<qx2dGeometry<double>> qx2dFlipper::Name(const qx2dGeometry<double>& geometry) {      \
        return MapElement(geometry, flip);                                                                   \
    }                                                                                                        \
    template qx2dPoint<double> qx2dFlipper::Name(const qx2dPoint<double>&);                                  \
    template qx2dLine<double> qx2dFlipper::Name(const qx2dLine<double>&);                                    \
    template qx2dArc<double> qx2dFlipper::Name(const qx2dArc<double>&);                                      \
    template qx2dContour<double> qx2dFlipper::Name(const qx2dContour<double>&);
QX_FLIP(FlipAboutXAxis, aboutXAxis)
QX_FLIP(FlipAboutYAxis, aboutYAxis)
QX_FLIP(FlipAboutOrigin, aboutOrigin)

} // namespace cadcam
