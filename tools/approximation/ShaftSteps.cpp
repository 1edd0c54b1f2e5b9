#include "geometry/splitting/qx2dContourSplit.h"
#include "tools/MillParameters.h"
#include "tools/approximation/ShaftOutline.h"

namespace cadcam {

double GetShrunkRadius(const qxTypedRevolvedTool& tool, double profileTolerance) {
    const double radius = tool.GetDiameter() / 2 - profileTolerance;
    if (radius <= GeometricTolerance) throw misc::qxException(0, "profile tolerance larger than toolRadius");
    return radius;
}

void AddShank(qxOutlinePath& path, const qxTypedRevolvedTool& tool, double profileTolerance) {
    // A tip may be taller than the flutes.
    const double radius = path.GetEnd().x;
    if (tool.HasDifferentShoulderDiameter()) {
        if (path.GetEnd().y < tool.GetFluteLength()) path.LineTo({radius, tool.GetFluteLength()});
        AddShankAboveFlutes(path, tool, profileTolerance);
    } else if (path.GetEnd().y < tool.GetShoulderLength()) {
        path.LineTo({radius, tool.GetShoulderLength()});
    }
}

// The neck leads to the shank's radius at its base, or by a step when there is no room for a neck.
void AddShankAboveFlutes(qxOutlinePath& path, const qxTypedRevolvedTool& tool, double profileTolerance) {
    const auto& shoulder = tool.GetShoulderDefinitionExtender();
    const double radius = shoulder.GetShoulderDiameter() / 2 - profileTolerance;
    path.LineTo({radius, std::max(path.GetEnd().y, shoulder.GetShoulderBaseLength())});
    if (path.GetEnd().y < tool.GetShoulderLength()) path.LineTo({radius, tool.GetShoulderLength()});
}

qxShaftOutline SplitAtCuttingHeight(const qxOutlinePath& path, const qxTypedRevolvedTool& tool) {
    const qx2dContour<double>& outline = path.GetContour();
    const double height = tool.GetFluteLength();
    const auto& box = outline.GetBoundingBox();
    qxShaftOutline parts;
    intersect::qx2dContourSplit<double> splitter(parts.nonCuttingPart, parts.cuttingPart,
                                                 {{0, height}, {2 * (box.max.x - box.min.x), height}},
                                                 intersect::qxImpossibleSplit::ToSecond);
    for (const auto& element : outline.GetElements()) {
        const auto &start = element->GetStartPoint(), &end = element->GetEndPoint();
        // A shank that is wider than the flutes has the step itself.
        const bool isWideningStep = AreClose(start.y, height) && AreClose(end.y, height) && end.x > start.x;
        if (isWideningStep)
            parts.nonCuttingPart.AddGeometry(misc::MakeAuto<qx2dLine<double>>(start, end));
        else
            std::as_const(*element).AcceptVisitor(splitter);
    }
    return parts;
}

} // namespace cadcam
