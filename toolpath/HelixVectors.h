#pragma once
#include "geometry/core/geoDef/qxTHelix.h"
#include "geometry/core/qxTPoint.h"

// Between the points of moves and the vectors of helixes.
namespace cadcam {

inline qxTPoint3d<double> ToPoint(const mathdef::qxTVector3<double>& v) {
    return {v[0], v[1], v[2]};
}
inline mathdef::qxTVector3<double> ToVector(const qxTPoint3d<double>& p) {
    return {p.x, p.y, p.z};
}

// The frame that a helix winds in, about the third axis.
struct qxHelixFrame {
    qxTPoint3d<double> origin, i, j, k;

    template<class Helix> explicit qxHelixFrame(const Helix& helix) {
        geoDef::qxTCSijkGetter<double> axes;
        std::as_const(*helix.GetCoordSystem()).Accept(axes);
        origin = ToPoint(axes.origin);
        i = ToPoint(axes.i);
        j = ToPoint(axes.j);
        k = ToPoint(axes.k);
    }
};

} // namespace cadcam
