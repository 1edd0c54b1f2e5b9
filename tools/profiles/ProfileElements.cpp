#include "tools/profiles/ProfileElements.h"

#include "geometry/contour/qx2dContourUtils.h"
#include "geometry/core/qxGeometryUtils.h"
#include "tools/qxRevolvedProfileValidation.h"

namespace cadcam::qxRevolvedProfileValidation {
namespace {

template<class T> class qx2dContourItemTypesInfo : public qx2dGeometryConstVisitor<T> {
public:
    using qx2dGeometryConstVisitor<T>::Visit;
    void Visit(const qx2dCurve<T>&) override { curve = true; }
    void Visit(const qx2dPolyLine<T>& visited) override {
        polyLine = true;
        if (visited.GetPoints().size() > 1) line = true;
    }
    void Visit(const qx2dContour<T>& visited) override {
        contour = true;
        for (const auto& element : visited.GetElements()) std::as_const(*element).AcceptVisitor(*this);
    }
    void Visit(const qx2dArc<T>&) override { arc = true; }
    void Visit(const qx2dLine<T>&) override { line = true; }
    void Visit(const qx2dPoint<T>&) override { point = true; }

    bool point = false, line = false, arc = false, contour = false, polyLine = false, curve = false;
};

template<class T> qx2dContourItemTypesInfo<T> GetItemTypes(const qx2dContour<T>& profile) {
    qx2dContourItemTypesInfo<T> types;
    for (const auto& element : profile.GetElements()) std::as_const(*element).AcceptVisitor(types);
    return types;
}

template<class T> class DegeneratedSegmentsChecker : public qx2dGeometryConstVisitor<T> {
public:
    explicit DegeneratedSegmentsChecker(T tolerance) : mTolerance(tolerance) {}
    using qx2dGeometryConstVisitor<T>::Visit;
    void Visit(const qx2dCurve<T>&) override {
        throw misc::qxException(0, u"Splitting of abstract qx2dCurve is not implemented.");
    }
    void Visit(const qx2dPolyLine<T>& polyLine) override {
        const auto& points = polyLine.GetPoints();
        if (points.size() == 1) isDegenerate = true;
        for (std::size_t i = 1; i < points.size(); ++i) Check((points[i] - points[i - 1]).Length());
    }
    void Visit(const qx2dContour<T>& contour) override {
        for (const auto& element : contour.GetElements()) std::as_const(*element).AcceptVisitor(*this);
    }
    void Visit(const qx2dArc<T>& arc) override {
        Check(arc.GetRadius());
        Check(std::abs(arc.GetSweepAngle()));
        Check(arc.GetLength());
    }
    void Visit(const qx2dLine<T>& line) override { Check(line.GetLength()); }
    void Visit(const qx2dPoint<T>&) override { isDegenerate = true; }

    bool isDegenerate = false;

private:
    void Check(T size) {
        if (size <= mTolerance) isDegenerate = true;
    }
    const T mTolerance;
};

// The elements themselves, unless some are nested.
template<class T> qx2dContour<T> GetFlatProfile(const qx2dContour<T>& profile) {
    if (HasNestedElements(profile)) return qx2dContourUtils::FlattenContour(profile);
    qx2dContour<T> shared;
    shared.AppendContour(profile);
    return shared;
}

} // namespace

template<class T> bool ContainsPoints(const qx2dContour<T>& profile) {
    return GetItemTypes(profile).point;
}
template<class T> bool ContainsArcs(const qx2dContour<T>& profile) {
    return GetItemTypes(profile).arc;
}
template<class T> bool HasNestedElements(const qx2dContour<T>& profile) {
    const auto types = GetItemTypes(profile);
    return types.contour || types.polyLine;
}

template<class T> bool IsLineOnAxis(const qx2dGeometry<T>& element, T tolerance) {
    return qxGeometryUtils::IsLine(element) && std::abs(element.GetStartPoint().x) <= tolerance &&
           std::abs(element.GetEndPoint().x) <= tolerance;
}

template<class T> bool HasLineOnAxis(const qx2dContour<T>& profile, T tolerance) {
    if (profile.GetElements().empty() || std::abs(profile.GetBoundingBox().min.x) > tolerance) return false;
    const qx2dContour<T> flat = GetFlatProfile(profile);
    const auto& elements = flat.GetElements();
    return std::any_of(elements.begin(), elements.end(),
                       [tolerance](const auto& element) { return IsLineOnAxis(*element, tolerance); });
}

template<class T> bool HasDegeneratedSegments(const qx2dGeometry<T>& element, T tolerance) {
    DegeneratedSegmentsChecker<T> checker(tolerance);
    element.AcceptVisitor(checker);
    return checker.isDegenerate;
}

template<class T> bool HasParallelConsecutiveLines(const qx2dContour<T>& profile, T tolerance) {
    const qx2dContour<T> flat = GetFlatProfile(profile);
    const auto& elements = flat.GetElements();
    const auto areParallel = [tolerance](const auto& first, const auto& second) {
        return qxGeometryUtils::IsLine(*first) && qxGeometryUtils::IsLine(*second) &&
               std::abs(Cross(first->GetEndPoint() - first->GetStartPoint(),
                              second->GetEndPoint() - second->GetStartPoint())) <= tolerance;
    };
    return std::adjacent_find(elements.begin(), elements.end(), areParallel) != elements.end();
}

template<class T> bool IsDescendingProfile(const qx2dContour<T>& profile) {
    const auto& elements = profile.GetElements();
    return std::all_of(elements.begin(), elements.end(), [](const auto& element) {
        const auto &start = element->GetStartPoint(), &end = element->GetEndPoint();
        return start.x >= 0 && end.x >= 0 && end.y <= start.y + qxTraits<T>::Eps;
    });
}

template<class T> bool ContainsCurves(const qx2dContour<T>& profile) {
    return GetItemTypes(profile).curve;
}
template<class T> bool IsFlatProfile(const qx2dContour<T>& profile) {
    return !HasNestedElements(profile);
}

#define QX_PROFILE_ELEMENTS(T)                                                                               \
    template bool ContainsPoints(const qx2dContour<T>&);                                                     \
    template bool ContainsArcs(const qx2dContour<T>&);                                                       \
    template bool HasNestedElements(const qx2dContour<T>&);                                                  \
    template bool IsLineOnAxis(const qx2dGeometry<T>&, T);                                                   \
    template bool HasLineOnAxis(const qx2dContour<T>&, T);                                                   \
    template bool HasDegeneratedSegments(const qx2dGeometry<T>&, T);                                         \
    template bool HasParallelConsecutiveLines(const qx2dContour<T>&, T);                                     \
    template bool IsDescendingProfile(const qx2dContour<T>&);                                                \
    template bool ContainsCurves(const qx2dContour<T>&);                                                     \
    template bool IsFlatProfile(const qx2dContour<T>&);
QX_PROFILE_ELEMENTS(float)
QX_PROFILE_ELEMENTS(double)

} // namespace cadcam::qxRevolvedProfileValidation
