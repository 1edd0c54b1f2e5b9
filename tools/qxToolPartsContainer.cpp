/*
 * Holds the parts of a tool as a stack from bottom to top and works out heights, boxes and the
 * diameter from it on demand. Construction checks the cutting and non-cutting profiles, clones the
 * given parts into mParts and then picks mToolParts out of those clones, so both lists point at
 * the same objects. Visitors find the kind of a part, and the queries filter by it. No offset is
 * stored: StackParts and ForEachPlacedBox walk the list anew.
 */
#include "tools/qxToolPartsContainer.h"

#include "tools/qxSolidDefinitionVisitors.h"
#include "tools/qxToolPartProfileValidation.h"

#include <algorithm>

namespace cadcam {

namespace {

using Part = qxToolPartsContainer::Part;
using Parts = qxToolPartsContainer::Parts;
using Box = qx3dBoundingBox<double>;

// Copies a part through its concrete class, which only the visitor call reveals. The clones keep
// the order of the visits, which is the stacking order.
class qxToolPartsCloner : public qxToolPartDefinitionVisitor<double> {
public:
    void Visit(const qxHolderDefinition<double>& part) override { Clone(part); }
    void Visit(const qxArborDefinition<double>& part) override { Clone(part); }
    void Visit(const qxNonCuttingPartDefinition<double>& part) override { Clone(part); }
    void Visit(const qxCuttingPartDefinition<double>& part) override { Clone(part); }
    const Parts& GetClones() const { return mClones; }

private:
    template<class Kind> void Clone(const Kind& part) { mClones.push_back(misc::MakeAuto<Kind>(part)); }

    Parts mClones;
};

Parts CloneParts(const Parts& parts) {
    qxToolPartsCloner cloner;
    for (const auto& part : parts) part->Accept(cloner);
    return cloner.GetClones();
}

class qxBasicToolPartsIdentifier : public qxToolPartDefinitionVisitor<double> {
public:
    void Visit(const qxHolderDefinition<double>&) override { mFlag = qxHolderFlag; }
    void Visit(const qxArborDefinition<double>&) override { mFlag = qxArborFlag; }
    void Visit(const qxNonCuttingPartDefinition<double>&) override { mFlag = qxNonCuttingPartFlag; }
    void Visit(const qxCuttingPartDefinition<double>&) override { mFlag = qxCuttingPartFlag; }
    qxToolPartFlags GetFlag() const { return mFlag; }

private:
    qxToolPartFlags mFlag{};
};

qxToolPartFlags GetFlag(const Part& part) {
    qxBasicToolPartsIdentifier identifier;
    part.Accept(identifier);
    return identifier.GetFlag();
}

bool IsToolPart(const Part& part) {
    return GetFlag(part) & (qxCuttingPartFlag | qxNonCuttingPartFlag);
}

Parts SelectToolParts(const Parts& parts) {
    Parts selected;
    std::ranges::copy_if(parts, std::back_inserter(selected),
                         [](const auto& part) { return IsToolPart(*part); });
    return selected;
}

Box GetBox(const Part& part) {
    return part.GetSolidDefinition()->GetBoundingBox();
}

// Every part stands on top of those before it.
qxToolPartsContainer::Stack<Part> StackParts(const Parts& parts) {
    qxToolPartsContainer::Stack<Part> stack;
    // The offset of a part is the sum of the box.max.z values below it: heights of 20 and 30 give
    // offsets 0 and 20, and the next part gets 50. A part without an initialized box gets the
    // current offset and adds nothing.
    double offset = 0;
    for (const auto& part : parts) {
        stack.push_back({part, offset});
        const Box box = GetBox(*part);
        if (box.IsInitialized()) offset += box.max.z;
    }
    return stack;
}

// The offsets are worked out over all given parts before the filter, so a skipped part still lifts
// those above it. The static_cast holds only if flag and Kind name the same kind.
template<class Kind> qxToolPartsContainer::Stack<Kind> Select(const Parts& parts, qxToolPartFlags flag) {
    qxToolPartsContainer::Stack<Kind> selected;
    for (const auto& [part, offset] : StackParts(parts))
        if (GetFlag(*part) == flag)
            selected.push_back({{part, static_cast<const Kind*>(part.Get())}, offset});
    return selected;
}

// The boxes in the tool's frame. Here the top of the stack never sinks.
template<class Action> void ForEachPlacedBox(const Parts& parts, Action&& action) {
    // With box.max.z values of 20, -5 and 10 the top goes 20, 20, 30, while StackParts would put
    // the third part at 15.
    double top = 0;
    bool isFirst = true;
    for (const auto& part : parts) {
        Box box = GetBox(*part);
        if (!box.IsInitialized()) continue;
        box.min.z += top;
        box.max.z += top;
        top = isFirst ? box.max.z : std::max(top, box.max.z);
        isFirst = false;
        action(*part, box);
    }
}

template<class Validation> void ValidateProfile(const Part& part) {
    qxRevolvedSolidExtractor extractor;
    part.GetSolidDefinition()->Accept(extractor);
    Validation().Validate(extractor.GetDefinition().GetContour());
}

} // namespace

// Validation comes first, so if a check throws, nothing has been cloned. Arbors and holders aren't
// checked here; ValidateArborPartProfile and ValidateHolderPartProfile are there for callers to
// use.
qxToolPartsContainer::qxToolPartsContainer(const Parts& parts) {
    for (const auto& part : parts) {
        const qxToolPartFlags flag = GetFlag(*part);
        if (flag == qxCuttingPartFlag) ValidateCuttingPartProfile(*part);
        if (flag == qxNonCuttingPartFlag) ValidateNonCuttingPartProfile(*part);
    }
    mParts = CloneParts(parts);
    mToolParts = SelectToolParts(mParts);
}

// mToolParts is picked from this object's own mParts, or it would point at the other's parts. That
// needs mParts to be declared before mToolParts, since members are initialized in order of
// declaration.
qxToolPartsContainer::qxToolPartsContainer(const qxToolPartsContainer& other)
    : mParts(CloneParts(other.mParts)), mToolParts(SelectToolParts(mParts)) {}

// All cloning happens in the local copy, so an exception there leaves this object untouched; the
// swaps can then hand over the new parts.
qxToolPartsContainer& qxToolPartsContainer::operator=(const qxToolPartsContainer& other) {
    qxToolPartsContainer copy(other);
    mParts.swap(copy.mParts);
    mToolParts.swap(copy.mToolParts);
    return *this;
}

// The parts of one kind have to agree in order and height; how the kinds are mixed shows in the heights.
bool qxToolPartsContainer::operator==(const qxToolPartsContainer& other) const {
    // Lists of different length are unequal, and offsets are compared exactly. A cutter 20 high
    // below an arbor puts the arbor at 20, the reverse order puts it at 0, so the two tools
    // differ.
    const auto agree = [](const auto& a, const auto& b) {
        return std::equal(a.begin(), a.end(), b.begin(), b.end(), [](const auto& first, const auto& second) {
            return first.offset == second.offset && *first.part == *second.part;
        });
    };
    return this == &other ||
           (agree(GetCuttingParts(), other.GetCuttingParts()) &&
            agree(GetNonCuttingParts(), other.GetNonCuttingParts()) &&
            agree(GetArbors(), other.GetArbors()) && agree(GetHolders(), other.GetHolders()));
}

void qxToolPartsContainer::SetPartsUnits(std::int32_t units, bool keepValues) {
    for (const auto& part : mParts) part->SetUnits(units, keepValues);
}

qxToolPartsContainer::Stack<qxCuttingPartDefinition<double>> qxToolPartsContainer::GetCuttingParts() const {
    return Select<qxCuttingPartDefinition<double>>(mParts, qxCuttingPartFlag);
}

qxToolPartsContainer::Stack<qxNonCuttingPartDefinition<double>>
qxToolPartsContainer::GetNonCuttingParts() const {
    return Select<qxNonCuttingPartDefinition<double>>(mParts, qxNonCuttingPartFlag);
}

qxToolPartsContainer::Stack<qxArborDefinition<double>> qxToolPartsContainer::GetArbors() const {
    return Select<qxArborDefinition<double>>(mParts, qxArborFlag);
}

qxToolPartsContainer::Stack<qxHolderDefinition<double>> qxToolPartsContainer::GetHolders() const {
    return Select<qxHolderDefinition<double>>(mParts, qxHolderFlag);
}

// Here the offsets count only cutting and non-cutting parts, so they can differ from those of
// GetCuttingParts when an arbor or holder lies further down.
qxToolPartsContainer::Stack<Part> qxToolPartsContainer::GetToolPartRefs() const {
    return StackParts(mToolParts);
}

// The argument may combine several flags. Parts left out still raise the ones above them, and
// without a match the box stays uninitialized.
Box qxToolPartsContainer::GetPartsBox(qxToolPartFlags parts) const {
    Box sum;
    ForEachPlacedBox(mParts, [&](const Part& part, const Box& box) {
        if (GetFlag(part) & parts) sum.Add(box);
    });
    return sum;
}

double qxToolPartsContainer::GetDiameter() const {
    double diameter = 0;
    ForEachPlacedBox(mParts, [&](const Part& part, const Box&) {
        if (GetFlag(part) != qxCuttingPartFlag) return;
        const double candidate = 2 * CastToRevolvedSolid(*part.GetSolidDefinition()).GetMaxX();
        // Gains within Eps are ignored. Without a cutting part the result is 0.
        if (candidate > diameter + qxTraits<double>::Eps) diameter = candidate;
    });
    return diameter;
}

double qxToolPartsContainer::GetMinimum() const {
    const Box box = GetPartsBox(qxAllPartsFlag);
    return box.IsInitialized() ? box.min.z : 0;
}

void ValidateArborPartProfile(const Part& part) {
    ValidateProfile<qxArborValidation>(part);
}

void ValidateHolderPartProfile(const Part& part) {
    ValidateProfile<qxHolderValidation>(part);
}

void ValidateCuttingPartProfile(const Part& part) {
    ValidateProfile<qxCuttingPartValidation>(part);
}

void ValidateNonCuttingPartProfile(const Part& part) {
    ValidateProfile<qxNonCuttingPartValidation>(part);
}

} // namespace cadcam
