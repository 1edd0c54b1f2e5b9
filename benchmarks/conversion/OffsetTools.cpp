// The collision tools of an end mill for ten depth thresholds, with holders of more and more profile points.
// A host waits for them when it registers the tool. One line a step: its name, the points, the median time,
// and the number of solids.
#include "benchmarks/Measure.h"
#include "collision/conversion/qxCollTool.h"
#include "tools/qxMills.h"

#include <cmath>

using namespace cc;

namespace {

constexpr auto Metric = measures::qxMetric;

cadcam::qxEndMill MakeMill(int count) {
    std::vector<cadcam::qxTPoint2d<double>> profile;
    for (int i = 0; i < count; ++i)
        profile.emplace_back(20 + 5 * std::sin(12.0 * i / count), 100.0 * i / count);
    return {10, cadcam::CreateHolderDefinition(profile, Metric), 50, 20, cadcam::qxArbor(Metric), Metric};
}

double CountSolids(const cadcam::qxTool& tool) {
    const qxCollToolPartInfo part{{Metric, 0.01}, {}, true};
    std::size_t count = 0;
    for (int threshold = 1; threshold <= 10; ++threshold) {
        qxCollToolInfo info{{part, part, part, part, part}};
        info.parts[qxExtender].isActive = false;
        info.SubtractFromOffsets(0.2 * threshold);
        const qxCollTool offset(tool, info);
        for (const auto& list : offset.GetPart(qxHolder).lists) count += list.GetCount();
    }
    return double(count);
}

} // namespace

int main() {
    for (const int count : {125, 500, 2000}) {
        const auto mill = MakeMill(count);
        Measure("ten collision tools", count, [&](int) { return CountSolids(mill); });
    }
}
