#pragma once
#include "geometry/mesh/qx3dShape.h"
#include "misc/src/qxBIBasicTypes.h"

namespace cadcam {

// Reads 3d shapes: a tag for the kind, then the fields of that kind. The stream must outlive the reader.
template<class T> class qxBI3dShape {
public:
    explicit qxBI3dShape(misc::qxBinInputStream& stream);
    virtual ~qxBI3dShape() = default;

    virtual void ReadPoint(qx3dPoint<T>&);
    virtual void ReadInt(std::int32_t&);
    virtual void ReadClosedTorus(qxClosedTorus<T>&);
    virtual void ReadTruncatedCone(qxTruncatedCone<T>&);
    virtual void ReadCone(qxCone<T>&);
    virtual void ReadCylinder(qxCylinder<T>&);
    virtual void ReadSphere(qxSphere<T>&);
    virtual void ReadBox(qxBox<T>&);
    // The pointer changes only when all of the shape was read.
    virtual void ReadTaggedShape(misc::qxAutoPointer<qx3dShape<T>>&);

private:
    using PointPtr = misc::qxAutoPointer<qx3dPoint<T>>;

    PointPtr ReadNewPoint();
    T ReadNumber();
    std::int32_t ReadInt();
    template<class Shape> misc::qxAutoPointer<qx3dShape<T>> ReadNewShape(void (qxBI3dShape::*read)(Shape&));

    misc::qxBIBasicTypes mReader;
};

extern template class qxBI3dShape<float>;
extern template class qxBI3dShape<double>;

} // namespace cadcam
using cadcam::qxBI3dShape;
