/*
 * Decides whether a triangle and a solid box share a point by looking for an axis that separates
 * them. The two templates supply the box's axes, and SeparatingAxes works relative to the box's
 * center, trying up to 13 axes. If none separates the two, they overlap. IsTriangleOverlappingBox
 * chooses between the templates by the matrix it gets.
 */
#include "collision/operation/TriangleBoxOverlap.h"

#include <algorithm>
#include <cmath>

namespace cc {
namespace {

template<class T> using Point = cadcam::qxTPoint3d<T>;

// A box and a triangle are apart when an axis separates them: the triangle's normal, an axis of the box, or
// one that is perpendicular to an edge of each. An axis of length 0 separates nothing.
template<class T> class SeparatingAxes {
public:
    // The axes and half extents are kept by reference, so they must outlive this object. Both
    // callers use it within one expression.
    SeparatingAxes(const TriangleCorners<T>& triangle, const Point<T>& center, const Point<T> (&axes)[3],
                   const Point<T>& halfExtents)
        : mTriangle{triangle[0] - center, triangle[1] - center, triangle[2] - center}, mAxes(axes),
          mHalfExtents(halfExtents) {}

    bool Exist() const {
        const Point<T> edges[] = {mTriangle[1] - mTriangle[0], mTriangle[2] - mTriangle[0],
                                  mTriangle[2] - mTriangle[1]};
        // One separating axis settles the matter, so the order affects only the time taken, not
        // the answer.
        if (Separates(Cross(edges[0], edges[1]))) return true;
        for (const Point<T>& axis : mAxes)
            if (Separates(axis)) return true;
        // An edge parallel to a box axis gives a zero vector here, which the strict comparisons in
        // Separates never take for a separation.
        for (const Point<T>& edge : edges)
            for (const Point<T>& axis : mAxes)
                if (Separates(Cross(edge, axis))) return true;
        return false;
    }

private:
    bool Separates(const Point<T>& axis) const {
        // Half the length of the box's shadow on the axis. The axis need not have unit length, as
        // the triangle's values scale alike: for half extents 1, 2, 3 and the axis (2, 0, 0) the
        // radius is 2, and corners at x = 1.5, 2 and 3 give 3, 4 and 6, so the two are apart. A
        // corner at x = 1 gives 2, which counts as touching.
        const T radius = std::abs(Dot(axis, mAxes[0])) * mHalfExtents.x +
                         std::abs(Dot(axis, mAxes[1])) * mHalfExtents.y +
                         std::abs(Dot(axis, mAxes[2])) * mHalfExtents.z;
        const T a = Dot(axis, mTriangle[0]), b = Dot(axis, mTriangle[1]), c = Dot(axis, mTriangle[2]);
        return std::min({a, b, c}) > radius || std::max({a, b, c}) < -radius;
    }

    TriangleCorners<T> mTriangle; // relative to the box
    const Point<T> (&mAxes)[3];
    const Point<T>& mHalfExtents;
};

} // namespace

template<class T>
bool IsTriangleOverlappingAxisAlignedBox(const TriangleCorners<T>& triangle, const Point<T>& center,
                                         const Point<T>& halfExtents) {
    static const Point<T> axes[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
    return !SeparatingAxes<T>(triangle, center, axes, halfExtents).Exist();
}

template<class T>
bool IsTriangleOverlappingOrientedBox(const TriangleCorners<T>& triangle, const Point<T>& center,
                                      const cadcam::qxMatrix<T, 3, 3>& m, const Point<T>& halfExtents) {
    // The rows must be perpendicular to each other, as they serve both as the box's edges and as
    // the normals of its faces.
    const Point<T> axes[] = {{m[0], m[1], m[2]}, {m[3], m[4], m[5]}, {m[6], m[7], m[8]}};
    return !SeparatingAxes<T>(triangle, center, axes, halfExtents).Exist();
}

bool IsTriangleOverlappingBox(const TriangleCorners<double>& triangle, const Point<double>& center,
                              const cadcam::qxMatrix<double, 3, 3>& axes, const Point<double>& halfExtents) {
    // A default-constructed matrix stands for a box along the coordinate axes.
    return axes == cadcam::qxMatrix<double, 3, 3>()
               ? IsTriangleOverlappingAxisAlignedBox(triangle, center, halfExtents)
               : IsTriangleOverlappingOrientedBox(triangle, center, axes, halfExtents);
}

#define QX_TRIANGLE_BOX_OVERLAP(T)                                                                           \
    template bool IsTriangleOverlappingAxisAlignedBox(const TriangleCorners<T>&, const Point<T>&,            \
                                                      const Point<T>&);                                      \
    template bool IsTriangleOverlappingOrientedBox(const TriangleCorners<T>&, const Point<T>&,               \
                                                   const cadcam::qxMatrix<T, 3, 3>&, const Point<T>&);
// The templates are defined in this file, so other files can link only against the types
// instantiated here.
QX_TRIANGLE_BOX_OVERLAP(float)
QX_TRIANGLE_BOX_OVERLAP(double)

} // namespace cc
