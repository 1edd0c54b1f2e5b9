/*
 * Writes a cutting tool as one record: a code for its class, then its values in an order fixed per
 * class, with no field names. A first visitor checks that the tool has a record at all; a second
 * one lists the values and passes them to Fields, which picks the way to write each by its type.
 * Parts go from there to a visitor for solids, which calls back into the same Fields. Contours and
 * meshes end in mHelper, so a mesh that occurs in several tools written through the same helper is
 * stored once.
 */
#include "serialization/qxBOTools.h"

#include "serialization/ToolRecordCode.h"
#include "tools/qxEachTool.h"
#include "tools/qxSolidDefinitionVisitors.h"

namespace cadcam {
namespace {

// Thrown both for a tool that reaches the fallback Visit and for one that reaches no handler at
// all.
constexpr std::uint32_t UnknownTool = 2339;

// Tools of the host's own classes have no record; neither has a tool with missing parts.
class qxRecordedTool : public qxEachTool<qxRecordedTool> {
public:
    bool IsFound() const { return mFound; }

    using qxEachTool::Visit;
    // Compiled once per tool class, so the branch has to be decided at compile time: the other
    // classes need not have the four part lists, and the calls would not compile for them.
    template<class Tool> void Handle(const Tool& tool) {
        if constexpr (std::is_same_v<Tool, qxGenericTool>) {
            CheckParts(tool.GetHolders());
            CheckParts(tool.GetArbors());
            CheckParts(tool.GetCuttingParts());
            CheckParts(tool.GetNonCuttingParts());
        }
        mFound = true;
    }
    void Visit(const qxTool&) override { throw qxcadcamException(UnknownTool); }

private:
    template<class Entries> static void CheckParts(const Entries& entries) {
        for (const auto& entry : entries) (void)*entry.part; // an empty pointer throws
    }

    bool mFound = false;
};

// Writes values of all kinds that records consist of, in the order in which they are given.
class Fields {
public:
    Fields(misc::qxBOBasicTypes& writer, qxBOHelper& helper) : mWriter(writer), mHelper(helper) {}
    // The fold over the comma operator runs left to right, so the order of the arguments is the
    // order in the stream. Put(code, units, angle) makes three PutOne calls, and overload
    // resolution on each type decides how the value is written.
    template<class... Values> void Put(const Values&... values) { (PutOne(values), ...); }

private:
    void PutOne(double value) { mWriter.Write(value); }
    void PutOne(bool value) { mWriter.Write(value); }
    void PutOne(std::int32_t value) { mWriter.Write(value); }
    // Written through the signed type, so values from 2^31 up come out as negative numbers with
    // the same 32 bits; 4294967295 becomes -1.
    void PutOne(std::uint32_t value) { mWriter.Write(std::int32_t(value)); }
    void PutOne(std::size_t count) { mWriter.WriteSize(count); }
    void PutOne(ToolRecordCode code) { mWriter.Write(std::int32_t(code)); }
    void PutOne(SolidTag tag) { mWriter.Write(std::int32_t(tag)); }
    void PutOne(ToolPartTag tag) { mWriter.Write(std::int32_t(tag)); }
    void PutOne(const qxstring& text) { mWriter.Write(text); }
    void PutOne(const qx2dContour<double>& contour) { mHelper << contour; }
    void PutOne(const qx3dPoint<double>& point) { mHelper.WritePoint(point.GetPoint()); }
    void PutOne(const misc::qxAutoPointer<qxTMesh<double>>& mesh) {
        mHelper.WriteMesh(misc::qxAutoPointer<const qxTMesh<double>>(mesh));
    }
    void PutOne(const qxMatrix<double, 4, 4>& matrix) {
        for (const double element : matrix.m) PutOne(element);
    }
    void PutOne(const qxShoulder& shoulder) {
        Put(shoulder.GetUnits(), shoulder.GetShoulderDiameter(), shoulder.GetShoulderBaseLength());
    }
    void PutOne(const qxBarrelAdvancedMill::Definition& definition) {
        Put(definition.GetUnits(), definition.GetType(), definition.GetValue());
    }
    // Of a part, its solid is everything that readers need.
    void PutOne(const qxToolPartDefinition<double>&);

    misc::qxBOBasicTypes& mWriter;
    qxBOHelper& mHelper;
};

// Writes a solid with its units first and its tag second, the reverse of tools, which start with
// their code. The handlers call back into the Fields that asked for the solid, so the solid lands
// right where the part stood in the caller's list of values.
class qxBinSolidDefinition : public qxEachSolidDefinition<qxBinSolidDefinition, double> {
public:
    explicit qxBinSolidDefinition(Fields& fields) : mFields(fields) {}

    void Handle(const qxRevolvedSolidDefinition<double>& solid) {
        mFields.Put(solid.GetUnits(), SolidTag::Revolved, solid.GetContour());
    }
    void Handle(const qxExtrudedSolidDefinition<double>& solid) {
        const auto& profile = solid.GetProfile();
        // The count goes before the contours because a profile may have several, and the plane's
        // values can be found only once that number of contours has been read.
        mFields.Put(solid.GetUnits(), SolidTag::Extruded, profile.contours.size());
        for (const auto& contour : profile.contours) mFields.Put(contour);
        mFields.Put(profile.planeOffset, profile.planeNormal, solid.GetExtrusionDirection());
    }
    void Handle(const qxMeshSolidDefinition<double>& solid) {
        mFields.Put(solid.GetUnits(), SolidTag::Mesh, solid.GetMeshPointer());
    }
    void Handle(const qxTurningSolidDefinition<double>& solid) {
        mFields.Put(solid.GetUnits(), SolidTag::Turning, solid.GetInsertType(), solid.GetType(),
                    solid.GetShankKind(), solid.GetHand(), solid.GetThickness());
        for (char letter = 'A'; letter <= 'I'; ++letter) mFields.Put(solid.GetParameter(letter));
    }
    void Handle(const qxWireSolidDefinition<double>& solid) {
        mFields.Put(solid.GetUnits(), SolidTag::Wire, solid.GetDiameter(), solid.GetLength(),
                    solid.IsInfinite());
    }
    void Handle(const qxContourTurningSolidDefinition<double>& solid) {
        // Hand and shank kind stand in the opposite order from the turning solid above, and follow
        // the thickness instead of preceding it.
        mFields.Put(solid.GetUnits(), SolidTag::ContourTurning, solid.GetContour(), solid.GetThickness(),
                    solid.GetHand(), solid.GetShankKind());
    }

private:
    Fields& mFields;
};

// Stands below qxBinSolidDefinition because it needs the complete class. The kind of part is not
// written; it follows from the part's position in the record or from a tag that the caller has put
// before it.
void Fields::PutOne(const qxToolPartDefinition<double>& part) {
    qxBinSolidDefinition solid(*this);
    part.GetSolidDefinition()->Accept(solid);
}

// A part of a list that holds parts of all kinds.
class qxBinToolPartDefinition : public qxToolPartDefinitionVisitor<double> {
public:
    explicit qxBinToolPartDefinition(Fields& fields) : mFields(fields) {}
    void Visit(const qxHolderDefinition<double>& part) override { mFields.Put(ToolPartTag::Holder, part); }
    void Visit(const qxArborDefinition<double>& part) override { mFields.Put(ToolPartTag::Arbor, part); }
    void Visit(const qxNonCuttingPartDefinition<double>& part) override {
        mFields.Put(ToolPartTag::NonCuttingPart, part);
    }
    void Visit(const qxCuttingPartDefinition<double>& part) override {
        mFields.Put(ToolPartTag::CuttingPart, part);
    }

private:
    Fields& mFields;
};

// Holds the record layouts of the tool classes. Typed revolved tools, taps and inserts get their
// shared fields from the private templates, and the other classes list their fields in full. The
// orders differ between similar tools, so two that look alike cannot share a call without changing
// the format.
class qxBinTool : public qxToolVisitor {
public:
    explicit qxBinTool(Fields& fields) : mFields(fields) {}

    using qxToolVisitor::Visit;
    void Visit(const qxCtrDrill& tool) override {
        // The four values of this class land between the units and the diameter: CtrDrill, units,
        // tip angle, shoulder angle, tip diameter, tip length, diameter, then the rest of the
        // shared fields.
        PutRevolved(ToolRecordCode::CtrDrill, tool, tool.GetTipAngle(), tool.GetShoulderAngle(),
                    tool.GetTipDiameter(), tool.GetTipLength());
    }
    void Visit(const qxSpotDrill& tool) override {
        PutRevolved(ToolRecordCode::SpotDrill, tool, tool.GetTipAngle());
    }
    void Visit(const qxDrill& tool) override { PutRevolved(ToolRecordCode::Drill, tool, tool.GetTipAngle()); }
    void Visit(const qxTapRH& tool) override { PutTap(ToolRecordCode::TapRH, tool); }
    void Visit(const qxTapLH& tool) override { PutTap(ToolRecordCode::TapLH, tool); }
    void Visit(const qxReamer& tool) override {
        PutRevolved(ToolRecordCode::Reamer, tool);
        // Unlike the own values of the other tools that use PutRevolved, this one goes after the
        // shared fields, so it is the last value of the record, behind the shoulder. Passing it to
        // PutRevolved would move it in front of the diameter.
        mFields.Put(tool.GetChamferDistance());
    }
    void Visit(const qxBoreBar& tool) override {
        PutRevolved(ToolRecordCode::BoreBar, tool, tool.GetCornerRadius(), tool.GetTaperAngle(),
                    tool.GetCornerRadiusType());
    }
    void Visit(const qxCntrBore& tool) override { PutRevolved(ToolRecordCode::CntrBore, tool); }
    void Visit(const qxCSink& tool) override {
        PutRevolved(ToolRecordCode::CSink, tool, tool.GetCornerRadius(), tool.GetCornerRadiusType(),
                    tool.GetTipAngle());
    }
    void Visit(const qxEndMill& tool) override { PutRevolved(ToolRecordCode::EndMill, tool); }
    void Visit(const qxSpherMill& tool) override { PutRevolved(ToolRecordCode::SpherMill, tool); }
    void Visit(const qxChamferMill& tool) override {
        // The same four values as for qxFaceMill below, but in another order: radius, type, taper,
        // outside diameter here, and radius, outside diameter, taper, type there.
        PutRevolved(ToolRecordCode::ChamferMill, tool, tool.GetCornerRadius(), tool.GetCornerRadiusType(),
                    tool.GetTaperAngle(), tool.GetOutsideDiameter());
    }
    void Visit(const qxFaceMill& tool) override {
        PutRevolved(ToolRecordCode::FaceMill, tool, tool.GetCornerRadius(), tool.GetOutsideDiameter(),
                    tool.GetTaperAngle(), tool.GetCornerRadiusType());
    }
    void Visit(const qxSlotMill& tool) override {
        PutRevolved(ToolRecordCode::SlotMill, tool, tool.GetLowerCornerRadius(), tool.GetUpperCornerRadius(),
                    tool.GetCornerRadiusType());
    }
    void Visit(const qxRadMill& tool) override {
        PutRevolved(ToolRecordCode::RadMill, tool, tool.GetCornerRadius());
    }
    void Visit(const qxDoveMill& tool) override {
        PutRevolved(ToolRecordCode::DoveMill, tool, tool.GetCornerRadius(), tool.GetTaperAngle(),
                    tool.GetCornerRadiusType());
    }
    void Visit(const qxTaperMill& tool) override {
        PutRevolved(ToolRecordCode::TaperMill, tool, tool.GetCornerRadius(), tool.GetTaperAngle(),
                    tool.GetCornerRadiusType());
    }
    void Visit(const qxLolMill& tool) override {
        PutRevolved(ToolRecordCode::LolMill, tool, tool.GetOutsideDiameter());
    }
    void Visit(const qxBullMill& tool) override {
        PutRevolved(ToolRecordCode::BullMill, tool, tool.GetCornerRadius());
    }
    void Visit(const qxConvexTipMill& tool) override {
        PutRevolved(ToolRecordCode::ConvexTipMill, tool, tool.GetCornerRadius(), tool.GetConvexTipRadius(),
                    tool.GetFlatnessRadius());
    }

    void Visit(const qxBarrelMill& tool) override {
        PutRevolved(ToolRecordCode::BarrelMill, tool, tool.GetUpperDiameter(), tool.GetCornerRadius(),
                    tool.GetProfileRadius());
    }
    // Half of the numbers follow from the others; readers drop them.
    void Visit(const qxBarrelAdvancedMill& tool) override {
        // The last three of the own values are definitions, each of which unfolds into units, type
        // and value, so they add nine values to the seven before them, ahead of the shared
        // diameter.
        PutRevolved(ToolRecordCode::BarrelAdvancedMill, tool, tool.GetProfileRadius(), tool.GetCornerRadius(),
                    tool.GetReferenceDiameter(), tool.GetUpperDiameter(), tool.GetCornerRadiusType(),
                    tool.GetProfileAxialPosition(), tool.GetProfileRadialPosition(),
                    tool.GetFluteHeightDefinition(), tool.GetAxialPositionDefinition(),
                    tool.GetRadialPositionDefinition());
    }
    void Visit(const qxBarrelTangentMill& tool) override {
        PutRevolved(ToolRecordCode::BarrelTangentMill, tool, tool.GetUpperDiameter(), tool.GetProfileRadius(),
                    tool.GetCornerRadius());
    }
    void Visit(const qxBarrelLensMill& tool) override {
        PutRevolved(ToolRecordCode::BarrelLensMill, tool, tool.GetLensRadius(), tool.GetCornerRadius());
    }
    void Visit(const qxBarrelTaperMill& tool) override {
        PutRevolved(ToolRecordCode::BarrelTaperMill, tool, tool.GetTaperAngle(), tool.GetCornerRadius(),
                    tool.GetProfileRadius(), tool.GetUpperCornerRadius(), tool.GetTipDiameter());
    }
    void Visit(const qxBarrelBarrSecMill& tool) override {
        PutRevolved(ToolRecordCode::BarrelBarrSecMill, tool, tool.GetUpperDiameter(),
                    tool.GetUpperCornerRadius(), tool.GetProfileRadius(), tool.GetCornerRadius(),
                    tool.GetProfileAxialPosition());
    }
    void Visit(const qxBarrelDProfMill& tool) override {
        PutRevolved(ToolRecordCode::BarrelDProfMill, tool, tool.GetUpperProfileRadius(),
                    tool.GetCornerRadius(), tool.GetLowerProfileRadius());
    }

    void Visit(const qxTriangleTurningTool& tool) override {
        // For inserts the own values follow the holder, instead of preceding the shared values as
        // for the revolved tools; a triangle gives code, thickness, holder, corner radius,
        // inscribed circle diameter.
        PutInsert(ToolRecordCode::TriangleTurningTool, tool, tool.GetCornerRadius(),
                  tool.GetInscribedCircleDiameter());
    }
    void Visit(const qxDiamondTurningTool& tool) override {
        PutInsert(ToolRecordCode::DiamondTurningTool, tool, tool.GetCornerRadius(),
                  tool.GetInscribedCircleDiameter(), tool.GetFormAngle());
    }
    void Visit(const qxParallelogramTurningTool& tool) override {
        PutInsert(ToolRecordCode::ParallelogramTurningTool, tool, tool.GetCornerRadius(), tool.GetFormAngle(),
                  tool.GetWidth(), tool.GetCuttingEdgeDistance());
    }
    void Visit(const qxSquareTurningTool& tool) override {
        PutInsert(ToolRecordCode::SquareTurningTool, tool, tool.GetCornerRadius(),
                  tool.GetInscribedCircleDiameter());
    }
    void Visit(const qxPentagonalTurningTool& tool) override {
        PutInsert(ToolRecordCode::PentagonalTurningTool, tool, tool.GetCornerRadius(),
                  tool.GetInscribedCircleDiameter());
    }
    void Visit(const qxRoundTurningTool& tool) override {
        PutInsert(ToolRecordCode::RoundTurningTool, tool, tool.GetDiameter());
    }
    void Visit(const qxOctagonalTurningTool& tool) override {
        PutInsert(ToolRecordCode::OctagonalTurningTool, tool, tool.GetCornerRadius(),
                  tool.GetInscribedCircleDiameter());
    }
    void Visit(const qxHexagonalTurningTool& tool) override {
        PutInsert(ToolRecordCode::HexagonalTurningTool, tool, tool.GetCornerRadius(),
                  tool.GetInscribedCircleDiameter());
    }
    void Visit(const qxGrooveTurningTool& tool) override {
        // All five parameters are written whatever the groove type is, so the number of values in
        // the record does not depend on it.
        PutInsert(ToolRecordCode::GrooveTurningTool, tool, tool.GetGrooveType(), tool.GetCornerRadius(),
                  tool.GetParameterA(), tool.GetParameterB(), tool.GetParameterC(), tool.GetParameterD(),
                  tool.GetParameterE());
    }
    void Visit(const qxContourTurningTool& tool) override {
        mFields.Put(ToolRecordCode::ContourTurningTool, tool.GetContour(), tool.GetThickness(),
                    tool.GetHolder());
    }

    void Visit(const qxGenericRevolvedTool& tool) override {
        // The count and the tags are both needed: the list can mix holders, arbors, cutting and
        // non-cutting parts, so each part has to say what it is. The text closes the record.
        const auto& parts = tool.GetPartsContainer().GetParts();
        mFields.Put(ToolRecordCode::GenericRevolvedTool, tool.GetUnits(), parts.size());
        qxBinToolPartDefinition writer(mFields);
        for (const auto& part : parts) part->Accept(writer);
        mFields.Put(tool.GetText());
    }
    void Visit(const qxGenericExtrudedTool& tool) override {
        mFields.Put(ToolRecordCode::GenericExtrudedTool, tool.GetUnits(), tool.GetCuttingPart(),
                    tool.GetHolder());
    }
    void Visit(const qxWireTool& tool) override {
        mFields.Put(ToolRecordCode::WireTool, tool.GetUnits(), tool.GetDiameter(), tool.GetLength(),
                    tool.IsInfinite());
    }
    void Visit(const qxGenericSawingTool& tool) override {
        mFields.Put(ToolRecordCode::GenericSawingTool, tool.GetUnits(), tool.GetBladeThickness(),
                    tool.GetHolder());
    }
    void Visit(const qxChainSawTool& tool) override {
        mFields.Put(ToolRecordCode::ChainSawTool, tool.GetUnits(), tool.GetCornerRadius(),
                    tool.GetIntOption1(), tool.GetIntOption2(), tool.GetBladeWidth(),
                    tool.GetBladeThickness(), tool.GetBladeLength(), tool.GetStraightBladeLength(),
                    tool.GetBladeUpperWidth(), tool.GetHolder());
    }
    void Visit(const qxGenericTool& tool) override {
        // All four counts go first, then the lists in the same order as their counts. With 1
        // arbor, 2 holders, 1 cutting part and no non-cutting part, the counts are 1, 2, 1, 0 and
        // four pairs of solid and placement follow; the counts alone tell which pair is of which
        // kind.
        mFields.Put(ToolRecordCode::GenericTool, tool.GetUnits(), tool.GetArbors().size(),
                    tool.GetHolders().size(), tool.GetCuttingParts().size(),
                    tool.GetNonCuttingParts().size());
        PutEntries(tool.GetArbors());
        PutEntries(tool.GetHolders());
        PutEntries(tool.GetCuttingParts());
        PutEntries(tool.GetNonCuttingParts());
    }
    void Visit(const qxOpticDiamondTool& tool) override {
        mFields.Put(ToolRecordCode::OpticDiamondTool, tool.GetUnits(), tool.GetRadius(),
                    tool.GetIncludedAngle(), tool.GetClearanceType(), tool.GetClearanceAngle(),
                    tool.GetRakeAngle(), tool.GetMidPlaneOption(), tool.GetLength(), tool.GetWidth(),
                    tool.GetThickness(), tool.GetHolder(), tool.GetArbor());
    }
    void Visit(const qxRavlinTool& tool) override {
        mFields.Put(ToolRecordCode::RavlinTool, tool.GetUnits());
        // Parameters are numbered from 1, and all eight are written without a count.
        for (int number = 1; number <= 8; ++number) mFields.Put(tool.GetParameter(number));
        mFields.Put(tool.GetHolder(), tool.GetArbor());
    }

private:
    template<class... Own>
    void PutRevolved(ToolRecordCode code, const qxTypedRevolvedTool& tool, const Own&... own) {
        // The first height takes the cutting parts alone, the second the cutting and non-cutting
        // parts together, as the flags combine with a bitwise or. Arbor and holder go out as
        // solids without a part tag, so the arbor has to stay in front of the holder.
        mFields.Put(code, tool.GetUnits(), own..., tool.GetDiameter(), tool.GetPartsHeight(qxCuttingPartFlag),
                    tool.GetPartsHeight(qxCuttingPartFlag | qxNonCuttingPartFlag), tool.GetArbor(),
                    tool.GetHolder(), tool.GetShoulderDefinitionExtender());
    }
    template<class Tap> void PutTap(ToolRecordCode code, const Tap& tool) {
        PutRevolved(code, tool, tool.GetCornerRadius(), tool.GetCornerRadiusType(), tool.GetTipAngle(),
                    tool.GetOption());
    }
    template<class... Own>
    void PutInsert(ToolRecordCode code, const qxTypedExtrudedTool& tool, const Own&... own) {
        mFields.Put(code, tool.GetThickness(), tool.GetHolder(), own...);
    }
    template<class Entries> void PutEntries(const Entries& entries) {
        for (const auto& entry : entries) mFields.Put(*entry.part, *entry.placement);
    }

    Fields& mFields;
};

} // namespace

void qxBOTools::CheckHasRecord(const qxTool& tool) {
    // The flag catches a tool whose Accept calls neither a handler nor the throwing fallback;
    // without it such a tool would pass the check.
    qxRecordedTool check;
    tool.Accept(check);
    if (!check.IsFound()) throw qxcadcamException(UnknownTool);
}

misc::qxBinOutputStream& qxBOTools::operator<<(const qxTool& tool) {
    // Has to run before the first write: once the code is in the stream, a throw over an unknown
    // tool or an empty part of a generic tool would leave a record that is cut off.
    CheckHasRecord(tool);
    Fields fields(mWriter, mHelper);
    qxBinTool writer(fields);
    tool.Accept(writer);
    return mStream;
}

} // namespace cadcam
