#pragma once
#include "qxVemoCollisionChecker/include/qxVemoObjectInterferenceEvent.h"

#include <set>

// Derive from it to hear of collisions. It is called on the thread that called the checker, one event at a
// time; an event lives as long as the call.
//
// It may call the checker, but not destroy it: add, remove and move objects and pairs, or Reset. What it
// changes counts from the next check on; pairs that weren't reported yet may be left out of this one.
class qxVemoCollisionCheckerNotificationHandler {
public:
    virtual ~qxVemoCollisionCheckerNotificationHandler() = default;
    // The index tells how many of the checker's depth thresholds the collision reaches: 0 when its depth
    // isn't known, 1 for none of them.
    virtual void OnCollisionEvent(const qxVemoCollisionEvent& event,
                                  const unsigned int& depthThresholdIndex) = 0;
    virtual void OnProximityEvent(const qxVemoProximityEvent&) {}
    // These parts of a tool that was added aren't checked: it lacks them, or they can't be. All four of them
    // mean that nothing of the tool is.
    virtual void ObjectComponentsCheckingDisabled(const std::set<qxstring>& /*componentIds*/,
                                                  const qxstring& /*objectId*/) {}
};
