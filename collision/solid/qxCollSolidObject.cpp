/*
 * Ties each leaf to one kernel object and each shape handle to one kernel shape, and converts
 * matrices between the two sides. Placements are changed on the leaf and reach the kernel through
 * Update; boxes and matrices read back from the kernel therefore show the state of the last
 * Update.
 */
#include "collision/solid/qxCollSolidObject.h"

#include "collision/solid/qxSolidAdaptersException.h"

namespace solid {

void ToKernelMatrix(const Matrix4d& m, double (&out)[16]) {
    // Element (0, 3) goes to out[12] and (3, 0) to out[3].
    for (int i = 0; i < 4; ++i)
        for (int j = 0; j < 4; ++j) out[4 * j + i] = m(i, j);
}

Matrix4d FromKernelMatrix(const double (&in)[16]) {
    Matrix4d m;
    for (int i = 0; i < 4; ++i)
        for (int j = 0; j < 4; ++j) m(i, j) = in[4 * j + i];
    return m;
}

qxCollSolidShapeHandle::qxCollSolidShapeHandle(DT_Shape* shape, std::vector<Ptr> operands)
    : mShape(shape), mOperands(std::move(operands)) {}

qxCollSolidShapeHandle::~qxCollSolidShapeHandle() {
    // Runs before mOperands is released, so the shape goes before those it is composed of.
    DT_DeleteShape(mShape);
}

// The kernel keeps this address and hands it to the checker's callback. mShape holds the shape for
// as long as the kernel object uses it.
qxCollSolidObject::qxCollSolidObject(const qxCollSolidShapeHandle::Ptr& shape)
    : mShape(shape), mKernelObject(DT_CreateObject(this, shape->Get())) {}

qxCollSolidObject::qxCollSolidObject(const qxCollSolidObject& o)
    : collision::qxCollObject<double>(o), mShape(o.mShape),
      mKernelObject(DT_CreateObject(this, o.mShape->Get())), mShapePlacement(o.mShapePlacement) {
    // The copy shares the shape but has a kernel object of its own, which doesn't know the copied
    // placement yet.
    Update();
}

qxCollSolidObject::~qxCollSolidObject() {
    DT_DestroyObject(mKernelObject);
}

cadcam::qx3dBoundingBox<double> qxCollSolidObject::GetBoundingBox() const {
    double min[3], max[3];
    DT_GetBBox(mKernelObject, min, max);
    return {{min[0], min[1], min[2]}, {max[0], max[1], max[2]}};
}

void qxCollSolidObject::Update() {
    double matrix[16];
    ToKernelMatrix(placement * mShapePlacement, matrix);
    DT_SetMatrixd(mKernelObject, matrix);
}

void qxCollSolidObject::SetShapePlacement(const Matrix4d& shapePlacement) {
    mShapePlacement = shapePlacement;
    // Also passes on a change of placement that was still waiting for an Update.
    Update();
}

Matrix4d qxCollSolidObject::GetKernelMatrix() const {
    double matrix[16];
    DT_GetMatrixd(mKernelObject, matrix);
    return FromKernelMatrix(matrix);
}

void qxCollSolidObject::Show() const {
    throw misc::qxException(
        0, "solid::qxCollSolidObject::Show - disabled (intended only for Quenterra internal use)!");
}

qxCollSolidObject& AsSolid(const ObjectPtr& object) {
    if (auto* leaf = dynamic_cast<qxCollSolidObject*>(&*object)) return *leaf;
    throw qxSolidAdaptersException(qxSolidAdaptersException::InvalidObject);
}

std::list<ObjectPtr> CollectLeaves(const ObjectPtr& root) {
    return collision::qxCollObjectsVisitor<double>(root).GetLeaves();
}

} // namespace solid
