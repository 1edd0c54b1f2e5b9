#include "geometry/offset/PrecisionOfContours.h"

#include "geometry/contour/ArcOrLineVisitors.h"
#include "geometry/joining/NearlyFullArc.h"

namespace cadcam {
namespace {

using PointD = qxTPoint2d<double>;
using PointF = qxTPoint2d<float>;

class DoubleContourBuilder : public qx2dTraits<float>::Visitor {
public:
    DoubleContourBuilder() : qx2dTraits<float>::Visitor(ThrowNotImplemented) {}
    using qx2dTraits<float>::Visitor::Visit;
    void Visit(const qx2dPoint<float>& point) override { Add(qx2dPoint<double>(PointD(point.GetPoint()))); }
    void Visit(const qx2dLine<float>& line) override {
        Add(qx2dLine<double>(PointD(line.GetStartPoint()), PointD(line.GetEndPoint())));
    }
    void Visit(const qx2dArc<float>& arc) override {
        if (std::abs(arc.GetSweepAngle()) <= 180) return AddArc(arc);
        const auto [first, second] = HalveArc(arc); // the centre depends on the direction of the chord
        AddArc(first);
        AddArc(second);
    }

    qx2dContour<double> contour;

private:
    template<class Element> void Add(const Element& element) {
        contour.AddGeometry(misc::MakeAuto<Element>(element));
    }
    // Float ends don't lie at quite the same distance from the centre; it moves along their chord to where
    // they do.
    void AddArc(const qx2dArc<float>& arc) {
        const PointD start(arc.GetStartPoint()), end(arc.GetEndPoint()), chord = end - start;
        if (start == end) return Add(qx2dLine<double>(start, end));
        PointD center(arc.GetCenter());
        center += chord * (Dot((start + end) / 2. - center, chord) / chord.Length2());
        Add(qx2dArc<double>(center, start, end, arc.IsClockwise()));
    }
};

template<class Element> void AddTo(qx2dContour<float>& contour, const Element& element) {
    contour.AddGeometry(misc::MakeAuto<Element>(element));
}

void AddRounded(qx2dContour<float>& contour, const qx2dGeometry<double>& element) {
    // The centre of a flatter arc lies so far away that rounding would move it by more than the arc bulges.
    constexpr double flattest = 1e-3 * qxTraits<double>::RadToDeg;
    qx2dArcOrLineConstVisitor<double> kind;
    element.AcceptVisitor(kind);
    const double sweep = kind.arc ? std::abs(kind.arc->GetSweepAngle()) : 0;
    if (sweep > 180) { // the ends can become one point
        const auto [first, second] = HalveArc(*kind.arc);
        AddRounded(contour, first);
        AddRounded(contour, second);
        return;
    }
    const PointF start(element.GetStartPoint()), end(element.GetEndPoint());
    if (start == end) return;
    if (sweep > flattest) {
        const qx2dArc<float> arc(PointF(kind.arc->GetCenter()), start, end, kind.arc->IsClockwise());
        // Both ends of a tiny one can come to lie in one direction from its centre.
        const float roundedSweep = std::abs(arc.GetSweepAngle());
        if (0 < roundedSweep && roundedSweep < 270) return AddTo(contour, arc);
    }
    AddTo(contour, qx2dLine<float>(start, end));
}

} // namespace

std::vector<qx2dContour<double>> ToDoubleContours(const std::vector<qx2dContour<float>>& contours) {
    std::vector<qx2dContour<double>> converted;
    for (const auto& contour : contours) {
        DoubleContourBuilder builder;
        for (const auto& element : contour.GetElements()) std::as_const(*element).AcceptVisitor(builder);
        converted.push_back(std::move(builder.contour));
    }
    return converted;
}

std::vector<qx2dContour<float>> ToFloatContours(const std::vector<qx2dContour<double>>& contours) {
    std::vector<qx2dContour<float>> converted;
    for (const auto& contour : contours) {
        qx2dContour<float> rounded;
        for (const auto& element : contour.GetElements()) AddRounded(rounded, std::as_const(*element));
        if (!rounded.GetElements().empty()) converted.push_back(std::move(rounded));
    }
    return converted;
}

} // namespace cadcam
