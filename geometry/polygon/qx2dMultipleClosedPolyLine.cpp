#include "geometry/polygon/qx2dMultipleClosedPolyLine.h"

#include "geometry/contour/PointLocation.h"
#include "geometry/contour/SignedArea.h"
#include "geometry/contour/qx2dSelfIntersectionChecker.h"
#include "geometry/joining/qx2dSelfintersectionResolver.h"
#include "geometry/polygon/ContourNesting.h"
#include "geometry/polygon/ContourOrientation.h"
#include "geometry/polygon/ContourSelection.h"

#include <algorithm>

namespace cadcam {
namespace {

template<class T> [[noreturn]] void Fail(const char* function, const char* message) {
    throw misc::qxException(0, std::string("cadcam::qx2dMultipleClosedPolyLine<") + qxTraits<T>::Word +
                                   ">::" + function + ": " + message);
}

constexpr char OutOfRange[] = "Contour index is out of range.",
               NotCalculated[] = "Inclusion numbers must be calculated.",
               NoContours[] = "No contours to calculate inclusion number.";

// Whether the second one runs through the same points, maybe from another start or backwards.
template<class T> bool IsSameLoop(const qx2dPolyLine<T>& first, qx2dPolyLine<T> second) {
    for (int direction = 0; direction < 2; ++direction) {
        for (std::size_t i = 0; i < second.GetPoints().size(); ++i) {
            if (first.GetPoints() == second.GetPoints()) return true;
            second.SetBegin(second.GetPoints().begin() + 1);
        }
        second.Reverse();
    }
    return first.GetPoints() == second.GetPoints(); // both without points
}

template<class T, class Compare>
bool HasPartners(const std::vector<qx2dPolyLine<T>>& first, const std::vector<qx2dPolyLine<T>>& second,
                 Compare isEqual) {
    return first.size() == second.size() &&
           std::all_of(first.begin(), first.end(), [&](const qx2dPolyLine<T>& a) {
               return std::any_of(second.begin(), second.end(),
                                  [&](const qx2dPolyLine<T>& b) { return isEqual(a, b); });
           });
}

} // namespace

template<class T>
qx2dMultipleClosedPolyLine<T>::qx2dMultipleClosedPolyLine(const PolyLine& outer)
    : mContours{outer}, mOuter(0), mInclusionNumbers{0}, mIsCalculated(true) {}

template<class T>
qx2dMultipleClosedPolyLine<T>::qx2dMultipleClosedPolyLine(const PolyLines& contours,
                                                          const qxContourIndices& inclusionNumbers)
    : mContours(contours), mInclusionNumbers(inclusionNumbers), mIsCalculated(true) {
    const auto fail = [](const char* message) { Fail<T>("qx2dMultipleClosedPolyLine", message); };
    if (contours.size() != inclusionNumbers.size())
        fail("Contour vector and inclusion number vector must have the same size.");
    for (std::size_t i = 0; i < inclusionNumbers.size(); ++i) {
        if (inclusionNumbers[i] != 0) continue;
        if (mOuter != -1) fail("Only one outer contour is allowed.");
        mOuter = std::int64_t(i);
    }
    if (mOuter == -1) fail("There must be one outer contour.");
}

template<class T>
auto qx2dMultipleClosedPolyLine<T>::GetContour(std::uint64_t index) const -> const PolyLine& {
    if (index >= mContours.size()) Fail<T>("GetContour", OutOfRange);
    return mContours[index];
}
template<class T> auto qx2dMultipleClosedPolyLine<T>::GetContour(std::uint64_t index) -> PolyLine& {
    return const_cast<PolyLine&>(std::as_const(*this).GetContour(index));
}

template<class T> void qx2dMultipleClosedPolyLine<T>::AddContour(const PolyLine& contour) {
    mContours.push_back(contour);
    mOuter = -1;
    mIsCalculated = mIsOriented = false;
}

template<class T> void qx2dMultipleClosedPolyLine<T>::RemoveContour(std::uint64_t index) {
    if (index >= mContours.size()) Fail<T>("RemoveContour", OutOfRange);
    std::swap(mContours[index], mContours.back());
    mContours.pop_back();
    mIsCalculated = mIsOriented = false;
}

template<class T> void qx2dMultipleClosedPolyLine<T>::CalculateInclusionNumbers() {
    mInclusionNumbers = qx2dContourUtils::CalculateInclusionNumbers(mContours);
    const auto outer = std::find(mInclusionNumbers.begin(), mInclusionNumbers.end(), 0u);
    if (outer != mInclusionNumbers.end()) mOuter = outer - mInclusionNumbers.begin();
    mIsCalculated = !mInclusionNumbers.empty();
    mIsOriented = false;
}
template<class T> void qx2dMultipleClosedPolyLine<T>::CalculateInclusionNumbers(Sets& sets) {
    for (auto& set : sets) set.CalculateInclusionNumbers();
}

template<class T> void qx2dMultipleClosedPolyLine<T>::OrientContours(bool outerClockwise) {
    if (!IsInclusionNumbersCalculated()) CalculateInclusionNumbers();
    qx2dContourUtils::Orient(mContours, outerClockwise, mInclusionNumbers);
    mIsOriented = true;
}
template<class T> void qx2dMultipleClosedPolyLine<T>::OrientContours(Sets& sets) {
    for (auto& set : sets) set.OrientContours(true);
}

template<class T> std::uint64_t qx2dMultipleClosedPolyLine<T>::GetInclusionNumber(std::uint64_t index) const {
    if (mContours.empty()) Fail<T>("GetInclusionNumber", NoContours);
    if (!IsInclusionNumbersCalculated()) Fail<T>("GetInclusionNumber", NotCalculated);
    if (index >= mContours.size()) Fail<T>("GetInclusionNumber", OutOfRange);
    return mInclusionNumbers[index];
}
template<class T> std::uint64_t qx2dMultipleClosedPolyLine<T>::GetMaxInclusionNumber() const {
    if (mContours.empty()) Fail<T>("GetMaxInclusionNumber", NoContours);
    GetInclusionNumber(0); // throws when they are unknown
    return *std::max_element(mInclusionNumbers.begin(), mInclusionNumbers.end());
}
template<class T> bool qx2dMultipleClosedPolyLine<T>::IsHole(std::uint64_t index) const {
    if (index >= mContours.size()) Fail<T>("IsHole", OutOfRange);
    return GetInclusionNumber(index) % 2 == 1;
}
template<class T> auto qx2dMultipleClosedPolyLine<T>::GetOuter() const -> const PolyLine& {
    if (!IsInclusionNumbersCalculated()) Fail<T>("GetOuter", NotCalculated);
    if (std::uint64_t(mOuter) >= mContours.size())
        Fail<T>("GetOuter", "Outer contour index is out of range.");
    return mContours[std::size_t(mOuter)];
}
template<class T> auto qx2dMultipleClosedPolyLine<T>::GetHoles() const -> PolyLines {
    if (!IsInclusionNumbersCalculated()) Fail<T>("GetHoles", NotCalculated);
    return qx2dContourUtils::GetHoles(mContours, mInclusionNumbers);
}
template<class T> auto qx2dMultipleClosedPolyLine<T>::GetInners() const -> PolyLines {
    if (!IsInclusionNumbersCalculated()) Fail<T>("GetInners", NotCalculated);
    return qx2dContourUtils::GetInnerContours(mContours, mInclusionNumbers);
}
template<class T> qx2dBoundingBox<T> qx2dMultipleClosedPolyLine<T>::GetBoundingBox() const {
    return GetOuter().GetBoundingBox();
}

template<class T>
bool qx2dMultipleClosedPolyLine<T>::operator==(const qx2dMultipleClosedPolyLine& other) const {
    return HasPartners(mContours, other.mContours,
                       [](const PolyLine& a, const PolyLine& b) { return a.GetPoints() == b.GetPoints(); });
}
template<class T> bool qx2dMultipleClosedPolyLine<T>::IsEqual(const qx2dMultipleClosedPolyLine& other) const {
    return HasPartners(mContours, other.mContours, IsSameLoop<T>);
}

template<class T> auto qx2dMultipleClosedPolyLine<T>::CollectPolyLines(const Sets& sets) -> PolyLines {
    std::size_t count = 0;
    for (const auto& set : sets) count += set.mContours.size();
    PolyLines all;
    all.reserve(count);
    for (const auto& set : sets) all.insert(all.end(), set.mContours.begin(), set.mContours.end());
    return all;
}

template<class T>
auto qx2dMultipleClosedPolyLine<T>::CreateFromPolyLines(const PolyLines& polyLines, std::uint64_t modulus,
                                                        bool validate) -> Sets {
    std::vector<qxContourIndices> inclusionNumbers;
    const auto groups =
        qx2dContourUtils::CreatePolygonsWithHoles(polyLines, modulus, inclusionNumbers, validate);
    Sets sets;
    sets.reserve(groups.size());
    for (std::size_t i = 0; i < groups.size(); ++i) sets.emplace_back(groups[i], inclusionNumbers[i]);
    OrientContours(sets);
    return sets;
}

template<class T>
void qx2dMultipleClosedPolyLine<T>::RegroupByInclusionModulus(Sets& sets, std::uint64_t modulus) {
    if (modulus == 0) return;
    Sets regrouped;
    for (const auto& set : sets) {
        Sets parts = CreateFromPolyLines(set.mContours, modulus, false);
        std::move(parts.begin(), parts.end(), std::back_inserter(regrouped));
    }
    sets = std::move(regrouped);
}

template<class T> void qx2dMultipleClosedPolyLine<T>::RemoveSmallContours(Sets& sets, T minimumArea) {
    Sets large;
    for (const auto& set : sets) {
        qx2dMultipleClosedPolyLine kept;
        for (const PolyLine& contour : set.mContours)
            if (contour.GetPoints().size() >= 2 && !(std::abs(GetPolygonSignedArea(contour)) <= minimumArea))
                kept.AddContour(contour);
        if (!kept.IsEmpty()) large.push_back(std::move(kept));
    }
    sets = std::move(large);
}

template<class T> T GetMultiplePolyLineSignedArea(const qx2dMultipleClosedPolyLine<T>& set) {
    T area = 0;
    for (std::uint64_t i = 0; i < set.GetContoursCount(); ++i) {
        const T ofContour = std::abs(GetPolygonSignedArea(set.GetContour(i)));
        area += set.IsHole(i) ? -ofContour : ofContour;
    }
    return area;
}
template<class T> T GetMultiplePolyLinesSignedArea(const std::vector<qx2dMultipleClosedPolyLine<T>>& sets) {
    T area = 0;
    for (const auto& set : sets) area += GetMultiplePolyLineSignedArea(set);
    return area;
}

template<class T>
std::int32_t GetPointLocation(const qxTPoint2d<T>& point, const qx2dMultipleClosedPolyLine<T>& set,
                              T tolerance) {
    return GetPointLocation(point, set.GetContours(), tolerance);
}
template<class T>
std::int32_t GetPointLocation(const qxTPoint2d<T>& point,
                              const std::vector<qx2dMultipleClosedPolyLine<T>>& sets, T tolerance) {
    std::int32_t around = 0;
    for (const auto& set : sets) {
        const std::int32_t location = GetPointLocation(point, set, tolerance);
        if (location == qxOnBoundary) return location;
        around += location;
    }
    return around & 1;
}

template<class T> void SelfIntersectionResolver<T>::operator()(qx2dPolyLine<T>& polyLine) const {
    if (qx2dSelfIntersectionChecker::HasSelfIntersections(polyLine))
        polyLine = qx2dSelfintersectionResolver::Resolve(polyLine, tolerance);
}

#define QX_PRECISION(T)                                                                                      \
    template struct SelfIntersectionResolver<T>;                                                             \
    template class qx2dMultipleClosedPolyLine<T>;                                                            \
    template T GetMultiplePolyLineSignedArea(const qx2dMultipleClosedPolyLine<T>&);                          \
    template T GetMultiplePolyLinesSignedArea(const std::vector<qx2dMultipleClosedPolyLine<T>>&);            \
    template std::int32_t GetPointLocation(const qxTPoint2d<T>&, const qx2dMultipleClosedPolyLine<T>&, T);   \
    template std::int32_t GetPointLocation(const qxTPoint2d<T>&,                                             \
                                           const std::vector<qx2dMultipleClosedPolyLine<T>>&, T);
QX_PRECISION(float)
QX_PRECISION(double)

} // namespace cadcam
