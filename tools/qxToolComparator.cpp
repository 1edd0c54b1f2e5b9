#include "tools/qxToolComparator.h"

#include "tools/qxEachTool.h"

#include <typeinfo>

namespace cadcam {
namespace {

// The first tool leads to the second one, which knows its own class then.
class qxToolComparator : public qxEachTool<qxToolComparator> {
public:
    qxToolComparator(const qxTool& first, const qxTool& second) : mFirst(first), mSecond(second) {}
    bool Compare() {
        mFirst.Accept(*this);
        return mAreEqual;
    }

    using qxEachTool::Visit;
    template<class Tool> void Handle(const Tool& tool) {
        if constexpr (std::is_same_v<Tool, qxRavlinTool> || std::is_same_v<Tool, qxOpticDiamondTool>) {
            Default(tool); // these can't be compared
        } else if (!mClass) {
            mClass = &typeid(Tool);
            mSecond.Accept(*this);
        } else {
            mAreEqual = *mClass == typeid(Tool) && tool == static_cast<const Tool&>(mFirst);
        }
    }
    void Visit(const qxTool&) override { throw misc::qxException(0, "Can't compare abstract class qxTool"); }

private:
    const qxTool &mFirst, &mSecond;
    const std::type_info* mClass = nullptr; // of the first tool, once it was visited
    bool mAreEqual = false;
};

// A generic sawing tool has none.
bool HasHeight(const qxTool& tool) {
    return !dynamic_cast<const qxGenericSawingTool*>(&tool);
}

} // namespace

bool AreEqual(const qxTool& first, const qxTool& second) {
    if (&first == &second) return true;
    if (!first.HasSameUnits(second)) return false;
    if (HasHeight(first) && HasHeight(second) &&
        first.GetPartsHeight(qxAllPartsFlag) != second.GetPartsHeight(qxAllPartsFlag))
        return false;
    return qxToolComparator(first, second).Compare();
}

} // namespace cadcam
