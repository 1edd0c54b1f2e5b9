#pragma once
#include "qxVemoCollisionChecker/src/qxColChecker.h"

#include <map>
#include <set>
#include <unordered_map>
#include <variant>

struct qxVemoCollisionPairEntry;

// Bits 0 to 27 number the object, bits 28 to 31 tell its part: 0 the whole object, 1 to 4 a part of a tool.
using qxVemoIndex = std::uint32_t;
// The first object's index above the second one's.
using qxVemoPairKey = std::uint64_t;

constexpr int qxKindShift = 28;
constexpr qxVemoIndex qxObjectBits = (qxVemoIndex(1) << qxKindShift) - 1;

constexpr qxVemoIndex ComponentOf(qxVemoIndex object, std::uint32_t kind) {
    return object | kind << qxKindShift;
}
constexpr std::uint32_t KindOf(qxVemoIndex index) {
    return index >> qxKindShift;
}
constexpr qxVemoIndex ObjectOf(qxVemoIndex index) {
    return index & qxObjectBits;
}
constexpr qxVemoPairKey MakePairKey(qxVemoIndex first, qxVemoIndex second) {
    return qxVemoPairKey(first) << 32 | second;
}
constexpr qxVemoIndex FirstOf(qxVemoPairKey key) {
    return qxVemoIndex(key >> 32);
}
constexpr qxVemoIndex SecondOf(qxVemoPairKey key) {
    return qxVemoIndex(key);
}
constexpr qxVemoPairKey ReverseOf(qxVemoPairKey key) {
    return MakePairKey(SecondOf(key), FirstOf(key));
}
constexpr qxVemoPairKey WholeKeyOf(qxVemoPairKey key) {
    return MakePairKey(ObjectOf(FirstOf(key)), ObjectOf(SecondOf(key)));
}

struct qxVemoToolSource {
    qxAutoPointer<const qxTool> tool;
    std::uint8_t selector = 0; // 0 the whole tool, 1 to 4 the part that the record stands for
};
using qxVemoSource =
    std::variant<qxVemoToolSource, qxAutoPointer<qxTMesh<float>>, qxAutoPointer<qx3dShape<double>>>;

struct qxVemoObjectRecord {
    using ObjectPtr = std::shared_ptr<col::core::qxColObject>;

    qxVemoIndex index = 0;
    qxVemoSource source;
    std::unordered_map<double, ObjectPtr> objects;         // by depth
    ObjectPtr base;                                        // the one that the checks move and test
    mutable qxAutoPointer<qxTMesh<double>> obstacle;       // what sweeps meet, once a pair needed it
    std::optional<qxMatrix<float, 4, 4>> waitingPlacement; // the latest, while there is no base to place
    bool enabled = true;
    double tolerance = 0;
    std::set<double> depthThresholds;
    double vanishingDepth = 0; // the first at which nothing is left of the tool; 0 for none
    std::vector<qxVemoObjectRecord*> components;
    std::vector<qxVemoCollisionPairEntry*> pairs; // a pair with itself stands here twice
    std::vector<std::size_t> pairRecords;         // theirs, as a move has no time to look at each pair
    bool composite = false;                       // has no collision objects of its own

    bool IsTool() const { return source.index() == 0; }
    bool HasSource() const;
};

struct qxVemoMargins {
    double left = 0, right = 0;
};
struct qxVemoCollisionData {
    qxVemoMargins first, second;
    bool firstIsTool = false;
};
struct qxVemoProximityData {
    qxTPoint3d<double> threshold;
    std::int32_t zone = 0;
};
struct qxVemoPairResult {
    qxVemoIndex first = 0, second = 0;
    std::variant<qxVemoCollisionData, qxVemoProximityData> data;
};

// What the check runs walk: one for each watched pair, or a free place for the next. There are thousands, so
// what a run looks at first lies side by side: here the boxes, and before them the states, which are kept
// apart.
struct qxVemoCollisionPairRecord {
    qxVemoCollisionPairEntry* entry = nullptr;
    const qxVemoObjectRecord *first = nullptr, *second = nullptr; // and their margins, as in the entry
    qxTPoint3d<double> boxMargins;
    qxVemoPairResult result; // while the state says that there is one
};
// Off are free places and pairs that aren't active; a run passes over them and those without a result.
enum class qxVemoPairState : std::uint8_t { Off, NoResult, HasResult, NeedsCheck };

// qxToolPartFlags, for each object of a pair.
struct qxVemoIgnoredParts {
    std::uint32_t first = 0, second = 0;
};

struct qxVemoCollisionPairEntry {
    using CheckerPtr = std::shared_ptr<col::core::qxColChecker>;
    using DepthCheckers = std::map<double, CheckerPtr>;
    using Distances = std::vector<qxTPoint3d<double>>;

    qxVemoPairKey key = 0;
    CheckerPtr checker;
    double baseDistance = 0;
    Distances thresholds, givenThresholds; // the same, from the widest to the narrowest and as given
    bool areNested = true;                 // no narrower threshold reaches beyond a wider one on any axis
    std::int32_t zone = 0;                 // where the next search among the thresholds starts
    qxTPoint3d<double> boxMargins;
    std::unordered_map<double, CheckerPtr> checkersByTolerance;
    DepthCheckers firstDepthCheckers, secondDepthCheckers;
    bool hasDepthCheckers = false; // they are made for the first collision, which most pairs never have
    qxVemoIgnoredParts ignoredParts;
    bool dynamicCapable = false, staticOnly = false, active = true;
    std::uint64_t followedMoves = 0; // up to this number, and the host knows what they met
    qxVemoObjectRecord *first = nullptr, *second = nullptr;
    std::vector<qxVemoCollisionPairEntry*> partPairs; // of a split parent
    std::int64_t recordIndex = -1;
    // Only groups the pairs of a tool's parts, or waits for an object that is missing.
    bool split = false;
    std::optional<Distances> splitDistances; // what it was given, for the pairs that follow
    CheckerPtr motionChecker;                // with objects of its own, made when a move has to be sampled
};
