#include "geometry/utilities/ExactTurn.h"

#include <array>
#include <cmath>
#include <limits>

namespace cadcam {
namespace {

int GetSign(double value) {
    return value > 0 ? 1 : value < 0 ? -1 : 0;
}

// Adds up numbers without rounding: the parts of the sum have no digits in common, and each is smaller than
// the next one.
class ExactSum {
public:
    void Add(double value) {
        for (int i = 0; i < mCount; ++i) {
            const double sum = value + mParts[i], rest = sum - value;
            mParts[i] = (value - (sum - rest)) + (mParts[i] - rest);
            value = sum;
        }
        mParts[mCount++] = value;
    }
    void AddProduct(double a, double b) {
        const double product = a * b;
        Add(std::fma(a, b, -product));
        Add(product);
    }
    int GetSign() const {
        int largest = mCount - 1;
        while (largest > 0 && mParts[largest] == 0) --largest;
        return cadcam::GetSign(mParts[largest]);
    }

private:
    std::array<double, 12> mParts{};
    int mCount = 0;
};

} // namespace

int GetExactTurn(const qxTPoint2d<double>& a, const qxTPoint2d<double>& b, const qxTPoint2d<double>& c) {
    const double left = (a.x - c.x) * (b.y - c.y), right = (a.y - c.y) * (b.x - c.x),
                 size = std::abs(left) + std::abs(right);
    if (size == 0) return 0;
    constexpr double largestError = 2 * std::numeric_limits<double>::epsilon(); // in proportion to the size
    if (std::abs(left - right) > largestError * size) return GetSign(left - right);
    ExactSum sum;
    for (const auto& [p, q] : {std::pair(a, b), std::pair(b, c), std::pair(c, a)}) {
        sum.AddProduct(p.x, q.y);
        sum.AddProduct(-p.y, q.x);
    }
    return sum.GetSign();
}

} // namespace cadcam
