/*
 * Makes transformed copies of geometries, shapes and general objects. Each Transform sets up a
 * visitor, has the object call the Visit for its own kind, and returns what that left in the
 * result. The visitor for general objects passes shapes and geometries on to the other two
 * overloads and handles meshes itself. Helices and ordered point clouds end in an exception.
 */
#include "geometry/mesh/qx3dObjectTransformation.h"

#include "geometry/core/qx3dTransformationFactory.h"
#include "geometry/core/qxScalarMath.h"
#include "geometry/mesh/qxTMesh.h"

namespace cadcam::qx3dObjectTransformation {
namespace {

// A Visit returns nothing, so a kind that can't be transformed is reported by throwing. The
// message names the visitor, the precision and the kind.
template<class T> [[noreturn]] void Refuse(const char* transformer, const char* kind) {
    throw misc::qxException(0, std::string("cadcam::qx3dObjectTransformation::") + transformer + "<" +
                                   qxTraits<T>::Word + ">::Visit: Transformation of '" + kind +
                                   "' NOT yet implemented");
}

template<class T> class qx3dGeometryTransformer : public qx3dGeometryConstVisitor<T> {
public:
    explicit qx3dGeometryTransformer(const qxMatrix<T, 4, 4>& matrix) : mMatrix(matrix) {}
    using qx3dGeometryConstVisitor<T>::Visit;
    void Visit(const qx3dPolyLine<T>& g) override { Set(g); }
    void Visit(const qx3dContour<T>& g) override { Set(g); }
    void Visit(const qx3dHelix<T>&) override { Refuse<T>("qx3dGeometryTransformer", "qx3dHelix"); }
    void Visit(const qx3dArc<T>& g) override { Set(g); }
    void Visit(const qx3dLine<T>& g) override { Set(g); }
    void Visit(const qx3dPoint<T>& g) override {
        result = misc::qxAutoPointer<qx3dGeometry<T>>(
            new qx3dPoint<T>(qx3dTransformationFactory::Transform(g.GetPoint(), mMatrix)));
    }

    misc::qxAutoPointer<qx3dGeometry<T>> result;

private:
    // E is the type that the Visit overload names, so the copy gets the same type although the
    // result only points to the base.
    template<class E> void Set(const E& element) {
        result = misc::qxAutoPointer<qx3dGeometry<T>>(
            new E(qx3dTransformationFactory::Transform(element, mMatrix)));
    }

    // Only a reference, so the matrix must outlive the visitor. Transform keeps to this, as its
    // visitor ends with the call.
    const qxMatrix<T, 4, 4>& mMatrix;
};

// Where the matrix turns the axes of a box. A mirrored box is a turned one, too.
template<class T> qxMatrix<T, 3, 3> TurnAxes(const qxMatrix<T, 4, 4>& matrix, const qxMatrix<T, 3, 3>& own) {
    // Column c of the box's own rotation is the direction of its edge c.
    qxTPoint3d<T> axes[3];
    for (int c = 0; c < 3; ++c) {
        axes[c] = {own(0, c), own(1, c), own(2, c)};
        axes[c].Transform(matrix, true);
        // Scaling would otherwise change the trace, from which the angle is read later.
        axes[c] = axes[c].GetNormalized();
    }
    // Mirroring leaves left-handed axes, which no rotation can produce. A box looks the same with
    // an axis reversed: mirrored in z, the unturned box has the third axis (0, 0, -1), and
    // reversing it gives the unturned box again.
    if (Dot(Cross(axes[0], axes[1]), axes[2]) < 0) axes[2] = axes[2] * T(-1);
    qxMatrix<T, 3, 3> turned;
    for (int c = 0; c < 3; ++c)
        for (int r = 0; r < 3; ++r) turned(r, c) = axes[c].Data()[r];
    return turned;
}

// Half a turn leaves no difference between the matrix and its transposed, so that its diagonal tells the
// axis.
template<class T> void GetAxisAndAngleDeg(const qxMatrix<T, 3, 3>& m, qxTPoint3d<T>& axis, T& angle) {
    // For a rotation, this is the axis times twice the sine, and the trace less 1 is twice the
    // cosine. A quarter turn about z gives (0, 0, 2) and 0, hence 90 degrees. The length is never
    // negative, so the angle lies between 0 and 180 and the axis carries the direction of the
    // turn.
    const qxTPoint3d<T> skew(m(2, 1) - m(1, 2), m(0, 2) - m(2, 0), m(1, 0) - m(0, 1));
    angle = T(std::atan2(skew.Length(), m(0, 0) + m(1, 1) + m(2, 2) - 1)) * qxTraits<T>::RadToDeg;
    // At 179 degrees the skew part is only about 0.035 long, and rounding would soon spoil its
    // direction.
    constexpr T nearHalfTurn = 179;
    if (angle < nearHalfTurn) {
        // Without a turn there is no axis to normalize, and any will do.
        axis = skew.Length() > qxTraits<T>::Eps ? skew.GetNormalized() : qxTPoint3d<T>(0, 0, 1);
        return;
    }
    // The largest diagonal element belongs to the largest component of the axis, so its column is
    // farthest from zero. Half a turn about x has the diagonal 1, -1, -1 and the cosine -1, which
    // makes the column (2, 0, 0).
    int largest = 0;
    for (int i = 1; i < 3; ++i)
        if (m(i, i) > m(largest, largest)) largest = i;
    // the column of the symmetric part less its cosine is a multiple of the axis
    const T cosine = (m(0, 0) + m(1, 1) + m(2, 2) - 1) / 2;
    T column[3];
    for (int i = 0; i < 3; ++i) column[i] = (m(i, largest) + m(largest, i)) / 2 - (i == largest ? cosine : 0);
    axis = qxTPoint3d<T>(column[0], column[1], column[2]).GetNormalized();
    // The column fits the axis and its opposite alike. Short of a full half turn, what is left of
    // the skew part tells which of them belongs to the positive angle.
    if (Dot(axis, skew) < 0) axis = axis * T(-1);
}

// The copies get new points, so that they share none with the source.
template<class T> class qx3dShapeTransformer : public qx3dShapeVisitor<T> {
public:
    using PointPtr = typename qx3dShape<T>::PointPtr;

    explicit qx3dShapeTransformer(const qxMatrix<T, 4, 4>& matrix) : mMatrix(matrix) {}
    virtual ~qx3dShapeTransformer() = default;
    void Visit(const qxBox<T>& box) override {
        // A box stores its rotation as axis and angle. It becomes a matrix here, so that its axes
        // can be transformed one by one, and is read back as axis and angle afterwards.
        const qxMatrix<T, 3, 3> own = qxMatrix<T, 3, 3>::CreateRotation3x3Deg(
            box.GetRotationAxis()->GetPoint().GetNormalized(), box.GetRotationAngleDeg());
        qxTPoint3d<T> axis;
        T angle;
        GetAxisAndAngleDeg(TurnAxes(mMatrix, own), axis, angle);
        Set(new qxBox<T>(Moved(box.GetCenter()), box.GetLengthX(), box.GetLengthY(), box.GetLengthZ(),
                         PointPtr(new qx3dPoint<T>(axis)), angle));
    }
    void Visit(const qxCylinder<T>& shape) override { SetAlongCenterline(shape); }
    void Visit(const qxCone<T>& shape) override { SetAlongCenterline(shape); }
    void Visit(const qxTruncatedCone<T>& shape) override { SetAlongCenterline(shape); }
    // The constructor throws if the matrix has brought the two centres together.
    void Visit(const qxClosedTorus<T>& torus) override {
        Set(new qxClosedTorus<T>(Moved(torus.GetCenter1()), Moved(torus.GetCenter2()), torus.GetRadius()));
    }
    void Visit(const qxSphere<T>& sphere) override {
        Set(new qxSphere<T>(Moved(sphere.GetCenter()), sphere.GetRadius()));
    }

    misc::qxAutoPointer<qx3dShape<T>> result;

private:
    void Set(qx3dShape<T>* shape) { result = misc::qxAutoPointer<qx3dShape<T>>(shape); }
    PointPtr Moved(const PointPtr& point) const {
        return PointPtr(new qx3dPoint<T>(qx3dTransformationFactory::Transform(point->GetPoint(), mMatrix)));
    }
    // Copying the whole shape keeps its radii and closed ends, and only the centres are replaced.
    // SetCenters throws when they coincide after the transformation.
    template<class Shape> void SetAlongCenterline(const Shape& shape) {
        const misc::qxAutoPointer<Shape> copy(new Shape(shape));
        copy->SetCenters(Moved(shape.GetCenter1()), Moved(shape.GetCenter2()));
        result = copy;
    }

    const qxMatrix<T, 4, 4>& mMatrix;
};

template<class T> class qx3dObjectTransformer : public qx3dObjectVisitor<T> {
public:
    explicit qx3dObjectTransformer(const qxMatrix<T, 4, 4>& matrix) : mMatrix(matrix) {}
    using qx3dObjectVisitor<T>::Visit;
    void Visit(const qx3dShape<T>& shape) override {
        result = qx3dObjectTransformation::Transform(shape, mMatrix);
    }
    void Visit(const qxTMesh<T>& mesh) override {
        // The mesh is transformed in place, so the copy must come first to leave the source as it
        // is.
        const misc::qxAutoPointer<qxTMesh<T>> copy(new qxTMesh<T>(mesh));
        cadcam::Transform(*copy, mMatrix);
        result = copy;
    }
    void Visit(const qxTOrderedPntCloud<T>&) override { Refuse<T>("qx3dObjectTransformer", "pointCloud"); }
    void Visit(const qx3dGeometry<T>& geometry) override {
        result = qx3dObjectTransformation::Transform(geometry, mMatrix);
    }

    misc::qxAutoPointer<qx3dObject<T>> result;

private:
    const qxMatrix<T, 4, 4>& mMatrix;
};

} // namespace

template<class T>
misc::qxAutoPointer<qx3dGeometry<T>> Transform(const qx3dGeometry<T>& geometry,
                                               const qxMatrix<T, 4, 4>& matrix) {
    qx3dGeometryTransformer<T> transformer(matrix);
    geometry.AcceptVisitor(static_cast<qx3dGeometryConstVisitor<T>&>(transformer));
    return transformer.result;
}

template<class T>
misc::qxAutoPointer<qx3dObject<T>> Transform(const qx3dObject<T>& object, const qxMatrix<T, 4, 4>& matrix) {
    qx3dObjectTransformer<T> transformer(matrix);
    object.AcceptVisitor(transformer);
    return transformer.result;
}

template<class T>
misc::qxAutoPointer<qx3dShape<T>> Transform(const qx3dShape<T>& shape, const qxMatrix<T, 4, 4>& matrix) {
    qx3dShapeTransformer<T> transformer(matrix);
    shape.AcceptShapeVisitor(transformer);
    return transformer.result;
}

// The templates are defined here and only declared in the header, so each pairing of precision and
// object type that callers use needs its instance.
#define QX_TRANSFORM(T, Object)                                                                              \
    template misc::qxAutoPointer<Object<T>> Transform(const Object<T>&, const qxMatrix<T, 4, 4>&);
#define QX_PRECISION(T) QX_TRANSFORM(T, qx3dGeometry) QX_TRANSFORM(T, qx3dObject) QX_TRANSFORM(T, qx3dShape)
QX_PRECISION(float)
QX_PRECISION(double)

} // namespace cadcam::qx3dObjectTransformation
