/*
 * Gathers points that may differ by rounding and gives each group of close ones a single set of
 * coordinates. Finalizing unifies the x and the y values apart from each other, rewrites the
 * points with them, then sorts and thins them out. Lookups pass their coordinates through the same
 * unified values and rely on that sorting for binary searches. Inserting works only before
 * finalizing, and queries only after it.
 */
#include "geometry/splitting/qxUniquePointsSet.h"

#include <algorithm>
#include <string>

namespace cadcam {
namespace {

template<class T> [[noreturn]] void Fail(const char* operation, const char* message) {
    throw misc::qxException(0, std::string("cadcam::qxUniquePointsSet<") + qxTraits<T>::Word +
                                   ">::" + operation + ": " + message);
}

// Row by row: y decides, and x only between equal y. Finalize sorts by this order, so the searches
// must use the same one.
template<class T> bool IsBefore(const qxTPoint2d<T>& a, const qxTPoint2d<T>& b) {
    return a.y != b.y ? a.y < b.y : a.x < b.x;
}

// Keeps every value that is farther than the tolerance from the last one kept.
template<class T> void UnifyValues(std::vector<T>& values, T tolerance) {
    std::sort(values.begin(), values.end());
    std::size_t count = 0;
    // Compares with the last value kept, not with the neighbour, so a chain can't drift: with
    // tolerance 1, the values 0, 0.6, 1.2 and 1.8 leave 0 and 1.2.
    for (const T value : values)
        if (count == 0 || value - values[count - 1] > tolerance) values[count++] = value;
    values.resize(count);
}

} // namespace

template<class T> void qxUniquePointsSet<T>::Insert(const Point& point) {
    if (mIsFinalized) Fail<T>("Insert", "The set is already finalized and you can't add any more points.");
    // NaN would break the ordering that sorting needs, and the difference of two infinities is
    // NaN, which no tolerance accepts.
    if (!std::isfinite(point.x) || !std::isfinite(point.y))
        Fail<T>("Insert", "The coordinates aren't finite.");
    mPoints.push_back(point);
}

template<class T> void qxUniquePointsSet<T>::Finalize() {
    for (const Point& point : mPoints) {
        mUnifiedX.push_back(point.x);
        mUnifiedY.push_back(point.y);
    }
    UnifyValues(mUnifiedX, mTolerance);
    UnifyValues(mUnifiedY, mTolerance);
    for (Point& point : mPoints) point = {UnifyValue(point.x, mUnifiedX), UnifyValue(point.y, mUnifiedY)};
    // Must follow the rewriting, which can change the order: with tolerance 0.1, (5, 0) comes
    // before (1, 0.05), but after (1, 0). Only sorting puts equal points side by side, where
    // std::unique finds them.
    std::sort(mPoints.begin(), mPoints.end(), IsBefore<T>);
    mPoints.erase(std::unique(mPoints.begin(), mPoints.end()), mPoints.end());
    mIsFinalized = true;
}

template<class T> T qxUniquePointsSet<T>::UnifyValue(T value, const std::vector<T>& unified) const {
    // The value before this one is the largest that isn't above the given one. With tolerance 0.1
    // and only 1 in the list, 1.05 gives 1, but 0.95 throws, as values are only ever unified
    // downwards.
    const auto next = std::upper_bound(unified.begin(), unified.end(), value);
    if (next == unified.begin() || !(value - next[-1] <= mTolerance))
        Fail<T>("UnifyValue", "not existing value in unique array");
    return next[-1];
}

template<class T> void qxUniquePointsSet<T>::ValidateFinalization() const {
    if (!mIsFinalized)
        Fail<T>("ValidateFinalization", "The set isn't finalized. You can't use find before finalizing");
}

template<class T> auto qxUniquePointsSet<T>::Find(const Point& point) const -> const Point& {
    ValidateFinalization();
    const Point unified(UnifyValue(point.x, mUnifiedX), UnifyValue(point.y, mUnifiedY));
    const auto found = std::lower_bound(mPoints.begin(), mPoints.end(), unified, IsBefore<T>);
    // Both coordinates can be known without the point being there: (0, 0) and (1, 1) make 0 and 1
    // known on both axes, yet (0, 1) isn't in the set.
    if (found == mPoints.end() || *found != unified)
        Fail<T>("Find", "a point near the provided point doesn't appear in the set.");
    return *found;
}

template<class T>
auto qxUniquePointsSet<T>::GetPointsInBox(const qx2dBoundingBox<T>& box) const -> std::vector<Point> {
    ValidateFinalization();
    std::vector<Point> inside;
    // Starts at the box's lowest row and stops at the first point that reaches its top. Rows also
    // hold points left and right of the box, and the first may lie on its lower border, so each
    // point is still checked.
    for (auto point = std::lower_bound(mPoints.begin(), mPoints.end(), box.min, IsBefore<T>);
         point != mPoints.end() && point->y < box.max.y; ++point)
        if (box.min.y < point->y && box.min.x < point->x && point->x < box.max.x) inside.push_back(*point);
    return inside;
}

template<class T> auto qxUniquePointsSet<T>::GetPoints() const -> const std::vector<Point>& {
    ValidateFinalization();
    return mPoints;
}

// The member functions are defined only here, so other number types wouldn't link.
template class qxUniquePointsSet<float>;
template class qxUniquePointsSet<double>;

} // namespace cadcam
