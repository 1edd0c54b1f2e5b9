#pragma once
#include "geometry/mesh/qxTMesh.h"

namespace cadcam {

struct qxMeshConverter {
    // Replaces the target's contents and units by the source's; the target keeps its own precision.
    template<class S, class D> static void Convert(const qxTMesh<S>& source, qxTMesh<D>& target);
};

} // namespace cadcam
using cadcam::qxMeshConverter;
