#include "geometry/polygon/ContourOrientation.h"

#include "geometry/contour/SignedArea.h"
#include "geometry/contour/qx2dGeometryPolygonizer.h"
#include "geometry/core/qxGeometryConstVisitorParam.h"

namespace cadcam::qx2dContourUtils {
namespace {

template<class T> bool HasOnlyLinesAndArcs(const qx2dContour<T>& contour) {
    class Visitor : public qx2dGeometryConstVisitorParam<T> {
    public:
        Visitor() : qx2dGeometryConstVisitorParam<T>([this] { hasOthers = true; }) {}
        using qx2dGeometryConstVisitorParam<T>::Visit;
        void Visit(const qx2dArc<T>&) override {}
        void Visit(const qx2dLine<T>&) override {}
        bool hasOthers = false;
    };
    Visitor visitor;
    for (const auto& element : contour.GetElements()) std::as_const(*element).AcceptVisitor(visitor);
    return !visitor.hasOthers;
}

template<class T> bool IsClockwise(const qx2dPolyLine<T>& polyLine) {
    return !(GetPolygonSignedArea(polyLine) >= 0);
}

} // namespace

template<class T> bool IsClockwise(const qx2dContour<T>& contour) {
    constexpr float chordTolerance = 0.01f;
    if (!HasOnlyLinesAndArcs(contour))
        return IsClockwise(qx2dGeometryPolygonizer<T>::Polygonize(contour, chordTolerance));
    return !(GetContourSignedArea(contour) >= 0);
}

template<class Outline> void Orient(Outline& outline, bool clockwise) {
    if (!outline.IsClosed()) throw misc::qxException(0, "Can't orient open contour.");
    if (IsClockwise(outline) != clockwise) outline.Reverse();
}

#define QX_OUTLINE(Outline, T) template void Orient(Outline<T>&, bool);
#define QX_PRECISION(T)                                                                                      \
    template bool IsClockwise(const qx2dContour<T>&);                                                        \
    QX_OUTLINE(qx2dContour, T)                                                                               \
    QX_OUTLINE(qx2dPolyLine, T)
QX_PRECISION(float)
QX_PRECISION(double)

} // namespace cadcam::qx2dContourUtils
