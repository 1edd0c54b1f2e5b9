#include "geometry/contour/LineSweep.h"

#include "geometry/contour/qx2dSelfIntersectionChecker.h"

#include <map>
#include <set>
#include <unordered_map>

namespace cadcam {
namespace {

// From left to right, and down where points stand above one another.
struct SweepOrder {
    template<class T> bool operator()(const qxTPoint2d<T>& a, const qxTPoint2d<T>& b) const {
        return a.x < b.x || (a.x == b.x && a.y > b.y);
    }
};

template<class T> class LineSweep {
public:
    // Each line starts at its left end.
    explicit LineSweep(const std::vector<qx2dLine<T>>& lines) {
        for (const auto& line : lines) {
            mEvents[line.GetStartPoint()].Add(line, true);
            mEvents[line.GetEndPoint()].Add(line, false);
        }
    }

    bool Run() {
        for (const auto& [point, event] : mEvents) {
            if (event.count > 2) return true;
            mPoint = point;
            const std::size_t startCount = event.isStart[0] + event.isStart[1];
            for (std::size_t i = 0; i < event.count; ++i) {
                if (event.isStart[i]) continue;
                const auto next = mActive.erase(mPositions[event.lines[i]]);
                if (startCount == 0 && DoNeighboursMeetAt(next)) return true;
            }
            if (startCount > 0 && AddAndTest(event)) return true;
        }
        return false;
    }

private:
    using Line = qx2dLine<T>;
    // More than two lines in one point meet there.
    struct Event {
        const Line* lines[2]{};
        bool isStart[2]{};
        std::size_t count = 0;

        void Add(const Line& line, bool startsHere) {
            if (count < 2) {
                lines[count] = &line;
                isStart[count] = startsHere;
            }
            ++count;
        }
    };
    struct Entry {
        const Line* line;
        std::uint64_t number; // in the order of insertion
    };

    // The active lines from the highest to the lowest where the sweep stands.
    struct FromAbove {
        const qxTPoint2d<T>* sweepPoint;

        T HeightOf(const Line& line) const {
            const auto &start = line.GetStartPoint(), &end = line.GetEndPoint();
            if (start.x == end.x) return sweepPoint->y;
            return (end.y - start.y) * (sweepPoint->x - start.x) / (end.x - start.x) + start.y;
        }
        bool operator()(const Entry& a, const Entry& b) const {
            const T heightA = HeightOf(*a.line), heightB = HeightOf(*b.line);
            return heightA == heightB ? a.number < b.number : heightA > heightB;
        }
    };
    using Active = std::set<Entry, FromAbove>;

    bool AddAndTest(const Event& event) {
        const auto direction = [](const Line& line) { return line.GetEndPoint() - line.GetStartPoint(); };
        std::size_t order[]{0, 1}; // the higher one first
        if (event.isStart[0] && event.isStart[1] &&
            Cross(direction(*event.lines[0]), direction(*event.lines[1])) > 0)
            std::swap(order[0], order[1]);
        auto last = mActive.end();
        for (const std::size_t i : order) {
            if (!event.isStart[i]) continue;
            last = mPositions[event.lines[i]] = mActive.insert({event.lines[i], ++mNumber}).first;
            if (DoNeighboursMeetAt(last)) return true; // two that start here may run over each other
        }
        return DoNeighboursMeetAt(std::next(last));
    }
    bool DoNeighboursMeetAt(typename Active::const_iterator lower) const {
        return lower != mActive.end() && lower != mActive.begin() &&
               qx2dSelfIntersectionChecker::DoNeighboursIntersect<T>(*std::prev(lower)->line, *lower->line);
    }

    std::map<qxTPoint2d<T>, Event, SweepOrder> mEvents;
    qxTPoint2d<T> mPoint; // where the sweep stands
    Active mActive{FromAbove{&mPoint}};
    std::unordered_map<const Line*, typename Active::iterator> mPositions;
    std::uint64_t mNumber = 0;
};

} // namespace

template<class T> bool DoLinesMeetBySweep(std::vector<qx2dLine<T>> lines) {
    for (qx2dLine<T>& line : lines)
        if (SweepOrder()(line.GetEndPoint(), line.GetStartPoint())) line.Reverse();
    const auto isEqual = [](const qx2dLine<T>& a, const qx2dLine<T>& b) {
        return a.GetStartPoint() == b.GetStartPoint() && a.GetEndPoint() == b.GetEndPoint();
    };
    return std::adjacent_find(lines.begin(), lines.end(), isEqual) != lines.end() ||
           LineSweep<T>(lines).Run();
}

template bool DoLinesMeetBySweep(std::vector<qx2dLine<float>>);
template bool DoLinesMeetBySweep(std::vector<qx2dLine<double>>);

} // namespace cadcam
