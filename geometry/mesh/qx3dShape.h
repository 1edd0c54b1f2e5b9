#pragma once
#include "geometry/core/qx3dGeometry.h"
#include "geometry/core/qxMatrix.h"

#include <cstdint>

namespace cadcam {

template<class T> class qxBox;
template<class T> class qxCylinder;
template<class T> class qxCone;
template<class T> class qxClosedTorus;
template<class T> class qxTruncatedCone;
template<class T> class qxSphere;

template<class T> class qx3dShapeVisitor {
public:
    virtual void Visit(const qxBox<T>&) = 0;
    virtual void Visit(const qxCylinder<T>&) = 0;
    virtual void Visit(const qxCone<T>&) = 0; // no shape calls it: a cone is visited as a truncated cone
    virtual void Visit(const qxClosedTorus<T>&) = 0;
    virtual void Visit(const qxTruncatedCone<T>&) = 0;
    virtual void Visit(const qxSphere<T>&) = 0;

protected:
    ~qx3dShapeVisitor() = default;
};

// An analytic solid. Its points are shared with whoever handed them in. The box is computed when stale: ask
// for it once before several threads read the shape.
template<class T> class qx3dShape : public qx3dObject<T> {
public:
    using PointPtr = misc::qxAutoPointer<qx3dPoint<T>>;

    void AcceptVisitor(qx3dObjectVisitor<T>& visitor) override { visitor.Visit(*this); }
    void AcceptVisitor(qx3dObjectVisitor<T>& visitor) const override { visitor.Visit(*this); }
    const qx3dBoundingBox<T>& GetBoundingBox() const override;

    virtual void AcceptShapeVisitor(qx3dShapeVisitor<T>&) const = 0;
    virtual bool IsClosed() const { return true; }
    virtual T GetVolume() const = 0;
    virtual T GetSurfaceArea() const = 0;

protected:
    virtual qx3dBoundingBox<T> ComputeBoundingBox() const = 0;
    void MarkBoxStale() { mBoxStale = true; }

private:
    mutable qx3dBoundingBox<T> mBox;
    mutable bool mBoxStale = true;
};

// A box centred at its centre, turned about its rotation axis.
template<class T> class qxBox : public qx3dShape<T> {
public:
    using typename qx3dShape<T>::PointPtr;

    qxBox();
    qxBox(const PointPtr& center, T lengthX, T lengthY, T lengthZ, const PointPtr& rotationAxis,
          T rotationAngleDeg);

    PointPtr GetCenter() const { return mCenter; }
    T GetLengthX() const { return mLength[0]; }
    T GetLengthY() const { return mLength[1]; }
    T GetLengthZ() const { return mLength[2]; }
    PointPtr GetRotationAxis() const { return mRotationAxis; }
    T GetRotationAngleDeg() const { return mRotationAngle; }
    // Each index is 0 or 1.
    PointPtr GetCorner(int i, int j, int k) const;

    void AcceptShapeVisitor(qx3dShapeVisitor<T>& visitor) const override { visitor.Visit(*this); }
    T GetVolume() const override;
    T GetSurfaceArea() const override;

protected:
    qx3dBoundingBox<T> ComputeBoundingBox() const override;

private:
    PointPtr mCenter;
    T mLength[3];
    PointPtr mRotationAxis;
    T mRotationAngle;
};

// A solid of revolution about the line between two centres. Copies have centres of their own.
template<class T> class qxCenterlineShape : public qx3dShape<T> {
public:
    using typename qx3dShape<T>::PointPtr;
    // What counts for the surface area.
    enum ClosedEnds : std::int32_t {
        LateralSurface = 1,
        EndAtCenter1 = 2,
        EndAtCenter2 = 4,
        AllSurfaces = 7
    };

    qxCenterlineShape(PointPtr center1, PointPtr center2, std::int32_t closedEnds);
    qxCenterlineShape(const qxCenterlineShape& other) { CopyFrom(other); }
    qxCenterlineShape& operator=(const qxCenterlineShape&) = default;
    void CopyFrom(const qxCenterlineShape&);

    PointPtr GetCenter1() const { return mCenter1; }
    PointPtr GetCenter2() const { return mCenter2; }
    // Both at once, as the old centre of one end may lie where the new one of the other does.
    void SetCenters(const PointPtr& center1, const PointPtr& center2);
    std::int32_t GetClosedEnds() const { return mClosedEnds; }
    T GetHeight() const;

protected:
    // Around two discs perpendicular to the centre line.
    qx3dBoundingBox<T> GetBoxOfDiscs(T radius1, T radius2) const;

private:
    PointPtr mCenter1, mCenter2;
    std::int32_t mClosedEnds = AllSurfaces;
};

template<class T> class qxCylinder : public qxCenterlineShape<T> {
public:
    using typename qx3dShape<T>::PointPtr;

    qxCylinder();
    qxCylinder(const PointPtr& center1, const PointPtr& center2, std::int32_t closedEnds, T radius);

    T GetRadius() const { return mRadius; }
    void SetRadius(T radius);

    void AcceptShapeVisitor(qx3dShapeVisitor<T>& visitor) const override { visitor.Visit(*this); }
    T GetVolume() const override;
    T GetSurfaceArea() const override;

protected:
    qx3dBoundingBox<T> ComputeBoundingBox() const override { return this->GetBoxOfDiscs(mRadius, mRadius); }

private:
    T mRadius;
};

template<class T> class qxTruncatedCone : public qxCenterlineShape<T> {
public:
    using typename qx3dShape<T>::PointPtr;

    qxTruncatedCone();
    qxTruncatedCone(const PointPtr& center1, const PointPtr& center2, std::int32_t closedEnds, T radius1,
                    T radius2);

    T GetRadius1() const { return mRadius1; }
    T GetRadius2() const { return mRadius2; }
    void SetRadius1(T radius);
    void SetRadius2(T radius);

    void AcceptShapeVisitor(qx3dShapeVisitor<T>& visitor) const override { visitor.Visit(*this); }
    T GetVolume() const override;
    T GetSurfaceArea() const override;

protected:
    qx3dBoundingBox<T> ComputeBoundingBox() const override { return this->GetBoxOfDiscs(mRadius1, mRadius2); }

private:
    T mRadius1, mRadius2;
};

// The apex lies at the second centre.
template<class T> class qxCone : public qxTruncatedCone<T> {
public:
    using typename qx3dShape<T>::PointPtr;

    qxCone();
    qxCone(const PointPtr& center1, const PointPtr& center2, std::int32_t closedEnds, T radius);
};

template<class T> class qxSphere : public qx3dShape<T> {
public:
    using typename qx3dShape<T>::PointPtr;

    qxSphere();
    qxSphere(const PointPtr& center, T radius);

    PointPtr GetCenter() const { return mCenter; }
    void SetCenter(const PointPtr& center);
    T GetRadius() const { return mRadius; }
    void SetRadius(T radius);

    void AcceptShapeVisitor(qx3dShapeVisitor<T>& visitor) const override { visitor.Visit(*this); }
    T GetVolume() const override;
    T GetSurfaceArea() const override;

protected:
    qx3dBoundingBox<T> ComputeBoundingBox() const override;

private:
    PointPtr mCenter;
    T mRadius;
};

// All points within the minor radius of a flat disc: the hole is filled. The two centres are the lowest and
// the highest point on the axis, so that half their distance is the minor radius.
template<class T> class qxClosedTorus : public qx3dShape<T> {
public:
    using typename qx3dShape<T>::PointPtr;

    qxClosedTorus();
    qxClosedTorus(const PointPtr& center1, const PointPtr& center2, T radius);

    PointPtr GetCenter1() const { return mCenter1; }
    PointPtr GetCenter2() const { return mCenter2; }
    void SetCenters(const PointPtr& center1, const PointPtr& center2);
    T GetRadius() const { return mRadius; }
    void SetRadius(T radius);
    T GetMinorRadius() const;

    void AcceptShapeVisitor(qx3dShapeVisitor<T>& visitor) const override { visitor.Visit(*this); }
    T GetVolume() const override;      // throws
    T GetSurfaceArea() const override; // throws

protected:
    qx3dBoundingBox<T> ComputeBoundingBox() const override;

private:
    PointPtr mCenter1, mCenter2;
    T mRadius;
};

// Where the shape lies in space: carries the box centred at the origin, or the solid of revolution about the
// y axis with its middle at the origin, onto the shape.
template<class T> qxMatrix<T, 4, 4> GetTransformationMatrix(const qxBox<T>&);
template<class T> qxMatrix<T, 4, 4> GetTransformationMatrix(const qxCenterlineShape<T>&);
template<class T> qxMatrix<T, 4, 4> GetTransformationMatrix(const qxClosedTorus<T>&);

#define QX_SHAPES(PREFIX, T)                                                                                 \
    PREFIX template class qx3dShape<T>;                                                                      \
    PREFIX template class qxBox<T>;                                                                          \
    PREFIX template class qxCenterlineShape<T>;                                                              \
    PREFIX template class qxCylinder<T>;                                                                     \
    PREFIX template class qxTruncatedCone<T>;                                                                \
    PREFIX template class qxCone<T>;                                                                         \
    PREFIX template class qxSphere<T>;                                                                       \
    PREFIX template class qxClosedTorus<T>;                                                                  \
    PREFIX template qxMatrix<T, 4, 4> GetTransformationMatrix(const qxBox<T>&);                              \
    PREFIX template qxMatrix<T, 4, 4> GetTransformationMatrix(const qxCenterlineShape<T>&);                  \
    PREFIX template qxMatrix<T, 4, 4> GetTransformationMatrix(const qxClosedTorus<T>&);
QX_SHAPES(extern, float)
QX_SHAPES(extern, double)

} // namespace cadcam
using cadcam::qx3dShape;
using cadcam::qx3dShapeVisitor;
using cadcam::qxBox;
using cadcam::qxCenterlineShape;
using cadcam::qxClosedTorus;
using cadcam::qxCone;
using cadcam::qxCylinder;
using cadcam::qxSphere;
using cadcam::qxTruncatedCone;
