/*
 * Moves flat elements by a vector and returns them as new ones. As in a visitor, the function
 * object picks the overload for the element's type; geometry known by its base class gets there
 * through MapElement, and contours pass it on to MapElements.
 */
#include "geometry/utilities/qx2dTranslator.h"

#include "geometry/utilities/MapElement.h"

namespace cadcam {

namespace {

struct Translation {
    qxTPoint2d<double> vector;

    qx2dLine<double> operator()(const qx2dLine<double>& line) const {
        return {line.GetStartPoint() + vector, line.GetEndPoint() + vector};
    }
    // Moving changes neither radius nor angles. The stored end points are moved along rather than
    // derived again from the angles, which could shift them by rounding.
    qx2dArc<double> operator()(const qx2dArc<double>& arc) const {
        return {arc.GetCenter() + vector,     arc.GetRadius(),
                arc.GetStartAngle(),          arc.GetSweepAngle(),
                arc.GetStartPoint() + vector, arc.GetEndPoint() + vector};
    }
    qx2dPolyLine<double> operator()(const qx2dPolyLine<double>& polyLine) const {
        qx2dPolyLine<double> moved;
        // Points that don't count as distinct are left out, so the result can have fewer points
        // than the original and indices may not correspond.
        for (const auto& point : polyLine.GetPoints()) moved.AddPointIfDistinct(point + vector);
        return moved;
    }
    qx2dContour<double> operator()(const qx2dContour<double>& contour) const {
        return MapElements(contour, *this);
    }
};

} // namespace

template<class E> E qx2dTranslator::Translate(const E& element, const qxTPoint2d<double>& translation) {
    return Translation{translation}(element);
}

misc::qxAutoPointer<qx2dGeometry<double>> qx2dTranslator::Translate(const qx2dGeometry<double>& geometry,
                                                                    const qxTPoint2d<double>& translation) {
    return MapElement(geometry, Translation{translation});
}

// A further element type needs both an overload in Translation and an instantiation here.
#define QX_TRANSLATE(E)                                                                                      \
    template E<double> qx2dTranslator::Translate(const E<double>&, const qxTPoint2d<double>&);
QX_TRANSLATE(qx2dLine)
QX_TRANSLATE(qx2dArc)
QX_TRANSLATE(qx2dPolyLine)
QX_TRANSLATE(qx2dContour)

} // namespace cadcam
