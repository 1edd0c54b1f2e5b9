/*
 * Turns a revolving tool into lists of primitives, sorted by part. Convert makes a Factory for one
 * call and lets the tool pick its Visit: mills and drills with fixed shapes hand over a function
 * that fills the cutting, non-cutting and tip sections, while generic revolved tools bring a stack
 * of solids for each part. Holders and arbors are converted from their solids in both cases. The
 * outcome gathers in the parts field, which has an entry for each entry of the given info from the
 * start, so that it can be indexed by qxCollToolPartIndex even where nothing was added.
 */
#include "collision/conversion/qxTool2PrimitiveConversionFactory.h"

#include "collision/conversion/Solid2PrimitiveConverter.h"
#include "collision/conversion/ToolSections.h"
#include "collision/conversion/qxcollCoreException.h"
#include "tools/qxBarrelAdvancedMill.h"
#include "tools/qxDrills.h"
#include "tools/qxGenericRevolvedTool.h"
#include "tools/qxSolidDefinitionVisitors.h"
#include "tools/qxSpecialTools.h"
#include "tools/qxToolPartProfileValidation.h"

namespace cc {

namespace {

using Solid = cadcam::qxToolPartDefinition<double>::SolidPointer;

// Checks the solids of holders and arbors before they are converted. Meshes pass without a check,
// revolved solids have their contour validated, and the template catches the remaining kinds,
// since the two plain overloads win for an exact match.
class ToolPartValidator : public cadcam::qxEachSolidDefinition<ToolPartValidator, double> {
public:
    void Handle(const cadcam::qxMeshSolidDefinition<double>&) {}
    void Handle(const cadcam::qxRevolvedSolidDefinition<double>& solid) {
        cadcam::qxToolPartProfileValidation().Validate(solid.GetContour());
    }
    template<class Other> [[noreturn]] void Handle(const Other&) {
        throw misc::qxException(
            0, "cc::qxTool2PrimitiveConversionFactory::ToolPartValidator::Visit: not implemented");
    }
};

// Parts of generic tools start at any height.
class CollCoreGenericRevolvedToolProfileValidation : public cadcam::qxToolPartProfileValidation {
    void OnBadStartHeight() const override {}
};

class Factory : public cadcam::qxToolVisitor {
public:
    std::vector<ConvertedToolPart> parts;

    Factory(const qxCollToolInfo& info, const qxCollMesh::ObjectPtr& obstacle)
        : mInfo(info), mObstacle(obstacle) {
        // Each entry takes its tolerance and active flag from the info and starts without lists or
        // sources.
        for (const auto& part : info.parts) parts.push_back({{{}, part.tolerance, part.isActive}, {}});
    }

    using qxToolVisitor::Visit;
    // The functions named here fill the sections of one kind of tool. To support another kind, add
    // an override with its function; without one the tool ends in Default and throws.
    void Visit(const cadcam::qxEndMill& tool) override { Convert(tool, ConvertEndMill); }
    void Visit(const cadcam::qxBullMill& tool) override { Convert(tool, ConvertBullMill); }
    void Visit(const cadcam::qxSpherMill& tool) override { Convert(tool, ConvertSpherMill); }
    void Visit(const cadcam::qxTaperMill& tool) override { Convert(tool, ConvertTaperMill); }
    void Visit(const cadcam::qxLolMill& tool) override { Convert(tool, ConvertLolMill); }
    void Visit(const cadcam::qxSlotMill& tool) override { Convert(tool, ConvertSlotMill); }
    void Visit(const cadcam::qxDoveMill& tool) override { Convert(tool, ConvertDoveMill); }
    void Visit(const cadcam::qxChamferMill& tool) override { Convert(tool, ConvertChamferMill); }
    void Visit(const cadcam::qxFaceMill& tool) override { Convert(tool, ConvertFaceMill); }
    void Visit(const cadcam::qxDrill& tool) override { Convert(tool, ConvertDrill); }
    void Visit(const cadcam::qxCtrDrill& tool) override { Convert(tool, ConvertCtrDrill); }
    void Visit(const cadcam::qxReamer& tool) override { Convert(tool, ConvertReamer); }
    void Visit(const cadcam::qxBarrelMill& tool) override { Convert(tool, ConvertBarrelMill); }
    void Visit(const cadcam::qxBarrelAdvancedMill& tool) override {
        Convert(tool, ConvertBarrelAdvancedMill);
    }
    void Visit(const cadcam::qxBarrelTangentMill& tool) override { Convert(tool, ConvertBarrelTangentMill); }
    void Visit(const cadcam::qxBarrelTaperMill& tool) override { Convert(tool, ConvertBarrelTaperMill); }
    void Visit(const cadcam::qxBarrelBarrSecMill& tool) override { Convert(tool, ConvertBarrelBarrSecMill); }
    void Visit(const cadcam::qxBarrelLensMill& tool) override { Convert(tool, ConvertBarrelLensMill); }
    void Visit(const cadcam::qxBarrelDProfMill& tool) override { Convert(tool, ConvertBarrelDProfMill); }
    void Visit(const cadcam::qxConvexTipMill& tool) override { Convert(tool, ConvertConvexTipMill); }

    void Visit(const cadcam::qxWireTool& wire) override {
        // The mill below needs a real length, which an infinite wire can't give.
        if (wire.IsInfinite()) throw misc::qxException(0, "Can't convert infinite wire tool to primitive.");
        const auto units = wire.GetUnits();
        Convert(cadcam::qxEndMill(wire.GetDiameter(), cadcam::qxHolder(units), wire.GetLength(),
                                  wire.GetLength(), cadcam::qxArbor(units), units),
                ConvertEndMill);
    }

    void Visit(const cadcam::qxGenericRevolvedTool& tool) override {
        const auto& container = tool.GetPartsContainer();
        const auto cuttingParts = container.GetCuttingParts();
        const auto nonCuttingParts = container.GetNonCuttingParts();
        // Both stacks are checked before the first solid is converted. This holds for the cutting
        // parts even if they are inactive and will be left out.
        Validate(cuttingParts);
        Validate(nonCuttingParts);
        AddStack(qxHolder, container.GetHolders(), nullptr);
        AddStack(qxArbor, container.GetArbors(), nullptr);
        AddStack(qxNonCutting, nonCuttingParts, "Could not connect passed contours (NONCUTTINGPART: ");
        // The cutting part alone depends on its active flag here. The others are converted in any
        // case, and their entries keep the flag for the reader of the result.
        if (parts[qxCutting].part.isActive)
            AddStack(qxCutting, cuttingParts, "Could not connect passed contours (CUTTINGPART: ");
    }

    void Default(const cadcam::qxTool&) override {
        throw misc::qxException(0, "qxTool2PrimitiveConversionFactory: Not Implemented");
    }

private:
    // Tool is deduced from both arguments, so a function for another kind of tool does not
    // compile.
    template<class Tool> void Convert(const Tool& tool, void (*convert)(const Tool&, ToolSections&)) {
        ConvertHolderAndArbor(tool);
        ToolSections sections(mInfo.parts[qxCutting].tolerance, mInfo.parts[qxNonCutting].tolerance);
        convert(tool, sections);
        // The tip has no entry of its own and becomes the end of the cutting list. This has to
        // happen before that list is moved away.
        if (mInfo.isTipActive) sections.cutting.Append(sections.tip);
        if (parts[qxCutting].part.isActive) AddList(qxCutting, std::move(sections.cutting));
        AddList(qxNonCutting, std::move(sections.nonCutting));
    }

    void ConvertHolderAndArbor(const cadcam::qxTool& tool) {
        const Solid &holder = tool.GetHolder().GetSolidDefinition(),
                    &arbor = tool.GetArbor().GetSolidDefinition();
        // Both solids are validated before either is added, so a bad arbor throws before any work
        // is done on the holder.
        ToolPartValidator validator;
        holder->Accept(validator);
        arbor->Accept(validator);
        // The arbor starts where the tool ends, and the holder at the height that includes the
        // arbor.
        AddSolid(qxHolder, holder, tool.GetToolHeightWithArbor());
        AddSolid(qxArbor, arbor, tool.GetToolHeight());
    }

    void AddList(qxCollToolPartIndex index, qxPrimitiveVector list) {
        // Empty lists are never stored, so a part without shapes has no lists at all.
        if (list.GetCount() > 0) parts[index].part.lists.push_back(std::move(list));
    }

    void AddSolid(qxCollToolPartIndex index, const Solid& solid, double height) {
        // A box that was never set means a solid without any geometry, such as the holder of a
        // tool that has none.
        if (!solid->GetBoundingBox().IsInitialized()) return;
        auto list =
            Solid2PrimitiveConverter::Convert(*solid, height, mInfo.parts[qxCutting].tolerance, mObstacle);
        // AddList would drop an empty list without a word, and the source below would then have no
        // list. Leaving here keeps lists[i] and sources[i] together for parts made of solids.
        if (list.GetCount() == 0) return;
        AddList(index, std::move(list));
        parts[index].sources.push_back({solid, height});
    }

    template<class Stack> static void Validate(const Stack& stack) {
        for (const auto& entry : stack) {
            cadcam::qxRevolvedSolidExtractor extractor;
            entry.part->GetSolidDefinition()->Accept(extractor);
            CollCoreGenericRevolvedToolProfileValidation().Validate(extractor.GetDefinition().GetContour());
        }
    }

    // The text, with the part's number, is for profiles that fall apart.
    template<class Stack> void AddStack(qxCollToolPartIndex index, const Stack& stack, const char* refusal) {
        // Counts from 1 and includes entries that add no list, so the number in the message is the
        // position in the stack.
        int number = 0;
        for (const auto& entry : stack) {
            ++number;
            try {
                AddSolid(index, entry.part->GetSolidDefinition(), entry.offset);
            } catch (const cadcam::qxcadcamException& error) {
                // Error 2179 becomes a message that names the part: the third non-cutting part
                // gives "Could not connect passed contours (NONCUTTINGPART: 3) ". Other errors,
                // and those of holders and arbors, for which refusal is null, pass on unchanged.
                if (!refusal || error.GetErrorCode() != 2179) throw;
                throw misc::qxException(0, refusal + std::to_string(number) + ") ");
            }
        }
    }

    // Both are references to the arguments of Convert, so a Factory must not outlive that call.
    const qxCollToolInfo& mInfo;
    const qxCollMesh::ObjectPtr& mObstacle;
};

} // namespace

std::vector<ConvertedToolPart>
qxTool2PrimitiveConversionFactory::Convert(const cadcam::qxTool& tool, const qxCollToolInfo& info,
                                           const qxCollMesh::ObjectPtr& obstacle) {
    // The tip is added to the cutting list, which is not stored for an inactive cutting part, so
    // the tip would be lost without notice.
    if (info.isTipActive && !info.parts[qxCutting].isActive) throw qxcollCoreException(7005);
    Factory factory(info, obstacle);
    tool.Accept(factory);
    // A member of a local object is not moved on return by itself; without std::move the lists
    // would be copied.
    return std::move(factory.parts);
}

} // namespace cc
