#include "geometry/reduction/SimplifyPolyLine.h"

#include "geometry/reduction/ChordWalk.h"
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

} // namespace

template<class T> void SimplifyPolyLine(qx2dPolyLine<T>& polyLine, T tolerance) {
    if (polyLine.GetPoints().size() > 3) polyLine = ReducePolyLineWithChords(polyLine, tolerance);
}

template void SimplifyPolyLine(qx2dPolyLine<float>&, float);
template void SimplifyPolyLine(qx2dPolyLine<double>&, double);

} // namespace cadcam
