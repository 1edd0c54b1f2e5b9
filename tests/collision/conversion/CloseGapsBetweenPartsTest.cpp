#include "collision/conversion/CloseGapsBetweenParts.h"

#include "geometry/mesh/qxMeshFactory.h"

#include <gtest/gtest.h>

namespace {

using Mesh = misc::qxAutoPointer<cadcam::qxTMesh<double>>;
using Box = cadcam::qx3dBoundingBox<double>;

Mesh MakeBox(double halfWidth, double bottom, double top) {
    return cadcam::qxMeshFactory<double>::CreateBox(
        {{-halfWidth, -halfWidth, bottom}, {halfWidth, halfWidth, top}}, measures::qxMetric);
}

std::pair<double, double> GetHeights(const Mesh& mesh) {
    const Box& box = std::as_const(*mesh).GetBoundingBox();
    return {box.min.z, box.max.z};
}

} // namespace

TEST(CloseGapsBetweenParts, StretchesTheNarrowerPart) {
    constexpr double offset = 0.1;
    const struct {
        double lowerWidth, upperWidth, gap, lowerTop, upperBottom;
    } cases[] = {
        {2, 5, 0.2, 10.2, 10.2},   // the lower one is narrower
        {5, 2, 0.2, 10, 10},       //
        {5, 5, 0.2, 10, 10},       // of equal ones the upper one moves
        {5, 2, 0.2009, 10, 10},    // as wide as it gets
        {5, 2, 0.202, 10, 10.202}, // another gap
        {5, 2, 0.001, 10, 10.001}, // as good as none
        {5, 2, -0.3, 10, 9.7},     // one inside the other
    };
    for (const auto& c : cases) {
        const Mesh lower = MakeBox(c.lowerWidth, 0, 10), upper = MakeBox(c.upperWidth, 10 + c.gap, 20);
        cc::CloseGapsBetweenParts({{}, lower, {}, upper}, offset);
        EXPECT_EQ(GetHeights(lower), std::pair(0.0, c.lowerTop)) << c.gap;
        EXPECT_EQ(GetHeights(upper), std::pair(c.upperBottom, 20.0)) << c.gap;
    }
}

// Only what lies opposite the other face moves.
TEST(CloseGapsBetweenParts, LeavesTheRestOfAFaceAlone) {
    const Mesh lower = MakeBox(2, 0, 10), upper = MakeBox(3, 10.2, 20), beside = MakeBox(1, 10, 10.1);
    cadcam::Transform(*beside, cadcam::qxMatrix<double, 4, 4>::CreateTranslation({50, 0, 0}));
    lower->Append(*beside);
    cc::CloseGapsBetweenParts({lower, upper}, 0.1);
    EXPECT_EQ(GetHeights(upper).first, 10.2);
}

// A part with an arm that reaches beside the other one.
TEST(CloseGapsBetweenParts, FindsFacesBetweenPartsThatReachIntoEachOther) {
    const Mesh first = MakeBox(2, 0, 10), second = MakeBox(3, 10.2, 20);
    second->Append(*MakeBox(5, -3, -1)); // below the first
    cc::CloseGapsBetweenParts({first, second}, 0.1);
    EXPECT_EQ(GetHeights(first), std::pair(0.0, 10.2));
}

// Such as a ball on a plate.
TEST(CloseGapsBetweenParts, LeavesPartsThatStandOnTheirTip) {
    const Mesh lower = MakeBox(5, 0, 10), upper = MakeBox(3, 10.2, 20);
    for (auto& point : upper->GetPoints())
        if (point.z == 10.2) point.x = point.y = 0;
    cc::CloseGapsBetweenParts({lower, upper}, 0.1);
    EXPECT_EQ(GetHeights(lower).second, 10);
    EXPECT_EQ(GetHeights(upper).first, 10.2);
}
