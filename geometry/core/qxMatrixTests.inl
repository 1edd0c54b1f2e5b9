// Tests and repair of the linear part of qxMatrix; included by qxMatrix.cpp, which instantiates them.
namespace cadcam {

template<class T> T GetLinearDeterminant(const qxMatrix<T, 4, 4>& a) {
    return Determinant(Minor(a, 3, 3));
}

template<class T, int R, int C> bool qxMatrix<T, R, C>::IsRigid() const requires Is4 {
    constexpr double tolerance = 1e-5;
    for (int i = 12; i < 15; ++i)
        if (std::abs(m[i]) > qxTraits<T>::Eps) return false;
    for (int r = 0; r < 3; ++r)
        for (int c = 0; c < 3; ++c) {
            T product = 0;
            for (int k = 0; k < 3; ++k) product += (*this)(r, k) * (*this)(c, k);
            if (!(std::abs(product - (r == c)) <= tolerance)) return false;
        }
    return true;
}

template<class T, int R, int C> bool qxMatrix<T, R, C>::IsMirroringOrNonRigid() const requires Is4 {
    return !IsRigid() || GetLinearDeterminant(*this) < 0;
}

template<class T, int R, int C>
bool qxMatrix<T, R, C>::IsAxisPermutation(std::int32_t& x, std::int32_t& y,
                                          std::int32_t& z) const requires Is4 {
    constexpr double tolerance = 1e-6;
    std::int32_t axis[3] = {0, 0, 0};
    for (int r = 0; r < 3; ++r) {
        int marked = 0;
        for (int c = 0; c < 3; ++c) {
            const double element = (*this)(r, c);
            if (std::abs(std::abs(element) - 1) <= tolerance) {
                if (axis[c]) return false;
                axis[c] = element > 0 ? r + 1 : -(r + 1);
                ++marked;
            } else if (!(std::abs(element) <= tolerance)) {
                return false;
            }
        }
        if (marked != 1) return false;
    }
    x = axis[0];
    y = axis[1];
    z = axis[2];
    return true;
}

template<class T, int R, int C> double qxMatrix<T, R, C>::GetRotationDeterminant() const requires Is4 {
    const double determinant = GetLinearDeterminant(*this);
    if (!(std::abs(determinant) > 1e-6)) throw misc::qxException(0, "The homogenous matrix is bad.");
    return determinant;
}

// The axis that is least coupled with the others keeps its direction, the most coupled one is rebuilt.
template<class T, int R, int C> qxMatrix<T, R, C> qxMatrix<T, R, C>::Orthonormalize() const requires Is4 {
    GetRotationDeterminant();
    using Vector = mathdef::qxTVector3<T>;
    const auto column = [this](int c) { return Vector((*this)(0, c), (*this)(1, c), (*this)(2, c)); };
    int order[3] = {0, 1, 2};
    const auto coupling = [&](int c) {
        const int a = (c + 1) % 3, b = (c + 2) % 3;
        return std::abs(column(c).Dot(column(a))) + std::abs(column(c).Dot(column(b)));
    };
    for (int i = 0; i < 2; ++i)
        for (int j = i + 1; j < 3; ++j)
            if (coupling(order[i]) > coupling(order[j])) std::swap(order[i], order[j]);
    Vector axes[3] = {column(order[0]), column(order[1]), column(order[2])};
    Vector::Orthonormalize(axes[0], axes[1], axes[2]);
    qxMatrix clean = *this;
    for (int c = 0; c < 3; ++c) {
        clean(3, c) = 0;
        for (int r = 0; r < 3; ++r) clean(r, order[c]) = axes[c][r];
    }
    return clean;
}

} // namespace cadcam
