#include "geometry/mesh/qxOrientedBoxCalculator.h"

#include "geometry/core/qxScalarMath.h"

#include <algorithm>

namespace cadcam {

template<class T>
qxOrientedRectangle2d<T> qxOrientedBoxCalculator<T>::GetMinimalRectangle(int a, int b, const Points& points) {
    mProjected.clear();
    for (const qxTPoint3d<T>& p : points) mProjected.push_back({p.Data()[a], p.Data()[b]});
    qxHull2dUtils<T>::ComputeConvexHull(mProjected, mHull);
    qxHull2dUtils<T>::RemoveNearDuplicates(mHull.upper);
    qxHull2dUtils<T>::RemoveNearDuplicates(mHull.lower);
    return qxHull2dUtils<T>::ComputeMinimalAreaRectangle(mHull);
}

template<class T>
qxMatrix<T, 4, 4> qxOrientedBoxCalculator<T>::GetAxisRotation(int a, int b, int axis, const Points& points) {
    constexpr double smallestArea = 1e-6;
    const qxOrientedRectangle2d<T> rectangle = GetMinimalRectangle(a, b, points);
    Matrix rotation;
    if (double(rectangle.GetArea()) < smallestArea) return rotation;
    // rounding may leave a unit vector a little too long
    const T cosine = std::clamp(rectangle.v.y, T(-1), T(1));
    const T angle = std::acos(cosine) * (rectangle.v.x < 0 ? -1 : 1), sine = T(mathdef::Sin(angle));
    const int i = (axis + 1) % 3, j = (axis + 2) % 3;
    rotation(i, i) = rotation(j, j) = cosine;
    rotation(i, j) = -sine;
    rotation(j, i) = sine;
    return rotation;
}

template<class T> T qxOrientedBoxCalculator<T>::GetBoxVolume(const Points& points) {
    qx3dBoundingBox<T> box;
    for (const qxTPoint3d<T>& p : points) box.Add(p);
    return (box.max.y - box.min.y) * (box.max.x - box.min.x) * (box.max.z - box.min.z);
}

// Lays the largest triangle flat: of a box that stands askew about all axes it is half a face.
template<class T>
qxMatrix<T, 4, 4> qxOrientedBoxCalculator<T>::LayLargestTriangleFlat(const qxTMesh<T>& mesh) {
    const Points& points = mesh.GetPoints();
    qxTPoint3d<T> largest(0, 0, 0);
    for (const auto& triangle : mesh.GetTriangles()) {
        const qxTPoint3d<T>& a = points[triangle.point[0]];
        const qxTPoint3d<T> normal = Cross(points[triangle.point[1]] - a, points[triangle.point[2]] - a);
        if (normal.Length2() > largest.Length2()) largest = normal;
    }
    if (!(largest.Length2() > 0)) return Matrix();
    return Matrix::CreateRotationBetweenVectors({0, 0, 1}, largest.GetNormalized(), {0, 0, 0});
}

// A box stays the same when its axes change places or point the other way. Of all these rotations, the one
// that turns least keeps length, width and height what they were.
template<class T> qxMatrix<T, 4, 4> qxOrientedBoxCalculator<T>::TurnLeast(const Matrix& rotation) {
    Matrix least;
    T greatestTrace = -qxTraits<T>::Huge;
    int rows[3] = {0, 1, 2};
    do {
        const bool isOdd = (rows[1] - rows[0]) * (rows[2] - rows[0]) * (rows[2] - rows[1]) < 0;
        for (const auto& [x, y] : {std::pair(1, 1), std::pair(1, -1), std::pair(-1, 1), std::pair(-1, -1)}) {
            const int signs[3] = {x, y, isOdd ? -x * y : x * y}; // anything else would mirror
            Matrix turn;
            for (int row = 0; row < 3; ++row)
                for (int column = 0; column < 3; ++column)
                    turn(row, column) = T(signs[row]) * rotation(rows[row], column);
            const T trace = turn(0, 0) + turn(1, 1) + turn(2, 2);
            if (!(trace > greatestTrace)) continue;
            greatestTrace = trace;
            least = turn;
        }
    } while (std::next_permutation(rows, rows + 3));
    return least;
}

// Each round starts from the best rotation so far.
template<class T> qxMatrix<T, 4, 4> qxOrientedBoxCalculator<T>::GetRotation(const qxTMesh<T>& mesh) {
    constexpr int mostRounds = 6;
    constexpr T worthwhile = T(0.999);
    const T volume = mesh.GetBoundingBox().GetVolume();
    Points points = mesh.GetPoints();
    Matrix rotation;
    T smallest = volume;
    const auto turn = [&points](const Matrix& m) {
        for (qxTPoint3d<T>& p : points) p.Transform(m, false);
    };
    const Matrix flat = LayLargestTriangleFlat(mesh);
    turn(flat);
    const Matrix straight = GetAxisRotation(0, 1, 2, points);
    turn(straight);
    if (const T turned = GetBoxVolume(points); turned < smallest) {
        smallest = turned;
        rotation = straight * flat;
    } else
        points = mesh.GetPoints();
    for (int round = 0; round < mostRounds; ++round) {
        const T before = smallest;
        const Matrix next = FindBetterRotation(points, smallest);
        if (!(smallest < before)) break;
        rotation = next * rotation;
        if (smallest > worthwhile * before) break;
        turn(next);
    }
    return smallest <= T(1 - double(mMinimalReduction)) * volume ? TurnLeast(rotation) : Matrix();
}

// Turned straight about one axis after the other, in both orders of the last two.
template<class T>
qxMatrix<T, 4, 4> qxOrientedBoxCalculator<T>::FindBetterRotation(const Points& points, T& smallest) {
    Matrix best;
    const auto tryRotation = [&](const Matrix& rotation, Points& turned) {
        turned = points;
        for (qxTPoint3d<T>& p : turned) p.Transform(rotation, false);
        const T volume = GetBoxVolume(turned);
        if (!(volume < smallest)) return;
        smallest = volume;
        best = rotation;
    };
    const auto straighten = [this](int axis, const Points& turned) {
        return GetAxisRotation((axis + 1) % 3, (axis + 2) % 3, axis, turned);
    };
    const auto isIdentity = [](const Matrix& m) {
        constexpr T tolerance = T(1e-5);
        const Matrix identity;
        for (std::size_t i = 0; i < 16; ++i)
            if (!(std::abs(m[i] - identity[i]) <= tolerance)) return false;
        return true;
    };
    Points first, next;
    for (int i = 0; i < 3; ++i) {
        const int j = (i + 1) % 3, k = (i + 2) % 3;
        const Matrix aboutFirst = straighten(i, points);
        tryRotation(aboutFirst, first);
        for (const auto& [second, third] : {std::pair(j, k), std::pair(k, j)}) {
            const Matrix aboutSecond = straighten(second, first) * aboutFirst;
            tryRotation(aboutSecond, next);
            tryRotation(straighten(third, next) * aboutSecond, next);
            if (second == j && isIdentity(best)) return best;
        }
    }
    return best;
}

template class qxOrientedBoxCalculator<float>;
template class qxOrientedBoxCalculator<double>;

} // namespace cadcam
