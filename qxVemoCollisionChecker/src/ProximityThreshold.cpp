/*
 * Builds lists of proximity thresholds in which a larger one stands before those it covers. The
 * Create overloads turn their input into points and hand them to From, which refuses negative
 * values, drops zeros and gives null when nothing is left. An object that exists therefore has at
 * least one entry, which GetFirstThreshold relies on.
 */
#include "qxVemoCollisionChecker/include/ProximityThreshold.h"

#include <algorithm>

namespace {
using Point = qxTPoint3d<double>;
}

class ProximityThresholdFactory::ProximityThresholdImpl : public ProximityThreshold {
public:
    std::vector<Point> GetHalvedThresholds(const double& extra) const override {
        // A negative extra counts as zero. The threshold (4, 2, 2) with an extra of 1 gives (2.5,
        // 1.5, 1.5).
        const double e = extra > 0 ? extra : 0;
        std::vector<Point> halved;
        for (const Entry& entry : mEntries) halved.push_back((entry.first + Point(e, e, e)) * 0.5);
        return halved;
    }
    std::pair<Point, int> GetThresholdAt(const std::size_t& index) const override {
        if (index >= mEntries.size()) throw qxException(0, u"Index exceeds proximity threshold size");
        return mEntries[index];
    }
    Point GetFirstThreshold() const override { return mEntries.front().first; }

    // Thresholds that can't be compared stay where they are met.
    void Add(const Point& threshold, int source) {
        const auto isCovered = [&threshold](const Entry& entry) {
            const Point& p = entry.first;
            return threshold.x >= p.x && threshold.y >= p.y && threshold.z >= p.z;
        };
        // Goes in before the first entry that it covers in all three axes. An equal threshold is
        // covered too, so the later one comes first.
        mEntries.insert(std::find_if(mEntries.begin(), mEntries.end(), isCovered), {threshold, source});
    }
    static qxAutoPointer<ProximityThreshold> From(const std::vector<Point>& thresholds, bool single) {
        qxAutoPointer<ProximityThresholdImpl> made;
        for (std::size_t i = 0; i < thresholds.size(); ++i) {
            const Point& p = thresholds[i];
            if (p.x < 0 || p.y < 0 || p.z < 0)
                throw qxException(0, u"Negative proximity thresholds are not allowed!");
            if (p == Point(0, 0, 0)) continue;
            if (!made) made = qxAutoPointer<ProximityThresholdImpl>(new ProximityThresholdImpl);
            // The source is the position in the caller's list, zeros included, or -1 for a single
            // threshold: 1, 0, 3 is stored as 3 from position 2, then 1 from position 0.
            made->Add(p, single ? -1 : int(i));
        }
        return made;
    }

private:
    using Entry = std::pair<Point, int>;
    std::vector<Entry> mEntries;
};

qxAutoPointer<ProximityThreshold> ProximityThresholdFactory::Create(const double& threshold) {
    return Create(Point(threshold, threshold, threshold));
}

qxAutoPointer<ProximityThreshold> ProximityThresholdFactory::Create(const Point& threshold) {
    return ProximityThresholdImpl::From({threshold}, true);
}

qxAutoPointer<ProximityThreshold> ProximityThresholdFactory::Create(const std::vector<double>& thresholds) {
    std::vector<Point> points;
    for (double d : thresholds) points.push_back({d, d, d});
    return Create(points);
}

qxAutoPointer<ProximityThreshold> ProximityThresholdFactory::Create(const std::vector<Point>& thresholds) {
    return ProximityThresholdImpl::From(thresholds, false);
}
