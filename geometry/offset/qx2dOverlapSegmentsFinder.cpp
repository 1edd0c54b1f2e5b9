/*
 * Pairs up elements that may lie on each other and cuts the shared part out of both. The elements
 * go into a tree of bounding boxes; for each of them a checker walks the tree and tests, against
 * near elements of a higher index, whether the ends of either lie on the other. What is left of
 * each element gathers in one result that all checkers share, as intervals of the parameter from 0
 * to 1.
 */
#include "geometry/offset/qx2dOverlapSegmentsFinder.h"

#include "geometry/contour/qxGeometryEvaluator.h"
#include "geometry/contour/qxMinSquaredDistance.h"
#include "geometry/core/qxGeometryUtils.h"
#include "geometry/cutters/ParameterIntervals.h"
#include "geometry/offset/qx2dContourOffsetGraph.h"

#include <algorithm>

namespace cadcam {
namespace {

// Where two elements lie on each other, by their parameters.
template<class T> struct Overlap {
    // The ranges start reversed, so the first point sets both limits. Of two lines from 0 to 10
    // and from 4 to 14, the start of the second gives Add(0.4, 0) and the end of the first Add(1,
    // 0.6): they share 0.4 to 1 on the first and 0 to 0.6 on the second.
    T fromOnFirst = 1, toOnFirst = 0, fromOnSecond = 1, toOnSecond = 0;
    int count = 0;

    void Add(T onFirst, T onSecond) {
        fromOnFirst = std::min(fromOnFirst, onFirst);
        toOnFirst = std::max(toOnFirst, onFirst);
        fromOnSecond = std::min(fromOnSecond, onSecond);
        toOnSecond = std::max(toOnSecond, onSecond);
        ++count;
    }
};

template<class T> void RemovePart(std::vector<T>& parts, T from, T to) {
    // Elements that merely touch end to end share one point, where both limits are equal, and lose
    // nothing. Otherwise the parts are intersected with the complement, {0, 0.4, 1, 1} for 0.4 to
    // 1, so cuts by several others add up.
    if (from < to) parts = intersect::IntersectIntervals<T>(parts, {0, from, to, 1});
}

template<class T>
std::optional<T> FindOnElement(const qxTPoint2d<T>& point, const qx2dGeometry<T>& element, T tolerance) {
    T parameter;
    qxTPoint2d<T> closest;
    const T distance2 = qxMinSquaredDistance::CalculateToGeometry(point, element, parameter, closest);
    // Should rounding make the squared distance slightly negative, its root would not be a number.
    const bool isOnElement =
        tolerance >= std::sqrt(std::max(T(0), distance2)) && 0 <= parameter && parameter <= 1;
    return isOnElement ? std::optional(parameter) : std::nullopt;
}

} // namespace

template<class T, template<class> class Ptr>
class qx2dOverlapSegmentsFinder::GeometriesOverlapCheckerFunctor
    : public qx2dContourOffsetGraph<T, Ptr>::Tree::qxBoundingBoxTreeTraverserFunctor {
public:
    using Element = qx2dGeometryWithIndex<T, Ptr>;

    GeometriesOverlapCheckerFunctor(const Element& element, std::vector<std::vector<T>>& result, T tolerance)
        : mElement(element), mResult(result), mTolerance(tolerance), mBox(element.GetBoundingBox()) {
        // Elements within the tolerance of each other can have boxes that do not touch.
        mBox.Inflate(tolerance);
    }
    const qx2dBoundingBox<T>& GetBox() const override { return mBox; }
    void Process(Element& other) override {
        // Takes each pair once and never an element with itself, which would cut it away whole.
        if (other.index <= mElement.index) return;
        const qx2dGeometry<T>&first = *mElement.geometry, &second = *other.geometry;
        Overlap<T> overlap;
        if (const auto t = FindOnElement(second.GetStartPoint(), first, mTolerance)) overlap.Add(*t, 0);
        if (const auto t = FindOnElement(second.GetEndPoint(), first, mTolerance)) overlap.Add(*t, 1);
        if (const auto t = FindOnElement(first.GetStartPoint(), second, mTolerance)) overlap.Add(0, *t);
        if (const auto t = FindOnElement(first.GetEndPoint(), second, mTolerance)) overlap.Add(1, *t);
        // A single hit is one end that touches the other element somewhere along it, as in a T.
        if (overlap.count < 2) return;
        // Two halves of a circle, or an arc and its chord, share both ends and nothing else.
        if (qxGeometryUtils::IsArc(first) || qxGeometryUtils::IsArc(second)) {
            const qxTPoint2d<T> middle = qxGeometryEvaluator::GetPointFromParameter(
                first, (overlap.fromOnFirst + overlap.toOnFirst) / 2);
            if (!FindOnElement(middle, second, mTolerance)) return;
        }
        RemovePart(mResult[mElement.index], overlap.fromOnFirst, overlap.toOnFirst);
        RemovePart(mResult[other.index], overlap.fromOnSecond, overlap.toOnSecond);
    }

private:
    const Element& mElement;
    std::vector<std::vector<T>>& mResult;
    const T mTolerance;
    qx2dBoundingBox<T> mBox;
};

template<class T, template<class> class Ptr>
std::vector<std::vector<T>>
qx2dOverlapSegmentsFinder::GetNonOverlappingIntervals(const std::vector<Ptr<qx2dGeometry<T>>>& elements,
                                                      T tolerance) {
    if (elements.size() < 2) return {};
    std::vector<std::vector<T>> result(elements.size(), {0, 1});
    const typename qx2dContourOffsetGraph<T, Ptr>::Tree tree(MakeIndexedGeometries<T, Ptr>(elements));
    for (const auto& element : tree.GetElements()) {
        GeometriesOverlapCheckerFunctor<T, Ptr> checker(*element, result, tolerance);
        tree.Traverse(tree.Root, checker);
    }
    return result;
}

#define QX_FINDER(T, Ptr)                                                                                    \
    template std::vector<std::vector<T>> qx2dOverlapSegmentsFinder::GetNonOverlappingIntervals(              \
        const std::vector<Ptr<qx2dGeometry<T>>>&, T);
QX_FINDER(float, misc::qxAutoPointer)
QX_FINDER(double, misc::qxAutoPointer)
QX_FINDER(float, boost::shared_ptr)
QX_FINDER(double, boost::shared_ptr)

} // namespace cadcam
