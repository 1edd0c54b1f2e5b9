#pragma once
#include "tools/qxToolMeshBase.h"
#include "tools/qxToolPartDefinition.h"
#include "tools/qxToolPartMeshCreator.h"

namespace cadcam {

class qxSawingTool;
class qxOpticDiamondTool;
class qxRavlinTool;
class qxGenericTool;
class qxExtrudedTool;

struct qxToolMeshOptions {
    double chordTolerance;
    double offset; // how far the surfaces move inwards, each part where it stands
    std::uint32_t parts = qxToolMeshBase<double>::All;
    double extension = 0; // of a saw's blade, towards the holder
    double leastTolerance = qxTraits<double>::Eps;

    bool Has(qxToolPartFlags part) const { return (parts & std::uint32_t(part)) != 0; }
    void CheckTolerance() const;
};

using qxToolMeshCreatorPtr = misc::qxAutoPointer<qxToolMeshBase<double>>;
// One for each branch of the tools. The tool has to live until the mesh is made.
qxToolMeshCreatorPtr MakeMeshCreator(const qxSawingTool&, const qxToolMeshOptions&);
qxToolMeshCreatorPtr MakeMeshCreator(const qxOpticDiamondTool&, const qxToolMeshOptions&);
qxToolMeshCreatorPtr MakeMeshCreator(const qxRavlinTool&, const qxToolMeshOptions&); // always the whole body
qxToolMeshCreatorPtr MakeMeshCreator(const qxGenericTool&, const qxToolMeshOptions&);
qxToolMeshCreatorPtr MakeMeshCreator(const qxExtrudedTool&, const qxToolMeshOptions&);

// Adds a part's mesh at its place, unless nothing is left of it.
void AddPartMesh(qxTMesh<double>& target, const qxToolPartDefinition<double>&,
                 const qxMatrix<double, 4, 4>& placement, const qxToolMeshOptions&);

} // namespace cadcam
