/*
 * Turns outlines clockwise or the other way, alone or by their nesting, so that holes run against
 * what surrounds them. The direction comes from the sign of the area, and the nesting from the
 * inclusion numbers, where odd means a hole. Orienting a set either follows a given direction or
 * takes over the direction of each root. An open outline is an error, except in the variants that
 * pick out the closed ones, change copies of these and put them back in their places.
 */
#include "geometry/polygon/ContourOrientation.h"

#include "geometry/contour/SignedArea.h"
#include "geometry/contour/qx2dGeometryPolygonizer.h"
#include "geometry/core/qxGeometryConstVisitorParam.h"
#include "geometry/polygon/ContourNesting.h"

namespace cadcam::qx2dContourUtils {
namespace {

template<class T> bool HasOnlyLinesAndArcs(const qx2dContour<T>& contour) {
    class Visitor : public qx2dGeometryConstVisitorParam<T> {
    public:
        // The callback stands for every kind of element without its own Visit below. It holds the
        // address of this visitor, which therefore must not be copied or moved.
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
    // Negative area means clockwise. An area of zero counts as counterclockwise, while NaN counts
    // as clockwise, which a plain comparison with < 0 would turn around.
    return !(GetPolygonSignedArea(polyLine) >= 0);
}

// The step sees copies: when it throws, the outlines are as they were.
template<class Outline, class Step> void ChangeClosed(std::vector<Outline>& outlines, Step step) {
    std::vector<Outline> closed;
    std::vector<std::size_t> indices;
    for (std::size_t i = 0; i < outlines.size(); ++i)
        if (outlines[i].IsClosed()) {
            closed.push_back(outlines[i]);
            indices.push_back(i);
        }
    // The step may alter the outlines but must keep their number and order, because indices leads
    // each one back to its old place. Open outlines never reach it and stay untouched.
    step(closed);
    for (std::size_t i = 0; i < indices.size(); ++i) outlines[indices[i]] = std::move(closed[i]);
}

} // namespace

template<class T> bool IsClockwise(const qx2dContour<T>& contour) {
    constexpr float chordTolerance = 0.01f;
    // The contour's own signed area is used only for lines and arcs. With other elements the
    // contour is first turned into a polyline, whose deviation hardly matters, as only the sign of
    // the area is used.
    if (!HasOnlyLinesAndArcs(contour))
        return IsClockwise(qx2dGeometryPolygonizer<T>::Polygonize(contour, chordTolerance));
    return !(GetContourSignedArea(contour) >= 0);
}

template<class Outline> void Orient(Outline& outline, bool clockwise) {
    if (!outline.IsClosed()) throw misc::qxException(0, "Can't orient open contour.");
    if (IsClockwise(outline) != clockwise) outline.Reverse();
}

template<class Outline>
void Orient(std::vector<Outline>& outlines, bool clockwise, const qxContourIndices& inclusionNumbers) {
    const qxContourIndices calculated =
        inclusionNumbers.empty() ? CalculateInclusionNumbers(outlines) : qxContourIndices();
    const qxContourIndices& numbers = inclusionNumbers.empty() ? calculated : inclusionNumbers;
    // Even numbers get the wanted direction and odd ones the opposite. If clockwise is true, the
    // numbers 0, 1, 2 give clockwise, counterclockwise, clockwise. Numbers passed in must cover
    // every outline. An open outline throws midway, when those before it may already be turned.
    for (std::size_t i = 0; i < outlines.size(); ++i) Orient(outlines[i], clockwise != (numbers[i] % 2 == 1));
}
template<class Outline> void OrientClosed(std::vector<Outline>& outlines, bool clockwise) {
    ChangeClosed(outlines, [clockwise](std::vector<Outline>& closed) { Orient(closed, clockwise); });
}

template<class Outline> void AlignOrientation(std::vector<Outline>& outlines) {
    const qxContourIndices parents = CalculateParents(outlines), roots = GetRootIndices(parents),
                           numbers = InclusionNumbersFromParents(parents);
    std::vector<bool> areClockwise;
    // The directions are noted before anything is turned, as all outlines of a group refer to that
    // of their root.
    for (const Outline& outline : outlines) areClockwise.push_back(IsClockwise(outline));
    // A root has number 0 and so keeps its direction. Under a counterclockwise root, number 1
    // becomes clockwise and number 2 counterclockwise again.
    for (std::size_t i = 0; i < outlines.size(); ++i)
        Orient(outlines[i], (numbers[i] % 2 == 0) == areClockwise[roots[i]]);
}
template<class Outline> void AlignClosedOrientation(std::vector<Outline>& outlines) {
    ChangeClosed(outlines, [](std::vector<Outline>& closed) { AlignOrientation(closed); });
}

#define QX_OUTLINE(Outline)                                                                                  \
    template void Orient(Outline&, bool);                                                                    \
    template void Orient(std::vector<Outline>&, bool, const qxContourIndices&);                              \
    template void OrientClosed(std::vector<Outline>&, bool);                                                 \
    template void AlignOrientation(std::vector<Outline>&);                                                   \
    template void AlignClosedOrientation(std::vector<Outline>&);
// IsClockwise is instantiated for contours only; the overload for polylines is local to this
// source file.
#define QX_PRECISION(T)                                                                                      \
    template bool IsClockwise(const qx2dContour<T>&);                                                        \
    QX_OUTLINE(qx2dContour<T>)                                                                               \
    QX_OUTLINE(qx2dPolyLine<T>)
QX_PRECISION(float)
QX_PRECISION(double)

} // namespace cadcam::qx2dContourUtils
