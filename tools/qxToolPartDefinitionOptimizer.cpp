/*
 * Replaces a tool by a copy whose revolved holders, arbors and other parts have normalized
 * profiles. Optimize clones the tool, lets the clone accept a visitor that rebuilds it from
 * optimized parts, and takes the result if there is one. The branches differ in how a tool is put
 * together again, but their revolved profiles pass through OptimizeSolidDefinition. The caller's
 * pointer changes, while the tool it pointed to is left alone.
 */
#include "tools/qxToolPartDefinitionOptimizer.h"

#include "tools/qxExtrudedTools.h"
#include "tools/qxGenericExtrudedConversion.h"
#include "tools/qxGenericRevolvedTool.h"
#include "tools/qxGenericTool.h"
#include "tools/qxRevolvedProfileNormalization.h"
#include "tools/qxSawingTools.h"
#include "tools/qxSolidDefinitionVisitors.h"
#include "tools/qxToolCloner.h"
#include "tools/qxToolRecreation.h"

namespace cadcam {

namespace {

using SolidPointer = qxToolPartDefinition<double>::SolidPointer;

// A profile that has no normal form stays as the attempt left it.
SolidPointer OptimizeSolidDefinition(const qxSolidDefinition<double>& solid) {
    // Only revolved solids have a profile to normalize here, and other kinds are handed back as
    // plain clones.
    if (GetSolidKind(solid) != qxSolidKind::Revolved) return CloneSolid(solid);
    qx2dContour<double> profile(CastToRevolvedSolid(solid).GetContour());
    qxRevolvedProfileNormalization::Normalize(profile, 1e-5);
    return misc::MakeAuto<qxRevolvedSolidDefinition<double>>(profile, solid.GetUnits());
}

template<class Kind> Kind OptimizePart(const Kind& part) {
    return Kind(*OptimizeSolidDefinition(*part.GetSolidDefinition()));
}

template<class Kind> qxToolPartEntries<Kind> OptimizeParts(qxToolPartEntries<Kind> entries) {
    // The entries came by value and each gets a new part, so the parts that the tool itself refers
    // to aren't changed.
    for (auto& entry : entries) entry.part = misc::MakeAuto<Kind>(OptimizePart(*entry.part));
    return entries;
}

// Leaves the result empty for tools without profiles.
class qxPartOptimizer : public qxToolBranchVisitor {
public:
    const misc::qxAutoPointer<const qxTool>& GetResult() const { return mResult; }

    using qxToolBranchVisitor::Visit;
    void Visit(const qxRevolvedTool& tool) override {
        const qxHolder holder = OptimizePart(tool.GetHolder());
        const qxArbor arbor = OptimizePart(tool.GetArbor());
        // A generic revolved tool is copied and changed in place, because its list of parts has to
        // be optimized as well. Other revolved tools are rebuilt from holder and arbor.
        const auto* generic = dynamic_cast<const qxGenericRevolvedTool*>(&tool);
        if (!generic) {
            mResult = RecreateTool(tool, holder, arbor);
            return;
        }
        // Its list has holders and arbors of its own.
        const auto optimized = misc::MakeAuto<qxGenericRevolvedTool>(*generic);
        optimized->ReplaceParts(holder, arbor);
        for (const auto& part : optimized->GetPartsContainer().GetParts()) {
            const SolidPointer solid = OptimizeSolidDefinition(*part->GetSolidDefinition());
            // AssignSolidDefinition doesn't touch the units of the part, so they are matched to
            // the new solid here. What this does to the old solid has no effect, since the next
            // line replaces it.
            part->SetUnits(solid->GetUnits(), false);
            part->AssignSolidDefinition(*solid);
        }
        mResult = optimized;
    }
    void Visit(const qxSawingTool& tool) override {
        mResult = RecreateTool(tool, OptimizePart(tool.GetHolder()), tool.GetArbor());
    }
    void Visit(const qxExtrudedTool& tool) override {
        // The generic form supplies a holder and a cutting part that can be optimized, and the
        // original tool is still needed to build the result.
        const auto generic = ConvertToGenericExtruded(tool, 0.01);
        mResult = MakeGenericExtrudedTool(tool, OptimizePart(generic->GetHolder()),
                                          OptimizePart(generic->GetCuttingPart()));
    }
    void Visit(const qxGenericTool& tool) override {
        mResult = misc::MakeAuto<qxGenericTool>(
            OptimizeParts(tool.GetHolders()), OptimizeParts(tool.GetArbors()),
            OptimizeParts(tool.GetNonCuttingParts()), OptimizeParts(tool.GetCuttingParts()), tool.GetUnits());
    }
    void Default(const qxTool&) override {}

private:
    misc::qxAutoPointer<const qxTool> mResult;
};

} // namespace

void qxToolPartDefinitionOptimizer::Optimize(misc::qxAutoPointer<const qxTool>& tool) {
    // This stands outside the try block, so a tool that can't be cloned raises its exception to
    // the caller and the pointer keeps its value. The pointer must not be null.
    tool = CloneTool(*tool);
    try {
        qxPartOptimizer optimizer;
        tool->Accept(optimizer);
        if (optimizer.GetResult()) tool = optimizer.GetResult();
    } catch (...) {
        // The copy is as good a tool as the caller's was.
    }
}

} // namespace cadcam
