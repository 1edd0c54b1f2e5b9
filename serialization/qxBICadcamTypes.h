#pragma once
#include "serialization/qxBIHelper.h"
#include "serialization/qxBILostData.h"

namespace cadcam {

// What every generation of readers of cadcam types is made of. The stream and the list of lost data must
// outlive the reader.
class qxBICadcamTypes {
public:
    qxBICadcamTypes(const qxBICadcamTypes&) = delete;
    qxBICadcamTypes& operator=(const qxBICadcamTypes&) = delete;
    virtual ~qxBICadcamTypes() = default;

    virtual std::uint32_t GetMaximumVersion() const;
    std::uint32_t GetMinimumVersion() const;

    // Reads units, meshes, shapes and single values.
    qxBIHelper& GetHelper() { return mHelper; }

protected:
    qxBICadcamTypes(misc::qxBinInputStream& stream, std::uint32_t version, bool compact,
                    std::vector<misc::qxBILostData>* lostData, bool twoByteChars, bool longSizes);
    // For the constructor of the newest generation, which knows the highest version.
    void CheckVersion() const;

    misc::qxBinInputStream& mStream;
    misc::qxBIBasicTypes mReader;
    qxBIHelper mHelper;
    std::uint32_t mVersion;
    std::vector<misc::qxBILostData>* mLostData;
};

} // namespace cadcam
using cadcam::qxBICadcamTypes;
