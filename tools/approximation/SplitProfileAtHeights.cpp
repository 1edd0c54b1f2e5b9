/*
 * Cuts a profile along horizontal lines into bands stacked from the bottom up. The last band is
 * the remainder still to be cut: each height replaces it by what lies below and appends what lies
 * above. Heights 10 and 20 divide a profile of height 30 into 0 to 10, 10 to 20 and 20 to 30.
 */
#include "tools/approximation/SplitProfileAtHeights.h"

#include "geometry/splitting/qx2dContourSplit.h"

namespace cadcam {

template<class T>
std::vector<qx2dContour<T>> SplitProfileAtHeights(const qx2dContour<T>& profile,
                                                  const std::vector<T>& heights) {
    // Profiles begin at the axis, so a cut of twice their width meets all of them.
    const T width = 2 * profile.GetBoundingBox().GetSize().x;
    std::vector<qx2dContour<T>> bands(1, profile);
    for (const T height : heights) {
        qx2dContour<T> above, below;
        intersect::qx2dContourSplit<T> splitter(above, below, {{0, height}, {width, height}},
                                                intersect::ImpossibleSplitOption::ToSecond);
        std::as_const(bands.back()).AcceptVisitor(splitter);
        // Overwritten only now, since the splitter was reading this band.
        bands.back() = std::move(below);
        bands.push_back(std::move(above));
    }
    return bands;
}

template std::vector<qx2dContour<float>> SplitProfileAtHeights(const qx2dContour<float>&,
                                                               const std::vector<float>&);
template std::vector<qx2dContour<double>> SplitProfileAtHeights(const qx2dContour<double>&,
                                                                const std::vector<double>&);

} // namespace cadcam
