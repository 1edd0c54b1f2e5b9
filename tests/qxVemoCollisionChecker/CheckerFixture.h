/*
 * Builds simple shapes for the checker's tests and turns its notifications into lines of text, so
 * that a test can compare whole lists of events. A Session owns a checker and gives it a Listener
 * that writes into the Session's log. Check empties that log, runs the checker and returns what
 * the run wrote. Calls made on the checker directly write into the same log, but leave the older
 * lines in place.
 */
#pragma once
#include "qxVemoCollisionChecker/include/qxVemoCollisionChecker.h"
#include "qxVemoCollisionChecker/src/qxVemoCollisionCheckerImpl.h"

#include <gtest/gtest.h>

struct qxVemoCollisionCheckerAccess {
    static qxVemoCollisionCheckerImpl& ImplOf(const qxVemoCollisionChecker& checker) {
        return *checker.mImpl;
    }
};

namespace checkertest {

using Matrix = qxMatrix<float, 4, 4>;
using Strings = std::vector<std::string>;

inline Matrix At(double x, double y = 0, double z = 0) {
    // The casts are needed, since braces don't accept a double that would be narrowed to float.
    return Matrix::CreateTranslation({float(x), float(y), float(z)});
}

inline cadcam::qxBox<double>::PointPtr MakePoint(double x, double y, double z) {
    return cadcam::qxBox<double>::PointPtr(new cadcam::qx3dPoint<double>(x, y, z));
}

// Around the origin.
inline qxAutoPointer<qx3dShape<double>> MakeBox(double x, double y, double z) {
    return qxAutoPointer<qx3dShape<double>>(
        new cadcam::qxBox<double>(MakePoint(0, 0, 0), x, y, z, MakePoint(0, 0, 1), 0));
}

inline qxAutoPointer<qx3dShape<double>> MakeBall(double radius) {
    return qxAutoPointer<qx3dShape<double>>(new cadcam::qxSphere<double>(MakePoint(0, 0, 0), radius));
}

// A cube around the origin.
inline qxAutoPointer<qxTMesh<float>> MakeCubeMesh(float edge) {
    const float h = edge / 2;
    qxTMesh<float>::Points points;
    // The three bits of i choose the sides in x, y and z: corner 5 is 101 in binary and lies at
    // (h, -h, h).
    for (int i = 0; i < 8; ++i) points.push_back({i & 1 ? h : -h, i & 2 ? h : -h, i & 4 ? h : -h});
    constexpr std::uint32_t corners[12][3] = {{0, 2, 1}, {1, 2, 3}, {4, 5, 6}, {5, 7, 6},
                                              {0, 1, 4}, {1, 5, 4}, {2, 6, 3}, {3, 6, 7},
                                              {0, 4, 2}, {2, 4, 6}, {1, 3, 5}, {3, 7, 5}};
    qxTMesh<float>::Triangles triangles;
    for (const auto& c : corners) triangles.push_back({{c[0], c[1], c[2]}, {-1, -1, -1}, {}});
    return qxAutoPointer<qxTMesh<float>>(new qxTMesh<float>(points, triangles, measures::qxMetric));
}

// Writes down what it hears: "A/B collides 0", "A/B nears 5 zone 1".
class Listener : public qxVemoCollisionCheckerNotificationHandler {
public:
    explicit Listener(Strings& log) : mLog(log) {}
    void OnCollisionEvent(const qxVemoCollisionEvent& event, const unsigned int& depthIndex) override {
        mLog.push_back(Names(event) + " collides " + std::to_string(depthIndex));
    }
    void OnProximityEvent(const qxVemoProximityEvent& event) override {
        // The cast drops decimals, so a threshold of 0.1 is written as 0; the zone is what still
        // tells such thresholds apart.
        mLog.push_back(Names(event) + " nears " + std::to_string(int(event.GetThreshold())) + " zone " +
                       std::to_string(event.GetZoneIdx()));
    }
    void ObjectComponentsCheckingDisabled(const std::set<qxstring>& parts, const qxstring& id) override {
        std::string text = ToAnsi(id) + " lacks";
        for (const qxstring& part : parts) text += ' ' + ToAnsi(part);
        mLog.push_back(text);
    }

private:
    static std::string Names(const qxVemoObjectInterferenceEvent& event) {
        return ToAnsi(event.GetFirstObjectCollidingComponentId()) + "/" +
               ToAnsi(event.GetSecondObjectCollidingComponentId());
    }

    // Only a reference: the log has to outlive the checker that holds this handler.
    Strings& mLog;
};

// A checker whose events are written down.
struct Session {
    // Has to stand before the checker, because members are destroyed in reverse order and the
    // handler refers to the log.
    Strings log;
    qxVemoCollisionChecker checker;

    template<class... A> explicit Session(const A&... arguments) : checker(arguments...) {
        checker.RegisterNotificationHandler(
            qxAutoPointer<qxVemoCollisionCheckerNotificationHandler>(new Listener(log)), true);
    }
    // Returns a copy, so a later check doesn't change a list that the test has kept. It also
    // expects the checker's answer to be true exactly when something was written.
    Strings Check(bool forceStatic = false) {
        log.clear();
        const bool any = checker.CheckCollision(forceStatic);
        EXPECT_EQ(any, !log.empty());
        return log;
    }
    qxVemoCollisionCheckerImpl& Impl() { return qxVemoCollisionCheckerAccess::ImplOf(checker); }
};

} // namespace checkertest
