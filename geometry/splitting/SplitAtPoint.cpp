/*
 * Splits an element in two at a point that lies on it. SplitAtPoint sends a qx2dGeometrySplitter
 * to the element, and the Visit for its kind checks the point and fills first and second, in the
 * element's direction, or throws. For a contour the visitor looks for the first element under the
 * point and calls SplitAtPoint again for that one. FitArcsAndCloseGaps stands apart from this and
 * smooths a whole profile.
 */
#include "geometry/splitting/SplitAtPoint.h"

#include "geometry/contour/qxGeometryEvaluator.h"
#include "geometry/fitting/qxContourArcFitter.h"
#include "geometry/joining/qx2dContourGapCloser.h"
#include "geometry/splitting/SplitByLine.h"

namespace cadcam {
namespace {

template<class T> class qx2dGeometrySplitter : public qx2dGeometryConstVisitor<T> {
public:
    using Element = misc::qxAutoPointer<qx2dGeometry<T>>;

    explicit qx2dGeometrySplitter(const qxTPoint2d<T>& point) : mPoint(point) {}

    using qx2dGeometryConstVisitor<T>::Visit;
    void Visit(const qx2dCurve<T>&) override {
        throw misc::qxException(0, "Splitting of abstract qx2dCurve is not implemented.");
    }
    void Visit(const qx2dPoint<T>& point) override {
        if (!IsAtPoint(point.GetPoint())) throw misc::qxException(0, "Can not split non-matching point.");
        SetPieces(qx2dPoint<T>(mPoint), qx2dPoint<T>(mPoint));
    }
    void Visit(const qx2dLine<T>& line) override {
        CheckIsOn(line, "Split point is not on the line.");
        // Both pieces get the split point itself, so they meet exactly even if it lies beside the
        // line by the tolerance. At an end of the line one of them has no length, where an arc
        // would throw.
        SetPieces(qx2dLine<T>(line.GetStartPoint(), mPoint), qx2dLine<T>(mPoint, line.GetEndPoint()));
    }
    void Visit(const qx2dArc<T>& arc) override {
        CheckIsOn(arc, "Split point is not on the arc.");
        const qxTPoint2d<T>&start = arc.GetStartPoint(), &end = arc.GetEndPoint();
        // The last condition turns down arcs whose own ends coincide, such as a full circle,
        // wherever the split point lies.
        if (IsAtPoint(start) || IsAtPoint(end) || SquaredDistance(start, end) <= qxTraits<T>::Eps2)
            throw misc::qxException(0, "Inner point is equal with start point or end point.");
        intersect::SplitArcAtPoint(arc, mPoint, first, second);
    }
    void Visit(const qx2dPolyLine<T>&) override;
    void Visit(const qx2dContour<T>&) override;

    Element first, second;

private:
    bool IsAtPoint(const qxTPoint2d<T>& point) const {
        return SquaredDistance(point, mPoint) <= qxTraits<T>::Eps2;
    }
    template<class Geometry> bool IsOn(const Geometry& element) const {
        return qxGeometryEvaluator::IsPointOnGeometry(element, mPoint, qxTraits<T>::Eps);
    }
    template<class Geometry> void CheckIsOn(const Geometry& element, const char* message) const {
        if (!IsOn(element)) throw misc::qxException(0, message);
    }
    template<class Geometry> void SetPieces(const Geometry& newFirst, const Geometry& newSecond) {
        first = Element(new Geometry(newFirst));
        second = Element(new Geometry(newSecond));
    }

    const qxTPoint2d<T> mPoint;
};

template<class T> void qx2dGeometrySplitter<T>::Visit(const qx2dPolyLine<T>& polyLine) {
    CheckIsOn(polyLine, "Split point is not on the polyline.");
    const qx2dPolyLine<T> point({mPoint});
    // A split at either end still gives two polylines, one of them with just the split point.
    if (IsAtPoint(polyLine.GetStartPoint())) return SetPieces(point, polyLine);
    if (IsAtPoint(polyLine.GetEndPoint())) return SetPieces(polyLine, point);
    qx2dPolyLine<T> before, after;
    for (auto line = polyLine.LinesBegin(); line != polyLine.LinesEnd(); ++line) {
        const qx2dLine<T> segment = *line;
        // The first segment under the point is cut, and later ones go to the second piece
        // untested, even if the line crosses itself there. Splitting (0,0), (10,0), (10,10) at
        // (4,0) gives (0,0), (4,0) and (4,0), (10,0), (10,10). At the corner (10,0) the first
        // segment is cut at its end, and AddPointIfDistinct keeps the corner from entering the
        // second piece twice.
        const bool isBefore = after.GetPoints().empty(), isCut = isBefore && IsOn(segment);
        if (isBefore) before.AddPointIfDistinct(segment.GetStartPoint());
        if (isCut) {
            before.AddPointIfDistinct(mPoint);
            after.AddPointIfDistinct(mPoint);
        }
        (isBefore && !isCut ? before : after).AddPointIfDistinct(segment.GetEndPoint());
    }
    SetPieces(before, after);
}

template<class T> void qx2dGeometrySplitter<T>::Visit(const qx2dContour<T>& contour) {
    CheckIsOn(contour, "Split point is not on the contour.");
    qx2dContour<T> point;
    point.AddGeometry(Element(new qx2dPoint<T>(mPoint)));
    if (IsAtPoint(contour.GetStartPoint())) return SetPieces(point, contour);
    if (IsAtPoint(contour.GetEndPoint())) return SetPieces(contour, point);
    qx2dContour<T> before, after;
    for (const Element& element : contour.GetElements()) {
        // As soon as the second piece has an element, the cut is done and the rest follows
        // unchanged.
        if (!after.GetElements().empty()) {
            after.AddGeometry(element);
        } else if (!IsOn(std::as_const(*element))) {
            before.AddGeometry(element);
        } else {
            // Named for their part in the result: end closes the first piece, start opens the
            // second.
            Element end, start;
            SplitAtPoint(element, mPoint, end, start);
            before.AddGeometry(end);
            after.AddGeometry(start);
        }
    }
    SetPieces(before, after);
}

} // namespace

template<class T>
void SplitAtPoint(misc::qxAutoPointer<qx2dGeometry<T>> element, const qxTPoint2d<T>& point,
                  misc::qxAutoPointer<qx2dGeometry<T>>& first, misc::qxAutoPointer<qx2dGeometry<T>>& second) {
    qx2dGeometrySplitter<T> splitter(point);
    std::as_const(*element).AcceptVisitor(splitter);
    // Assigned after the visit, so the caller's pointers stay as they were if it throws.
    first = splitter.first;
    second = splitter.second;
}

qx2dContour<double> FitArcsAndCloseGaps(const qx2dContour<double>& profile, double tolerance) {
    // Half the diagonal ties the fit to the size of the profile: one of 30 by 40 has a diagonal of
    // 50 and gives 25.
    const double size = profile.GetBoundingBox().GetDiagonalLength() / 2;
    // Gaps are closed after the fitting, so that those between the fitted elements are covered
    // too. Both steps work with the same tolerance.
    return qx2dContourGapCloser::CloseGaps(qxContourArcFitter::Fit(profile, size, tolerance), tolerance,
                                           true);
}

template void SplitAtPoint(misc::qxAutoPointer<qx2dGeometry<float>>, const qxTPoint2d<float>&,
                           misc::qxAutoPointer<qx2dGeometry<float>>&,
                           misc::qxAutoPointer<qx2dGeometry<float>>&);
template void SplitAtPoint(misc::qxAutoPointer<qx2dGeometry<double>>, const qxTPoint2d<double>&,
                           misc::qxAutoPointer<qx2dGeometry<double>>&,
                           misc::qxAutoPointer<qx2dGeometry<double>>&);

} // namespace cadcam
