#pragma once
#include "toolpath/qxMoveMarker.h"
#include "toolpath/qxPolyLineSnakeCompare.h"

namespace cadcam {

qxMoveGenericMarkerPtr MakeMarkerOfType(qxDifferenceType); // for the two types only, others throw

// Adds a marker to marked moves and leaves all others as they are.
class qxUpdateMarkedMoveVisitor : public qxCNCMoveVisitorSetter {
public:
    explicit qxUpdateMarkedMoveVisitor(qxDifferenceType difference) : mDifference(difference) {}
    using qxCNCMoveVisitorSetter::Visit;
    void Visit(qx5axMarkedMove& move) override {
        move.AddMarker(MakeMarkerOfType(mDifference));
        mIsUpdated = true;
    }
    void Default(qxCNCMove&) override {}
    bool IsUpdated() const { return mIsUpdated; }

private:
    qxDifferenceType mDifference;
    bool mIsUpdated = false;
};

} // namespace cadcam
