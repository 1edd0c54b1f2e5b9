// A spindle with a cutter above a workpiece in a vice. The program moves the spindle along a path and stops
// it before it hits the vice.
#include "qxVemoCollisionChecker/include/qxVemoCollisionChecker.h"

#include <iostream>

namespace {

using Matrix = qxMatrix<float, 4, 4>;
using Shape = qxAutoPointer<qx3dShape<double>>;
using Point = cadcam::qx3dPoint<double>;

qxAutoPointer<Point> MakePoint(double x, double y, double z) {
    return qxAutoPointer<Point>(new Point(x, y, z));
}

Shape MakeBlock(double x, double y, double z, double lengthX, double lengthY, double lengthZ) {
    return Shape(
        new cadcam::qxBox<double>(MakePoint(x, y, z), lengthX, lengthY, lengthZ, MakePoint(0, 0, 1), 0));
}

Shape MakeCylinder(double bottom, double top, double radius) {
    constexpr int allSurfaces = 7; // the side and both ends
    return Shape(
        new cadcam::qxCylinder<double>(MakePoint(0, 0, bottom), MakePoint(0, 0, top), allSurfaces, radius));
}

class Reporter : public qxVemoCollisionCheckerNotificationHandler {
    void OnCollisionEvent(const qxVemoCollisionEvent& event, const unsigned int&) override {
        std::cout << "  " << event.GetFirstObjectId() << " hits " << event.GetSecondObjectId() << '\n';
    }
    void OnProximityEvent(const qxVemoProximityEvent& event) override {
        std::cout << "  " << event.GetFirstObjectId() << " is less than " << event.GetThreshold()
                  << " mm from " << event.GetSecondObjectId() << '\n';
    }
};

} // namespace

int main() {
    constexpr double tolerance = 0.01, safetyDistance = 0;
    qxVemoCollisionChecker checker(tolerance, safetyDistance, false, "");
    checker.RegisterNotificationHandler(
        qxAutoPointer<qxVemoCollisionCheckerNotificationHandler>(new Reporter), false);

    checker.AddObject("cutter", MakeCylinder(0, 40, 5));
    checker.AddObject("spindle", MakeCylinder(40, 150, 30));
    checker.AddObject("workpiece", MakeBlock(0, 0, 10, 100, 60, 20));
    checker.AddObject("vice", MakeBlock(0, 50, 20, 100, 40, 40));
    // The cutter may touch the workpiece, everything else has to keep its distance.
    checker.AddCollisionPair("cutter", "vice", 2.0);
    checker.AddCollisionPair("spindle", "vice", 10.0);
    checker.AddCollisionPair("spindle", "workpiece", 10.0);

    for (float y = -30; y <= 30; y += 1) {
        const Matrix placement = Matrix::CreateTranslation({0, y, 15});
        checker.ObjectChanged("cutter", placement);
        checker.ObjectChanged("spindle", placement);
        if (!checker.CheckCollision(false)) continue;
        const auto gap = checker.GetSpatialInformation("cutter", "vice");
        std::cout << "The spindle stops at y = " << y << ", " << gap.distance << " mm before the vice.\n";
        return 0;
    }
}
