#pragma once
#include "geometry/core/qx3dGeometry.h"

#include <boost/smart_ptr/shared_ptr.hpp>

namespace cadcam::qxGeometryCopy {

// The result is the copy of the element visited last.
template<class T, template<class> class P>
class qx2dGeometryCopyVisitor : public qx2dGeometryConstVisitor<T> {
    P<qx2dGeometry<T>> mResult;

public:
    using qx2dGeometryConstVisitor<T>::Visit;
    void Visit(const qx2dCurve<T>&) override { throw misc::qxException(0, "Not implemented"); }
    void Visit(const qx2dPolyLine<T>& g) override { Set(g); }
    void Visit(const qx2dArc<T>& g) override { Set(g); }
    void Visit(const qx2dLine<T>& g) override { Set(g); }
    void Visit(const qx2dPoint<T>& g) override { Set(g); }
    void Visit(const qx2dContour<T>& g) override {
        qx2dGeometryCopyVisitor<T, misc::qxAutoPointer> v;
        mResult = P<qx2dGeometry<T>>(new qx2dContour<T>(g, v));
    }
    const P<qx2dGeometry<T>>& GetResult() const { return mResult; }

private:
    template<class G> void Set(const G& g) { mResult = P<qx2dGeometry<T>>(new G(g)); }
};

template<class T, template<class> class P>
class qx3dGeometryCopyVisitor : public qx3dGeometryConstVisitor<T> {
    P<qx3dGeometry<T>> mResult;

public:
    using qx3dGeometryConstVisitor<T>::Visit;
    void Visit(const qx3dPolyLine<T>& g) override { Set(g); }
    void Visit(const qx3dHelix<T>& g) override { Set(g); }
    void Visit(const qx3dArc<T>& g) override { Set(g); }
    void Visit(const qx3dLine<T>& g) override { Set(g); }
    void Visit(const qx3dPoint<T>& g) override { Set(g); }
    void Visit(const qx3dContour<T>& g) override {
        qx3dGeometryCopyVisitor<T, misc::qxAutoPointer> v;
        mResult = P<qx3dGeometry<T>>(new qx3dContour<T>(g, v));
    }
    const P<qx3dGeometry<T>>& GetResult() const { return mResult; }

private:
    template<class G> void Set(const G& g) { mResult = P<qx3dGeometry<T>>(new G(g)); }
};

// Deep copies: nothing is shared with the source.
template<class T> misc::qxAutoPointer<qx2dGeometry<T>> CopyGeometry2dPtr(const qx2dGeometry<T>&);
template<class T> boost::shared_ptr<qx2dGeometry<T>> CopyGeometry2dShared(const qx2dGeometry<T>&);
template<class T> misc::qxAutoPointer<qx3dGeometry<T>> CopyGeometry3dPtr(const qx3dGeometry<T>&);
template<class T> boost::shared_ptr<qx3dGeometry<T>> CopyGeometry3dShared(const qx3dGeometry<T>&);
template<class T> qx2dContour<T> CopyGeometry2d(const qx2dContour<T>&);
template<class T> qx3dContour<T> CopyGeometry3d(const qx3dContour<T>&);
} // namespace cadcam::qxGeometryCopy
