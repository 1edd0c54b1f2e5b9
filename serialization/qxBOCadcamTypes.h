#pragma once
#include "serialization/qxBOHelper.h"

namespace cadcam {

// Writes the cadcam types in the current version. The stream must outlive the writer.
class qxBOCadcamTypes {
public:
    qxBOCadcamTypes(misc::qxBinOutputStream& stream, bool compact)
        : mWriter(&stream, compact), mHelper(stream, compact) {}

    // Writes single values.
    misc::qxBOBasicTypes& GetWriter() { return mWriter; }
    // Writes units, points, meshes and shapes.
    qxBOHelper& GetHelper() { return mHelper; }

private:
    misc::qxBOBasicTypes mWriter;
    qxBOHelper mHelper;
};

} // namespace cadcam
using cadcam::qxBOCadcamTypes;
