/*
 * Rebuilds a tool as a generic tool, a collection of placed holders, arbors, non-cutting and
 * cutting parts. Convert hands a visitor to the tool's Accept, the overload for the tool's branch
 * builds the entries, and SetResult gathers them in mResult, which Convert returns. Wires,
 * extruded and revolved tools become solid definitions, while saw blades and optic diamond tools
 * are meshed with a fixed tolerance. A branch without an overload of its own ends in an exception.
 */
#include "tools/qxToolToGenericToolConverter.h"

#include "geometry/core/qxScalarMath.h"
#include "tools/MillParameters.h"
#include "tools/qxEachTool.h"
#include "tools/qxGenericExtrudedConversion.h"
#include "tools/qxRevolvedToolApproximation.h"
#include "tools/qxSolidDefinitionVisitors.h"
#include "tools/qxToolMeshCreator.h"
#include "tools/qxTurningToolHelper.h"

namespace cadcam {

namespace {

using CuttingPart = qxCuttingPartDefinition<double>;
using NonCuttingPart = qxNonCuttingPartDefinition<double>;
using Placement = qxMatrix<double, 4, 4>;

template<class Part> qxToolPartEntry<Part> Place(const Part& part, double height = 0) {
    return {misc::MakeAuto<Part>(part),
            misc::MakeAuto<Placement>(Placement::CreateTranslation({0, 0, height}))};
}
template<class Part> qxToolPartEntries<Part> PlaceStack(const std::list<qxStackedPart<Part>>& stack) {
    qxToolPartEntries<Part> entries;
    for (const auto& [part, height] : stack) entries.push_back(Place(*part, height));
    return entries;
}

// Bodies that lie apart become parts of their own, so that each can shrink where it stands.
template<class Part>
qxToolPartEntries<Part> PlaceBodies(const std::vector<qx2dContour<double>>& profiles, std::int32_t units) {
    qxToolPartEntries<Part> entries;
    // The bodies go to height 0, because the contours already carry their heights, unlike the
    // holder and arbor of a plain revolved tool.
    for (const auto& profile : profiles)
        entries.push_back(Place(Part(qxRevolvedSolidDefinition<double>(profile, units))));
    return entries;
}

// Fine enough for ten degrees of the smallest corner to become a chord.
double GetInsertTolerance(const qxTool& tool) {
    constexpr double halfChord = 5;
    // A chord over an angle of 2h misses its arc by r * (1 - cos h), and h is 5 degrees here. A
    // corner radius of 0.4 gives 0.4 * 0.0038 = 0.0015.
    return (1 - mathdef::Cos(ToRadians(halfChord))) * qxTurningToolHelper::GetMinCornerRadius(tool);
}

template<class Part> Part MeshPart(const qxTool& tool, double tolerance, qxToolPartFlags part) {
    // The flag limits the mesh to one kind of part, so a tool with several kinds needs a call for
    // each.
    qxToolMeshCreator<double> creator(tolerance, 0, std::uint32_t(part));
    tool.Accept(creator);
    return Part(qxMeshSolidDefinition<double>(creator.GetMesh()));
}

class GenericToolConvertDispatcher : public qxToolBranchVisitor {
public:
    const misc::qxAutoPointer<qxGenericTool>& GetResult() const { return mResult; }

    using qxToolBranchVisitor::Visit;
    void Visit(const qxGenericTool& tool) override { mResult = misc::MakeAuto<qxGenericTool>(tool); }
    void Visit(const qxWireTool& wire) override {
        const qxWireSolidDefinition<double> solid(wire.GetDiameter(), wire.GetLength(), wire.GetUnits(),
                                                  wire.IsInfinite());
        SetResult(wire, {}, {}, {}, {Place(CuttingPart(solid))});
    }
    void Visit(const qxExtrudedTool& tool) override {
        // GetInsertTolerance needs a corner radius, so it is asked for typed tools alone. Others
        // are converted with a tolerance of 0.
        const bool isTyped = dynamic_cast<const qxTypedExtrudedTool*>(&tool);
        const auto solids = ConvertToGenericExtruded(tool, isTyped ? GetInsertTolerance(tool) : 0);
        SetResult(tool, {Place(solids->GetHolder())}, {Place(solids->GetArbor())}, {},
                  {Place(solids->GetCuttingPart())});
    }
    void Visit(const qxRevolvedTool& tool) override {
        // Holder and arbor stay out of the outline, since they are taken from the tool itself
        // below. Flags in the same order then pick the cutting and the non-cutting bodies.
        const qxRevolvedToolApproximation outline =
            CreateRevolvedToolApproximation(tool, 0, 0, {true, true, false, false}).value();
        const auto cutting =
            PlaceBodies<CuttingPart>(outline.GetPartsProfiles({true, false, false, false}), tool.GetUnits());
        const auto nonCutting = PlaceBodies<NonCuttingPart>(
            outline.GetPartsProfiles({false, true, false, false}), tool.GetUnits());
        // A generic revolved tool can stack several holders and arbors, listed with their heights.
        // Other tools have one of each: the arbor begins at the tool height, and the holder at the
        // height that includes the arbor.
        if (const auto* generic = dynamic_cast<const qxGenericRevolvedTool*>(&tool)) {
            const qxToolPartsContainer& parts = generic->GetPartsContainer();
            SetResult(tool, PlaceStack(parts.GetHolders()), PlaceStack(parts.GetArbors()), nonCutting,
                      cutting);
        } else {
            SetResult(tool, {Place(tool.GetHolder(), tool.GetToolHeightWithArbor())},
                      {Place(tool.GetArbor(), tool.GetToolHeight())}, nonCutting, cutting);
        }
    }
    void Visit(const qxSawingTool& saw) override {
        // The blade has to be meshed before the holder is placed, because the holder stands at the
        // height of the meshed blade.
        const CuttingPart blade = MeshPart<CuttingPart>(saw, 0.01f, qxCuttingPartFlag);
        SetResult(saw, {Place(saw.GetHolder(), blade.GetHeight())}, {}, {}, {Place(blade)});
    }
    void Visit(const qxOpticDiamondTool& tool) override {
        constexpr double tolerance = 0.001f;
        SetResult(tool, {Place(MeshPart<qxHolder>(tool, tolerance, qxHolderFlag))},
                  {Place(MeshPart<qxArbor>(tool, tolerance, qxArborFlag))},
                  {Place(MeshPart<NonCuttingPart>(tool, tolerance, qxNonCuttingPartFlag))},
                  {Place(MeshPart<CuttingPart>(tool, tolerance, qxCuttingPartFlag))});
    }
    void Visit(const qxTool&) override {
        throw misc::qxException(0, "Unknown tool in qxToolToGenericToolConverter!");
    }

private:
    void SetResult(const qxTool& tool, const qxGenericTool::Holders& holders,
                   const qxGenericTool::Arbors& arbors, const qxGenericTool::NonCuttingParts& nonCutting,
                   const qxGenericTool::CuttingParts& cutting) {
        mResult = misc::MakeAuto<qxGenericTool>(holders, arbors, nonCutting, cutting, tool.GetUnits());
    }

    misc::qxAutoPointer<qxGenericTool> mResult;
};

} // namespace

misc::qxAutoPointer<qxGenericTool> qxToolToGenericToolConverter::Convert(const qxTool& tool) {
    GenericToolConvertDispatcher dispatcher;
    tool.Accept(dispatcher);
    return dispatcher.GetResult();
}

} // namespace cadcam
