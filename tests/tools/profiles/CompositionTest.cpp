/*
 * Checks how outlines of revolved parts are joined to one composite outline by ComposeProfile,
 * which takes in a part at a time and tells whether the result is connected. Random parts on whole
 * numbers are compared with a count of grid cells. Further tests keep arcs whole, add parts a
 * second time, and use elements and gaps about as small as the tolerance. The last ones look at
 * cavities and at parts that stay separate, including the warnings written for them.
 */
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
    // The parts drawn below reach at most to radius 9 and height 22, a start of 16 plus 6, so Fill
    // stays within the array.
    static constexpr int Width = 9, Height = 24;
    bool isFull[Width + 2][Height + 2] = {}; // with an empty border, but for the axis

    void Fill(int x0, int x1, int y0, int y1) {
        // Ranges exclude their upper end. Rows are shifted up by one to keep row 0 empty, so that
        // the outside can pass below parts that start at height 0.
        for (int x = x0; x < x1; ++x)
            for (int y = y0; y < y1; ++y) isFull[x][y + 1] = true;
    }
    // Nothing gets into a cavity. Cells that share a corner only may or may not let something through.
    double GetVolume(bool areCornersOpen) const {
        bool isOutside[Width + 2][Height + 2] = {};
        // Floods the outside from a cell of the border that no part fills. Cells it can't reach
        // are either full or enclosed.
        std::vector<std::pair<int, int>> open{{Width, 0}};
        while (!open.empty()) {
            const auto [x, y] = open.back();
            open.pop_back();
            // The bounds are tested first so that the arrays are not read outside of them. Cells
            // reached before are dropped, which makes the flood end.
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
            // One part in three is a ring. It starts at radius 1 or more, so it keeps clear of the
            // axis, and x1 is drawn after x0 because its range depends on it.
            const int x0 = Random(1, 6), x1 = Random(x0 + 1, 9), y1 = Random(y + 1, y + 6);
            grid.Fill(x0, x1, y, y1);
            return Chain<T>({{T(x0), T(y)}, {T(x1), T(y)}, {T(x1), T(y1)}, {T(x0), T(y1)}, {T(x0), T(y)}});
        }
        std::vector<qxTPoint2d<T>> corners{{0, T(y)}};
        for (int disc = Random(1, 3); disc > 0; --disc) {
            const int x = Random(1, 9), height = Random(1, 2);
            // The cells have to be filled before y moves on to the top of the disc two lines
            // below. Neighboring discs of equal radius put the corner between them in twice.
            grid.Fill(0, x, y, y + height);
            corners.push_back({T(x), T(y)});
            corners.push_back({T(x), T(y += height)});
        }
        corners.push_back({0, T(y)});
        return Chain(corners);
    }

    // The fixture is made anew for each precision, and the seed is fixed, so float and double get
    // the same parts.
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
            // The answer speaks for the composite so far, so the one from the last part is what
            // counts.
            isConnected = ComposeProfile(composite, profile, T(1e-5));
        }
        connected += isConnected;
        const double volume = GetVolume(composite), tolerance = volume * 1e-4;
        // Whether cells that meet in a corner close a cavity is left open: the volume has to fit
        // either of the two counts.
        if (std::abs(volume - grid.GetVolume(true)) > tolerance) {
            EXPECT_NEAR(volume, grid.GetVolume(false), tolerance) << i << " " << parts;
        }
        EXPECT_GE(composite.GetBoundingBox().min.x, 0);
        EXPECT_EQ(isConnected, qxRevolvedProfileValidation::IsNormedProfile(composite, T(1e-5)))
            << i << " " << parts;
    }
    // Makes sure that connected outlines come up often enough for the comparison above to mean
    // something.
    EXPECT_GT(connected, 400);
}

TYPED_TEST(Composition, KeepsArcs) {
    using T = TypeParam;
    using Point = qxTPoint2d<T>;
    qx2dContour<T> ballMill;
    // A quarter circle from the tip on the axis to the side of the shank, which has radius 5 and
    // ends at 30.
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
        // A gap of 10 along the axis still counts as connected, as both outlines begin and end on
        // the axis.
        EXPECT_TRUE(
            ComposeProfile(composite, Chain<T>({{0, bottom}, {20, bottom}, {20, top}, {0, top}}), T(1e-5)))
            << holder.name;
        // The holder swallows the shank above its bottom: 250 pi for a bottom of 20, and nothing
        // for 30 or 40.
        const double common = M_PI * 25 * (30 - std::min(double(bottom), 30.));
        EXPECT_NEAR(GetVolume(composite), volume + M_PI * 400 * 50 - common, 1) << holder.name;
        EXPECT_NE(dynamic_cast<const qx2dArc<T>*>(composite.GetElements().front().Get()), nullptr)
            << holder.name;
        // Few elements prove that the arc was not broken up into chords.
        EXPECT_LE(composite.GetElements().size(), 8u) << holder.name;
    }
}

// The ends of arcs meet their neighbours but for rounding. What lies apart is told from them all the same.
TEST(CompositionOfRoundedParts, StaysWhatItIsWhenPartsAreAddedAgain) {
    const auto ballMill = [](double radius, double bottom, double top) {
        qx2dContour<double> profile;
        const qxTPoint2d<double> center(0, bottom + radius), corner(radius, bottom + radius);
        profile.AddGeometry(
            misc::MakeAuto<qx2dArc<double>>(center, qxTPoint2d<double>(0, bottom), corner, false));
        profile.AddGeometry(Line<double>(corner, {radius, top}));
        profile.AddGeometry(Line<double>({radius, top}, {0, top}));
        return profile;
    };
    qx2dContour<double> ring;
    const qxTPoint2d<double> center(5.25, 5.75), low(5.25, 4.5), high(5.25, 7);
    ring.AddGeometry(misc::MakeAuto<qx2dArc<double>>(center, low, high, false));
    ring.AddGeometry(misc::MakeAuto<qx2dArc<double>>(center, high, low, false));
    const std::vector<qx2dContour<double>> parts{
        ring, ballMill(3, 10.5, 15.5), Chain<double>({{0, 9.5}, {3.5, 9.5}, {3.5, 11}, {0, 11}}),
        Chain<double>({{0, 6}, {1, 6}, {2.5, 11.5}, {0, 11.5}}), ballMill(2, 8, 13)};
    qx2dContour<double> composite;
    for (const auto& part : parts) ComposeProfile(composite, part, 1e-5);
    const double volume = GetVolume(composite);
    for (const auto& part : parts) {
        // The ring covers radii from 4 to 6.5, and the other parts stay within 1.3 at its heights,
        // so the composite remains unconnected. What is added again lies inside already and must
        // not change the volume.
        EXPECT_FALSE(ComposeProfile(composite, part, 1e-5));
        EXPECT_NEAR(GetVolume(composite), volume, 1e-3 * volume);
    }
}

// Cutting the outlines at each other leaves bits of these behind.
TEST(CompositionOfTinyElements, TakesThemAsTheyAre) {
    // The lengths lie on both sides of the tolerance of 1e-5, where an element may pass for a
    // point or not.
    for (const double flat : {0.8e-5, 1.05e-5, 1.15e-5, 1.3e-5, 2e-5}) {
        auto composite = Chain<double>({{0, 0}, {flat, 0}});
        composite.AddGeometry(misc::MakeAuto<qx2dArc<double>>(qxTPoint2d<double>(flat, 1),
                                                              qxTPoint2d<double>(flat, 0),
                                                              qxTPoint2d<double>(1 + flat, 1), false));
        composite.AddGeometry(Line<double>({1 + flat, 1}, {0, 1}));
        EXPECT_TRUE(ComposeProfile(composite, Chain<double>({{0, 0.7}, {0.3, 0.7}, {0.3, 3}, {0, 3}}), 1e-5))
            << flat;
        // The half ball of radius 1 holds 2/3 pi. The rod of radius 0.3 adds what stands out above
        // it, from 1 to 3; its lower part is hidden inside.
        EXPECT_NEAR(GetVolume(composite), M_PI * (2 / 3. + 0.09 * 2), 1e-3) << flat;
    }
}

// Rounding makes one outline of a disc and a ring that share a corner. What is added there cuts it in two.
TEST(CompositionOfPartsThatTouchInACorner, TakesInWhatOverlapsThem) {
    // Less than half the tolerance. The disc and the ring miss each other by it in height and
    // overlap by it in radius, so they count as sharing the corner (4, 7).
    const double bit = 4e-6;
    qx2dContour<double> composite;
    for (const auto& part : {Chain<double>({{0, 7 + bit}, {4, 7 + bit}, {4, 10}, {0, 10}}),
                             Chain<double>({{4 - bit, 5}, {6, 5}, {6, 7}, {4 - bit, 7}, {4 - bit, 5}}),
                             Chain<double>({{0, 6}, {1, 6}, {1, 10}, {0, 10}})})
        ComposeProfile(composite, part, 1e-5);
    // The disc gives 16 * 3, the ring (36 - 16) * 2. Of the last part, only the piece from 6 to 7
    // below the disc is new, which adds 1.
    EXPECT_NEAR(GetVolume(composite), M_PI * (16 * 3 + 20 * 2 + 1), 1e-3);
}

TEST(CompositionOfACavity, LosesWhatLiesInIt) {
    qx2dContour<double> composite;
    bool isConnected = false;
    for (const auto& part :
         {Chain<double>({{1, 2}, {2, 2}, {2, 3}, {1, 3}, {1, 2}}), // the others close around it
          Chain<double>({{0, 0}, {4, 0}, {4, 1}, {0, 1}}),
          Chain<double>({{3, 1}, {4, 1}, {4, 4}, {3, 4}, {3, 1}}),
          Chain<double>({{0, 4}, {4, 4}, {4, 5}, {0, 5}})})
        isConnected = ComposeProfile(composite, part, 1e-5);
    EXPECT_TRUE(isConnected);
    // Floor, wall and lid enclose a space of radius 3, and the ring inside it disappears with the
    // space. What remains is a solid cylinder of radius 4 and height 5.
    EXPECT_NEAR(GetVolume(composite), M_PI * 16 * 5, 1e-3);
}

TEST(CompositionOfSeparateParts, KeepsThemSideBySide) {
    // Static, so that the listener can reach it without a capture.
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
        // The composite should hold the shank's elements followed by those of the ring, unchanged.
        // Corners lists the starts of elements and the end of the last, so the shank's end on the
        // axis drops out once a ring follows.
        auto expected = Corners(shank);
        expected.pop_back(); // an element's start each, but for the last one
        for (const auto& corner : Corners(*ring)) expected.push_back(corner);
        EXPECT_EQ(Corners(composite), expected);
        const std::string name = "cadcam::qxRevolvedProfileComposition::";
        EXPECT_EQ(lines, std::vector<misc::qxstring>{name + warning});

        lines.clear();
        // This ring is away from the others, so the third part leads to the same warning whichever
        // ring came before.
        const auto further = Chain<double>({{7, 1}, {8, 1}, {8, 7}, {7, 7}, {7, 1}});
        EXPECT_FALSE(ComposeProfile(composite, further, 1e-5));
        EXPECT_EQ(lines,
                  std::vector<misc::qxstring>{name + "CombineOverlappingProfiles:\tWarning: unconnected "
                                                     "profile with 3 disjoint parts !!\n"});
    }
    // Otherwise the listener would go on collecting the output of later tests.
    platform::SetDebugOutputListener(nullptr);
}
