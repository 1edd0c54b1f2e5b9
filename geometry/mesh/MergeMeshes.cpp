#include "geometry/mesh/MergeMeshes.h"

namespace cadcam {
namespace {

// The points of a mesh without any stay away, and so do its triangles. Units and precision are compared all
// the same.
template<class T> qxTMesh<T> CopyUsablePart(const qxTMesh<T>& mesh) {
    qxTMesh<T> copy(mesh);
    if (mesh.GetPoints().empty()) copy.Clear();
    return copy;
}

// In halves, so that no point moves more often than the number of meshes can be halved.
template<class T, class Iterator> qxTMesh<T> MergeHalves(Iterator first, Iterator last) {
    if (last - first == 1) return CopyUsablePart<T>(**first);
    const Iterator middle = first + (last - first) / 2;
    qxTMesh<T> merged = MergeHalves<T>(first, middle);
    merged.Merge(MergeHalves<T>(middle, last));
    return merged;
}

} // namespace

template<class T, class Iterator>
void MergeMeshes(qxTMesh<T>& target, const Iterator& first, const Iterator& last) {
    if (first != last) target.Merge(MergeHalves<T>(first, last));
}

#define QX_PRECISION(T)                                                                                      \
    template void MergeMeshes(qxTMesh<T>&, const std::vector<misc::qxAutoPointer<qxTMesh<T>>>::iterator&,    \
                              const std::vector<misc::qxAutoPointer<qxTMesh<T>>>::iterator&);                \
    template void MergeMeshes(qxTMesh<T>&,                                                                   \
                              const std::vector<misc::qxAutoPointer<qxTMesh<T>>>::const_iterator&,           \
                              const std::vector<misc::qxAutoPointer<qxTMesh<T>>>::const_iterator&);
QX_PRECISION(float)
QX_PRECISION(double)

} // namespace cadcam
