#include "tests/Thrown.h"
#include "tools/qxSpecialTools.h"
#include "tools/qxToolTypeQuery.h"

#include <gtest/gtest.h>

using namespace cadcam;
using measures::qxInch;
using measures::qxMetric;

namespace {

using Box = qx3dBoundingBox<double>;

TEST(WireTool, IsACuttingPartAlone) {
    const qxWireTool wire(0.2, 50, qxMetric, false), flat(0.2, 50, qxMetric, true);
    EXPECT_EQ(wire.GetBoundingBox(qxAllPartsFlag), Box({-0.1, -0.1, 0}, {0.1, 0.1, 50}));
    EXPECT_FALSE(wire.GetBoundingBox(qxToolPartFlags(14)).IsInitialized());
    EXPECT_EQ(wire.GetToolHeight(), 50);
    EXPECT_EQ(MessageOf([&] { wire.GetHolder(); }), "WireTool has no holder!");
    EXPECT_EQ(MessageOf([&] { wire.GetArbor(); }), "WireTool has no arbor!");
    EXPECT_FALSE(HasHolder(wire) || HasArbor(wire));
    EXPECT_EQ(qxToolTypeQuery(wire).GetToolType(), 44);
    EXPECT_EQ(qxToolTypeQuery(flat).GetToolType(), 41);
    EXPECT_TRUE(IsWireTool(flat) && wire == flat);
    EXPECT_EQ(&qxToolCaster::CastToWireTool(wire), &wire);

    qxWireTool inch(wire);
    inch.SetUnits(qxInch, false);
    EXPECT_DOUBLE_EQ(inch.GetLength(), 50 / 25.4);
    EXPECT_DOUBLE_EQ(inch.GetDiameter(), 0.2 / 25.4);
    EXPECT_FALSE(inch == wire);
}

} // namespace
