/*
 * Writes 3d shapes as flat records: an int32 tag, then the fields in a fixed order without names
 * or lengths. WriteTaggedShape finds the shape's kind through a visitor that calls the matching
 * write operation; callers who know the kind can call that operation directly and get the same
 * bytes. The order of the Write calls is the format, so swapping two of them changes what readers
 * get.
 */
#include "serialization/qxBO3dShape.h"

#include "serialization/ShapeTag.h"

namespace cadcam {

template<class T> class qxBO3dShape<T>::qxBinShapeWriter final : public qx3dShapeVisitor<T> {
public:
    explicit qxBinShapeWriter(qxBO3dShape& writer) : mWriter(writer) {}

    void Visit(const qxBox<T>& box) override { mWriter.WriteBox(box); }
    void Visit(const qxCylinder<T>& cylinder) override { mWriter.WriteCylinder(cylinder); }
    void Visit(const qxCone<T>& cone) override { mWriter.WriteCone(cone); }
    void Visit(const qxClosedTorus<T>& torus) override { mWriter.WriteClosedTorus(torus); }
    void Visit(const qxTruncatedCone<T>& cone) override { mWriter.WriteTruncatedCone(cone); }
    // The sphere has no operation of its own in the writer, so its record is put together here:
    // tag, three coordinates, radius.
    void Visit(const qxSphere<T>& sphere) override {
        mWriter.mWriter.Write(std::int32_t(ShapeTag::Sphere));
        mWriter.WritePoint(*sphere.GetCenter());
        mWriter.mWriter.Write(sphere.GetRadius());
    }

private:
    qxBO3dShape& mWriter;
};

template<class T> qxBO3dShape<T>::qxBO3dShape(misc::qxBinOutputStream& stream) : mWriter(&stream, false) {}

template<class T> void qxBO3dShape<T>::WriteTaggedShape(const qx3dShape<T>& shape) {
    qxBinShapeWriter visitor(*this);
    shape.AcceptShapeVisitor(visitor);
}

// Three bare coordinates, with no tag or count before them, unlike the points of 2d geometry; only
// their place in the record tells what they are.
template<class T> void qxBO3dShape<T>::WritePoint(const qx3dPoint<T>& point) {
    mWriter.Write(point.GetPoint().x);
    mWriter.Write(point.GetPoint().y);
    mWriter.Write(point.GetPoint().z);
}

template<class T> void qxBO3dShape<T>::WriteBox(const qxBox<T>& box) {
    mWriter.Write(std::int32_t(ShapeTag::Box));
    WritePoint(*box.GetCenter());
    mWriter.Write(box.GetLengthX());
    mWriter.Write(box.GetLengthY());
    mWriter.Write(box.GetLengthZ());
    WritePoint(*box.GetRotationAxis());
    mWriter.Write(box.GetRotationAngleDeg());
}

template<class T> void qxBO3dShape<T>::WriteCylinder(const qxCylinder<T>& cylinder) {
    mWriter.Write(std::int32_t(ShapeTag::Cylinder));
    WritePoint(*cylinder.GetCenter1());
    WritePoint(*cylinder.GetCenter2());
    mWriter.Write(cylinder.GetRadius());
    mWriter.Write(cylinder.GetClosedEnds());
}

// The radius stands between the two centers here, while the cylinder and the truncated cone write
// both centers first. Only this one radius is written, so nothing follows for the second center.
template<class T> void qxBO3dShape<T>::WriteCone(const qxCone<T>& cone) {
    mWriter.Write(std::int32_t(ShapeTag::Cone));
    WritePoint(*cone.GetCenter1());
    mWriter.Write(cone.GetRadius1());
    WritePoint(*cone.GetCenter2());
    mWriter.Write(cone.GetClosedEnds());
}

template<class T> void qxBO3dShape<T>::WriteTruncatedCone(const qxTruncatedCone<T>& cone) {
    mWriter.Write(std::int32_t(ShapeTag::TruncatedCone));
    WritePoint(*cone.GetCenter1());
    WritePoint(*cone.GetCenter2());
    mWriter.Write(cone.GetRadius1());
    mWriter.Write(cone.GetRadius2());
    mWriter.Write(cone.GetClosedEnds());
}

template<class T> void qxBO3dShape<T>::WriteClosedTorus(const qxClosedTorus<T>& torus) {
    mWriter.Write(std::int32_t(ShapeTag::ClosedTorus));
    WritePoint(*torus.GetCenter1());
    WritePoint(*torus.GetCenter2());
    mWriter.Write(torus.GetRadius());
}

template class qxBO3dShape<float>;
template class qxBO3dShape<double>;

} // namespace cadcam
