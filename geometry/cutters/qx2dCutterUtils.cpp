/*
 * Builds cutters around contours, polylines and points, and uses a tree of them to cut covered
 * stretches out of a contour. What is left of an element is a flat list of parameters from 0 to 1,
 * in pairs of start and end. Trimming begins with the whole element, narrows the list with the
 * cutters that the tree hands over, and turns the remaining pairs back into geometry. Bands for
 * contours come without discs at the joints, while those for a polyline include them.
 */
#include "geometry/cutters/qx2dCutterUtils.h"

#include "geometry/contour/ArcOrLineVisitors.h"
#include "geometry/contour/qx2dSubGeometryCalculator.h"
#include "geometry/core/qxGeometryCopy.h"
#include "geometry/cutters/ParameterIntervals.h"
#include "geometry/cutters/qx2dArcStripCutter.h"
#include "geometry/cutters/qx2dCircleCutter.h"
#include "geometry/cutters/qx2dRectangleCutter.h"
#include "geometry/cutters/qx2dTrapezeCutter.h"

namespace intersect {
namespace {

template<class T> using GeometryPtr = misc::qxAutoPointer<qx2dGeometry<T>>;

template<class T> class qx2dCutterFactory : public cadcam::qx2dTraits<T>::Visitor {
    using Base = typename cadcam::qx2dTraits<T>::Visitor;

public:
    // Kinds of geometry without an override below go to the handler given to the base.
    explicit qx2dCutterFactory(T radius) : Base(cadcam::ThrowNotImplemented), mRadius(radius) {}
    using Base::Visit;
    void Visit(const qx2dArc<T>& arc) override {
        cutters.emplace_back(new qx2dArcStripCutter<T>(arc, mRadius));
    }
    void Visit(const qx2dLine<T>& line) override {
        cutters.emplace_back(new qx2dRectangleCutter<T>(line, mRadius));
    }
    void Visit(const qx2dPoint<T>& point) override {
        cutters.emplace_back(new qx2dCircleCutter<T>(point.GetPoint(), mRadius));
    }

    // Grows with each visit, so one factory can gather the cutters of many elements.
    qx2dCutters<T> cutters;

private:
    T mRadius;
};

// Keeps of an element what no cutter that it reaches takes away.
template<class T> class TrimFunctor : public qx2dCutterTree<T>::qxBoundingBoxTreeTraverserFunctor {
public:
    // Holds a reference, so the element must outlive the functor.
    explicit TrimFunctor(const qx2dGeometry<T>& element) : mElement(element) {}
    void Process(const qx2dCutter<T>& cutter) override {
        // A stretch survives if this cutter and the earlier ones all leave it. If 0 to 0.4 and 0.6
        // to 1 were left and this one leaves 0.5 to 1, then 0.6 to 1 remains.
        intervals = IntersectIntervals(intervals, cutter.GetUncutIntervals(mElement));
    }
    const qx2dBoundingBox<T>& GetBox() const override { return mElement.GetBoundingBox(); }
    // Once nothing is left, further cutters can't bring anything back.
    bool IsDone() const override { return intervals.empty(); }

    std::vector<T> intervals{0, 1};

private:
    const qx2dGeometry<T>& mElement;
};

// Makes one piece for each pair, so 0, 0.25, 0.75, 1 gives the first and the last quarter. The
// whole element is recognised by exact comparison, which relies on the cutters returning exactly 0
// and 1 for its ends.
template<class T>
std::vector<GeometryPtr<T>> CreatePieces(const GeometryPtr<T>& element, const std::vector<T>& intervals) {
    // The end points of a circle coincide, which would leave nothing of it.
    if (intervals == std::vector<T>{0, 1}) return {cadcam::qxGeometryCopy::CopyGeometry2dPtr(*element)};
    std::vector<GeometryPtr<T>> pieces;
    for (std::size_t i = 0; i < intervals.size(); i += 2) {
        if (intervals[i + 1] - intervals[i] <= qxTraits<T>::Eps) continue;
        qx2dSubGeometryCalculator<T> calculator(intervals[i], intervals[i + 1]);
        std::as_const(*element).AcceptVisitor(calculator);
        pieces.push_back(calculator.result);
    }
    return pieces;
}

} // namespace

// Gives bands alone. Callers that need the outer side of corners covered can add the discs from
// CreateCircleCutters.
template<class T> qx2dCutters<T> qx2dCutterUtils<T>::CreateCutters(const qx2dContour<T>& contour, T radius) {
    qx2dCutterFactory<T> factory(radius);
    for (const auto& element : contour.GetElements()) std::as_const(*element).AcceptVisitor(factory);
    return factory.cutters;
}

template<class T>
qx2dCutters<T> qx2dCutterUtils<T>::CreateCutters(const std::vector<qx2dContour<T>>& contours, T radius) {
    qx2dCutterFactory<T> factory(radius);
    for (const qx2dContour<T>& contour : contours)
        for (const auto& element : contour.GetElements()) std::as_const(*element).AcceptVisitor(factory);
    return factory.cutters;
}

template<class T>
qx2dCutters<T> qx2dCutterUtils<T>::CreateCutters(const qx2dPolyLine<T>& polyLine, T radius) {
    const bool isClosed = polyLine.IsClosed();
    qx2dCutters<T> cutters;
    for (auto line = polyLine.LinesBegin(); line != polyLine.LinesEnd(); ++line) {
        cutters.emplace_back(new qx2dRectangleCutter<T>(*line, radius));
        // A disc without radius covers no point and would just burden the list.
        if (radius != 0) cutters.emplace_back(new qx2dCircleCutter<T>(line->GetStartPoint(), radius));
    }
    // The loop has put discs at the starts of the lines. In a closed polyline the last end is also
    // the first start; an open one still lacks it, so two lines get three discs.
    if (!isClosed && radius != 0)
        cutters.emplace_back(new qx2dCircleCutter<T>(polyLine.GetEndPoint(), radius));
    return cutters;
}

template<class T>
qx2dCutters<T> qx2dCutterUtils<T>::CreateCircleCutters(const std::vector<qxTPoint2d<T>>& centers, T radius) {
    qx2dCutters<T> cutters;
    for (const auto& center : centers) cutters.emplace_back(new qx2dCircleCutter<T>(center, radius));
    return cutters;
}

template<class T>
qx2dCutters<T> qx2dCutterUtils<T>::CreateCircleCutters(const std::vector<qx2dContour<T>>& contours,
                                                       T radius) {
    std::vector<qxTPoint2d<T>> corners;
    for (const qx2dContour<T>& contour : contours) {
        for (const auto& element : contour.GetElements())
            corners.push_back(std::as_const(*element).GetStartPoint());
        // The starts of the elements leave out the last end. For a closed contour this repeats the
        // first corner, which does no more than add an equal disc.
        corners.push_back(contour.GetEndPoint());
    }
    return CreateCircleCutters(corners, radius);
}

// Takes the centre and radius and ignores the sweep, so a partial arc also yields a whole disc.
template<class T>
qx2dCutters<T>
qx2dCutterUtils<T>::CreateCircleCutters(const std::vector<misc::qxAutoPointer<qx2dArc<T>>>& circles) {
    qx2dCutters<T> cutters;
    for (const auto& circle : circles)
        cutters.emplace_back(new qx2dCircleCutter<T>(circle->GetCenter(), circle->GetRadius()));
    return cutters;
}

template<class T>
qx2dCutters<T> qx2dCutterUtils<T>::CreateTrapezeCutters(const qx2dPolyLine<T>& polyLine,
                                                        const std::vector<T>& offsets) {
    const auto& points = polyLine.GetPoints();
    // There must be an offset for each point; surplus ones are ignored.
    if (offsets.size() < points.size()) throw misc::qxException(0, u"Invalid number of offsets");
    qx2dCutters<T> cutters;
    // Neighbours share the offset at their common point: 1, 2, 3 gives a band from 1 to 2 and one
    // from 2 to 3. Fewer than two points give none.
    for (std::size_t i = 1; i < points.size(); ++i)
        cutters.emplace_back(
            new qx2dTrapezeCutter<T>(offsets[i - 1], offsets[i], qx2dLine<T>(points[i - 1], points[i])));
    return cutters;
}

// Without a cutter in reach the result is 0, 1. It is empty when the element is wholly covered.
template<class T>
std::vector<T> qx2dCutterUtils<T>::GetUncutIntervals(const qx2dGeometry<T>& element,
                                                     const qx2dCutterTree<T>& cutters) {
    TrimFunctor<T> trim(element);
    cutters.Traverse(cutters.Root, trim);
    return trim.intervals;
}

template<class T>
void qx2dCutterUtils<T>::TrimContourWithCutters(qx2dContour<T>& contour, const qx2dCutterTree<T>& cutters) {
    if (contour.GetElements().empty()) return;
    const qx2dBoundingBox<T>& box = contour.GetBoundingBox();
    // Rounding grows with the size of the coordinates, and so does the length that counts as
    // nothing: a box from (0, 0) to (30, 40) gives 51 Eps.
    const T negligible = (box.min.Length() + box.max.Length() + 1) * qxTraits<T>::Eps;
    typename qx2dContour<T>::Elements kept;
    for (const auto& element : contour.GetElements()) {
        cadcam::qx2dArcOrLineConstVisitor<T> kind; // refuses other elements, even where no cutter is near
        std::as_const(*element).AcceptVisitor(kind);
        if (std::as_const(*element).GetLength() <= negligible) continue;
        for (const auto& piece : CreatePieces(element, GetUncutIntervals(std::as_const(*element), cutters)))
            if (piece->GetLength() > negligible) kept.push_back(piece);
    }
    // The contour is replaced after the loop, so it stays as it was if an element is refused. The
    // pieces keep their order but may have gaps between them, and there may be none.
    contour.EditElements() = std::move(kept);
}

template struct qx2dCutterUtils<float>;
template struct qx2dCutterUtils<double>;

} // namespace intersect
