/*
 * Tells what kind of tool it is given: a type number, a family and whether the tool is typed.
 * Classify sends a qxToolFinder into the tool, and the family predicates look at its answer,
 * classifying afresh on each call. qxToolTypeQuery keeps the last answer, so Ask has to come
 * before Answered. HasHolder and HasArbor go through a second visitor, and the nose predicates
 * work on plain numbers.
 */
#include "tools/qxToolTypeQuery.h"

#include "tools/qxEachTool.h"
#include "tools/qxSolidDefinitionVisitors.h"

#include <algorithm>

namespace cadcam {

namespace {

class qxToolFinder : public qxToolVisitor {
public:
    const qxToolTypeQuery::Answer& GetAnswer() const { return mAnswer; }

    using qxToolVisitor::Visit;
// Each row expands to one Visit override that fills mAnswer. A tool class without a row falls
// through to qxToolVisitor::Default, which throws.
#define QX_TOOL(CLASS, TYPE, FAMILY, TYPED)                                                                  \
    void Visit(const CLASS&) override {                                                                      \
        mAnswer = {TYPE, FAMILY, TYPED};                                                                     \
    }
    // The numbers don't follow the families: 30 is a revolved tool between the extruded 29 and 31.
    // Test the family, not a range of numbers.
    QX_TOOL(qxCtrDrill, 1, qxRevolvedFamily, true)
    QX_TOOL(qxSpotDrill, 2, qxRevolvedFamily, true)
    QX_TOOL(qxDrill, 3, qxRevolvedFamily, true)
    QX_TOOL(qxTapRH, 4, qxRevolvedFamily, true)
    QX_TOOL(qxTapLH, 5, qxRevolvedFamily, true)
    QX_TOOL(qxReamer, 6, qxRevolvedFamily, true)
    QX_TOOL(qxBoreBar, 7, qxRevolvedFamily, true)
    QX_TOOL(qxCntrBore, 8, qxRevolvedFamily, true)
    QX_TOOL(qxCSink, 9, qxRevolvedFamily, true)
    QX_TOOL(qxEndMill, 10, qxRevolvedFamily, true)
    QX_TOOL(qxSpherMill, 11, qxRevolvedFamily, true)
    QX_TOOL(qxChamferMill, 12, qxRevolvedFamily, true)
    QX_TOOL(qxFaceMill, 13, qxRevolvedFamily, true)
    QX_TOOL(qxSlotMill, 14, qxRevolvedFamily, true)
    QX_TOOL(qxRadMill, 15, qxRevolvedFamily, true)
    QX_TOOL(qxDoveMill, 16, qxRevolvedFamily, true)
    QX_TOOL(qxTaperMill, 17, qxRevolvedFamily, true)
    QX_TOOL(qxLolMill, 18, qxRevolvedFamily, true)
    QX_TOOL(qxBullMill, 19, qxRevolvedFamily, true)
    QX_TOOL(qxBarrelMill, 20, qxRevolvedFamily, true)
    QX_TOOL(qxConvexTipMill, 21, qxRevolvedFamily, true)
    QX_TOOL(qxTriangleTurningTool, 22, qxExtrudedFamily, true)
    QX_TOOL(qxDiamondTurningTool, 23, qxExtrudedFamily, true)
    QX_TOOL(qxParallelogramTurningTool, 24, qxExtrudedFamily, true)
    QX_TOOL(qxSquareTurningTool, 25, qxExtrudedFamily, true)
    QX_TOOL(qxPentagonalTurningTool, 26, qxExtrudedFamily, true)
    QX_TOOL(qxRoundTurningTool, 27, qxExtrudedFamily, true)
    QX_TOOL(qxOctagonalTurningTool, 28, qxExtrudedFamily, true)
    QX_TOOL(qxHexagonalTurningTool, 29, qxExtrudedFamily, true)
    QX_TOOL(qxGenericRevolvedTool, 30, qxRevolvedFamily, false)
    QX_TOOL(qxGrooveTurningTool, 31, qxExtrudedFamily, true)
    QX_TOOL(qxGenericExtrudedTool, 40, qxExtrudedFamily, false)
    QX_TOOL(qxGenericSawingTool, 42, qxSawingFamily, false)
    QX_TOOL(qxChainSawTool, 43, qxSawingFamily, true)
    QX_TOOL(qxGenericTool, 45, qxGenericFamily, false)
    QX_TOOL(qxBarrelAdvancedMill, 46, qxRevolvedFamily, true)
    QX_TOOL(qxOpticDiamondTool, 47, qxOpticDiamondFamily, true)
    QX_TOOL(qxRavlinTool, 48, qxRavlinFamily, true)
    QX_TOOL(qxContourTurningTool, 49, qxExtrudedFamily, true)
    QX_TOOL(qxBarrelTangentMill, 50, qxRevolvedFamily, true)
    QX_TOOL(qxBarrelLensMill, 51, qxRevolvedFamily, true)
    QX_TOOL(qxBarrelTaperMill, 52, qxRevolvedFamily, true)
    QX_TOOL(qxBarrelBarrSecMill, 53, qxRevolvedFamily, true)
    QX_TOOL(qxBarrelDProfMill, 54, qxRevolvedFamily, true)
#undef QX_TOOL
    void Visit(const qxWireTool& wire) override {
        // One class has two numbers: 41 for an infinite wire, 44 for any other.
        mAnswer = {wire.IsInfinite() ? 41 : 44, qxWireFamily, true};
    }
    void Visit(const qxTool&) override {
        throw misc::qxException(0, "Unable to visit abstract class");
    }

private:
    qxToolTypeQuery::Answer mAnswer{};
};

qxToolTypeQuery::Answer Classify(const qxTool& tool) {
    qxToolFinder finder;
    tool.Accept(finder);
    return finder.GetAnswer();
}

// The class alone decides, not what the tool holds: qxGenericTool and qxWireTool have no parts,
// and a class without its own Visit here lands in Default and counts as having them.
class qxToolPartChecker : public qxToolVisitor {
public:
    bool HasParts() const { return mHasParts; }

    using qxToolVisitor::Visit;
    void Visit(const qxGenericTool&) override { mHasParts = false; }
    void Visit(const qxWireTool&) override { mHasParts = false; }
    void Default(const qxTool&) override { mHasParts = true; }

private:
    bool mHasParts = false;
};

bool HasHolderAndArbor(const qxTool& tool) {
    qxToolPartChecker checker;
    tool.Accept(checker);
    return checker.HasParts();
}

// Compares the upper left 3x3 block exactly with that of a default matrix, so a shift doesn't
// count but even a tiny rotation does.
bool IsTurned(const qxMatrix4<double>& placement) {
    const qxMatrix4<double> identity;
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column)
            if (placement(row, column) != identity(row, column)) return true;
    return false;
}

bool IsGenericTurningTool(const qxGenericTool& tool) {
    const auto& parts = tool.GetCuttingParts();
    // The empty check is needed because all_of is true for an empty list, which would make a tool
    // without cutting parts a turning tool.
    return !parts.empty() && std::ranges::all_of(parts, [](const auto& entry) {
        return GetSolidKind(*entry.part->GetSolidDefinition()) == qxSolidKind::Extruded &&
               !IsTurned(*entry.placement);
    });
}

// Absolute, so it is the same whatever the units or the size of the tool.
constexpr double RadiusTolerance = 1e-12;

} // namespace

// Classify runs before emplace, so if it throws, the former answer stays. The returned reference
// points into this object, and the next Ask overwrites what it shows.
const qxToolTypeQuery::Answer& qxToolTypeQuery::Ask(const qxTool& tool) {
    return mAnswer.emplace(Classify(tool));
}

const qxToolTypeQuery::Answer& qxToolTypeQuery::Answered() const {
    if (!mAnswer) throw misc::qxException(0, "No tool provided yet.");
    return *mAnswer;
}

bool IsRevolvedTool(const qxTool& tool) {
    return Classify(tool).family == qxRevolvedFamily;
}

// Type 30 is the only revolved row marked untyped.
bool IsGenericRevolvedTool(const qxTool& tool) {
    const auto answer = Classify(tool);
    return answer.family == qxRevolvedFamily && !answer.typed;
}

// A generic tool has to be examined part by part; the cast is reached only once the family is
// known to be qxGenericFamily.
bool IsTurningTool(const qxTool& tool) {
    const int family = Classify(tool).family;
    return family == qxExtrudedFamily ||
           (family == qxGenericFamily && IsGenericTurningTool(qxToolCaster::CastToGenericTool(tool)));
}

bool IsTypedTurningTool(const qxTool& tool) {
    const auto answer = Classify(tool);
    return answer.family == qxExtrudedFamily && answer.typed;
}

bool IsWireTool(const qxTool& tool) {
    return Classify(tool).family == qxWireFamily;
}

bool IsSawingTool(const qxTool& tool) {
    return Classify(tool).family == qxSawingFamily;
}

bool IsOpticDiamondTool(const qxTool& tool) {
    return Classify(tool).family == qxOpticDiamondFamily;
}

bool IsRavlinTool(const qxTool& tool) {
    return Classify(tool).family == qxRavlinFamily;
}

// qxDrill and qxEndMill differ in type, 3 and 10, yet agree here, as both are in qxRevolvedFamily.
bool HaveSameToolFamily(const qxTool& first, const qxTool& second) {
    return Classify(first).family == Classify(second).family;
}

bool HasHolder(const qxTool& tool) {
    return HasHolderAndArbor(tool);
}

bool HasArbor(const qxTool& tool) {
    return HasHolderAndArbor(tool);
}

// A corner radius of half the diameter makes a ball: diameter 10 goes with radius 5. At the same
// diameter, radius 2 is a bull nose and radius 0 a flat end.
bool IsBallNose(double diameter, double cornerRadius) {
    return std::abs(diameter * 0.5 - cornerRadius) < RadiusTolerance;
}

bool IsBullNose(double diameter, double cornerRadius) {
    return !IsBallNose(diameter, cornerRadius) && !IsFlatEnd(cornerRadius);
}

bool IsFlatEnd(double cornerRadius) {
    return cornerRadius < RadiusTolerance;
}

} // namespace cadcam
