/*
 * Samples a radius function over the height once and tells from the samples how far the body
 * reaches after growing or shrinking by a distance. Both answers think of a ball rolling along the
 * outline: ForEachNear hands over each sample within the distance, with the ball's half width at
 * that height.
 */
#pragma once
#include "tests/collision/primitives/MeasureRadius.h"

#include <cmath>
#include <functional>
#include <vector>

// The radii of a body of revolution at many heights, and those of its true parallel bodies.
class Outline {
public:
    static constexpr double Step = 0.01;

    Outline(double bottom, double top, const std::function<double(double)>& getRadius) : mBottom(bottom) {
        for (double height = bottom; height <= top; height += Step) mRadii.push_back(getRadius(height));
    }

    // Negative where there is nothing, as everywhere below.
    double GetGrown(double height, double distance) const {
        double radius = -1;
        ForEachNear(height, distance, [&](double other, double reach) {
            if (other >= 0) radius = std::max(radius, other + reach);
        });
        return radius;
    }
    double GetShrunk(double height, double distance) const {
        double radius = 1e9;
        ForEachNear(height, distance, [&](double other, double reach) {
            radius = std::min(radius, other < 0 ? -1 : other - reach);
        });
        // A negative minimum means that nothing is left: either an empty height lies within the
        // distance, or the body is thinner than the ball, as with 0.3 - 0.5.
        return radius < 0 ? -1 : radius;
    }

private:
    template<class Function>
    void ForEachNear(double height, double distance, const Function& function) const {
        const auto count = static_cast<int>(distance / Step);
        const auto middle = static_cast<int>(std::lround((height - mBottom) / Step));
        for (int i = -count; i <= count; ++i) {
            const int index = middle + i;
            const bool isKnown = index >= 0 && index < static_cast<int>(mRadii.size());
            const double aside = i * Step;
            // For a distance of 0.5 and a sample 0.3 aside, the half width is sqrt(0.25 - 0.09) =
            // 0.4. At the outermost samples rounding may turn the difference negative, hence the
            // maximum with 0. Heights beyond the samples count as empty.
            function(isKnown ? mRadii[std::size_t(index)] : -1,
                     std::sqrt(std::max(0.0, distance * distance - aside * aside)));
        }
    }

    double mBottom;
    std::vector<double> mRadii;
};
