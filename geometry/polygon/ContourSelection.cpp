/*
 * Picks outlines out of a list, either by whether they are closed or by how deeply they are
 * nested. The selections by depth share one routine and differ only in the condition on the
 * inclusion number, which is the count of outlines around an outline. The caller can pass these
 * numbers to save their calculation, which compares outlines pair by pair. Results are copies in
 * input order, and the input itself isn't changed.
 */
#include "geometry/polygon/ContourSelection.h"

#include "geometry/polygon/ContourNesting.h"

namespace cadcam::qx2dContourUtils {
namespace {

template<class Outline, class Condition>
std::vector<Outline> Select(const std::vector<Outline>& outlines, const qxContourIndices& inclusionNumbers,
                            Condition isWanted) {
    // An empty list of numbers means that they aren't known yet. A list that is passed in must
    // hold one number for each outline, in the same order, since it is read by the same index.
    const qxContourIndices calculated =
        inclusionNumbers.empty() ? CalculateInclusionNumbers(outlines) : qxContourIndices();
    const qxContourIndices& numbers = inclusionNumbers.empty() ? calculated : inclusionNumbers;
    std::vector<Outline> selected;
    for (std::size_t i = 0; i < outlines.size(); ++i)
        if (isWanted(numbers[i])) selected.push_back(outlines[i]);
    return selected;
}

} // namespace

template<class T>
void SeparateOpenAndClosed(const std::vector<qx2dContour<T>>& contours, std::vector<qx2dContour<T>>& open,
                           std::vector<qx2dContour<T>>& closed) {
    // Collected in local lists first, so that the caller may pass the list of contours as open or
    // closed too. Writing to these directly would change the input during the loop.
    std::vector<qx2dContour<T>> newOpen, newClosed;
    for (const qx2dContour<T>& contour : contours)
        (contour.IsClosed() ? newClosed : newOpen).push_back(contour);
    open = std::move(newOpen);
    closed = std::move(newClosed);
}

std::vector<qx2dContour<double>> GetOpenContours(const std::vector<qx2dContour<double>>& contours) {
    std::vector<qx2dContour<double>> open, closed;
    SeparateOpenAndClosed(contours, open, closed);
    return open;
}
std::vector<qx2dContour<double>> GetClosedContours(const std::vector<qx2dContour<double>>& contours) {
    std::vector<qx2dContour<double>> open, closed;
    SeparateOpenAndClosed(contours, open, closed);
    return closed;
}

template<class Outline>
std::vector<Outline> GetOuterContours(const std::vector<Outline>& outlines, const qxContourIndices& numbers) {
    // Even numbers are solid areas, including islands within holes. For numbers 0, 1, 2, 3 this
    // selects 0 and 2, and GetHoles the rest.
    return Select(outlines, numbers, [](std::uint64_t number) { return number % 2 == 0; });
}
template<class Outline>
std::vector<Outline> GetTopLevelContours(const std::vector<Outline>& outlines,
                                         const qxContourIndices& numbers) {
    // Unlike GetOuterContours, this leaves islands out: of 0, 1, 2, 3 only 0 remains.
    return Select(outlines, numbers, [](std::uint64_t number) { return number == 0; });
}
template<class Outline>
std::vector<Outline> GetInnerContours(const std::vector<Outline>& outlines, const qxContourIndices& numbers) {
    // The exact complement of GetTopLevelContours, so it holds islands as well as holes.
    return Select(outlines, numbers, [](std::uint64_t number) { return number != 0; });
}
template<class Outline>
std::vector<Outline> GetHoles(const std::vector<Outline>& outlines, const qxContourIndices& numbers) {
    return Select(outlines, numbers, [](std::uint64_t number) { return number % 2 == 1; });
}
template<class Outline>
std::vector<std::vector<Outline>> GetHolePolygons(const std::vector<Outline>& outlines) {
    // Without the outermost outlines the nesting is calculated anew, and each number drops by one:
    // the holes, formerly 1, become roots with 0, and the islands in them go from 2 to 1. So each
    // hole forms a polygon from which its islands are cut out.
    return CreatePolygonsWithHoles(GetInnerContours(outlines), 2);
}

#define QX_OUTLINE(Outline)                                                                                  \
    template std::vector<Outline> GetOuterContours(const std::vector<Outline>&, const qxContourIndices&);    \
    template std::vector<Outline> GetTopLevelContours(const std::vector<Outline>&, const qxContourIndices&); \
    template std::vector<Outline> GetInnerContours(const std::vector<Outline>&, const qxContourIndices&);    \
    template std::vector<Outline> GetHoles(const std::vector<Outline>&, const qxContourIndices&);            \
    template std::vector<std::vector<Outline>> GetHolePolygons(const std::vector<Outline>&);
// Separation exists for contours alone, the selections by depth for polylines too. GetOpenContours
// and GetClosedContours are no templates and need no entry.
#define QX_PRECISION(T)                                                                                      \
    template void SeparateOpenAndClosed(const std::vector<qx2dContour<T>>&, std::vector<qx2dContour<T>>&,    \
                                        std::vector<qx2dContour<T>>&);                                       \
    QX_OUTLINE(qx2dContour<T>)                                                                               \
    QX_OUTLINE(qx2dPolyLine<T>)
QX_PRECISION(float)
QX_PRECISION(double)

} // namespace cadcam::qx2dContourUtils
