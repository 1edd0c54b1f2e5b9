#include "platform/DebugOutput.h"
#include "tests/tools/profiles/Outlines.h"
#include "tools/qxRevolvedProfileComposition.h"
#include "tools/qxRevolvedProfileValidation.h"

#include <gtest/gtest.h>
#include <random>

using namespace cadcam;
using namespace cadcam::qxRevolvedProfileComposition;
using namespace profiles;

namespace {

// Parts whose corners lie on whole numbers can be counted cell by cell.
struct Grid {
    static constexpr int Width = 9, Height = 24;
    bool isFull[Width + 2][Height + 2] = {}; // with an empty border, but for the axis

    void Fill(int x0, int x1, int y0, int y1) {
        for (int x = x0; x < x1; ++x)
            for (int y = y0; y < y1; ++y) isFull[x][y + 1] = true;
    }
    // Nothing gets into a cavity. Cells that share a corner only may or may not let something through.
    double GetVolume(bool areCornersOpen) const {
        bool isOutside[Width + 2][Height + 2] = {};
        std::vector<std::pair<int, int>> open{{Width, 0}};
        while (!open.empty()) {
            const auto [x, y] = open.back();
            open.pop_back();
            if (x < 0 || x > Width || y < 0 || y > Height + 1 || isFull[x][y] || isOutside[x][y]) continue;
            isOutside[x][y] = true;
            for (int dx = -1; dx <= 1; ++dx)
                for (int dy = -1; dy <= 1; ++dy)
                    if (areCornersOpen || dx == 0 || dy == 0) open.push_back({x + dx, y + dy});
        }
        double volume = 0;
        for (int x = 0; x <= Width; ++x)
            for (int y = 0; y <= Height + 1; ++y)
                if (!isOutside[x][y]) volume += M_PI * (2 * x + 1);
        return volume;
    }
};

template<class T> class Composition : public testing::Test {
protected:
    int Random(int low, int high) { return std::uniform_int_distribution<int>(low, high)(random); }

    // A stack of discs around the axis, or a ring.
    qx2dContour<T> CreatePart(Grid& grid) {
        int y = Random(0, 16);
        if (Random(0, 2) == 0) {
            const int x0 = Random(1, 6), x1 = Random(x0 + 1, 9), y1 = Random(y + 1, y + 6);
            grid.Fill(x0, x1, y, y1);
            return Chain<T>({{T(x0), T(y)}, {T(x1), T(y)}, {T(x1), T(y1)}, {T(x0), T(y1)}, {T(x0), T(y)}});
        }
        std::vector<qxTPoint2d<T>> corners{{0, T(y)}};
        for (int disc = Random(1, 3); disc > 0; --disc) {
            const int x = Random(1, 9), height = Random(1, 2);
            grid.Fill(0, x, y, y + height);
            corners.push_back({T(x), T(y)});
            corners.push_back({T(x), T(y += height)});
        }
        corners.push_back({0, T(y)});
        return Chain(corners);
    }

    std::mt19937 random{1};
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(Composition, Precisions);

} // namespace

TYPED_TEST(Composition, HoldsWhatThePartsHold) {
    using T = TypeParam;
    int connected = 0;
    for (int i = 0; i < 1000; ++i) {
        Grid grid;
        qx2dContour<T> composite;
        bool isConnected = false;
        std::string parts;
        for (int part = 0; part < 4; ++part) {
            const auto profile = this->CreatePart(grid);
            for (const auto& p : Corners(profile))
                parts += "(" + std::to_string(int(p.x)) + "," + std::to_string(int(p.y)) + ") ";
            parts += "| ";
            isConnected = ComposeProfile(composite, profile, T(1e-5));
        }
        connected += isConnected;
        const double volume = GetVolume(composite), tolerance = volume * 1e-4;
        if (std::abs(volume - grid.GetVolume(true)) > tolerance) {
            EXPECT_NEAR(volume, grid.GetVolume(false), tolerance) << i << " " << parts;
        }
        EXPECT_GE(composite.GetBoundingBox().min.x, 0);
        EXPECT_EQ(isConnected, qxRevolvedProfileValidation::IsNormedProfile(composite, T(1e-5)))
            << i << " " << parts;
    }
    EXPECT_GT(connected, 400);
}

TYPED_TEST(Composition, KeepsArcs) {
    using T = TypeParam;
    using Point = qxTPoint2d<T>;
    qx2dContour<T> ballMill;
    ballMill.AddGeometry(misc::MakeAuto<qx2dArc<T>>(Point(0, 5), Point(0, 0), Point(5, 5), false));
    ballMill.AddGeometry(Line<T>({5, 5}, {5, 30}));
    ballMill.AddGeometry(Line<T>({5, 30}, {0, 30}));
    const double volume = GetVolume(ballMill);
    const struct {
        const char* name;
        T bottom;
    } holders[] = {{"apart", 40}, {"touching", 30}, {"overlapping", 20}};
    for (const auto& holder : holders) {
        const T bottom = holder.bottom, top = bottom + 50;
        qx2dContour<T> composite;
        EXPECT_TRUE(ComposeProfile(composite, ballMill, T(1e-5)));
        EXPECT_TRUE(
            ComposeProfile(composite, Chain<T>({{0, bottom}, {20, bottom}, {20, top}, {0, top}}), T(1e-5)))
            << holder.name;
        const double common = M_PI * 25 * (30 - std::min(double(bottom), 30.));
        EXPECT_NEAR(GetVolume(composite), volume + M_PI * 400 * 50 - common, 1) << holder.name;
        EXPECT_NE(dynamic_cast<const qx2dArc<T>*>(composite.GetElements().front().Get()), nullptr)
            << holder.name;
        EXPECT_LE(composite.GetElements().size(), 8u) << holder.name;
    }
}

TEST(CompositionOfSeparateParts, KeepsThemSideBySide) {
    static std::vector<misc::qxstring> lines;
    const auto shank = Chain<double>({{0, 0}, {3, 0}, {3, 4}, {2, 4}, {2, 5}, {0, 5}}),
               touchingCorner = Chain<double>({{3, 4}, {5, 4}, {5, 7}, {3, 7}, {3, 4}}),
               outside = Chain<double>({{4, 1}, {5, 1}, {5, 7}, {4, 7}, {4, 1}});
    platform::SetDebugOutputListener([](const misc::qxstring& line) { lines.push_back(line); });
    for (const auto& [ring, warning] :
         {std::pair(&touchingCorner,
                    "CombineOverlappingProfiles:\tWarning: unconnected profile with 2 disjoint parts !!\n"),
          {&outside, "AddToCompositeProfile:\tWarning: horizontal non-overlapping profiles could not be "
                     "connected !!\n"}}) {
        lines.clear();
        qx2dContour<double> composite;
        EXPECT_TRUE(ComposeProfile(composite, shank, 1e-5));
        EXPECT_FALSE(ComposeProfile(composite, *ring, 1e-5));
        auto expected = Corners(shank);
        expected.pop_back(); // an element's start each, but for the last one
        for (const auto& corner : Corners(*ring)) expected.push_back(corner);
        EXPECT_EQ(Corners(composite), expected);
        const std::string name = "cadcam::qxRevolvedProfileComposition::";
        EXPECT_EQ(lines, std::vector<misc::qxstring>{name + warning});

        lines.clear();
        const auto further = Chain<double>({{7, 1}, {8, 1}, {8, 7}, {7, 7}, {7, 1}});
        EXPECT_FALSE(ComposeProfile(composite, further, 1e-5));
        EXPECT_EQ(lines,
                  std::vector<misc::qxstring>{name + "CombineOverlappingProfiles:\tWarning: unconnected "
                                                     "profile with 3 disjoint parts !!\n"});
    }
    platform::SetDebugOutputListener(nullptr);
}
