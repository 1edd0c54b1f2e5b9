/*
 * Turns objects of the geometry library into kernel objects. CreateSolidObject sends a visitor to
 * the source, which makes the wrapper of the matching type; an analytic shape goes through a
 * second visitor to find its kind. Nothing is built in the kernel at that point. The first request
 * for a handle leads to CreateObjectHandle, which has the matching Build overload make the shape
 * and then places the object.
 */
#include "collision/distance/qxSolidObject.h"

namespace solid {
namespace {

PlacedShape Build(const cadcam::qxTMesh<double>& mesh) {
    return {BuildMeshShape(mesh), {}};
}
PlacedShape Build(const cadcam::qx3dPoint<double>& point) {
    return {MakeShape(DT_NewPoint(point.GetPoint().Data())), {}};
}
PlacedShape Build(const cadcam::qx3dLine<double>& line) {
    return {MakeShape(DT_NewLineSegment(line.GetStartPoint().Data(), line.GetEndPoint().Data())), {}};
}
// Takes the analytic shapes; the plain overloads above win for a mesh, a point or a segment.
template<class Shape> PlacedShape Build(const Shape& shape) {
    return BuildShape(shape);
}

class qxShapeObjectCreator : public cadcam::qx3dShapeVisitor<double> {
public:
    void Visit(const cadcam::qxBox<double>& box) override { Set(new qxSolidBox(&box)); }
    void Visit(const cadcam::qxCylinder<double>& cylinder) override { Set(new qxSolidCylinder(&cylinder)); }
    void Visit(const cadcam::qxCone<double>& cone) override { Set(new qxSolidCone(&cone)); }
    void Visit(const cadcam::qxClosedTorus<double>& torus) override { Set(new qxSolidClosedTorus(&torus)); }
    void Visit(const cadcam::qxTruncatedCone<double>& cone) override { Set(new qxSolidTruncatedCone(&cone)); }
    void Visit(const cadcam::qxSphere<double>& sphere) override { Set(new qxSolidSphere(&sphere)); }

    const SolidObjectPtr& GetSolidObject() const { return mResult; }

private:
    // Takes ownership at once of the object that a Visit has just allocated.
    void Set(qxSolidObject* object) { mResult = SolidObjectPtr(object); }

    SolidObjectPtr mResult;
};

class qxSolidObjectCreator : public cadcam::qx3dObjectVisitor<double> {
public:
    using qx3dObjectVisitor::Visit;
    void Visit(const cadcam::qx3dShape<double>& shape) override {
        // This visitor sees no more than a general shape, so the shape is asked again with the
        // finer one.
        qxShapeObjectCreator creator;
        shape.AcceptShapeVisitor(creator);
        mResult = creator.GetSolidObject();
    }
    void Visit(const cadcam::qxTMesh<double>& mesh) override {
        mResult = SolidObjectPtr(new qxSolidMesh(&mesh));
    }
    void Visit(const cadcam::qxTOrderedPntCloud<double>&) override {
        throw misc::qxException(0, "[SolidObjectCreator]: Ordered point cloud object not implemented yet");
    }
    void Visit(const cadcam::qx3dGeometry<double>&) override {
        throw misc::qxException(0, "[SolidObjectCreator]: Geometry objects not implemented yet");
    }

    const SolidObjectPtr& GetSolidObject() const { return mResult; }

private:
    SolidObjectPtr mResult;
};

} // namespace

void qxSolidObject::CreateObjectHandle() {
    const PlacedShape placed = CreateShapeHandle();
    // The member holds the shape until after the destructor has destroyed the kernel object that
    // refers to it.
    mShape = placed.shape;
    mObject = DT_CreateObject(this, mShape->Get());
    // A default placement, as for meshes, points and segments, leaves the new kernel object where
    // it starts.
    if (placed.placement == Matrix4d()) return;
    double matrix[16];
    ToKernelMatrix(placed.placement, matrix);
    DT_SetMatrixd(mObject, matrix);
}

template<class Source> PlacedShape qxSolidObjectT<Source>::CreateShapeHandle() const {
    return Build(*mSource);
}

SolidObjectPtr CreateSolidObject(const cadcam::qx3dObject<double>& object) {
    qxSolidObjectCreator creator;
    object.AcceptVisitor(creator);
    return creator.GetSolidObject();
}

// CreateShapeHandle is defined in this file, so a new source type needs a line here and a Build
// that accepts it.
template class qxSolidObjectT<cadcam::qxTMesh<double>>;
template class qxSolidObjectT<cadcam::qx3dPoint<double>>;
template class qxSolidObjectT<cadcam::qx3dLine<double>>;
template class qxSolidObjectT<cadcam::qxBox<double>>;
template class qxSolidObjectT<cadcam::qxSphere<double>>;
template class qxSolidObjectT<cadcam::qxCylinder<double>>;
template class qxSolidObjectT<cadcam::qxCone<double>>;
template class qxSolidObjectT<cadcam::qxTruncatedCone<double>>;
template class qxSolidObjectT<cadcam::qxClosedTorus<double>>;

} // namespace solid
