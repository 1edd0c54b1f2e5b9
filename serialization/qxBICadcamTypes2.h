#pragma once
#include "serialization/qxBICadcamTypes.h"

namespace cadcam {

// Reads the cadcam types from streams of every version up to the current one; a newer stream throws.
class qxBICadcamTypes2 : public qxBICadcamTypes {
public:
    qxBICadcamTypes2(misc::qxBinInputStream& stream, std::uint32_t version, bool compact,
                     std::vector<misc::qxBILostData>* lostData, bool twoByteChars, bool longSizes);

    std::uint32_t GetMaximumVersion() const override;
    virtual misc::qxBinInputStream& operator>>(qx2dContour<double>&);
    virtual misc::qxBinInputStream& operator>>(qx3dPolyLine<double>&);
    virtual misc::qxBinInputStream& operator>>(std::int32_t& units);
};

} // namespace cadcam
using cadcam::qxBICadcamTypes2;
