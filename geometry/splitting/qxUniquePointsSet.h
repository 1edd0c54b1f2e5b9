#pragma once
#include "geometry/core/qxBoundingBox.h"

#include <vector>

namespace cadcam {

// Makes points within a tolerance of each other one point, to the bit. Each axis is unified by itself: a
// coordinate becomes the smallest of those that follow it within the tolerance. First all points are
// inserted, then the set is finalized, then it answers.
template<class T> class qxUniquePointsSet {
public:
    using Point = qxTPoint2d<T>;

    explicit qxUniquePointsSet(T tolerance) : mTolerance(tolerance) {}
    void Insert(const Point&); // throws for coordinates that aren't finite
    void Finalize();

    const Point& Find(const Point&) const; // throws unless the point was inserted
    // Without its border. Points come from the lowest up, and from left to right.
    std::vector<Point> GetPointsInBox(const qx2dBoundingBox<T>&) const;
    const std::vector<Point>& GetPoints() const;

private:
    T UnifyValue(T value, const std::vector<T>& unified) const;
    void ValidateFinalization() const;

    T mTolerance;
    bool mIsFinalized = false;
    std::vector<Point> mPoints;
    std::vector<T> mUnifiedX, mUnifiedY;
};

extern template class qxUniquePointsSet<float>;
extern template class qxUniquePointsSet<double>;

} // namespace cadcam
