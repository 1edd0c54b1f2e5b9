/*
 * Meshes tools that consist of separate solids by adding the requested parts to one mesh, one
 * after the other. A generic tool lists its parts with their placements, while an extruded tool is
 * first converted to solids. AddPartMesh then applies the offset and the tolerance to each part.
 * Both creators refer to the tool but keep a copy of the options.
 */
#include "tools/meshes/ToolMeshCreators.h"
#include "tools/qxExtrudedTools.h"
#include "tools/qxGenericExtrudedConversion.h"
#include "tools/qxGenericTool.h"

// Tools whose parts are solids of their own.
namespace cadcam {

namespace {

using Mesh = qxTMesh<double>;

class qxGenericToolMeshCreator : public qxToolMeshBase<double> {
public:
    qxGenericToolMeshCreator(const qxGenericTool& tool, const qxToolMeshOptions& options)
        : mTool(tool), mOptions(options) {}

    misc::qxAutoPointer<Mesh> CreateMesh(bool) override {
        auto mesh = misc::MakeAuto<Mesh>(mTool.GetUnits());
        // A generic lambda, because the four lists hold entries of different types. A list may
        // have several entries or none, and an empty one adds nothing.
        const auto add = [&](qxToolPartFlags kind, const auto& entries) {
            if (!mOptions.Has(kind)) return;
            for (const auto& entry : entries) AddPartMesh(*mesh, *entry.part, *entry.placement, mOptions);
        };
        add(qxArborFlag, mTool.GetArbors());
        add(qxHolderFlag, mTool.GetHolders());
        add(qxCuttingPartFlag, mTool.GetCuttingParts());
        add(qxNonCuttingPartFlag, mTool.GetNonCuttingParts());
        return mesh;
    }

private:
    const qxGenericTool& mTool;
    qxToolMeshOptions mOptions;
};

class qxExtrudedToolMeshCreator : public qxToolMeshBase<double> {
public:
    qxExtrudedToolMeshCreator(const qxExtrudedTool& tool, const qxToolMeshOptions& options)
        : mTool(tool), mOptions(options) {}

    misc::qxAutoPointer<Mesh> CreateMesh(bool) override {
        // The parts are passed on by reference, so the converted solids have to live until the
        // last of them is added. The chord tolerance counts twice, here and again when the parts
        // are meshed.
        const auto solids = ConvertToGenericExtruded(mTool, mOptions.chordTolerance);
        auto mesh = misc::MakeAuto<Mesh>(mTool.GetUnits());
        const auto add = [&](qxToolPartFlags kind, const qxToolPartDefinition<double>& part) {
            if (mOptions.Has(kind)) AddPartMesh(*mesh, part, qxMatrix<double, 4, 4>(), mOptions);
        };
        add(qxCuttingPartFlag, solids->GetCuttingPart());
        add(qxArborFlag, solids->GetArbor());
        add(qxHolderFlag, solids->GetHolder());
        return mesh;
    }

private:
    const qxExtrudedTool& mTool;
    qxToolMeshOptions mOptions;
};

} // namespace

qxToolMeshCreatorPtr MakeMeshCreator(const qxGenericTool& tool, const qxToolMeshOptions& options) {
    return qxToolMeshCreatorPtr(new qxGenericToolMeshCreator(tool, options));
}

qxToolMeshCreatorPtr MakeMeshCreator(const qxExtrudedTool& tool, const qxToolMeshOptions& options) {
    return qxToolMeshCreatorPtr(new qxExtrudedToolMeshCreator(tool, options));
}

} // namespace cadcam
