/*
 * Cuts raw offsets where they meet and keeps the pieces that stay far enough from the input.
 * First, every offset gets a list of meetings, each a parameter and a point; then it is split at
 * these, and a piece is dropped if its middle lies too near to an element of the graph. The lists
 * are matched to the offsets by position, so both steps need the same offsets in the same order.
 * Pieces too short to stand alone are joined and replaced by straight lines. A separate filter
 * keeps the pieces inside or outside given contours.
 */
#include "geometry/offset/OffsetPieces.h"

#include "geometry/contour/LengthLimits.h"
#include "geometry/contour/PointLocation.h"
#include "geometry/contour/SplitAtYExtrema.h"
#include "geometry/contour/qxArcCreator.h"
#include "geometry/contour/qxGeometryEvaluator.h"
#include "geometry/contour/qxMinSquaredDistance.h"
#include "geometry/contour/qxScaleCalculator.h"
#include "geometry/core/qxGeometryUtils.h"
#include "geometry/joining/JoinIntoClosedContours.h"

#include <algorithm>
#include <limits>

namespace cadcam {
namespace {

template<class T, template<class> class Ptr>
using TreeTraverser = typename qx2dContourOffsetGraph<T, Ptr>::Tree::qxBoundingBoxTreeTraverserFunctor;

template<class T> qx2dBoundingBox<T> GetBoxAround(const qxTPoint2d<T>& point, T distance) {
    qx2dBoundingBox<T> box(point, point);
    box.Inflate(distance);
    return box;
}

// Notes a point as meeting the offsets that run past it. Where they end nearby they are joined to it anyway.
template<class T, template<class> class Ptr> class NearbyEndFinder : public TreeTraverser<T, Ptr> {
public:
    using Element = qx2dGeometryWithIndex<T, Ptr>;

    NearbyEndFinder(const qxTPoint2d<T>& point, std::uint64_t ownIndex, qxMeetingPoints<T>& meetings,
                    T distance)
        : mPoint(point), mOwnIndex(ownIndex), mMeetings(meetings), mDistance(distance),
          mBox(GetBoxAround(point, distance)) {}
    const qx2dBoundingBox<T>& GetBox() const override { return mBox; }
    void Process(Element& element) override {
        // The tree also holds cutting offsets, numbered after the ordinary ones. They have no list
        // of meetings, so an index beyond the lists is passed over.
        if (element.index == mOwnIndex || element.index >= mMeetings.size()) return;
        const auto isNear = [this](const qxTPoint2d<T>& p) {
            return SquaredDistance(p, mPoint) <= mDistance * mDistance;
        };
        const qx2dGeometry<T>& geometry = *element.geometry;
        if (isNear(geometry.GetStartPoint()) || isNear(geometry.GetEndPoint())) return;
        T parameter;
        qxTPoint2d<T> closest;
        qxMinSquaredDistance::CalculateToGeometry(mPoint, geometry, parameter, closest);
        // The stored point is the closest one on the other offset, not the end that was searched
        // from, so the cut lies on the geometry that it divides.
        if (isNear(closest)) mMeetings[element.index].emplace_back(parameter, closest);
    }

private:
    const qxTPoint2d<T> mPoint;
    const std::uint64_t mOwnIndex;
    qxMeetingPoints<T>& mMeetings;
    const T mDistance;
    const qx2dBoundingBox<T> mBox;
};

// Sorts the points along the offset, each once. The first and the last are its ends exactly.
template<class T>
void NormalizeIntersectionRecords(std::vector<std::pair<T, qxTPoint2d<T>>>& meetings,
                                  const qx2dGeometry<T>& offset) {
    // Ties in the parameter are broken by y and x, which makes the result independent of the order
    // in which the tree reported the meetings.
    std::sort(meetings.begin(), meetings.end(), [](const auto& a, const auto& b) {
        return std::tie(a.first, a.second.y, a.second.x) < std::tie(b.first, b.second.y, b.second.x);
    });
    const auto isSame = [](const auto& a, const auto& b) {
        return a.first == b.first || a.second == b.second;
    };
    meetings.erase(std::unique(meetings.begin(), meetings.end(), isSame), meetings.end());
    // Removing duplicates may have kept a computed crossing in place of an end, so the exact end
    // points are put back. The list must not be empty here.
    meetings.front().second = offset.GetStartPoint();
    meetings.back().second = offset.GetEndPoint();
}

// Finds out whether a point of an offset comes too near to any element of the graph.
template<class T, template<class> class Ptr> class GeometriesDistChecker : public TreeTraverser<T, Ptr> {
public:
    using Element = qx2dGeometryWithIndex<T, Ptr>;
    using Graph = qx2dContourOffsetGraph<T, Ptr>;

    // The box includes the rounding margin, as elements within that margin may count as too near
    // as well.
    GeometriesDistChecker(const Graph& graph, const Element& offset, const qxTPoint2d<T>& point, T distance)
        : mGraph(graph), mOffset(offset), mPoint(point), mDistance(distance),
          mRounding(graph.scale * std::numeric_limits<T>::epsilon() * T(5.75)),
          mBox(GetBoxAround(point, distance + mRounding)) {
        // An offset names the piece it came from, and that piece names the input element it was
        // cut from. Pieces of one element can thus be recognised later.
        if (offset.sourceIndex != Element::None)
            mInputElement = graph.uniquePieces[offset.sourceIndex].sourceIndex;
    }
    const qx2dBoundingBox<T>& GetBox() const override { return mBox; }
    bool IsDone() const override { return isTooNear; }
    void Process(Element& element) override {
        // The offset's own piece lies at just the offset distance, and the test below would reject
        // every point because of it.
        if (mOffset.sourceIndex == element.index) return;
        const qx2dGeometry<T>& geometry = *element.geometry;
        if (mOffset.index != Element::None) {
            const qxTPoint2d<T>&center = mGraph.points[mOffset.index], &start = geometry.GetStartPoint(),
                  &end = geometry.GetEndPoint();
            // The offset of a corner runs round that corner at the offset distance, so an element
            // that touches the corner would always fail the general test. It is judged by its
            // other end instead.
            if (start == center || end == center) {
                // Only an arc that comes back can reach its own corner's offset.
                const T toOtherEnd = (mPoint - (end == center ? start : end)).Length();
                isTooNear = qxGeometryUtils::IsArc(geometry) && toOtherEnd < mDistance - mRounding;
                return;
            }
        }
        // Rounding might make the squared distance slightly negative, and the root would then be
        // NaN.
        const T distance =
            std::sqrt(std::max(T(0), qxMinSquaredDistance::CalculateToGeometry(mPoint, geometry)));
        const bool isOfSameElement = mInputElement != Element::None && mInputElement == element.sourceIndex;
        // With a distance of 5 and a margin of 0.001, a point 5.0005 away is too near to a foreign
        // element but not to a piece of its own input element. The result is overwritten by each
        // element, so the search has to stop at the first hit, as IsDone requests.
        isTooNear = distance <= mDistance || (distance <= mDistance + mRounding && !isOfSameElement);
    }

    bool isTooNear = false;

private:
    const Graph& mGraph;
    const Element& mOffset;
    const qxTPoint2d<T> mPoint;
    const T mDistance, mRounding;
    // Must stay declared after mRounding, which its initialiser reads.
    const qx2dBoundingBox<T> mBox;
    std::uint64_t mInputElement = Element::None;
};

template<class T, template<class> class Ptr>
bool IsPointWithinOffsetOfInput(const qx2dContourOffsetGraph<T, Ptr>& graph,
                                const qx2dGeometryWithIndex<T, Ptr>& offset, const qxTPoint2d<T>& point,
                                T distance) {
    for (const std::uint64_t i : graph.isolatedVertices) {
        if (i == offset.index) continue;
        const qxTPoint2d<T>& other = graph.points[i];
        // The margin grows with the coordinates, as their rounding does: for float and coordinates
        // near 1000 it is about 0.00012.
        const T rounding =
            std::max(qxGeometryUtils::LargestCoordinate(point), qxGeometryUtils::LargestCoordinate(other)) *
            std::numeric_limits<T>::epsilon();
        if ((point - other).Length() <= distance + rounding) return true;
    }
    GeometriesDistChecker<T, Ptr> checker(graph, offset, point, distance);
    // Isolated vertices are checked first with a plain loop; the tree is searched only if none of
    // them is near.
    graph.pieceTree.Traverse(graph.pieceTree.Root, checker);
    return checker.isTooNear;
}

// Pieces about as long as the tolerance come from rounding, unless they are parts of something longer.
template<class T>
void AppendJoinedShortPieces(qx2dContour<T>& pieces, const qx2dContour<T>& shortPieces, T tolerance) {
    // A short piece is at most one tolerance long, which keeps it below the length limit of
    // PolygonizeByLength as long as the tolerance exceeds Eps. With a tolerance of 0.01, a run
    // with a total length of 0.015 is dropped, while one that yields lines of 0.02 or more is
    // kept.
    const T length = 2 * tolerance;
    for (const qx2dContour<T>& run : qx2dContourUtils::JoinIntoClosedContours(shortPieces, tolerance, true)) {
        const qx2dContour<T> lines = PolygonizeByLength(run, length);
        if (lines.GetLength() >= length - qxTraits<T>::Eps) pieces.AppendContour(lines);
    }
}

[[noreturn]] void Fail(const char* operation, const char* message) {
    throw misc::qxException(
        0, misc::qxstring("cadcam::qx2dContourOffsetterImpl::" + std::string(operation) + ": " + message));
}

} // namespace

template<class T, template<class> class Ptr>
qxMeetingPoints<T> CalculateIntersectionsOnOffsetGeometries(const qxOffsetRecords<T, Ptr>& offsets,
                                                            const qxOffsetRecords<T, Ptr>& cuttingOffsets,
                                                            T distance) {
    // Offsets come first and cutting offsets after them, so that an index below the number of
    // offsets also selects a list of meetings.
    std::vector<Ptr<qx2dGeometry<T>>> geometries;
    for (const auto* list : {&offsets, &cuttingOffsets})
        for (const auto& record : *list) geometries.push_back(record.geometry);
    // Starting at 1 keeps the intersection tolerance from falling below 2 * Eps for small shapes;
    // at a scale of 100 it is 200 * Eps.
    T scale = 1;
    for (const auto& geometry : geometries) {
        // A closed geometry, such as a full circle, has to be split by the caller: its two ends
        // would count as one meeting.
        if (geometry->GetStartPoint() == geometry->GetEndPoint())
            Fail("CalculateIntersectionsOnOffsetGeometries",
                 "Some of offset geometries has equal start and end points ");
        scale = std::max(scale, qxScaleCalculator::Calculate(std::as_const(*geometry)));
    }

    const typename qx2dContourOffsetGraph<T, Ptr>::Tree tree(MakeIndexedGeometries<T, Ptr>(geometries));
    qxMeetingPoints<T> meetings(offsets.size());
    for (std::size_t i = 0; i < offsets.size(); ++i) {
        const auto& element = *tree.GetElements()[i];
        const qxTPoint2d<T>&start = geometries[i]->GetStartPoint(), &end = geometries[i]->GetEndPoint();
        // Both ends are entered up front, so an offset that nothing meets still yields one piece,
        // from 0 to 1.
        meetings[i].emplace_back(0, start);
        meetings[i].emplace_back(1, end);
        qxGeometriesIntersector<T, Ptr> intersector(element, meetings, 2 * scale * qxTraits<T>::Eps);
        tree.Traverse(tree.Root, intersector);
        // An end that stops just short of another offset gives no intersection, so that offset is
        // cut at its closest point as well.
        for (const qxTPoint2d<T>& point : {start, end}) {
            NearbyEndFinder<T, Ptr> finder(point, i, meetings, distance);
            tree.Traverse(tree.Root, finder);
        }
    }
    return meetings;
}

template<class T, template<class> class Ptr>
qx2dContour<T> SelectOffsetPieces(const qxOffsetRecords<T, Ptr>& offsets, qxMeetingPoints<T> meetings,
                                  const qx2dContourOffsetGraph<T, Ptr>& graph, T distance, T tolerance) {
    qx2dContour<T> pieces, shortPieces;
    for (std::size_t i = 0; i < meetings.size(); ++i) {
        // An empty list leaves its offset out altogether.
        if (meetings[i].empty()) continue;
        const qx2dGeometry<T>& offset = *offsets[i].geometry;
        NormalizeIntersectionRecords(meetings[i], offset);
        // Meetings at 0, 0.4 and 1 give two pieces, which are judged at 0.2 and 0.7. One point
        // decides for a whole piece, on the premise that an offset passes from near to far only at
        // a meeting.
        for (std::size_t k = 1; k < meetings[i].size(); ++k) {
            const auto& [from, start] = meetings[i][k - 1];
            const auto& [to, end] = meetings[i][k];
            const qxTPoint2d<T> middle = qxGeometryEvaluator::GetPointFromParameter(offset, (from + to) / 2);
            if (IsPointWithinOffsetOfInput(graph, offsets[i], middle, std::abs(distance))) continue;
            const auto piece = qxArcCreator::CreateArcOrLine(start, middle, end, tolerance);
            // A piece exactly as long as the tolerance counts as short.
            if (piece) (piece->GetLength() > tolerance ? pieces : shortPieces).AddGeometry(piece);
        }
    }
    // Done after the loop, since a run of short pieces may come from several offsets.
    AppendJoinedShortPieces(pieces, shortPieces, tolerance);
    return pieces;
}

template<class T>
void FilterGeometries(qx2dContour<T>& pieces, const std::vector<qx2dContour<T>>& contours, bool keepInside) {
    std::vector<misc::qxAutoPointer<qx2dGeometry<T>>> elements;
    for (const qx2dContour<T>& contour : contours) {
        // The contours are cut at their y extrema before they enter the tree; the check that
        // follows throws if an element still fails its condition on end points.
        const qx2dContour<T> split = SplitContourAtYExtrema(contour);
        elements.insert(elements.end(), split.GetElements().begin(), split.GetElements().end());
    }
    if (!qxGeometryUtils::AllBoundingBoxesSpannedByEndPoints(elements))
        Fail("FilterGeometries",
             "Bad input geomteries. Extremum points of every geometry must be in the endpoints.");
    const qx2dGeometryTree<T, misc::qxAutoPointer> tree(elements);
    pieces.EditElements().remove_if([&](const auto& piece) {
        // Only the middle is tested, so a piece should not cross the contours. Any answer other
        // than the requested side removes it.
        const auto middle = qxGeometryEvaluator::GetPointFromParameter(std::as_const(*piece), T(0.5));
        return GetPointLocation<T, misc::qxAutoPointer>(middle, tree, qxTraits<T>::Eps) !=
               (keepInside ? qxInside : qxOutside);
    });
}

template<class T> qx2dContour<T> PolygonizeByLength(const qx2dContour<T>& contour, T length) {
    constexpr T eps = qxTraits<T>::Eps;
    const char* const operation = "PolygonizeByLength";
    if (contour.GetElements().empty()) Fail(operation, "Contour must not be empty.");
    if (!contour.IsValid(0)) Fail(operation, "Contour must be continuous.");
    // A contour that is not longer than the limit comes back unchanged, with its arcs.
    if (!IsLongerThan(contour, length)) return contour;

    const auto areApart = [&](const qxTPoint2d<T>& a, const qxTPoint2d<T>& b) {
        return (b - a).Length() > length + eps;
    };
    std::vector<qxTPoint2d<T>> points{contour.GetStartPoint()};
    for (const auto& element : contour.GetElements()) {
        if (element->GetLength() >= length - eps) Fail(operation, "Geometry must be shorter than threshold");
        // Ends within the length of the last kept point are skipped. As each element is shorter
        // than the length less Eps, a chord made here stays below twice the length.
        if (areApart(points.back(), element->GetEndPoint())) points.push_back(element->GetEndPoint());
    }
    const qxTPoint2d<T> end = contour.GetEndPoint();
    // Makes the chain finish exactly at the end of the contour, dropping points too close to it.
    // With a length of 1 and a straight contour of five steps of 0.6, the loop above keeps 0, 1.2
    // and 2.4; here 2.4 is dropped and 3 is added.
    while (!points.empty() && points.back() != end) {
        if (areApart(points.back(), end))
            points.push_back(end);
        else
            points.pop_back();
    }
    // A closed contour that never gets farther than the length from its start leaves a single
    // point and gives an empty result.
    return points.size() < 2 ? qx2dContour<T>() : qx2dContour<T>(qx2dPolyLine<T>(std::move(points)));
}

#define QX_PIECES(T, Ptr)                                                                                    \
    template qxMeetingPoints<T> CalculateIntersectionsOnOffsetGeometries(const qxOffsetRecords<T, Ptr>&,     \
                                                                         const qxOffsetRecords<T, Ptr>&, T); \
    template qx2dContour<T> SelectOffsetPieces(const qxOffsetRecords<T, Ptr>&, qxMeetingPoints<T>,           \
                                               const qx2dContourOffsetGraph<T, Ptr>&, T, T);
// Filtering and polygonizing don't depend on the pointer type, so they are instantiated once for
// each precision, outside QX_PIECES.
#define QX_PRECISION(T)                                                                                      \
    QX_PIECES(T, misc::qxAutoPointer)                                                                        \
    QX_PIECES(T, boost::shared_ptr)                                                                          \
    template void FilterGeometries(qx2dContour<T>&, const std::vector<qx2dContour<T>>&, bool);               \
    template qx2dContour<T> PolygonizeByLength(const qx2dContour<T>&, T);
QX_PRECISION(float)
QX_PRECISION(double)

} // namespace cadcam
