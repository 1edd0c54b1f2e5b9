/*
 * Stores triangles as runs of three new points after sorting out those without area. The area test
 * checks the range of the coordinates first, so a bad one throws before anything is stored. Only
 * the validity test applies the tolerance; adding a triangle ignores it.
 */
#include "geometry/mesh/qxTMeshBuilder.h"

#include <cmath>
#include <limits>

namespace cadcam {
namespace {

template<class T> bool IsOutOfRange(const qxTPoint3d<T>& p) {
    constexpr T limit = qxTraits<T>::Huge;
    return !(std::abs(p.x) <= limit && std::abs(p.y) <= limit && std::abs(p.z) <= limit); // NaN is, too
}

} // namespace

template<class T>
qxTMeshBuilder<T>::qxTMeshBuilder(T tolerance)
    : triangles(new std::vector<Triangle>), points(new std::vector<Point>), normals(new std::vector<Point>),
      tolerance(tolerance) {}

template<class T>
bool qxTMeshBuilder<T>::IsValidTriangle(const Point& p0, const Point& p1, const Point& p2) const {
    return !p0.IsEqualTol(p1, tolerance) && !p1.IsEqualTol(p2, tolerance) && !p2.IsEqualTol(p0, tolerance) &&
           HasArea(p0, p1, p2);
}

template<class T> bool qxTMeshBuilder<T>::HasArea(const Point& p0, const Point& p1, const Point& p2) {
    if (IsOutOfRange(p0) || IsOutOfRange(p1) || IsOutOfRange(p2))
        throw misc::qxException(3514, "Operation failed because meshes have infinity points");
    // A component below this root would square to less than the smallest normal number of T.
    static const T vanishing = std::sqrt(std::numeric_limits<T>::min());
    // Twice the area as a vector: (0, 0, 0), (1, 0, 0), (0, 1, 0) give (0, 0, 1).
    const Point n = Cross(p2 - p1, p0 - p1);
    return !(std::abs(n.x) < vanishing && std::abs(n.y) < vanishing && std::abs(n.z) < vanishing);
}

template<class T>
void qxTMeshBuilder<T>::AddTriangle(const Point& p0, const Point& p1, const Point& p2, const Point& normal) {
    if (!HasArea(p0, p1, p2)) return;
    const auto first = std::uint32_t(points->size());
    points->push_back(p0);
    points->push_back(p1);
    points->push_back(p2);
    // With six points stored, the new triangle gets the indices 6, 7 and 8.
    triangles->push_back({{first, first + 1, first + 2}, {-1, -1, -1}, normal});
}

template class qxTMeshBuilder<float>;
template class qxTMeshBuilder<double>;

} // namespace cadcam
