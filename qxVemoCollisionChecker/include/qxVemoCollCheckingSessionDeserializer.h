#pragma once
#include "qxVemoCollisionChecker/include/qxVemoCollisionChecker.h"

namespace cadcam {
class qxBICadcamTypes2;
}

// Replays a session log on a checker of its own, or on the host's callback. The log is read into memory at
// once, so that the replay may be recorded under the same name. Copies share one replay.
//
// Without the file, Play does nothing.
class qxVemoCollCheckingSessionDeserializer {
public:
    // Receives the calls in place of the checker. Its results aren't used.
    class Callback {
    public:
        using Id = qxstring;
        using Matrix = qxMatrix<float, 4, 4>;
        using Tool = qxAutoPointer<const qxTool>;
        using Points = std::vector<qxTPoint3d<double>>;
        using Checker = qxVemoCollisionChecker;

        virtual ~Callback() = default;
        virtual void CheckerCreated(qxAutoPointer<Checker> checker) = 0;
        virtual void AddObject(const Id&, const qxAutoPointer<qx3dShape<double>>&) = 0;
        virtual void AddObject(const Id&, const qxAutoPointer<qxTMesh<float>>&) = 0;
        virtual void AddObject(const Id&, const Tool&, const double& tolerance,
                               const std::set<double>& thresholds, bool componentsChecking) = 0;
        virtual void AddObject(const Id&, const Tool&, const double& tolerance,
                               const std::set<double>& thresholds) = 0;
        virtual void AddObject(const Id&, const Tool&, const double& tolerance) = 0;
        virtual void RemoveObject(const Id&) = 0;
        virtual void RemoveCollisionPairsInvolvingGivenObject(const Id&) = 0;
        virtual void EnableObject(const Id&, bool enabled) = 0;
        virtual void ObjectChanged(const Id&, const Matrix& start, const Matrix& end) = 0;
        virtual void ObjectChanged(const Id&, const Matrix& placement) = 0;
        virtual void AddCollisionPair(const Id&, const Id&, const Points& safetyDistances) = 0;
        virtual void AddCollisionPair(const Id&, const Id&, const std::vector<double>& safetyDistances) = 0;
        virtual void AddCollisionPair(const Id&, const Id&, double safetyDistance) = 0;
        virtual void AddCollisionPair(const Id&, const Id&) = 0;
        virtual void EnableCollisionPair(const Id&, const Id&, bool enable) = 0;
        virtual void RemoveCollisionPair(const Id&, const Id&) = 0;
        virtual void SetSafetyDistances(const Id&, const Id&, const Points& safetyDistances) = 0;
        virtual void SetSafetyDistances(const Id&, const Id&, const std::vector<double>& safetyDistances) = 0;
        virtual void SetIgnoreObjectParts(const Id&, const Id&, unsigned int firstParts,
                                          unsigned int secondParts) = 0;
        virtual void CheckCollision(bool forceStaticChecking) = 0;
        virtual std::vector<qxAutoPointer<qxVemoObjectInterferenceEvent>>
        CheckCollisionForObject(const Id&, bool forceStaticChecking) = 0;
        virtual void SimulateMotion(const std::vector<std::vector<Checker::DecoratedMatrix>>& steps,
                                    const Checker::SimulationTraits& traits, int& lastStep) = 0;
        virtual Checker::SpatialInformation GetSpatialInformation(const Id&, const Id&) = 0;
        virtual void SetCollisionDetectionTolerance(const double& tolerance,
                                                    const std::set<double>& thresholds) = 0;
        virtual void
        SetToolPartSafetyDistances(const qxAutoPointer<Checker::ToolPartSafetyDistances>& distances) = 0;
        virtual void SetDynamicCollisionEnabled(bool enabled) = 0;
        virtual void Reset() = 0;
        virtual void SetMaxNumberOfParallelChecks(int count) = 0;
        virtual void ThreadSafeNotification(bool enable) = 0;
        virtual void RunCheckOnSeparateThread(bool on) = 0;
    };

    qxVemoCollCheckingSessionDeserializer(const qxstring& logFileName,
                                          qxAutoPointer<qxVemoCollisionCheckerNotificationHandler> handler);
    virtual ~qxVemoCollCheckingSessionDeserializer();

    void SetCallBack(const qxAutoPointer<Callback>& callback) { mCallback = callback; }
    // 0 leaves the number as it is.
    void SetMaxNumberOfThreads(int count);
    // The whole replay. The checker records it under the new name.
    void Play(const qxstring& newLogFileName);
    // Play in steps: prepare once, then call Next until it returns false. A call that the checker refused
    // when it was recorded throws again; the replay can go on after it.
    void PreparePlay(const qxstring& newLogFileName);
    bool Next();

private:
    struct Source;
    struct Arguments;
    template<class Call> void Forward(const Call&);

    std::uint32_t mVersion = 0;
    int mMaxThreads = 0;
    qxAutoPointer<Source> mSource;
    qxAutoPointer<qxVemoCollisionChecker> mChecker;
    qxAutoPointer<qxVemoCollisionCheckerNotificationHandler> mHandler;
    qxAutoPointer<Callback> mCallback;
};
