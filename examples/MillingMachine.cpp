// An end mill in its holder, above a workpiece in a vice. The program moves the tool along a path and stops
// it before its holder hits the vice.
#include "qxVemoCollisionChecker/include/qxVemoCollisionChecker.h"
#include "tools/qxMills.h"

#include <iostream>

namespace {

using Matrix = qxMatrix<float, 4, 4>;
using Shape = qxAutoPointer<qx3dShape<double>>;
using Point = cadcam::qx3dPoint<double>;

// The box constructor takes its points as owning pointers, hence the allocation.
qxAutoPointer<Point> MakePoint(double x, double y, double z) {
    return qxAutoPointer<Point>(new Point(x, y, z));
}

// Around the point (x, y, z).
Shape MakeBlock(double x, double y, double z, double lengthX, double lengthY, double lengthZ) {
    return Shape(
        new cadcam::qxBox<double>(MakePoint(x, y, z), lengthX, lengthY, lengthZ, MakePoint(0, 0, 1), 0));
}

// Of the 30 mm of the mill, 25 are fluted and 5 are not. The arbor puts another 10 mm between the
// mill and the holder, whose radius of 30 mm is far larger than the mill's 5, so the holder is the
// first part to come near a tall obstacle beside the cut.
qxAutoPointer<const qxTool> MakeEndMill() {
    constexpr double diameter = 10, length = 30, fluteLength = 25;
    constexpr double arborDiameter = 20, arborLength = 10, holderDiameter = 60, holderLength = 80;
    constexpr auto units = measures::qxMetric;
    return qxAutoPointer<const qxTool>(new cadcam::qxEndMill(
        diameter, cadcam::CreateHolderDefinition(holderDiameter, holderLength, units), length, fluteLength,
        cadcam::CreateArborDefinition(arborDiameter, arborLength, units), units));
}

// The overrides are private because they are reached only through the handler interface.
class Reporter : public qxVemoCollisionCheckerNotificationHandler {
    void OnCollisionEvent(const qxVemoCollisionEvent& event, const unsigned int&) override {
        std::cout << "  " << event.GetFirstObjectCollidingComponentId() << " hits "
                  << event.GetSecondObjectId() << '\n';
    }
    void OnProximityEvent(const qxVemoProximityEvent& event) override {
        std::cout << "  " << event.GetFirstObjectCollidingComponentId() << " is less than "
                  << event.GetThreshold() << " mm from " << event.GetSecondObjectId() << '\n';
    }
    // Here the tool's parts come as a set, so one call can print several lines.
    void ObjectComponentsCheckingDisabled(const std::set<qxstring>& componentIds, const qxstring&) override {
        for (const qxstring& id : componentIds) std::cout << "  not checked: " << id << '\n';
    }
};

} // namespace

int main() {
    constexpr double tolerance = 0.01, safetyDistance = 5;
    constexpr bool checkPartsOfTools = true;
    qxVemoCollisionChecker checker(tolerance, safetyDistance, checkPartsOfTools, "");
    // Registered before any object or pair exists, so that notices raised during the setup can
    // reach it as well.
    checker.RegisterNotificationHandler(
        qxAutoPointer<qxVemoCollisionCheckerNotificationHandler>(new Reporter), true);

    checker.AddObject("end mill", MakeEndMill(), tolerance);
    checker.AddObject("workpiece", MakeBlock(0, 0, 10, 100, 60, 20));
    // This block spans 30 to 70 in y and -15 to 55 in z. A holder with a radius of 30 mm therefore
    // reaches its near face when the tool stands at y = 0, halfway along the path.
    checker.AddObject("vice", MakeBlock(0, 50, 20, 100, 40, 70));
    // Only the tool is paired with the others. The workpiece ends at y = 30, exactly where the
    // vice begins, so a pair of those two would be in contact all the time.
    checker.AddCollisionPair("end mill", "workpiece");
    checker.AddCollisionPair("end mill", "vice");
    // Cutting the workpiece is what the flutes are for.
    checker.SetIgnoreToolCuttingParts("end mill", "workpiece", true);

    // Whole numbers of this size are exact in a float, so the steps add up without error and y =
    // 30 is still visited.
    for (float y = -30; y <= 30; y += 1) {
        // The matrix is built afresh from y and replaces no running sum. Its height of 12 is 8 mm
        // below the top of the workpiece, which lies at 20.
        checker.ObjectChanged("end mill", Matrix::CreateTranslation({0, y, 12}));
        if (!checker.CheckCollision(false)) continue;
        const auto gap = checker.GetSpatialInformation("end mill", "vice");
        std::cout << "The tool stops at y = " << y << ", " << gap.distance << " mm before the vice.\n";
        // Ends at the first finding. A path without one prints no stop line and gives the same
        // exit status.
        return 0;
    }
}
