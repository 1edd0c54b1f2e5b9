/*
 * Builds contours and polylines from boxes, polylines and other contours, and changes their
 * precision or nesting. Both ways to a flat contour share one visitor: it takes polylines and
 * nested contours apart, and a derived class appends a new element to the target for each line,
 * arc or point it reaches. A box becomes a polyline first and a contour from that. As the
 * templates are defined here, other code can link only the combinations instantiated at the end.
 */
#include "geometry/contour/qx2dContourUtils.h"

#include "geometry/core/qxGeometryUtils.h"

namespace cadcam::qx2dContourUtils {
namespace {

// Serves contours and polylines alike: the type of the last outline picks the ConvertBox overload.
template<class Outline, class T> void AppendBox(std::vector<Outline>& outlines, T margin) {
    if (outlines.empty())
        throw misc::qxException(0,
                                u"cadcam::qx2dContourUtils::AddBox: Can't add box to empty contour vector.");
    qx2dBoundingBox<T> box;
    for (const Outline& outline : outlines) box.Add(outline.GetBoundingBox());
    box.Inflate(margin);
    // The new outline is added only once the box is complete, so it has no part in the union.
    // Growing the vector may move its elements, so back() is asked for afterwards.
    outlines.emplace_back();
    ConvertBox(box, outlines.back());
}

// Appends to a contour of one level. Nested contours and polylines come apart.
template<class S, class T> class FlatteningVisitor : public qx2dGeometryConstVisitor<S> {
public:
    // Only the pointer to the message is kept, so the text must outlive the visitor. Both derived
    // classes pass literals.
    FlatteningVisitor(qx2dContour<T>& target, const char16_t* curveMessage)
        : mTarget(target), mCurveMessage(curveMessage) {}
    using qx2dGeometryConstVisitor<S>::Visit;
    void Visit(const qx2dCurve<S>&) override { throw misc::qxException(0, mCurveMessage); }
    // Points A, B, C give the lines AB and BC, while a polyline of one point adds nothing. The
    // call through the base interface is virtual and so lands in the line overload of the derived
    // class.
    void Visit(const qx2dPolyLine<S>& polyLine) override {
        const auto& points = polyLine.GetPoints();
        for (std::size_t i = 1; i < points.size(); ++i)
            static_cast<qx2dGeometryConstVisitor<S>&>(*this).Visit(qx2dLine<S>(points[i - 1], points[i]));
    }
    // Elements are visited with this same visitor, so those of contours at any depth reach the one
    // target in the order of travel.
    void Visit(const qx2dContour<S>& contour) override {
        for (const auto& element : contour.GetElements()) std::as_const(*element).AcceptVisitor(*this);
    }

protected:
    // Works on its own copy of the element and hands the new object to the target in an owning
    // pointer.
    template<class E> void Append(E element) {
        mTarget.AddGeometry(misc::qxAutoPointer<qx2dGeometry<T>>(new E(std::move(element))));
    }

private:
    qx2dContour<T>& mTarget;
    const char16_t* mCurveMessage;
};

template<class S, class T> class qx2dContourTypeConverter : public FlatteningVisitor<S, T> {
public:
    explicit qx2dContourTypeConverter(qx2dContour<T>& target)
        : FlatteningVisitor<S, T>(target, u"Type conversion of abstract qx2dCurve is not implemented.") {}
    using FlatteningVisitor<S, T>::Visit;
    // The end points aren't carried over. They follow from the converted centre, radius and
    // angles, so they may differ by rounding from the converted end of a neighbouring line.
    void Visit(const qx2dArc<S>& arc) override {
        this->Append(qx2dArc<T>(ToPoint(arc.GetCenter()), T(arc.GetRadius()), T(arc.GetStartAngle()),
                                T(arc.GetSweepAngle())));
    }
    void Visit(const qx2dLine<S>& line) override {
        this->Append(qx2dLine<T>(ToPoint(line.GetStartPoint()), ToPoint(line.GetEndPoint())));
    }
    void Visit(const qx2dPoint<S>& point) override { this->Append(qx2dPoint<T>(ToPoint(point.GetPoint()))); }

private:
    static qxTPoint2d<T> ToPoint(const qxTPoint2d<S>& p) { return {T(p.x), T(p.y)}; }
};

template<class T> class qx2dContourFlattener : public FlatteningVisitor<T, T> {
public:
    explicit qx2dContourFlattener(qx2dContour<T>& target)
        : FlatteningVisitor<T, T>(target,
                                  u"Contour flattening is not implemented for abstract qx2dCurve segments.") {
    }
    using FlatteningVisitor<T, T>::Visit;
    void Visit(const qx2dArc<T>& arc) override { this->Append(arc); }
    void Visit(const qx2dLine<T>& line) override { this->Append(line); }
    void Visit(const qx2dPoint<T>& point) override { this->Append(point); }
};

} // namespace

template<class T> void AddBox(std::vector<qx2dContour<T>>& contours, T margin) {
    AppendBox(contours, margin);
}
template<class T> void AddBox(std::vector<qx2dPolyLine<T>>& polyLines, T margin) {
    AppendBox(polyLines, margin);
}

template<class T> void ConvertBox(const qx2dBoundingBox<T>& box, qx2dPolyLine<T>& polyLine) {
    // Old points go first, so a box that was never filled leaves an empty polyline and not the
    // previous content.
    polyLine = qx2dPolyLine<T>();
    if (!box.IsInitialized()) return;
    // A box from (0, 0) to (4, 3) gives (0, 0), (0, 3), (4, 3), (4, 0) and is then closed. In a
    // box without width the third corner equals the second and isn't added again.
    polyLine.AddPointIfDistinct(box.min);
    polyLine.AddPointIfDistinct({box.min.x, box.max.y});
    polyLine.AddPointIfDistinct(box.max);
    polyLine.AddPointIfDistinct({box.max.x, box.min.y});
    polyLine.Close();
}

template<class T> void ConvertBox(const qx2dBoundingBox<T>& box, qx2dContour<T>& contour) {
    qx2dPolyLine<T> polyLine;
    ConvertBox(box, polyLine);
    // For an uninitialized box the polyline is empty, and so is the contour that replaces the old
    // one.
    contour = ConvertPolyLineToContour(polyLine);
}

template<class T> qx2dContour<T> ConvertPolyLineToContour(const qx2dPolyLine<T>& polyLine) {
    return polyLine.GetPoints().size() < 2 ? qx2dContour<T>() : qx2dContour<T>(polyLine);
}

template<class T, class S>
misc::qxAutoPointer<qx2dPolyLine<T>> ConvertPolyLine(const qx2dPolyLine<S>& polyLine) {
    const auto converted = misc::MakeAuto<qx2dPolyLine<T>>();
    // The cast comes before the test for distinctness. Two double points 1e-9 apart near 1000
    // become the same float point, and only the first stays.
    for (const qxTPoint2d<S>& point : polyLine.GetPoints())
        converted->AddPointIfDistinct({T(point.x), T(point.y)});
    return converted;
}

template<class T, class S> qx2dContour<T> ConvertContour(const qx2dGeometry<S>& geometry) {
    qx2dContour<T> converted;
    // The converter writes through a reference to the result, so the result has to be declared
    // first. A lone line or arc may be passed as well and gives a contour of one element.
    qx2dContourTypeConverter<S, T> converter(converted);
    geometry.AcceptVisitor(converter);
    return converted;
}

template<class T> qx2dContour<T> FlattenContour(const qx2dGeometry<T>& geometry) {
    qx2dContour<T> flat;
    qx2dContourFlattener<T> flattener(flat);
    geometry.AcceptVisitor(flattener);
    return flat;
}

template<class T>
std::vector<misc::qxAutoPointer<qx2dGeometry<T>>> CollectArcs(const std::vector<qx2dContour<T>>& contours) {
    std::vector<misc::qxAutoPointer<qx2dGeometry<T>>> arcs;
    // Looks at the direct elements only. To reach arcs in nested contours, flatten the contours
    // first.
    for (const qx2dContour<T>& contour : contours)
        for (const auto& element : contour.GetElements())
            if (qxGeometryUtils::IsArc(std::as_const(*element))) arcs.push_back(element);
    return arcs;
}

// ConvertPolyLine and ConvertContour are instantiated from both source precisions for each target,
// four pairs in all. A new template of this file needs its own entry here.
#define QX_PRECISION(T)                                                                                      \
    template void AddBox(std::vector<qx2dContour<T>>&, T);                                                   \
    template void AddBox(std::vector<qx2dPolyLine<T>>&, T);                                                  \
    template void ConvertBox(const qx2dBoundingBox<T>&, qx2dContour<T>&);                                    \
    template void ConvertBox(const qx2dBoundingBox<T>&, qx2dPolyLine<T>&);                                   \
    template qx2dContour<T> ConvertPolyLineToContour(const qx2dPolyLine<T>&);                                \
    template misc::qxAutoPointer<qx2dPolyLine<T>> ConvertPolyLine(const qx2dPolyLine<float>&);               \
    template misc::qxAutoPointer<qx2dPolyLine<T>> ConvertPolyLine(const qx2dPolyLine<double>&);              \
    template qx2dContour<T> ConvertContour(const qx2dGeometry<float>&);                                      \
    template qx2dContour<T> ConvertContour(const qx2dGeometry<double>&);                                     \
    template qx2dContour<T> FlattenContour(const qx2dGeometry<T>&);                                          \
    template std::vector<misc::qxAutoPointer<qx2dGeometry<T>>> CollectArcs(                                  \
        const std::vector<qx2dContour<T>>&);
QX_PRECISION(float)
QX_PRECISION(double)

} // namespace cadcam::qx2dContourUtils
