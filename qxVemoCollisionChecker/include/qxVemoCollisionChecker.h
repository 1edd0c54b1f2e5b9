#pragma once
#include "qxVemoCollisionChecker/include/qxVemoCollisionCheckException.h"
#include "qxVemoCollisionChecker/include/qxVemoCollisionCheckerNotificationHandler.h"

#include <list>
#include <memory>
#include <set>

class qxVemoCollisionCheckerImpl;

// Watches pairs of named objects for collisions and for distances below given thresholds.
//
// Register objects, declare pairs, move the objects, then call CheckCollision: the handlers hear of every
// pair that collides or is too close. One call at a time on one checker; different checkers are independent.
//
// A shape is a solid body. A mesh collides by its surface: what lies wholly inside it is free, so that a
// solid body is better described as a shape. Mills, drills and generic revolved tools are solid, other tools
// become meshes.
//
// Lengths are never converted: all objects, distances and placements need the same unit, and so do the parts
// of a tool. Distances for each axis follow the axes of the world. Numbers that aren't finite are refused,
// and the checker stays as it was. Ids that the checker doesn't know are accepted in silence unless a call
// says otherwise.
//
// When a file qxVemoCollisionChecker.ini beside the host program has a line "logFile = ...", or the
// constructor is given a log file, every call is recorded there, provided that the name tells a folder which
// exists. Recording keeps a copy of every mesh in memory. The log of a host that crashes lacks the last
// calls.
class qxVemoCollisionChecker {
public:
    struct CollisionPairInfo {
        qxstring firstObjectId, secondObjectId;
        bool active = false;
    };
    struct SpatialInformation {
        double distance = 0;
        qxTPoint3d<double> firstPoint, secondPoint;
    };
    struct ToolPartSafetyDistances {
        double holderDistance = 0, arborDistance = 0, nonCuttingDistance = 0;
    };
    struct DecoratedMatrix {
        qxstring id;
        qxMatrix<float, 4, 4> matrix;
    };
    struct SimulationTraits {
        bool stopAtFirstCollision = false;
    };

    // Components checking: tools are checked part by part, unless AddObject says otherwise. Each part then
    // has pairs and events of its own. Parts that can't be checked are left out, which a handler can be told.
    qxVemoCollisionChecker(double tolerance, double safetyDistance, bool componentsChecking,
                           const qxstring& logFile);
    qxVemoCollisionChecker(double tolerance, const std::set<double>& additionalDepthThresholds,
                           double safetyDistance, bool componentsChecking, const qxstring& logFile);
    // The only one that can allow dynamic checks. Allowed but not on, they look at every pair with a tool at
    // places along its move, until SetDynamicCollisionEnabled is called.
    qxVemoCollisionChecker(double tolerance, const std::set<double>& additionalDepthThresholds,
                           bool dynamicCheckingAllowed, bool dynamicCheckingOn, double safetyDistance,
                           bool componentsChecking, const qxstring& logFile);
    qxVemoCollisionChecker(const qxVemoCollisionChecker&) = delete;
    qxVemoCollisionChecker& operator=(const qxVemoCollisionChecker&) = delete;
    ~qxVemoCollisionChecker();

    // Concerns objects that are added from now on.
    void SetCollisionDetectionTolerance(const double& tolerance, const std::set<double>& thresholds);
    const double& GetCollisionDetectionTolerance() const;
    const std::set<double>& GetAdditionalDepthThresholds() const;
    double GetSafetyDistance() const;
    // Dynamic checks also find what a tool touches between its placements: a mill or drill anything in a
    // mesh, other pairs with a tool what they touch at places a few millimetres apart. Pairs that were made
    // while they were off stay without them. They need a checker that allows them.
    void SetDynamicCollisionEnabled(bool enabled);
    bool IsDynamicCollisionEnabled() const;
    // Forgets objects and pairs, and keeps every setting.
    void Reset();
    // Replaces the tool by a copy whose revolved profiles are in their normal form.
    static void OptimizeToolPartProfiles(qxAutoPointer<const qxTool>& tool);

    // A tool touches what is deeper in it than the checker's tolerance. Its own tolerance is that of its
    // mesh, for tools that become one. The additional thresholds tell how deep a collision is. Parts that are
    // given as meshes can't tell: what touches them counts as deeper than the tolerance and all thresholds.
    //
    // An object that exists already stays as it is, unless a null pointer or a tool that is refused takes its
    // place: the id then has no pairs and nothing to check. The object may follow later, and finds the pairs
    // and the placement that the id was given meanwhile.
    void AddObject(const qxstring& id, const qxAutoPointer<const qxTool>& tool, const double& tolerance);
    void AddObject(const qxstring& id, const qxAutoPointer<const qxTool>& tool, const double& tolerance,
                   const std::set<double>& additionalDepthThresholds);
    void AddObject(const qxstring& id, const qxAutoPointer<const qxTool>& tool, const double& tolerance,
                   const std::set<double>& additionalDepthThresholds, bool componentsChecking);
    void AddObject(const qxstring& id, const qxAutoPointer<qx3dShape<double>>& shape);
    void AddObject(const qxstring& id, const qxAutoPointer<qxTMesh<float>>& mesh);
    void RemoveObject(const qxstring& id); // with its pairs and its placement
    void EnableObject(const qxstring& id, bool enabled);
    bool IsObjectEnabled(const qxstring& id);
    bool IsObjectAdded(const qxstring& id) const;
    bool IsTool(const qxstring& id) const;
    bool IsMesh(const qxstring& id) const; // also true for a shape
    // Dynamic checks follow an object's latest move only: check after each. A tool that is turned right over
    // may have done so either way: it is followed before and after the turn only. As the other object of a
    // pair sees it, the origin goes straight: cut the way of a rotary axis into small steps.
    // Without a start, a move begins where the last one ended. A tool that comes back from its magazine needs
    // its new placement as start and end, or it is followed from there.
    void ObjectChanged(const qxstring& id, const qxMatrix<float, 4, 4>& start,
                       const qxMatrix<float, 4, 4>& end);
    void ObjectChanged(const qxstring& id, const qxMatrix<float, 4, 4>& placement);

    // Without safety distances, or with an empty list, a pair gets the checker's own. Throws unless both
    // objects were added. A pair that exists in either order gets the new distances and is enabled.
    void AddCollisionPair(const qxstring& firstId, const qxstring& secondId);
    void AddCollisionPair(const qxstring& firstId, const qxstring& secondId,
                          const std::vector<double>& safetyDistances);
    void AddCollisionPair(const qxstring& firstId, const qxstring& secondId,
                          const std::vector<qxTPoint3d<double>>& safetyDistances);
    void AddCollisionPair(const qxstring& firstId, const qxstring& secondId,
                          std::initializer_list<double> safetyDistances) {
        AddCollisionPair(firstId, secondId, std::vector<double>(safetyDistances));
    }
    void AddCollisionPair(const qxstring& firstId, const qxstring& secondId, double safetyDistance);
    // These find a pair only in the order in which it was added. For others, those that set distances or
    // measure throw; the rest do nothing.
    void RemoveCollisionPair(const qxstring& firstId, const qxstring& secondId);
    void EnableCollisionPair(const qxstring& firstId, const qxstring& secondId, bool enable);
    void SetSafetyDistances(const qxstring& firstId, const qxstring& secondId,
                            const std::vector<double>& safetyDistances);
    void SetSafetyDistances(const qxstring& firstId, const qxstring& secondId,
                            const std::vector<qxTPoint3d<double>>& safetyDistances);
    void SetSafetyDistances(const qxstring& firstId, const qxstring& secondId,
                            std::initializer_list<double> safetyDistances) {
        SetSafetyDistances(firstId, secondId, std::vector<double>(safetyDistances));
    }
    // Part bits: 1 cutting part, 2 non-cutting part, 4 arbor, 8 holder. A 0 first clears earlier marks.
    void SetIgnoreObjectParts(const qxstring& firstId, const qxstring& secondId, unsigned int firstParts,
                              unsigned int secondParts);
    void SetIgnoreToolCuttingParts(const qxstring& firstId, const qxstring& secondId, bool ignore);
    // The smallest distance of a pair and where it is.
    const SpatialInformation GetSpatialInformation(const qxstring& firstId, const qxstring& secondId);

    const std::list<std::pair<qxstring, qxstring>>
    RemoveCollisionPairsInvolvingGivenObject(const qxstring& id);
    std::vector<CollisionPairInfo> GetCollisionPairs(const qxstring& id, bool componentLevel) const;
    // For pairs that are made from now on without distances of their own. Cutting parts have none then.
    void SetToolPartSafetyDistances(const qxAutoPointer<ToolPartSafetyDistances>& distances);
    const qxAutoPointer<ToolPartSafetyDistances>& GetToolPartSafetyDistances() const;

    // True when any pair collides or is too close. Pairs that didn't change are reported from memory.
    bool CheckCollision(bool forceStaticChecking) const;
    // Returns the events of one object's pairs instead of calling the handlers.
    std::vector<qxAutoPointer<qxVemoObjectInterferenceEvent>>
    CheckCollisionForObject(const qxstring& id, bool forceStaticChecking);
    // Applies and checks the steps one after another; the answer is that of the last step checked.
    bool SimulateMotion(const std::vector<std::vector<DecoratedMatrix>>& steps,
                        const SimulationTraits& traits, int& lastStep);

    // 0: one; negative: as many as there are processors.
    void SetMaxNumberOfParallelChecks(int count);
    int GetRequiredNumberOfParallelChecks(const std::vector<std::vector<DecoratedMatrix>>* steps) const;
    // The thread, once started, lives as long as the checker.
    void RunCheckOnSeparateThread(bool on);
    bool IsCheckRanOnSeparateThread() const;

    // Handlers are called in the order in which they were registered, and can't be taken back. The latest
    // registration decides whether all of them are told which parts of a tool aren't checked.
    void RegisterNotificationHandler(qxAutoPointer<qxVemoCollisionCheckerNotificationHandler> handler,
                                     bool notifyDisabledComponents);
    bool IsThreadSafeNotificationEnabled() const { return true; }
    void ThreadSafeNotification(bool enable); // only recorded: notification is always safe

private:
    bool CheckCollisionNoSerialization(bool forceStaticChecking) const;

    friend struct qxVemoCollisionCheckerAccess;
    std::unique_ptr<qxVemoCollisionCheckerImpl> mImpl;
};
