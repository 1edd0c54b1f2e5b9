#pragma once
#include "geometry/cutters/qx2dCutter.h"

namespace intersect {

// What a disc covers while its centre stands on a point or runs along an element.
template<class T> class qx2dGeometryInflatedCutter : public qx2dCutter<T> {
public:
    const qx2dBoundingBox<T>& GetBoundingBox() const override { return mBox; }
    std::vector<T> GetUncutIntervals(const qx2dGeometry<T>&) const override;

protected:
    using Ptr = misc::qxAutoPointer<qx2dGeometry<T>>;

    virtual bool IsPointInside(const qxTPoint2d<T>&) const = 0;
    // Where a line or an arc meets the boundary, in any order.
    virtual void AppendSplitParameters(const qx2dGeometry<T>&, std::vector<T>& parameters) const;

    std::vector<Ptr> mSides; // elements that run along one of these are left
    qx2dBoundingBox<T> mBox; // an empty region has an empty one

private:
    template<class Element> bool IsOnSide(const Element&) const;
};

extern template class qx2dGeometryInflatedCutter<float>;
extern template class qx2dGeometryInflatedCutter<double>;

} // namespace intersect
