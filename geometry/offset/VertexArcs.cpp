/*
 * Arcs of the offset radius are built around graph points where the offsets of neighbouring
 * elements leave a gap. The elements at a point are gathered as directions that lead away from it,
 * sorted by angle, and handed to a builder that walks them counter-clockwise and looks for gaps
 * wider than a half turn. The same sorted directions are walked again for the cutting list, with
 * the sides swapped. A point without elements gets a full circle or nothing, depending on where it
 * lies.
 */
#include "geometry/offset/VertexArcs.h"

#include "geometry/contour/PointLocation.h"
#include "geometry/contour/qx2dGeometryTangentCalc.h"
#include "geometry/core/qxVectorAngles.h"
#include "misc/src/AngleFunctions.h"

#include <algorithm>

namespace cadcam {
namespace {

// Of an element that begins at the point.
template<class T> struct qxLeavingDirection {
    T angle; // in degrees
    bool isOffsetToTheRight;
    std::uint64_t order;
    // Refers to an element that the graph holds, so directions mustn't outlive the graph.
    const qx2dGeometry<T>* element;

    // At exactly equal angles, elements offset to the left come first, so the front and back of a
    // bundle are the two sides that a cap joins. The order settles the remaining ties and keeps
    // the sort repeatable.
    bool operator<(const qxLeavingDirection& other) const {
        return std::tie(angle, isOffsetToTheRight, order) <
               std::tie(other.angle, other.isOffsetToTheRight, other.order);
    }
};
template<class T> using Directions = std::vector<qxLeavingDirection<T>>;

// Tolerances of angles are in degrees.
template<class T> bool AreAnglesEqual(T a, T b, T tolerance) {
    // Angles wrap around: 359.99 and 0.01 differ by 359.98, which is just 0.02 short of a full
    // turn.
    const T difference = std::abs(a - b);
    return difference <= tolerance || std::abs(difference - 360) <= tolerance;
}
template<class T> bool AreAllAnglesEqual(const Directions<T>& directions, T tolerance) {
    return std::all_of(directions.begin(), directions.end(), [&](const auto& direction) {
        return AreAnglesEqual(direction.angle, directions.front().angle, tolerance);
    });
}

// A positive distance offsets an element to its right. The edges in inEdges are already reversed,
// so for them the same side is the left one, hence the opposite test. With stepAlong zero the
// direction is the tangent at the point itself.
template<class T, template<class> class Ptr>
Directions<T> CollectLeavingDirections(const qx2dContourOffsetGraph<T, Ptr>& graph, std::uint64_t point,
                                       T distance, T stepAlong) {
    Directions<T> directions;
    const auto add = [&](const std::vector<std::uint64_t>& edges, bool isOffsetToTheRight) {
        for (const std::uint64_t edge : edges) {
            const qx2dGeometry<T>& element = *graph.edges[edge].geometry;
            const qxTPoint2d<T> along =
                qx2dGeometryTangentCalc<T>::CalcDirection(element, stepAlong / element.GetLength());
            directions.push_back(
                {GetDirectionAngleDeg(along), isOffsetToTheRight, directions.size(), &element});
        }
    };
    add(graph.outEdges[point], distance > 0);
    add(graph.inEdges[point], distance < 0);
    return directions;
}

template<class T, template<class> class Ptr> class VertexArcsBuilder {
public:
    VertexArcsBuilder(const qxTPoint2d<T>& center, std::uint64_t index, T distance, T tolerance)
        : mCenter(center), mIndex(index), mRadius(std::abs(distance)), mGrows(distance > 0),
          mTolerance(tolerance) {}

    void AddCircle(qxOffsetRecords<T, Ptr>& target) const {
        const qxTPoint2d<T> toSide(mRadius, 0);
        // Two halves: over the top from (r, 0) to (-r, 0), then back below.
        for (auto half :
             {MakeArc(mCenter + toSide, mCenter - toSide), MakeArc(mCenter - toSide, mCenter + toSide)}) {
            if (!mGrows) half.Reverse(); // it is a hole
            Append(target, half);
        }
    }
    void AddCornerArcs(qxOffsetRecords<T, Ptr>& target, const Directions<T>& directions,
                       bool isOtherSide) const;

private:
    static constexpr std::size_t NotFound = ~std::size_t(0);

    // Half a circle around the back of elements that leave together. With radius 2 around the
    // origin and one element leaving at angle 0, it goes from (0, 2) through (-2, 0) to (0, -2),
    // and is reversed when the offset shrinks.
    void AddCap(qxOffsetRecords<T, Ptr>& target, const qx2dGeometry<T>& first,
                const qx2dGeometry<T>& last) const {
        auto arc =
            MakeArc(mCenter - mRadius * GetRightNormal(first), mCenter + mRadius * GetRightNormal(last));
        OrientCornerArc(first, last, arc);
        Append(target, arc);
    }
    std::size_t FindNextSide(const Directions<T>&, std::size_t from, bool isOtherSide) const;
    void OrientCornerArc(const qx2dGeometry<T>& first, const qx2dGeometry<T>& second, qx2dArc<T>&) const;
    qx2dArc<T> MakeArc(const qxTPoint2d<T>& start, const qxTPoint2d<T>& end) const {
        return {mCenter, start, end, false};
    }
    void Append(qxOffsetRecords<T, Ptr>& target, const qx2dArc<T>& arc) const {
        target.push_back({Ptr<qx2dGeometry<T>>(new qx2dArc<T>(arc)), mIndex});
    }

    const qxTPoint2d<T> mCenter;
    const std::uint64_t mIndex;
    const T mRadius;
    const bool mGrows;
    const T mTolerance;
};

// Counter-clockwise, the next direction whose element is offset towards this one. Nothing when elements that
// leave in another direction come before it.
template<class T, template<class> class Ptr>
std::size_t VertexArcsBuilder<T, Ptr>::FindNextSide(const Directions<T>& directions, std::size_t from,
                                                    bool isOtherSide) const {
    const std::size_t count = directions.size();
    const auto areEqual = [&](std::size_t a, std::size_t b) {
        return AreAnglesEqual(directions[a].angle, directions[b].angle, mTolerance);
    };
    std::size_t next = NotFound;
    for (std::size_t step = 1; step < count && next == NotFound; ++step)
        if (const std::size_t i = (from + step) % count; !areEqual(i, from)) next = i;
    if (next == NotFound) return NotFound;
    std::size_t side = next;
    for (std::size_t step = 0; step < count; ++step)
        if (const std::size_t i = (next + step) % count; directions[i].isOffsetToTheRight != isOtherSide) {
            side = i;
            break;
        }
    // Within a bundle of equal angles the wanted side needn't come first, so a later member of the
    // bundle still counts. Beyond the bundle, another element lies in the gap.
    return areEqual(side, next) ? side : NotFound;
}

template<class T, template<class> class Ptr>
void VertexArcsBuilder<T, Ptr>::AddCornerArcs(qxOffsetRecords<T, Ptr>& target,
                                              const Directions<T>& directions, bool isOtherSide) const {
    // A loose end gets its cap in the cutting list only.
    if (directions.size() == 1 && !isOtherSide) return;
    if (AreAllAnglesEqual(directions, mTolerance))
        return AddCap(target, *directions.front().element, *directions.back().element);
    for (std::size_t i = 0; i < directions.size(); ++i) {
        if (directions[i].isOffsetToTheRight != isOtherSide) continue;
        const std::size_t next = FindNextSide(directions, i, isOtherSide);
        // The arc spans what exceeds 180 degrees. At the corner (0, 0) of a square that grows, the
        // elements leave at 0 and 90; from 90 on to 0 is 270, so the arc takes 90 degrees. When it
        // shrinks, the sides swap, the gap is 90 and the offsets cross without an arc.
        if (next == NotFound || misc::AngleFromToDeg(directions[i].angle, directions[next].angle) <= 180)
            continue;
        const qx2dGeometry<T>&first = *directions[i].element, &second = *directions[next].element;
        const qxTPoint2d<T> start = mCenter - mRadius * GetRightNormal(first),
                            end = mCenter + mRadius * GetRightNormal(second);
        // Elements that run on almost straight have offsets that already meet. With radius 10 and
        // tolerance 0.001 this skips arcs below about 0.006 degrees.
        if ((end - start).Length() <= mTolerance) continue;
        auto arc = MakeArc(start, end);
        OrientCornerArc(first, second, arc);
        Append(target, arc);
        // Directions between i and next belong to one of the two bundles just joined, so they are
        // skipped or the same gap would be closed twice. A next that isn't behind i means the walk
        // has come round.
        if (next <= i) return;
        i = next - 1;
    }
}

// The arc runs on as the offsets do that it connects.
template<class T, template<class> class Ptr>
void VertexArcsBuilder<T, Ptr>::OrientCornerArc(const qx2dGeometry<T>& first, const qx2dGeometry<T>& second,
                                                qx2dArc<T>& arc) const {
    const auto direction = qx2dGeometryTangentCalc<T>::CalcDirection;
    const T sign = mGrows ? 1 : -1;
    if (sign * Dot(direction(second, 0), direction(arc, 1)) > 0 ||
        sign * Dot(direction(first, 0), direction(arc, 0)) < 0)
        return;
    // As built, the arc starts against the first element and ends along the second. When growing,
    // that is the way the outline runs; when shrinking, the sign turns both tests around and the
    // arc ends up here.
    arc.Reverse();
}

} // namespace

template<class T, template<class> class Ptr>
void AddVertexArcs(const qx2dContourOffsetGraph<T, Ptr>& graph, qxOffsetRecords<T, Ptr>& offsets,
                   std::type_identity_t<qxOffsetRecords<T, Ptr>>* cuttingOffsets, T distance, T tolerance) {
    const auto elements = graph.GetOutEdgeGeometries();
    // Without elements no point has edges, so the division by this length below isn't reached.
    T shortest = elements.empty() ? 0 : qxTraits<T>::Huge;
    for (const auto& element : elements) shortest = std::min(shortest, element->GetLength());

    for (std::uint64_t i = 0; i < graph.points.size(); ++i) {
        const qxTPoint2d<T>& point = graph.points[i];
        const VertexArcsBuilder<T, Ptr> builder(point, i, distance, tolerance);
        if (graph.outEdges[i].empty() && graph.inEdges[i].empty()) {
            // Points of a removed chain have no edges either, but aren't isolated input points and
            // must not get a circle.
            if (graph.removedVertices[i]) continue;
            const std::int32_t location = GetPointLocation<T, Ptr>(point, elements, graph.tolerance);
            if (location == (distance > 0 ? qxOutside : qxInside)) builder.AddCircle(offsets);
            continue;
        }
        Directions<T> directions = CollectLeavingDirections(graph, i, distance, T(0));
        // Elements that leave a point along each other are told apart a little further on.
        if (AreAllAnglesEqual(directions, tolerance / shortest * qxTraits<T>::RadToDeg))
            directions = CollectLeavingDirections(graph, i, distance, shortest / 3);
        std::sort(directions.begin(), directions.end());
        builder.AddCornerArcs(offsets, directions, false);
        if (cuttingOffsets) builder.AddCornerArcs(*cuttingOffsets, directions, true);
    }
}

// The template is defined here, so another pairing of number and pointer type needs its own line
// below to link.
#define QX_VERTEX_ARCS(T, Ptr)                                                                               \
    template void AddVertexArcs(const qx2dContourOffsetGraph<T, Ptr>&, qxOffsetRecords<T, Ptr>&,             \
                                std::type_identity_t<qxOffsetRecords<T, Ptr>>*, T, T);
QX_VERTEX_ARCS(float, misc::qxAutoPointer)
QX_VERTEX_ARCS(double, misc::qxAutoPointer)
QX_VERTEX_ARCS(float, boost::shared_ptr)
QX_VERTEX_ARCS(double, boost::shared_ptr)

} // namespace cadcam
