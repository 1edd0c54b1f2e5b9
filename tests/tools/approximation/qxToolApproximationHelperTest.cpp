#include "tools/approximation/qxToolApproximationHelper.h"

#include "tests/Thrown.h"
#include "tests/stubs/Velmora.h"
#include "tests/tools/profiles/Outlines.h"

#include <gtest/gtest.h>

using namespace cadcam;

namespace {

constexpr auto Metric = measures::qxMetric;
using Helper = qxToolApproximationHelper<double>;

// A cylinder between two heights, as the library tells it.
qx2dContour<float> MakePiece(float bottom, float top, float radius) {
    // Height comes first and radius second. The first point is repeated to close the chain.
    return profiles::Chain<float>({{bottom, 0}, {top, 0}, {top, radius}, {bottom, radius}, {bottom, 0}});
}

Helper::Mesh MakeMesh() { // only its box matters: (-4, -4, 0) to (4, 4, 10)
    // The first point gives the least x, y and z, the second the greatest x and z, the third the
    // greatest y.
    return misc::MakeAuto<qxTMesh<double>>(qxTMesh<double>::Points{{-4, -4, 0}, {4, -4, 10}, {0, 4, 5}},
                                           qxTMesh<double>::Triangles{{{0, 1, 2}, {-1, -1, -1}, {}}}, Metric);
}

class ToolsFromMeshes : public testing::Test {
protected:
    // The assignment runs before the reference is bound, so profiles, calls and version left by an
    // earlier test are gone.
    VelmoraStandIn& library = GetVelmoraStandIn() = {};
};

} // namespace

TEST_F(ToolsFromMeshes, HaveTheProfilesThatTheLibraryFinds) {
    library.profiles = {MakePiece(0, 10, 4)};
    const auto tool = Helper::CreateGenericRevolvedTool(MakeMesh(), {}, {}, {}, Metric);
    EXPECT_EQ(tool->GetToolHeight(), 10);
    EXPECT_EQ(tool->GetDiameter(), 8);
    EXPECT_EQ(tool->GetToolHeightWithArbor(), 10);
    // The step is 0.002 of the diagonal, sqrt(64 + 64 + 100).
    EXPECT_EQ(library.calls, (std::vector<std::string>{"Start 0", "SetBox 1 (-4 -4 0) (4 4 10)", "SetModel 3",
                                                       "SetStep 0.0301993", "SetAxis 2 (0 0 0)", "SetMode 1",
                                                       "AddMesh 1 0 (0 0 0) (0 0 0)",
                                                       "GetRotationalProfile 0.00301993", "Free"}));
}

TEST_F(ToolsFromMeshes, MayBeCutOutOfTheMesh) {
    library.profiles = {MakePiece(2, 6, 4), MakePiece(5, 7, 3)};
    const auto solid =
        Helper::CreateRevolvedSolidDefinition(MakeMesh(), Metric, Helper::HeightRange::Between(7, 2));
    // The bounds 7 and 2 come in falling order, yet the box runs from 2 to 7.
    EXPECT_EQ(library.calls.at(1), "SetBox 1 (-4 -4 2) (4 4 7)");
    // The pieces overlap from 5 to 6, where the wider one counts: radius 4 over a height of 4,
    // then radius 3 over the remaining 1.
    EXPECT_NEAR(profiles::GetVolume(solid->GetContour()), M_PI * (16 * 4 + 9), 1e-3);

    library.calls.clear();
    qxVelmoraLibrary holder;
    qxVelmora& velmora = LoadVelmora(holder, u"qxVelmora.dll", &holder);
    Helper::CreateRevolvedSolidDefinition(MakeMesh(), Metric, {}, &velmora);
    EXPECT_EQ(library.calls.at(0), "CreateVelmoraDebug 1");
    EXPECT_EQ(library.calls.back().find("GetRotationalProfile"), 0u) << "the caller keeps the object";

    library.calls.clear();
    const auto empty = misc::MakeAuto<qxTMesh<double>>(Metric);
    // A mesh without points gives an empty outline, without a single call to the library.
    EXPECT_TRUE(Helper::CreateRevolvedSolidDefinition(empty, Metric)->GetContour().GetElements().empty());
    EXPECT_TRUE(library.calls.empty());
}

TEST_F(ToolsFromMeshes, NeedALibraryOfTheSameBuildAndOneOutline) {
    const auto refusal = [] {
        return MessageOf([] { Helper::CreateGenericRevolvedTool(MakeMesh(), {}, {}, {}, Metric); });
    };
    const std::string notOne = "Error in qxToolApproximationHelper<T>::CreateGenericRevolvedTool: Rotational "
                               "profile of mesh does not contain exactly one contour.";
    EXPECT_EQ(refusal(), notOne);
    // The object is freed on the way out of a failure as well.
    EXPECT_EQ(library.calls.back(), "Free");
    // The gap from 4 to 5 keeps the pieces apart, so they stay two contours.
    library.profiles = {MakePiece(0, 4, 4), MakePiece(5, 9, 4)};
    EXPECT_EQ(refusal(), notOne);
    library.profiles = {MakePiece(0, 4, 4)};

    // The compiler sits in the upper 16 bits and the settings in the lower 16.
    const auto makeVersion = [](int compiler, int settings) {
        return std::uint32_t(compiler << 16 | settings);
    };
    for (const auto version : {makeVersion(1900, 1), makeVersion(1999, 1), makeVersion(15, 1)}) {
        library.version = version;
        EXPECT_EQ(refusal(), "") << version;
    }
    // 2000 lies just past the accepted 1999, and 1915 is refused for its settings of 0 alone.
    for (const auto version : {makeVersion(2000, 1), makeVersion(1915, 0), makeVersion(0xffff, 1)}) {
        library.version = version;
        EXPECT_EQ(refusal(), "The velmora was built with a different compiler or settings!") << version;
    }
    library = {};
    library.createsNothing = true;
    EXPECT_EQ(refusal(), "Creating the velmora-library returned an empty object!");
    EXPECT_TRUE(library.calls.empty());

    qxVelmoraLibrary holder;
    EXPECT_EQ(MessageOf([&] { LoadVelmora(holder, u"missing.dll"); }).find("The library \"missing.dll\""),
              0u);
}
