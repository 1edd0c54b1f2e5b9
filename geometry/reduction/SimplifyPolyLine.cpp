/*
 * Replaces a polyline by a simpler one, by sectors if possible and by chords between given points
 * otherwise. The sector way may move points and can end without a result; the chord way picks
 * given points and stops at those that MarkSpikes keeps.
 */
#include "geometry/reduction/SimplifyPolyLine.h"

#include "geometry/reduction/ChordWalk.h"
#include "geometry/reduction/ReducePolyLineWithSectors.h"
#include "geometry/reduction/SpikeMarks.h"

namespace cadcam {
namespace {

template<class T> qx2dPolyLine<T> ReducePolyLineWithChords(const qx2dPolyLine<T>& polyLine, T tolerance) {
    const auto& points = polyLine.GetPoints();
    const std::vector<bool> isKept = MarkSpikes(polyLine, tolerance).isKept;
    ChordWalk<qxTPoint2d<T>> walk(points, tolerance + qxTraits<T>::Eps);
    qx2dPolyLine<T> reduced;
    for (std::size_t i = 0, nextKept = 0, last = points.size() - 1; i != last;) {
        reduced.AddPointIfDistinct(points[i]);
        // nextKept is the limit for the next chord. With kept points 0, 4 and 9, the walk from 0
        // may go to 4 at most, and only on arrival there does the limit move to 9.
        if (i == nextKept) do
                ++nextKept;
            while (nextKept < last && !isKept[nextKept]);
        i = walk.FindEnd(i, nextKept);
    }
    if (!polyLine.IsClosed())
        reduced.AddPointIfDistinct(points.back());
    else if (reduced.GetPoints().size() > 1)
        reduced.Close();
    return reduced;
}

// With the middle of every segment.
template<class T> qx2dPolyLine<T> AddMiddlePoints(const qx2dPolyLine<T>& polyLine) {
    const auto& points = polyLine.GetPoints();
    qx2dPolyLine<T> dense({points.front()});
    for (std::size_t i = 1; i < points.size(); ++i) {
        dense.AddPointIfDistinct(points[i - 1] + (points[i] - points[i - 1]) / T(2));
        dense.AddPointIfDistinct(points[i]);
    }
    return dense;
}

} // namespace

template<class T> void SimplifyPolyLine(qx2dPolyLine<T>& polyLine, T tolerance) {
    if (polyLine.GetPoints().size() < 4) return;
    constexpr double leastToMovePoints = 1e-9;
    misc::qxAutoPointer<qx2dPolyLine<T>> reduced;
    // Middle points let the sector way judge the segments between their ends as well; (0, 0) to
    // (4, 0) adds (2, 0). The fallback takes the polyline without them.
    if (double(tolerance) > leastToMovePoints)
        reduced = ReducePolyLineWithSectors(AddMiddlePoints(polyLine), tolerance);
    polyLine = reduced ? *reduced : ReducePolyLineWithChords(polyLine, tolerance);
}

template void SimplifyPolyLine(qx2dPolyLine<float>&, float);
template void SimplifyPolyLine(qx2dPolyLine<double>&, double);

} // namespace cadcam
