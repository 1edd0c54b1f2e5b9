/*
 * Finds where lines, arcs and contours meet by dispatching twice on their kinds. The outer
 * IntersectionVisitor learns the type of the first element and hands it to an inner one that
 * visits the second, after which the matching routine is chosen at compile time. Contours are
 * walked element by element, and each element goes through the same dispatch again. Whenever a
 * routine needs its arguments the other way round, WithExchangedParameters restores the order of
 * the parameters.
 */
#include "geometry/contour/CalculateIntersections.h"

#include "geometry/contour/GeometryTraits.h"
#include "geometry/contour/IntersectionQueries.h"

namespace cadcam {
namespace {

template<class T> using Records = std::vector<qx2dIntersectionRecord<T>>;

template<class T> Records<T> WithExchangedParameters(Records<T> records) {
    for (auto& record : records) std::swap(record.paramOnFirst, record.paramOnSecond);
    return records;
}

// Rounding can put a crossing at a joint just beyond the ends of both elements there, so that neither reports
// it. Therefore the start of each element is checked on its own, unless a record covers it.
template<class First, class T = typename First::Scalar>
Records<T> IntersectWithContour(const First& first, const qx2dContour<T>& contour) {
    constexpr T eps = qxTraits<T>::Eps;
    const bool isClosed = contour.IsClosed();
    const T wholeLength = contour.GetLength();
    // Turns a length along the contour into a fraction of the whole. For elements of lengths 30
    // and 10, the middle of the second gives (0.5 * 10 + 30) / 40 = 0.875. A contour without
    // length gives 0 instead of a division by zero.
    const auto getParameter = [wholeLength](T length) { return wholeLength > 0 ? length / wholeLength : 0; };
    Records<T> result;
    T lengthBefore = 0;
    // The first start of an open contour is a free end and not a joint, so it gets no check of its
    // own. In a closed one the last element meets it.
    bool isStartChecked = isClosed;
    for (const auto& element : contour.GetElements()) {
        const T length = element->GetLength();
        bool isStartCovered = false;
        // The cast selects the overload for general geometry, which finds out the kinds of both.
        for (const auto& record :
             CalculateIntersections<T>(static_cast<const qx2dGeometry<T>&>(first), *element)) {
            const T parameter = getParameter(record.paramOnSecond * length + lengthBefore);
            const bool isAtStart = std::abs(record.paramOnSecond) <= eps;
            if (isAtStart && !result.empty() && std::abs(result.back().paramOnSecond - parameter) <= eps)
                continue;
            result.push_back({record.paramOnFirst, parameter, record.point});
            isStartCovered |= isAtStart;
        }
        if (isStartChecked && !isStartCovered) {
            const qxTPoint2d<T> start = element->GetStartPoint();
            // FindTouch yields the parameter on the first element, or nothing when the point is
            // off it.
            if (const auto onFirst = FindTouch(first, start))
                result.push_back({*onFirst, getParameter(lengthBefore), start});
        }
        isStartChecked = true;
        lengthBefore += length;
    }
    return result;
}

// Dispatches on the kind of one element, then on that of the other. The records tell the parameter on the
// visited element first.
template<class T, class Held> class IntersectionVisitor : public qx2dGeometryConstVisitorParam<T> {
public:
    explicit IntersectionVisitor(const Held& held)
        : qx2dGeometryConstVisitorParam<T>(ThrowNotImplemented), mHeld(held) {}
    using qx2dGeometryConstVisitorParam<T>::Visit;
    void Visit(const qx2dContour<T>& visited) override { records = Intersect(visited); }
    void Visit(const qx2dArc<T>& visited) override { records = Intersect(visited); }
    void Visit(const qx2dLine<T>& visited) override { records = Intersect(visited); }

    Records<T> records;

private:
    template<class Visited> Records<T> Intersect(const Visited& visited) {
        // Only the outer visitor holds a general element. The inner one sees the second element as
        // visited and the first as held, so its records come back exchanged.
        if constexpr (std::is_same_v<Held, qx2dGeometry<T>>) {
            IntersectionVisitor<T, Visited> visitor(visited);
            mHeld.AcceptVisitor(visitor);
            return WithExchangedParameters(std::move(visitor.records));
        } else if constexpr (qxIsContourKind<Held>) {
            // For two contours in a general call, the held one is the caller's first. The records
            // then follow that contour, unlike those of the overload for contours.
            return IntersectWithContour(visited, mHeld);
        } else if constexpr (qxIsContourKind<Visited>) {
            return WithExchangedParameters(IntersectWithContour(mHeld, visited));
        } else if constexpr (qxIsArcKind<Visited> && qxIsLineKind<Held>) {
            // The routine for this pair takes the line first.
            return WithExchangedParameters(CalculateIntersections(mHeld, visited));
        } else {
            return CalculateIntersections(visited, mHeld);
        }
    }

    // Not owned, so it must outlive the visitor.
    const Held& mHeld;
};

} // namespace

template<class T>
Records<T> CalculateIntersections(const qx2dGeometry<T>& first, const qx2dGeometry<T>& second) {
    IntersectionVisitor<T, qx2dGeometry<T>> visitor(second);
    first.AcceptVisitor(visitor);
    // A member is not moved implicitly on return, so without this the records would be copied.
    return std::move(visitor.records);
}

template<class T>
Records<T> CalculateIntersections(const qx2dContour<T>& first, const qx2dContour<T>& second) {
    return IntersectWithContour(first, second);
}

QX_INTERSECTIONS(, float)
QX_INTERSECTIONS(, double)

} // namespace cadcam
