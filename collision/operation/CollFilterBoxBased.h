#pragma once
#include "collision/conversion/qxCollToolInfo.h"
#include "collision/operation/CollDistApprox.h"
#include "collision/operation/CollOptMesh.h"

namespace cc {

// The triangles of an obstacle that a primitive may touch, at a placement or along a move, one after the
// other:
//
//     filter.StartMove(primitive, move);
//     for (filter.Begin(); !filter.AtEnd(); filter.MoveNext())
//         if (touches(triangles[filter.GetCurrent()])) return filter.ReportHit(), true;
//
// Where there were hits lately is searched first. A filter serves one thread, and the obstacle outlives it.
class CollFilterBoxBased {
public:
    enum Order {
        FromMiddle, // of the target's box
        Ascending
    };
    CollFilterBoxBased(const CollOptMesh&, Order);

    // They throw for placements that aren't numbers.
    void StartMove(const qxCollPrimitiveGeo&, const qxCollFramePair&);
    void StartMove(const qxPrimitiveVector&, const qxCollFramePair&);
    void StartPosition(const qxCollPrimitiveGeo&, const qxCollFrame&);
    void StartPosition(const qxPrimitiveVector&, const qxCollFrame&);
    // For a part of a move. Triangles that were passed since Begin don't come again. The unit axis may be
    // off by the lag.
    void StartPart(const qxCollPrimitiveGeo&, const qxCollFramePair&, double lag);

    void Begin(); // the triangles found so far come again
    bool AtEnd();
    std::uint32_t GetCurrent(); // this and the next throw at the end
    void MoveNext();
    void ReportHit(); // the current triangle is touched
    void Rewind();    // forgets where hits were

private:
    using Place = CollOptMesh::Place;
    struct Range {
        std::uint32_t low, count;
    };

    template<class Approximation, class Placement, class... Lag>
    void Start(CollTarget, Approximation&, const Placement&, Lag...);
    void SetRanges(const CollOptMesh::Box&);
    bool FindNext();
    bool FindInCubicle(const Place&);
    bool FindInList();
    bool AdvancePlace();
    Place GetPlace() const;

    const CollOptMesh& mObstacle;
    Order mOrder;
    double mCubicleRadius;
    CollDistAppStatPos mStatic;
    CollDistAppDynPos mDynamic;
    const CollDistApproxIf* mApproximation = nullptr;

    std::vector<std::uint32_t> mFound;
    std::size_t mCurrent = 0;   // in these
    std::vector<bool> mIsFound; // by triangle

    std::array<Range, 3> mRanges{};
    bool mMissesGrid = true;
    Place mSteps{}; // along each range
    enum { NotBegun, Running, Over } mWalk = NotBegun;

    Place mPlace{};             // of the list below
    CollOptMesh::Cubicle mList; // the cubicle in work
    std::size_t mListPosition = 0;

    std::vector<Place> mHits; // the newest first
    std::size_t mNextHit = 0;
};

// One filter for each part of a tool, by qxCollToolPartIndex.
class qxCollFilterManager {
public:
    explicit qxCollFilterManager(const CollOptMesh&);
    CollFilterBoxBased& GetFilter(qxCollToolPartIndex part) { return mFilters[part]; }
    void Rewind();

private:
    std::vector<CollFilterBoxBased> mFilters;
};

} // namespace cc
