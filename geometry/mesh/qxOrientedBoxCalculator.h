#pragma once
#include "geometry/mesh/qxHull2dUtils.h"
#include "geometry/mesh/qxTMesh.h"

namespace cadcam {

// Looks for a rotation after which the axis-parallel box of a mesh is clearly smaller.
template<class T> class qxOrientedBoxCalculator {
public:
    using Matrix = qxMatrix<T, 4, 4>;
    using Points = std::vector<qxTPoint3d<T>>;

    // The reduction is the part of its volume that the box has to lose.
    explicit qxOrientedBoxCalculator(T minimalReduction) : mMinimalReduction(minimalReduction) {}

    Matrix GetRotation(const qxTMesh<T>& mesh); // the identity when there is no such rotation
    qxOrientedRectangle2d<T> GetMinimalRectangle(int a, int b, const Points&); // seen in these coordinates
    // Turns about an axis so that the rectangle in the other two coordinates lies along them.
    Matrix GetAxisRotation(int a, int b, int axis, const Points&);
    static T GetBoxVolume(const Points&);

private:
    static Matrix LayLargestTriangleFlat(const qxTMesh<T>&);
    static Matrix TurnLeast(const Matrix& rotation);
    Matrix FindBetterRotation(const Points&, T& smallestVolume);

    qxConvexHull2d<T> mHull;
    std::vector<qxTPoint2d<T>> mProjected;
    T mMinimalReduction;
};

extern template class qxOrientedBoxCalculator<float>;
extern template class qxOrientedBoxCalculator<double>;

} // namespace cadcam
