/*
 * Reads 3d shapes as a tag followed by plain numbers and points. ReadTaggedShape picks the method
 * for the tag, and ReadNewShape makes the object, lets that method fill it and returns it as a
 * base pointer. The field methods read in stream order into locals and leave at most one read
 * inside a constructor call, since C++ doesn't fix the order of arguments.
 */
#include "serialization/qxBI3dShape.h"

#include "serialization/ShapeTag.h"

namespace cadcam {

// Compact data and two-byte characters are off and long sizes on, whatever the owner of this
// reader uses.
template<class T>
qxBI3dShape<T>::qxBI3dShape(misc::qxBinInputStream& stream) : mReader(&stream, false, false, true) {}

template<class T> void qxBI3dShape<T>::ReadPoint(qx3dPoint<T>& point) {
    const T x = ReadNumber(), y = ReadNumber(), z = ReadNumber();
    point.SetPoint({x, y, z});
}

template<class T> void qxBI3dShape<T>::ReadInt(std::int32_t& value) {
    mReader.Read(value);
}

// Shapes take their points by pointer, so each read makes a point of its own.
template<class T> typename qxBI3dShape<T>::PointPtr qxBI3dShape<T>::ReadNewPoint() {
    auto point = misc::MakeAuto<qx3dPoint<T>>();
    ReadPoint(*point);
    return point;
}

template<class T> T qxBI3dShape<T>::ReadNumber() {
    T value;
    mReader.Read(value);
    return value;
}

// Goes through the virtual overload, so an override there also affects tags and the integers
// within shapes.
template<class T> std::int32_t qxBI3dShape<T>::ReadInt() {
    std::int32_t value;
    ReadInt(value);
    return value;
}

// Ten numbers in all: centre, three single values, axis and a last value.
template<class T> void qxBI3dShape<T>::ReadBox(qxBox<T>& box) {
    const PointPtr center = ReadNewPoint();
    const T x = ReadNumber(), y = ReadNumber(), z = ReadNumber();
    const PointPtr axis = ReadNewPoint();
    box = qxBox<T>(center, x, y, z, axis, ReadNumber());
}

template<class T> void qxBI3dShape<T>::ReadSphere(qxSphere<T>& sphere) {
    const PointPtr center = ReadNewPoint();
    sphere = qxSphere<T>(center, ReadNumber());
}

template<class T> void qxBI3dShape<T>::ReadCylinder(qxCylinder<T>& cylinder) {
    const PointPtr center1 = ReadNewPoint(), center2 = ReadNewPoint();
    // The stream has the radius before the integer, but the constructor takes them the other way
    // round.
    const T radius = ReadNumber();
    cylinder = qxCylinder<T>(center1, center2, ReadInt(), radius);
}

template<class T> void qxBI3dShape<T>::ReadCone(qxCone<T>& cone) {
    const PointPtr center1 = ReadNewPoint();
    // Unlike in a cylinder, the radius stands between the two points.
    const T radius = ReadNumber();
    const PointPtr center2 = ReadNewPoint();
    cone = qxCone<T>(center1, center2, ReadInt(), radius);
}

template<class T> void qxBI3dShape<T>::ReadTruncatedCone(qxTruncatedCone<T>& cone) {
    const PointPtr center1 = ReadNewPoint(), center2 = ReadNewPoint();
    // Both radii come before the integer, which is read last although it is passed ahead of them.
    const T radius1 = ReadNumber(), radius2 = ReadNumber();
    cone = qxTruncatedCone<T>(center1, center2, ReadInt(), radius1, radius2);
}

template<class T> void qxBI3dShape<T>::ReadClosedTorus(qxClosedTorus<T>& torus) {
    const PointPtr center1 = ReadNewPoint(), center2 = ReadNewPoint();
    torus = qxClosedTorus<T>(center1, center2, ReadNumber());
}

// A pointer to a virtual member still dispatches on the object, so overrides of the field methods
// are used. The result is handed out only after the read succeeds.
template<class T>
template<class Shape>
misc::qxAutoPointer<qx3dShape<T>> qxBI3dShape<T>::ReadNewShape(void (qxBI3dShape::*read)(Shape&)) {
    auto shape = misc::MakeAuto<Shape>();
    (this->*read)(*shape);
    return shape;
}

template<class T> void qxBI3dShape<T>::ReadTaggedShape(misc::qxAutoPointer<qx3dShape<T>>& shape) {
    switch (ReadInt()) {
    case ShapeTag::Box:
        shape = ReadNewShape(&qxBI3dShape::ReadBox);
        break;
    case ShapeTag::Sphere:
        shape = ReadNewShape(&qxBI3dShape::ReadSphere);
        break;
    case ShapeTag::Cylinder:
        shape = ReadNewShape(&qxBI3dShape::ReadCylinder);
        break;
    case ShapeTag::Cone:
        shape = ReadNewShape(&qxBI3dShape::ReadCone);
        break;
    case ShapeTag::TruncatedCone:
        shape = ReadNewShape(&qxBI3dShape::ReadTruncatedCone);
        break;
    case ShapeTag::ClosedTorus:
        shape = ReadNewShape(&qxBI3dShape::ReadClosedTorus);
        break;
    default:
        // Thrown before the assignment, so the caller's pointer is unchanged, but the tag has been
        // consumed.
        throw misc::qxException(0, "Unknown geometric type");
    }
}

template class qxBI3dShape<float>;
template class qxBI3dShape<double>;

} // namespace cadcam
