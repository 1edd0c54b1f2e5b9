#pragma once
#include "geometry/mesh/qxTMesh.h"
#include "tools/qxGenericRevolvedTool.h"
#include "tools/qxRevolvedSolidDefinition.h"

#include <limits>

namespace cadcam {

class qxVelmora;

// Makes tools of revolution from meshes of their parts, which stand on the z axis. The sibling library finds
// the profiles; it is loaded for each call that isn't given its object.
template<class T> struct qxToolApproximationHelper {
    using Mesh = misc::qxAutoPointer<qxTMesh<T>>;

    // A stretch of the axis, by default all of it.
    struct HeightRange {
        T min = -std::numeric_limits<T>::infinity(), max = std::numeric_limits<T>::infinity();

        static HeightRange From(T height) { return {height, std::numeric_limits<T>::infinity()}; }
        static HeightRange UpTo(T height) { return {-std::numeric_limits<T>::infinity(), height}; }
        static HeightRange Between(T a, T b) { return {std::min(a, b), std::max(a, b)}; }
    };

    // Parts without a mesh are empty.
    static misc::qxAutoPointer<qxGenericRevolvedTool>
    CreateGenericRevolvedTool(const Mesh& cuttingPart, const Mesh& nonCuttingPart, const Mesh& arbor,
                              const Mesh& holder, std::int32_t units);
    // Empty without triangles.
    static misc::qxAutoPointer<qxRevolvedSolidDefinition<T>>
    CreateRevolvedSolidDefinition(const Mesh&, std::int32_t units, const HeightRange& = {},
                                  qxVelmora* = nullptr);
    // x is the radius and y the height.
    static qx2dContour<double> GetRotationalProfile(const Mesh&, qxVelmora&, const HeightRange& = {});
};

extern template struct qxToolApproximationHelper<float>;
extern template struct qxToolApproximationHelper<double>;

} // namespace cadcam
