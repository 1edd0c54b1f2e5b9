/*
 * Decides whether contours or polylines meet themselves or each other where they shouldn't. The
 * outlines are broken into pieces that remember their place, since neighbours may share a joint
 * while other pairs may not touch. CheckSet validates the pieces and then compares all pairs in a
 * small set, sweeps over a large set of lines, or searches a tree of boxes if arcs are present.
 * Pairs and tree both leave the verdict to DoMeet.
 */
#include "geometry/contour/qx2dSelfIntersectionChecker.h"

#include "geometry/contour/IntersectionQueries.h"
#include "geometry/contour/LineSweep.h"
#include "geometry/contour/PolyLineIntersections.h"
#include "geometry/contour/qxBoundingBoxesTree.h"
#include "geometry/contour/qxScaleCalculator.h"
#include "geometry/core/qxGeometryUtils.h"

namespace cadcam {
namespace {

// Where an element stands among those of its outline.
template<class T> struct Piece {
    // Not owned: it points into the caller's contour or into Pieces::lines, and both must outlive
    // the piece.
    const qx2dGeometry<T>* geometry;
    // A rectangle of four lines has the indices 0 to 3, and last is 3 in each of them.
    std::size_t outline, index, last;
    bool isClosed, isNearlyClosed;

    const qx2dBoundingBox<T>& GetBoundingBox() const { return geometry->GetBoundingBox(); }
};

// A copy would still point at the lines of the original, so the object is built in place and
// passed by reference.
template<class T> struct Pieces {
    std::vector<Piece<T>> all;
    std::vector<qx2dLine<T>> lines; // of polylines

    explicit Pieces(const std::vector<qx2dContour<T>>& contours) {
        for (std::size_t i = 0; i < contours.size(); ++i) {
            const auto& elements = contours[i].GetElements();
            if (elements.empty()) continue;
            const bool isClosed = contours[i].IsClosed(), // looks at every element
                isNearlyClosed = SquaredDistance(contours[i].GetStartPoint(), contours[i].GetEndPoint()) <=
                                 qxTraits<T>::Eps2;
            std::size_t index = 0;
            for (const auto& element : elements)
                all.push_back({&*element, i, index++, elements.size() - 1, isClosed, isNearlyClosed});
        }
    }
    explicit Pieces(const std::vector<qx2dPolyLine<T>>& polyLines) {
        std::size_t count = 0;
        for (const auto& polyLine : polyLines) count += polyLine.GetPoints().size();
        // Growing the vector would move the lines and leave the pointers dangling. Each polyline
        // with points has one line fewer than points, so this count is always enough.
        lines.reserve(count); // the pieces point at them
        for (std::size_t i = 0; i < polyLines.size(); ++i) {
            const auto& points = polyLines[i].GetPoints();
            const bool isClosed = points.size() > 1 && points.front() == points.back();
            for (std::size_t k = 1; k < points.size(); ++k) {
                lines.emplace_back(points[k - 1], points[k]);
                // Five points give four lines, so the last index is 5 - 2 = 3. The loop runs only
                // from two points on, so the subtraction can't wrap round.
                all.push_back({&lines.back(), i, k - 1, points.size() - 2, isClosed, isClosed});
            }
        }
    }
};

// The first comes before the second.
template<class T> bool DoMeet(const Piece<T>& a, const Piece<T>& b) {
    if (a.outline == b.outline) {
        // In a closed outline the first and last pieces are neighbours too, although their indices
        // lie far apart.
        const bool isRoundTheEnd = a.index == 0 && b.index == a.last;
        if (b.index == a.index + 1 || (isRoundTheEnd && a.isClosed))
            return qx2dSelfIntersectionChecker::DoNeighboursIntersect(*a.geometry, *b.geometry);
        // The ends lie within Eps of each other without the outline counting as closed. This pair
        // is then left out, or the narrow gap could be reported as an intersection.
        if (isRoundTheEnd && a.isNearlyClosed) return false;
    }
    return DoGeometriesIntersect(*a.geometry, *b.geometry);
}

template<class T> using ConstPointer = const T*;
template<class T> using PiecesTree = qxBoundingBoxesTree<Piece<T>, ConstPointer, qxBBoxTreeConstContainer>;

template<class T> class MeetingSearch : public PiecesTree<T>::qxBoundingBoxTreeTraverserFunctor {
public:
    // The box is a little larger, as elements that miss each other by rounding meet too.
    explicit MeetingSearch(const Piece<T>& piece) : mPiece(piece), mBox(piece.GetBoundingBox()) {
        // Rounding errors grow with the scale of the piece, and so does the margin. The added 1
        // keeps it from vanishing for a scale near zero.
        mBox.Inflate((qxScaleCalculator::Calculate(*piece.geometry) + 1) * qxTraits<T>::Eps);
    }
    void Process(const Piece<T>& other) override {
        // The pieces lie in one vector, so comparing addresses gives the order DoMeet needs. It
        // also tests each pair once and never a piece with itself.
        mFound = mFound || (&mPiece < &other && DoMeet(mPiece, other));
    }
    const qx2dBoundingBox<T>& GetBox() const override { return mBox; }
    // Ends the traversal early, and also serves as the result of the search.
    bool IsDone() const override { return mFound; }

private:
    const Piece<T>& mPiece;
    qx2dBoundingBox<T> mBox;
    bool mFound = false;
};

// Used only for its refusal: arcs and lines pass without effect, and other elements, such as
// nested contours, throw.
template<class T> class qx2dContourCheckGeometriesTypeVisitor : public qx2dTraits<T>::Visitor {
public:
    qx2dContourCheckGeometriesTypeVisitor()
        : qx2dTraits<T>::Visitor([] {
              throw misc::qxException(0,
                                      "qx2dSelfIntersectionChecker: Unsupported contour. Only Arc and Line "
                                      "geometries are supported.");
          }) {}
    using qx2dTraits<T>::Visitor::Visit;
    void Visit(const qx2dArc<T>&) override {}
    void Visit(const qx2dLine<T>&) override {}
};

template<class T> void Validate(const std::vector<Piece<T>>& pieces) {
    constexpr double largestRatio = 1e12;
    // A lone piece has nothing to be compared with, so its length isn't checked.
    if (pieces.size() > 1) {
        T shortest = qxTraits<T>::Huge, longest = 0;
        bool areNumbers = true;
        for (const Piece<T>& piece : pieces) {
            const T length = piece.geometry->GetLength();
            // std::min and std::max would pass over a NaN in second place without a trace, hence
            // the separate flag.
            areNumbers &= std::isfinite(length);
            shortest = std::min(shortest, length);
            longest = std::max(longest, length);
        }
        // Lengths of 1e-7 and 1e6 have the ratio 1e13 and are refused. Zero is tested first, so
        // the division never sees it.
        if (!areNumbers || shortest == 0 || double(longest / shortest) > largestRatio)
            throw misc::qxException(0, "cadcam::ValidateGeometriesLengths: qx2dSelfIntersectionChecker: "
                                       "Unsupported contour or polyline. There are too big and too small "
                                       "geometries together.");
    }
    qx2dContourCheckGeometriesTypeVisitor<T> visitor;
    for (const Piece<T>& piece : pieces) piece.geometry->AcceptVisitor(visitor);
}

template<class Outline> using ScalarOf = typename Outline::Scalar;

} // namespace

// Neighbours may meet at their common joint, so a meeting counts only if it lies inside at least
// one of them or if they overlap.
template<class T>
bool qx2dSelfIntersectionChecker::DoNeighboursIntersect(const qx2dGeometry<T>& a, const qx2dGeometry<T>& b) {
    constexpr std::size_t recordsOfOverlap = 4;
    const T lengthA = a.GetLength(), lengthB = b.GetLength();
    // Also keeps the divisions by the lengths below from dividing by zero.
    if (lengthA == 0 || lengthB == 0) return false;
    const auto records = CalculateIntersections(a, b);
    if (records.empty()) return false;
    // This many records count as an overlap, whatever their parameters are.
    if (records.size() >= recordsOfOverlap) return true;
    const T tolerance =
        std::max(qxScaleCalculator::Calculate(a), qxScaleCalculator::Calculate(b)) * qxTraits<T>::Eps;
    // The tolerance is a length, and dividing by the element's length turns it into a parameter.
    // With tolerance 0.001 and length 10 a parameter must lie between 0.0001 and 0.9999 to be
    // inside.
    const auto isInner = [tolerance](T parameter, T length) {
        return parameter - tolerance / length > 0 && 1 - tolerance / length > parameter;
    };
    // One inner parameter is enough: an end of one piece that touches the middle of the other is
    // an intersection, while the joint is an end on both.
    return std::any_of(records.begin(), records.end(), [&](const qx2dIntersectionRecord<T>& record) {
        return isInner(record.paramOnFirst, lengthA) || isInner(record.paramOnSecond, lengthB);
    });
}

template<class Outline>
bool qx2dSelfIntersectionChecker::HasSelfIntersectionsByPairs(const std::vector<Outline>& outlines) {
    const Pieces<ScalarOf<Outline>> pieces(outlines);
    for (auto a = pieces.all.begin(); a != pieces.all.end(); ++a)
        for (auto b = a + 1; b != pieces.all.end(); ++b)
            if (DoMeet(*a, *b)) return true;
    return false;
}

template<class Outline>
bool qx2dSelfIntersectionChecker::HasSelfIntersectionsByTree(const std::vector<Outline>& outlines) {
    using T = ScalarOf<Outline>;
    const Pieces<T> pieces(outlines);
    typename PiecesTree<T>::Elements elements;
    for (const Piece<T>& piece : pieces.all) elements.push_back(&piece);
    // The tree holds pointers into the vector of pieces, which is const here and so can't move
    // them.
    const PiecesTree<T> tree(elements);
    // Each piece searches with its own box, and the first one that finds a partner ends the whole
    // check.
    return std::any_of(pieces.all.begin(), pieces.all.end(), [&tree](const Piece<T>& piece) {
        MeetingSearch<T> search(piece);
        tree.Traverse(PiecesTree<T>::Root, search);
        return search.IsDone();
    });
}

template<class Outline> bool qx2dSelfIntersectionChecker::CheckSet(const std::vector<Outline>& outlines) {
    constexpr std::size_t fewestForSearch = 55;
    using T = ScalarOf<Outline>;
    const Pieces<T> pieces(outlines);
    Validate(pieces.all);
    // At most 54 pieces come this way, which makes no more than 54 * 53 / 2 = 1431 pairs.
    if (pieces.all.size() < fewestForSearch) return HasSelfIntersectionsByPairs(outlines);
    std::vector<qx2dLine<T>> lines;
    // After Validate only arcs and lines are left, so whatever isn't an arc can be rebuilt from
    // its two ends. A single arc makes the counts differ and sends the set to the tree.
    for (const Piece<T>& piece : pieces.all)
        if (!qxGeometryUtils::IsArc(*piece.geometry))
            lines.emplace_back(piece.geometry->GetStartPoint(), piece.geometry->GetEndPoint());
    return lines.size() == pieces.all.size() ? DoLinesMeetBySweep(std::move(lines))
                                             : HasSelfIntersectionsByTree(outlines);
}

template<class T>
bool qx2dSelfIntersectionChecker::HasSelfIntersections(const std::vector<qx2dPolyLine<T>>& polyLines) {
    // A polyline A, B, A covers its only segment twice. It is caught before CheckSet, so the
    // answer is true even where the lengths would have been refused.
    const auto runsBack = [](const qx2dPolyLine<T>& polyLine) {
        const auto& points = polyLine.GetPoints();
        return points.size() == 3 && points.front() == points.back();
    };
    return std::any_of(polyLines.begin(), polyLines.end(), runsBack) || CheckSet(polyLines);
}

QX_SELF_INTERSECTIONS(, float)
QX_SELF_INTERSECTIONS(, double)

} // namespace cadcam
