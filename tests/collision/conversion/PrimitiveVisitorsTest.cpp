/*
 * Checks the helpers that clip collision solids to a band of heights, find the point a tool turns
 * about, and turn solids into 3D shapes. The tests fill a qxPrimitiveVector, wrap it in a
 * qxCollToolPart where a helper takes parts, and compare the outcome with radii, edges or boxes
 * known beforehand. ClipPart changes the part it is given, so each band starts from a fresh one.
 * MeasureRadius gives -1 where nothing stands, which is how the clipping test sees that material
 * is gone.
 */
#include "collision/conversion/qxCollGeoAdapterVisitor.h"
#include "collision/conversion/qxToolPrimitiveClippingFactory.h"
#include "collision/conversion/qxToolRotationCenterFinder.h"
#include "collision/primitives/VisitPrimitive.h"
#include "tests/Thrown.h"
#include "tests/collision/primitives/EachKind.h"
#include "tests/collision/primitives/MeasureRadius.h"

#include <gtest/gtest.h>

using namespace cc;

// What is left of each solid between two heights is as wide as before, further up.
TEST(Clipping, KeepsTheShapeWithinTheBand) {
    const struct {
        double low, high;
    } bands[] = {{-1e308, 1e308}, {3, 1e308}, {-1e308, 13.5}, {6.5, 8}, {2, 12}};
    constexpr double Shift = 2.5;
    for (auto& list : MakeEachKind(5)) {
        if (dynamic_cast<const qxCollLens*>(&list.GetPrimitive(0))) continue; // stays whole
        for (const auto& band : bands) {
            qxCollToolPart part{{list}, Tolerance};
            qxToolPrimitiveClippingFactory::ClipPart(part, band.low, band.high, Shift);
            ASSERT_EQ(part.lists.size(), 1u);
            // The heights end in .25 or .75, so none falls on a band's limit such as 6.5 or 12,
            // where rounding would decide what is left.
            for (double height = 4.75; height < 16; height += 0.5) {
                const bool isLeft = band.low < height && height < band.high;
                EXPECT_NEAR(MeasureRadius(part.lists[0], height + Shift),
                            isLeft ? MeasureRadius(list, height) : -1, 1e-7)
                    << height << " in " << band.low << " to " << band.high;
            }
        }
    }
}

TEST(Clipping, DropsWhatIsOutside) {
    // The cylinder goes from 0 to 10: two bands only touch it, {5, 5} has no height and {6, 4} is
    // upside down. The list itself must go, not stay behind empty.
    const struct { double low, high; } bands[] = {{10, 20}, {-5, 0}, {5, 5}, {6, 4}};
    for (const auto& band : bands) {
        qxPrimitiveVector list(Tolerance);
        list.AddCylinder(3, 10, 0, 1);
        qxCollToolPart part{{list}, Tolerance};
        qxToolPrimitiveClippingFactory::ClipPart(part, band.low, band.high, 0);
        EXPECT_TRUE(part.lists.empty()) << band.low;
    }
}

// Rounding must not make their radii negative.
TEST(Clipping, KeepsFacesThatAreAHairOffLevel) {
    for (int i = 0; i < 100; ++i) {
        qxPrimitiveVector list(Tolerance);
        // At a height of 300 a double is exact to about 6e-14. Over a cone 2e-6 high and 13 wide
        // that shifts a radius by about 4e-7, far more than the upper radius of 1e-9.
        list.AddConeOrCylinder(13, 1e-9, 2e-6 * (i + 1), 300 + 0.37 * i, 1);
        qxCollToolPart part{{list}, Tolerance};
        qxToolPrimitiveClippingFactory::ClipPart(part, 0, 1000, 0);
        EXPECT_EQ(part.lists.size(), 1u);
    }
}

TEST(Clipping, BoresKeepTheirWidth) {
    qxPrimitiveVector list(Tolerance);
    list.AddCylinder(8, 10, 0, 0);
    list.AddInteriorCone(2, 6, 10);
    qxCollToolPart part{{list}, Tolerance};
    qxToolPrimitiveClippingFactory::ClipPart(part, 2.5, 5, 1);
    const auto& hollow = dynamic_cast<const CollisionHollowGeometry&>(part.lists.at(0).GetPrimitive(0));
    const auto& bore = dynamic_cast<const CollisionInteriorCone&>(hollow.GetInterior());
    EXPECT_NEAR(hollow.GetBottomZ(), 3.5, 1e-12);
    // The bore widens from 2 to 6 over a height of 10, which gives 3 at 2.5 and 4 at 5. The shift
    // changes where it stands, not its radii.
    EXPECT_NEAR(bore.bottomRadius, 3, 1e-12);
    EXPECT_NEAR(bore.topRadius, 4, 1e-12);
    EXPECT_NEAR(bore.height, 2.5, 1e-12);
}

TEST(RotationCenter, IsTheLowestEdgeOrArcCentre) {
    // For each kind that stands at the height 5.
    const double fullBarrel = 5 + 10 - std::sqrt(26 * 26 - 25 * 25);
    const auto barrelBottom = -20 + std::sqrt(26 * 26 - (fullBarrel - 5) * (fullBarrel - 5));
    const struct {
        double radius, height;
    } centers[] = {{4, 5},  {3, 5}, {6, 5}, {1e-7, 5}, {0, 10}, {3, 10}, {barrelBottom, 5}, {barrelBottom, 5},
                   {0, 10}, {2, 13}};
    const auto kinds = MakeEachKind(5);
    for (std::size_t i = 0; i < std::size(centers); ++i) {
        qxToolRotationCenterFinder finder;
        qxPrimitiveVector higher(Tolerance);
        // This cylinder begins at 7 and must lose, whether added before or after. Some centres
        // expected here lie at 10 or 13 and still win, so the lowest point of a solid counts, not
        // the height of its centre.
        higher.AddCylinder(9, 1, 7, 0);
        finder.Add(higher.GetPrimitive(0));
        finder.Add(kinds[i].GetPrimitive(0));
        finder.Add(higher.GetPrimitive(0));
        ASSERT_TRUE(finder.GetCenter());
        EXPECT_NEAR(finder.GetCenter()->x, centers[i].radius, 1e-9) << i;
        EXPECT_NEAR(finder.GetCenter()->y, centers[i].height, 1e-9) << i;
    }
    qxToolRotationCenterFinder finder;
    finder.Add(kinds.back().GetPrimitive(0));
    EXPECT_FALSE(finder.GetCenter()) << "a lens has none";
}

TEST(ShapeAdapter, ShapesStandWhereThePrimitivesDo) {
    qxPrimitiveVector list(Tolerance);
    list.AddCylinder(3, 10, 2, 0);
    list.AddConeOrCylinder(2, 4, 5, 0, 0);
    list.AddSphere(2, 1);
    list.AddTorusOrSphere(6, 1, 0);
    list.SetPosition({{1, 0, 0}, {0, 1, 0}, {1, 0, 0}});
    cadcam::qx3dShapeList<float> shapes;
    qxCollGeoAdapterVisitor<float>::ConvertPart(shapes, {{list}, Tolerance, false});
    EXPECT_EQ(shapes.GetCount(), 0u);
    qxCollGeoAdapterVisitor<float>::ConvertPart(shapes, {{list}, Tolerance, true});

    // The lists' axis points along y and starts at x = 1. The cylinder of radius 3 from 2 to 12
    // thus covers -2 to 4 in x and 2 to 12 in y.
    const struct {
        double minX, minY, maxX, maxY;
    } boxes[] = {{-2, 2, 4, 12}, {-3, 0, 5, 5}, {-1, 1, 3, 5}, {-5, 0, 7, 2}};
    ASSERT_EQ(shapes.GetCount(), std::size(boxes));
    std::size_t i = 0;
    for (const auto& shape : shapes) {
        const auto& box = shape->GetBoundingBox();
        EXPECT_FLOAT_EQ(box.min.x, float(boxes[i].minX)) << i;
        EXPECT_FLOAT_EQ(box.min.y, float(boxes[i].minY)) << i;
        EXPECT_FLOAT_EQ(box.max.x, float(boxes[i].maxX)) << i;
        EXPECT_FLOAT_EQ(box.max.y, float(boxes[i].maxY)) << i;
        ++i;
    }

    list.AddLens(10, 7, 0, 4, 0, 0, 0);
    cadcam::qx3dShapeList<double> exactShapes;
    EXPECT_EQ(MessageOf([&] { qxCollGeoAdapterVisitor<double>::ConvertList(exactShapes, list); }),
              "lens not implemented yet");
    // Shapes converted before the lens stay in the list when the exception comes; nothing is
    // rolled back.
    EXPECT_EQ(exactShapes.GetCount(), 4u);
}
