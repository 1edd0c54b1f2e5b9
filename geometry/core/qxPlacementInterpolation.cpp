/*
 * Blends two placements column by column and rebuilds a right-angled frame at each step, and
 * separately rates how fast such a blend turns at its midpoint. The two functions share no state,
 * but the second describes the motion that the first produces.
 */
#include "geometry/core/qxPlacementInterpolation.h"

#include "geometry/core/MatrixColumns.h"

#include <algorithm>
#include <cmath>

namespace cadcam {
template<class T>
std::vector<qxMatrix<T, 4, 4>> InterpolateMatrices(const qxMatrix<T, 4, 4>& start,
                                                   const qxMatrix<T, 4, 4>& end, std::uint32_t steps) {
    constexpr double parallel = 1e-4; // radians
    std::vector<qxMatrix<T, 4, 4>> placements;
    placements.reserve(std::size_t(steps) + 1);
    // The counter is wider than steps, because a 32-bit one would wrap at the largest value and
    // never end the loop.
    for (std::uint64_t i = 0; i <= steps; ++i) {
        const T t = T(i) / T(steps);
        const auto blend = [&](int column) {
            const qxTPoint3d<T> from = GetColumn(start, column);
            return from + (GetColumn(end, column) - from) * t;
        };
        qxTPoint3d<T> y = blend(1), z = blend(2);
        if (y.IsZero() || z.IsZero()) continue;
        y.Normalize();
        z.Normalize();
        // Both are unit vectors, so the length of x is the sine of the angle between them, which
        // for small angles is the angle in radians. As x is derived, scale is dropped and a
        // mirrored placement comes out right-handed.
        qxTPoint3d<T> x = Cross(y, z);
        // Halfway through half a turn both lie along its axis, and nothing tells how the object stands.
        if (i > 0 && i < steps && x.Length() < parallel) continue;
        x.Normalize();
        qxMatrix<T, 4, 4>& placement = placements.emplace_back();
        SetColumn(placement, 0, x);
        SetColumn(placement, 1, Cross(z, x)); // the blended one can lean, which would distort the object
        SetColumn(placement, 2, z);
        SetColumn(placement, 3, blend(3));
    }
    return placements;
}

template<class T> double GetFastestTurn(const qxMatrix<T, 4, 4>& start, const qxMatrix<T, 4, 4>& end) {
    double product = 0, squaresOfStart = 0, squaresOfEnd = 0;
    for (int i = 0; i < 3; ++i)
        for (int j = 0; j < 3; ++j) {
            product += double(start(i, j)) * end(i, j);
            squaresOfStart += double(start(i, j)) * start(i, j);
            squaresOfEnd += double(end(i, j)) * end(i, j);
        }
    // The summed products are the trace of the transposed start times end. With uniform scales a
    // and b the root is 3ab, so the scales cancel.
    const double trace =
        3 * product / std::sqrt(squaresOfStart * squaresOfEnd); // of the turn between the two
    // The trace of a rotation is 1 + 2 cos; rounding can push the cosine just past 1.
    const double cosine = std::clamp((trace - 1) / 2, -1.0, 1.0);
    // This is 2 tan(angle / 2): a quarter turn gives 2 instead of 1.57, and half a turn gives
    // infinity.
    return 2 * std::sqrt((1 - cosine) / (1 + cosine));
}

template std::vector<qxMatrix<float, 4, 4>> InterpolateMatrices(const qxMatrix<float, 4, 4>&,
                                                                const qxMatrix<float, 4, 4>&, std::uint32_t);
template std::vector<qxMatrix<double, 4, 4>>
InterpolateMatrices(const qxMatrix<double, 4, 4>&, const qxMatrix<double, 4, 4>&, std::uint32_t);
template double GetFastestTurn(const qxMatrix<float, 4, 4>&, const qxMatrix<float, 4, 4>&);
template double GetFastestTurn(const qxMatrix<double, 4, 4>&, const qxMatrix<double, 4, 4>&);

} // namespace cadcam
