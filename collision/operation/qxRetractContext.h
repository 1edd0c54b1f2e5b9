#pragma once
#include "collision/operation/qxCheckCollTool.h"

namespace cc {

// Moves a tool along a vector until nothing of it touches the obstacle. Distances are multiples of the
// vector.
class qxRetractContext {
public:
    using Point = qxCollFrame::Point;

    qxRetractContext(qxCollTool& tool, const CollOptMesh& obstacle, qxCollFilterManager& filters)
        : mTool(tool), mObstacle(obstacle), mFilters(filters) {}

    // One pass over all parts, which may move them against triangles that they were clear of before. The
    // placement is moved too.
    double RetractTool(qxCollFrame&, const Point& vector);
    // The witness is where the last contact that moved the tool was, or the origin. A mesh has none and
    // throws.
    double RetractToolWithWitness(qxCollFrame&, const Point& vector, Point& witness);

private:
    struct Contact {
        const qxCollPrimitiveGeo* primitive = nullptr;
        const CTriang* triangle = nullptr;
    };
    double RetractTool(qxCollFrame&, const Point& vector, Contact& last);
    double RetractPrimitive(qxCollPrimitiveGeo&, CollFilterBoxBased&, qxCollFrame&, const Point& vector,
                            Contact& last);

    qxCollTool& mTool;
    const CollOptMesh& mObstacle;
    qxCollFilterManager& mFilters;
};

// The point of a placed solid that is nearest to a triangle.
qxCollFrame::Point GetWitnessPoint(const qxCollPrimitiveGeo&, const qxCollFrame&, const collTri&);

} // namespace cc
