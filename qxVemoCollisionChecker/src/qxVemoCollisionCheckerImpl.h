/*
 * Holds what a checker knows and declares the steps that work on it; qxVemoCollisionChecker calls
 * these after logging and testing the arguments. Objects are found by index and pairs by a key,
 * while the records that a check walks lie in vectors and are named by their number. Settings,
 * objects and pairs are put in place first, moves then change the placements, and a check
 * evaluates the pairs and gives its results to a report function. Handlers are called during that
 * walk and may add pairs, which is why runs over pairs work with numbers and not with references.
 */
#pragma once
#include "collision/operation/CollOptMesh.h"
#include "collision/solid/qxCollSolidObjectFactory.h"
#include "qxVemoCollisionChecker/include/qxVemoCollisionChecker.h"
#include "qxVemoCollisionChecker/src/CheckTeam.h"
#include "qxVemoCollisionChecker/src/qxColToolCreationMethod.h"
#include "qxVemoCollisionChecker/src/qxCollisionCheckerPersistentThread.h"
#include "qxVemoCollisionChecker/src/qxVemoCollCheckingSessionSerializer.h"
#include "qxVemoCollisionChecker/src/qxVemoRecords.h"

#include <array>
#include <deque>
#include <functional>
#include <mutex>
#include <ranges>

// The state of a checker and the operations on it. Objects and pairs are pointed to from each other, so the
// tables that hold them never move their entries.
//
// ObjectRegistry.cpp has the operations on objects, PairRegistry.cpp those on pairs and PairCheckers.cpp the
// making of what tests a pair. CheckRun.cpp walks the pairs and reports; for each, PairEvaluation.cpp finds
// the result, with qxColDynamicChecks.cpp for sweeps.
class qxVemoCollisionCheckerImpl {
public:
    using Matrix = qxMatrix<float, 4, 4>;
    using Distances = qxVemoCollisionPairEntry::Distances;
    using ObjectPtr = qxVemoObjectRecord::ObjectPtr;
    using CheckerPtr = qxVemoCollisionPairEntry::CheckerPtr;
    using DepthCheckers = qxVemoCollisionPairEntry::DepthCheckers;
    using Kinds = std::vector<std::uint8_t>;
    using PairIndices = std::vector<std::size_t>; // of their records
    using Report = std::function<void(const qxVemoPairResult&)>;
    using Step = std::vector<qxVemoCollisionChecker::DecoratedMatrix>;

    // The checker's constructor picks AlongMotion when dynamic checking is allowed but not on. Its
    // SetDynamicCollisionEnabled only moves between Static and Dynamic.
    enum CheckMode : std::uint8_t { Static = 0, AlongMotion = 1, Dynamic = 2 };

    qxVemoCollisionCheckerImpl();

    void Reset();

    // settings
    void SetCheckMode(std::uint8_t);
    void SetDefaultSafetyDistances(const Distances&);

    // objects
    qxVemoIndex FindIndex(const qxstring& id); // a new id is registered
    std::pair<qxVemoIndex, qxVemoIndex> FindIndices(const qxstring& firstId, const qxstring& secondId);
    qxstring GetComponentId(qxVemoIndex) const;
    // Null for an index without an object. An id can have an index long before anything is added
    // under it, so test the result before use.
    qxVemoObjectRecord* FindRecord(qxVemoIndex);
    void CheckDepthThresholds(const std::set<double>&) const; // throws when they are below the tolerance
    // toolTolerance belongs to this tool and is separate from the field tolerance. The thresholds
    // and the last flag come from the call or, where the caller gave none, from the checker's
    // settings.
    void AddTool(const qxstring& id, const qxAutoPointer<const qxTool>&, double toolTolerance,
                 const std::set<double>& thresholds, bool splitIntoComponents);
    void AddToolObject(qxVemoIndex, const qxAutoPointer<const qxTool>&, double toolTolerance,
                       bool componentsChecking, const std::set<double>& thresholds, Kinds* missingParts);
    void AddShapeObject(qxVemoIndex, const qxAutoPointer<qx3dShape<double>>&);
    void AddMeshObject(qxVemoIndex, const qxAutoPointer<qxTMesh<float>>&);
    bool RemoveRecord(qxVemoIndex);
    void EnableObject(qxVemoIndex, bool enabled);
    // The placement is the one at the end of the move and comes before the start. An empty start
    // means that no motion was given, only a new position.
    void ObjectChanged(qxVemoIndex, const Matrix& placement, std::optional<Matrix> start);
    void NotifyComponentsCheckingDisabled(qxVemoIndex, const Kinds& missingParts);
    static bool IsSplitTool(const qxVemoObjectRecord&);
    static bool IsPlaceholder(const qxVemoObjectRecord&);

    // pairs
    qxVemoCollisionPairEntry* FindPair(qxVemoPairKey);
    // An empty optional means that the caller gave no distances, which is not the same as a list
    // with no entries.
    bool AddPair(qxVemoIndex first, qxVemoIndex second, const std::optional<Distances>&);
    bool RemovePair(qxVemoIndex first, qxVemoIndex second);
    void RemovePairEntry(qxVemoCollisionPairEntry&);
    // Gives back the ids of the pairs, which the public method hands to its caller as they are.
    std::list<std::pair<qxstring, qxstring>> RemovePairsOf(qxVemoIndex);
    bool EnablePair(qxVemoIndex first, qxVemoIndex second, bool enable);
    std::vector<qxVemoCollisionChecker::CollisionPairInfo> GetPairs(qxVemoIndex, bool componentLevel);
    void SetSafetyDistances(qxVemoIndex first, qxVemoIndex second, const Distances&);
    void SetIgnoreObjectParts(qxVemoIndex first, qxVemoIndex second, std::uint32_t firstParts,
                              std::uint32_t secondParts);
    Distances GetDefaultSafetyDistances(qxVemoPairKey) const;

    // checks
    bool Check(bool forceStatic);
    std::vector<qxAutoPointer<qxVemoObjectInterferenceEvent>> CheckObject(qxVemoIndex, bool forceStatic);
    // The last argument is an output that comes straight from the caller's variable.
    bool SimulateMotion(const std::vector<Step>&, const qxVemoCollisionChecker::SimulationTraits&, int& last);
    int GetRequiredNumberOfParallelChecks(const std::vector<Step>*) const;
    qxVemoCollisionChecker::SpatialInformation GetSpatialInformation(qxVemoIndex first, qxVemoIndex second);
    std::int32_t GetTeamSize() const;

    // The order of the fields is the reverse of the order in which they have to go.
    std::unique_ptr<qxCollisionCheckerPersistentThread> worker;
    CheckTeam team;
    // A checker starts with a single thread. SetMaxNumberOfParallelChecks gives the first two the
    // same value, at least 1.
    std::int32_t maxParallelChecks = 1, teamSize = 1, chunkSize = 1;
    std::uint8_t checkMode = Static;
    double tolerance = 0;
    bool componentsChecking = false;
    // The set keeps the thresholds in ascending order and without duplicates: 10, 2, 3, 2 is held
    // as 2, 3, 10.
    std::set<double> depthThresholds;
    Distances defaultSafetyDistances;
    // A kind without an entry counts as distance 0 when the distances are reported.
    // SetToolPartSafetyDistances replaces the table as a whole.
    std::unordered_map<std::uint8_t, qxTPoint3d<double>> toolPartDistances; // by kind
    // The constructor stores a lambda that holds this, so the object must stay at its address: a
    // copied or moved one would still look up names in the old one.
    std::function<qxstring(unsigned)> indexName;
    solid::qxCollSolidObjectFactory solidFactory;
    // The constructor fills only the slot at index 3; the first three stay null.
    std::array<std::unique_ptr<col::core::qxColToolCreationMethod>, 4> toolMethods; // only the last is used
    std::mutex obstaclesMutex;
    cc::CollOptMeshCache preparedObstacles{1000};
    // A std::unordered_map keeps its entries in place when it grows, and erasing one leaves
    // pointers to the others valid. A container that stores entries in one block would break the
    // links between objects and pairs. Iterators do not survive growth, so keep pointers and not
    // iterators.
    std::unordered_map<qxVemoIndex, qxVemoObjectRecord> objects;
    std::unordered_map<qxVemoPairKey, qxVemoCollisionPairEntry> pairs;
    // Unlike the two maps, a vector moves its entries when it grows, so a reference into it must
    // not be kept across a call to a handler. GetAllPairs takes the size once: with three records
    // it gives 0, 1, 2, and a fourth one added during the walk is not visited.
    std::vector<qxVemoCollisionPairRecord> pairRecords; // handlers add others while a check walks them
    std::vector<qxVemoPairState> pairStates;            // theirs
    // GetAllPairs counts up to the size of pairRecords and does not leave out the numbers in this
    // set, so a walk has to recognise free records by itself.
    std::set<std::size_t> freePairRecords;
    std::unordered_map<qxstring, qxVemoIndex> ids;
    // The reverse of ids. The two must change together, or an index that is in use loses its name
    // and the lookup in indexName throws.
    std::unordered_map<qxVemoIndex, qxstring> names;
    std::uint32_t nextObjectNumber = 0;
    std::vector<qxAutoPointer<qxVemoCollisionCheckerNotificationHandler>> handlers;
    // dynamicAllowed limits what SetDynamicCollisionEnabled can reach. dynamicOn keeps the
    // constructor's argument and does not follow that call; the mode in force is checkMode.
    bool dynamicAllowed = false, dynamicOn = false;
    bool movesWereChecked = false; // and none came since
    std::uint64_t moveCount = 0, checkedMoves = 0;
    bool notifyDisabledComponents = false;
    // Made on the first request and then filled anew for each one, so that the getter can return a
    // reference.
    qxAutoPointer<qxVemoCollisionChecker::ToolPartSafetyDistances> reportedPartDistances;
    // Null when the session is not logged. As the last field it would go first, which fits the
    // rule above, and the checker's destructor also resets it by hand.
    std::unique_ptr<qxVemoCollCheckingSessionSerializer> recorder;

private:
    enum class Outcome { None, Proximity, Collision };
    using Evaluator = bool (*)(const col::core::qxColChecker&);

    // objects
    void AddWholeTool(qxVemoIndex, const col::core::qxColToolRequest&, const std::set<double>& thresholds,
                      Kinds* missingParts);
    void AddToolComponent(qxVemoIndex, const col::core::qxColToolRequest&, const std::set<double>& thresholds,
                          Kinds* missingParts);
    // Takes the request by value, so it can change its copy without the caller noticing.
    void BuildToolRecord(qxVemoIndex, col::core::qxColToolRequest, const std::set<double>& thresholds);
    ObjectPtr CreateToolObject(const col::core::qxColToolRequest&);
    ObjectPtr CreateMeshObject(const qxTMesh<float>&);
    void AddSolid(qxVemoIndex, const qxVemoSource&, const ObjectPtr&);
    void InsertRecord(qxVemoObjectRecord&&);
    void StorePlaceholder(qxVemoIndex, const qxVemoSource&);
    void ReplaceByPlaceholder(qxVemoIndex, const qxVemoSource&);
    void RebuildPairsOf(qxVemoIndex);
    void SetObjectEnabled(qxVemoObjectRecord&, bool enabled);
    void EndMove(qxVemoObjectRecord&);
    void ApplyPlacement(qxVemoObjectRecord&, const Matrix& placement, std::optional<Matrix>& start);

    // pairs
    void AddSplitParent(qxVemoPairKey, const std::optional<Distances>&);
    void ExpandPairKeys(const qxVemoObjectRecord&, const qxVemoObjectRecord&,
                        const std::optional<Distances>&);
    void CreateOrUpdatePairEntry(qxVemoPairKey, const std::optional<Distances>&);
    void InitPairEntry(qxVemoCollisionPairEntry&, const Distances&);
    // The entry is moved into the table, so the caller's own is used up afterwards. Go on with the
    // returned pointer.
    qxVemoCollisionPairEntry* InsertPairEntry(qxVemoCollisionPairEntry&&);
    void SetThresholds(qxVemoCollisionPairEntry&, const Distances&);
    qxVemoCollisionPairEntry* FindGroup(qxVemoPairKey partKey);
    void JoinOlderPartPairs(qxVemoCollisionPairEntry& group);
    void ApplySafetyDistances(qxVemoCollisionPairEntry&, const Distances&);
    void SetPairActive(qxVemoCollisionPairEntry&, bool active);
    void ForgetResult(const qxVemoCollisionPairEntry&);
    void ForgetResultsOf(const qxVemoObjectRecord&);
    void IgnoreParts(qxVemoCollisionPairEntry&, const qxVemoIgnoredParts&);
    static void MarkIgnoredParts(const qxVemoCollisionPairEntry&);
    void FreePairRecord(std::size_t);

    // checker objects
    static CheckerPtr MakeCheckerObject(const ObjectPtr& first, const ObjectPtr& second);
    // Each record comes with the collision object to use from it, because which object of a record
    // applies depends on the depth; see GetCollisionObjectAt.
    CheckerPtr MakePairChecker(const qxVemoObjectRecord&, const ObjectPtr&, const qxVemoObjectRecord&,
                               const ObjectPtr&, double depth, std::optional<double> depthTolerance,
                               bool dynamicEntries);
    void MakeDepthCheckers(qxVemoCollisionPairEntry&);
    DepthCheckers MakeDepthCheckers(const qxVemoObjectRecord& ofThresholds, const qxVemoObjectRecord& other,
                                    bool swap, bool dynamicEntries);
    static ObjectPtr GetCollisionObjectAt(const qxVemoObjectRecord&, double depth);
    static ObjectPtr GetCollisionObjectOrBase(const qxVemoObjectRecord&, double depth);

    // dynamic checks, all in one file
    void AddDynamicEntry(col::core::qxColChecker&, const qxVemoObjectRecord&, const qxVemoObjectRecord&,
                         double depth, std::optional<double> depthTolerance);
    // The depth tolerance is a plain number here but optional in AddDynamicEntry, so an empty one
    // has to be settled before this call.
    col::core::qxColDynamicEntry MakeDynamicChecker(const qxVemoObjectRecord& first,
                                                    const qxVemoObjectRecord& second, double depth,
                                                    double depthTolerance);
    const qxAutoPointer<qxTMesh<double>>& GetObstacle(const qxVemoObjectRecord&);
    static bool TestDynamic(const col::core::qxColChecker&);

    // evaluation of one pair; different threads evaluate different pairs at the same time
    void CheckPair(std::size_t index, std::uint8_t mode);
    // The evaluator is a plain function pointer, which TestStatic and TestDynamic fit because they
    // are static. Being static itself, this works on the pair and checker it is given and has no
    // access to the fields that the threads share.
    static Outcome EvaluateThresholds(qxVemoCollisionPairEntry&, col::core::qxColChecker&, Evaluator);
    static void SetZoneDistances(const qxVemoCollisionPairEntry&, col::core::qxColChecker&,
                                 std::int32_t zone);
    static bool TestStatic(const col::core::qxColChecker&);
    static void MakeMotionChecker(qxVemoCollisionPairEntry&);
    static Outcome TestAlongMotion(qxVemoCollisionPairEntry&);
    static Outcome TestSwept(qxVemoCollisionPairEntry&);
    static bool TestComponentAlongMotion(const qxVemoCollisionPairEntry&, const col::core::qxColChecker&);
    static qxVemoMargins ComputeMargins(const qxVemoCollisionPairEntry&, const qxVemoObjectRecord&,
                                        const DepthCheckers&, std::uint8_t mode);

    // runs over many pairs
    auto GetAllPairs() const { return std::views::iota(std::size_t(0), pairRecords.size()); }
    // Returns a list of its own, so pairs that a handler adds during the walk do not disturb it.
    PairIndices CollectObjectPairs(qxVemoIndex);
    // A template so that it takes both the range from GetAllPairs and a list from
    // CollectObjectPairs, without first copying the range into a vector.
    template<class Indices> void CheckPairs(const Indices&, const Report&);
    bool IsNearAndChanged(std::size_t index);
    void ReportCachedResult(std::size_t index, const Report&) const;
    void CheckAllMoves(bool& anyResult);
    void RunParallel(const PairIndices& workList);
    void RunTask(const std::function<void()>&); // on the worker thread when there is one
    void ApplyStepPlacements(const Step&);
    // anyResult comes by reference and is meant to be set when results are reported, so the
    // caller's variable has to live as long as the returned function is used.
    Report MakeHandlerReport(bool& anyResult);
    void NotifyHandlers(const std::function<void(qxVemoCollisionCheckerNotificationHandler&)>&);
    void SizeTeam();
    std::pair<qxVemoCollisionEvent, unsigned int> MakeCollisionEvent(const qxVemoPairResult&) const;
    qxVemoProximityEvent MakeProximityEvent(const qxVemoPairResult&) const;
};
