#include "tools/approximation/ShaftOutline.h"

namespace cadcam {

qxShaftOutline DrawShaft(const qxEndMill& tool, double profileTolerance) {
    qxOutlinePath path({0, profileTolerance});
    path.LineTo({GetShrunkRadius(tool, profileTolerance), profileTolerance});
    AddShank(path, tool, profileTolerance);
    return SplitAtCuttingHeight(path, tool);
}

} // namespace cadcam
