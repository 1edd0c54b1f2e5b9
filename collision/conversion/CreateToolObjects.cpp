/*
 * Creates the collision objects of a tool, whole or split by part, along with tables of the same
 * tool shrunk to a series of depths. CreateToolObjects picks the names and parts, CreateObject
 * builds an object for a given offset, and CreateThresholdObjects repeats that for the depths, in
 * parallel if there are many. A missing object means that the offset left nothing of the part.
 * Single shapes and meshes can also be turned into objects here.
 */
#include "collision/conversion/CreateToolObjects.h"

#include "collision/conversion/CreateToolMeshes.h"
#include "collision/conversion/qxSolidCollObjectCreator.h"
#include "collision/conversion/qxVemoCollisionCheckException.h"
#include "collision/solid/Factories.h"
#include "geometry/mesh/qxMeshConverter.h"
#include "geometry/mesh/qxOrientedBoxCalculator.h"
#include "misc/src/qxThreadUtils.h"
#include "tools/ToolParts.h"

#include <algorithm>

namespace cc {
namespace {

using ToolPtr = misc::qxAutoPointer<const cadcam::qxTool>;
using PartNames = std::map<qxstring, cadcam::qxToolPartFlags>;

// Boxes don't tell: turning tools have none for their parts.
bool HasPartMesh(const cadcam::qxTool& tool, cadcam::qxToolPartFlags part, double tolerance) {
    const ToolMeshPtr mesh = CreatePartMesh(tool, part, tolerance, 0);
    return mesh && !std::as_const(*mesh).GetPoints().empty();
}

// Unsplit, the tool is one entry under its own name with all part flags. Split, the parts that
// have a mesh at full size get an entry each.
PartNames CreatePartNames(const cadcam::qxTool& tool, const qxstring& name, double tolerance, bool split) {
    if (!split) return {{name, cadcam::qxAllPartsFlag}};
    PartNames names;
    for (const cadcam::qxToolPartKind& part : cadcam::qxToolPartKinds)
        if (HasPartMesh(tool, part.flag, tolerance))
            names.emplace(qxSolidCollObjectCreator::MakePartName(name, part.flag), part.flag);
    return names;
}

CollObjectPtr CreateObject(const ToolPtr& tool, const qxstring& name, cadcam::qxToolPartFlags parts,
                           double tolerance, double offset) {
    const CollObjectPtr object =
        qxSolidCollObjectCreator::CreateFromTool(tool, name, parts, tolerance, offset);
    // Checkers ask the shapes for the part, not its group.
    if (const auto* group = dynamic_cast<const collision::qxCollGroup<double>*>(object.Get()))
        for (const CollObjectPtr& part : group->GetMembers()) {
            // A member can itself hold further shapes, so the flags go down to the leaves.
            const collision::qxCollObjectsVisitor<double> shapes(part);
            for (const CollObjectPtr& shape : shapes.GetLeaves()) shape->flags = part->flags;
        }
    return object;
}

// What became of a tool at one depth.
struct ShrunkTool {
    CollObjectPtr object;
    // True with an empty object means that nothing is left at this depth; false means that
    // creation failed for another reason or was not tried.
    bool isKnown = false;
};

ShrunkTool ShrinkTool(const ToolPtr& tool, const qxstring& name, cadcam::qxToolPartFlags parts,
                      double tolerance, double depth) {
    try {
        return {CreateObject(tool, name, parts, tolerance, depth), true};
    } catch (const misc::qxException& error) {
        return {{}, error.HasErrorCode(qxVemoCollisionCheckException::ProfileToleranceTooLarge)};
    } catch (...) {
        // An exception must not leave the parallel loop that calls this function.
        return {};
    }
}

ThresholdTable CreateThresholdObjects(const ToolPtr& tool, const qxstring& name,
                                      cadcam::qxToolPartFlags parts, double tolerance,
                                      const std::set<double>& thresholds) {
    // With fewer depths the loop runs on a single thread.
    constexpr std::size_t worthATeam = 30;
    const std::vector<double> depths(thresholds.begin(), thresholds.end());
    std::vector<ShrunkTool> tools(depths.size());
    const auto count = std::int64_t(depths.size());
    std::atomic<std::int64_t> end = count; // the first depth without an object
#pragma omp parallel for schedule(dynamic)                                                                   \
    num_threads(int(qxOpenMPParams::GetNumberOfProcessors())) if (depths.size() >= worthATeam)
    for (std::int64_t i = 0; i < count; ++i) {
        // The set is sorted, so later indices are deeper cuts, and the table ends at the first
        // depth without an object. Depths before that one are not skipped, because end does not
        // fall below it.
        if (i > end) continue;
        ShrunkTool& shrunk = tools[std::size_t(i)];
        shrunk = ShrinkTool(tool, name, parts, tolerance, depths[std::size_t(i)]);
        if (shrunk.object) continue;
        // Lowers end to i unless another thread has stored a smaller index meanwhile: a failed
        // exchange reloads known, and the test runs again.
        for (std::int64_t known = end; i < known && !end.compare_exchange_weak(known, i);) {
        }
    }
    ThresholdTable table;
    // If depths 1 and 2 have objects and nothing is left at 3, the table holds 1, 2 and an empty
    // entry for 3. If 3 failed for an unknown reason, it ends at 2.
    for (std::size_t i = 0; i < depths.size() && tools[i].isKnown; ++i) {
        table.emplace(depths[i], tools[i].object);
        if (!tools[i].object) break;
    }
    return table;
}

} // namespace

CollObjectPtr CreateFromShape(const misc::qxAutoPointer<cadcam::qx3dShape<double>>& shape,
                              const qxstring& name) {
    cadcam::qx3dShapeList<double> shapes;
    shapes.AddShape(shape);
    return solid::CreateCollObjectFactory()->CreateGroupFrom3dObjects(shapes, name);
}

// A mesh that stands askew is turned so that its box fits closely, and placed back by the object.
CollObjectPtr CreateFromMesh(const misc::qxAutoPointer<cadcam::qxTMesh<float>>& mesh, const qxstring& name) {
    constexpr float worthwhileReduction = 0.03f;
    constexpr double noTurn = 1e-5;
    const auto factory = solid::CreateCollObjectFactory();
    cadcam::qxTMesh<double> converted(mesh->GetUnits());
    cadcam::qxMeshConverter::Convert(*mesh, converted);
    // The rotation is found on the original mesh but applied to the converted copy.
    const cadcam::qxMatrix<double, 4, 4> rotation(
        cadcam::qxOrientedBoxCalculator<float>(worthwhileReduction).GetRotation(*mesh));
    const cadcam::qxMatrix<double, 4, 4> identity;
    bool isTurned = false;
    // A rotation this close to the identity is not worth a placed object.
    for (int i = 0; i < 16; ++i) isTurned = isTurned || std::abs(rotation[i] - identity[i]) > noTurn;
    if (!isTurned) return factory->CreateFrom3dObject(converted, name);
    cadcam::Transform(converted, rotation);
    // The inverse undoes the turn of the points, so the object stands where the mesh stood.
    return factory->CreatePlacedFrom3dObject(converted, rotation.GetInverse(), name);
}

ToolObjects CreateToolObjects(const ToolPtr& tool, const qxstring& name, double tolerance, double offset,
                              bool split, bool reportsParts, const std::set<double>& depthThresholds) {
    const auto create = [&](const qxstring& partName, cadcam::qxToolPartFlags parts) {
        return CreateObject(tool, partName, parts, tolerance, offset);
    };
    ToolObjects result;
    // An unsplit object does not show which parts the offset used up, so each part is built once
    // just to find out.
    if (reportsParts && !split)
        for (const auto& [partName, part] : CreatePartNames(*tool, name, tolerance, true))
            if (!create(partName, part)) result.partNames.insert(partName);
    for (const auto& [partName, parts] : CreatePartNames(*tool, name, tolerance, split)) {
        CollObjectPtr object = create(partName, parts);
        if (!object) {
            // An empty group stands in for a part that is used up, so each name still has an
            // object.
            object = CollObjectPtr(new collision::qxCollGroup<double>);
            if (reportsParts && split) result.partNames.insert(partName);
        }
        result.objects.emplace(partName, object);
        // Depths are measured from the tool at full size; the offset is not added to them.
        result.thresholdObjects.emplace(
            partName, CreateThresholdObjects(tool, partName, parts, tolerance, depthThresholds));
    }
    return result;
}

} // namespace cc
