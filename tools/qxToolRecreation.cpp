/*
 * Builds a new tool from an existing one with another holder and arbor and, through
 * RecreateRevolvedTool, other shoulder and flute lengths. The two recreating functions send a
 * visitor into the tool, which leaves the new tool in mResult to be returned. RecreateTool works
 * by branch, cloning the tool or rebuilding it from its parts; RecreateRevolvedTool works by class
 * and calls the constructor. A class without a matching Visit ends in the visitor's Default, which
 * throws.
 */
#include "tools/qxToolRecreation.h"

#include "tools/qxBarrelAdvancedMill.h"
#include "tools/qxDrills.h"
#include "tools/qxExtrudedTools.h"
#include "tools/qxGenericRevolvedTool.h"
#include "tools/qxSawingTools.h"
#include "tools/qxToolCloner.h"

namespace cadcam {

namespace {

// GetToolParts holds just the cutting and non-cutting parts, so the old arbor and holder stay
// behind. The constructor isn't given the text, hence SetText afterwards.
misc::qxAutoPointer<qxGenericRevolvedTool>
RecreateGenericRevolvedTool(const qxGenericRevolvedTool& tool, const qxHolder& holder, const qxArbor& arbor) {
    const auto result = MakeGenericRevolvedTool(tool, holder, arbor, tool.GetPartsContainer().GetToolParts());
    result->SetText(tool.GetText());
    return result;
}

// Tools that are described by parameters are copied, and only their parts exchanged.
class qxToolRecreator : public qxToolBranchVisitor {
public:
    // The visitor keeps references only, so holder and arbor have to outlive it.
    qxToolRecreator(const qxHolder& holder, const qxArbor& arbor) : mHolder(holder), mArbor(arbor) {}
    const misc::qxAutoPointer<qxTool>& GetResult() const { return mResult; }

    using qxToolBranchVisitor::Visit;
    void Visit(const qxRevolvedTool& tool) override {
        if (const auto* generic = dynamic_cast<const qxGenericRevolvedTool*>(&tool)) {
            mResult = RecreateGenericRevolvedTool(*generic, mHolder, mArbor);
            return;
        }
        const auto clone = CloneTool(tool);
        // The cast relies on CloneTool returning the same class as its argument.
        static_cast<qxRevolvedTool&>(*clone).ReplaceParts(mHolder, mArbor);
        mResult = clone;
    }
    // A sawing tool takes just the holder; the arbor is ignored.
    void Visit(const qxSawingTool& tool) override {
        const auto clone = CloneTool(tool);
        static_cast<qxSawingTool&>(*clone).ReplaceHolder(mHolder);
        mResult = clone;
    }
    void Visit(const qxExtrudedTool& tool) override {
        const auto* generic = dynamic_cast<const qxGenericExtrudedTool*>(&tool);
        if (!generic) return Default(tool); // the parameters of an insert fit its own holder only
        // Keeps the old cutting part and units; the arbor isn't used.
        mResult = MakeGenericExtrudedTool(tool, mHolder, generic->GetCuttingPart());
    }

private:
    const qxHolder& mHolder;
    const qxArbor& mArbor;
    misc::qxAutoPointer<qxTool> mResult;
};

// Other lengths have to pass all checks of a class, so its constructor is called. The shank's own diameter
// begins at the new shoulder length.
class qxRevolvedToolRecreator : public qxToolVisitor {
public:
    // Both lengths go into the constructors unconverted, next to the tool's own units, so the
    // caller has to give them in those units.
    qxRevolvedToolRecreator(const qxHolder& holder, const qxArbor& arbor, double shoulderLength,
                            double fluteLength)
        : mHolder(holder), mArbor(arbor), mShoulderLength(shoulderLength), mFluteLength(fluteLength) {}
    const misc::qxAutoPointer<qxRevolvedTool>& GetResult() const { return mResult; }

    using qxToolVisitor::Visit;
    // The shape comes from the parts here, so neither length has an effect.
    void Visit(const qxGenericRevolvedTool& tool) override {
        mResult = RecreateGenericRevolvedTool(tool, mHolder, mArbor);
    }
    // Create puts a class's own values between arbor and shoulder. For a qxBullMill that gives
    // diameter, holder, shoulder length, flute length, arbor, corner radius, shoulder, units. The
    // order of the extra arguments has to match the constructor of that class.
    void Visit(const qxEndMill& t) override { Create(t); }
    void Visit(const qxSpherMill& t) override { Create(t); }
    void Visit(const qxCntrBore& t) override { Create(t); }
    void Visit(const qxBullMill& t) override { Create(t, t.GetCornerRadius()); }
    void Visit(const qxRadMill& t) override { Create(t, t.GetCornerRadius()); }
    void Visit(const qxLolMill& t) override { Create(t, t.GetOutsideDiameter()); }
    void Visit(const qxDrill& t) override { Create(t, t.GetTipAngle()); }
    void Visit(const qxSpotDrill& t) override { Create(t, t.GetTipAngle()); }
    // The outside diameter comes before the taper angle here but after it in qxChamferMill, so the
    // two calls aren't interchangeable.
    void Visit(const qxFaceMill& t) override {
        Create(t, t.GetCornerRadius(), t.GetOutsideDiameter(), t.GetTaperAngle(), t.GetCornerRadiusType());
    }
    void Visit(const qxChamferMill& t) override {
        Create(t, t.GetCornerRadius(), t.GetTaperAngle(), t.GetOutsideDiameter(), t.GetCornerRadiusType());
    }
    void Visit(const qxDoveMill& t) override { CreateTapered(t); }
    void Visit(const qxTaperMill& t) override { CreateTapered(t); }
    void Visit(const qxBoreBar& t) override { CreateTapered(t); }
    void Visit(const qxConvexTipMill& t) override {
        Create(t, t.GetCornerRadius(), t.GetConvexTipRadius(), t.GetFlatnessRadius());
    }
    void Visit(const qxCtrDrill& t) override {
        Create(t, t.GetTipAngle(), t.GetShoulderAngle(), t.GetTipDiameter(), t.GetTipLength());
    }
    void Visit(const qxCSink& t) override {
        Create(t, t.GetCornerRadius(), t.GetCornerRadiusType(), t.GetTipAngle());
    }
    void Visit(const qxTapLH& t) override { CreateTap(t); }
    void Visit(const qxTapRH& t) override { CreateTap(t); }
    // The chamfer distance follows the units, which Create can't express, so Store is called
    // directly.
    void Visit(const qxReamer& t) override {
        Store(t, t.GetDiameter(), mHolder, mShoulderLength, mFluteLength, mArbor, GetShoulder(t),
              t.GetUnits(), t.GetChamferDistance());
    }
    // This constructor wants the flute length before the arbor and the shoulder length only after
    // the corner radius type.
    void Visit(const qxSlotMill& t) override {
        Store(t, t.GetDiameter(), mHolder, mFluteLength, mArbor, t.GetLowerCornerRadius(),
              t.GetUpperCornerRadius(), t.GetCornerRadiusType(), mShoulderLength, GetShoulder(t),
              t.GetUnits());
    }
    void Visit(const qxBarrelMill& t) override {
        Store(t, t.GetUpperDiameter(), t.GetDiameter(), mHolder, mShoulderLength, mFluteLength, mArbor,
              t.GetCornerRadius(), t.GetProfileRadius(), GetShoulder(t), t.GetUnits());
    }
    void Visit(const qxBarrelTangentMill& t) override {
        Store(t, t.GetDiameter(), t.GetProfileRadius(), t.GetCornerRadius(), mHolder, mShoulderLength,
              mFluteLength, mArbor, GetShoulder(t), t.GetUnits());
    }
    void Visit(const qxBarrelLensMill& t) override { Create(t, t.GetCornerRadius(), t.GetLensRadius()); }
    void Visit(const qxBarrelTaperMill& t) override {
        Store(t, t.GetDiameter(), t.GetTaperAngle(), t.GetCornerRadius(), t.GetProfileRadius(),
              t.GetUpperCornerRadius(), t.GetTipDiameter(), mHolder, mShoulderLength, mFluteLength, mArbor,
              GetShoulder(t), t.GetUnits());
    }
    // The arcs of the next three end where their flutes do.
    void Visit(const qxBarrelBarrSecMill& t) override {
        // The tool's own flute length is passed, so the requested one has no effect; the shoulder
        // length still changes.
        Store(t, t.GetUpperDiameter(), t.GetUpperCornerRadius(), t.GetProfileRadius(), t.GetCornerRadius(),
              t.GetDiameter(), t.GetProfileAxialPosition(), mHolder, mShoulderLength, t.GetFluteLength(),
              mArbor, GetShoulder(t), t.GetUnits());
    }
    void Visit(const qxBarrelDProfMill& t) override {
        Store(t, t.GetDiameter(), t.GetUpperProfileRadius(), t.GetCornerRadius(), t.GetLowerProfileRadius(),
              mHolder, mShoulderLength, t.GetFluteLength(), mArbor, GetShoulder(t), t.GetUnits());
    }
    void Visit(const qxBarrelAdvancedMill& t) override {
        // No flute length is passed at all: the flute height definition is taken over as it is,
        // while the new shoulder length applies.
        Store(t, t.GetFluteHeightDefinition(), t.GetAxialPositionDefinition(),
              t.GetRadialPositionDefinition(), t.GetCornerRadiusType(), t.GetCornerRadius(), mShoulderLength,
              t.GetProfileRadius(), mHolder, mArbor, GetShoulder(t), t.GetUnits());
    }

private:
    // Keeps the diameter and units of the old shoulder and replaces the length: diameter 8 and
    // length 20 with a requested 30 become diameter 8 and length 30.
    qxShoulder GetShoulder(const qxTypedRevolvedTool& tool) const {
        const qxShoulder& old = tool.GetShoulderDefinitionExtender();
        return {old.GetShoulderDiameter(), mShoulderLength, old.GetUnits()};
    }
    // The first parameter only lets the compiler deduce Tool. The new tool is made from the listed
    // arguments alone, so a value left out of a Visit doesn't reach it.
    template<class Tool, class... Arguments> void Store(const Tool&, const Arguments&... arguments) {
        mResult = misc::MakeAuto<Tool>(arguments...);
    }
    template<class Tool, class... Own> void Create(const Tool& t, const Own&... own) {
        Store(t, t.GetDiameter(), mHolder, mShoulderLength, mFluteLength, mArbor, own..., GetShoulder(t),
              t.GetUnits());
    }
    template<class Tool> void CreateTapered(const Tool& t) {
        Create(t, t.GetCornerRadius(), t.GetTaperAngle(), t.GetCornerRadiusType());
    }
    template<class Tool> void CreateTap(const Tool& t) {
        Create(t, t.GetCornerRadius(), t.GetCornerRadiusType(), t.GetTipAngle(), t.GetOption());
    }

    const qxHolder& mHolder;
    const qxArbor& mArbor;
    const double mShoulderLength, mFluteLength;
    misc::qxAutoPointer<qxRevolvedTool> mResult;
};

} // namespace

misc::qxAutoPointer<qxTool> RecreateTool(const qxTool& tool, const qxHolder& holder, const qxArbor& arbor) {
    qxToolRecreator recreator(holder, arbor);
    tool.Accept(recreator);
    return recreator.GetResult();
}

// Meant for revolved tools: an extruded or sawing tool finds no Visit of its own in the recreator
// and ends in the throwing Default.
misc::qxAutoPointer<qxRevolvedTool> RecreateRevolvedTool(const qxTool& tool, const qxHolder& holder,
                                                         const qxArbor& arbor, double shoulderLength,
                                                         double fluteLength) {
    qxRevolvedToolRecreator recreator(holder, arbor, shoulderLength, fluteLength);
    tool.Accept(recreator);
    return recreator.GetResult();
}

// The tool argument lends nothing but its units; holder, arbor and parts come from the caller.
misc::qxAutoPointer<qxGenericRevolvedTool> MakeGenericRevolvedTool(const qxTool& tool, const qxHolder& holder,
                                                                   const qxArbor& arbor,
                                                                   const qxToolPartsContainer::Parts& parts) {
    return misc::MakeAuto<qxGenericRevolvedTool>(holder, arbor, parts, tool.GetUnits());
}

// Again only the units are read from the tool. The constructor wants the cutting part ahead of the
// holder.
misc::qxAutoPointer<qxGenericExtrudedTool>
MakeGenericExtrudedTool(const qxTool& tool, const qxHolder& holder,
                        const qxCuttingPartDefinition<double>& cuttingPart) {
    return misc::MakeAuto<qxGenericExtrudedTool>(cuttingPart, holder, tool.GetUnits());
}

} // namespace cadcam
