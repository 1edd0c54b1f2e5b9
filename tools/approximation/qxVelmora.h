#pragma once
#include "geometry/core/qx2dGeometry.h"
#include "geometry/mesh/qxTMesh.h"
#include "misc/src/qxVelmoraLibrary.h"

namespace cadcam {

// The object that the sibling library creates. It samples meshes and tells the profile of the body of
// revolution that they make. Both sides are built with the same compiler, and call by the order of the
// operations; what the plain numbers choose is the library's business.
class qxVelmora {
public:
    using Mesh = misc::qxAutoPointer<qxTMesh<float>>;
    using Profiles = std::list<qx2dContour<float>>; // closed; x is the height and y the radius
    using Vector = qxTPoint3d<float>;

    virtual void Start(int) = 0;
    virtual void SetBox(bool, const Vector* smallest, const Vector* largest) = 0;
    virtual void SetModel(int) = 0;
    virtual void SetStep(float) = 0;
    virtual void SetAxis(int, const Vector* origin) = 0;
    virtual void SetMode(int) = 0;
    virtual void AddMesh(Mesh, float, const Vector*, const Vector*) = 0;
    virtual misc::qxAutoPointer<Profiles> GetRotationalProfile(float tolerance) = 0;

protected:
    ~qxVelmora() = default; // the library frees it
};

// Fills an empty holder, which frees the object and the library again. Throws for a library that was built
// differently.
qxVelmora& LoadVelmora(qxVelmoraLibrary&, const misc::qxstring& path, void* debugArgument = nullptr);

} // namespace cadcam
