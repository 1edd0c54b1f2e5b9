#pragma once
#include "collision/objects/qxCollObject.h"
#include "kernel/DtKernel.h"

#include <vector>

namespace solid {

using Matrix4d = cadcam::qxMatrix<double, 4, 4>;

// The kernel counts columns first.
void ToKernelMatrix(const Matrix4d&, double (&out)[16]);
Matrix4d FromKernelMatrix(const double (&in)[16]);

// Owns a kernel shape and shares those that it is composed of, which must outlive it.
class qxCollSolidShapeHandle {
public:
    using Ptr = misc::qxAutoPointer<qxCollSolidShapeHandle>;

    explicit qxCollSolidShapeHandle(DT_Shape* shape, std::vector<Ptr> operands = {});
    qxCollSolidShapeHandle(const qxCollSolidShapeHandle&) = delete;
    ~qxCollSolidShapeHandle();

    DT_Shape* Get() const { return mShape; }

private:
    DT_Shape* mShape;
    std::vector<Ptr> mOperands;
};

// A leaf: one object of the kernel. The kernel sees placement * shape placement after every Update.
class qxCollSolidObject : public collision::qxCollObject<double> {
public:
    explicit qxCollSolidObject(const qxCollSolidShapeHandle::Ptr& shape);
    qxCollSolidObject(const qxCollSolidObject&);
    qxCollSolidObject&
    operator=(const qxCollSolidObject&) = delete; // the kernel knows the object by its address
    ~qxCollSolidObject() override;

    Ptr Clone() const override { return Ptr(new qxCollSolidObject(*this)); }
    void Accept(collision::qxCollObjectVisitor<double>& visitor) override { visitor.VisitObject(*this); }
    void Accept(collision::qxCollObjectVisitor<double>& visitor) const override {
        visitor.VisitObject(*this);
    }
    cadcam::qx3dBoundingBox<double> GetBoundingBox() const override;
    void Update() override;

    DT_Object* GetKernelObject() const { return mKernelObject; }
    qxCollSolidShapeHandle::Ptr GetShapeHandle() const { return mShape; }
    // Where the shape lies within the object.
    void SetShapePlacement(const Matrix4d&);
    const Matrix4d& GetShapePlacement() const { return mShapePlacement; }
    void SetName(const misc::qxstring& newName) { name = newName; }
    Matrix4d GetKernelMatrix() const;
    [[noreturn]] void Show() const;

private:
    qxCollSolidShapeHandle::Ptr mShape;
    DT_Object* mKernelObject;
    Matrix4d mShapePlacement;
};

using ObjectPtr = collision::qxCollObject<double>::Ptr;

// Anything but a solid leaf throws.
qxCollSolidObject& AsSolid(const ObjectPtr&);
std::list<ObjectPtr> CollectLeaves(const ObjectPtr& root);

} // namespace solid
