#include "geometry/core/qx3dTransformationFactory.h"

#include "geometry/core/qxGeometryUtils.h"

namespace cadcam {
namespace {

template<class T> qxTPoint3d<T> Turned(qxTPoint3d<T> vector, const qxMatrix<T, 4, 4>& matrix) {
    vector.Transform(matrix, true);
    return vector;
}

// Appends the transformed elements to a contour.
template<class T> class qx3dContourTransformationVisitor : public qx3dGeometryConstVisitor<T> {
public:
    qx3dContourTransformationVisitor(qx3dContour<T>& target, const qxMatrix<T, 4, 4>& matrix)
        : mTarget(target), mMatrix(matrix) {}
    using qx3dGeometryConstVisitor<T>::Visit;
    void Visit(const qx3dPolyLine<T>&) override { Refuse(); }
    void Visit(const qx3dContour<T>&) override { Refuse(); }
    void Visit(const qx3dHelix<T>&) override { Refuse(); }
    void Visit(const qx3dArc<T>& arc) override { Append(arc); }
    void Visit(const qx3dLine<T>& line) override { Append(line); }
    void Visit(const qx3dPoint<T>&) override { Refuse(); }

private:
    template<class Element> void Append(const Element& element) {
        mTarget.AddGeometry(misc::qxAutoPointer<qx3dGeometry<T>>(
            new Element(qx3dTransformationFactory::Transform(element, mMatrix))));
    }
    [[noreturn]] static void Refuse() { throw misc::qxException(0, u"Not implemented"); }

    qx3dContour<T>& mTarget;
    const qxMatrix<T, 4, 4> mMatrix;
};

} // namespace

template<class T>
qxTPoint3d<T> qx3dTransformationFactory::Transform(const qxTPoint3d<T>& point,
                                                   const qxMatrix<T, 4, 4>& matrix) {
    qxTPoint3d<T> moved = point;
    moved.Transform(matrix, false);
    return moved;
}

template<class T>
qx3dLine<T> qx3dTransformationFactory::Transform(const qx3dLine<T>& line, const qxMatrix<T, 4, 4>& matrix) {
    return {Transform(line.GetStartPoint(), matrix), Transform(line.GetEndPoint(), matrix)};
}

// The result runs the same way as the arc and is never marked as reversed.
template<class T>
qx3dArc<T> qx3dTransformationFactory::Transform(const qx3dArc<T>& arc, const qxMatrix<T, 4, 4>& matrix) {
    constexpr std::uint32_t invalidArc = 2021;
    const auto fail = [](const char16_t* text) {
        throw misc::qxException(0, misc::qxstring(u"cadcam::qx3dTransformationFactory::Transform: ") + text);
    };
    if (matrix[12] != 0 || matrix[13] != 0 || matrix[14] != 0 || matrix[15] != 1)
        fail(u"Only affine transformations supported");
    const bool reversed = arc.IsReversed();
    const qxTPoint3d<T> x = Turned<T>({1, 0, 0}, matrix), y = Turned<T>({0, 1, 0}, matrix),
                        z = Turned<T>({0, 0, 1}, matrix);
    const bool mirrors = Dot(Cross(x, y), z) < 0; // the arc then turns the other way about its axis
    // Rounding grows with the coordinates that the arc comes from.
    const T scale = 1 + arc.GetStartVector().Length() + qxGeometryUtils::LargestCoordinate(arc.GetCenter()) +
                    qxGeometryUtils::LargestCoordinate(matrix.GetTranslation());
    try {
        return qx3dArc<T>(Transform(arc.GetCenter(), matrix),
                          Turned(reversed ? arc.GetEndVector() : arc.GetStartVector(), matrix),
                          Turned(reversed ? arc.GetStartVector() : arc.GetEndVector(), matrix),
                          Turned(arc.GetNormal() * T(reversed != mirrors ? -1 : 1), matrix),
                          Transform(arc.GetStartPoint(), matrix), Transform(arc.GetEndPoint(), matrix),
                          scale * qxTraits<T>::Eps);
    } catch (const qxcadcamException& e) {
        if (e.GetErrorCode() != invalidArc) throw;
    }
    fail(u"Arc can't be transformed to an arc with this matrix.");
    return arc;
}

template<class T>
qx3dPolyLine<T> qx3dTransformationFactory::Transform(const qx3dPolyLine<T>& polyLine,
                                                     const qxMatrix<T, 4, 4>& matrix) {
    qx3dPolyLine<T> moved;
    moved.GetPoints().reserve(polyLine.GetPoints().size());
    for (const qxTPoint3d<T>& point : polyLine.GetPoints()) moved.AddPoint(Transform(point, matrix));
    return moved;
}

template<class T>
qx3dContour<T> qx3dTransformationFactory::Transform(const qx3dContour<T>& contour,
                                                    const qxMatrix<T, 4, 4>& matrix) {
    qx3dContour<T> moved;
    qx3dContourTransformationVisitor<T> visitor(moved, matrix);
    for (const auto& element : contour.GetElements()) std::as_const(*element).AcceptVisitor(visitor);
    return moved;
}

#define QX_TRANSFORM(T, Element)                                                                             \
    template Element<T> qx3dTransformationFactory::Transform(const Element<T>&, const qxMatrix<T, 4, 4>&);
#define QX_TRANSFORM_ALL(T)                                                                                  \
    QX_TRANSFORM(T, qxTPoint3d)                                                                              \
    QX_TRANSFORM(T, qx3dLine)                                                                                \
    QX_TRANSFORM(T, qx3dArc)                                                                                 \
    QX_TRANSFORM(T, qx3dPolyLine)                                                                            \
    QX_TRANSFORM(T, qx3dContour)
QX_TRANSFORM_ALL(float)
QX_TRANSFORM_ALL(double)

} // namespace cadcam
