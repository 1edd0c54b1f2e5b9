/*
 * Pushes a tool along a vector until the contacts it meets have ended, and finds the point of the
 * last one. RetractTool hands the primitives of the active parts, from the tip on, to
 * RetractPrimitive, which walks the triangles that the part's filter offers and asks FindExit how
 * far to go. All share one frame and one record of the last contact, so each primitive starts
 * where the one before left off.
 */
#include "collision/operation/qxRetractContext.h"

#include "collision/contact/Bewegung.h"
#include "collision/contact/Dreieck.h"
#include "collision/contact/Slice.h"
#include "collision/primitives/SolverShape.h"
#include "collision/primitives/VisitPrimitive.h"
#include "geometry/core/qxcadcamException.h"

#include <cmath>
#include <numbers>

namespace cc {
namespace {

using Point = qxCollFrame::Point;
constexpr double Negligible = 1e-12;

qxCollFrame MoveFrame(qxCollFrame frame, const Point& way) {
    frame.origin += way;
    return frame;
}

// How far the primitive has to go until the contact that it is in has ended. A way of the reach ends any.
template<class Check>
double FindExit(qxCollPrimitiveGeo& primitive, const qxCollFrame& frame, const Point& vector, double reach,
                const Check& check) {
    // A length: entry is a share of the move and is scaled by the reach. A contact that begins
    // later is not one the primitive is in, and gives 0.
    constexpr double atOnce = 1e-6;
    const double length = vector.Length();
    if (length == 0) throw cadcam::qxcadcamException(2189);
    // In multiples of the vector. A reach of 10 and a vector of length 2 give 5.05; an exit at 0.4
    // of that move returns 2.02.
    const double most = reach * 1.01 / length;
    primitive.SetMovement({frame, MoveFrame(frame, vector * most)});
    const qxCheckRes contact = check();
    return contact.collides && contact.entry * reach <= atOnce ? contact.exit * most : 0;
}

} // namespace

double qxRetractContext::RetractTool(qxCollFrame& frame, const Point& vector) {
    Contact last;
    return RetractTool(frame, vector, last);
}

double qxRetractContext::RetractToolWithWitness(qxCollFrame& frame, const Point& vector, Point& witness) {
    Contact last;
    const double total = RetractTool(frame, vector, last);
    witness = {};
    if (total > Negligible && last.primitive) {
        // Only mesh contacts are recorded without a triangle. Frame and tool have already moved
        // when this throws.
        if (!last.triangle) throw CollCoreException(0, "not implemented for this geo");
        witness = GetWitnessPoint(*last.primitive, frame, *last.triangle);
    }
    return total;
}

double qxRetractContext::RetractTool(qxCollFrame& frame, const Point& vector, Contact& last) {
    double total = 0;
    for (const auto index : qxPartsFromTip) {
        qxCollToolPart& part = mTool.GetPart(index);
        if (!part.isActive) continue;
        for (qxPrimitiveVector& list : part.lists)
            for (std::size_t i = 0; i < list.GetCount(); ++i)
                total +=
                    RetractPrimitive(list.GetPrimitive(i), mFilters.GetFilter(index), frame, vector, last);
    }
    // Each primitive was last placed while the frame was still advancing, so all are brought to
    // the final one.
    mTool.SetPosition(frame);
    return total;
}

double qxRetractContext::RetractPrimitive(qxCollPrimitiveGeo& primitive, CollFilterBoxBased& filter,
                                          qxCollFrame& frame, const Point& vector, Contact& last) {
    double total = 0;
    const auto move = [&](double distance, const CTriang* triangle) {
        // Steps this small neither count nor replace the last contact.
        if (distance <= Negligible) return;
        frame.origin += vector * distance;
        total += distance;
        last = {&primitive, triangle};
    };
    if (qxCollMesh* const mesh = GetMeshPrimitive(primitive)) {
        const auto& box = mObstacle.GetMeshBox();
        // A mesh is checked against the whole obstacle at once, so the reach spans its box instead
        // of one triangle.
        const double reach = ((box.min + box.max) / 2 - frame.origin).Length() + box.GetSize().Length() / 2 +
                             primitive.GetBoundingRadius();
        move(FindExit(primitive, frame, vector, reach, [mesh] { return mesh->CheckMain(); }), nullptr);
        return total;
    }

    // After a longer step, other triangles may be near.
    const double longStep = std::numbers::sqrt3 / 2 * mObstacle.GetGrid().size * 0.05;
    const auto start = [&] {
        primitive.SetPosition(frame);
        filter.StartPosition(primitive, frame);
    };
    start();
    while (!filter.AtEnd()) {
        const CTriang& triangle = mObstacle.GetTriangles()[filter.GetCurrent()];
        double distance = 0;
        if (primitive.TestTriangle(triangle).collides) {
            filter.ReportHit();
            const double reach = (Point(triangle.sphereCenter) - frame.origin).Length() +
                                 triangle.sphereRadius + primitive.GetBoundingRadius();
            distance =
                FindExit(primitive, frame, vector, reach, [&] { return primitive.TestTriangle(triangle); });
            move(distance, &triangle);
            // FindExit leaves the primitive with a movement, even if it returns 0. The next
            // triangle needs it at rest in the current frame.
            primitive.SetPosition(frame);
        }
        // The distance is scaled to a length first. With a grid size of 10 the limit is about
        // 0.433; beyond it the candidates are gathered again from the new placement.
        if (distance * vector.Length() > longStep)
            start();
        else
            filter.MoveNext();
    }
    return total;
}

Point GetWitnessPoint(const qxCollPrimitiveGeo& primitive, const qxCollFrame& frame,
                      const collTri& triangle) {
    Point witness;
    VisitPrimitive(
        primitive,
        [&](const qxCollSolid& solid) {
            const SolverShape shape = solid.MakeShape();
            const Point base = frame.origin + solid.GetShapeZ() * frame.axis;
            const prof::Vec3 axis = ToVec3(frame.axis);
            // Only the start of this move along the axis is used, at 0, where the solid stands in
            // its frame.
            const prof::Bewegung upwards(ToVec3(base), axis, ToVec3(base + frame.axis), axis);
            prof::Dreieck obstacle(ToVec3(triangle[0]), ToVec3(triangle[1]), ToVec3(triangle[2]));
            prof::Vec3 nearest;
            if (shape.GetSlice())
                prof::SliceWitnessAt(upwards, 0, *shape.GetSlice(), obstacle, nearest);
            else
                prof::ProfileWitnessAt(upwards, 0, shape.GetProfile(), obstacle, nearest);
            witness = {nearest.x, nearest.y, nearest.z};
        },
        [](const qxCollPrimitiveGeo&) { throw CollCoreException(0, "not implemented for this geo"); });
    return witness;
}

} // namespace cc
