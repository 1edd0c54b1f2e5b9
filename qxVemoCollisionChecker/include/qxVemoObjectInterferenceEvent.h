#pragma once
#include "qxVemoCollisionChecker/include/qxVemoTypes.h"

class qxVemoCollisionEvent;
class qxVemoObjectInterferenceEvent;
class qxVemoProximityEvent;

class qxVemoObjectInterferenceEventVisitor {
public:
    virtual ~qxVemoObjectInterferenceEventVisitor() = default;
    virtual void Visit(const qxVemoProximityEvent&) = 0;
    virtual void Visit(const qxVemoCollisionEvent&) = 0;
    virtual void Visit(const qxVemoObjectInterferenceEvent&) = 0; // an event of a class of the host's own
};

// Two objects that collide or come too close, and the parts of them that do. The part of a whole object bears
// the object's id, that of a tool "id (Holder Part)" and the like.
class qxVemoObjectInterferenceEvent {
public:
    qxVemoObjectInterferenceEvent() = default;
    qxVemoObjectInterferenceEvent(const qxstring& firstObjectId, const qxstring& secondObjectId)
        : mFirstId(firstObjectId), mSecondId(secondObjectId) {}
    virtual ~qxVemoObjectInterferenceEvent() = default;
    virtual void AcceptVisitor(qxVemoObjectInterferenceEventVisitor& visitor) const = 0;

    const qxstring& GetFirstObjectId() const { return mFirstId; }
    const qxstring& GetFirstObjectCollidingComponentId() const { return mFirstComponentId; }
    const qxstring& GetSecondObjectId() const { return mSecondId; }
    const qxstring& GetSecondObjectCollidingComponentId() const { return mSecondComponentId; }
    void SetFirstObjectId(const qxstring& id) { mFirstId = id; }
    void SetFirstObjectCollidingComponentId(const qxstring& id) { mFirstComponentId = id; }
    void SetSecondObjectId(const qxstring& id) { mSecondId = id; }
    void SetSecondObjectCollidingComponentId(const qxstring& id) { mSecondComponentId = id; }
    // Bits: 1 cutting part, 2 non-cutting part, 4 arbor, 8 holder; 15 for a whole object.
    unsigned int GetFirstObjectCollidingComponentType() const {
        return GetObjectCollidingComponentType(mFirstComponentId);
    }
    unsigned int GetSecondObjectCollidingComponentType() const {
        return GetObjectCollidingComponentType(mSecondComponentId);
    }

protected:
    qxVemoObjectInterferenceEvent(const qxVemoObjectInterferenceEvent&) = default;
    qxVemoObjectInterferenceEvent& operator=(const qxVemoObjectInterferenceEvent&) = default;

private:
    unsigned int GetObjectCollidingComponentType(const qxstring& componentId) const;

    qxstring mFirstId, mFirstComponentId, mSecondId, mSecondComponentId;
};

// The margins bracket the depth: the collision is deeper than the left one, and not as deep as the right one
// unless that is 0. Equal margins stand for a depth that isn't known.
class qxVemoCollisionEvent : public qxVemoObjectInterferenceEvent {
public:
    qxVemoCollisionEvent() = default;
    qxVemoCollisionEvent(const qxstring& firstObjectId, const qxstring& secondObjectId, double leftMargin,
                         double rightMargin)
        : qxVemoObjectInterferenceEvent(firstObjectId, secondObjectId), mLeftMargin(leftMargin),
          mRightMargin(rightMargin) {}
    void AcceptVisitor(qxVemoObjectInterferenceEventVisitor& visitor) const override { visitor.Visit(*this); }

    double GetLeftMargin() const { return mLeftMargin; }
    double GetRightMargin() const { return mRightMargin; }
    void SetLeftMargin(double margin) { mLeftMargin = margin; }
    void SetRightMargin(double margin) { mRightMargin = margin; }

private:
    double mLeftMargin = 0, mRightMargin = 0;
};

// The zone is the position of the undercut threshold in the list that the pair was given.
class qxVemoProximityEvent : public qxVemoObjectInterferenceEvent {
public:
    qxVemoProximityEvent() = default;
    qxVemoProximityEvent(const qxstring& firstObjectId, const qxstring& secondObjectId,
                         const double& threshold, int zoneIdx)
        : qxVemoObjectInterferenceEvent(firstObjectId, secondObjectId), mThreshold(threshold),
          mZoneIdx(zoneIdx) {}
    void AcceptVisitor(qxVemoObjectInterferenceEventVisitor& visitor) const override { visitor.Visit(*this); }

    const double& GetThreshold() const { return mThreshold; }
    void SetThreshold(const double& threshold) { mThreshold = threshold; }
    int GetZoneIdx() const { return mZoneIdx; }

private:
    double mThreshold = 0;
    int mZoneIdx = 0;
};
