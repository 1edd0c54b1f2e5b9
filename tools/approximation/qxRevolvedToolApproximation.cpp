/*
 * Builds simplified outlines of a tool's cutting part, non-cutting part, arbor and holder, and
 * joins chosen ones into profiles. A visitor receives the tool: one described by parameters has
 * its shaft drawn by DrawShaft, one made of parts has their profiles offset, raised to their
 * heights and joined. Kinds that have no such outline leave the result empty. The finished
 * approximation is then asked for its parts as separate profiles, as one contour or as a polyline.
 */
#include "tools/qxRevolvedToolApproximation.h"

#include "geometry/contour/qx2dGeometryPolygonizer.h"
#include "geometry/utilities/qx2dTranslator.h"
#include "tools/MillParameters.h"
#include "tools/approximation/ShaftOutline.h"
#include "tools/qxEachTool.h"
#include "tools/qxRevolvedProfileComposition.h"
#include "tools/qxRevolvedToolApproximationHelpers.h"
#include "tools/qxSolidDefinitionVisitors.h"

namespace cadcam {

namespace {

using Contour = qx2dContour<double>;
using qxRevolvedProfileComposition::SplitIntoPieces;

// Shared by splitting and joining, so that both agree on which ends meet.
constexpr double joiningTolerance = 1e-5;

// A part may consist of several bodies that lie apart.
void AddProfile(Contour& outline, const Contour& profile) {
    if (profile.GetElements().empty()) return;
    // The pieces are joined one by one, as the composition gets a single connected profile at a
    // time.
    for (const Contour& piece : SplitIntoPieces(profile, joiningTolerance))
        qxRevolvedProfileComposition::ComposeProfile(outline, piece, joiningTolerance);
}

} // namespace

// Visits a tool and fills its outline, or leaves it out.
class qxRevolvedToolApproximationCreator : public qxEachTool<qxRevolvedToolApproximationCreator> {
public:
    qxRevolvedToolApproximationCreator(double tolerance, double profileTolerance,
                                       const qxToolPartSelection& parts)
        : mTolerance(tolerance), mProfileTolerance(profileTolerance), mParts(parts) {}
    std::optional<qxRevolvedToolApproximation>& GetApproximation() { return mApproximation; }

    // The empty handlers leave the optional unset, which tells the caller that the tool has no
    // approximation.
    void Handle(const qxGenericTool&) {}
    void Handle(const qxGenericExtrudedTool&) {}
    void Handle(const qxChainSawTool&) {}
    void Handle(const qxGenericSawingTool&) {}
    void Handle(const qxWireTool&);
    void Handle(const qxGenericRevolvedTool&);
    // Takes the tools without a handler of their own. Those described by parameters keep their
    // exact type, which selects the DrawShaft overload; a new one without an overload doesn't
    // compile.
    template<class Tool> void Handle(const Tool& tool) {
        if constexpr (std::derived_from<Tool, qxTypedRevolvedTool>)
            HandleTypedTool(tool);
        else
            Default(tool);
    }

private:
    template<class Tool> void HandleTypedTool(const Tool&);
    Contour BuildMountPartContour(const qxToolPartDefinition<double>&, double height) const;
    template<class Stack> Contour BuildPartsContour(const Stack&, const char* name) const;

    const double mTolerance, mProfileTolerance;
    const qxToolPartSelection mParts;
    std::optional<qxRevolvedToolApproximation> mApproximation;
};

// The profile of a part where it stands; nothing for one that isn't a body of revolution.
Contour qxRevolvedToolApproximationCreator::BuildMountPartContour(const qxToolPartDefinition<double>& part,
                                                                  double height) const {
    const qxSolidDefinition<double>& solid = *part.GetSolidDefinition();
    // The kind has to be checked before the cast below.
    if (GetSolidKind(solid) != qxSolidKind::Revolved) return {};
    // The profile is offset in the part's own coordinates and only then raised to its place in the
    // tool.
    return qx2dTranslator::Translate(
        qxRevolvedToolApproximationHelpers<double>::OffsetProfile(CastToRevolvedSolid(solid).GetContour(),
                                                                  mTolerance, mProfileTolerance, false),
        {0, height});
}

template<class Tool> void qxRevolvedToolApproximationCreator::HandleTypedTool(const Tool& tool) {
    // Drawn before the optional is filled, so a refused tolerance leaves it unset.
    qxShaftOutline shaft = DrawShaft(tool, mProfileTolerance);
    // Only the shaft is dropped; arbor and holder are still added below.
    if (mProfileTolerance >= tool.GetShoulderLength()) shaft = {}; // nothing is that deep
    qxRevolvedToolApproximation& outline = mApproximation.emplace();
    outline.mCuttingPart = std::move(shaft.cuttingPart);
    outline.mNonCuttingPart = std::move(shaft.nonCuttingPart);
    // The arbor stands on the tool, and the holder on both.
    if (mParts.arbor) outline.mArbor = BuildMountPartContour(tool.GetArbor(), tool.GetToolHeight());
    if (mParts.holder)
        outline.mHolder = BuildMountPartContour(tool.GetHolder(), tool.GetToolHeightWithArbor());
}

// A piece of wire is a flat end mill.
void qxRevolvedToolApproximationCreator::Handle(const qxWireTool& wire) {
    // Without an end there is no height to draw.
    if (wire.IsInfinite()) return;
    const std::int32_t units = wire.GetUnits();
    // The wire's length serves for both lengths of the mill. Its arbor and holder are made from
    // nothing but the units.
    HandleTypedTool(qxEndMill(wire.GetDiameter(), qxHolder(units), wire.GetLength(), wire.GetLength(),
                              qxArbor(units), units));
}

template<class Stack>
Contour qxRevolvedToolApproximationCreator::BuildPartsContour(const Stack& stack, const char* name) const {
    constexpr std::uint32_t notConnected = 2179;
    Contour joined;
    // Counts from 1 and moves on only after a part has been joined, so on failure it is the number
    // of the part that didn't fit.
    std::size_t number = 1;
    try {
        for (const auto& [part, offset] : stack) {
            AddProfile(joined, BuildMountPartContour(*part, offset));
            ++number;
        }
    } catch (const qxcadcamException& error) {
        // Other errors pass unchanged. This one is replaced by one with the same code that names
        // the stack and the part, such as "(Arbor: 3)".
        if (error.GetErrorCode() != notConnected) throw;
        throw misc::qxException(notConnected, "Could not connect passed contours (" + std::string(name) +
                                                  ": " + std::to_string(number) + ")");
    }
    return joined;
}

void qxRevolvedToolApproximationCreator::Handle(const qxGenericRevolvedTool& tool) {
    const qxToolPartsContainer& parts = tool.GetPartsContainer();
    qxRevolvedToolApproximation& outline = mApproximation.emplace();
    // Both shaft parts are built whatever the selection says; it decides only about arbor and
    // holder.
    outline.mCuttingPart = BuildPartsContour(parts.GetCuttingParts(), "Shaft: CuttingPart");
    outline.mNonCuttingPart = BuildPartsContour(parts.GetNonCuttingParts(), "Shaft: NonCuttingPart");
    if (mParts.arbor) outline.mArbor = BuildPartsContour(parts.GetArbors(), "Arbor");
    if (mParts.holder) outline.mHolder = BuildPartsContour(parts.GetHolders(), "Holder");
}

std::optional<qxRevolvedToolApproximation> CreateRevolvedToolApproximation(const qxTool& tool,
                                                                           double tolerance,
                                                                           double profileTolerance,
                                                                           const qxToolPartSelection& parts) {
    qxRevolvedToolApproximationCreator creator(tolerance, profileTolerance, parts);
    tool.Accept(creator);
    // The creator is local, so its result is moved out instead of copied. It is unset for tools
    // that were left out.
    return std::move(creator.GetApproximation());
}

std::vector<Contour> qxRevolvedToolApproximation::GetPartsProfiles(const qxToolPartSelection& parts) const {
    Contour joined;
    // Joined from the tip upwards. A part that wasn't built is empty and adds nothing.
    if (parts.cutting) AddProfile(joined, mCuttingPart);
    if (parts.nonCutting) AddProfile(joined, mNonCuttingPart);
    if (parts.arbor) AddProfile(joined, mArbor);
    if (parts.holder) AddProfile(joined, mHolder);
    // Split again, because selected parts may lie apart, as cutting part and holder do without
    // what is between them.
    return SplitIntoPieces(joined, joiningTolerance);
}

Contour qxRevolvedToolApproximation::GetPartsContour(const qxToolPartSelection& parts) const {
    return StringTogether(GetPartsProfiles(parts));
}

qx2dPolyLine<double> qxRevolvedToolApproximation::GetPartsPolyline(const qxToolPartSelection& parts,
                                                                   double chordTolerance) const {
    // Arcs last until here; the chord tolerance decides how finely they are broken into lines.
    return qx2dGeometryPolygonizer<double>::Polygonize(GetPartsContour(parts), chordTolerance);
}

} // namespace cadcam

// The text depends on the id alone, and ids other than the two listed share the general one.
qxtoolapproximationException::qxtoolapproximationException(std::uint32_t id, const misc::qxException* inner)
    : qxRaisable(id,
                 id == 2145   ? "Invalid Arbor Profile"
                 : id == 2176 ? "Couldn't handle qxGenericExtrudedTool object"
                              : "Unknown error.",
                 inner) {}
