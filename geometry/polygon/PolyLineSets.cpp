#include "geometry/polygon/PolyLineSets.h"

#include "geometry/polygon/Containment.h"
#include "geometry/polygon/UnsignedArea.h"

namespace cadcam {
namespace {

template<class T> using Group = std::vector<qx2dPolyLine<T>>;

template<class T>
void FileInto(std::vector<Group<T>>& groups, std::size_t firstGroup, const qx2dPolyLine<T>& polyLine) {
    std::size_t own = groups.size(); // the group that the polyline encloses
    for (std::size_t i = firstGroup; i < groups.size();) {
        Group<T>& group = groups[i];
        const bool isPlaced = own < groups.size();
        if (IsPolygonInsidePolygon(polyLine, group.front())) {
            if (isPlaced) {
                groups[own].insert(groups[own].end(), group.begin(), group.end());
                groups.erase(groups.begin() + std::ptrdiff_t(i));
                continue;
            }
            group.insert(group.begin(), polyLine);
            own = i;
        } else if (!isPlaced && IsPolygonInsidePolygon(group.front(), polyLine)) {
            group.push_back(polyLine);
            return;
        }
        ++i;
    }
    if (own == groups.size()) groups.push_back({polyLine});
}

} // namespace

template<class T>
void GroupPolyLinesByContainment(const std::vector<qx2dPolyLine<T>>& polyLines,
                                 std::vector<Group<T>>& groups) {
    const std::size_t firstGroup = groups.size();
    for (const qx2dPolyLine<T>& polyLine : polyLines) FileInto(groups, firstGroup, polyLine);
}

template<class T> void RemoveDegeneratePolyLines(std::vector<qx2dPolyLine<T>>& polyLines, bool closedOnly) {
    std::erase_if(polyLines, [closedOnly](const qx2dPolyLine<T>& polyLine) {
        if (polyLine.GetPoints().empty()) return true;
        if (closedOnly && !polyLine.IsClosed()) return false;
        return GetArea(polyLine) <= qxTraits<T>::Eps;
    });
}

#define QX_PRECISION(T)                                                                                      \
    template void GroupPolyLinesByContainment(const std::vector<qx2dPolyLine<T>>&, std::vector<Group<T>>&);  \
    template void RemoveDegeneratePolyLines(std::vector<qx2dPolyLine<T>>&, bool);
QX_PRECISION(float)
QX_PRECISION(double)

} // namespace cadcam
