// Translations, mirrors and placements in the plane of qxMatrix; included by qxMatrix.cpp, which instantiates
// them.
namespace cadcam {

template<class T, int R, int C>
qxMatrix<T, R, C> qxMatrix<T, R, C>::CreateTranslation(const qxTPoint3d<T>& t) requires Is4 {
    qxMatrix translation;
    translation.SetTranslation(t);
    return translation;
}

template<class T, int R, int C>
qxMatrix<T, R, C> qxMatrix<T, R, C>::CreateMirror(const qxTPoint3d<T>& n,
                                                  const qxTPoint3d<T>& point) requires Is4 {
    const T offset = Dot(n, point);
    qxMatrix mirror;
    for (int r = 0; r < 3; ++r) {
        for (int c = 0; c < 3; ++c) mirror(r, c) -= 2 * n[r] * n[c];
        mirror(r, 3) = 2 * offset * n[r];
    }
    return mirror;
}
template<class T, int R, int C>
qxMatrix<T, R, C> qxMatrix<T, R, C>::CreateMirror(const qxTPoint3d<T>& n) requires Is4 {
    return CreateMirror(n, {});
}

template<class T, int R, int C>
qxMatrix<T, R, C> qxMatrix<T, R, C>::Create2dRotationDeg(T angle) requires Is3 {
    return CreateRotationZDeg(angle);
}

template<class T, int R, int C>
qxMatrix<T, R, C> qxMatrix<T, R, C>::Create2dRotationAroundPointDeg(const qxTPoint2d<T>& p,
                                                                    T angle) requires Is3 {
    qxMatrix rotation = CreateRotationZDeg(angle);
    const T co = rotation(0, 0), si = rotation(1, 0);
    rotation(0, 2) = p.y * si - p.x * co + p.x;
    rotation(1, 2) = p.y - (p.x * si + p.y * co);
    return rotation;
}

template<class T, int R, int C>
qxMatrix<T, R, C> qxMatrix<T, R, C>::Create2dTranslation(const qxTPoint2d<T>& t) requires Is3 {
    return qxMatrix({1, 0, t.x, 0, 1, t.y, 0, 0, 1});
}

template<class T, int R, int C>
qxMatrix<T, R, C> qxMatrix<T, R, C>::Create2dMirror(const qxTPoint2d<T>& n,
                                                    const qxTPoint2d<T>& p) requires Is3 {
    const T a = n.x, b = n.y, e = a * p.x + b * p.y;
    return qxMatrix(
        {b * b - a * a, -2 * a * b, 2 * a * e, -2 * a * b, a * a - b * b, 2 * b * e, 0, 0, a * a + b * b});
}
template<class T, int R, int C>
qxMatrix<T, R, C> qxMatrix<T, R, C>::Create2dMirror(const qxTPoint2d<T>& n) requires Is3 {
    return Create2dMirror(n, {});
}

template<class T, int R, int C>
void qxMatrix<T, R, C>::CreateCoordinateSystemMatrices(const qxTPoint3d<T>& origin, const qxTPoint3d<T>& x,
                                                       const qxTPoint3d<T>& y, const qxTPoint3d<T>& z,
                                                       qxMatrix& translation, qxMatrix& rotation,
                                                       bool invert) requires Is4 {
    translation = CreateTranslation(origin);
    rotation = qxMatrix({x.x, x.y, x.z, 0, y.x, y.y, y.z, 0, z.x, z.y, z.z, 0, 0, 0, 0, 1});
    if (!invert) return;
    translation = translation.GetInverse();
    rotation = rotation.GetInverse();
}

template<class T>
void MovePointAlongVector(qxTPoint3d<T>& point, const qxTPoint3d<T>& direction, double distance) {
    point += direction * T(distance);
}

template<class T>
qxTPoint3d<T> InterpolatePoints(const qxTPoint3d<T>& a, const qxTPoint3d<T>& b, double parameter) {
    return (b - a) * T(parameter) + a;
}

} // namespace cadcam
