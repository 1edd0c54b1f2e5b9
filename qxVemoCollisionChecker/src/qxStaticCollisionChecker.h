#pragma once
#include "collision/conversion/CreateToolObjects.h"
#include "collision/objects/CollInterfaces.h"
#include "qxVemoCollisionChecker/src/qxCollisionChecker.h"

// Checks two objects where they stand. The objects may be shared with other checkers, also of other threads:
// none of them moves an object in a check.
class qxStaticCollisionChecker : public qxCollisionChecker {
public:
    using ObjectPtr = cc::CollObjectPtr;
    using Matrix = qxMatrix<float, 4, 4>;

    // The first object is smaller by the tolerance, and those of the table by other depths. Whoever moves it
    // moves them with it.
    qxStaticCollisionChecker(const ObjectPtr& first, const ObjectPtr& second, const cc::ThresholdTable&,
                             double tolerance, const ThresholdPtr&, double secondTolerance = 0);

    EventPtr Check(bool onlyStatic) override;
    void SetProximityThreshold(const ThresholdPtr&) override;
    void SetIgnoredParts(std::uint32_t firstParts, std::uint32_t secondParts) override;
    double GetDistance(Point& onFirst, Point& onSecond) override;
    void Accept(qxCollisionCheckerSetterVisitor&) override;

    // Moves the objects themselves, for every checker that shares them.
    void SetPlacements(const qxMatrix<double, 4, 4>& first, const qxMatrix<double, 4, 4>& second);
    // The depths from the tolerance on that a collision is graded by.
    std::set<double> GetDepthThresholds() const;
    // Grades a collision that is at least as deep as the threshold of this index.
    EventPtr DepthCheck(std::size_t startIndex);
    // The first object at each of these places in the second one's frame.
    EventPtr InterpolatedCheck(const std::vector<Matrix>& placements) const;

private:
    using CheckerPtr = qxAutoPointer<collision::qxCollChecker<double>>;

    qxStaticCollisionChecker MakeIndependentCopy() const;
    void ApplyIgnoredParts();
    EventPtr MakeProximityEvent() const;

    ObjectPtr mFirst, mSecond;
    cc::ThresholdTable mSmallerObjects;
    double mSecondTolerance;
    std::uint32_t mIgnoredFirst = 0, mIgnoredSecond = 0;
    CheckerPtr mMainChecker, mProximityChecker;
    std::map<double, CheckerPtr> mCheckersByThreshold; // empty where nothing is left of the first object
};
