#pragma once
#include "collision/operation/CollOptMesh.h"
#include "qxVemoCollisionChecker/include/qxVemoCollisionCheckerNotificationHandler.h"
#include "qxVemoCollisionChecker/src/qxCollisionChecker.h"
#include "qxVemoCollisionChecker/src/qxCollisionCheckerPersistentThread.h"
#include "qxVemoCollisionChecker/src/qxCollisionComponentContainer.h"

#include <list>

// The older facade of the checker, for hosts that were written for it. Objects are registered by name, pairs
// of them are declared, and CheckCollision tells the handlers which of these collide or are too close.
//
// One call at a time; handlers may call it once a check is over, thus only with thread-safe notification.
class qxCollisionCheck : public qxVemoObjectInterferenceEventVisitor {
public:
    using Matrix = qxMatrix<float, 4, 4>;
    using Point = qxTPoint3d<double>;
    using Thresholds = std::set<double>;
    using ThresholdPtr = qxAutoPointer<ProximityThreshold>;
    using HandlerPtr = qxAutoPointer<qxVemoCollisionCheckerNotificationHandler>;
    using ToolPtr = qxAutoPointer<const qxTool>;
    using ObjectPair = std::pair<qxstring, qxstring>;

    struct qxCollisionCheckerProximityDetectionParameters {
        double defaultThreshold = 5;
        bool perToolPartThresholds = false; // the cutting part has none then
        double holderThreshold = 2, arborThreshold = 0.5, nonCuttingThreshold = 0.2;
    };
    using ParametersPtr = qxAutoPointer<qxCollisionCheckerProximityDetectionParameters>;

    // Of one component of each object.
    struct CollisionPairInfo {
        qxstring first, second;
        bool usable = false, active = true; // usable while both objects have something to check
    };

    // A default threshold of 0 stands for none. Only meshes that are kept can be swept by tools.
    qxCollisionCheck(const double& tolerance, const Thresholds& additionalDepthThresholds,
                     bool dynamicChecking, bool componentsChecking, double defaultProximityThreshold,
                     bool keepMeshes);
    qxCollisionCheck(const qxCollisionCheck&) = delete;

    const double& GetCollisionDetectionTolerance() const { return mTolerance; }
    const Thresholds& GetAdditionalDepthThresholds() const { return mAdditionalDepthThresholds; }
    // Concerns what is added from now on.
    void SetCollisionDetectionTolerance(const double& tolerance, const Thresholds& additionalDepthThresholds);
    ParametersPtr& GetProximityDetectionParameters() { return mProximityDetectionParameters; }
    void SetProximityDetectionParameters(const ParametersPtr&);
    bool IsDynamicCollisionEnabled() const { return mDynamicChecking; }
    bool IsComponentsCheckingEnabled() const { return mComponents.IsComponentsCheckingEnabled(); }
    void SetKeepMeshes(bool keep) { mKeepMeshes = keep; }
    bool IsKeepMeshes() const { return mKeepMeshes; }

    // An object that exists is replaced, and its pairs are made anew. An empty pointer leaves an id without
    // anything to check; its pairs wait for the next object.
    void AddObject(const qxstring& id, const ToolPtr&, const double& toolTolerance,
                   const qxAutoPointer<Thresholds>& depthThresholds, bool componentsChecking);
    void AddObject(const qxstring& id, const qxAutoPointer<qx3dShape<double>>&);
    void AddObject(const qxstring& id, const qxAutoPointer<qxTMesh<float>>&);
    void RemoveObject(const qxstring& id);
    void Reset(); // forgets objects and pairs
    // Enables the object's pairs as well.
    void EnableObject(const qxstring& id, bool enable);
    bool IsObjectAdded(const qxstring& id) const { return mObjects.contains(id); }
    bool IsObjectEnabled(const qxstring& id) const;
    bool IsTool(const qxstring& id) const { return mTools.contains(id); }
    bool IsMesh(const qxstring& id) const { return IsObjectAdded(id) && !IsTool(id); } // or a shape
    bool HasComponents(const qxstring& id) const { return mComponents.HasComponents(id); }

    void ObjectChanged(const qxstring& id, const Matrix& placement) {
        ChangePlacement(id, nullptr, placement);
    }
    void ObjectChanged(const qxstring& id, const Matrix& start, const Matrix& end) {
        ChangePlacement(id, &start, end);
    }
    // Takes note of the placement without moving the object; true when it should be moved.
    bool UpdatePlacement(const qxstring& id, const Matrix& placement, bool force);

    // A pair that exists in either order is enabled. Throws unless both objects were added.
    void AddCollisionPair(const qxstring& first, const qxstring& second, const ThresholdPtr&);
    void AddCollisionPair(const qxstring& first, const qxstring& second,
                          const std::vector<double>& thresholds);
    void AddCollisionPair(const qxstring& first, const qxstring& second,
                          const std::vector<Point>& thresholds);
    void AddCollisionPairs(const std::list<ObjectPair>&);
    void EnableCollisionPair(const qxstring& first, const qxstring& second, bool enable);
    bool IsCollisionPairAdded(const qxstring& first, const qxstring& second) const;
    bool ShareCollisionPair(const CollisionPairInfo& objects) const {
        return IsCollisionPairAdded(objects.first, objects.second);
    }
    void RemoveCollisionPair(const qxstring& first, const qxstring& second);
    std::list<ObjectPair> RemoveCollisionPairsInvolvingGivenObject(const qxstring& id);
    std::list<CollisionPairInfo> GetCollisionPairs() const;

    // These throw for a pair that doesn't exist. Without a threshold, a pair gets the default one.
    void SetProximityThreshold(const qxstring& first, const qxstring& second, const ThresholdPtr&);
    void SetProximityThreshold(const qxstring& first, const qxstring& second,
                               const std::vector<double>& thresholds);
    void SetProximityThreshold(const qxstring& first, const qxstring& second,
                               const std::vector<Point>& thresholds);
    void SetIgnoreObjectParts(const qxstring& first, const qxstring& second, unsigned firstParts,
                              unsigned secondParts); // bits of qxToolPartFlags
    double GetDistance(const qxstring& first, const qxstring& second, Point& onFirst, Point& onSecond);

    // True when any pair collides or is too close.
    bool CheckCollision(bool onlyStatic);
    void RegisterNotificationHandler(HandlerPtr, bool notifyDisabledComponents);
    std::list<HandlerPtr>& GetNotificationHandlers() { return mNotificationHandlers; }
    // By default handlers are called in the order of the pairs, after the check and on its caller's thread;
    // otherwise at once, one at a time.
    void ThreadSafeNotification(bool enable) { mThreadSafeNotification = enable; }
    bool IsThreadSafeNotificationEnabled() const { return mThreadSafeNotification; }
    void SetMaxNumberOfParallelChecks(int count); // negative: as many as there are processors
    int GetMaxNumberOfParallelChecks() const { return mMaxParallelChecks; }
    int GetRequiredNumberOfThreads();
    void RunCheckOnSeparateThread(bool on);
    bool IsCheckRanOnSeparateThread() const { return bool(mWorker); }
    std::shared_ptr<qxCollisionCheckerPersistentThread> GetPersistentThread() const { return mWorker; }

    void Visit(const qxVemoProximityEvent&) override;
    void Visit(const qxVemoCollisionEvent&) override;
    void Visit(const qxVemoObjectInterferenceEvent&) override; // throws
    unsigned GetDepthThresholdIndex(const qxVemoCollisionEvent&) const;

private:
    using PairId = std::uint32_t;
    using PairIds = std::set<PairId>;
    using CheckerPtr = qxAutoPointer<qxCollisionChecker>;
    using Events = std::map<PairId, qxAutoPointer<qxVemoObjectInterferenceEvent>>;

    struct CollisionPairEntry {
        CollisionPairInfo info;
        ObjectPair owners;
        bool isToolSecond; // the checker has the tool first
        CheckerPtr checker;
    };
    struct ObjectEntry {
        PairIds pairIds;
        bool enabled = true;
    };
    // One component of an object of the pair.
    struct Side {
        const qxstring& objectId;
        const qxstring& componentId;
        const qxCollisionComponentContainer::Component& component;

        bool IsTool() const { return component.smallerObjects.has_value(); }
        std::uint32_t GetToolParts() const; // qxToolPartFlags
    };

    void PrepareObject(const qxstring& id, bool hasObject);
    void DropSources(const qxstring& id);
    void RecreatePairs(const qxstring& id);
    void ChangePlacement(const qxstring& id, const Matrix* start, const Matrix& end);

    PairIds GetPairIds(const qxstring& first, const qxstring& second) const;
    PairIds GetExistingPairIds(const qxstring& first, const qxstring& second, const qxstring& error) const;
    bool AreEnabled(const ObjectPair&) const;
    void CreatePairs(const ObjectPair&, const ThresholdPtr&);
    // If any of the two is a tool, the first one is.
    CheckerPtr MakeChecker(const Side& first, const Side& second, const ThresholdPtr&);
    CheckerPtr MakeDynamicChecker(const Side& tool, const Side& obstacle, const ThresholdPtr&,
                                  const CheckerPtr&, const Thresholds& depths);
    qxAutoPointer<qxTMesh<double>> GetConvertedMesh(const qxstring& id);
    void ErasePair(PairId);
    void PairsChanged();
    // The tool parts are 0 for a pair without a tool.
    ThresholdPtr GetEffectiveProximityThreshold(const ThresholdPtr&, std::uint32_t toolParts) const;

    bool CheckPairs(bool onlyStatic, Events*);

    double mTolerance;
    ParametersPtr mProximityDetectionParameters;
    bool mDynamicChecking;
    Thresholds mAdditionalDepthThresholds;
    std::map<PairId, CollisionPairEntry> mPairs;
    std::vector<std::pair<PairId, const CollisionPairEntry*>> mPairVector; // for loops on several threads
    bool mIsPairVectorValid = false;
    PairId mNextPairId = 0;
    cc::CollOptMeshCache mOperationCache;
    std::list<HandlerPtr> mNotificationHandlers;
    bool mNotifyDisabledComponents = false;
    qxCollisionComponentContainer mComponents;
    std::map<qxstring, std::optional<Matrix>> mLastPlacements; // empty until the object is placed
    std::map<qxstring, qxAutoPointer<qxTMesh<double>>> mConvertedMeshes;
    std::map<qxstring, qxAutoPointer<qxTMesh<float>>> mKeptMeshes;
    bool mKeepMeshes;
    std::map<qxstring, ToolPtr> mTools;
    std::map<qxstring, ObjectEntry> mObjects;
    int mMaxParallelChecks = 1;
    int mTeamSize = -1; // -1: not known
    bool mThreadSafeNotification = true;
    std::shared_ptr<qxCollisionCheckerPersistentThread> mWorker;
};
