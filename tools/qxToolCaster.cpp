/*
 * Turns a reference to a general tool into one to a more special class, or throws with a text that
 * names the failed cast. The tool accepts a small visitor, which notes the address of the tool if
 * its class fits and otherwise leaves a null pointer. qxFinder learns the concrete class and tests
 * what it derives from, while qxBranchFinder waits for the visitor call of one branch. No tool is
 * copied, so a result lives only as long as the tool that was passed in.
 */
#include "tools/qxEachTool.h"
#include "tools/qxToolTypeQuery.h"

namespace cadcam::qxToolCaster {

namespace {

[[noreturn]] void ThrowIllegalCast(const char* text) {
    throw misc::qxException(0, text);
}

// A tool as one class of those that are derived from Wanted, or nothing.
template<class Wanted> class qxFinder : public qxEachTool<qxFinder<Wanted>> {
public:
    template<class Tool> void Handle(const Tool& tool) {
        // The test is made at compile time for each concrete class, so for classes that don't
        // derive from Wanted nothing is assigned and mFound stays null.
        if constexpr (std::is_base_of_v<Wanted, Tool>) mFound = &tool;
    }
    using qxEachTool<qxFinder>::Visit;
    void Visit(const qxTool&) override { mIsAbstract = true; }

    const Wanted* GetFound() const { return mFound; }
    bool IsAbstract() const { return mIsAbstract; }

private:
    const Wanted* mFound = nullptr;
    bool mIsAbstract = false; // of no class that can be built
};

template<class Wanted> qxFinder<Wanted> Find(const qxTool& tool) {
    qxFinder<Wanted> finder;
    tool.Accept(finder);
    return finder;
}

template<class Wanted> const Wanted& Cast(const qxTool& tool, const char* failure) {
    // The finder is gone after this line, but the pointer it gave refers to the caller's tool and
    // stays valid.
    const Wanted* found = Find<Wanted>(tool).GetFound();
    if (!found) ThrowIllegalCast(failure);
    return *found;
}

template<class Branch> class qxBranchFinder : public qxToolBranchVisitor {
public:
    using qxToolBranchVisitor::Visit;
    // Because of the override, this compiles only for a Branch that qxToolBranchVisitor has a
    // Visit of its own for.
    void Visit(const Branch& tool) override { mFound = &tool; }
    void Default(const qxTool&) override {}

    const Branch* GetFound() const { return mFound; }

private:
    const Branch* mFound = nullptr;
};

template<class Branch> const Branch& CastBranch(const qxTool& tool, const char* failure) {
    qxBranchFinder<Branch> finder;
    tool.Accept(finder);
    if (!finder.GetFound()) ThrowIllegalCast(failure);
    return *finder.GetFound();
}

} // namespace

const qxRevolvedTool& CastToRevolvedTool(const qxTool& tool) {
    return CastBranch<qxRevolvedTool>(tool, "cadcam::qxToolCaster::qxCasting2RevolvedChecker::Default: "
                                            "qxCasting2RevolvedChecker: Illegal casting");
}

const qxWireTool& CastToWireTool(const qxTool& tool) {
    return CastBranch<qxWireTool>(tool, "cadcam::qxToolCaster::qxCasting2WireChecker::Default: "
                                        "qxCasting2WireChecker: Illegal casting");
}

const qxGenericTool& CastToGenericTool(const qxTool& tool) {
    return Cast<qxGenericTool>(tool, "cadcam::qxToolCaster::qxCastingToGenericToolChecker::Default: "
                                     "qxCastingToGenericToolChecker: Illegal casting");
}

const qxTypedRevolvedTool& CastToTypedRevolvedTool(const qxTool& tool) {
    const auto finder = Find<qxTypedRevolvedTool>(tool);
    // This has to come before the test for a missing result, because an abstract tool has none
    // either and would be reported with the other text.
    if (finder.IsAbstract())
        ThrowIllegalCast("cadcam::qxToolCaster::qxCasting2TypedRevolvedChecker::Visit: "
                         "Illegal casting of qxTool& to qxTypedRevolvedTool& type object");
    if (!finder.GetFound())
        ThrowIllegalCast("cadcam::qxToolCaster::qxCasting2TypedRevolvedChecker::Default: "
                         "qxCasting2TypedRevolvedChecker: illegal casting");
    return *finder.GetFound();
}

const qxGenericRevolvedTool& CastToGenericRevolvedTool(const qxTool& tool) {
    return Cast<qxGenericRevolvedTool>(tool,
                                       "cadcam::qxToolCaster::qxCasting2GenericRevolvedChecker::Default: "
                                       "qxCasting2GenericRevolvedTool: Illegal casting");
}

misc::qxAutoPointer<const qxTypedExtrudedTool>
CastToTypedExtrudedTool(const misc::qxAutoPointer<const qxTool>& tool) {
    // An empty pointer is passed through as an empty result and isn't an illegal cast. The test
    // also protects the dereference below.
    if (!tool) return {};
    return {tool, &Cast<qxTypedExtrudedTool>(
                      *tool, "cadcam::qxToolCaster::qxCasting2TypedExtrudedToolChecker::Default: "
                             "qxCasting2TypedExtrudedToolChecker: Illegal casting")};
}

} // namespace cadcam::qxToolCaster
