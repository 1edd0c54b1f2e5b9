#pragma once
#include "collision/conversion/qxCollToolInfo.h"
#include "collision/primitives/qxCollMesh.h"
#include "tools/qxTool.h"
#include "tools/qxToolPartDefinition.h"

namespace cc {

// A part of a tool at its own size.
struct ConvertedToolPart {
    struct Source {
        cadcam::qxToolPartDefinition<double>::SolidPointer solid;
        double height;
    };

    qxCollToolPart part;
    std::vector<Source> sources; // of each list, for parts that are given by solids
};

class qxTool2PrimitiveConversionFactory {
public:
    // The tool's parts by qxCollToolPartIndex; the extender is empty. Throws for tools that don't turn, and
    // for taps, spot drills and other tools without a conversion.
    static std::vector<ConvertedToolPart> Convert(const cadcam::qxTool&, const qxCollToolInfo&,
                                                  const qxCollMesh::ObjectPtr& obstacle);
};

} // namespace cc
