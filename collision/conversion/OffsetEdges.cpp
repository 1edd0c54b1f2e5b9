/*
 * Corrects tool pieces that were offset one at a time, working on their outlines in the half plane
 * of radius and height. After growing, AddMissingRims puts a torus or sphere around edges of the
 * original that the grown outline doesn't cover, and records each in that outline, so later edges
 * and later calls see it. After shrinking, TrimShrunkEnds clips both ends of each piece by what
 * FindExcess measures against the original tool.
 */
#include "collision/conversion/OffsetEdges.h"

#include "collision/conversion/qxCollPrimitiveTypeTeller.h"
#include "collision/conversion/qxToolPrimitiveClippingFactory.h"
#include "collision/primitives/VisitPrimitive.h"
#include "collision/primitives/qxPrimitive2ContourConvertor.h"

namespace cc {

namespace {

// How far a piece has to be cut at one end, so that it lies within the shrunk tool from there on.
double FindExcess(const ProfileOutline& piece, const ProfileOutline& tool, double end, double otherEnd,
                  double distance) {
    // The search goes inwards from the end in steps of 1/32 of the distance, up to four distances.
    // With a distance of 0.32 the steps are 0.01 and the last cut tried is 1.28.
    constexpr int StepsPerDistance = 32, MostSteps = 4 * StepsPerDistance;
    constexpr double Allowed = 0.03; // of the distance

    const double direction = otherEnd > end ? 1 : -1, length = std::abs(otherEnd - end);
    // Five distances: the deepest height tried is four away from the end, and the shrunk radius
    // there depends on the outline up to one distance further on.
    const double reach = distance * (1 + double(MostSteps) / StepsPerDistance);
    const ProfileOutline near = tool.GetBand(end - reach, end + reach);
    for (int step = 0; step <= MostSteps; ++step) {
        const double cut = step * distance / StepsPerDistance;
        // No height before the other end fits, so the whole length is given up.
        if (cut >= length) return length;
        const double height = end + direction * cut;
        if (piece.GetRadius(height) <= near.GetShrunkRadius(height, distance) + Allowed * distance)
            return cut;
    }
    return 0; // not a matter of the end
}

} // namespace

bool IsPlain(const qxPrimitiveVector& list) {
    for (std::size_t i = 0; i < list.GetCount(); ++i) {
        const auto type = qxCollPrimitiveTypeTeller::GetType(list.GetPrimitive(i));
        if (type == qxCollPrimitiveType::Hollow || type == qxCollPrimitiveType::Mesh) return false;
    }
    return true;
}

void AddMissingRims(qxCollToolPart& grown, const qxCollToolPart& original, double distance,
                    ProfileOutline& grownTool, bool lowestOnly) {
    if (grown.lists.empty()) return;
    constexpr double PointRadius = 1.1e-5; // ends of cones that stand for a point

    cadcam::qx2dContour<double> sides;
    for (const auto& list : original.lists) {
        if (!IsPlain(list)) continue;
        for (std::size_t i = 0; i < list.GetCount(); ++i)
            qxPrimitive2ContourConvertor::Convert(sides, list.GetPrimitive(i));
    }
    auto& target = grown.lists.front();
    for (const auto& side : sides.GetElements()) {
        for (const auto& edge : {side->GetStartPoint(), side->GetEndPoint()}) {
            // Only edges up to one distance above height zero count as lowest.
            if (lowestOnly && edge.y > distance) continue;
            if (grownTool.GetBand(edge.y - distance, edge.y + distance).HoldsDisc(edge, distance)) continue;
            // An edge of radius 5 at height 0 with a distance of 0.5 gets an outer radius of 5.5
            // and a bottom at -0.5. An edge on the axis gets the distance itself as outer radius,
            // which makes a sphere.
            target.AddTorusOrSphere((edge.x > PointRadius ? edge.x : 0) + distance, distance,
                                    edge.y - distance);
            grownTool.Add(target.GetPrimitive(target.GetCount() - 1));
        }
    }
}

void TrimShrunkEnds(qxCollToolPart& shrunk, const ProfileOutline& originalTool, double distance) {
    std::vector<qxPrimitiveVector> trimmed;
    for (auto& list : shrunk.lists) {
        // Meshes can't be clipped by height here and are kept whole. Reading the first primitive
        // requires that no list is empty.
        if (dynamic_cast<const qxCollMesh*>(&list.GetPrimitive(0))) {
            trimmed.push_back(std::move(list));
            continue;
        }
        qxPrimitiveVector pieces(list.GetTolerance());
        for (std::size_t i = 0; i < list.GetCount(); ++i) {
            const auto& primitive = list.GetPrimitive(i);
            ProfileOutline piece;
            piece.Add(primitive);
            const double bottom = primitive.GetBottomZ(), top = primitive.GetTopZ();
            const double low = bottom + FindExcess(piece, originalTool, bottom, top, distance);
            const double high = top - FindExcess(piece, originalTool, top, bottom, distance);
            qxToolPrimitiveClippingFactory::Append(pieces, primitive, low, high, 0);
        }
        // Lists of which nothing is left are dropped, because users of a part read the lowest or
        // highest primitive of its lists without asking.
        if (pieces.GetCount() > 0) trimmed.push_back(std::move(pieces));
    }
    shrunk.lists = std::move(trimmed);
}

} // namespace cc
