#include "geometry/contour/LineSweep.h"

#include "geometry/contour/qx2dSelfIntersectionChecker.h"
#include "geometry/core/qxGeometryUtils.h"

#include <limits>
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
        T largest = 0;
        for (const auto& line : lines) {
            mEvents[line.GetStartPoint()].Add(line, true);
            mEvents[line.GetEndPoint()].Add(line, false);
            for (const auto& end : {line.GetStartPoint(), line.GetEndPoint()})
                largest = std::max(largest, qxGeometryUtils::LargestCoordinate(end));
        }
        // A line rises by up to twice the largest coordinate, and five steps round that by half an epsilon
        // each. Adding it to the line's start rounds once more.
        mRounding = 6 * std::numeric_limits<T>::epsilon() * largest;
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
            if (AddAndTest(event)) return true;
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
        const T* rounding;

        T HeightOf(const Line& line) const {
            const auto &start = line.GetStartPoint(), &end = line.GetEndPoint();
            if (start.x == end.x) return sweepPoint->y;
            return (end.y - start.y) * (sweepPoint->x - start.x) / (end.x - start.x) + start.y;
        }
        // Where lines touch, rounding hides which one is higher, but not which one rises above the other.
        bool operator()(const Entry& a, const Entry& b) const {
            const T heightA = HeightOf(*a.line), heightB = HeightOf(*b.line);
            if (std::abs(heightA - heightB) > *rounding) return heightA > heightB;
            const auto direction = [](const Line& line) { return line.GetEndPoint() - line.GetStartPoint(); };
            const T turn = Cross(direction(*b.line), direction(*a.line));
            return turn == 0 ? a.number < b.number : turn > 0;
        }
    };
    using Active = std::set<Entry, FromAbove>;

    bool AddAndTest(const Event& event) {
        for (std::size_t i = 0; i < event.count; ++i) {
            if (!event.isStart[i]) continue;
            const auto added = mActive.insert({event.lines[i], ++mNumber}).first;
            mPositions[event.lines[i]] = added;
            if (DoNeighboursMeetAt(added) || DoNeighboursMeetAt(std::next(added))) return true;
        }
        return false;
    }
    bool DoNeighboursMeetAt(typename Active::const_iterator lower) const {
        return lower != mActive.end() && lower != mActive.begin() &&
               qx2dSelfIntersectionChecker::DoNeighboursIntersect<T>(*std::prev(lower)->line, *lower->line);
    }

    std::map<qxTPoint2d<T>, Event, SweepOrder> mEvents;
    qxTPoint2d<T> mPoint; // where the sweep stands
    T mRounding = 0;      // of heights
    Active mActive{FromAbove{&mPoint, &mRounding}};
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
