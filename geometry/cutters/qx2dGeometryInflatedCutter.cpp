/*
 * Finds which parts of a line or arc lie outside a region. The element is split where it meets the
 * border, so that each part lies wholly inside or outside, and one point of each part then decides
 * for all of it. Derived classes supply the border and the point test, and may replace the
 * splitting.
 */
#include "geometry/cutters/qx2dGeometryInflatedCutter.h"

#include "geometry/contour/ArcOrLineVisitors.h"
#include "geometry/contour/IntersectionQueries.h"
#include "geometry/contour/qx2dGeometryEqualityChecker.h"
#include "geometry/contour/qxGeometryEvaluator.h"

namespace intersect {

using namespace cadcam;

template<class T>
std::vector<T> qx2dGeometryInflatedCutter<T>::GetUncutIntervals(const qx2dGeometry<T>& element) const {
    qx2dArcOrLineConstVisitor<T> kind;
    element.AcceptVisitor(kind);
    // A region without a box covers nothing. An element along a side would have its sample points
    // on the border itself, so it is left whole without testing them.
    if (!mBox.IsInitialized() || (kind.arc ? IsOnSide(*kind.arc) : IsOnSide(*kind.line))) return {0, 1};

    std::vector<T> cuts{0, 1};
    AppendSplitParameters(element, cuts);
    // Places beyond the ends of the element fall on 0 or 1 and merge with the ends below.
    for (T& cut : cuts) cut = std::clamp(cut, T(0), T(1));
    std::sort(cuts.begin(), cuts.end());
    const auto isSame = [](T a, T b) { return b - a <= qxTraits<T>::Eps; };
    // Drops slivers that are too short to sample. The first of close values stays, so the start
    // remains exactly 0.
    cuts.erase(std::unique(cuts.begin(), cuts.end(), isSame), cuts.end());
    cuts.back() = 1; // not one just before it

    std::vector<T> uncut;
    for (std::size_t i = 1; i < cuts.size(); ++i) {
        // Right in the middle, symmetric parts can touch the border without crossing it.
        const T within = cuts[i - 1] + (cuts[i] - cuts[i - 1]) * T(0.45);
        if (IsPointInside(qxGeometryEvaluator::GetPointFromParameter(element, within))) continue;
        // Joins neighbours that are both uncut. With cuts 0, 0.3, 0.6, 1 and the last part inside,
        // the result is 0, 0.6. Exact comparison works because both values are copies of the same
        // cut.
        if (!uncut.empty() && uncut.back() == cuts[i - 1])
            uncut.back() = cuts[i];
        else
            uncut.insert(uncut.end(), {cuts[i - 1], cuts[i]});
    }
    return uncut;
}

template<class T>
void qx2dGeometryInflatedCutter<T>::AppendSplitParameters(const qx2dGeometry<T>& element,
                                                          std::vector<T>& parameters) const {
    for (const Ptr& side : mSides) {
        AppendIntersectionParameters(element, std::as_const(*side), parameters);
        // Rounding can hide a crossing at a corner from both sides that meet there.
        for (const qxTPoint2d<T>& corner : {side->GetStartPoint(), side->GetEndPoint()})
            if (const auto touch = FindTouch(element, corner)) parameters.push_back(*touch);
    }
}

template<class T>
template<class Element>
bool qx2dGeometryInflatedCutter<T>::IsOnSide(const Element& element) const {
    qx2dGeometryEqualityChecker<Element> checker(element);
    return std::any_of(mSides.begin(), mSides.end(), [&checker](const Ptr& side) {
        std::as_const(*side).AcceptVisitor(checker);
        return checker.equal;
    });
}

template class qx2dGeometryInflatedCutter<float>;
template class qx2dGeometryInflatedCutter<double>;

} // namespace intersect
