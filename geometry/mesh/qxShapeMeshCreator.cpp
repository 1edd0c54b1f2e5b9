/*
 * Builds a mesh for each visited shape in two steps: first around the origin, then moved into
 * place. Boxes come straight from their corners, while the round shapes are described by a half
 * section in the xy plane that is turned about the y axis. The section has to be complete in mMesh
 * before Transform runs, because Transform changes that mesh in place. Each visit replaces the
 * mesh of the one before, so GetMesh gives the last shape visited.
 */
#include "geometry/mesh/qxShapeMeshCreator.h"

#include "geometry/mesh/qxMeshFactory.h"

namespace cadcam {
namespace {

template<class T> using Point = qxTPoint2d<T>;
template<class T> using Element = misc::qxAutoPointer<qx2dGeometry<T>>;

template<class T> Element<T> Line(const Point<T>& a, const Point<T>& b) {
    return Element<T>(new qx2dLine<T>(a, b));
}
template<class T> Element<T> ArcUpwards(const Point<T>& center, T radius) {
    return Element<T>(
        new qx2dArc<T>(center, {center.x, center.y - radius}, {center.x, center.y + radius}, false));
}
template<class T> qx2dContour<T> Contour(const std::vector<Element<T>>& elements) {
    qx2dContour<T> contour;
    for (const Element<T>& element : elements) contour.AddGeometry(element);
    return contour;
}

// The half section of a solid around the y axis, from the axis at its bottom to the axis at its top.
template<class T> qx2dContour<T> ConeSection(T height, T bottomRadius, T topRadius) {
    // Half the height on either side puts the centre of the solid at the origin. With height 10
    // and radii 4 and 2 the section runs (0, -5), (4, -5), (2, 5), (0, 5).
    const T h = height / 2;
    return Contour<T>({Line<T>({0, -h}, {bottomRadius, -h}), Line<T>({bottomRadius, -h}, {topRadius, h}),
                       Line<T>({topRadius, h}, {0, h})});
}

} // namespace

template<class T> void qxShapeMeshCreator<T>::Revolve(const qx2dContour<T>& halfSection) {
    constexpr std::int32_t axisY = 1;
    mMesh = qxMeshFactory<T>::CreateRevolvedProfile(mUnits, halfSection, mTolerance, axisY, false);
}

template<class T> void qxShapeMeshCreator<T>::Visit(const qxBox<T>& box) {
    const qxTPoint3d<T> half(box.GetLengthX() / 2, box.GetLengthY() / 2, box.GetLengthZ() / 2);
    // Lengths 4, 2 and 6 give the corners (-2, -1, -3) and (2, 1, 3).
    mMesh = qxMeshFactory<T>::CreateBox({half * T(-1), half}, measures::qxMetric);
    Transform(*mMesh, GetTransformationMatrix(box));
}

template<class T> void qxShapeMeshCreator<T>::Visit(const qxCylinder<T>& cylinder) {
    Revolve(ConeSection(cylinder.GetHeight(), cylinder.GetRadius(), cylinder.GetRadius()));
    Transform(*mMesh, GetTransformationMatrix(static_cast<const qxCenterlineShape<T>&>(cylinder)));
}

template<class T> void qxShapeMeshCreator<T>::Visit(const qxCone<T>& cone) {
    // The cast picks the overload for truncated cones; without it this method would call itself
    // forever.
    Visit(static_cast<const qxTruncatedCone<T>&>(cone));
}

template<class T> void qxShapeMeshCreator<T>::Visit(const qxTruncatedCone<T>& cone) {
    Revolve(ConeSection(cone.GetHeight(), cone.GetRadius1(), cone.GetRadius2()));
    Transform(*mMesh, GetTransformationMatrix(static_cast<const qxCenterlineShape<T>&>(cone)));
}

template<class T> void qxShapeMeshCreator<T>::Visit(const qxClosedTorus<T>& torus) {
    const T major = torus.GetRadius(), minor = torus.GetMinorRadius();
    // The straight lines run to the axis, so the middle is filled and there is no hole. Radius 5
    // with minor radius 1 gives (0, -1), (5, -1), the arc to (5, 1), then (0, 1).
    Revolve(Contour<T>({Line<T>({0, -minor}, {major, -minor}), ArcUpwards<T>({major, 0}, minor),
                        Line<T>({major, minor}, {0, minor})}));
    Transform(*mMesh, GetTransformationMatrix(torus));
}

template<class T> void qxShapeMeshCreator<T>::Visit(const qxSphere<T>& sphere) {
    Revolve(Contour<T>({ArcUpwards<T>({0, 0}, sphere.GetRadius())}));
    Transform(*mMesh, qxMatrix<T, 3, 3>(), sphere.GetCenter()->GetPoint());
}

template class qxShapeMeshCreator<float>;
template class qxShapeMeshCreator<double>;

} // namespace cadcam
