/*
 * Sorts loose lines and arcs into outlines. Runs that already close exactly are taken out first;
 * PiecesJoiner chains the rest greedily, searching a sorted index of the free ends, and the gaps
 * inside its chains are then closed at their midpoints. A chain grows at both ends until no free
 * end lies within the tolerance or, with directed pieces, until it has closed in the best way.
 * mIsUsed is the shared record that keeps a piece from entering two chains. Chains that stay open
 * are returned too, if they are long enough.
 */
#include "geometry/joining/JoinIntoClosedContours.h"

#include "geometry/contour/qx2dGeometryPolygonizer.h"
#include "geometry/contour/qx2dGeometryTangentCalc.h"
#include "geometry/core/qxScalarMath.h"
#include "geometry/joining/GapMidpoints.h"

#include <algorithm>
#include <limits>
#include <tuple>

namespace cadcam::qx2dContourUtils {
namespace {

constexpr std::uint32_t NotOneOutline = 2179;

// Takes closed runs of elements that meet exactly out of the pieces.
template<class T>
void SeparateClosedRuns(const qx2dContour<T>& pieces, std::vector<qx2dContour<T>>& closed,
                        qx2dContour<T>& rest) {
    if (pieces.GetElements().empty()) return;
    if (pieces.IsClosed()) {
        closed.push_back(pieces);
        return;
    }
    qx2dContour<T> run;
    // A single element, even a full circle, goes to the rest. The empty contour assigned at the
    // end makes the moved-from run usable again.
    const auto finishRun = [&] {
        if (run.GetElements().size() > 1 && run.IsClosed())
            closed.push_back(std::move(run));
        else
            rest.AppendContour(run);
        run = {};
    };
    for (const auto& piece : pieces.GetElements()) {
        if (!run.GetElements().empty() && run.GetEndPoint() != piece->GetStartPoint()) finishRun();
        run.AddGeometry(piece);
    }
    finishRun();
}

template<class T> struct PieceEnd {
    qxTPoint2d<T> point;
    std::size_t piece;
    bool isEnd; // rather than its start
};

// Chains pieces end to end. It turns them round in place.
template<class T> class PiecesJoiner {
public:
    using Piece = misc::qxAutoPointer<qx2dGeometry<T>>;
    using Point = qxTPoint2d<T>;

    // mIsUsed takes its size from mPieces and so must stay declared after it.
    PiecesJoiner(const qx2dContour<T>& pieces, T tolerance, bool areDirected)
        : mPieces(pieces.GetElements().begin(), pieces.GetElements().end()), mTolerance(tolerance),
          mAreDirected(areDirected), mIsUsed(mPieces.size()) {
        BuildEnds();
    }

    // Roughly from left to right and upwards.
    std::vector<qx2dContour<T>> CollectContours() {
        std::vector<qx2dContour<T>> chains;
        // Each piece has one start among the ends, so looking at starts alone still reaches every
        // piece that no earlier chain has used.
        for (const std::size_t index : mUpwards)
            if (const PieceEnd<T>& end = mEnds[index]; !end.isEnd && !mIsUsed[end.piece])
                chains.push_back(BuildContour(end.piece));
        return chains;
    }

private:
    static constexpr T NoDistance = qxTraits<T>::Huge;

    // How well a free end suits an open end of the chain; less is better.
    struct Candidate {
        std::size_t piece = 0;
        bool isEnd = false;
        // Compared from left to right: whether the piece must be turned round, the negated left
        // turn, the distance and the steps in the sorted order. Undirected pieces leave the first
        // two equal, so that distance decides.
        std::tuple<bool, T, T, std::size_t> rank{true, NoDistance, NoDistance, 0};
        T distance = NoDistance;
    };

    void BuildEnds();
    qx2dContour<T> BuildContour(std::size_t firstPiece);
    Candidate FindNearestEnd(const qx2dContour<T>& chain, bool atStart) const;
    bool IsClosedBest(const qx2dContour<T>& chain, const Candidate& next) const;
    static T GetTurn(const qx2dGeometry<T>& from, bool isFromReversed, const qx2dGeometry<T>& to,
                     bool isToReversed);

    std::vector<Piece> mPieces;
    T mTolerance;
    bool mAreDirected;
    std::vector<bool> mIsUsed;
    std::vector<PieceEnd<T>> mEnds; // from left to right
    // The ends fall into columns, about as wide as the tolerance. Within each these indices go upwards, so
    // that many ends above each other don't make the search slow.
    std::vector<std::size_t> mUpwards, mColumnStarts;
};

template<class T> void PiecesJoiner<T>::BuildEnds() {
    for (std::size_t i = 0; i < mPieces.size(); ++i) {
        mEnds.push_back({mPieces[i]->GetStartPoint(), i, false});
        mEnds.push_back({mPieces[i]->GetEndPoint(), i, true});
    }
    // A stable sort survives coordinates that aren't numbers.
    std::stable_sort(mEnds.begin(), mEnds.end(), [](const PieceEnd<T>& a, const PieceEnd<T>& b) {
        return a.point.x < b.point.x || (a.point.x == b.point.x && a.point.y < b.point.y);
    });
    for (std::size_t i = 0; i < mEnds.size(); ++i) {
        // The negated comparison also opens a new column for a coordinate that isn't a number.
        // With tolerance 1, the x values 0, 0.6, 1.2 and 2 give columns starting at the indices 0
        // and 2.
        if (i == 0 || !(mEnds[i].point.x - mEnds[mColumnStarts.back()].point.x <= mTolerance))
            mColumnStarts.push_back(i);
        mUpwards.push_back(i);
    }
    // One more entry past all ends, so that column i reaches from entry i to entry i + 1.
    mColumnStarts.push_back(mEnds.size());
    for (std::size_t i = 1; i < mColumnStarts.size(); ++i)
        std::stable_sort(
            mUpwards.begin() + mColumnStarts[i - 1], mUpwards.begin() + mColumnStarts[i],
            [this](std::size_t a, std::size_t b) { return mEnds[a].point.y < mEnds[b].point.y; });
}

// Goes on at whichever open end has the nearer neighbour. A chain that comes out closed begins where its
// first piece did.
template<class T> qx2dContour<T> PiecesJoiner<T>::BuildContour(std::size_t firstPiece) {
    qx2dContour<T> chain;
    chain.AddGeometry(mPieces[firstPiece]);
    mIsUsed[firstPiece] = true;
    std::size_t prepended = 0;
    T turnedRound = 0;
    for (;;) {
        const Candidate forward = FindNearestEnd(chain, false), backward = FindNearestEnd(chain, true);
        if (std::min(forward.distance, backward.distance) == NoDistance) break;
        if (mAreDirected && IsClosedBest(chain, forward)) break;
        // Eps lets nearly equal distances go forward, so that rounding doesn't decide. A missing
        // neighbour has the distance Huge and loses to a real one.
        const bool isForward = forward.distance - qxTraits<T>::Eps <= backward.distance;
        const Candidate& next = isForward ? forward : backward;
        const Piece& piece = mPieces[next.piece];
        mIsUsed[next.piece] = true;
        // An appended piece has to begin at the joint and a prepended one has to end there. mEnds
        // keeps the old ends of a turned piece, but mIsUsed already excludes both.
        if (next.isEnd == isForward) {
            piece->Reverse();
            turnedRound += piece->GetLength();
        }
        if (isForward) {
            chain.AddGeometry(piece);
        } else {
            chain.EditElements().push_front(piece);
            ++prepended;
        }
    }
    if (SquaredDistance(chain.GetStartPoint(), chain.GetEndPoint()) <= mTolerance * mTolerance) {
        auto& elements = chain.EditElements();
        // Moves the pieces that were put in front to the back: with first piece F and two
        // prepended, B2, B1, F, A becomes F, A, B2, B1.
        elements.splice(elements.end(), elements, elements.begin(), std::next(elements.begin(), prepended));
    }
    // The chain may have begun with a tiny piece that runs against all others.
    if (mAreDirected && 2 * turnedRound > chain.GetLength()) chain.Reverse();
    return chain;
}

template<class T>
auto PiecesJoiner<T>::FindNearestEnd(const qx2dContour<T>& chain, bool atStart) const -> Candidate {
    const Point point = atStart ? chain.GetStartPoint() : chain.GetEndPoint();
    const std::size_t place =
        std::partition_point(mEnds.begin(), mEnds.end(),
                             [&](const PieceEnd<T>& end) {
                                 return end.point.x < point.x ||
                                        (end.point.x == point.x && end.point.y < point.y);
                             }) -
        mEnds.begin();
    Candidate best;
    const auto consider = [&](std::size_t index) {
        const PieceEnd<T>& end = mEnds[index];
        if (mIsUsed[end.piece]) return;
        const T distance = (end.point - point).Length();
        if (!(distance <= mTolerance)) return;
        const bool needsReversal = mAreDirected && end.isEnd != atStart;
        T turn = 0;
        if (mAreDirected)
            turn = atStart ? GetTurn(*mPieces[end.piece], needsReversal, *chain.GetElements().front(), false)
                           : GetTurn(*chain.GetElements().back(), false, *mPieces[end.piece], needsReversal);
        // Of equally good ones, the one nearest in the order from left to right.
        const std::size_t steps = index < place ? 2 * (place - 1 - index) : 2 * (index - place) + 1;
        // Steps count alternately to both sides: with place 5, the indices 4, 5, 3 and 6 give 0,
        // 1, 2 and 3. As they differ, equal distances don't make the result depend on the order of
        // the visits.
        const std::tuple rank(needsReversal, -turn, distance, steps);
        if (best.distance == NoDistance || rank < best.rank) best = {end.piece, end.isEnd, rank, distance};
    };

    // A column is at most one tolerance wide, so one that starts more than two to the left can't
    // come near enough. With tolerance 1 and x = 10, a start at 7.9 reaches only 8.9. The last
    // entry is left out, as mEnds has no element there.
    const auto firstColumn =
        std::partition_point(mColumnStarts.begin(), mColumnStarts.end() - 1, [&](std::size_t start) {
            return point.x - mEnds[start].point.x > 2 * mTolerance;
        });
    for (auto column = firstColumn; column + 1 != mColumnStarts.end(); ++column) {
        if (mEnds[*column].point.x - point.x > mTolerance) break;
        const auto columnEnd = mUpwards.begin() + column[1];
        // Only a band of one tolerance above and below is visited. The true distance is still
        // measured in consider, as the corners of that square lie too far away.
        auto index = std::partition_point(mUpwards.begin() + column[0], columnEnd, [&](std::size_t i) {
            return point.y - mEnds[i].point.y > mTolerance;
        });
        for (; index != columnEnd && mEnds[*index].point.y - point.y <= mTolerance; ++index) consider(*index);
    }
    return best;
}

// Where outlines touch, one that has come back to its start is complete, unless the next piece lies further
// to the left.
template<class T>
bool PiecesJoiner<T>::IsClosedBest(const qx2dContour<T>& chain, const Candidate& next) const {
    // The ends of a very short chain are close even if it has gone round nothing, so it also needs
    // more than twice the tolerance in length.
    if (!(SquaredDistance(chain.GetStartPoint(), chain.GetEndPoint()) <= mTolerance * mTolerance) ||
        chain.GetLength() <= 2 * mTolerance)
        return false;
    const auto& elements = chain.GetElements();
    const T turn = GetTurn(*elements.back(), false, *elements.front(), false);
    // A closing turn of 90 degrees to the left beats a next piece at 30, but not one at 120. A
    // next piece that needs turning round loses, as false sorts before true.
    return next.distance == NoDistance ||
           std::tuple(false, -turn) <= std::tuple(std::get<0>(next.rank), std::get<1>(next.rank));
}

// Counter-clockwise, in degrees. Turning back counts as furthest to the right, as nothing lies between.
template<class T>
T PiecesJoiner<T>::GetTurn(const qx2dGeometry<T>& from, bool isFromReversed, const qx2dGeometry<T>& to,
                           bool isToReversed) {
    constexpr T turnedBack = T(179.999);
    const auto direction = [](const qx2dGeometry<T>& element, bool isReversed, bool atEnd) {
        // A reversed element is left where it began, so its direction is taken at the other
        // parameter and negated.
        const Point along = qx2dGeometryTangentCalc<T>::CalcDirection(element, atEnd != isReversed ? 1 : 0);
        return isReversed ? Point() - along : along;
    };
    const Point before = direction(from, isFromReversed, true), after = direction(to, isToReversed, false);
    const T turn = mathdef::Atan2(Cross(before, after), Dot(before, after)) * qxTraits<T>::RadToDeg;
    return turn > turnedBack ? -180 : turn;
}

} // namespace

template<class T>
std::vector<qx2dContour<T>> JoinIntoClosedContours(const qx2dContour<T>& pieces, T tolerance,
                                                   bool areDirected) {
    std::vector<qx2dContour<T>> joined;
    qx2dContour<T> rest;
    // A copy, because elements are handed on by pointer and the joiner reverses pieces in place.
    SeparateClosedRuns(qx2dContour<T>(pieces), joined, rest);
    const auto chains = PiecesJoiner<T>(rest, tolerance, areDirected).CollectContours();
    // The closed runs in joined skip this step and keep their exact elements.
    auto reconstructed = ReconstructAndDropNegligible(chains, tolerance);
    std::move(reconstructed.begin(), reconstructed.end(), std::back_inserter(joined));
    return joined;
}

template<class T>
misc::qxAutoPointer<qx2dGeometry<T>> PolygonizeAndJoinClosedContours(const qx2dContour<T>& pieces,
                                                                     T chordTolerance, T joinTolerance) {
    misc::qxAutoPointer<qx2dGeometry<T>> polyLine;
    for (const qx2dContour<T>& contour : JoinIntoClosedContours(pieces, joinTolerance)) {
        // Specks no larger than the join tolerance don't count as outlines. Of the others there
        // must be exactly one: a second throws here, none throws after the loop.
        if (!(contour.GetBoundingBox().GetDiagonalLength() > joinTolerance + qxTraits<T>::Eps)) continue;
        if (polyLine) throw qxcadcamException(NotOneOutline);
        polyLine =
            misc::MakeAuto<qx2dPolyLine<T>>(qx2dGeometryPolygonizer<T>::Polygonize(contour, chordTolerance));
    }
    if (!polyLine) throw qxcadcamException(NotOneOutline);
    return polyLine;
}

#define QX_PRECISION(T)                                                                                      \
    template std::vector<qx2dContour<T>> JoinIntoClosedContours(const qx2dContour<T>&, T, bool);             \
    template misc::qxAutoPointer<qx2dGeometry<T>> PolygonizeAndJoinClosedContours(const qx2dContour<T>&, T,  \
                                                                                  T);
QX_PRECISION(float)
QX_PRECISION(double)

} // namespace cadcam::qx2dContourUtils
