#include "geometry/core/qxGeometryCopy.h"
#include "tests/tools/profiles/Outlines.h"
#include "tools/qxRevolvedProfileNormalization.h"
#include "tools/qxRevolvedProfileValidation.h"

#include <gtest/gtest.h>
#include <random>

using namespace cadcam;
using namespace cadcam::qxRevolvedProfileNormalization;
using namespace profiles;

namespace {

template<class T> class NormalForm : public testing::Test {
protected:
    using Point = qxTPoint2d<T>;
    using Contour = qx2dContour<T>;
    using Elements = typename Contour::Elements;

    T Random(double low, double high) { return T(std::uniform_real_distribution<>(low, high)(random)); }
    bool Chance(double probability) { return Random(0, 1) < probability; }

    // A tip, a body of cylinders, cones and grooves, and a flat top. Upwards, from the axis to the axis.
    Contour CreateCutter() {
        Contour cutter;
        const T radius = Random(1, 20);
        Point last;
        const auto lineTo = [&](Point point) {
            cutter.AddGeometry(Line(last, point));
            last = point;
        };
        switch (int(Random(0, 4))) {
        case 0: // ball
            cutter.AddGeometry(
                misc::MakeAuto<qx2dArc<T>>(Point(0, radius), Point(0, 0), Point(radius, radius), false));
            last = {radius, radius};
            break;
        case 1: { // flat, with a corner radius
            const T corner = radius * Random(0.1, 0.8);
            lineTo({radius - corner, 0});
            const Point end(radius, corner);
            cutter.AddGeometry(misc::MakeAuto<qx2dArc<T>>(Point(last.x, corner), last, end, false));
            last = end;
            break;
        }
        case 2:
            lineTo({radius, Random(0.5, 5)});
            break; // pointed
        default:
            lineTo({radius, 0});
        }
        for (int step = int(Random(1, 6)); step > 0; --step) {
            lineTo({last.x, last.y + Random(0.5, 30)});
            const T next = Random(1, 20);
            if (std::abs(next - last.x) > T(0.2))
                lineTo({next, Chance(0.5) ? last.y : last.y + Random(0.5, 5)});
        }
        lineTo({last.x, last.y + Random(0.5, 30)});
        lineTo({0, last.y});
        return cutter;
    }

    // What hosts do to their outlines, by less than the tolerance, and without changing the body.
    void Disturb(Contour& contour, T tolerance) {
        Elements& elements = contour.EditElements();
        if (Chance(0.3)) { // as open as hosts like it: without the lines that lead to the axis
            if (dynamic_cast<qx2dLine<T>*>(elements.front().Get()) && elements.front()->GetEndPoint().y == 0)
                elements.pop_front();
            elements.pop_back();
        } else if (Chance(0.4)) { // with the other half
            Elements other;
            for (const auto& element : elements) {
                const Point start(-element->GetStartPoint().x, element->GetStartPoint().y),
                    end(-element->GetEndPoint().x, element->GetEndPoint().y);
                if (const auto* arc = dynamic_cast<const qx2dArc<T>*>(element.Get()))
                    other.push_front(misc::MakeAuto<qx2dArc<T>>(
                        Point(-arc->GetCenter().x, arc->GetCenter().y), end, start, false));
                else
                    other.push_front(Line(end, start));
            }
            elements.splice(elements.end(), other);
        } else if (Chance(0.5)) { // along the axis
            elements.push_back(Line(contour.GetEndPoint(), contour.GetStartPoint()));
        }
        if (contour.IsClosed() && Chance(0.5)) {
            const auto start = std::next(elements.begin(), int(Random(0, double(elements.size()))));
            elements.splice(elements.end(), elements, elements.begin(), start);
        }
        if (Chance(0.5)) contour.Reverse();

        const bool hasGaps = Chance(0.5), hasBits = Chance(0.3), hasBackwardLines = Chance(0.3),
                   hasJoints = Chance(0.3);
        const auto shift = [&](Point p) {
            const T size = hasGaps ? tolerance / 4 : 0;
            return Point(p.x + Random(-size, size), p.y + Random(-size, size));
        };
        Elements disturbed;
        for (const auto& element : contour.EditElements()) {
            auto* line = dynamic_cast<qx2dLine<T>*>(element.Get());
            if (!line) {
                disturbed.push_back(element);
                continue;
            }
            const Point start = shift(line->GetStartPoint()), end = shift(line->GetEndPoint()),
                        middle = hasJoints ? shift((start + end) / 2) : end;
            disturbed.push_back(Line(start, middle));
            if (hasJoints) disturbed.push_back(Line(middle, end));
            if (hasBackwardLines && Chance(0.3)) disturbed.back()->Reverse();
            if (hasBits) disturbed.push_back(Line(end, shift(end)));
        }
        contour.EditElements() = disturbed;
    }

    std::mt19937 random{1};
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(NormalForm, Precisions);

} // namespace

TYPED_TEST(NormalForm, KeepsTheBodyOfAnyOutline) {
    using T = TypeParam;
    const T tolerance = T(1e-5);
    for (int i = 0; i < 3000; ++i) {
        qx2dContour<T> outline = this->CreateCutter();
        const double volume = GetVolume(outline);
        this->Disturb(outline, tolerance);
        const auto before = Corners(outline);
        const auto normed = ToNormedProfile(outline, tolerance);
        EXPECT_NEAR(GetVolume(normed), volume, volume * 1e-4) << i;
        EXPECT_TRUE(qxRevolvedProfileValidation::IsNormedProfile(normed, tolerance)) << i;
        EXPECT_EQ(Corners(outline), before);
    }
}
