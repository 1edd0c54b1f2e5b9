#pragma once
#include "collision/solid/ShapeBuild.h"

namespace solid {

// One object of the geometry library in the kernel. It is built when somebody first asks for it, from the
// source as it is then; the source must live as long.
class qxSolidObject {
public:
    qxSolidObject() = default;
    qxSolidObject(const qxSolidObject&) = delete; // the kernel knows the object by its address
    virtual ~qxSolidObject() { DT_DestroyObject(mObject); }

    DT_Object* GetObjectHandle() {
        if (!mObject) CreateObjectHandle();
        return mObject;
    }
    DT_Shape* GetShapeHandle() {
        GetObjectHandle();
        return mShape->Get();
    }

protected:
    virtual PlacedShape CreateShapeHandle() const = 0;

private:
    void CreateObjectHandle();

    ShapePtr mShape;
    DT_Object* mObject = nullptr;
};

template<class Source> class qxSolidObjectT : public qxSolidObject {
public:
    explicit qxSolidObjectT(const Source* source) : mSource(source) {}
    const Source* GetSourceObject() const { return mSource; }

protected:
    PlacedShape CreateShapeHandle() const override;

private:
    const Source* mSource;
};

using qxSolidMesh = qxSolidObjectT<cadcam::qxTMesh<double>>;
using qxSolidPoint = qxSolidObjectT<cadcam::qx3dPoint<double>>;
using qxSolidLineSegment = qxSolidObjectT<cadcam::qx3dLine<double>>;
using qxSolidBox = qxSolidObjectT<cadcam::qxBox<double>>;
using qxSolidSphere = qxSolidObjectT<cadcam::qxSphere<double>>;
using qxSolidCylinder = qxSolidObjectT<cadcam::qxCylinder<double>>;
using qxSolidCone = qxSolidObjectT<cadcam::qxCone<double>>;
using qxSolidTruncatedCone = qxSolidObjectT<cadcam::qxTruncatedCone<double>>;
using qxSolidClosedTorus = qxSolidObjectT<cadcam::qxClosedTorus<double>>;

extern template class qxSolidObjectT<cadcam::qxTMesh<double>>;
extern template class qxSolidObjectT<cadcam::qx3dPoint<double>>;
extern template class qxSolidObjectT<cadcam::qx3dLine<double>>;
extern template class qxSolidObjectT<cadcam::qxBox<double>>;
extern template class qxSolidObjectT<cadcam::qxSphere<double>>;
extern template class qxSolidObjectT<cadcam::qxCylinder<double>>;
extern template class qxSolidObjectT<cadcam::qxCone<double>>;
extern template class qxSolidObjectT<cadcam::qxTruncatedCone<double>>;
extern template class qxSolidObjectT<cadcam::qxClosedTorus<double>>;

using SolidObjectPtr = misc::qxAutoPointer<qxSolidObject>;

// Of a mesh or an analytic shape; anything else throws.
SolidObjectPtr CreateSolidObject(const cadcam::qx3dObject<double>&);

} // namespace solid
