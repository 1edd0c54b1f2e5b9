/*
 * Wraps a triangle mesh as a solid and answers for its units, equality and bounding box.
 * Constructors and setters end in SetMeshPointer, which has the box worked out before the mesh is
 * put in place. A mesh given by pointer is shared, and one given by reference is copied.
 */
#include "tools/qxMeshSolidDefinition.h"

namespace cadcam {

template<class T>
qxMeshSolidDefinition<T>::qxMeshSolidDefinition(std::int32_t units)
    : qxMeshSolidDefinition(qxTMesh<T>(units)) {}

// The pointer must not be null, as the units are read from it before SetMeshPointer tests it.
template<class T>
qxMeshSolidDefinition<T>::qxMeshSolidDefinition(const MeshPointer& mesh)
    : qxSolidDefinition<T>(mesh->GetUnits()) {
    SetMeshPointer(mesh);
}

template<class T>
qxMeshSolidDefinition<T>::qxMeshSolidDefinition(const qxTMesh<T>& mesh)
    : qxSolidDefinition<T>(mesh.GetUnits()) {
    SetMesh(mesh);
}

template<class T> bool qxMeshSolidDefinition<T>::operator==(const qxMeshSolidDefinition& other) const {
    return this == &other || (this->HasSameUnits(other) && GetMesh() == other.GetMesh());
}

// The mesh may belong to other solids too, and to the host: they keep it as it is.
template<class T> void qxMeshSolidDefinition<T>::Scale(std::int32_t units, const double& factor) {
    if (GetMesh().GetUnits() == units) return;
    // A copy is converted and then swapped in through SetMeshPointer, which prepares the box of
    // the new mesh.
    const auto mesh = misc::MakeAuto<qxTMesh<T>>(GetMesh());
    mesh->SetUnits(units, factor == 1.0);
    SetMeshPointer(mesh);
}

template<class T> qx3dBoundingBox<T> qxMeshSolidDefinition<T>::GetBoundingBox() const {
    return GetMesh().GetBoundingBox();
}

template<class T> void qxMeshSolidDefinition<T>::SetMesh(const qxTMesh<T>& mesh) {
    SetMeshPointer(misc::MakeAuto<qxTMesh<T>>(mesh));
}

template<class T> void qxMeshSolidDefinition<T>::SetMeshPointer(const MeshPointer& mesh) {
    if (mesh) std::as_const(*mesh).GetBoundingBox(); // now, as threads will ask for it at once
    mMesh = mesh;
}

template class qxMeshSolidDefinition<float>;
template class qxMeshSolidDefinition<double>;

} // namespace cadcam
