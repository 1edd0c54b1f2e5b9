/*
 * Checks that outlines of bodies of revolution come out of Normalize and ToNormedProfile holding
 * the same body, in one agreed form. Many tests build an outline, note its volume, damage it or
 * cut it up, and compare the volume of the result; others pin exact corners. The fixture supplies
 * random cutters and random damage, and its typed tests run for both float and double. GetVolume
 * depends on direction, so a volume has to be taken while the outline still runs upwards, before
 * it is disturbed or reversed.
 */
#include "geometry/contour/qxMinSquaredDistance.h"
#include "geometry/core/qxGeometryCopy.h"
#include "platform/DebugOutput.h"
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

    // The number is drawn as double and then converted, so a float can round up to high itself.
    // Callers that cut it to an index have to cope with that.
    T Random(double low, double high) { return T(std::uniform_real_distribution<>(low, high)(random)); }
    bool Chance(double probability) { return Random(0, 1) < probability; }

    // A tip, a body of cylinders, cones and grooves, and a flat top. Upwards, from the axis to the axis.
    Contour CreateCutter() {
        // Heights never fall and radii stay at 1 or more until the closing line, so the outline
        // can't cross itself.
        Contour cutter;
        const T radius = Random(1, 20);
        Point last;
        const auto lineTo = [&](Point point) {
            cutter.AddGeometry(Line(last, point));
            last = point;
        };
        // Gives 0 to 3, one for each kind of tip. A float rounded up to 4 ends in the default
        // branch as well.
        switch (int(Random(0, 4))) {
        case 0: // ball
            cutter.AddGeometry(
                misc::MakeAuto<qx2dArc<T>>(Point(0, radius), Point(0, 0), Point(radius, radius), false));
            last = {radius, radius};
            break;
        case 1: { // flat, with a corner radius
            // At most 0.8 of the radius, so some flat face is left: a radius of 10 and a corner of
            // 3 give a line to (7, 0) and an arc about (7, 3) to (10, 3).
            const T corner = radius * Random(0.1, 0.8);
            lineTo({radius - corner, 0});
            const Point end(radius, corner);
            // The centre lies straight above the end of the flat face, so last may move on only
            // after the arc is made.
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
            // Steps of 0.2 or less are left out, and the next wall then simply continues this one.
            // A larger step becomes a flat shoulder or a cone, with equal chances.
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
            // Only a flat face at height 0 may go, since it adds no volume. The arc of a ball and
            // the cone of a pointed tip are part of the body and stay.
            if (dynamic_cast<qx2dLine<T>*>(elements.front().Get()) && elements.front()->GetEndPoint().y == 0)
                elements.pop_front();
            // CreateCutter ends with the flat top, so this takes away no volume either.
            elements.pop_back();
        } else if (Chance(0.4)) { // with the other half
            Elements other;
            for (const auto& element : elements) {
                const Point start(-element->GetStartPoint().x, element->GetStartPoint().y),
                    end(-element->GetEndPoint().x, element->GetEndPoint().y);
                // Mirroring turns the arc's direction round and swapping its ends turns it back,
                // so the flag stays false. Pushing to the front reverses the order too, and the
                // half runs from the top down to the tip.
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
        // A closed outline may begin at any element. An open one would be torn apart by this, with
        // its gap in the middle of the list.
        if (contour.IsClosed() && Chance(0.5)) {
            const auto start = std::next(elements.begin(), int(Random(0, double(elements.size()))));
            elements.splice(elements.end(), elements, elements.begin(), start);
        }
        if (Chance(0.5)) contour.Reverse();

        // The four kinds of damage are drawn independently, so they also occur together.
        const bool hasGaps = Chance(0.5), hasBits = Chance(0.3), hasBackwardLines = Chance(0.3),
                   hasJoints = Chance(0.3);
        // Two ends that met move by at most a quarter of the tolerance per coordinate. For 1e-5
        // they are then up to 5e-6 apart in x and in y, about 7e-6 in all, which is still below
        // the tolerance.
        const auto shift = [&](Point p) {
            const T size = hasGaps ? tolerance / 4 : 0;
            return Point(p.x + Random(-size, size), p.y + Random(-size, size));
        };
        Elements disturbed;
        for (const auto& element : contour.EditElements()) {
            auto* line = dynamic_cast<qx2dLine<T>*>(element.Get());
            // Arcs are passed on untouched, so beside an arc only the line's end moves.
            if (!line) {
                disturbed.push_back(element);
                continue;
            }
            // Without joints the middle is the end, and the first line pushed below is already the
            // whole one.
            const Point start = shift(line->GetStartPoint()), end = shift(line->GetEndPoint()),
                        middle = hasJoints ? shift((start + end) / 2) : end;
            disturbed.push_back(Line(start, middle));
            if (hasJoints) disturbed.push_back(Line(middle, end));
            // Turns only the line pushed last, which is the second half if there are joints. It
            // was made here, so no element of another contour is changed.
            if (hasBackwardLines && Chance(0.3)) disturbed.back()->Reverse();
            // Without gaps shift moves nothing, and the bit is a line of no length.
            if (hasBits) disturbed.push_back(Line(end, shift(end)));
        }
        if (Chance(0.3)) {
            // The list has no random access, which std::shuffle needs, so the elements take a
            // detour through a vector.
            std::vector<typename Elements::value_type> mixed(disturbed.begin(), disturbed.end());
            std::shuffle(mixed.begin(), mixed.end(), random);
            disturbed.assign(mixed.begin(), mixed.end());
        }
        contour.EditElements() = disturbed;
    }

    // The fixed seed makes failures repeatable. GoogleTest builds a new fixture for each test, so
    // the numbers don't depend on which tests ran before, but one more draw changes all that
    // follow it in the same test.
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
        // Has to come before Disturb: a reversed outline counts negative, and the two halves of a
        // mirrored one cancel out.
        const double volume = GetVolume(outline);
        this->Disturb(outline, tolerance);
        const auto before = Corners(outline);
        const auto normed = ToNormedProfile(outline, tolerance);
        // The volume is compared with its sign, so a result that runs downwards fails too.
        EXPECT_NEAR(GetVolume(normed), volume, volume * 1e-4) << i;
        EXPECT_TRUE(qxRevolvedProfileValidation::IsNormedProfile(normed, tolerance)) << i;
        // The outline is only read; its corners must be exactly those it had before the call.
        EXPECT_EQ(Corners(outline), before);
    }
}

// They miss what follows them by far more than the tolerance.
TYPED_TEST(NormalForm, JoinsArcsWhoseNumbersWereRounded) {
    using T = TypeParam;
    const T tolerance = T(1e-5);
    // Keeps three decimals, which moves a number by up to 0.0005, fifty times the tolerance.
    const auto round = [](T number) { return T(std::round(number * 1000) / 1000); };
    for (int i = 0; i < 1000; ++i) {
        qx2dContour<T> outline = this->CreateCutter();
        const double volume = GetVolume(outline);
        auto& elements = outline.EditElements();
        // Closes the outline along the axis, so that it may begin at any element below.
        elements.push_back(Line(outline.GetEndPoint(), outline.GetStartPoint()));
        const auto start = std::next(elements.begin(), int(this->Random(0, double(elements.size()))));
        elements.splice(elements.end(), elements, elements.begin(), start);
        if (this->Chance(0.5)) outline.Reverse();
        for (auto& element : outline.EditElements())
            if (const auto* arc = dynamic_cast<const qx2dArc<T>*>(element.Get())) {
                const qxTPoint2d<T> center(round(arc->GetCenter().x), round(arc->GetCenter().y));
                // The angles keep their full precision. Only centre and radius are rounded, so
                // both ends of the arc move away from their neighbours.
                element = misc::MakeAuto<qx2dArc<T>>(center, round(arc->GetRadius()), arc->GetStartAngle(),
                                                     arc->GetSweepAngle());
            }
        if (this->Chance(0.3)) { // as some drawings store them
            std::vector<typename qx2dContour<T>::Elements::value_type> any(elements.begin(), elements.end());
            std::shuffle(any.begin(), any.end(), this->random);
            elements.assign(any.begin(), any.end());
        }
        const auto normed = ToNormedProfile(outline, tolerance);
        EXPECT_NEAR(GetVolume(normed), volume, volume * 1e-3) << i;
        EXPECT_TRUE(normed.IsValid(0)) << i;
        EXPECT_FALSE(qxRevolvedProfileValidation::IsSelfIntersecting(normed)) << i;
    }
}

// Its lines are shorter than the gap elsewhere in the outline.
TYPED_TEST(NormalForm, KeepsFinelyDrawnCurvesBesideGaps) {
    using T = TypeParam;
    std::vector<qxTPoint2d<T>> corners{{0, 0}, {10, 0}, {10, 5}};
    // Half a circle of radius 2 from (10, 5) to (10, 9), in steps of about 0.0105. The wall goes
    // on at 9.012, so the gap of 0.012 is longer than a step.
    for (int i = 1; i <= 600; ++i) { // a bead
        const double angle = M_PI * i / 600;
        corners.emplace_back(T(10 + 2 * std::sin(angle)), T(7 - 2 * std::cos(angle)));
    }
    qx2dContour<T> outline = Chain<T>(corners);
    outline.AppendContour(Chain<T>({{10, T(9.012)}, {10, 120}, {0, 120}}));
    const double volume = GetVolume(outline);
    // The bead holds about 428, so losing it is noticed. The gap, which GetVolume doesn't count,
    // is worth 100 * pi * 0.012, or 3.8, and the margin allows for closing it.
    EXPECT_NEAR(GetVolume(ToNormedProfile(outline, T(1e-5))), volume, 5);
}

// The curve is lost if the gap beside the arc, whose centre was rounded, is closed at any price.
TYPED_TEST(NormalForm, KeepsFinelyDrawnCurvesBesideRoundedArcs) {
    using T = TypeParam;
    std::vector<qxTPoint2d<T>> corners{{19, 120}, {0, 120}, {0, 0}, {10, 0}, {10, 5}};
    for (int i = 1; i <= 600; ++i) { // a bead
        const double angle = M_PI * i / 600;
        corners.emplace_back(T(10 + 2 * std::sin(angle)), T(7 - 2 * std::cos(angle)));
    }
    corners.insert(corners.end(), {{10, 60}, {20, 60}, {20, 119}});
    qx2dContour<T> outline = Chain(corners);
    // The arc runs from (20, 118.992) to (19, 119.992) and misses both neighbours by 0.008, while
    // a step of the bead is about 0.0105 long.
    outline.AddGeometry(misc::MakeAuto<qx2dArc<T>>(qxTPoint2d<T>(19, T(118.992)), T(1), T(0), T(90)));
    const double volume = GetVolume(outline);
    outline.Reverse();
    // Between 118.992 and 119 wall and arc both count, which adds 400 * pi * 0.008, or 10. The
    // margin covers this but not the loss of the bead, about 428.
    EXPECT_NEAR(GetVolume(ToNormedProfile(outline, T(1e-5))), volume, 20);
}

// A holder of two closed sections. The fillet under its flange misses the cone by half a thousandth.
TYPED_TEST(NormalForm, KeepsHollowsBesideRoundedArcs) {
    using T = TypeParam;
    const std::vector<qxTPoint2d<T>> corners{
        {T(28.413), T(42.232)}, {T(28.413), 52}, {0, 52}, {0, 19}, {15, 19}, {15, 36}, {T(28.199), T(41.91)}};
    qx2dContour<T> flange = Chain<T>(corners);
    // It starts near (28.1994, 41.9097), where the cone ends at (28.199, 41.91), and ends at the
    // first corner, which closes the section.
    flange.AddGeometry(
        misc::MakeAuto<qx2dArc<T>>(qxTPoint2d<T>(T(28.063), T(42.232)), T(0.35), T(292.932), T(67.068)));
    auto& elements = flange.EditElements();
    for (size_t start = 0; start < elements.size(); ++start) {
        qx2dContour<T> outline = Chain<T>({{0, 0}, {13, 0}, {15, 19}, {0, 19}, {0, 0}});
        outline.AppendContour(flange);
        const double volume = GetVolume(outline);
        EXPECT_NEAR(GetVolume(ToNormedProfile(outline, T(1e-5))), volume, volume * 1e-4) << start;
        // Moves the first element to the end, so that each element of the flange begins the
        // section once. The outline is built anew in each round and the list keeps its length.
        elements.splice(elements.end(), elements, elements.begin());
    }
}

// One arc misses its neighbour by 0.01, the other by much less.
TYPED_TEST(NormalForm, KeepsThinDiscsWithRoundedRims) {
    using T = TypeParam;
    qx2dContour<T> disc = Chain<T>({{0, 0}, {T(41.58), T(3.97)}});
    disc.AddGeometry(
        misc::MakeAuto<qx2dArc<T>>(qxTPoint2d<T>(T(41.57), T(4.07)), T(0.1), T(275.46), T(84.54)));
    disc.AppendContour(Chain<T>({{T(41.67), T(4.07)}, {T(41.67), T(4.1)}}));
    disc.AddGeometry(misc::MakeAuto<qx2dArc<T>>(qxTPoint2d<T>(T(41.58), T(4.1)), T(0.09), T(0), T(95.46)));
    disc.AppendContour(Chain<T>({{T(41.58), T(4.18)}, {0, T(0.21)}, {0, 0}}));
    // Both faces rise by 3.97 towards the rim, so the disc is 0.21 thick at each radius and holds
    // as much as a flat one.
    const double volume = M_PI * 41.67 * 41.67 * 0.21;
    EXPECT_NEAR(GetVolume(ToNormedProfile(disc, T(1e-5))), volume, volume * 0.01);
}

// The end of the large arc misses its neighbours by 0.07, almost as much as the groove is wide.
TYPED_TEST(NormalForm, KeepsNarrowGroovesBesideRoundedArcs) {
    using T = TypeParam;
    qx2dContour<T> outline =
        Chain<T>({{0, 0}, {20, 0}, {20, 30}, {10, 30}, {10, T(30.1)}, {20, T(30.1)}, {20, T(40.08)}});
    outline.AddGeometry(misc::MakeAuto<qx2dArc<T>>(qxTPoint2d<T>(-980, 80), T(1000.8), T(357.71), T(4.58)));
    outline.AppendContour(Chain<T>({{20, T(119.92)}, {0, T(119.92)}}));
    const auto corners = Corners(ToNormedProfile(outline, T(1e-5)));
    // The two corners are the groove's floor. The groove takes away only 300 * pi * 0.1, or 94, of
    // more than 150000, so a volume would hardly show its loss.
    EXPECT_EQ(std::ranges::count(corners, T(10), &qxTPoint2d<T>::x), 2);
}

// No line leads to the arc that breaks the holder's lower edge.
TYPED_TEST(NormalForm, KeepsOutlinesThatBeginWithSmallArcs) {
    using T = TypeParam;
    qx2dContour<T> holder;
    holder.AddGeometry(misc::MakeAuto<qx2dArc<T>>(qxTPoint2d<T>(T(14.9), T(0.1)), T(0.1), T(270), T(90)));
    holder.AppendContour(Chain<T>({{15, T(0.1)}, {15, 100}, {25, 100}, {25, 160}}));
    // The rounded edge takes away only about 0.2. Without the arc the body would begin at 0.1 and
    // lack 225 * pi * 0.1, or 71.
    EXPECT_NEAR(GetVolume(ToNormedProfile(holder, T(1e-5))), M_PI * (15 * 15 * 100 + 25 * 25 * 60), 1);
}

// Both lines beside the arc were rounded to the same point, which left the arc out.
TYPED_TEST(NormalForm, DropsArcsThatRoundingLeftOut) {
    using T = TypeParam;
    qx2dContour<T> outline;
    outline.AddGeometry(misc::MakeAuto<qx2dArc<T>>(qxTPoint2d<T>(T(37.79), 78), T(0.01), T(0), T(-10.89)));
    outline.AppendContour(Chain<T>(
        {{T(37.8), 78}, {T(36.8), T(72.8)}, {T(36.8), 0}, {0, 0}, {0, 110}, {T(37.8), 110}, {T(37.8), 78}}));
    // Two walls, the cone between them and the two flat faces. The line along the axis is dropped
    // along with the arc.
    EXPECT_EQ(ToNormedProfile(outline, T(1e-5)).GetElements().size(), 5u);
}

// Gaps that aren't rounding: beneath a section that runs the other way, between the faces of a thin disc, and
// where a section begins a little below the end of another.
TYPED_TEST(NormalForm, LeavesMeantGapsOpen) {
    using T = TypeParam;
    qx2dContour<T> sections = Chain<T>({{0, 0}, {15, 0}, {15, 40}, {0, 40}});
    sections.AppendContour(Chain<T>({{0, T(39.99)}, {0, 90}, {25, 90}, {25, T(39.99)}, {0, T(39.99)}}));
    const qx2dContour<T> disc = Chain<T>({{0, 0}, {100, 5}, {100, T(5.05)}, {0, T(0.02)}});
    qx2dContour<T> dome = Chain<T>({{0, 0}, {15, 0}, {15, 40}});
    dome.AddGeometry(misc::MakeAuto<qx2dArc<T>>(qxTPoint2d<T>(0, 40), T(15), T(0), T(90)));
    dome.AppendContour(Chain<T>({{0, T(54.96)}, {25, T(54.96)}, {25, 90}, {0, 90}}));
    // The upper sections begin at 39.99 and 54.96, and what overlaps counts once. The disc grows
    // from 0.02 to 0.05 in thickness, 0.04 on average over its area. The half ball of the dome
    // holds as much as a cylinder of height 10, hence 40 + 10.
    const std::pair<qx2dContour<T>, double> outlines[] = {
        {sections, M_PI * (15 * 15 * 39.99 + 25 * 25 * 50.01)},
        {disc, M_PI * 100 * 100 / 3 * (0.02 + 2 * 0.05)},
        {dome, M_PI * (15 * 15 * 50 + 25 * 25 * 35.04)}};
    for (const auto& [outline, volume] : outlines) {
        const auto normed = ToNormedProfile(outline, T(1e-5));
        EXPECT_FALSE(qxRevolvedProfileValidation::IsSelfIntersecting(normed)) << volume;
        EXPECT_NEAR(GetVolume(normed), volume, volume * 1e-4);
    }
}

// Sections of a holder, each an outline of its own. The upper one begins a little below the end of the other.
TYPED_TEST(NormalForm, UnitesBodiesThatFollowOneAnother) {
    using T = TypeParam;
    for (const T inner : {T(0), T(5)})
        for (const T overlap : {T(1e-4), T(1e-3), T(0.01)}) {
            const T top = 40, bottom = top - overlap;
            qx2dContour<T> outline = Chain<T>({{inner, 0}, {15, 0}, {15, top}, {inner, top}});
            outline.AppendContour(Chain<T>({{inner, bottom}, {25, bottom}, {25, 90}, {inner, 90}}));
            const auto normed = ToNormedProfile(outline, T(1e-5));
            EXPECT_FALSE(qxRevolvedProfileValidation::IsSelfIntersecting(normed)) << inner << ' ' << overlap;
            // No line closes the sections at the inner radius, so they reach the axis and both
            // radii give the same volume. The largest overlap adds (625 - 225) * pi * 0.01, or
            // 12.6, which the margin allows.
            EXPECT_NEAR(GetVolume(normed), M_PI * (15 * 15 * 40 + 25 * 25 * 50), 20) << overlap;
        }
}

TYPED_TEST(NormalForm, HasOneDirectionAndStart) {
    using T = TypeParam;
    using Points = std::vector<qxTPoint2d<T>>;
    // A tenth of the tolerance used below; such a point has to end up exactly on the axis.
    const T bit = T(1e-6);
    const Points cylinder{{0, 0}, {5, 0}, {5, 10}, {0, 10}};
    // The expected corners show the form: upwards from the axis, without a line along it, and with
    // flat faces added where they are missing. Rings are closed and begin at their lower inner
    // corner. What lies left of the axis is cut off.
    const struct {
        const char* name;
        Points outline, expected;
    } cases[] = {
        {"as it is", cylinder, cylinder},
        {"clockwise", {{0, 0}, {0, 10}, {5, 10}, {5, 0}, {0, 0}}, cylinder},
        {"from another corner", {{5, 10}, {0, 10}, {0, 0}, {5, 0}, {5, 10}}, cylinder},
        {"only the wall", {{5, 0}, {5, 10}}, cylinder},
        {"only the wall, downwards", {{5, 10}, {5, 0}}, cylinder},
        {"across the axis", {{-2, 0}, {5, 0}, {5, 10}, {-3, 10}}, cylinder},
        {"downwards, past the axis by a bit", {{0, 10}, {5, 10}, {5, 0}, {-bit, 0}}, cylinder},
        {"joints and a fold", {{0, 0}, {2, 0}, {5, 0}, {5, 7}, {5, 4}, {5, 10}, {2, 10}, {0, 10}}, cylinder},
        {"up and down",
         {{5, 20}, {5, 10}, {8, 12}, {8, 0}},
         {{0, 0}, {8, 0}, {8, 12}, {5, 10}, {5, 20}, {0, 20}}},
        {"ends at one height", {{0, 0}, {3, 4}, {6, 0}}, {{0, 0}, {6, 0}, {3, 4}, {0, 0}}},
        {"ring", {{9, 5}, {9, 2}, {6, 2}, {6, 5}, {9, 5}}, {{6, 2}, {9, 2}, {9, 5}, {6, 5}, {6, 2}}},
        {"flat flange",
         {{0, 0}, {5, 0}, {5, 4}, {9, 4}, {5, 4}, {5, 10}, {0, 10}},
         {{0, 0}, {5, 0}, {5, 4}, {9, 4}, {5, 4}, {5, 10}, {0, 10}}},
        {"left of the axis", {{-5, 0}, {-2, 0}, {-2, 10}}, {}},
        {"nothing", {}, {}},
        {"one point", {{3, 4}}, {}},
    };
    // Corners are compared exactly, not within the tolerance, so in these cases none may move even
    // by rounding.
    for (const auto& c : cases)
        EXPECT_EQ(Corners(ToNormedProfile(Chain(c.outline), T(1e-5))), c.expected) << c.name;
}

TYPED_TEST(NormalForm, IsMadeOfAnyElements) {
    using T = TypeParam;
    using Point = qxTPoint2d<T>;
    const auto expectSphere = [](const qx2dContour<T>& outline, const char* name) {
        const auto normed = ToNormedProfile(outline, T(1e-5));
        EXPECT_NEAR(GetVolume(normed), 4 / 3. * M_PI * 125, 0.01) << name;
        // The circle starts at 30 degrees, on the right of the axis, so this cut has to vanish for
        // one arc to remain. In the nested outline the pieces along the axis have to go.
        EXPECT_EQ(normed.GetElements().size(), 1u) << name;
        EXPECT_EQ(normed.GetStartPoint(), Point(0, 0)) << name;
    };
    qx2dContour<T> circle;
    circle.AddGeometry(misc::MakeAuto<qx2dArc<T>>(Point(0, 5), T(5), T(30), T(-360)));
    expectSphere(circle, "circle");
    qx2dContour<T> nested;
    nested.AddGeometry(misc::MakeAuto<qx2dArc<T>>(Point(0, 5), Point(0, 10), Point(0, 0), true));
    nested.AddGeometry(misc::MakeAuto<qx2dPolyLine<T>>(std::vector<Point>{{0, 0}, {0, 3}, {0, 10}}));
    qx2dContour<T> outer;
    outer.AddGeometry(misc::MakeAuto<qx2dContour<T>>(nested));
    expectSphere(outer, "nested");

    // The points stand for the corners of a cylinder.
    qx2dContour<T> marked;
    marked.AddGeometry(Line<T>({0, 0}, {4, 0}));
    marked.AddGeometry(misc::MakeAuto<qx2dPoint<T>>(Point(5, 0)));
    marked.AddGeometry(misc::MakeAuto<qx2dPoint<T>>(Point(5, 10)));
    marked.AddGeometry(Line<T>({4, 10}, {0, 10}));
    EXPECT_EQ(Corners(ToNormedProfile(marked, T(1e-5))),
              (std::vector<Point>{{0, 0}, {5, 0}, {5, 10}, {0, 10}}));
}

// Outlines of several bodies, one after another, in either direction and from any corner.
TYPED_TEST(NormalForm, HoldsWhatSeveralLoopsHold) {
    using T = TypeParam;
    // Corners of a rectangle beside the axis. Negative radii put it into the other half, where it
    // adds nothing to the expected volume.
    struct Box {
        double innerRadius, outerRadius, bottom, top;
    };
    // Volumes are given without the factor pi, and shared space counts once: "overlapping" is 16 *
    // 5 below and 9 * 4 for what sticks out. A closed cavity counts as filled, 36 * 6, but the
    // space under the skirt is open below and stays empty.
    const struct {
        const char* name;
        std::vector<Box> boxes;
        double volume;
    } cases[] = {
        {"overlapping", {{0, 4, 0, 5}, {0, 3, 4, 9}}, 16 * 5 + 9 * 4},
        {"stacked", {{0, 4, 0, 5}, {0, 3, 5, 9}}, 16 * 5 + 9 * 4},
        {"one within the other", {{0, 4, 0, 5}, {1, 3, 1, 4}}, 16 * 5},
        {"collar", {{0, 3, 0, 9}, {3, 5, 2, 4}}, 9 * 9 + 16 * 2},
        {"over a gap on the axis", {{0, 3, 0, 2}, {0, 3, 4, 9}}, 9 * 7},
        {"separate ring", {{0, 3, 0, 9}, {4, 5, 2, 4}}, 9 * 9 + 9 * 2},
        {"with the other half", {{0, 3, 0, 9}, {-3, 0, 0, 9}}, 9 * 9},
        {"skirt and plate", {{0, 2, 0, 5}, {4, 6, 1, 5}, {0, 6, 5, 6}}, 4 * 5 + 20 * 4 + 36},
        {"closed cavity", {{0, 6, 0, 1}, {5, 6, 1, 5}, {0, 6, 5, 6}}, 36 * 6},
    };
    for (const auto& c : cases) {
        for (int i = 0; i < 30; ++i) {
            qx2dContour<T> outline;
            for (const Box& box : c.boxes) {
                const T x0 = T(box.innerRadius), x1 = T(box.outerRadius), y0 = T(box.bottom), y1 = T(box.top);
                std::vector<qxTPoint2d<T>> corners{{x0, y0}, {x1, y0}, {x1, y1}, {x0, y1}};
                if (this->Chance(0.5)) std::reverse(corners.begin(), corners.end());
                std::rotate(corners.begin(), corners.begin() + int(this->Random(0, 4)), corners.end());
                // The loop is closed only after turning, otherwise the repeated corner would end
                // up in the middle.
                corners.push_back(corners.front());
                outline.AppendContour(Chain(corners));
            }
            const auto normed = ToNormedProfile(outline, T(1e-5));
            EXPECT_NEAR(GetVolume(normed), M_PI * c.volume, 1e-3) << c.name << ' ' << i;
        }
    }
}

TYPED_TEST(NormalForm, KeepsBodiesApart) {
    using T = TypeParam;
    const auto rectangle = [](T left, T bottom, T right, T top) {
        return Chain<T>({{left, bottom}, {right, bottom}, {right, top}, {left, top}, {left, bottom}});
    };
    auto rounded = Chain<T>({{4, 5}, {3, 5}, {3, 3}, {5, 3}, {5, 4}});
    rounded.AddGeometry(
        misc::MakeAuto<qx2dArc<T>>(qxTPoint2d<T>(4, 4), qxTPoint2d<T>(5, 4), qxTPoint2d<T>(4, 5), false));
    // The rounded ring holds (25 - 9) * 2, less the square edge of 9, plus 2 * pi + 2 / 3 for the
    // quarter circle. In the other case the enclosed space counts as filled, 16 * 5, and the ring
    // apart adds (64 - 36) * 5.
    const struct {
        std::vector<qx2dContour<T>> loops;
        double volume;
    } cases[] = {{{rectangle(0, 0, 4, 1), rounded}, 16 + 32 - 25 / 3. + 2 * M_PI},
                 // The first three close around the fourth.
                 {{rectangle(0, 0, 4, 1), rectangle(3, 1, 4, 4), rectangle(0, 4, 4, 5), rectangle(0, 2, 1, 3),
                   rectangle(6, 0, 8, 5)},
                  16 * 5 + 28 * 5}};
    for (const auto& c : cases) {
        qx2dContour<T> outline;
        for (const auto& loop : c.loops) outline.AppendContour(loop);
        // Separate bodies don't fit into one profile, so Normalize reports failure, yet the
        // outline it leaves must still hold all of them.
        EXPECT_FALSE(Normalize(outline, T(1e-5)));
        EXPECT_NEAR(GetVolume(outline), M_PI * c.volume, 0.01) << c.volume;
    }
}

// They have no normal form, but the search for it comes to an end.
TYPED_TEST(NormalForm, IsntSoughtForEverInEndlessOutlines) {
    using T = TypeParam;
    constexpr T endless = std::numeric_limits<T>::infinity(), trace = T(1e-12);
    // That the call returns at all is the main point here; the result only has to contain
    // something.
    for (const auto& corners : {std::vector<qxTPoint2d<T>>{{trace, -endless}, {5, -endless}, {5, 0}, {0, 0}},
                                {{trace, endless}, {5, endless}}})
        EXPECT_FALSE(ToNormedProfile(Chain<T>(corners), T(1e-5)).GetElements().empty());
}

TYPED_TEST(NormalForm, LeavesElementsOfOthersAlone) {
    using T = TypeParam;
    // Runs downwards, so normalizing has to turn it round. Elements turned in place would show up
    // in the other contour if the two share them.
    qx2dContour<T> outline = Chain<T>({{0, 10}, {5, 10}, {5, 0}, {0, 0}}), other;
    other.AppendContour(outline);
    const auto before = Corners(outline);
    EXPECT_TRUE(Normalize(outline, T(1e-5)));
    EXPECT_NE(Corners(outline), before);
    EXPECT_EQ(Corners(other), before);
}

TEST(NormalFormOfManyLines, StaysWithinTheTolerance) {
    const double tolerance = 1e-5;
    for (const auto& [radius, length] : {std::pair(10., 0.005), {50., 0.002}}) {
        std::vector<qxTPoint2d<double>> ball;
        // About 3141 lines for the small ball and 39269 for the large one, each far flatter than
        // the tolerance, so many can be joined into one.
        const int count = int(radius * M_PI / 2 / length);
        for (int i = 0; i <= count; ++i) {
            const double angle = M_PI / 2 * i / count;
            ball.push_back({radius * std::sin(angle), radius - radius * std::cos(angle)});
        }
        const auto normed = ToNormedProfile(Chain(ball), tolerance);
        EXPECT_LT(normed.GetElements().size(), ball.size() / 2);
        double farthest = 0;
        auto element = normed.GetElements().begin();
        for (const auto& point : ball) { // both run upwards
            while ((*element)->GetEndPoint().y < point.y) ++element;
            farthest = std::max(farthest,
                                qxMinSquaredDistance::CalculateToGeometry(point, std::as_const(**element)));
        }
        EXPECT_LT(std::sqrt(farthest), tolerance * 1.5); // the last lines are joined in a second look
    }
}

TEST(NormalFormWarnings, GoToTheDebugger) {
    // Static, so that the lambda can reach it without a capture. It outlives the test, hence the
    // clearing before use.
    static std::vector<misc::qxstring> lines;
    lines.clear();
    platform::SetDebugOutputListener([](const misc::qxstring& line) { lines.push_back(line); });
    // The first and the last line cross at (4, 4). The outline after it is flat and has no height.
    ToNormedProfile(Chain<double>({{0, 0}, {8, 8}, {8, 0}, {0, 8}}), 1e-5);
    ToNormedProfile(Chain<double>({{0, 3}, {8, 3}}), 1e-5);
    // Otherwise the output of later tests would still be collected here.
    platform::SetDebugOutputListener(nullptr);
    const std::string name = "cadcam::qxRevolvedProfileNormalization::";
    EXPECT_EQ(
        lines,
        (std::vector<misc::qxstring>{
            name + "Normalize:\tWarning: input profile is self intersecting !!\n",
            name + "Normalize:\tWarning: returning self intersecting profile !!\n",
            name + "ToNormedProfile:\tWarning: the profile could not be normalized !!\n",
            name + "NormalizeProfile:\tWarning: degenerated input profile with size below tolerance !!\n"}));
}
