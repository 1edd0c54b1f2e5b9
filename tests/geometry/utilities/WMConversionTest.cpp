#include "geometry/utilities/WMConversion.h"

#include <gtest/gtest.h>

using namespace cadcam;

namespace {
template<class T> class WMConversion : public testing::Test {};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(WMConversion, Precisions);
} // namespace

TYPED_TEST(WMConversion, ArcsRunCounterClockwise) {
    using T = TypeParam;
    const qxTPoint2d<T> center(3, -2);
    const T tolerance = 100 * qxTraits<T>::Eps;
    for (const T start : {T(0), T(100), T(350)})
        for (const T sweep : {T(20), T(180), T(300)}) {
            const qx2dArc<T> arc(center, 5, start, sweep);
            const qx2dArc<T> clockwise(center, arc.GetEndPoint(), arc.GetStartPoint(), true);
            for (const qx2dArc<T>& source : {arc, clockwise}) {
                const qx2dArc<T> back = WMAdapter::Convert(WMAdapter::Convert(source));
                EXPECT_NEAR(back.GetRadius(), 5, tolerance);
                EXPECT_NEAR(back.GetSweepAngle(), sweep, 100 * tolerance);
                EXPECT_LT((back.GetStartPoint() - arc.GetStartPoint()).Length(), tolerance);
                EXPECT_LT((back.GetEndPoint() - arc.GetEndPoint()).Length(), tolerance);
            }
        }
    // Its ends say nothing about the way between them.
    const qx2dArc<T> circle(center, 5, 77, 360);
    EXPECT_EQ(WMAdapter::Convert(WMAdapter::Convert(circle)).GetSweepAngle(), 0);
}
