/*
 * Moves the edges of a contour graph sideways by a distance and shortens offset lines that cross
 * at inner corners. GetOffsetEdges makes a record for each offset and notes its place in the list
 * by edge pair. TrimOffsetLinesAtCorners then visits the points of the graph, finds the offsets of
 * the two edges there through those places, and collects which part of each line to keep. The list
 * is rebuilt last, since dropping records makes the noted places invalid.
 */
#include "geometry/offset/RawOffsets.h"

#include "geometry/contour/ArcOrLineVisitors.h"
#include "geometry/contour/LinesIntersection.h"
#include "geometry/contour/qx2dGeometryTangentCalc.h"
#include "geometry/contour/qxGeometryEvaluator.h"
#include "geometry/contour/qxScaleCalculator.h"
#include "geometry/core/qxGeometryUtils.h"
#include "geometry/core/qxVectorAngles.h"

#include <algorithm>
#include <numbers>

namespace cadcam {
namespace {

// For each pair of edges, where the offset of its first one is in the list.
using OffsetOfEdgePair = std::vector<std::optional<std::size_t>>;

// The part of a line that is kept, as parameters from 0 at its start to 1 at its end. Cuts at both
// ends can cross: from = 0.7 and to = 0.4 leave nothing.
template<class T> struct KeptPart {
    T from = 0, to = 1;
    bool IsEmpty() const { return to - from <= qxTraits<T>::Eps; }
    bool IsWhole() const { return from <= qxTraits<T>::Eps && to >= 1 - qxTraits<T>::Eps; }
};

template<class T> const qx2dLine<T>* AsLine(const qx2dGeometry<T>& element) {
    qx2dArcOrLineConstVisitor<T> kind;
    element.AcceptVisitor(kind);
    return kind.line;
}

// Only lines are ever cut.
template<class T, template<class> class Ptr>
void TrimOffsetGeometries(qxOffsetRecords<T, Ptr>& offsets, const std::vector<KeptPart<T>>& parts) {
    // Parts and offsets go by the same index. A shortened line is a new object in the copied
    // record, so the source index is kept and the old geometry isn't changed.
    qxOffsetRecords<T, Ptr> trimmed;
    for (std::size_t i = 0; i < offsets.size(); ++i) {
        if (parts[i].IsEmpty()) continue;
        trimmed.push_back(offsets[i]);
        if (parts[i].IsWhole()) continue;
        const auto at = [&element = std::as_const(*offsets[i].geometry)](T parameter) {
            return qxGeometryEvaluator::GetPointFromParameter(element, parameter);
        };
        const qxTPoint2d<T> start = at(parts[i].from), end = at(parts[i].to);
        if (start == end) // far from the origin, where so little is lost in rounding
            trimmed.pop_back();
        else
            trimmed.back().geometry = Ptr<qx2dGeometry<T>>(new qx2dLine<T>(start, end));
    }
    offsets = std::move(trimmed);
}

template<class T, template<class> class Ptr>
void TrimOffsetLinesAtCorners(const qx2dContourOffsetGraph<T, Ptr>& graph, qxOffsetRecords<T, Ptr>& offsets,
                              const OffsetOfEdgePair& offsetOfEdgePair, T distance) {
    // The angle counts as straight up to 0.001 radians, which is about 0.06 degrees.
    constexpr T eps = qxTraits<T>::Eps, straight = T(0.001), pi = std::numbers::pi_v<T>;
    std::vector<KeptPart<T>> parts(offsets.size());
    for (std::size_t i = 0; i < graph.points.size(); ++i) {
        // Where edges branch or end, no single pair of lines forms the corner.
        if (graph.outEdges[i].size() != 1 || graph.inEdges[i].size() != 1) continue;
        const std::uint64_t in = graph.inEdges[i][0], out = graph.outEdges[i][0];
        const auto direction = [&graph](std::uint64_t edge) {
            return qx2dGeometryTangentCalc<T>::CalcDirection(*graph.edges[edge].geometry, 0);
        };
        // Edges arriving at a point are held reversed, so both directions are taken at parameter 0
        // and the arriving one is negated.
        const T turn = GetSignedAngle(qxTPoint2d<T>() - direction(in), direction(out));
        // A turn straight back can come out as nearly pi or nearly -pi; both count as a left turn.
        // Offsets to the right overlap at right turns, those to the left at left turns.
        const bool turnsRight = turn < 0 && turn > straight - pi;
        if (std::abs(turn) <= straight || turnsRight != (distance > 0)) continue;

        // There is no offset when an arc was used up.
        const auto arriving = offsetOfEdgePair[in / 2], leaving = offsetOfEdgePair[out / 2];
        if (!arriving || !leaving) continue;
        const qx2dLine<T>* first = AsLine<T>(*offsets[*arriving].geometry);
        const qx2dLine<T>* second = AsLine<T>(*offsets[*leaving].geometry);
        T onFirst, onSecond;
        if (!first || !second || !CalcLinesIntersectionParameters(*first, *second, onFirst, onSecond))
            continue;
        const auto isOnLine = [](T parameter) { return -eps <= parameter && parameter <= 1 + eps; };
        // East along (0,0)-(10,0), then south to (10,-10), with distance 1: the offsets cross at
        // (9,-1), so the first keeps 0 to 0.9 and the second 0.1 to 1. onFirst may also be
        // negative, when the crossing lies before the start of the first line; nothing of that
        // line is kept then.
        if (onFirst < 1 - eps && isOnLine(onSecond))
            parts[*arriving].to = std::min(parts[*arriving].to, onFirst);
        if (onSecond > eps && isOnLine(onFirst))
            parts[*leaving].from = std::max(parts[*leaving].from, onSecond);
    }
    TrimOffsetGeometries(offsets, parts);
}

} // namespace

template<class T> qxTPoint2d<T> GetRightNormal(const qx2dGeometry<T>& element, bool atEnd) {
    const qxTPoint2d<T> along =
        qx2dGeometryTangentCalc<T>::CalcDirection(element, atEnd ? 1 : 0).GetNormalized();
    // The direction turned by 90 degrees clockwise: (1,0) gives (0,-1).
    return {along.y, -along.x};
}

// The element has to be a line or an arc. A negative distance moves it to the left.
template<template<class> class Ptr, class T>
Ptr<qx2dGeometry<T>> GetEdgeOffset(const qx2dGeometry<T>& element, T distance) {
    const qxTPoint2d<T> start = element.GetStartPoint() + distance * GetRightNormal(element),
                        end = element.GetEndPoint() + distance * GetRightNormal(element, true);
    qx2dArcOrLineConstVisitor<T> kind;
    element.AcceptVisitor(kind);
    if (kind.line) return Ptr<qx2dGeometry<T>>(new qx2dLine<T>(start, end));
    const bool isClockwise = kind.arc->GetSweepAngle() < 0;
    // The right side of a counter-clockwise arc is away from its centre, that of a clockwise one
    // towards it. A clockwise arc of radius 5 becomes 3 at distance 2, and is used up at distance
    // 6.
    const T radius = kind.arc->GetRadius() + (isClockwise ? -distance : distance);
    const T rounding = qxTraits<T>::Eps * std::max(T(1), qxScaleCalculator::Calculate(element));
    // The new arc is given by its centre and ends, and equal ends wouldn't tell how far it goes.
    if (radius <= rounding || start == end) return {};
    return Ptr<qx2dGeometry<T>>(new qx2dArc<T>(kind.arc->GetCenter(), start, end, isClockwise));
}

template<class T, template<class> class Ptr>
void GetOffsetEdges(const qx2dContourOffsetGraph<T, Ptr>& graph, qxOffsetRecords<T, Ptr>& offsets,
                    qxOffsetRecords<T, Ptr>& oppositeOffsets, T distance) {
    constexpr std::uint64_t none = qx2dGeometryWithIndex<T, Ptr>::None;
    // The edges 2k and 2k + 1 are one element in its two directions and share a slot.
    OffsetOfEdgePair offsetOfEdgePair(graph.edges.size() / 2);
    for (const auto& ofPoint : graph.outEdges)
        for (const std::uint64_t edge : ofPoint) {
            const auto& [from, to, element] = graph.edges[edge];
            const std::uint64_t source = graph.FindUniquePiece(edge);
            if (const auto offset = GetEdgeOffset<Ptr>(std::as_const(*element), distance)) {
                // Has to be read before the record is appended. It counts what was in the list
                // already, so the list may hold earlier records or be the one for the opposite
                // offsets too.
                offsetOfEdgePair[edge / 2] = offsets.size();
                offsets.push_back({offset, none, source});
            }
            // The reversed edge gets its own offset to the right, which is the left side of this
            // one.
            if (graph.HasEdge(to, from, *graph.edges[edge ^ 1].geometry)) continue;
            if (const auto opposite = GetEdgeOffset<Ptr>(std::as_const(*element), -distance))
                oppositeOffsets.push_back({opposite, none, source});
        }
    // Opposite offsets have no noted place, so they are never cut, even in a shared list.
    TrimOffsetLinesAtCorners(graph, offsets, offsetOfEdgePair, distance);
}

// The templates are defined in this source file, so types used elsewhere have to be instantiated
// here.
#define QX_PRECISION(T) template qxTPoint2d<T> GetRightNormal(const qx2dGeometry<T>&, bool);
QX_PRECISION(float)
QX_PRECISION(double)
#define QX_RAW_OFFSETS(T, Ptr)                                                                               \
    template Ptr<qx2dGeometry<T>> GetEdgeOffset<Ptr>(const qx2dGeometry<T>&, T);                             \
    template void GetOffsetEdges(const qx2dContourOffsetGraph<T, Ptr>&, qxOffsetRecords<T, Ptr>&,            \
                                 qxOffsetRecords<T, Ptr>&, T);
QX_RAW_OFFSETS(float, misc::qxAutoPointer)
QX_RAW_OFFSETS(double, misc::qxAutoPointer)
QX_RAW_OFFSETS(float, boost::shared_ptr)
QX_RAW_OFFSETS(double, boost::shared_ptr)

} // namespace cadcam
