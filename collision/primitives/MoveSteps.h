#pragma once
#include "collision/contact/Bewegung.h"
#include "collision/primitives/collTri.h"
#include "collision/primitives/qxCheckRes.h"
#include "collision/primitives/qxCollFrame.h"

#include <algorithm>

namespace cc {

// A piece of a move as the contact solver follows it: one point of the solid travels on a straight line while
// the axis turns evenly.
class MoveStep {
public:
    using Point = qxCollFrame::Point;
    // Heights over the frame's origin, along its axis.
    struct Body {
        double movedZ; // of the point that travels straight
        double bottomZ, topZ, radius;
    };

    double from, to;  // in the parameter of the whole move
    Point start, end; // of the point that travels straight
    prof::Bewegung motion;

    MoveStep(const qxCollFrame& startFrame, const qxCollFrame& endFrame, double from, double to, const Body&);
    // Rules out most obstacles that stay clear of the solid. What only touches the plane of its bottom is
    // clear too.
    bool Misses(const collTri&) const;
    bool Misses(const Point&) const;

private:
    bool StaysBelow(const Point&) const;

    struct Slab {
        Point direction;
        double low, high;
    };
    Slab mSlabs[3]; // perpendicular, around all places of the solid
    // The bottom, and how both change; the axis is taken for its chord here.
    Point mBottom, mAxis, mBottomChange, mAxisChange;
    bool mTurnsFar;
};

// A whole move in such steps. Placements turn by their blended axes, so a solid that doesn't stand on the
// frame's origin leaves the straight line: the more it turns, the more steps it takes.
class MoveSteps {
public:
    // The moved point stays within the deviation of its real way. Throws when the tolerance is too small for
    // the turn.
    void Set(const qxCollFramePair& move, const MoveStep::Body&, double deviation, int minCount);
    // Equal parts of the move for callers that take them one by one, or none where it needn't be parted. They
    // can take several steps each. As each blends its axes anew, they turn at other moments than the move
    // does.
    const qxDynamicPosVector& GetParts() const { return mParts; }

    // From the first contact with the obstacle to the last one. The question is put for a step and answered
    // in the parameter of that step.
    template<class Obstacle, class Question>
    qxCheckRes Check(const Obstacle& obstacle, const Question& ask) const {
        const auto askFor = [&](const MoveStep& step) {
            return step.Misses(obstacle) ? qxCheckRes() : ask(step);
        };
        const auto isSettled = [](const qxCheckRes& answer) {
            return answer.collides || answer.HasException();
        };
        const auto inMove = [](const MoveStep& step, double t) {
            return step.from + t * (step.to - step.from);
        };

        for (std::size_t i = 0; i < mSteps.size(); ++i) {
            qxCheckRes result = askFor(mSteps[i]);
            if (!isSettled(result)) continue;
            if (result.HasException()) return result;
            qxCheckRes last = result;
            std::size_t k = mSteps.size() - 1;
            for (; k > i; --k)
                if (last = askFor(mSteps[k]); isSettled(last)) break;
            if (last.HasException()) return last;
            if (k == i) last = result;
            result.entry = inMove(mSteps[i], result.entry);
            result.exit = inMove(mSteps[k], last.exit);
            return result;
        }
        return {};
    }

private:
    class Splitter;

    std::vector<MoveStep> mSteps;
    qxDynamicPosVector mParts;
};

} // namespace cc
