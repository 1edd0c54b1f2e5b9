#pragma once
#include "geometry/mesh/qxTMesh.h"

namespace cc {

// What the sibling library offers. It makes and destroys its objects itself, and counts the operations in
// this order.
class qxMeshOffsetter {
public:
    using MeshPtr = misc::qxAutoPointer<cadcam::qxTMesh<float>>;

    virtual void Reserved0() = 0;
    virtual void SetMesh(const MeshPtr&) = 0;
    virtual void SetOffset(float) = 0;
    virtual void SetCellSize(float) = 0;
    virtual void SetTolerance(float) = 0;
    virtual void SetClosed(bool) = 0;
    virtual void Reserved6() = 0;
    virtual void Reserved7() = 0;
    virtual void SetMode(std::int32_t) = 0;
    virtual MeshPtr GetOffsetMesh() = 0;

protected:
    ~qxMeshOffsetter() = default;
};

} // namespace cc
