#pragma once
#include "collision/conversion/qxCollTool.h"
#include "collision/operation/CollOptMesh.h"
#include "collision/operation/qxCollOpSettings.h"

#include <map>

namespace cc {

// Turns a tool into the variants that are checked, each when it is first asked for. Copies have variants of
// their own.
class qxToolManager {
public:
    using ToolPtr = misc::qxAutoPointer<const cadcam::qxTool>;

    qxToolManager(double tolerance, const misc::qxAutoPointer<CollOptMesh>& obstacle);

    // Forgets the variants of the tool before.
    void SetToolInfo(const ToolPtr&, const qxCollOpSettings&, std::int32_t units, bool hasConeExtensions);
    // Later variants follow these, but for their tolerances, clearance angle and clipping.
    void SetSettings(const qxCollOpSettings& settings) { mSettings = settings; }
    double GetTolerance() const { return mTolerance; }

    // A variant stays where it is until the next tool.
    qxCollTool& GetTool(const qxCollOpToolParams&);

    // Variants for many offsets that come close to each other: each asks for the smallest of the table that
    // is large enough. Their distances from the start grow by the same factor, from first to last.
    void SetClearanceTable(double start, double first, double last, std::size_t count);
    qxCollTool& GetClearanceTableTool(std::size_t index);
    // A tool that may tilt by the angle, below 90 degrees.
    qxCollTool& GetToolForClearance(const qxCollOpToolParams&, double clearanceAngle);

private:
    struct Variant {
        qxCollOpToolParams params;
        qxCollOpSettings settings;
        double clearanceAngle;
        qxCollTool tool;
    };
    qxCollTool& GetVariant(const qxCollOpToolParams&, double clearanceAngle);
    qxCollTool BuildTool(const qxCollOpToolParams&, double clearanceAngle);
    qxCollToolInfo MakeInfo(const qxCollOpToolParams&) const;
    void CreateCheckSurfaces();

    double mTolerance;
    misc::qxAutoPointer<CollOptMesh> mObstacle;
    qxCollMesh::ObjectPtr mCheckSurfaces; // the obstacle for parts that are meshes
    ToolPtr mTool;
    qxCollOpSettings mSettings, mSettingsOfTool;
    std::int32_t mUnits = 0;
    bool mHasConeExtensions = false;
    std::list<Variant> mVariants;
    double mTableStart = 0;
    std::vector<double> mTableOffsets; // from the largest to the smallest
};

} // namespace cc
