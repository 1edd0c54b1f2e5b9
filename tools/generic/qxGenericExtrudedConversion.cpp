/*
 * Turns a lathe tool described by parameters into one made of two extruded outlines, one for the
 * insert and one for the holder. ConvertToGenericExtruded chooses by the dynamic type: typed tools
 * are converted, generic ones are copied without using the tolerance, and others throw. Both
 * outlines go through ApplyHand with the holder's hand, so that they stay matched.
 */
#include "tools/qxGenericExtrudedConversion.h"

#include "geometry/contour/qx2dContourTransformationVisitor.h"
#include "tools/MillParameters.h"
#include "tools/qxExtrudedTools.h"
#include "tools/qxTurningToolHelper.h"

namespace cadcam {

namespace {

using Contour = qx2dContour<double>;

// Tools are described for one hand with the cutting corner upwards. A tool stands on its corner.
Contour ApplyHand(const Contour& outline, std::uint32_t hand) {
    qxMatrix<double, 3, 3> matrix;
    // Hand 0 gives a half turn, another hand a mirroring at the x axis: (1, 2) becomes (-1, -2) or
    // (1, -2).
    matrix(0, 0) = hand == 0 ? -1 : 1;
    matrix(1, 1) = -1;
    return Transform2dContour(outline, matrix);
}

qxExtrudedSolidDefinition<double> CreateExtrudedSolidDefinition(const Contour& outline, double thickness,
                                                                double offset, double tolerance,
                                                                std::int32_t units) {
    // Thickness and offset are both negated, so a positive offset shifts the solid the way it is
    // extruded.
    return {{outline}, tolerance, qx3dPoint<double>(0, 0, -thickness), -offset, units};
}

} // namespace

misc::qxAutoPointer<qxGenericExtrudedTool> ConvertTypedToGenericExtruded(const qxTypedExtrudedTool& tool,
                                                                         double tolerance) {
    // The negated comparison refuses NaN too, which a plain "less or equal" would let through.
    if (!(tolerance > GeometricTolerance))
        throw misc::qxException(0, "cadcam::qxTypedExtrudedToGenericExtrudedConverter::Convert: Profile "
                                   "tolerance must be greater than zero.");
    const auto& holder =
        qxTurningToolHelper::GetTypedExtrudedSolidDefinition(*tool.GetHolder().GetSolidDefinition());
    // The insert stands out a little.
    const double holderOffset = 0.005 * measures::GetScaleFactor(measures::qxMetric, holder.GetUnits());
    const Contour insertOutline =
                      ApplyHand(qxTurningToolHelper::GetInsertContour(tool, false), holder.GetHand()),
                  holderOutline = ApplyHand(qxTurningToolHelper::GetHolderContour(tool), holder.GetHand());
    // Insert and holder each keep their own thickness and units, which is why the offset was
    // scaled to the units of the holder.
    return misc::MakeAuto<qxGenericExtrudedTool>(
        qxCuttingPartDefinition<double>(
            CreateExtrudedSolidDefinition(insertOutline, tool.GetThickness(), 0, tolerance, tool.GetUnits())),
        qxHolder(CreateExtrudedSolidDefinition(holderOutline, holder.GetThickness(), holderOffset, tolerance,
                                               holder.GetUnits())),
        tool.GetUnits());
}

misc::qxAutoPointer<qxGenericExtrudedTool> ConvertToGenericExtruded(const qxTool& tool, double tolerance) {
    if (const auto* typed = dynamic_cast<const qxTypedExtrudedTool*>(&tool))
        return ConvertTypedToGenericExtruded(*typed, tolerance);
    if (const auto* generic = dynamic_cast<const qxGenericExtrudedTool*>(&tool))
        return misc::MakeAuto<qxGenericExtrudedTool>(*generic);
    throw misc::qxException(0, "cadcam::TypedToGenericExtrudedConverter::Default: Unsupported tool type.");
}

} // namespace cadcam
