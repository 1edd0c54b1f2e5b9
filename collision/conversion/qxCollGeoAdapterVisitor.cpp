/*
 * Translates collision primitives into the general 3D shapes of the geometry library. ConvertPart
 * goes through the lists of an active part, ConvertList through the primitives of a list, and
 * VisitPrimitive hands each over in its own class, so that the matching overload of
 * ShapeMaker::Make builds the shape. Cylinders, cones, spheres and full tori have a counterpart;
 * the other kinds throw.
 */
#include "collision/conversion/qxCollGeoAdapterVisitor.h"

#include "collision/primitives/VisitPrimitive.h"

namespace cc {
namespace {

// T is the number type of the shapes. Primitives compute in double, and values are narrowed only
// when a shape is built.
template<class T> class ShapeMaker {
public:
    using Shape = misc::qxAutoPointer<cadcam::qx3dShape<T>>;

    static Shape Make(const qxCollCylinder& cylinder) {
        return Shape(new cadcam::qxCylinder<T>(GetAxisPoint(cylinder, cylinder.GetBottomZ()),
                                               GetAxisPoint(cylinder, cylinder.GetTopZ()), AllSurfaces,
                                               T(cylinder.GetRadius())));
    }
    static Shape Make(const qxCollCone& cone) {
        return Shape(new cadcam::qxTruncatedCone<T>(GetAxisPoint(cone, cone.GetBottomZ()),
                                                    GetAxisPoint(cone, cone.GetTopZ()), AllSurfaces,
                                                    T(cone.GetBottomRadius()), T(cone.GetTopRadius())));
    }
    // The centre lies one radius above the bottom: a sphere of radius 3 with its bottom at 2 has
    // it at height 5.
    static Shape Make(const qxCollSphere& sphere) {
        return Shape(new cadcam::qxSphere<T>(GetAxisPoint(sphere, sphere.GetBottomZ() + sphere.GetRadius()),
                                             T(sphere.GetRadius())));
    }
    // No tube radius is passed. The two axis points, at the heights of the lowest and highest
    // point, carry the thickness of the ring.
    static Shape Make(const qxCollTorus& torus) {
        return Shape(new cadcam::qxClosedTorus<T>(GetAxisPoint(torus, torus.GetBottomZ()),
                                                  GetAxisPoint(torus, torus.GetTopZ()),
                                                  T(torus.GetCenterRadius())));
    }
    // Kinds without a counterpart have overloads of their own, so that the message names them.
    // Otherwise they would end up in the general one for the base class.
    static Shape Make(const qxCollBarrel&) { Throw("barrel not implemented yet"); }
    static Shape Make(const qxCollBarrelAdvanced&) { Throw("barrel advanced not implemented yet"); }
    static Shape Make(const qxCollLens&) { Throw("lens not implemented yet"); }
    static Shape Make(const qxCollTruncatedSphere&) { Throw("truncated shpere not implemented yet"); }
    static Shape Make(const qxCollTruncatedTorus&) { Throw("truncated torus not implemented yet"); }
    static Shape Make(const qxCollTruncatedBarrel&) { Throw("truncated barrel not implemented yet"); }
    static Shape Make(const qxCollTruncatedBarrelAdvanced&) {
        Throw("truncated barrel advance not implemented yet");
    }
    static Shape Make(const CollisionHollowGeometry&) { Throw("hollow geometry not implemented yet"); }
    static Shape Make(const qxCollMesh&) { Throw("mesh not implemented yet"); }
    // Takes what has no closer overload, so a primitive class added later still compiles and fails
    // with this message.
    static Shape Make(const qxCollPrimitiveGeo&) {
        Throw("[qxCollGeoAdapterVisitor]: CollPrimitiveGeo objects not implemented yet");
    }

private:
    static constexpr auto AllSurfaces = cadcam::qxCenterlineShape<T>::AllSurfaces;

    // Heights count along the axis from the origin of the primitive's current frame, so shapes
    // come out where the tool has been placed. With the origin at (1, 2, 3) and the axis (0, 0,
    // 1), height 5 gives (1, 2, 8).
    static typename cadcam::qx3dShape<T>::PointPtr GetAxisPoint(const qxCollPrimitiveGeo& primitive,
                                                                double height) {
        const auto& frame = primitive.GetPosition();
        const auto point = frame.origin + height * frame.axis;
        return misc::MakeAuto<cadcam::qx3dPoint<T>>(
            cadcam::qxTPoint3d<T>(T(point.x), T(point.y), T(point.z)));
    }

    // Since it never returns, the overloads above can do without a return value.
    [[noreturn]] static void Throw(const char* text) { throw misc::qxException(0, text); }
};

} // namespace

template<class T>
void qxCollGeoAdapterVisitor<T>::ConvertList(cadcam::qx3dShapeList<T>& shapes,
                                             const qxPrimitiveVector& primitives) {
    // When a kind throws, the shapes of the primitives before it have already been added to the
    // list.
    for (std::size_t i = 0; i < primitives.GetCount(); ++i)
        VisitPrimitive(primitives.GetPrimitive(i),
                       [&shapes](const auto& kind) { shapes.AddShape(ShapeMaker<T>::Make(kind)); });
}

template<class T>
void qxCollGeoAdapterVisitor<T>::ConvertPart(cadcam::qx3dShapeList<T>& shapes, const qxCollToolPart& part) {
    // An inactive part adds nothing, even if it has primitives.
    if (!part.isActive) return;
    for (const auto& list : part.lists) ConvertList(shapes, list);
}

// The templates are defined here and not in the header, so number types other than these two would
// fail to link.
template class qxCollGeoAdapterVisitor<float>;
template class qxCollGeoAdapterVisitor<double>;

} // namespace cc
