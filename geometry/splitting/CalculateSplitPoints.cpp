/*
 * Collects the places where a set of elements has to be cut. CalculateSplitPoints first sends a
 * visitor over the elements for their ends and the quarter turns of arcs. It then numbers the
 * elements, puts them into a tree of bounding boxes and traverses that once for each element of
 * notable length, with a qxGeometriesIntersector that records the meetings with elements of higher
 * index. The meetings are gathered per element, and their points join the same set before it is
 * finalized.
 */
#include "geometry/splitting/CalculateSplitPoints.h"

#include "geometry/contour/IntersectionQueries.h"
#include "geometry/contour/NegligibleLength.h"
#include "geometry/contour/qxGeometryEvaluator.h"
#include "geometry/contour/qxScaleCalculator.h"
#include "geometry/core/qxGeometryUtils.h"
#include "geometry/core/qxScalarMath.h"
#include "geometry/splitting/qxSplitGeometries.h"

#include <optional>

namespace cadcam {
namespace {

template<class T> using Records = std::vector<qx2dIntersectionRecord<T>>;
using qxGeometryUtils::LargestCoordinate;

// Inserts the ends of an element, and where an arc is extreme.
template<class T> class ExtremumPointsVisitor : public qx2dGeometryConstVisitorParam<T> {
public:
    explicit ExtremumPointsVisitor(qxUniquePointsSet<T>& points)
        : qx2dGeometryConstVisitorParam<T>(ThrowNotImplemented), mPoints(points) {}
    using qx2dGeometryConstVisitorParam<T>::Visit;
    void Visit(const qx2dArc<T>& arc) override {
        InsertEnds(arc);
        const T start = arc.GetStartAngle();
        // The sweep may be negative, hence the sorting. The braces matter: std::minmax then
        // returns values, while with two plain arguments it would return references, one of them
        // to the temporary sum.
        const auto [low, high] = std::minmax({start, start + arc.GetSweepAngle()});
        // The range covers a start from 0 to 360 with a full turn either way. An arc from 300
        // degrees with a sweep of 120 spans 300 to 420 and gets the point at 360; one from 45 with
        // a sweep of -90 gets that at 0.
        for (T angle = -360; angle <= 720; angle += 90)
            if (low <= angle && angle <= high)
                mPoints.Insert(arc.GetCenter() + arc.GetRadius() * qxTPoint2d<T>(mathdef::CosDeg(angle),
                                                                                 mathdef::SinDeg(angle)));
    }
    void Visit(const qx2dLine<T>& line) override { InsertEnds(line); }
    void Visit(const qx2dPoint<T>& point) override { mPoints.Insert(point.GetPoint()); }

private:
    void InsertEnds(const qx2dGeometry<T>& element) {
        mPoints.Insert(element.GetStartPoint());
        mPoints.Insert(element.GetEndPoint());
    }

    qxUniquePointsSet<T>& mPoints;
};

// Some rounding errors at the size of the coordinates, and a few at that of an arc's centre, which can lie
// far away.
template<class T> T GetTouchingDistance(const qxTPoint2d<T>& point, const qx2dGeometry<T>& element) {
    return std::max(LargestCoordinate(point), LargestCoordinate(element.GetBoundingBox())) *
               qxTraits<T>::Eps * 100 +
           qxScaleCalculator::Calculate(element) * std::numeric_limits<T>::epsilon() * 16;
}

// The parameter of the place on the element that the point touches, unless that is one of its ends.
template<class T>
std::optional<T> FindTouchedParameter(const qxTPoint2d<T>& point, const qx2dGeometry<T>& element) {
    T parameter;
    qxTPoint2d<T> closest;
    const T distance2 = qxMinSquaredDistance::CalculateToGeometry(point, element, parameter, closest);
    // Written as a negation so that a parameter that is not a number is turned down too.
    if (!(0 < parameter && parameter < 1)) return {};
    // Rounding can make the squared distance slightly negative. Its root would not be a number,
    // the comparison would fail, and the point would count as touching at any distance.
    if (std::sqrt(std::max(T(0), distance2)) > GetTouchingDistance(point, element)) return {};
    return parameter;
}

// Where the ends of one element touch the other between its ends.
template<class T> Records<T> FindTouchingEnds(const qx2dGeometry<T>& first, const qx2dGeometry<T>& second) {
    Records<T> records;
    for (const T end : {0, 1}) {
        const qxTPoint2d<T> point = end == 0 ? first.GetStartPoint() : first.GetEndPoint();
        if (const auto parameter = FindTouchedParameter(point, second))
            records.push_back({end, *parameter, point});
    }
    // The roles are swapped here, but the record still takes the parameter on the first element
    // before that on the second.
    for (const T end : {0, 1}) {
        const qxTPoint2d<T> point = end == 0 ? second.GetStartPoint() : second.GetEndPoint();
        if (const auto parameter = FindTouchedParameter(point, first))
            records.push_back({*parameter, end, point});
    }
    return records;
}

template<class T>
void AddOverlapMiddles(Records<T>& records, const qx2dGeometry<T>& first, const qx2dGeometry<T>& second) {
    const Records<T> ends = FindTouchingEnds(first, second);
    // Two touching ends on two lines are taken for an overlap, and its middle stands in for them.
    // In other cases the touching ends are recorded as they are.
    if (ends.size() < 2 || !qxGeometryUtils::IsLine(first) || !qxGeometryUtils::IsLine(second)) {
        records.insert(records.end(), ends.begin(), ends.end());
        return;
    }
    const auto isBefore = [](const auto& a, const auto& b) { return a.paramOnFirst < b.paramOnFirst; };
    const auto low = std::min_element(ends.begin(), ends.end(), isBefore),
               high = std::max_element(ends.begin(), ends.end(), isBefore);
    // Parameters are linear along a line, so their means give the same place on both, whichever
    // way the second runs. For lines from 0 to 10 and from 4 to 12 on one axis, the ends have the
    // parameters 0.4 and 0, and 1 and 0.75. The means 0.7 and 0.375 both lie at 7.
    const T onFirst = (low->paramOnFirst + high->paramOnFirst) / 2,
            onSecond = (low->paramOnSecond + high->paramOnSecond) / 2;
    const qxTPoint2d<T> middle = qxGeometryEvaluator::GetPointFromParameter(first, onFirst);
    const T distance2 = qxMinSquaredDistance::CalculateToGeometry(middle, second);
    // The middle has to lie ten times closer than an end that touches, or nothing is recorded.
    // Lines that merely run close together at a slight angle can pass the test at their ends and
    // fail it here.
    if (std::sqrt(std::max(T(0), distance2)) <= GetTouchingDistance(middle, second) / 10)
        records.push_back({onFirst, onSecond, middle});
}

} // namespace

template<class T, template<class> class Ptr>
qxGeometriesIntersector<T, Ptr>::qxGeometriesIntersector(const Element& element, qxMeetingPoints<T>& result,
                                                         T distance)
    : mElement(element), mResult(result), mBox(element.GetBoundingBox()) {
    mBox.Inflate(distance);
}

template<class T, template<class> class Ptr> void qxGeometriesIntersector<T, Ptr>::Process(Element& other) {
    // Takes a pair from the side of its lower index, so that no pair is recorded twice and no
    // element meets itself.
    if (other.index <= mElement.index || IsGeometryLengthNegligible(*other.geometry)) return;
    const qx2dGeometry<T>&first = *mElement.geometry, &second = *other.geometry;
    Records<T> records;
    AppendIntersectionPoints(first, second, records);
    AddOverlapMiddles(records, first, second);
    for (const qx2dIntersectionRecord<T>& record : records) {
        mResult.at(mElement.index).emplace_back(record.paramOnFirst, record.point);
        // The result may be shorter than the list of elements. Those beyond its end serve as
        // partners, without a list of their own.
        if (other.index < mResult.size())
            mResult[other.index].emplace_back(record.paramOnSecond, record.point);
    }
}

template<class T, template<class> class Ptr>
qxUniquePointsSet<T> CalculateSplitPoints(const std::vector<Ptr<qx2dGeometry<T>>>& elements, T tolerance) {
    qxUniquePointsSet<T> points(tolerance);
    ExtremumPointsVisitor<T> extremes(points);
    for (const auto& element : elements) std::as_const(*element).AcceptVisitor(extremes);

    using Element = qx2dGeometryWithIndex<T, Ptr>;
    std::vector<Ptr<Element>> indexed;
    // With the room reserved, emplace_back does not reallocate, which could throw and leak the
    // element just created.
    indexed.reserve(elements.size());
    // The size is read before the vector grows, so an element's index is its position, and the
    // place of its list in the meetings.
    for (const auto& element : elements) indexed.emplace_back(new Element{element, indexed.size()});
    const qxBoundingBoxesTree<Element, Ptr, qxBBoxTreeContainer> tree(indexed);
    qxMeetingPoints<T> meetings(elements.size());
    for (const auto& element : indexed) {
        // The ends of such an element are in the set already, from the visitor.
        if (IsGeometryLengthNegligible(*element->geometry)) continue;
        qxGeometriesIntersector<T, Ptr> intersector(*element, meetings, 0);
        tree.Traverse(tree.Root, intersector);
    }
    for (const auto& ofElement : meetings)
        for (const auto& [parameter, point] : ofElement) points.Insert(point);
    points.Finalize();
    return points;
}

#define QX_SPLIT_POINTS(T, Ptr)                                                                              \
    template class qxGeometriesIntersector<T, Ptr>;                                                          \
    template qxUniquePointsSet<T> CalculateSplitPoints(const std::vector<Ptr<qx2dGeometry<T>>>&, T);
QX_SPLIT_POINTS(float, misc::qxAutoPointer)
QX_SPLIT_POINTS(double, misc::qxAutoPointer)
QX_SPLIT_POINTS(float, boost::shared_ptr)
QX_SPLIT_POINTS(double, boost::shared_ptr)

} // namespace cadcam
