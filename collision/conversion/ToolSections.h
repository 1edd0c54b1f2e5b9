#pragma once
#include "collision/primitives/qxPrimitiveVector.h"
#include "tools/qxRevolvedTool.h"

namespace cc {

// What a typed tool consists of below its arbor. The tip is the lowest piece of the cutting part where that
// has one of its own.
struct ToolSections {
    qxPrimitiveVector tip, cutting, nonCutting;

    ToolSections(const qxTolerance& cuttingTolerance, const qxTolerance& nonCuttingTolerance)
        : tip(cuttingTolerance), cutting(cuttingTolerance), nonCutting(nonCuttingTolerance) {}
};

// The neck and the shank, which begin with the radius where the flutes end, or above them where the tip has
// become so wide.
void AddShoulder(ToolSections&, const cadcam::qxTypedRevolvedTool&, double radius, double tipHeight = 0);

void ConvertEndMill(const cadcam::qxEndMill&, ToolSections&);
void ConvertBullMill(const cadcam::qxBullMill&, ToolSections&);
void ConvertSpherMill(const cadcam::qxSpherMill&, ToolSections&);
void ConvertTaperMill(const cadcam::qxTaperMill&, ToolSections&);
void ConvertLolMill(const cadcam::qxLolMill&, ToolSections&);
void ConvertSlotMill(const cadcam::qxSlotMill&, ToolSections&);
void ConvertDoveMill(const cadcam::qxDoveMill&, ToolSections&);
void ConvertChamferMill(const cadcam::qxChamferMill&, ToolSections&);
void ConvertFaceMill(const cadcam::qxFaceMill&, ToolSections&);
void ConvertDrill(const cadcam::qxDrill&, ToolSections&);
void ConvertCtrDrill(const cadcam::qxCtrDrill&, ToolSections&);
void ConvertReamer(const cadcam::qxReamer&, ToolSections&);

void ConvertBarrelMill(const cadcam::qxBarrelMill&, ToolSections&);
void ConvertBarrelAdvancedMill(const cadcam::qxBarrelAdvancedMill&, ToolSections&);
void ConvertBarrelTangentMill(const cadcam::qxBarrelTangentMill&, ToolSections&);
void ConvertBarrelTaperMill(const cadcam::qxBarrelTaperMill&, ToolSections&);
void ConvertBarrelBarrSecMill(const cadcam::qxBarrelBarrSecMill&, ToolSections&);
void ConvertBarrelLensMill(const cadcam::qxBarrelLensMill&, ToolSections&);
void ConvertBarrelDProfMill(const cadcam::qxBarrelDProfMill&, ToolSections&);
void ConvertConvexTipMill(const cadcam::qxConvexTipMill&, ToolSections&);

} // namespace cc
