/*
 * Cuts all elements at one common set of points and returns the pieces in the order of the
 * elements, each with the index of its source. The cutting is done on a plan in the plane, and
 * each piece of the plan is then turned back into the kind of geometry that was passed in. Before
 * a piece is added, two filters apply: a needless first piece is dropped when the element
 * continues the previous one, and so are repeated short lines. Both depend on what was kept
 * earlier, so the order of the elements matters.
 */
#include "geometry/splitting/qxSplitGeometries.h"

#include "geometry/contour/ArcOrLineVisitors.h"
#include "geometry/contour/NegligibleLength.h"
#include "geometry/core/qxGeometryCopy.h"
#include "geometry/splitting/CalculateSplitPoints.h"
#include "geometry/splitting/SplitGeometryWithPoints.h"

#include <array>
#include <map>

namespace cadcam {
namespace {

using misc::qxAutoPointer;

// The result refers into the element, which has to outlive it.
template<class T> const qx3dLine<T>& GetLine(const qx3dGeometry<T>& element) {
    qx3dArcOrLineVisitor<T> kind;
    element.AcceptVisitor(kind);
    if (!kind.line)
        throw misc::qxException(
            0, u"cadcam::qxSplitGeometries::Get2dGeometry: qxSplitGeometries: Unexpected 3d type");
    return *kind.line;
}

// Everything is cut in the plane: lines of space as they are seen along z.
template<class T>
qxAutoPointer<qx2dGeometry<T>> Get2dGeometry(const qxAutoPointer<qx3dGeometry<T>>& element) {
    const qxTPoint3d<T> start = GetLine<T>(*element).GetStartPoint(),
                        end = GetLine<T>(*element).GetEndPoint();
    return misc::MakeAuto<qx2dLine<T>>(qxTPoint2d<T>(start.x, start.y), qxTPoint2d<T>(end.x, end.y));
}
template<class T> auto Get2dGeometries(const std::vector<qxAutoPointer<qx3dGeometry<T>>>& elements) {
    std::vector<qxAutoPointer<qx2dGeometry<T>>> plan;
    for (const auto& element : elements) plan.push_back(Get2dGeometry(element));
    return plan;
}
// Plane elements are their own plan, so the result is the argument itself. Lines of space take the
// overload above, which is more specialised.
template<class Pointer> const std::vector<Pointer>& Get2dGeometries(const std::vector<Pointer>& elements) {
    return elements;
}

template<class T>
qxTPoint3d<T> InterpolatePointOnLine(const qxTPoint3d<T>& start, const qxTPoint3d<T>& end,
                                     const qxTPoint2d<T>& point) {
    const qxTPoint2d<T> origin(start.x, start.y);
    // From (0, 0, 0) to (10, 0, 20), the point (2.5, 0) has the ratio 0.25 and so the height 5. A
    // line along z would divide by zero here, which is why SplitGeometries first skips negligible
    // elements with equal ends.
    const T ratio = (point - origin).Length() / (qxTPoint2d<T>(end.x, end.y) - origin).Length();
    return {point.x, point.y, (1 - ratio) * start.z + ratio * end.z};
}

// A piece of the plan as a piece of the element that it was cut from.
template<class T>
void GetGeometryFromOriginal(const qxAutoPointer<qx2dGeometry<T>>& piece, const qx2dGeometry<T>&,
                             qxAutoPointer<qx2dGeometry<T>>& result) {
    result = piece;
}
template<class T>
void GetGeometryFromOriginal(const qxAutoPointer<qx2dGeometry<T>>& piece, const qx2dGeometry<T>&,
                             boost::shared_ptr<qx2dGeometry<T>>& result) {
    result = qxGeometryCopy::CopyGeometry2dShared(std::as_const(*piece));
}
template<class T>
void GetGeometryFromOriginal(const qxAutoPointer<qx2dGeometry<T>>& piece, const qx3dGeometry<T>& original,
                             qxAutoPointer<qx3dGeometry<T>>& result) {
    // The original is a line, as Get2dGeometry has thrown for other types. Its ends serve just to
    // find the heights.
    const qxTPoint3d<T> start = original.GetStartPoint(), end = original.GetEndPoint();
    result = misc::MakeAuto<qx3dLine<T>>(InterpolatePointOnLine(start, end, piece->GetStartPoint()),
                                         InterpolatePointOnLine(start, end, piece->GetEndPoint()));
}

// Several elements can leave the same short piece between two points of the set.
template<class T> class qxShortLines {
public:
    // Whether a piece is one too many; if not, it is remembered. A piece is suspicious when the moved points
    // made it longer than its element.
    bool IsRepeatedShortLine(const qx2dGeometry<T>& piece, bool isLonger) {
        qx2dArcOrLineConstVisitor<T> kind;
        piece.AcceptVisitor(kind);
        if (!kind.line) return false;
        const qxTPoint2d<T> start = piece.GetStartPoint(), end = piece.GetEndPoint();
        // The key holds exact coordinates in the line's direction, so the same line backwards has
        // another key.
        std::vector<std::size_t>& equalLines = mPositions[{start.x, start.y, end.x, end.y}];
        for (const std::size_t i : equalLines)
            if ((isLonger || mLines[i].isLonger) && !IsFollowedByReversedLine(i)) return true;
        equalLines.push_back(mLines.size());
        mLines.push_back({start, end, isLonger});
        return false;
    }

private:
    struct ShortLine {
        qxTPoint2d<T> start, end;
        bool isLonger;
    };

    // After A to B and B to A were remembered in turn, a further A to B isn't a repeat of the
    // first.
    bool IsFollowedByReversedLine(std::size_t i) const {
        return i + 1 < mLines.size() && mLines[i + 1].start == mLines[i].end &&
               mLines[i + 1].end == mLines[i].start;
    }

    std::vector<ShortLine> mLines;
    std::map<std::array<T, 4>, std::vector<std::size_t>> mPositions;
};

// The first piece goes when the second one joins what was cut before.
template<class Pointer>
bool IsFirstPieceNeedless(const std::vector<qxSplitPiece<Pointer>>& previous,
                          const std::vector<Pointer>& pieces) {
    // With the last piece ending in B and new pieces A to B and B to C, the result can go on from
    // B without the first one.
    if (pieces.size() < 2 || previous.empty()) return false;
    const auto& last = previous.back().geometry->GetEndPoint();
    return last != pieces[0]->GetStartPoint() && last == pieces[1]->GetStartPoint();
}

} // namespace

template<class Pointer>
std::vector<qxSplitPiece<Pointer>>
qxSplitGeometries::SplitGeometries(const std::vector<Pointer>& elements, Scalar<Pointer> tolerance,
                                   std::vector<qxTPoint2d<Scalar<Pointer>>>* points) {
    using T = Scalar<Pointer>;
    // For lines of space the reference keeps the returned vector alive; for plane elements it is
    // the argument itself.
    const auto& plan = Get2dGeometries(elements);
    const qxUniquePointsSet<T> splitPoints = CalculateSplitPoints(plan, tolerance);
    if (points) *points = splitPoints.GetPoints();

    std::vector<qxSplitPiece<Pointer>> result;
    qxShortLines<T> shortLines;
    for (std::size_t i = 0; i < elements.size(); ++i) {
        const qx2dGeometry<T>& element = *plan[i];
        // Both tests are needed: a full circle has equal ends too, and a tiny line with distinct
        // ends can still join its neighbours.
        if (IsGeometryLengthNegligible(element, tolerance) &&
            element.GetStartPoint() == element.GetEndPoint())
            continue;
        const auto split = SplitGeometryWithPoints(element, splitPoints, tolerance);
        std::vector<Pointer> pieces(split.pieces.size());
        for (std::size_t k = 0; k < pieces.size(); ++k)
            GetGeometryFromOriginal(split.pieces[k], std::as_const(*elements[i]), pieces[k]);

        // Only an element that goes on where the last one ended can do without its first piece.
        const bool dropsFirst = split.shortFirstPiece && IsFirstPieceNeedless(result, pieces) &&
                                splitPoints.Find(plan[result.back().sourceIndex]->GetEndPoint()) ==
                                    splitPoints.Find(element.GetStartPoint());
        // Starts at 1 when the first piece goes. Above, result.back() is read just when there is a
        // previous piece, because IsFirstPieceNeedless comes before it in the condition.
        for (std::size_t k = dropsFirst; k < pieces.size(); ++k) {
            // Lengths are compared in the element's own geometry, with the heights for lines of
            // space, while repeats are looked up in the plan. With a tolerance of 0.01, pieces
            // longer than 0.02 are added without a lookup.
            const T length = pieces[k]->GetLength();
            if (length <= 2 * tolerance &&
                shortLines.IsRepeatedShortLine(*split.pieces[k], length > elements[i]->GetLength()))
                continue;
            result.push_back({pieces[k], i});
        }
    }
    return result;
}

#define QX_SPLIT_GEOMETRIES(T, Pointer)                                                                      \
    template std::vector<qxSplitPiece<Pointer>> qxSplitGeometries::SplitGeometries(                          \
        const std::vector<Pointer>&, T, std::vector<qxTPoint2d<T>>*);
#define QX_SPLIT_ALL_GEOMETRIES(T)                                                                           \
    QX_SPLIT_GEOMETRIES(T, misc::qxAutoPointer<qx2dGeometry<T>>)                                             \
    QX_SPLIT_GEOMETRIES(T, boost::shared_ptr<qx2dGeometry<T>>)                                               \
    QX_SPLIT_GEOMETRIES(T, misc::qxAutoPointer<qx3dGeometry<T>>)
QX_SPLIT_ALL_GEOMETRIES(float)
QX_SPLIT_ALL_GEOMETRIES(double)

} // namespace cadcam
