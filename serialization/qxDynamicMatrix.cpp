/*
 * Keeps two separately sized knot lists whose reads and writes all pass through one bounds check,
 * so an index at or past the current size throws instead of touching memory.
 */
#include "serialization/qxDynamicMatrix.h"

namespace cadcam {
namespace {

template<class Knots> auto& At(Knots& knots, std::size_t index) {
    constexpr std::uint32_t indexOutOfBounds = 2052;
    if (index >= knots.size()) throw qxcadcamException(indexOutOfBounds);
    return knots[index];
}

} // namespace

void qxUVKnotVectors::Resize(std::size_t uCount, std::size_t vCount) {
    constexpr std::uint32_t emptyKnots = 2252;
    // Both counts are checked before either list changes, so a refused call leaves the old sizes
    // in place.
    if (uCount == 0 || vCount == 0) throw qxcadcamException(emptyKnots);
    mU.resize(uCount);
    mV.resize(vCount);
}

double qxUVKnotVectors::GetU(std::size_t index) const {
    return At(mU, index);
}
double qxUVKnotVectors::GetV(std::size_t index) const {
    return At(mV, index);
}
void qxUVKnotVectors::SetU(std::size_t index, double value) {
    At(mU, index) = value;
}
void qxUVKnotVectors::SetV(std::size_t index, double value) {
    At(mV, index) = value;
}

} // namespace cadcam
