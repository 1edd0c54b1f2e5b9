#pragma once
#include "geometry/mesh/qx3dShape.h"
#include "geometry/mesh/qxTMesh.h"

namespace cadcam {

// Makes a closed mesh of the shape that it visits, with curved faces within the tolerance. That of a box is
// always metric.
template<class T> class qxShapeMeshCreator : public qx3dShapeVisitor<T> {
public:
    using MeshPtr = misc::qxAutoPointer<qxTMesh<T>>;

    qxShapeMeshCreator(std::int32_t units, T tolerance) : mUnits(units), mTolerance(tolerance) {}
    const MeshPtr& GetMesh() const { return mMesh; }

    void Visit(const qxBox<T>&) override;
    void Visit(const qxCylinder<T>&) override;
    void Visit(const qxCone<T>&) override;
    void Visit(const qxClosedTorus<T>&) override;
    void Visit(const qxTruncatedCone<T>&) override;
    void Visit(const qxSphere<T>&) override;

private:
    void Revolve(const qx2dContour<T>& halfSection);

    std::int32_t mUnits;
    T mTolerance;
    MeshPtr mMesh;
};

extern template class qxShapeMeshCreator<float>;
extern template class qxShapeMeshCreator<double>;

} // namespace cadcam
