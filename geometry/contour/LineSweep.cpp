#include "geometry/contour/LineSweep.h"

#include "geometry/contour/qx2dSelfIntersectionChecker.h"

#include <algorithm>
#include <set>
#include <span>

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
    explicit LineSweep(const std::vector<qx2dLine<T>>& lines) : mLines(lines), mPositions(lines.size()) {
        mEnds.reserve(2 * lines.size());
        for (const auto& line : lines) {
            mEnds.push_back({line.GetStartPoint(), &line, true});
            mEnds.push_back({line.GetEndPoint(), &line, false});
        }
        std::stable_sort(mEnds.begin(), mEnds.end(),
                         [](const End& a, const End& b) { return SweepOrder()(a.point, b.point); });
    }

    bool Run() {
        for (auto end = mEnds.begin(); end != mEnds.end();) {
            mPoint = end->point;
            const Line *starting[2], *ending[2];
            std::size_t startCount = 0, endCount = 0;
            do {
                if (startCount + endCount == 2) return true;
                (end->isStart ? starting[startCount++] : ending[endCount++]) = end->line;
            } while (++end != mEnds.end() && end->point == mPoint);
            for (std::size_t i = 0; i < endCount; ++i) {
                const auto next = mActive.erase(PositionOf(ending[i]));
                if (startCount == 0 && DoNeighboursMeetAt(next)) return true;
            }
            if (startCount > 0 && AddAndTest({starting, startCount})) return true;
        }
        return false;
    }

private:
    using Line = qx2dLine<T>;
    struct End {
        qxTPoint2d<T> point;
        const Line* line;
        bool isStart;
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

    typename Active::iterator& PositionOf(const Line* line) { return mPositions[line - mLines.data()]; }
    typename Active::iterator Add(const Line* line) {
        return PositionOf(line) = mActive.insert({line, ++mNumber}).first;
    }
    bool AddAndTest(std::span<const Line*> starting) {
        const auto direction = [](const Line& line) { return line.GetEndPoint() - line.GetStartPoint(); };
        if (starting.size() == 2 && Cross(direction(*starting[0]), direction(*starting[1])) > 0)
            std::swap(starting[0], starting[1]); // the higher one first
        auto last = mActive.end();
        for (const Line* const line : starting) {
            last = Add(line);
            if (DoNeighboursMeetAt(last)) return true; // two that start here may run over each other
        }
        return DoNeighboursMeetAt(std::next(last));
    }
    bool DoNeighboursMeetAt(typename Active::const_iterator lower) const {
        return lower != mActive.end() && lower != mActive.begin() &&
               qx2dSelfIntersectionChecker::DoNeighboursIntersect<T>(*std::prev(lower)->line, *lower->line);
    }

    const std::vector<qx2dLine<T>>& mLines;
    std::vector<End> mEnds; // from left to right
    qxTPoint2d<T> mPoint;   // where the sweep stands
    Active mActive{FromAbove{&mPoint}};
    std::vector<typename Active::iterator> mPositions; // of each line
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
