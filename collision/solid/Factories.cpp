/*
 * Hands out the collision engine's checkers, object factory and scene behind their abstract
 * interfaces, so that callers don't need the concrete headers. The four checker functions lead to
 * the four constructors of qxCollSolidChecker, chosen by whether a receiver is given and whether a
 * distance is one number or one for each axis. No state is kept here: each call makes a new object
 * for the returned pointer.
 */
#include "collision/solid/Factories.h"

#include "collision/solid/qxCollSolidChecker.h"
#include "collision/solid/qxCollSolidComplexChecker.h"
#include "collision/solid/qxCollSolidObjectFactory.h"
#include "collision/solid/qxCollSolidScene.h"

namespace solid {

CheckerPtr CreateCollChecker(const CollObjectPtr& first, const CollObjectPtr& second,
                             const CollEventPtr& receiver, const std::vector<double>& safetyDistances) {
    return CheckerPtr(new qxCollSolidChecker(first, second, receiver, safetyDistances));
}
CheckerPtr CreateCollChecker(const CollObjectPtr& first, const CollObjectPtr& second,
                             const CollEventPtr& receiver,
                             const std::vector<cadcam::qxTPoint3d<double>>& safetyDistances) {
    return CheckerPtr(new qxCollSolidChecker(first, second, receiver, safetyDistances));
}
// Without a receiver the checker asks the kernel for plain intersection, so the distances count:
// {0.5} gives a single level of 1 along each axis.
CheckerPtr CreateCollChecker(const CollObjectPtr& first, const CollObjectPtr& second,
                             const std::vector<double>& safetyDistances) {
    return CheckerPtr(new qxCollSolidChecker(first, second, safetyDistances));
}
CheckerPtr CreateCollChecker(const CollObjectPtr& first, const CollObjectPtr& second,
                             const std::vector<cadcam::qxTPoint3d<double>>& safetyDistances) {
    return CheckerPtr(new qxCollSolidChecker(first, second, safetyDistances));
}

misc::qxAutoPointer<collision::qxCollObjectFactory<double>> CreateCollObjectFactory() {
    return misc::MakeAuto<qxCollSolidObjectFactory>();
}
misc::qxAutoPointer<collision::qxCollScene<double>> CreateCollScene() {
    return misc::MakeAuto<qxCollSolidScene>();
}
misc::qxAutoPointer<collision::qxCollComplexChecker<double>> CreateCollComplexChecker() {
    return misc::MakeAuto<qxCollSolidComplexChecker>();
}

} // namespace solid
