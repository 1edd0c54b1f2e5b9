/*
 * Moves the convex leaves of an object along a straight line and gathers where they touch other
 * objects or the scene. BeginCast empties mCast, the leaves are collected with their placement,
 * and the kernel reports contacts to OnCastResponse, which merges them into mCast through
 * AddContactInterval. IsCastDone is asked before each kernel cast. The caller's results are
 * written last, so an exception leaves them as they were. All casts of a scene share mCast, so two
 * must not run at once.
 */
#include "collision/solid/qxCollSolidScene.h"

#include "collision/solid/qxSolidAdaptersException.h"
#include "kernel/DtShapes.h"

#include <algorithm>
#include <cmath>

namespace solid {
namespace {

// The shape is borrowed from the leaf, while the placement is a copy taken at construction.
struct CastShape {
    explicit CastShape(const ObjectPtr& leaf) : shape(AsSolid(leaf).GetShapeHandle()->Get()) {
        DT_GetMatrixf(AsSolid(leaf).GetKernelObject(), matrix);
    }
    DT_Shape* shape;
    float matrix[16];
};

std::vector<CastShape> CollectCastShapes(const ObjectPtr& moving) {
    std::vector<CastShape> shapes;
    for (const ObjectPtr& leaf : CollectLeaves(moving)) {
        shapes.emplace_back(leaf);
        // Checked for all leaves before the first kernel cast, so a group with one unsuitable leaf
        // gives no partial result.
        if (shapes.back().shape->GetType() != DT_Shape::Convex)
            throw qxSolidAdaptersException(qxSolidAdaptersException::NotConvex);
    }
    return shapes;
}

} // namespace

qxCollSolidScene::~qxCollSolidScene() {
    // The list has one entry for each AddObject call, so an object added twice is also taken out
    // twice.
    for (const ObjectPtr& object : mObjects) DT_RemoveObject(mScene, AsSolid(object).GetKernelObject());
    DT_DestroyScene(mScene);
}

void qxCollSolidScene::AddObject(const ObjectPtr& object) {
    // Fetched before the list grows, so that a failure here leaves the scene unchanged.
    DT_Object* kernelObject = AsSolid(object).GetKernelObject();
    mObjects.push_back(object);
    DT_AddObject(mScene, kernelObject);
}

void qxCollSolidScene::RemoveObject(const ObjectPtr& object) {
    const ObjectPtr removed = object; // the argument may be an entry of the list
    const auto count = mObjects.remove_if([&](const ObjectPtr& entry) { return entry == removed; });
    if (!count) throw misc::qxException(0, "The object is not in the scene");
    for (std::size_t i = 0; i < count; ++i) DT_RemoveObject(mScene, AsSolid(removed).GetKernelObject());
}

std::uint32_t qxCollSolidScene::CastAgainstObjects(const ObjectPtr& moving, const ObjectPtr& other,
                                                   const Point& source, const Point& target,
                                                   Results& results) {
    BeginCast(results);
    const std::list<ObjectPtr> others = CollectLeaves(other);
    const std::vector<CastShape> shapes = CollectCastShapes(moving);
    std::uint32_t count = 0;
    for (const ObjectPtr& leaf : others)
        for (const CastShape& cast : shapes) {
            // This leaves the inner loop only. The outer one runs on, but stops here again for
            // each leaf without casting.
            if (IsCastDone()) break;
            count += DT_ObjectShapeCast(AsSolid(leaf).GetKernelObject(), cast.shape, cast.matrix,
                                        source.Data(), target.Data(), OnCastResponse, this);
        }
    results = mCast;
    return count;
}

std::uint32_t qxCollSolidScene::CastAgainstScene(const ObjectPtr& moving, const Point& source,
                                                 const Point& target, Results& results) {
    BeginCast(results);
    std::uint32_t count = 0;
    for (const CastShape& cast : CollectCastShapes(moving)) {
        if (IsCastDone()) break;
        count +=
            DT_ShapeCast(mScene, cast.shape, cast.matrix, source.Data(), target.Data(), OnCastResponse, this);
    }
    results = mCast;
    return count;
}

void qxCollSolidScene::BeginCast(const Results& results) {
    // FirstContact is the highest valid kind, so one comparison rejects everything beyond it.
    if (results.kind > Results::FirstContact) throw misc::qxException(0, "Invalid Type in qxCollCastResults");
    mCast = {{}, results.kind};
}

bool qxCollSolidScene::IsCastDone() const {
    constexpr double tolerance = 1e-12;
    const std::vector<double>& b = mCast.boundaries;
    if (mCast.kind == Results::FirstContact) return !b.empty();
    // Boundaries are fractions of the motion. Only a single interval from 0 to 1 counts as full
    // cover; 0, 0.4, 0.4, 1 does not.
    return b.size() == 2 && std::abs(b[0]) <= tolerance && std::abs(b[1] - 1) <= tolerance;
}

// What it returns ends the kernel's cast unless it is zero.
int qxCollSolidScene::OnCastResponse(void* scene, void*, std::uint32_t, double lower, double upper) {
    Results& cast = static_cast<qxCollSolidScene*>(scene)->mCast;
    AddContactInterval(cast.boundaries, lower, upper);
    if (cast.kind > Results::FirstContact) throw misc::qxException(0, "Unknown collision type");
    return int(cast.kind);
}

void AddContactInterval(std::vector<double>& boundaries, double lower, double upper) {
    if (lower > upper) throw misc::qxException(0, "lower boundary must be smaller than upper boundary");
    if (!std::is_sorted(boundaries.begin(), boundaries.end()))
        throw misc::qxException(0, "Internal Error in qxCollCastResults");
    // With 0.1, 0.3, 0.5, 0.7 given, the interval 0.2 to 0.6 has one boundary before its start and
    // three before its end. Both counts are odd, so both ends lie inside, 0.3 and 0.5 are erased,
    // and 0.1, 0.7 remain.
    const auto begin = boundaries.begin(), first = std::lower_bound(begin, boundaries.end(), lower),
               last = std::lower_bound(first, boundaries.end(), upper);
    // Behind an odd number of boundaries lies the inside of an interval.
    const bool startsInside = (first - begin) % 2, endsInside = (last - begin) % 2;
    auto position = boundaries.erase(first, last);
    // The upper end goes in first, and the lower one is then put in front of it, which keeps the
    // list sorted.
    if (!endsInside) position = boundaries.insert(position, upper);
    if (!startsInside) boundaries.insert(position, lower);
}

} // namespace solid
