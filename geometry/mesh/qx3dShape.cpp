/*
 * Computes corners, bounding boxes, volumes, surface areas and local frames of simple solids. A
 * bounding box is computed when first asked for and kept until a setter marks it stale, so a
 * setter that changes the form has to do that. Cylinders and truncated cones share a base with two
 * centres and a set of closed surfaces, and a cone is built as a truncated cone whose second
 * radius is 0. Directions along a centerline come from the difference of the centres, which
 * therefore mustn't coincide.
 */
#include "geometry/mesh/qx3dShape.h"

#include "geometry/core/MatrixColumns.h"
#include "geometry/core/qxScalarMath.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace cadcam {
namespace {

template<class T> constexpr T Pi = std::numbers::pi_v<T>;

template<class T> misc::qxAutoPointer<qx3dPoint<T>> MakePoint(const qxTPoint3d<T>& p) {
    return misc::qxAutoPointer<qx3dPoint<T>>(new qx3dPoint<T>(p));
}

// The second centre is read first, so that a missing one is reported first.
template<class T>
void CheckCentersDiffer(const qx3dPoint<T>& center2, const qx3dPoint<T>& center1, T tolerance) {
    if ((center2.GetPoint() - center1.GetPoint()).Length() <= tolerance)
        throw misc::qxException(0, "center1 and center2 should be not equal");
}

// Half the extents of a disc of radius 1 that lies perpendicular to the line between the centres.
template<class T>
qxTPoint3d<T> GetUnitDiscExtents(const qxTPoint3d<T>& center1, const qxTPoint3d<T>& center2) {
    // Along each coordinate the extent is the sine of the angle to the centerline. Centres that
    // differ by (3, 0, 4) are 5 apart and give 0.8, 1 and 0.6.
    const qxTPoint3d<T> d = center1 - center2;
    const T height = d.Length(), height2 = height * height;
    // For a line along a coordinate axis, rounding may make the difference slightly negative, and
    // the root would not be a number.
    const auto extent = [=](T di) { return std::sqrt(std::max(T(0), height2 - di * di)) / height; };
    return {extent(d.x), extent(d.y), extent(d.z)};
}

template<class T>
void AddDisc(qx3dBoundingBox<T>& box, const qxTPoint3d<T>& center, const qxTPoint3d<T>& extents) {
    // Two opposite corners are enough to span the box around the centre.
    box.Add(center + extents);
    box.Add(center - extents);
}

template<class T> qxTPoint3d<T> Normalized(qxTPoint3d<T> v) {
    v.Normalize();
    return v;
}

// A right-handed frame in the middle between the centres, with the centerline as its second
// column.
template<class T> qxMatrix<T, 4, 4> GetCenterlineFrame(const qxTPoint3d<T>& c1, const qxTPoint3d<T>& c2) {
    const qxTPoint3d<T> axis = Normalized(c2 - c1);
    // The x direction serves to find a first perpendicular. For a centerline along z this gives
    // side1 = (0, -1, 0) and side2 = (-1, 0, 0).
    qxTPoint3d<T> side1 = Cross(qxTPoint3d<T>(1, 0, 0), axis), side2;
    if (side1.Length() != 0) {
        side1.Normalize();
        side2 = Normalized(Cross(side1, axis));
    } else {
        // A centerline along x has no cross product with x, so z takes its place. The order of the
        // factors changes with it, which keeps the frame right-handed: side2 is (0, -1, 0) and
        // side1 is (0, 0, -1) for the direction (1, 0, 0).
        side2 = Normalized(Cross(axis, qxTPoint3d<T>(0, 0, 1)));
        side1 = Normalized(Cross(axis, side2));
    }
    qxMatrix<T, 4, 4> frame;
    SetColumn(frame, 0, side1);
    SetColumn(frame, 1, axis);
    SetColumn(frame, 2, side2);
    SetColumn(frame, 3, (c1 + c2) * T(0.5));
    return frame;
}

} // namespace

// The flag is cleared last, so that a computation that throws is tried again by the next call.
template<class T> const qx3dBoundingBox<T>& qx3dShape<T>::GetBoundingBox() const {
    if (mBoxStale) {
        mBox = ComputeBoundingBox();
        mBoxStale = false;
    }
    return mBox;
}

// The axis needs a length even for the angle 0, because GetCorner normalizes it.
template<class T>
qxBox<T>::qxBox() : qxBox(MakePoint<T>({0, 0, 0}), 50, 50, 50, MakePoint<T>({0, 0, 1}), 0) {}

template<class T>
qxBox<T>::qxBox(const PointPtr& center, T lengthX, T lengthY, T lengthZ, const PointPtr& rotationAxis,
                T angle)
    : mCenter(center), mLength{lengthX, lengthY, lengthZ}, mRotationAxis(rotationAxis),
      mRotationAngle(angle) {}

// Each index is 0 for the lower and 1 for the upper end of an edge, so that a length of 50 gives
// -25 or 25 before the rotation.
template<class T> typename qxBox<T>::PointPtr qxBox<T>::GetCorner(int i, int j, int k) const {
    const qxTPoint3d<T> corner((T(i) - T(0.5)) * mLength[0], (T(j) - T(0.5)) * mLength[1],
                               (T(k) - T(0.5)) * mLength[2]);
    const qxTPoint3d<T> axis = Normalized(mRotationAxis->GetPoint());
    const T angle = mRotationAngle * qxTraits<T>::DegToRad;
    // Only the part across the axis turns. With edges of 2 and a quarter turn about z, corner (1,
    // 1, 1) splits into (0, 0, 1) and (1, 1, 0); the latter becomes (-1, 1, 0), which makes (-1,
    // 1, 1) relative to the centre.
    const qxTPoint3d<T> along = axis * Dot(corner, axis), across = corner - along;
    return MakePoint(mCenter->GetPoint() + along + across * T(mathdef::Cos(angle)) +
                     Cross(axis, across) * T(mathdef::Sin(angle)));
}

template<class T> qx3dBoundingBox<T> qxBox<T>::ComputeBoundingBox() const {
    qx3dBoundingBox<T> box;
    // The three bits of the number are the indices of the corner: 5 is binary 101 and stands for
    // (1, 0, 1).
    for (int corner = 0; corner < 8; ++corner)
        box.Add(GetCorner(corner >> 2, corner >> 1 & 1, corner & 1)->GetPoint());
    return box;
}

template<class T> T qxBox<T>::GetVolume() const {
    return mLength[0] * mLength[1] * mLength[2];
}

template<class T> T qxBox<T>::GetSurfaceArea() const {
    const auto [x, y, z] = mLength;
    return 2 * (x * y + y * z + z * x);
}

template<class T>
qxCenterlineShape<T>::qxCenterlineShape(PointPtr center1, PointPtr center2, std::int32_t closedEnds)
    : mClosedEnds(closedEnds) {
    // Goes through the setter, so that coinciding centres are refused here as well.
    SetCenters(center1, center2);
}

template<class T> void qxCenterlineShape<T>::SetCenters(const PointPtr& center1, const PointPtr& center2) {
    const qx3dPoint<T>& second = *center2;
    // Checked before anything is stored, so that a refused pair leaves the shape as it was.
    CheckCentersDiffer(second, *center1, T(1e-12));
    mCenter1 = center1;
    mCenter2 = center2;
    this->MarkBoxStale();
}

template<class T> void qxCenterlineShape<T>::CopyFrom(const qxCenterlineShape& other) {
    // The copy gets points of its own. They are made before the first assignment, so that a
    // failure to make them changes nothing.
    const PointPtr center1 = MakePoint(other.mCenter1->GetPoint()),
                   center2 = MakePoint(other.mCenter2->GetPoint());
    qx3dShape<T>::operator=(other);
    mCenter1 = center1;
    mCenter2 = center2;
    mClosedEnds = other.mClosedEnds;
}

template<class T> T qxCenterlineShape<T>::GetHeight() const {
    return (mCenter2->GetPoint() - mCenter1->GetPoint()).Length();
}

// The lateral surface consists of straight lines between the two end discs, so a box around the
// discs holds all of the shape.
template<class T> qx3dBoundingBox<T> qxCenterlineShape<T>::GetBoxOfDiscs(T radius1, T radius2) const {
    const auto &center1 = mCenter1->GetPoint(), &center2 = mCenter2->GetPoint();
    const qxTPoint3d<T> extents = GetUnitDiscExtents(center1, center2);
    qx3dBoundingBox<T> box;
    AddDisc(box, center1, extents * radius1);
    AddDisc(box, center2, extents * radius2);
    return box;
}

template<class T>
qxCylinder<T>::qxCylinder()
    : qxCylinder(MakePoint<T>({0, 0, -50}), MakePoint<T>({0, 0, 50}), this->AllSurfaces, 50) {}

template<class T>
qxCylinder<T>::qxCylinder(const PointPtr& center1, const PointPtr& center2, std::int32_t closedEnds, T radius)
    : qxCenterlineShape<T>(center1, center2, closedEnds), mRadius(radius) {}

template<class T> void qxCylinder<T>::SetRadius(T radius) {
    mRadius = radius;
    this->MarkBoxStale();
}

// The closed ends don't matter here: an open cylinder has the volume of a closed one.
template<class T> T qxCylinder<T>::GetVolume() const {
    return Pi<T> * this->GetHeight() * mRadius * mRadius;
}

template<class T> T qxCylinder<T>::GetSurfaceArea() const {
    // Each flag adds its own part. Radius 50 and height 100 give 2500 pi for each end and 10000 pi
    // for the side, 15000 pi in all.
    const std::int32_t ends = this->GetClosedEnds();
    T area = 0;
    if (ends & this->EndAtCenter1) area += Pi<T> * mRadius * mRadius;
    if (ends & this->EndAtCenter2) area += Pi<T> * mRadius * mRadius;
    if (ends & this->LateralSurface) area += 2 * Pi<T> * this->GetHeight() * mRadius;
    return area;
}

template<class T>
qxTruncatedCone<T>::qxTruncatedCone()
    : qxTruncatedCone(MakePoint<T>({0, 0, -50}), MakePoint<T>({0, 0, 50}), this->AllSurfaces, 50, 0) {}

template<class T>
qxTruncatedCone<T>::qxTruncatedCone(const PointPtr& center1, const PointPtr& center2, std::int32_t closedEnds,
                                    T radius1, T radius2)
    : qxCenterlineShape<T>(center1, center2, closedEnds), mRadius1(radius1), mRadius2(radius2) {}

template<class T> void qxTruncatedCone<T>::SetRadius1(T radius) {
    mRadius1 = radius;
    this->MarkBoxStale();
}

template<class T> void qxTruncatedCone<T>::SetRadius2(T radius) {
    mRadius2 = radius;
    this->MarkBoxStale();
}

template<class T> T qxTruncatedCone<T>::GetVolume() const {
    // Equal radii make the sum three times the square, as for a cylinder, and a radius of 0 leaves
    // the one square of a cone.
    return Pi<T> / 3 * this->GetHeight() * (mRadius1 * mRadius2 + mRadius1 * mRadius1 + mRadius2 * mRadius2);
}

template<class T> T qxTruncatedCone<T>::GetSurfaceArea() const {
    const std::int32_t ends = this->GetClosedEnds();
    T area = 0;
    if (ends & this->EndAtCenter1) area += Pi<T> * mRadius1 * mRadius1;
    if (ends & this->EndAtCenter2) area += Pi<T> * mRadius2 * mRadius2;
    if (ends & this->LateralSurface) {
        const T height = this->GetHeight(), difference = mRadius2 - mRadius1;
        // The root is the slant height: radii 50 and 0 at a height of 100 give about 111.8.
        area += Pi<T> * (mRadius1 + mRadius2) * std::sqrt(difference * difference + height * height);
    }
    return area;
}

template<class T>
qxCone<T>::qxCone() : qxCone(MakePoint<T>({0, 0, 0}), MakePoint<T>({0, 0, 100}), this->AllSurfaces, 50) {}

// The tip lies at the second centre, where a closed end adds no area.
template<class T>
qxCone<T>::qxCone(const PointPtr& center1, const PointPtr& center2, std::int32_t closedEnds, T radius)
    : qxTruncatedCone<T>(center1, center2, closedEnds, radius, 0) {}

template<class T> qxSphere<T>::qxSphere() : qxSphere(MakePoint<T>({0, 0, 0}), 100) {}

template<class T>
qxSphere<T>::qxSphere(const PointPtr& center, T radius) : mCenter(center), mRadius(radius) {}

template<class T> void qxSphere<T>::SetCenter(const PointPtr& center) {
    mCenter = center;
    this->MarkBoxStale();
}

template<class T> void qxSphere<T>::SetRadius(T radius) {
    mRadius = radius;
    this->MarkBoxStale();
}

template<class T> qx3dBoundingBox<T> qxSphere<T>::ComputeBoundingBox() const {
    qx3dBoundingBox<T> box;
    // A ball reaches equally far in all directions, so its radius takes the place of the disc's
    // extents.
    AddDisc(box, mCenter->GetPoint(), {mRadius, mRadius, mRadius});
    return box;
}

template<class T> T qxSphere<T>::GetVolume() const {
    return Pi<T> * 4 / 3 * mRadius * mRadius * mRadius;
}

template<class T> T qxSphere<T>::GetSurfaceArea() const {
    return 4 * Pi<T> * mRadius * mRadius;
}

template<class T>
qxClosedTorus<T>::qxClosedTorus() : qxClosedTorus(MakePoint<T>({0, 0, 0}), MakePoint<T>({0, 0, 50}), 100) {}

template<class T>
qxClosedTorus<T>::qxClosedTorus(const PointPtr& center1, const PointPtr& center2, T radius)
    : mCenter1(center1), mCenter2(center2), mRadius(radius) {
    const qx3dPoint<T>& second = *center2;
    CheckCentersDiffer(second, *center1, qxTraits<T>::Eps);
}

template<class T> void qxClosedTorus<T>::SetCenters(const PointPtr& center1, const PointPtr& center2) {
    mCenter1 = center1;
    mCenter2 = center2;
    this->MarkBoxStale();
}

template<class T> void qxClosedTorus<T>::SetRadius(T radius) {
    mRadius = radius;
    this->MarkBoxStale();
}

template<class T> T qxClosedTorus<T>::GetMinorRadius() const {
    // The centres lie on the axis at both ends of the tube's thickness, so half their distance is
    // the tube's radius: centres 50 apart give 25.
    return (mCenter2->GetPoint() - mCenter1->GetPoint()).Length() / 2;
}

template<class T> qx3dBoundingBox<T> qxClosedTorus<T>::ComputeBoundingBox() const {
    const auto &center1 = mCenter1->GetPoint(), &center2 = mCenter2->GetPoint();
    // The box is that of the cylinder around the torus. Centres at z = 0 and 50 with a radius of
    // 100 give extents of 100 + 25 in x and y and none in z, thus a box from -125 to 125 and from
    // 0 to 50. When the axis leans, the box may be larger than the torus needs.
    const qxTPoint3d<T> extents = GetUnitDiscExtents(center1, center2) * (GetMinorRadius() + mRadius);
    qx3dBoundingBox<T> box;
    AddDisc(box, center2, extents);
    AddDisc(box, center1, extents);
    return box;
}

template<class T> T qxClosedTorus<T>::GetVolume() const {
    throw misc::qxException(0, "This function is not implemented yet.");
}

template<class T> T qxClosedTorus<T>::GetSurfaceArea() const {
    throw misc::qxException(0, "This function is not implemented yet.");
}

template<class T> qxMatrix<T, 4, 4> GetTransformationMatrix(const qxBox<T>& box) {
    // The edges of a flat box have a direction all the same.
    if (box.GetLengthX() == 0 || box.GetLengthY() == 0 || box.GetLengthZ() == 0)
        return GetTransformationMatrix(
            qxBox<T>(box.GetCenter(), 1, 1, 1, box.GetRotationAxis(), box.GetRotationAngleDeg()));
    // The three edges that start at this corner give the columns. They are normalized, so the
    // frame holds the rotation and the centre but not the size.
    const qxTPoint3d<T> corner = box.GetCorner(0, 0, 0)->GetPoint();
    qxMatrix<T, 4, 4> frame;
    SetColumn(frame, 0, Normalized(box.GetCorner(1, 0, 0)->GetPoint() - corner));
    SetColumn(frame, 1, Normalized(box.GetCorner(0, 1, 0)->GetPoint() - corner));
    SetColumn(frame, 2, Normalized(box.GetCorner(0, 0, 1)->GetPoint() - corner));
    SetColumn(frame, 3, box.GetCenter()->GetPoint());
    return frame;
}

// The second column, not the third, points from the first centre to the second.
template<class T> qxMatrix<T, 4, 4> GetTransformationMatrix(const qxCenterlineShape<T>& shape) {
    return GetCenterlineFrame(shape.GetCenter1()->GetPoint(), shape.GetCenter2()->GetPoint());
}

// Uses the same frame as the centerline shapes, so the torus axis is the second column and the
// origin lies in the middle of the ring.
template<class T> qxMatrix<T, 4, 4> GetTransformationMatrix(const qxClosedTorus<T>& torus) {
    return GetCenterlineFrame(torus.GetCenter1()->GetPoint(), torus.GetCenter2()->GetPoint());
}

QX_SHAPES(, float)
QX_SHAPES(, double)

} // namespace cadcam
