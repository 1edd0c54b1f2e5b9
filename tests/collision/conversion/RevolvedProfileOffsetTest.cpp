/*
 * Checks the offset of a revolved profile, given as a half section beside the axis, against a
 * plain measurement of distances. Random holders are moved outwards or inwards, and sample points
 * are then tested both in the offset profile, by its winding number, and in the mirrored original,
 * by their distance from its surface. Further tests use a cylinder and a dumbbell whose results
 * can be worked out by hand: distances that change with the height, and profiles that vanish or
 * split.
 */
#include "collision/conversion/RevolvedProfileOffset.h"

#include "collision/conversion/SolidDefinitionOffsetter.h"
#include "geometry/utilities/qx2dFlipper.h"
#include "tests/Thrown.h"
#include "tests/geometry/offset/HolderProfiles.h"
#include "tests/geometry/offset/ScanLines.h"

using namespace cc;

namespace {

class RevolvedProfiles : public cadcam::HolderProfiles {
protected:
    // The whole section, with no surface on the axis.
    static ScanLines Mirror(Contour profile) {
        // Lines on the axis close the half section but are no surface of the body. Left in, they
        // would count as a border, and points near the axis would seem to be close to the outside.
        profile.EditElements().remove_if([](const auto& element) {
            return element->GetStartPoint().x == 0 && element->GetEndPoint().x == 0;
        });
        return ScanLines({profile, cadcam::qx2dFlipper::FlipAboutYAxis(profile)});
    }
    Point RandomPoint(const Contour& profile, double distance) {
        auto box = profile.GetBoundingBox();
        // Only a positive distance widens the box; the extra 1 makes sure that some points fall
        // outside the offset body too.
        box.Inflate(std::max(0., distance) + 1);
        return {Random(0.01, box.max.x), Random(box.min.y, box.max.y)};
    }
    static Contour Cylinder() {
        return ContourOf({Line({0, 0}, {10, 0}), Line({10, 0}, {10, 20}), Line({10, 20}, {0, 20})});
    }
};

} // namespace

// Sharp edges stand out by up to twice the distance and a little.
TEST_F(RevolvedProfiles, HoldTheParallelBody) {
    constexpr double outermost = 2.25, rounding = 2e-3;
    for (int i = 0; i < 300 && !HasFailure(); ++i) {
        const Contour profile = RandomHolder(i % 2);
        const double distance = i % 3 ? Random(0.01, 10) : -Random(0.01, 3);
        const ScanLines section = Mirror(profile),
                        offset({OffsetRevolvedProfileContour(profile, distance, 1e-6)});
        for (int k = 0; k < 100; ++k) {
            const Point p = RandomPoint(profile, distance);
            const bool isInside = offset.GetWindings(p) == 1;
            // The two checks with the small rounding bind one side each: a grown body may not lack
            // anything, and a shrunk one may not keep too much. The last check limits the other
            // side, where sharp edges are allowed. With a distance of 2, nothing may stand out by
            // more than 4.5; with -2, whatever is deeper than 4.5 must still be there.
            if (section.IsInOffset(p, distance - rounding)) {
                EXPECT_TRUE(isInside || distance < 0) << distance << " at " << p.x << " " << p.y;
            }
            if (!section.IsInOffset(p, distance + rounding)) {
                EXPECT_TRUE(!isInside || distance > 0) << distance << " at " << p.x << " " << p.y;
            }
            EXPECT_TRUE(distance > 0 ? !isInside || section.IsInOffset(p, outermost * distance)
                                     : isInside || !section.IsInOffset(p, outermost * distance));
        }
        // Each becomes solids that can be checked.
        const cadcam::qxRevolvedSolidDefinition<double> solid(profile, measures::qxMetric);
        const qxTolerance tolerance(measures::qxMetric, 0.01);
        EXPECT_NO_THROW(SolidDefinitionOffsetter::Offset(solid, 0, tolerance, {distance, distance, 0}));
    }
}

TEST_F(RevolvedProfiles, ChangeWithTheHeight) {
    for (const auto& [bottom, top] :
         {std::pair(1., 3.), {3., 1.}, {-1., -3.}, {0., -2.}, {-2., 3.}, {3., -2.}}) {
        const Contour profile = Cylinder();
        const cadcam::qx2dPolyLine<double> points({{0, 0}, {10, 0}, {10, 20}, {0, 20}});
        const ScanLines offset({OffsetRevolvedProfilePolyLine(points, bottom, top, 0.01)});
        // For the distances 1 and 3, the side is expected at 11.4 at the height 4. Even when the
        // ends move in by 2 or 3, these heights stay between them.
        for (const double height : {4., 10., 16.}) {
            // The side is moved at a right angle to itself, and is slanted then.
            const double expected = 10 + bottom + (top - bottom) * height / 20;
            EXPECT_EQ(offset.GetWindings({expected - 0.3, height}), 1)
                << bottom << " " << top << " " << height;
            EXPECT_EQ(offset.GetWindings({expected + 0.3, height}), 0)
                << bottom << " " << top << " " << height;
        }
        for (const auto& [face, distance] : {std::pair(0., -bottom), {20., top}}) {
            // Just below a face lies the body if it is the upper one, and air if it is the lower
            // one; just above, it is the other way round.
            EXPECT_EQ(offset.GetWindings({1, face + distance - 0.1}), face > 0) << bottom << " " << top;
            EXPECT_EQ(offset.GetWindings({1, face + distance + 0.1}), face == 0) << bottom << " " << top;
        }
    }
}

TEST_F(RevolvedProfiles, MayVanishOrFallApart) {
    EXPECT_TRUE(OffsetRevolvedProfileContour(Cylinder(), -10, 1e-6).GetElements().empty());
    const Contour dumbbell = ContourOf({Line({0, 0}, {10, 0}), Line({10, 0}, {10, 9}), Line({10, 9}, {2, 9}),
                                        Line({2, 9}, {2, 20}), Line({2, 20}, {10, 20}),
                                        Line({10, 20}, {10, 30}), Line({10, 30}, {0, 30})});
    const Contour discs = OffsetRevolvedProfileContour(dumbbell, -3, 1e-6);
    const auto& elements = discs.GetElements();
    // The neck of radius 2 is gone after 3 are taken off. On the axis, the points 3 away from its
    // edge at (2, 20) begin √(9 - 4) higher, at 22.24, while the flat face of the upper disc moves
    // to 23. So each disc has two faces, a side and this cone.
    ASSERT_EQ(elements.size(), 8u); // each ends in the cone about the neck's edge
    EXPECT_EQ(elements.front()->GetStartPoint(), Point(0, 3));
    EXPECT_EQ(std::next(elements.begin(), 3)->Get()->GetEndPoint().x, 0);
    EXPECT_NEAR(std::next(elements.begin(), 4)->Get()->GetStartPoint().y, 20 + std::sqrt(5), 1e-9);
    EXPECT_EQ(elements.back()->GetEndPoint(), Point(0, 27));
    EXPECT_EQ(Thrown([] { OffsetRevolvedProfileContour({}, 1, 1e-6); }).code, 2190u);
}
