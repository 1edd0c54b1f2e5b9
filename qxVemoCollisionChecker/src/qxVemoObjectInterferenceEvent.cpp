#include "qxVemoCollisionChecker/include/qxVemoObjectInterferenceEvent.h"

#include "qxVemoCollisionChecker/include/qxCollisionCheckHelper.h"

unsigned int
qxVemoObjectInterferenceEvent::GetObjectCollidingComponentType(const qxstring& componentId) const {
    return qxCollisionCheckHelper::GetToolPartSelector(componentId);
}
