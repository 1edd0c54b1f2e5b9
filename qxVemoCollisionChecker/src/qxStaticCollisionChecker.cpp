/*
 * Checks two objects where they stand, first for nearness and then for depth. Each depth has a
 * checker of its own, made for a first object shrunk that far, and mCheckersByThreshold sorts them
 * so that DepthCheck can walk from shallow to deep and stop at the first miss. The proximity
 * checker exists while a threshold is set, and a collision is then looked for once it reaches its
 * last level. The objects may be shared, so InterpolatedCheck, which has to move them, works on a
 * copy with objects of its own.
 */
#include "qxVemoCollisionChecker/src/qxStaticCollisionChecker.h"

#include "collision/solid/Factories.h"
#include "qxVemoCollisionChecker/src/GrowTools.h"
#include "qxVemoCollisionChecker/src/qxCollisionCheckerSetterVisitor.h"

using collision::qxCollGroup;

namespace {

using ObjectPtr = qxStaticCollisionChecker::ObjectPtr;

const std::vector<double> Touching{0};

// The clone of a group alone would share its members.
ObjectPtr CloneWithMembers(const ObjectPtr& object) {
    const auto* group = dynamic_cast<const qxCollGroup<double>*>(object.Get());
    if (!group) return object ? object->Clone() : ObjectPtr();
    auto* clone = new qxCollGroup<double>;
    const ObjectPtr result(clone);
    clone->name = group->name;
    clone->flags = group->flags;
    clone->placement = group->placement;
    for (const ObjectPtr& member : group->GetMembers()) clone->Add(CloneWithMembers(member));
    return result;
}

void Place(const ObjectPtr& object, const qxMatrix<double, 4, 4>& placement) {
    if (!object) return;
    object->placement = placement;
    object->Update();
}

} // namespace

qxStaticCollisionChecker::qxStaticCollisionChecker(const ObjectPtr& first, const ObjectPtr& second,
                                                   const cc::ThresholdTable& smallerObjects, double tolerance,
                                                   const ThresholdPtr& threshold, double secondTolerance)
    : qxCollisionChecker(tolerance), mFirst(first), mSecond(second), mSmallerObjects(smallerObjects),
      mSecondTolerance(secondTolerance), mMainChecker(solid::CreateCollChecker(first, second, Touching)) {
    mCheckersByThreshold.emplace(tolerance, mMainChecker);
    // The depths become sorted keys beside the tolerance; emplace keeps mMainChecker if the table
    // lists the tolerance, too. An empty checker counts as a miss in DepthCheck.
    for (const auto& [depth, object] : smallerObjects)
        mCheckersByThreshold.emplace(depth, object ? solid::CreateCollChecker(object, second, Touching)
                                                   : CheckerPtr());
    SetProximityThreshold(threshold);
}

void qxStaticCollisionChecker::SetProximityThreshold(const ThresholdPtr& threshold) {
    StoreProximityThreshold(threshold);
    mProximityChecker =
        threshold ? solid::CreateCollChecker(
                        mFirst, mSecond, threshold->GetHalvedThresholds(GetTolerance() + mSecondTolerance))
                  : CheckerPtr();
    // The proximity checker is made anew here and hasn't been given the ignored parts yet.
    ApplyIgnoredParts();
}

void qxStaticCollisionChecker::SetIgnoredParts(std::uint32_t firstParts, std::uint32_t secondParts) {
    mIgnoredFirst = firstParts;
    mIgnoredSecond = secondParts;
    ApplyIgnoredParts();
}

void qxStaticCollisionChecker::ApplyIgnoredParts() {
    const auto apply = [this](const CheckerPtr& checker) {
        if (!checker) return;
        checker->ignoreFirst = mIgnoredFirst;
        checker->ignoreSecond = mIgnoredSecond;
    };
    apply(mProximityChecker);
    for (const auto& [depth, checker] : mCheckersByThreshold) apply(checker);
}

double qxStaticCollisionChecker::GetDistance(Point& onFirst, Point& onSecond) {
    qxVemoCollisionChecker::SpatialInformation found;
    found.distance = mMainChecker->GetDistance(found.firstPoint, found.secondPoint);
    // The main checker measures objects that are smaller by the tolerances, so distance and points
    // are corrected together before they are handed out.
    GrowTools(found, GetTolerance(), mSecondTolerance);
    onFirst = found.firstPoint;
    onSecond = found.secondPoint;
    return found.distance;
}

void qxStaticCollisionChecker::Accept(qxCollisionCheckerSetterVisitor& visitor) {
    visitor.Visit(*this);
}

std::set<double> qxStaticCollisionChecker::GetDepthThresholds() const {
    std::set<double> depths;
    for (const auto& [depth, checker] : mCheckersByThreshold) depths.insert(depth);
    return depths;
}

auto qxStaticCollisionChecker::Check(bool) -> EventPtr {
    if (!mProximityChecker) return DepthCheck(0);
    if (!mProximityChecker->Check()) return {};
    // A collision is expected at the last level alone, so the depth checks are spared on the wider
    // ones. If the shallowest depth is missed, the nearness is reported.
    if (mProximityChecker->IsLastLevel())
        if (const EventPtr collision = DepthCheck(0)) return collision;
    return MakeProximityEvent();
}

auto qxStaticCollisionChecker::MakeProximityEvent() const -> EventPtr {
    const auto [threshold, zone] =
        GetProximityThreshold()->GetThresholdAt(std::size_t(mProximityChecker->GetLevelIndex()));
    return EventPtr(new qxVemoProximityEvent(mFirst->name, mSecond->name, threshold.x, zone));
}

auto qxStaticCollisionChecker::DepthCheck(std::size_t startIndex) -> EventPtr {
    if (startIndex >= mCheckersByThreshold.size())
        throw qxException(0, u"Invalid additional depth threshold index specified");
    double left = 0, right = 0;
    bool isAnyHit = false;
    for (auto depth = std::next(mCheckersByThreshold.begin(), std::ptrdiff_t(startIndex));
         depth != mCheckersByThreshold.end(); ++depth) {
        // For depths 0.1, 0.5 and 1 with hits at the first two, left becomes 0.5 and right 1. With
        // hits at all three, left is 1 and right stays 0, as no missed depth bounds it.
        if (!depth->second || !depth->second->Check()) {
            right = depth->first;
            break;
        }
        left = depth->first;
        isAnyHit = true;
    }
    if (!isAnyHit) return {};
    if (mCheckersByThreshold.size() == 1) left = 0; // nothing to grade it by
    return EventPtr(new qxVemoCollisionEvent(mFirst->name, mSecond->name, left, right));
}

qxStaticCollisionChecker qxStaticCollisionChecker::MakeIndependentCopy() const {
    cc::ThresholdTable smallerObjects;
    for (const auto& [depth, object] : mSmallerObjects)
        smallerObjects.emplace(depth, CloneWithMembers(object));
    // The checkers have to be made for the clones, as copied ones would go on reading the shared
    // objects. The constructor takes no ignored parts, so they follow.
    qxStaticCollisionChecker copy(CloneWithMembers(mFirst), CloneWithMembers(mSecond), smallerObjects,
                                  GetTolerance(), GetProximityThreshold(), mSecondTolerance);
    copy.SetIgnoredParts(mIgnoredFirst, mIgnoredSecond);
    return copy;
}

void qxStaticCollisionChecker::SetPlacements(const qxMatrix<double, 4, 4>& first,
                                             const qxMatrix<double, 4, 4>& second) {
    Place(mFirst, first);
    for (const auto& [depth, object] : mSmallerObjects) Place(object, first);
    Place(mSecond, second);
}

// The deepest collision of all places; without one, the narrowest zone.
auto qxStaticCollisionChecker::InterpolatedCheck(const std::vector<Matrix>& placements) const -> EventPtr {
    qxStaticCollisionChecker moving = MakeIndependentCopy(); // others may be checking with these objects
    EventPtr result;
    std::size_t depthIndex = 0;
    std::int32_t zone = -1;
    for (const Matrix& placement : placements) {
        moving.SetPlacements(qxMatrix<double, 4, 4>(placement), {});
        if (depthIndex == 0 && moving.mProximityChecker) {
            if (!moving.mProximityChecker->Check()) continue;
            // zone starts at -1 so that level 0 counts, too; a later place replaces the event only
            // at a higher level.
            if (moving.mProximityChecker->GetLevelIndex() > zone) {
                zone = moving.mProximityChecker->GetLevelIndex();
                result = moving.MakeProximityEvent();
            }
            if (!moving.mProximityChecker->IsLastLevel()) continue;
        }
        // depthIndex is the number of depths reached so far, so a later place replaces the result
        // only by reaching a deeper one. For depths 0.1, 0.5 and 1, a place that gets to 0.5
        // leaves it at 2, and the next place is tested at 1 alone. The bound keeps DepthCheck from
        // throwing once all are reached.
        while (depthIndex < mCheckersByThreshold.size()) {
            const EventPtr collision = moving.DepthCheck(depthIndex);
            if (!collision) break;
            result = collision;
            ++depthIndex;
        }
    }
    return result;
}
