/*
 * A fixed-size matrix as a plain value type: small operations are inline, while the larger ones
 * are declared here and compiled elsewhere for float and double. Requires clauses bind each
 * placement operation to the 3x3 or 4x4 size, so that a call on the wrong size fails to compile. A
 * default-constructed matrix is the identity, which lets functions start from one and fill in just
 * the elements that differ. The getters and Create functions return new matrices, and the Set
 * functions change the object in place. The inverse is declared ahead of the struct because
 * GetInverse calls it inline.
 */
#pragma once

#include "geometry/core/qxTPoint.h"

#include <cstddef>
#include <cstdint>
#include <type_traits>

namespace misc {

template<class T> T MatrixDeterminant(const cadcam::qxMatrix<T, 4, 4>&);
// Throws when the determinant is exactly zero.
template<class T, int N> cadcam::qxMatrix<T, N, N> InvertMatrix(const cadcam::qxMatrix<T, N, N>&);

} // namespace misc

namespace cadcam {

// A matrix that acts on column vectors; element (r, c) is number r * C + c. The 4x4 form places objects in
// space: its columns are the object's axes and its origin. The 3x3 form is a rotation in space or a placement
// in the plane.
template<class T, int R, int C> struct qxMatrix {
    static constexpr bool Is4 = R == 4 && C == 4, Is3 = R == 3 && C == 3;

    // Stored row by row, so in the 4x4 form the translation is not contiguous: it sits at 3, 7 and
    // 11. Code that expects column order needs Transposed first.
    T m[R * C];

    // Clears everything, then sets the diagonal; in a matrix that isn't square the diagonal ends
    // at the shorter side.
    constexpr qxMatrix() : m{} { // identity
        for (int i = 0; i < R && i < C; ++i) (*this)(i, i) = T(1);
    }
    // Takes the elements row by row. The array length is part of the type, so a wrong count
    // doesn't compile.
    explicit constexpr qxMatrix(const T (&elements)[R * C]) : m{} {
        for (int i = 0; i < R * C; ++i) m[i] = elements[i];
    }
    // Converts between precisions. It is explicit because going from double to float loses digits;
    // the same type is left to the implicit copy constructor.
    template<class U>
    requires(!std::is_same_v<U, T>) explicit constexpr qxMatrix(const qxMatrix<U, R, C>& o) : m{} {
        for (int i = 0; i < R * C; ++i) m[i] = T(o.m[i]);
    }

    // Indices aren't checked. In a 4x4 matrix (1, 3) is element 1 * 4 + 3 = 7, the y of the
    // translation.
    constexpr T& operator()(int r, int c) { return m[r * C + c]; }
    constexpr const T& operator()(int r, int c) const { return m[r * C + c]; }
    constexpr T& operator[](std::size_t i) { return m[i]; }
    constexpr const T& operator[](std::size_t i) const { return m[i]; }
    // Exact, element by element: 0 equals -0, and a matrix with a NaN doesn't even equal itself.
    // IsEqual is the form with a tolerance.
    constexpr bool operator==(const qxMatrix&) const = default;

    // a * b applies b first
    template<int K> constexpr qxMatrix<T, R, K> operator*(const qxMatrix<T, C, K>& b) const {
        // A separate result, so that m = m * b doesn't read elements it has already overwritten.
        qxMatrix<T, R, K> product;
        for (int r = 0; r < R; ++r)
            for (int k = 0; k < K; ++k) {
                // Starting with the first product instead of zero keeps the sign when all the
                // products are -0.
                T sum = (*this)(r, 0) * b(0, k);
                for (int c = 1; c < C; ++c) sum += (*this)(r, c) * b(c, k);
                product(r, k) = sum;
            }
        return product;
    }
    // For a pure rotation this is also the inverse, at far less cost; with scale or translation it
    // isn't.
    constexpr qxMatrix<T, C, R> Transposed() const {
        qxMatrix<T, C, R> transposed;
        for (int r = 0; r < R; ++r)
            for (int c = 0; c < C; ++c) transposed(c, r) = (*this)(r, c);
        return transposed;
    }
    // Passes on the exception for a singular matrix. InvertMatrix is compiled just for sizes 3 and
    // 4 in float and double, so other square matrices don't link.
    qxMatrix GetInverse() const requires(R == C) { return misc::InvertMatrix(*this); }

    qxMatrix GetRotationPart() const requires Is4;
    qxMatrix GetTranslationPart() const requires Is4;
    qxMatrix GetAffinePart() const requires Is4;
    // Reads the last column and doesn't divide by element 15, which takes the bottom row to be 0,
    // 0, 0, 1.
    qxTPoint3d<T> GetTranslation() const requires Is4 { return {m[3], m[7], m[11]}; }
    void SetTranslation(const qxTPoint3d<T>&) requires Is4;
    void SetTranslationFrom(const qxMatrix&) requires Is4;

    // Comparisons of single elements within 1e-6, whatever T is.
    bool IsEqual(const qxMatrix&) const requires Is4;
    bool IsRotationPartDifferent(const qxMatrix&) const requires Is4;
    bool HasRotation() const requires Is4;

    // Rotations turn counter-clockwise about the axis, which has to be a unit vector.
    void SetRotationDeg(const qxTPoint3d<T>& unitAxis, double angle) requires(Is3 || Is4);
    static qxMatrix CreateRotation3x3Deg(const qxTPoint3d<T>& unitAxis, double angle) requires Is3;
    static qxMatrix CreateRotationDeg(const qxTPoint3d<T>& unitAxis, double angle) requires Is4;
    static qxMatrix CreateRotationAroundPointDeg(const qxTPoint3d<T>& unitAxis, const qxTPoint3d<T>& point,
                                                 T angle) requires Is4;
    static qxMatrix CreateRotationXDeg(T angle) requires Is3;
    static qxMatrix CreateRotationYDeg(T angle) requires Is3;
    static qxMatrix CreateRotationZDeg(T angle) requires Is3;
    // Turns about the fixed axes z, y and x, in this order, then translates.
    static qxMatrix CreateFromEulerAnglesDeg(T angleX, T angleY, T angleZ, T x, T y, T z,
                                             std::int16_t decimals) requires Is4;
    void GetEulerAnglesDeg(T& angleX, T& angleY, T& angleZ) const requires Is4;
    static qxMatrix CreateRotationBetweenVectors(const qxTPoint3d<T>& to, const qxTPoint3d<T>& from,
                                                 const qxTPoint3d<T>& translation) requires Is4;
    static void CreateRotationsToAndFromZAxis(const qxTPoint3d<T>& direction, qxMatrix& toZ,
                                              qxMatrix& fromZ) requires Is4;

    static qxMatrix CreateTranslation(const qxTPoint3d<T>&) requires Is4;
    static qxMatrix CreateMirror(const qxTPoint3d<T>& unitNormal, const qxTPoint3d<T>& point) requires Is4;
    static qxMatrix CreateMirror(const qxTPoint3d<T>& unitNormal) requires Is4;
    static qxMatrix Create2dRotationDeg(T angle) requires Is3;
    static qxMatrix Create2dRotationAroundPointDeg(const qxTPoint2d<T>& point, T angle) requires Is3;
    static qxMatrix Create2dTranslation(const qxTPoint2d<T>&) requires Is3;
    static qxMatrix Create2dMirror(const qxTPoint2d<T>& normal, const qxTPoint2d<T>& point) requires Is3;
    static qxMatrix Create2dMirror(const qxTPoint2d<T>& normal) requires Is3;
    static void CreateCoordinateSystemMatrices(const qxTPoint3d<T>& origin, const qxTPoint3d<T>& x,
                                               const qxTPoint3d<T>& y, const qxTPoint3d<T>& z,
                                               qxMatrix& translation, qxMatrix& rotation,
                                               bool invert) requires Is4;

    bool IsRigid() const requires Is4;
    bool IsMirroringOrNonRigid() const requires Is4;
    bool IsAxisPermutation(std::int32_t&, std::int32_t&, std::int32_t&) const requires Is4;
    double GetRotationDeterminant() const requires Is4;
    qxMatrix Orthonormalize() const requires Is4;
};

// The precision is a count of decimal places, not a step width.
double RoundToDecimals(double value, std::int32_t decimals); // halves away from zero
template<class T>
void MovePointAlongVector(qxTPoint3d<T>& point, const qxTPoint3d<T>& direction, double distance);
template<class T>
qxTPoint3d<T> InterpolatePoints(const qxTPoint3d<T>& a, const qxTPoint3d<T>& b, double parameter);

template<class T> using qxMatrix3 = qxMatrix<T, 3, 3>;
template<class T> using qxMatrix4 = qxMatrix<T, 4, 4>;

// Sixteen floats of four bytes without padding, so a matrix can be copied as raw memory. A further
// data member or a virtual method would break this at compile time.
static_assert(sizeof(qxMatrix4<float>) == 64 && std::is_trivially_copyable_v<qxMatrix4<float>> &&
              std::is_standard_layout_v<qxMatrix4<double>>);

// Keeps including files from instantiating these four themselves; the one copy comes from the end
// of qxMatrix.cpp. The two lists have to match, or members go missing at link time.
extern template struct qxMatrix<float, 3, 3>;
extern template struct qxMatrix<double, 3, 3>;
extern template struct qxMatrix<float, 4, 4>;
extern template struct qxMatrix<double, 4, 4>;

} // namespace cadcam

using cadcam::qxMatrix;
using cadcam::qxMatrix3;
using cadcam::qxMatrix4;
