/*
 * Groups the level segments of contours into layers by their height along a direction, to count
 * the layers or to time them. ForEachLayerSegment delivers the segments and GetLayer finds or
 * creates the entry for each height. The walk goes backwards, so the sum at a move is the time
 * still to go in its layer.
 */
#include "toolpath/qxSectionInfoGetter.h"
#include "toolpath/qxTPUtils.h"

#include <map>

namespace cadcam {
namespace {

using Point = qxTPoint3d<double>;
constexpr double Eps = qxTraits<double>::Eps;

using Layers = std::map<double, double>; // the seconds in a layer, by its height

double& GetLayer(Layers& layers, double height) {
    // Accepts an entry up to Eps below or above the height. The first height met stays the key,
    // and a new entry starts at 0 seconds.
    const auto found = layers.lower_bound(height - Eps);
    const bool isNear = found != layers.end() && found->first - Eps <= height;
    return isNear ? found->second : layers[height];
}

// From the last segment in a layer to the first, with the height and both moves of each.
template<class Use> void ForEachLayerSegment(const qxToolPath& toolPath, const Point& direction, Use use) {
    const qxSectionList sections = ListSections(toolPath);
    for (auto section = sections.rbegin(); section != sections.rend(); ++section) {
        const qxTPSection& contour = **section;
        // An empty contour has to be skipped before std::prev steps back from its end.
        if (GetSectionInfo(contour).isLink || contour.begin() == contour.end()) continue;
        for (auto end = std::prev(contour.end()); end != contour.begin();) {
            const auto start = std::prev(end);
            const Point &from = (*start)->GetPosition(), &to = (*end)->GetPosition();
            if (std::abs(Dot(direction, to - from)) <= Eps) use(Dot(direction, to), **start, *end);
            end = start;
        }
    }
}

double GetSeconds(const qxCNCMove& from, const qxCNCMove& to) {
    // Feedrates are per minute: a length of 30 at 600 takes 3 seconds.
    const double feedratePerSecond = to.GetFeedrate() / 60;
    return feedratePerSecond == 0 ? 0 : (to.GetPosition() - from.GetPosition()).Length() / feedratePerSecond;
}

} // namespace

std::uint64_t qxTPUtils::CountLayers(const qxToolPath& toolPath, const Point& direction) {
    Layers layers;
    ForEachLayerSegment(toolPath, direction, [&](double height, const qxCNCMove&, const qxCNCMovePtr&) {
        GetLayer(layers, height);
    });
    return layers.size();
}

void qxTPUtils::MarkLayerTimes(qxToolPath& toolPath, const Point& direction, double threshold) {
    Layers layers;
    qxMoveReportsToolPathMapper& mapper = toolPath.GetMoveReportsMapper();
    ForEachLayerSegment(
        toolPath, direction, [&](double height, const qxCNCMove& from, const qxCNCMovePtr& to) {
            double& seconds = GetLayer(layers, height);
            // Segments of 4, 3 and 5 seconds give the sums 5, 8 and 12 from the last to the first.
            // With a threshold of 6 the first two segments are over it.
            seconds += GetSeconds(from, *to);
            // Starts from a copy so that the move keeps its other reports.
            qxMoveReports reports = mapper.HasMoveReports(to) ? mapper.GetMoveReports(to) : qxMoveReports();
            reports.SetLayerTimeReport(misc::MakeAuto<qxMoveLayerTimeReport>(seconds > threshold));
            mapper.SetMoveReports(to, reports);
        });
}

} // namespace cadcam
