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
    // The centre of a flatter arc lies so far away that rounding would move it by more than the arc bulges.
    constexpr double flattest = 1e-3 * qxTraits<double>::RadToDeg;
    std::vector<qx2dContour<float>> converted;
    for (const auto& contour : contours) {
        qx2dContour<float> rounded;
        for (const auto& element : contour.GetElements()) {
            const PointF start(element->GetStartPoint()), end(element->GetEndPoint());
            qx2dArcOrLineConstVisitor<double> kind;
            std::as_const(*element).AcceptVisitor(kind);
            const double sweep = kind.arc ? std::abs(kind.arc->GetSweepAngle()) : 0;
            if (start == end && !(sweep > 180)) continue;
            if (sweep > flattest)
                AddTo(rounded,
                      qx2dArc<float>(PointF(kind.arc->GetCenter()), start, end, kind.arc->IsClockwise()));
            else
                AddTo(rounded, qx2dLine<float>(start, end));
        }
        if (!rounded.GetElements().empty()) converted.push_back(std::move(rounded));
    }
    return converted;
}

} // namespace cadcam
