/*
 * Computes determinants and inverses by cofactor expansion, splits a 4x4 placement into its parts
 * and compares placements within a tolerance. GetInverse in the header lands in InvertMatrix here,
 * which builds on the Determinant overloads and Minor. The templates are compiled here for float
 * and double only, at the end of the file, because an explicit instantiation of a struct emits
 * just the members already defined at that point; the .inl files therefore have to stay above it.
 */
#include "geometry/core/qxMatrix.h"

#include "geometry/core/qxScalarMath.h"
#include "geometry/core/qxTVector.h"
#include "geometry/core/qxVectorAngles.h"

#include <algorithm>
#include <cmath>

namespace cadcam {
namespace {

template<class T, int N> qxMatrix<T, N - 1, N - 1> Minor(const qxMatrix<T, N, N>& a, int row, int column) {
    qxMatrix<T, N - 1, N - 1> minor;
    // Adding the comparison skips the removed line: with row 1 of a 4x4 matrix, r = 0, 1, 2 reads
    // rows 0, 2, 3.
    for (int r = 0; r < N - 1; ++r)
        for (int c = 0; c < N - 1; ++c) minor(r, c) = a(r + (r >= row), c + (c >= column));
    return minor;
}

template<class T> T Determinant(const qxMatrix<T, 2, 2>& a) {
    return a(0, 0) * a(1, 1) - a(0, 1) * a(1, 0);
}

// The three falling diagonals count positive and the three rising ones negative.
template<class T> T Determinant(const qxMatrix<T, 3, 3>& a) {
    return a(0, 0) * a(1, 1) * a(2, 2) + a(0, 1) * a(1, 2) * a(2, 0) + a(0, 2) * a(1, 0) * a(2, 1) -
           a(0, 2) * a(1, 1) * a(2, 0) - a(0, 0) * a(1, 2) * a(2, 1) - a(0, 1) * a(1, 0) * a(2, 2);
}

// Expands along the first row with signs +, -, +, -; each minor goes to the 3x3 overload.
template<class T> T Determinant(const qxMatrix<T, 4, 4>& a) {
    T sum = 0;
    for (int c = 0; c < 4; ++c) sum += (c % 2 ? T(-1) : T(1)) * a(0, c) * Determinant(Minor(a, 0, c));
    return sum;
}

// The tolerance doesn't follow the precision. A NaN is near nothing.
template<class T> bool IsNear(T a, T b) {
    return std::abs(a - b) <= T(1e-6);
}

// Leaves out the translation and the bottom row. A NaN makes the parts differ.
template<class T> bool AreLinearPartsNear(const qxMatrix4<T>& a, const qxMatrix4<T>& b) {
    for (int r = 0; r < 3; ++r)
        for (int c = 0; c < 3; ++c)
            if (!IsNear(a(r, c), b(r, c))) return false;
    return true;
}

} // namespace

// Clears the last column and the bottom row but doesn't normalise, so scale, shear and mirroring
// in the upper 3x3 block stay.
template<class T, int R, int C> qxMatrix<T, R, C> qxMatrix<T, R, C>::GetRotationPart() const requires Is4 {
    qxMatrix part = *this;
    for (int i : {3, 7, 11, 12, 13, 14}) part[i] = 0;
    part[15] = 1;
    return part;
}

template<class T, int R, int C> qxMatrix<T, R, C> qxMatrix<T, R, C>::GetTranslationPart() const requires Is4 {
    qxMatrix part;
    part.SetTranslationFrom(*this);
    return part;
}

// Element 15 and the translation are kept as they are.
template<class T, int R, int C> qxMatrix<T, R, C> qxMatrix<T, R, C>::GetAffinePart() const requires Is4 {
    qxMatrix part = *this;
    for (int i : {12, 13, 14}) part[i] = 0;
    return part;
}

template<class T, int R, int C>
void qxMatrix<T, R, C>::SetTranslation(const qxTPoint3d<T>& translation) requires Is4 {
    m[3] = translation.x;
    m[7] = translation.y;
    m[11] = translation.z;
}

template<class T, int R, int C>
void qxMatrix<T, R, C>::SetTranslationFrom(const qxMatrix& source) requires Is4 {
    SetTranslation(source.GetTranslation());
}

// Not transitive: 0 and 0.8e-6 count as equal, as do 0.8e-6 and 1.6e-6, but 0 and 1.6e-6 don't, so
// don't use it for sorting or grouping.
template<class T, int R, int C> bool qxMatrix<T, R, C>::IsEqual(const qxMatrix& o) const requires Is4 {
    return std::equal(std::begin(m), std::end(m), std::begin(o.m), IsNear<T>);
}

template<class T, int R, int C>
bool qxMatrix<T, R, C>::IsRotationPartDifferent(const qxMatrix& o) const requires Is4 {
    return !AreLinearPartsNear(*this, o);
}

// Compares with the identity, so a pure scale or mirror also counts as a rotation.
template<class T, int R, int C> bool qxMatrix<T, R, C>::HasRotation() const requires Is4 {
    return IsRotationPartDifferent(qxMatrix());
}

} // namespace cadcam

namespace misc {

using cadcam::qxMatrix;

template<class T> T MatrixDeterminant(const qxMatrix<T, 4, 4>& a) {
    return cadcam::Determinant(a);
}

template<class T, int N> qxMatrix<T, N, N> InvertMatrix(const qxMatrix<T, N, N>& a) {
    const T determinant = cadcam::Determinant(a);
    // Tests for exact zero: a nearly singular matrix is still inverted, with large elements, and a
    // NaN determinant passes and spreads into the result.
    if (determinant == 0)
        throw qxMathException("Can compute inverse only for nonsingular matrices (det != 0)", 7);
    qxMatrix<T, N, N> inverse;
    for (int r = 0; r < N; ++r)
        for (int c = 0; c < N; ++c) {
            const T sign = (r + c) % 2 ? T(-1) : T(1);
            // Writing to (c, r) transposes the cofactors, which the inverse needs. For the
            // diagonal matrix 2, 1, 1 the determinant is 2 and the first cofactor 1, which gives
            // 0.5.
            inverse(c, r) = sign * cadcam::Determinant(cadcam::Minor(a, r, c)) / determinant;
        }
    return inverse;
}

// The definitions are visible in this file alone, so another element type or size needs its own
// line here to link.
template float MatrixDeterminant(const qxMatrix<float, 4, 4>&);
template double MatrixDeterminant(const qxMatrix<double, 4, 4>&);
template qxMatrix<float, 3, 3> InvertMatrix(const qxMatrix<float, 3, 3>&);
template qxMatrix<double, 3, 3> InvertMatrix(const qxMatrix<double, 3, 3>&);
template qxMatrix<float, 4, 4> InvertMatrix(const qxMatrix<float, 4, 4>&);
template qxMatrix<double, 4, 4> InvertMatrix(const qxMatrix<double, 4, 4>&);

} // namespace misc

#include "geometry/core/qxMatrixRotations.inl"
#include "geometry/core/qxMatrixTests.inl"
#include "geometry/core/qxMatrixTranslations.inl"

namespace cadcam {

template struct qxMatrix<float, 3, 3>;
template struct qxMatrix<double, 3, 3>;
template struct qxMatrix<float, 4, 4>;
template struct qxMatrix<double, 4, 4>;
template void MovePointAlongVector(qxTPoint3d<float>&, const qxTPoint3d<float>&, double);
template void MovePointAlongVector(qxTPoint3d<double>&, const qxTPoint3d<double>&, double);
template qxTPoint3d<float> InterpolatePoints(const qxTPoint3d<float>&, const qxTPoint3d<float>&, double);
template qxTPoint3d<double> InterpolatePoints(const qxTPoint3d<double>&, const qxTPoint3d<double>&, double);

} // namespace cadcam
