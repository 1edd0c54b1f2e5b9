#pragma once
#include "geometry/core/qx2dGeometry.h"
#include "misc/src/qxBIBasicTypes.h"
#include "serialization/qxBIO2dGeometry.h"

namespace cadcam {

// Reads 2d geometry records: a geometry type, then what belongs to it. The stream must outlive the reader.
template<class T> class qxBI2dGeometry : public qxBIO2dGeometry {
public:
    using GeometryPtr = misc::qxAutoPointer<qx2dGeometry<T>>;

    qxBI2dGeometry(misc::qxBinInputStream& stream, std::uint32_t version, bool longSizes);
    virtual ~qxBI2dGeometry() = default;

    // These read an element without its type.
    virtual misc::qxBinInputStream& operator>>(qx2dCurve<T>&);
    virtual misc::qxBinInputStream& operator>>(qx2dPolyLine<T>&);
    virtual misc::qxBinInputStream& operator>>(qx2dContour<T>&);
    virtual misc::qxBinInputStream& operator>>(qx2dArc<T>&);
    virtual misc::qxBinInputStream& operator>>(qx2dLine<T>&);
    virtual misc::qxBinInputStream& operator>>(qx2dPoint<T>&);
    virtual misc::qxBinInputStream& ReadGeometryType();
    virtual misc::qxBinInputStream& operator>>(qx2dBoundingBox<T>&);
    // A complete record of any type. The pointer changes only when all of it was read.
    virtual misc::qxBinInputStream& operator>>(GeometryPtr&);
    // For readers that have a class for Bezier curves; this one throws.
    virtual misc::qxBinInputStream& ReadBezierCurve(GeometryPtr&);

    // The next record must be of this type.
    void ExpectGeometryType(std::int32_t type) { mExpectedType = type; }

private:
    template<class Element> GeometryPtr ReadElement();
    qxTPoint2d<T> ReadCoordinates();
    qxTPoint2d<T> ReadPointRecord();

    misc::qxBinInputStream& mStream;
    misc::qxBIBasicTypes mReader;
    std::uint32_t mVersion;
    std::int32_t mCurrentType = None, mExpectedType = None;
    int mDepth = 0;
};

extern template class qxBI2dGeometry<float>;
extern template class qxBI2dGeometry<double>;

} // namespace cadcam
using cadcam::qxBI2dGeometry;
