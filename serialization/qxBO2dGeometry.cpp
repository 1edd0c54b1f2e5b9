/*
 * Writes 2d geometry as a stream of nested records. The operator for general geometry wraps this
 * writer in a visitor, which picks the record by the object's real kind and calls back into the
 * same writer for the parts, so a contour recurses through its elements. Points take the direct
 * route. Values go out through mWriter onto the same stream that the operators return, so the
 * order of the calls is the format.
 */
#include "serialization/qxBO2dGeometry.h"

namespace cadcam {

template<class T> class qxBO2dGeometry<T>::qxBinGeom : public qx2dGeometryConstVisitor<T> {
public:
    explicit qxBinGeom(qxBO2dGeometry& writer) : mWriter(writer) {}

    void Visit(const qx2dCurve<T>& curve) override { mWriter.WriteCurve(curve); }
    void Visit(const qx2dPolyLine<T>& polyLine) override {
        Write(PolyLine);
        mWriter.mWriter.Write(polyLine.GetPoints().size());
        // Each point carries its own kind as well, so a polyline of 2 points gives PolyLine, 2,
        // Point, x, y, Point, x, y.
        for (const auto& point : polyLine.GetPoints()) mWriter << point;
    }
    void Visit(const qx2dContour<T>& contour) override {
        Write(Contour);
        mWriter.mWriter.Write(contour.GetElements().size());
        for (const auto& element : contour.GetElements()) mWriter << *element;
    }
    void Visit(const qx2dArc<T>& arc) override {
        Write(Arc);
        mWriter << arc.GetCenter();
        mWriter.mWriter.Write(arc.GetRadius());
        mWriter.mWriter.Write(arc.GetStartAngle());
        mWriter.mWriter.Write(arc.GetSweepAngle());
        mWriter << arc.GetStartPoint();
        mWriter << arc.GetEndPoint();
    }
    void Visit(const qx2dLine<T>& line) override {
        Write(Line);
        mWriter << line.GetStartPoint();
        mWriter << line.GetEndPoint();
    }
    // No kind is written here, since the point operator writes it; a Write(Point) before it would
    // put it out twice.
    void Visit(const qx2dPoint<T>& point) override { mWriter << point.GetPoint(); }

private:
    void Write(GeometryType type) { mWriter.mWriter.Write(std::int32_t(type)); }

    qxBO2dGeometry& mWriter;
};

template<class T>
qxBO2dGeometry<T>::qxBO2dGeometry(misc::qxBinOutputStream& stream)
    : mStream(stream), mWriter(&stream, false) {}

template<class T> misc::qxBinOutputStream& qxBO2dGeometry<T>::operator<<(const qxTPoint2d<T>& point) {
    mWriter.Write(std::int32_t(Point));
    mWriter.Write(point.x);
    return mWriter.Write(point.y);
}

template<class T> misc::qxBinOutputStream& qxBO2dGeometry<T>::operator<<(const qx2dGeometry<T>& geometry) {
    qxBinGeom visitor(*this);
    geometry.AcceptVisitor(visitor);
    return mStream;
}

template<class T> misc::qxBinOutputStream& qxBO2dGeometry<T>::WriteCurve(const qx2dCurve<T>&) {
    throw misc::qxException(0, "Please setup a valid Bezier object.");
}

template class qxBO2dGeometry<float>;
template class qxBO2dGeometry<double>;

} // namespace cadcam
