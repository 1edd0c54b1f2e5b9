/*
 * Searches an obstacle's grid step by step and hands out, one at a time, the triangles whose
 * spheres may come near a target. Start prepares an approximation and narrows the grid to a range
 * of cubicles per axis; AtEnd then pulls in the next triangle through FindNext when the found ones
 * are used up, and GetCurrent and MoveNext rely on it. Found triangles stay in mFound and are
 * marked in mIsFound, so Begin can replay them and no cubicle brings them twice. Before the first
 * Start mMissesGrid is true, and the filter is simply at its end.
 */
#include "collision/operation/CollFilterBoxBased.h"

#include "collision/primitives/BoundingBoxFactory.h"

#include <cmath>
#include <numbers>
#include <utility>

namespace cc {
namespace {

auto GetBox(const qxCollPrimitiveGeo& primitive, const qxCollFrame& frame) {
    return BoundingBoxFactory::CreateStatic(primitive, frame);
}
auto GetBox(const qxCollPrimitiveGeo& primitive, const qxCollFramePair& move, double lag) {
    return BoundingBoxFactory::CreateDynamic(primitive, move, lag);
}

// A NaN or an infinity survives the additions, and opposite infinities give NaN, so one test
// covers all six numbers.
bool IsFinite(const qxCollFrame& frame) {
    const auto sum = frame.origin + frame.axis;
    return std::isfinite(sum.x + sum.y + sum.z);
}
bool IsFinite(const qxCollFramePair& move) {
    return IsFinite(move.start) && IsFinite(move.end);
}

std::vector<const qxCollPrimitiveGeo*> GetPointers(const qxPrimitiveVector& primitives) {
    std::vector<const qxCollPrimitiveGeo*> pointers;
    for (std::size_t i = 0; i < primitives.GetCount(); ++i) pointers.push_back(&primitives.GetPrimitive(i));
    return pointers;
}

// 2, 1, 3, 0, 4 for five of them.
std::uint32_t FromMiddleOut(std::uint32_t step, std::uint32_t count) {
    // An even count works too: four gives 2, 1, 3, 0. Steps below the count reach each index once
    // and never wrap below zero.
    return step % 2 ? count / 2 - (step + 1) / 2 : count / 2 + step / 2;
}

} // namespace

// The radius is half a cubicle's space diagonal, about 0.866 times its size, so that a sphere
// around the centre holds the whole cubicle.
CollFilterBoxBased::CollFilterBoxBased(const CollOptMesh& obstacle, Order order)
    : mObstacle(obstacle), mOrder(order), mCubicleRadius(std::numbers::sqrt3 / 2 * obstacle.GetGrid().size),
      mIsFound(obstacle.GetTriangles().size()) {}

void CollFilterBoxBased::StartMove(const qxCollPrimitiveGeo& primitive, const qxCollFramePair& move) {
    Begin();
    StartPart(primitive, move, 0);
}
void CollFilterBoxBased::StartMove(const qxPrimitiveVector& primitives, const qxCollFramePair& move) {
    Begin();
    Start(GetPointers(primitives), mDynamic, move, 0.0);
}
void CollFilterBoxBased::StartPosition(const qxCollPrimitiveGeo& primitive, const qxCollFrame& frame) {
    const qxCollPrimitiveGeo* const target = &primitive;
    Begin();
    Start({&target, 1}, mStatic, frame);
}
void CollFilterBoxBased::StartPosition(const qxPrimitiveVector& primitives, const qxCollFrame& frame) {
    Begin();
    Start(GetPointers(primitives), mStatic, frame);
}
// Unlike StartMove it doesn't call Begin: mCurrent stays, and Start uses it to tell passed
// triangles from the rest.
void CollFilterBoxBased::StartPart(const qxCollPrimitiveGeo& primitive, const qxCollFramePair& part,
                                   double lag) {
    const qxCollPrimitiveGeo* const target = &primitive;
    Start({&target, 1}, mDynamic, part, lag);
}

template<class Approximation, class Placement, class... Lag>
void CollFilterBoxBased::Start(CollTarget target, Approximation& approximation, const Placement& placement,
                               Lag... lag) {
    // This has to precede SetRanges, since NaN passes through std::clamp and its conversion to an
    // integer is undefined.
    if (!IsFinite(placement)) throw misc::qxException(0, "A tool's placement isn't a number.");
    // Triangles that were found but not passed may matter for the new placement, so they lose
    // their marks. With five found and mCurrent at 3, the last two are dropped and can be found
    // again, while the first three stay marked.
    for (std::size_t i = mCurrent; i < mFound.size(); ++i) mIsFound[mFound[i]] = false;
    mFound.resize(mCurrent);
    mList = {};
    mListPosition = 0;
    approximation.Prepare(target, placement, lag...);
    mApproximation = &approximation;
    CollOptMesh::Box box;
    for (const qxCollPrimitiveGeo* primitive : target) box.Add(GetBox(*primitive, placement, lag...));
    SetRanges(box);
    mNextHit = 0;
}

void CollFilterBoxBased::SetRanges(const CollOptMesh::Box& box) {
    const auto& grid = mObstacle.GetGrid();
    mMissesGrid = false;
    for (int axis = 0; axis < 3; ++axis) {
        const double last = grid.counts[axis] - 1.0;
        // Truncation goes towards zero, so a box that ends less than one cubicle below the grid
        // still counts as reaching it, which costs time but loses nothing. With cubicles of 10 and
        // a grid from 0, a box from 12 to 37 gives 1 and 3, hence three cubicles from 1 on.
        const double low = std::trunc((box.min[axis] - grid.box.min[axis]) / grid.size),
                     high = std::trunc((box.max[axis] - grid.box.min[axis]) / grid.size);
        mMissesGrid |= high < 0 || low > last;
        const auto first = std::uint32_t(std::clamp(low, 0.0, last));
        mRanges[axis] = {first, std::uint32_t(std::clamp(high, double(first), last)) - first + 1};
    }
    mSteps = {};
    mWalk = NotBegun;
}

void CollFilterBoxBased::Begin() {
    mCurrent = 0;
    mNextHit = 0;
}

// Not const, because it searches: at most one triangle is added per call, and a caller who stops
// early saves the rest.
bool CollFilterBoxBased::AtEnd() {
    return mMissesGrid || (mCurrent >= mFound.size() && !FindNext());
}

std::uint32_t CollFilterBoxBased::GetCurrent() {
    if (AtEnd()) throw misc::qxException(0, "Index out of bounds, CollFilterBoxBased::GetCurrent()");
    return mFound[mCurrent];
}

void CollFilterBoxBased::MoveNext() {
    if (AtEnd()) throw misc::qxException(0, "Index out of bounds, CollFilterBoxBased::MoveNext() ");
    ++mCurrent;
}

void CollFilterBoxBased::ReportHit() {
    constexpr std::size_t mostHits = 10;
    if (std::ranges::find(mHits, mPlace) != mHits.end()) return;
    mHits.insert(mHits.begin(), mPlace);
    if (mHits.size() > mostHits) mHits.pop_back();
    // The insertion has shifted the entries that mNextHit counts, so the search leaves the hits
    // and goes on with the walk, which covers their cubicles anyway. Begin or a new Start tries
    // them again.
    mNextHit = mHits.size();
}

void CollFilterBoxBased::Rewind() {
    mHits.clear();
    Begin();
}

// Finishes the open list first, then tries the cubicles of earlier hits, then walks the ranges.
// The walk may come to a hit's cubicle again; mIsFound keeps its triangles from being repeated.
bool CollFilterBoxBased::FindNext() {
    if (FindInList()) return true;
    while (mNextHit < mHits.size()) {
        const Place& place = mHits[mNextHit++];
        const auto isInRange = [&](int axis) {
            // The subtraction is unsigned, so one comparison checks both ends. For a low of 3 and
            // a count of 4, place 2 wraps to a huge number and 7 gives 4; both fail, while 6 gives
            // 3 and passes.
            return place[axis] - mRanges[axis].low < mRanges[axis].count;
        };
        if (isInRange(0) && isInRange(1) && isInRange(2) && FindInCubicle(place)) return true;
    }
    while (AdvancePlace())
        if (FindInCubicle(GetPlace())) return true;
    return false;
}

bool CollFilterBoxBased::FindInCubicle(const Place& place) {
    const auto list = mObstacle.GetCubicle(place);
    if (list.triangles.empty()) return false;
    const auto& grid = mObstacle.GetGrid();
    const CollOptMesh::Point center =
        grid.box.min + CollOptMesh::Point(place[0] + 0.5, place[1] + 0.5, place[2] + 0.5) * grid.size;
    if (!mApproximation->IsWithinDistance(center, mCubicleRadius)) return false;
    mPlace = place;
    mList = list;
    mListPosition = 0;
    return FindInList();
}

bool CollFilterBoxBased::FindInList() {
    while (mListPosition < mList.triangles.size()) {
        // A group is tested only on reaching its first triangle; a search resumed inside it goes
        // straight on. Skipping the last group may carry the position past the end of the list,
        // which the loop condition allows for.
        if (mList.groups && mListPosition % CollOptMesh::GroupSize == 0) {
            const auto& group = mList.groups[mListPosition / CollOptMesh::GroupSize];
            if (!mApproximation->IsWithinDistance(group.center, group.radius)) {
                mListPosition += CollOptMesh::GroupSize;
                continue;
            }
        }
        const std::uint32_t index = mList.triangles[mListPosition++];
        const CTriang& triangle = mObstacle.GetTriangles()[index];
        if (mIsFound[index] || !mApproximation->IsWithinDistance(CollOptMesh::Point(triangle.sphereCenter),
                                                                 triangle.sphereRadius))
            continue;
        mIsFound[index] = true;
        mFound.push_back(index);
        return true;
    }
    return false;
}

bool CollFilterBoxBased::AdvancePlace() {
    if (mWalk == Over) return false;
    // The first call must not step, or the place at steps 0, 0, 0 would be left out.
    if (std::exchange(mWalk, Running) == NotBegun) return true;
    // Counts like an odometer with the last axis fastest: counts of 2, 1, 3 give 000, 001, 002,
    // 100, 101, 102. After that the steps are back at zero, and only Over keeps a further call
    // from starting again.
    for (int axis = 2; axis >= 0; --axis) {
        if (++mSteps[axis] < mRanges[axis].count) return true;
        mSteps[axis] = 0;
    }
    mWalk = Over;
    return false;
}

auto CollFilterBoxBased::GetPlace() const -> Place {
    Place place;
    for (int axis = 0; axis < 3; ++axis) {
        const Range& range = mRanges[axis];
        place[axis] =
            range.low + (mOrder == Ascending ? mSteps[axis] : FromMiddleOut(mSteps[axis], range.count));
    }
    return place;
}

qxCollFilterManager::qxCollFilterManager(const CollOptMesh& obstacle) {
    mFilters.reserve(qxCollToolPartCount);
    for (unsigned part = 0; part < qxCollToolPartCount; ++part)
        mFilters.emplace_back(obstacle, part == qxHolder ? CollFilterBoxBased::Ascending
                                                         : CollFilterBoxBased::FromMiddle);
}

void qxCollFilterManager::Rewind() {
    for (CollFilterBoxBased& filter : mFilters) filter.Rewind();
}

} // namespace cc
