/*
 * Gives the joining tests a common fixture that builds lines, arcs and contours and draws random
 * outlines from its own generator. RandomOutline makes an outline whose sides meet, and Shake
 * rebuilds it with stray ends. Both describe an arc by its bulge, the ratio of sagitta to chord,
 * which ArcOverChord turns into an arc and BulgeOf recovers from one.
 */
#pragma once
#include "geometry/contour/SignedArea.h"
#include "geometry/core/qxGeometryCopy.h"

#include <cmath>
#include <gtest/gtest.h>
#include <random>

// Outlines of lines and arcs for tests that take them apart.
namespace cadcam {

template<class T> class OutlinePieces : public testing::Test {
protected:
    using Point = qxTPoint2d<T>;
    using Contour = qx2dContour<T>;
    using Element = misc::qxAutoPointer<qx2dGeometry<T>>;
    static constexpr bool isFloat = std::is_same_v<T, float>;

    T Random(T low, T high) { return std::uniform_real_distribution<T>(low, high)(random); }
    Point Shaken(const Point& p, T distance) {
        const T angle = Random(0, T(2 * M_PI)), step = Random(0, distance);
        return {p.x + step * std::cos(angle), p.y + step * std::sin(angle)};
    }
    static Element Line(const Point& from, const Point& to) { return Element(new qx2dLine<T>(from, to)); }
    // Angles are in degrees; a negative sweep runs clockwise.
    static Element Arc(const Point& center, T radius, T start, T sweep) {
        return Element(new qx2dArc<T>(center, radius, start, sweep));
    }
    // The sagitta is that part of the chord, to the right of it when positive.
    static Element ArcOverChord(const Point& from, const Point& to, T bulge) {
        const Point half = (to - from) / T(2);
        // From (0, 0) to (2, 0) with a bulge of 0.25 the height is 0.5, the radius (1 / 0.5 + 0.5)
        // / 2 = 1.25 and the centre (1, 0.75), so the arc dips to y = -0.5. The bulge must not be
        // 0 and the ends must differ, or this divides by zero.
        const T height = 2 * std::abs(bulge) * half.Length(), radius = (half.Length2() / height + height) / 2;
        const Point left(-half.y / half.Length(), half.x / half.Length());
        return Element(new qx2dArc<T>(from + half + left * ((radius - height) * (bulge > 0 ? 1 : -1)), from,
                                      to, bulge < 0));
    }
    static Contour ContourOf(const std::vector<Element>& elements) {
        Contour contour;
        for (const Element& element : elements) contour.AddGeometry(element);
        return contour;
    }
    // Runs counter-clockwise around the centre; about half of the sides are arcs.
    Contour RandomOutline(const Point& center, T size) {
        const int count = std::uniform_int_distribution<int>(3, 9)(random);
        std::vector<Point> corners;
        for (int i = 0; i < count; ++i) {
            // Each corner stays in the first half of its sector, so the angles keep rising, and
            // even three corners are less than 180 degrees apart.
            const T angle = T(2 * M_PI) * (i + Random(0, T(0.5))) / count, radius = size * Random(T(0.6), 1);
            corners.push_back(center + Point(std::cos(angle), std::sin(angle)) * radius);
        }
        Contour outline;
        for (int i = 0; i < count; ++i) {
            const Point &from = corners[i], &to = corners[(i + 1) % count];
            const T bulge = Random(T(-0.15), T(0.3));
            // Flat sides become lines, which also keeps bulges near 0 away from ArcOverChord.
            outline.AddGeometry(std::abs(bulge) < T(0.08) ? Line(from, to) : ArcOverChord(from, to, bulge));
        }
        return outline;
    }
    // Every end strays by up to the distance.
    Contour Shake(const Contour& outline, T distance) {
        Contour shaken;
        for (const auto& element : outline.GetElements()) {
            const Point from = Shaken(element->GetStartPoint(), distance),
                        to = Shaken(element->GetEndPoint(), distance);
            const auto* arc = dynamic_cast<const qx2dArc<T>*>(&*element);
            shaken.AddGeometry(arc ? ArcOverChord(from, to, BulgeOf(*arc)) : Line(from, to));
        }
        return shaken;
    }
    // Half the tangent of a quarter of the sweep: 180 degrees give tan(45) / 2 = 0.5, as the
    // sagitta of a half circle is half its chord. The sign of the sweep carries over.
    static T BulgeOf(const qx2dArc<T>& arc) { return std::tan(arc.GetSweepAngle() * T(M_PI) / 720) / 2; }

    // The seed is fixed and each test gets a new fixture, so a test draws the same numbers
    // whichever others run.
    std::mt19937 random{1};
};

} // namespace cadcam
