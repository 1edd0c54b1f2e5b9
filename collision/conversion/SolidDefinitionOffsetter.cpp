/*
 * Offsets the profile of a body of revolution first and takes it apart into primitives afterwards,
 * so that neighbouring pieces still fit together. Equal offsets at bottom and top keep the arcs of
 * the profile, different ones work with chords from the start.
 */
#include "collision/conversion/SolidDefinitionOffsetter.h"

#include "collision/conversion/RevolvedProfileOffset.h"
#include "collision/conversion/qxContour2PrimitiveConversion.h"
#include "geometry/contour/qx2dGeometryPolygonizer.h"
#include "geometry/core/qxGeometryUtils.h"

#include <algorithm>

namespace cc {
namespace {

// Walls of bores become solids only when they are straight.
bool HasFallingArc(const cadcam::qx2dContour<double>& profile) {
    // Profiles rise along the outside, so an element that ends lower than it starts belongs to a
    // bore. Level elements don't count, even with rounding errors.
    constexpr double slack = 1e-12;
    return std::ranges::any_of(profile.GetElements(), [](const auto& element) {
        return element->GetStartPoint().y > element->GetEndPoint().y + slack &&
               cadcam::qxGeometryUtils::IsArc(*element);
    });
}

} // namespace

qxPrimitiveVector SolidDefinitionOffsetter::Offset(const cadcam::qxRevolvedSolidDefinition<double>& solid,
                                                   double height, const qxTolerance& tolerance,
                                                   const qxCollToolOffsets& offsets) {
    constexpr double closingTolerance = 1e-6;
    // Half the tolerance goes into replacing arcs. With 0.01, chords may be off by 0.005.
    const double fitting = tolerance.GetValue(), chords = fitting / 2;
    auto profile = offsets.bottom == offsets.top
                       ? OffsetRevolvedProfileContour(solid.GetContour(), offsets.top, closingTolerance)
                       : OffsetRevolvedProfilePolyLine(solid.GetProfilePolyline(chords), offsets.bottom,
                                                       offsets.top, chords);
    // Replaces the arcs of the whole profile, not just the falling ones, which also sends it down
    // the polyline branch below.
    if (HasFallingArc(profile)) profile = ReplaceArcsByChords(profile, chords);

    qxPrimitiveVector result(tolerance);
    // Validity is checked first, so a profile that isn't valid is never polygonized and goes to
    // ConvertContour.
    const bool isPolyLine = profile.IsValid(0) && !cadcam::qxGeometryUtils::HasArc(profile);
    if (isPolyLine)
        qxContour2PrimitiveConversion::ConvertPolyLine(
            cadcam::qx2dGeometryPolygonizer<double>::Polygonize(profile, chords), height, 0, result, fitting,
            false);
    else
        qxContour2PrimitiveConversion::ConvertContour(profile, height, 0, result, fitting, true);
    return result;
}

} // namespace cc
