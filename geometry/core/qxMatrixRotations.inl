// Rotations of qxMatrix; included by qxMatrix.cpp, which instantiates them.
namespace cadcam {

// uk^2 + (1 - uk^2) cos, in the form that is accurate for the size of uk.
template<class T> T GetRotationDiagonal(T component, T cosine) {
    const T square = component * component;
    return std::abs(double(component)) > 0.7 ? (1 - square) * cosine + square
                                             : square * (1 - cosine) + cosine;
}

template<class T, int R, int C>
void qxMatrix<T, R, C>::SetRotationDeg(const qxTPoint3d<T>& u, double angle) requires(Is3 || Is4) {
    const T co = T(mathdef::CosDeg(angle)), si = T(mathdef::SinDeg(angle)), t = 1 - co;
    auto& a = *this;
    for (int k = 0; k < 3; ++k) a(k, k) = GetRotationDiagonal(u[k], co);
    a(0, 1) = u.y * u.x * t - si * u.z;
    a(0, 2) = u.x * u.z * t + si * u.y;
    a(1, 0) = u.y * u.x * t + si * u.z;
    a(1, 2) = u.y * u.z * t - si * u.x;
    a(2, 0) = u.x * u.z * t - si * u.y;
    a(2, 1) = u.y * u.z * t + si * u.x;
}

template<class T, int R, int C>
qxMatrix<T, R, C> qxMatrix<T, R, C>::CreateRotation3x3Deg(const qxTPoint3d<T>& axis,
                                                          double angle) requires Is3 {
    qxMatrix rotation;
    rotation.SetRotationDeg(axis, angle);
    return rotation;
}

template<class T, int R, int C>
qxMatrix<T, R, C> qxMatrix<T, R, C>::CreateRotationDeg(const qxTPoint3d<T>& axis, double angle) requires Is4 {
    qxMatrix rotation;
    rotation.SetRotationDeg(axis, angle);
    return rotation;
}

template<class T, int R, int C>
qxMatrix<T, R, C> qxMatrix<T, R, C>::CreateRotationAroundPointDeg(const qxTPoint3d<T>& axis,
                                                                  const qxTPoint3d<T>& point,
                                                                  T angle) requires Is4 {
    return CreateTranslation(point) * CreateRotationDeg(axis, angle) * CreateTranslation(point * T(-1));
}

template<class T, int R, int C>
qxMatrix<T, R, C> qxMatrix<T, R, C>::CreateRotationXDeg(T angle) requires Is3 {
    const T co = mathdef::CosDeg(angle), si = mathdef::SinDeg(angle);
    return qxMatrix({1, 0, 0, 0, co, -si, 0, si, co});
}
template<class T, int R, int C>
qxMatrix<T, R, C> qxMatrix<T, R, C>::CreateRotationYDeg(T angle) requires Is3 {
    const T co = mathdef::CosDeg(angle), si = mathdef::SinDeg(angle);
    return qxMatrix({co, 0, si, 0, 1, 0, -si, 0, co});
}
template<class T, int R, int C>
qxMatrix<T, R, C> qxMatrix<T, R, C>::CreateRotationZDeg(T angle) requires Is3 {
    const T co = mathdef::CosDeg(angle), si = mathdef::SinDeg(angle);
    return qxMatrix({co, -si, 0, si, co, 0, 0, 0, 1});
}

double RoundToDecimals(double value, std::int32_t decimals) {
    const double tenfold = value * std::pow(10.0, decimals + 1) + (value < 0 ? -5 : 5);
    return std::trunc(tenfold / 10) / std::pow(10.0, decimals);
}

template<class T, int R, int C>
qxMatrix<T, R, C> qxMatrix<T, R, C>::CreateFromEulerAnglesDeg(T angleX, T angleY, T angleZ, T x, T y, T z,
                                                              std::int16_t decimals) requires Is4 {
    qxMatrix placement;
    if (angleX != 0 || angleY != 0 || angleZ != 0) {
        const auto turn = [decimals](const qxTPoint3d<T>& axis, T angle) {
            return CreateRotationDeg(axis, T(RoundToDecimals(angle, decimals)));
        };
        placement = turn({1, 0, 0}, angleX) * turn({0, 1, 0}, angleY) * turn({0, 0, 1}, angleZ);
    }
    placement.SetTranslation({x, y, z});
    return placement;
}

template<class T, int R, int C>
void qxMatrix<T, R, C>::GetEulerAnglesDeg(T& angleX, T& angleY, T& angleZ) const requires Is4 {
    using Traits = qxTraits<T>;
    const T y = mathdef::SafeAsinTol(m[2], T(0)), k = T(mathdef::Cos(y));
    T x, z;
    if (std::abs(double(k)) > 0.005) {
        x = -mathdef::Atan2(m[6] / k, m[10] / k);
        z = -mathdef::Atan2(m[1] / k, m[0] / k);
    } else { // turns about x and z are one there; z takes all of it
        x = 0;
        z = mathdef::Atan2(m[4], m[5]);
    }
    const auto toDegrees = [](T radians) {
        const T degrees = radians * Traits::RadToDeg;
        return std::abs(degrees) <= Traits::Eps ? T(0) : degrees;
    };
    angleX = toDegrees(x);
    angleY = toDegrees(y);
    angleZ = toDegrees(z);
}

template<class T, int R, int C>
qxMatrix<T, R, C>
qxMatrix<T, R, C>::CreateRotationBetweenVectors(const qxTPoint3d<T>& to, const qxTPoint3d<T>& from,
                                                const qxTPoint3d<T>& translation) requires Is4 {
    constexpr T e = std::is_same_v<T, float> ? T(1e-4) : T(1e-9); // nearer to 1, a cosine tells no angle
    const T d = Dot(from, to);
    const bool areParallel = !(std::abs(d - 1) > e && std::abs(d + 1) > e);
    qxTPoint3d<T> k = areParallel ? to.GetOrthogonal() : Cross(from, to);
    k.Normalize();
    const T theta = mathdef::SafeAcosTol(d, T(1e-10));
    T sine, cosine;
    if constexpr (std::is_same_v<T, float>)
        mathdef::FastSinCosFloat(theta, sine, cosine);
    else
        mathdef::SinCos(theta, sine, cosine);
    const auto turn = [](const qxTPoint3d<T>& k, T sine, T versine) {
        const qxMatrix<T, 3, 3> across({0, -k.z, k.y, k.z, 0, -k.x, -k.y, k.x, 0}), twice = across * across;
        qxMatrix rotation;
        for (int r = 0; r < 3; ++r)
            for (int c = 0; c < 3; ++c) rotation(r, c) += sine * across(r, c) + versine * twice(r, c);
        return rotation;
    };
    qxMatrix rotation;
    if (areParallel) { // no turn or half a turn, and the small rest
        qxTPoint3d<T> turned = from;
        if (d < 0) rotation = turn(k, 0, 2);
        turned.Transform(rotation, true);
        rotation = turn(Cross(turned, to), 1, T(0.5)) * rotation;
    } else {
        rotation = turn(k, sine, 1 - cosine);
    }
    rotation.SetTranslation(translation);
    return rotation;
}

template<class T, int R, int C>
void qxMatrix<T, R, C>::CreateRotationsToAndFromZAxis(const qxTPoint3d<T>& direction, qxMatrix& toZ,
                                                      qxMatrix& fromZ) requires Is4 {
    constexpr T e = qxTraits<T>::Eps;
    toZ = fromZ = qxMatrix();
    if (direction.Length() <= e) throw misc::qxException(0, "Unable to calculate rotation axis");
    const qxTPoint3d<T> z(0, 0, 1);
    T theta = GetAngleBetween(z, direction) * qxTraits<T>::RadToDeg;
    if (std::abs(theta) <= e) return;
    qxTPoint3d<T> axis = Cross(z, direction);
    if (axis.Length() <= e && std::abs(theta - 180) <= 1) {
        axis = {1, 0, 0};
        theta = 180;
    }
    axis.Normalize();
    toZ = CreateRotationDeg(axis, -theta);
    fromZ = CreateRotationDeg(axis, theta);
}

} // namespace cadcam
