#pragma once
#include "qxVemoCollisionChecker/include/qxVemoTypes.h"

// Distances below which two objects count as near each other, the largest first.
class ProximityThreshold {
public:
    virtual ~ProximityThreshold() = default;
    virtual std::vector<qxTPoint3d<double>> GetHalvedThresholds(const double& extra) const = 0;
    // With the threshold's position in the list that it was given in; -1 for a single one.
    virtual std::pair<qxTPoint3d<double>, int> GetThresholdAt(const std::size_t& index) const = 0;
    virtual qxTPoint3d<double> GetFirstThreshold() const = 0;
};

// Thresholds of zero are left out; without any other the pointer is empty. Negative ones throw.
class ProximityThresholdFactory {
public:
    static qxAutoPointer<ProximityThreshold> Create(const double& threshold);
    static qxAutoPointer<ProximityThreshold> Create(const qxTPoint3d<double>& threshold);
    static qxAutoPointer<ProximityThreshold> Create(const std::vector<double>& thresholds);
    static qxAutoPointer<ProximityThreshold> Create(const std::vector<qxTPoint3d<double>>& thresholds);

private:
    class ProximityThresholdImpl;
};
