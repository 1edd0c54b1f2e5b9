#include "geometry/reduction/qx2dPolyReductor.h"

#include <optional>

namespace cadcam {
namespace {

// The directions from the last kept point that pass all points since then within the tolerance.
template<class T> class qx2dPolyReductorPipe {
public:
    using Point = qxTPoint2d<T>;

    qx2dPolyReductorPipe(const Point& start, T tolerance) : mTolerance(tolerance) { Restart(start); }

    void Restart(const Point& anchor) {
        mAnchor = anchor;
        mOutput.AddPointIfDistinct(anchor);
        mBounds.reset();
        mIsOpen = false;
    }

    // False when the point can't be reached together with those before it.
    bool TryExtend(const Point& point) {
        const Point offset = point - mAnchor;
        const T distance = offset.Length();
        if (distance <= mTolerance && mWalked <= mTolerance) {
            mWalked += distance;
            return true;
        }
        mWalked = distance;
        const std::optional<Bounds> bounds = GetBounds(offset, distance);
        if (!mIsOpen) {
            mBounds = bounds;
        } else {
            if (distance <= mTolerance || distance <= mLastDistance || !IsWithin(offset)) return false;
            if (!mBounds) {
                mBounds = bounds;
            } else {
                const Bounds old = *mBounds;
                if (Cross(old.right, bounds->right) >= 0) mBounds->right = bounds->right;
                if (Cross(bounds->left, old.left) >= 0) mBounds->left = bounds->left;
            }
        }
        mIsOpen = true;
        mLastDistance = distance;
        return true;
    }

    const qx2dPolyLine<T>& GetOutput() const { return mOutput; }

private:
    struct Bounds {
        Point right, left;
    };

    // A point within the tolerance of the anchor can be passed in any direction.
    std::optional<Bounds> GetBounds(const Point& offset, T distance) const {
        if (distance <= mTolerance) return {};
        const Point aside = Point(offset.y, -offset.x) * (mTolerance / distance);
        return Bounds{offset + aside, offset - aside};
    }
    bool IsWithin(const Point& offset) const {
        // A tolerance that is lost in the coordinates leaves bounds that the way back lies between as well.
        return !mBounds || (Cross(mBounds->right, offset) >= 0 && Cross(offset, mBounds->left) >= 0 &&
                            Dot(mBounds->right + mBounds->left, offset) > 0);
    }

    T mTolerance, mWalked = 0, mLastDistance = 0;
    Point mAnchor;
    bool mIsOpen = false;
    std::optional<Bounds> mBounds;
    qx2dPolyLine<T> mOutput;
};

} // namespace

template<class T> void qx2dPolyReductor<T>::Reduce() {
    for (int pass = 0; pass < 3; ++pass) ReduceOnce();
    RemoveClosePoints();
}

template<class T> void qx2dPolyReductor<T>::ReduceOnce() {
    const auto& points = std::as_const(mPolyLine).GetPoints();
    if (points.size() < 3) return;
    qx2dPolyReductorPipe<T> pipe(points[0], mTolerance);
    for (std::size_t i = 1; i < points.size(); ++i) {
        if (pipe.TryExtend(points[i])) continue;
        pipe.Restart(points[i - 1]);
        pipe.TryExtend(points[i]);
    }
    pipe.Restart(points.back());
    mPolyLine = pipe.GetOutput();
}

// Those near the one kept before them; but the last point stays.
template<class T> void qx2dPolyReductor<T>::RemoveClosePoints() {
    auto& points = mPolyLine.GetPoints();
    std::vector<qxTPoint2d<T>> kept;
    for (std::size_t i = 0; i < points.size(); ++i) {
        const bool isClose = !kept.empty() && (points[i] - kept.back()).Length() <= mTolerance,
                   isLast = i + 1 == points.size();
        if (isClose && isLast) kept.pop_back();
        if (!isClose || isLast) kept.push_back(points[i]);
    }
    points = std::move(kept);
}

template class qx2dPolyReductor<float>;
template class qx2dPolyReductor<double>;

} // namespace cadcam
