#pragma once

namespace cc {

// Which variant of a tool is asked about: all parts shrunk by the depth threshold and grown by the offsets.
struct qxCollOpToolParams {
    double depthThreshold = 0, offsetXY = 0, offsetZ = 0;

    double GetOffsetValue() const; // when both offsets are the same; throws otherwise
    bool IsNear(const qxCollOpToolParams&) const;
};

// How the tool's parts count.
struct qxCollOpSettings {
    bool arborActive = false, holderActive = false, cuttingActive = false, nonCuttingActive = false,
         extenderActive = false;
    double extenderLength = 0;
    // Added to the offsets, at the part's lower and upper end.
    double holderExtra[2] = {}, arborExtra[2] = {}, nonCuttingExtra[2] = {};
    bool cuttingPartFlag = true; // goes off together with the cutting part
    double clearanceAngle = 0;
    double clipValue = 0, clipLow = -1e308, clipHigh = 1e308;

    bool operator==(const qxCollOpSettings&) const = default;
};

} // namespace cc
