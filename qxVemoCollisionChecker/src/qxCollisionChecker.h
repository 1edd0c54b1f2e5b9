#pragma once
#include "qxVemoCollisionChecker/include/ProximityThreshold.h"
#include "qxVemoCollisionChecker/include/qxVemoObjectInterferenceEvent.h"

class qxCollisionCheckerSetterVisitor;

// Checks one pair of collision objects for the older facade, qxCollisionCheck. Thresholds and parts that are
// set count from the next check on.
class qxCollisionChecker {
public:
    using EventPtr = qxAutoPointer<qxVemoObjectInterferenceEvent>;
    using ThresholdPtr = qxAutoPointer<ProximityThreshold>;
    using Point = qxTPoint3d<double>;

    explicit qxCollisionChecker(double tolerance = 0) : mTolerance(tolerance) {}
    virtual ~qxCollisionChecker() = default;
    // An empty pointer when the two are apart. Without onlyStatic, moves are checked all the way.
    virtual EventPtr Check(bool onlyStatic) = 0;
    virtual void SetProximityThreshold(const ThresholdPtr&) = 0;
    virtual void SetIgnoredParts(std::uint32_t firstParts, std::uint32_t secondParts) = 0; // qxToolPartFlags
    virtual double GetDistance(Point& onFirst, Point& onSecond) = 0;
    virtual void Accept(qxCollisionCheckerSetterVisitor&) = 0;

    double GetTolerance() const { return mTolerance; }
    ThresholdPtr GetProximityThreshold() const { return mThreshold; } // empty for none

protected:
    void StoreProximityThreshold(const ThresholdPtr& threshold) { mThreshold = threshold; }

private:
    double mTolerance;
    ThresholdPtr mThreshold;
};

// Hands every call on to another checker.
class qxCollisionCheckerDecorator : public qxCollisionChecker {
public:
    using CheckerPtr = qxAutoPointer<qxCollisionChecker>;

    explicit qxCollisionCheckerDecorator(const CheckerPtr& decorated) : mDecorated(decorated) {}
    EventPtr Check(bool onlyStatic) override { return mDecorated->Check(onlyStatic); }
    void SetProximityThreshold(const ThresholdPtr& threshold) override {
        mDecorated->SetProximityThreshold(threshold);
    }
    void SetIgnoredParts(std::uint32_t firstParts, std::uint32_t secondParts) override {
        mDecorated->SetIgnoredParts(firstParts, secondParts);
    }
    double GetDistance(Point& onFirst, Point& onSecond) override {
        return mDecorated->GetDistance(onFirst, onSecond);
    }
    const CheckerPtr& GetDecoratedChecker() const { return mDecorated; }
    void SetDecoratedChecker(const CheckerPtr& decorated) { mDecorated = decorated; }

private:
    CheckerPtr mDecorated;
};
