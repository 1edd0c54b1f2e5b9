#include "geometry/utilities/qxSegmentEnvelope.h"

#include <algorithm>
#include <vector>

namespace cadcam {

namespace {

template<class T> using Segment = qxEnvelopeSegment<T>;

template<class T> Segment<T> MakeGap(T x0, T x1) {
    return {x0, Segment<T>::GapHeight, x1, Segment<T>::GapHeight, 0, -1};
}

// Where a segment runs above a piece, within the range that they share.
template<class T> std::pair<T, T> FindHigherRange(const Segment<T>& segment, const Segment<T>& piece) {
    const T from = std::max(piece.x0, segment.x0), to = std::min(piece.x1, segment.x1);
    if (piece.IsGap()) return {from, to};
    const T atStart = segment.GetHeight(from) - piece.GetHeight(from);
    const T atEnd = segment.GetHeight(to) - piece.GetHeight(to);
    if (atStart <= 0 && atEnd <= 0) return {to, to};
    if (atStart >= 0 && atEnd >= 0) return {from, to};
    const T crossing = std::clamp(from + (to - from) * atStart / (atStart - atEnd), from, to);
    return atStart > 0 ? std::pair(from, crossing) : std::pair(crossing, to);
}

} // namespace

template<class T> void qxSegmentEnvelope<T>::AddSegment(T x0, T y0, T x1, T y1, std::int64_t index) {
    if (x0 == x1) return;
    if (x0 > x1) {
        std::swap(x0, x1);
        std::swap(y0, y1);
    }
    const Segment<T> added{x0, y0, x1, y1, (y1 - y0) / (x1 - x0), index};
    if (mPieces.empty()) mMin = mMax = x0;
    const T oldMin = mMin;
    if (x0 < mMin) mPieces.emplace(mMin, MakeGap(x0, mMin));
    if (x1 > mMax) mPieces.emplace(x1, MakeGap(mMax, x1));
    mMin = std::min(mMin, x0);
    mMax = std::max(mMax, x1);

    std::vector<Segment<T>> pieces;
    bool endsWithAdded = false; // whose next stretch goes on in the same piece
    const auto append = [&](const Segment<T>& source, T from, T to) {
        if (from >= to) return;
        const bool isAdded = &source == &added;
        if (!isAdded || !endsWithAdded) {
            pieces.push_back(source);
            pieces.back().MoveStart(from);
        }
        pieces.back().x1 = to;
        pieces.back().y1 = source.GetHeight(to);
        endsWithAdded = isAdded;
    };
    const auto first = mPieces.upper_bound(x0);
    auto last = first;
    for (; last != mPieces.end() && last->second.x0 < x1; ++last) {
        const Segment<T>& piece = last->second;
        if (piece.x0 == oldMin) endsWithAdded = false;
        const auto [from, to] = FindHigherRange(added, piece);
        append(piece, piece.x0, from);
        append(added, from, to);
        append(piece, to, piece.x1);
    }
    mPieces.erase(first, last);
    for (const auto& piece : pieces) mPieces.emplace(piece.x1, piece);
}

template class qxSegmentEnvelope<float>;
template class qxSegmentEnvelope<double>;

} // namespace cadcam
