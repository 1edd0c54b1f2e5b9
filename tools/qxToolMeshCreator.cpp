/*
 * Chooses a mesh creator by the class of the tool and runs it on demand. The tool has to accept
 * this visitor first, which fills mCreator, and GetMesh then asks that creator for the mesh.
 * Meshes are built in double whatever T is, and the float version converts the finished mesh.
 */
#include "tools/qxToolMeshCreator.h"

#include "geometry/mesh/qxMeshConverter.h"
#include "tools/meshes/ToolMeshCreators.h"
#include "tools/qxEachTool.h"
#include "tools/qxRevolvedToolMeshCreator.h"

namespace cadcam {

template<class T> qxToolMeshOptions qxToolMeshCreator<T>::GetOptions() const {
    // The least tolerance comes from T and not from double, so it suits the numbers in which the
    // mesh is handed out.
    return {.chordTolerance = mTolerance,
            .offset = mOffset,
            .parts = mParts,
            .extension = mExtension,
            .leastTolerance = qxTraits<T>::Eps};
}

template<class T> void qxToolMeshCreator<T>::Visit(const qxRavlinTool& tool) {
    mCreator = MakeMeshCreator(tool, GetOptions());
}
template<class T> void qxToolMeshCreator<T>::Visit(const qxOpticDiamondTool& tool) {
    mCreator = MakeMeshCreator(tool, GetOptions());
}
template<class T> void qxToolMeshCreator<T>::Visit(const qxGenericTool& tool) {
    mCreator = MakeMeshCreator(tool, GetOptions());
}
template<class T> void qxToolMeshCreator<T>::Visit(const qxSawingTool& tool) {
    mCreator = MakeMeshCreator(tool, GetOptions());
}
template<class T> void qxToolMeshCreator<T>::Visit(const qxExtrudedTool& tool) {
    mCreator = MakeMeshCreator(tool, GetOptions());
}
template<class T> void qxToolMeshCreator<T>::Visit(const qxRevolvedTool& tool) {
    // Revolved tools get their settings one by one and without mExtension, which reaches only the
    // creators that take the options.
    mCreator = misc::MakeAuto<qxRevolvedToolMeshCreator<double>>(tool, mTolerance, mOffset, mParts);
}

// A wire has the shape of a mill without holder and arbor, an endless one that of a mill with a flat end.
template<class T> void qxToolMeshCreator<T>::Visit(const qxWireTool& wire) {
    const std::int32_t units = wire.GetUnits();
    const double diameter = wire.GetDiameter(), length = wire.GetLength();
    // Holder and arbor are made in the wire's units, the same that the mill gets below, so that
    // its parts agree.
    const qxHolder holder(units);
    const qxArbor arbor(units);
    if (wire.IsInfinite())
        Visit(static_cast<const qxRevolvedTool&>(qxEndMill(diameter, holder, length, length, arbor, units)));
    else
        Visit(
            static_cast<const qxRevolvedTool&>(qxSpherMill(diameter, holder, length, length, arbor, units)));
}

template<class T> void qxToolMeshCreator<T>::Visit(const qxTool&) {
    throw misc::qxException(0, "Abstract class passed in ToolMeshCreator");
}

template<class T>
misc::qxAutoPointer<qxTMesh<T>> qxToolMeshCreator<T>::GetMesh(bool invertOrientation) const {
    // Needs an earlier Visit, since mCreator is dereferenced without a test.
    const auto mesh = mCreator->CreateMesh(invertOrientation);
    if constexpr (std::is_same_v<T, double>) {
        return mesh;
    } else {
        // The target takes over the units of the source, so the coordinates keep their meaning.
        auto converted = misc::MakeAuto<qxTMesh<T>>(mesh->GetUnits());
        qxMeshConverter::Convert(*mesh, *converted);
        return converted;
    }
}

template class qxToolMeshCreator<float>;
template class qxToolMeshCreator<double>;

} // namespace cadcam
