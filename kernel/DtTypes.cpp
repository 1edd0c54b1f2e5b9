/*
 * Inverts, measures and composes placements, where of the flags only Scaling changes how a result
 * is computed.
 */
#include "kernel/DtTypes.h"

DT_Placement DT_Placement::inverse() const {
    DT_Placement inverse;
    if (flags & Scaling) {
        // The cross products of the rows, divided by the determinant, are the columns of the
        // inverse, so the determinant must not be 0.
        const DT_Vec3 rows[3] = {Cross(row(1), row(2)), Cross(row(2), row(0)), Cross(row(0), row(1))};
        const double scale = 1 / Dot(row(0), rows[0]);
        for (int i = 0; i < 3; ++i)
            for (int j = 0; j < 3; ++j) inverse.basis[i][j] = rows[j][i] * scale;
    } else {
        // A transposed basis is the inverse only if the basis is orthonormal; any other needs the
        // Scaling flag.
        for (int i = 0; i < 3; ++i)
            for (int j = 0; j < 3; ++j) inverse.basis[i][j] = basis[j][i];
    }
    // Uses the inverse basis, which must be filled in by now.
    inverse.origin = -inverse.turn(origin);
    inverse.flags = flags;
    return inverse;
}

double DT_Placement::distortion() const {
    double most = 0;
    // Compares the products of the columns with the identity: doubling all lengths gives 4 - 1 =
    // 3.
    for (int i = 0; i < 3; ++i)
        for (int j = 0; j < 3; ++j) most = std::max(most, std::abs(Dot(column(i), column(j)) - (i == j)));
    return most;
}

// The inner placement acts first: the product maps p to apply(inner.apply(p)).
DT_Placement DT_Placement::operator*(const DT_Placement& inner) const {
    DT_Placement product;
    for (int i = 0; i < 3; ++i)
        for (int j = 0; j < 3; ++j) product.basis[i][j] = Dot(row(i), inner.column(j));
    product.origin = apply(inner.origin);
    product.flags = flags | inner.flags;
    return product;
}
