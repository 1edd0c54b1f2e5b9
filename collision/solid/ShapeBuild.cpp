/*
 * Turns meshes, polylines and the solids of the geometry library into kernel shapes held by owning
 * handles. Meshes and polylines go point by point through ComplexShapeBuilder, which fills the
 * thread's buffer between the opening and the closing of a complex shape. Solids go through
 * ShapeBuilder, a visitor that leaves the shape and its matrix in result. Both ways end in
 * MakeShape, which turns a null from the kernel into bad_alloc. One complex shape must be finished
 * or dropped before the same thread begins another.
 */
#include "collision/solid/ShapeBuild.h"

#include <new>

namespace solid {
namespace {

using Point = cadcam::qxTPoint3d<double>;

// A complex shape under construction in this thread's buffer. When the building fails, the buffer is left
// empty for the next one.
class ComplexShapeBuilder {
public:
    ComplexShapeBuilder() : mShape(DT_NewComplexShape(nullptr)) {}
    ComplexShapeBuilder(const ComplexShapeBuilder&) = delete;
    // Does nothing after Finish, which has taken mShape away. After an exception it ends the part
    // that was begun and closes the shape before deleting it.
    ~ComplexShapeBuilder() {
        if (!mShape) return;
        DT_EndUnsafe(mBuffer);
        DT_EndComplexShape();
        DT_DeleteShape(mShape);
    }

    void AddVertex(const Point& p) { DT_VertexUnsafe(p.Data(), mBuffer); }
    void EndPart() { DT_EndUnsafe(mBuffer); }
    ShapePtr Finish() {
        DT_EndComplexShape();
        // mShape is cleared before MakeShape can throw, so the destructor won't close or delete
        // the shape a second time.
        return MakeShape(std::exchange(mShape, nullptr));
    }

private:
    DT_C_StaticData* mBuffer = GetUnsafeThreadBuffer();
    DT_Shape* mShape;
};

// Runs before a builder exists, so a bad index throws while no kernel shape is open. In a mesh of
// 8 points, index 8 throws and 7 is named as the largest.
void CheckIndices(const cadcam::qxTMesh<double>& mesh) {
    const std::size_t count = mesh.GetPoints().size();
    for (const auto& triangle : mesh.GetTriangles())
        for (std::uint32_t point : triangle.point)
            if (point >= count)
                throw misc::qxIdxRangeException<std::uint64_t>(std::uint64_t(count) - 1, point);
}

class ShapeBuilder : public cadcam::qx3dShapeVisitor<double> {
public:
    void Visit(const cadcam::qxBox<double>& box) override {
        Set(MakeShape(DT_NewBox(box.GetLengthX(), box.GetLengthY(), box.GetLengthZ())),
            GetTransformationMatrix(box));
    }
    void Visit(const cadcam::qxCylinder<double>& cylinder) override {
        Set(MakeShape(DT_NewCylinder(cylinder.GetRadius(), cylinder.GetHeight())),
            GetTransformationMatrix(cylinder));
    }
    void Visit(const cadcam::qxCone<double>& cone) override {
        Set(MakeShape(DT_NewCone(cone.GetRadius1(), cone.GetHeight())), GetTransformationMatrix(cone));
    }
    void Visit(const cadcam::qxClosedTorus<double>& torus) override {
        // A flat disc swept by a sphere, so the hole is filled. Radius 10 with minor radius 2
        // reaches 12 outwards and 2 to either side of the plane.
        Set(Sum(DT_NewCylinder(torus.GetRadius(), 0), DT_NewSphere(torus.GetMinorRadius())),
            GetTransformationMatrix(torus));
    }
    void Visit(const cadcam::qxTruncatedCone<double>& source) override {
        // Works on a copy, as the ends may have to change places. The matrix is taken from that
        // copy too, since swapping the ends turns the axis round.
        cadcam::qxTruncatedCone<double> cone(source);
        NormaliseTruncatedCone(cone);
        const double narrow = cone.GetRadius2();
        // A disc of the narrow radius added to a pointed cone: radii 5 and 2 give a disc of 2 and
        // a cone of 3, hence 2 + 3 at the wide end and 2 + 0 at the tip.
        Set(Sum(DT_NewCylinder(narrow, 0), DT_NewCone(cone.GetRadius1() - narrow, cone.GetHeight())),
            GetTransformationMatrix(cone));
    }
    void Visit(const cadcam::qxSphere<double>& sphere) override {
        Set(MakeShape(DT_NewSphere(sphere.GetRadius())),
            Matrix4d::CreateTranslation(sphere.GetCenter()->GetPoint()));
    }

    PlacedShape result;

private:
    // The wider end comes first.
    static void NormaliseTruncatedCone(cadcam::qxTruncatedCone<double>& cone) {
        // Both radii are read before either is written. Ends of 2 and 5 become 5 and 2, which
        // keeps the difference taken in Visit from going negative.
        const double radius1 = cone.GetRadius1(), radius2 = cone.GetRadius2();
        if (radius1 >= radius2) return;
        cone.SetCenters(cone.GetCenter2(), cone.GetCenter1());
        cone.SetRadius1(radius2);
        cone.SetRadius2(radius1);
    }
    static ShapePtr Sum(DT_Shape* first, DT_Shape* second) {
        // The sum refers to its operands, so their handles go into the sum's own and live as long
        // as it does.
        const ShapePtr a = MakeShape(first), b = MakeShape(second);
        return MakeShape(DT_NewMinkowski(first, second), {a, b});
    }
    void Set(const ShapePtr& shape, const Matrix4d& placement) { result = {shape, placement}; }
};

} // namespace

ShapePtr MakeShape(DT_Shape* shape, std::vector<ShapePtr> operands) {
    if (!shape) throw std::bad_alloc(); // the kernel's answer when it has no memory
    return ShapePtr(new qxCollSolidShapeHandle(shape, std::move(operands)));
}

ShapePtr BuildMeshShape(const cadcam::qxTMesh<double>& mesh) {
    CheckIndices(mesh);
    const std::vector<Point>& points = mesh.GetPoints();
    ComplexShapeBuilder builder;
    for (const auto& triangle : mesh.GetTriangles()) {
        for (std::uint32_t point : triangle.point) builder.AddVertex(points[point]);
        builder.EndPart();
    }
    return builder.Finish();
}

ShapePtr BuildPolyLineShape(const std::vector<Point>& points) {
    ComplexShapeBuilder builder;
    // Starts at the second point: four points give three parts, and fewer than two give none.
    for (std::size_t i = 1; i < points.size(); ++i) {
        builder.AddVertex(points[i - 1]);
        builder.AddVertex(points[i]);
        builder.EndPart();
    }
    return builder.Finish();
}

PlacedShape BuildShape(const cadcam::qx3dShape<double>& shape) {
    ShapeBuilder builder;
    shape.AcceptShapeVisitor(builder);
    return builder.result;
}

PlacedShape BuildShape(const cadcam::qxCone<double>& cone) {
    ShapeBuilder builder;
    builder.Visit(cone);
    return builder.result;
}

} // namespace solid
