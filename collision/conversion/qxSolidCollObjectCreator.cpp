#include "collision/conversion/qxSolidCollObjectCreator.h"

#include "collision/conversion/CloseGapsBetweenParts.h"
#include "collision/conversion/qxCollGeoAdapterVisitor.h"
#include "collision/conversion/qxCollTool.h"
#include "collision/primitives/VisitPrimitive.h"
#include "collision/primitives/qxPrimitive2ContourConvertor.h"
#include "collision/solid/Factories.h"
#include "geometry/contour/qx2dGeometryPolygonizer.h"
#include "misc/src/NumberText.h"
#include "qxVemoCollisionChecker/include/qxVemoCollisionCheckException.h"
#include "tools/qxMills.h"
#include "tools/qxSawingTools.h"
#include "tools/qxSpecialTools.h"
#include "tools/qxToolMeshCreator.h"
#include "tools/qxToolToGenericToolConverter.h"
#include "tools/qxToolTypeQuery.h"

#include <algorithm>
#include <cmath>

namespace cc {

qxstring MakeOffsetName(const qxstring& name, double offset) {
    return name + u", offset " + misc::ToString(offset, 4);
}

qxstring MakePartName(const qxstring& name, cadcam::qxToolPartFlags part) {
    return name + u" (" + GetKind(part).name + u")";
}

void AddPart(collision::qxCollGroup<double>& tool, const cadcam::qx3dShapeList<double>& shapes,
             cadcam::qxToolPartFlags part) {
    if (shapes.GetCount() == 0) return;
    const auto member =
        solid::CreateCollObjectFactory()->CreateGroupFrom3dObjects(shapes, MakePartName(tool.name, part));
    member->name = tool.name;
    member->flags = part;
    tool.Add(member);
}

namespace {

using cadcam::qxToolPartFlags;
using ObjectPtr = qxSolidCollObjectCreator::ObjectPtr;

qxCollTool CreateCollTool(const cadcam::qxTool& tool, qxToolPartFlags parts, double offset) {
    constexpr double noOffset = 1e-12, plainTolerance = 0.01, shareOfOffset = 0.2;
    const qxTolerance tolerance(measures::qxMetric,
                                std::abs(offset) <= noOffset ? plainTolerance : shareOfOffset * offset);
    const auto describe = [&](qxCollToolPartIndex part) {
        return qxCollToolPartInfo{tolerance, {-offset, -offset, -offset}, (parts & GetPartFlag(part)) != 0};
    };
    qxCollToolInfo info{{describe(qxHolder), describe(qxArbor), describe(qxNonCutting), describe(qxCutting),
                         describe(qxExtender)}};
    info.isTipActive = info.parts[qxCutting].isActive;
    return {tool, info};
}

// Cones along chords of the side.
void AppendCones(qxPrimitiveVector& cones, const qxCollPrimitiveGeo& solid) {
    constexpr double flat = 1e-9, sharpest = 1e-5; // where the side meets the axis
    cadcam::qx2dContour<double> side;
    qxPrimitive2ContourConvertor::Convert(side, solid);
    const auto chords =
        cadcam::qx2dGeometryPolygonizer<double>::Polygonize(side, solid.GetTolerance().GetValue());
    const auto& points = chords.GetPoints();
    for (std::size_t i = 1; i < points.size(); ++i) {
        const auto &bottom = points[i - 1], &top = points[i];
        if (top.y - bottom.y > flat)
            cones.AddConeOrCylinder(std::max(bottom.x, sharpest), std::max(top.x, sharpest), top.y - bottom.y,
                                    bottom.y, 0);
    }
}

// The kernel has no hollow shapes, no barrels and no rings that are cut off. A profile, such as a holder's,
// may need them, as one arc takes the place of several short steps, and so may a mill with a wide corner.
// Mills whose sides are barrels are refused.
void AppendSimplified(qxPrimitiveVector& list, const qxCollPrimitiveGeo& primitive, bool isProfile) {
    const auto asCones = [&list](const qxCollPrimitiveGeo& solid) { AppendCones(list, solid); };
    const auto asBarrel = [&](const qxCollPrimitiveGeo& barrel) {
        if (isProfile)
            asCones(barrel);
        else
            list.PushBack(barrel.Clone());
    };
    VisitPrimitive(
        primitive, [&](const qxCollPrimitiveGeo& solid) { list.PushBack(solid.Clone()); },
        [&](const CollisionHollowGeometry& hollow) { AppendSimplified(list, hollow.GetOuter(), isProfile); },
        [&](const qxCollTruncatedSphere& solid) { asCones(solid); },
        [&](const qxCollTruncatedTorus& solid) { asCones(solid); },
        [&](const qxCollBarrel& solid) { asBarrel(solid); },
        [&](const qxCollBarrelAdvanced& solid) { asBarrel(solid); },
        [&](const qxCollTruncatedBarrel& solid) { asBarrel(solid); },
        [&](const qxCollTruncatedBarrelAdvanced& solid) { asBarrel(solid); });
}

qxCollToolPart SimplifySolids(const qxCollToolPart& part, bool isProfile) {
    qxCollToolPart simple = part;
    for (auto& list : simple.lists) {
        const qxPrimitiveVector solids = std::exchange(list, qxPrimitiveVector(list.GetTolerance()));
        for (std::size_t i = 0; i < solids.GetCount(); ++i)
            AppendSimplified(list, solids.GetPrimitive(i), isProfile);
    }
    return simple;
}

ObjectPtr CreateFromRevolvedTool(const cadcam::qxTool& tool, const qxstring& name, qxToolPartFlags parts,
                                 double offset) {
    const qxCollTool solids = CreateCollTool(tool, parts, offset);
    const bool isProfile = cadcam::IsGenericRevolvedTool(tool);
    auto* group = new collision::qxCollGroup<double>;
    const ObjectPtr object(group);
    group->name = MakeOffsetName(name, offset);
    for (const auto index : {qxCutting, qxNonCutting, qxArbor, qxHolder}) {
        qxCollToolPart part =
            SimplifySolids(solids.GetPart(index), isProfile || index == qxArbor || index == qxHolder);
        part.SetPosition({});
        cadcam::qx3dShapeList<double> shapes;
        qxCollGeoAdapterVisitor<double>::ConvertPart(shapes, part);
        AddPart(*group, shapes, qxToolPartFlags(GetPartFlag(index)));
    }
    return group->GetMembers().empty() ? ObjectPtr() : object;
}

// The mesh of a saw throws when the blade is too thin for the offset, but its holder may be deeper in
// something.
bool IsBladeGone(const cadcam::qxTool& tool, qxToolPartFlags part, double offset) {
    const auto* saw = dynamic_cast<const cadcam::qxChainSawTool*>(&tool);
    return saw && part == cadcam::qxCuttingPartFlag && saw->GetBladeThickness() <= 2 * offset;
}

ObjectPtr CreateFromToolMeshes(const cadcam::qxTool& tool, const qxstring& name, int parts, double tolerance,
                               double offset) {
    using Exception = qxVemoCollisionCheckException;
    std::vector<misc::qxAutoPointer<cadcam::qxTMesh<double>>> meshes;
    for (const cadcam::qxToolPartKind& part : cadcam::qxToolPartKinds) {
        meshes.emplace_back();
        if (!(parts & part.flag) || IsBladeGone(tool, part.flag, offset)) continue;
        cadcam::qxToolMeshCreator<double> creator(tolerance, offset, std::uint32_t(part.flag));
        tool.Accept(creator);
        meshes.back() = creator.GetMesh();
    }
    CloseGapsBetweenParts(meshes, offset);

    const auto factory = solid::CreateCollObjectFactory();
    auto* group = new collision::qxCollGroup<double>;
    const ObjectPtr object(group);
    for (std::size_t i = 0; i < meshes.size(); ++i) {
        if (!meshes[i] || std::as_const(*meshes[i]).GetPoints().empty()) continue;
        const qxToolPartFlags flag = cadcam::qxToolPartKinds[i].flag;
        const ObjectPtr member =
            factory->CreateFrom3dObject(*meshes[i], MakePartName(MakeOffsetName(name, offset), flag));
        member->flags = flag;
        group->Add(member);
    }
    if (group->GetMembers().empty())
        throw qxCollisionCheckFormatException(Exception::ProfileToleranceTooLarge, name);
    return object;
}

cadcam::qxEndMill MakeEndMill(const cadcam::qxWireTool& wire) {
    const std::int32_t units = wire.GetUnits();
    return {wire.GetDiameter(), cadcam::qxHolder(units), wire.GetLength(),
            wire.GetLength(),   cadcam::qxArbor(units),  units};
}

} // namespace

ObjectPtr qxSolidCollObjectCreator::CreateFromTool(const misc::qxAutoPointer<const cadcam::qxTool>& tool,
                                                   const qxstring& name, qxToolPartFlags parts,
                                                   double tolerance, double offset) {
    if (!tool) return {};
    switch (cadcam::qxToolTypeQuery(*tool).GetToolFamily()) {
    case cadcam::qxRevolvedFamily:
        return CreateFromRevolvedTool(*tool, name, parts, offset);
    case cadcam::qxWireFamily:
        return CreateFromRevolvedTool(MakeEndMill(cadcam::qxToolCaster::CastToWireTool(*tool)), name, parts,
                                      offset);
    case cadcam::qxExtrudedFamily:
    case cadcam::qxSawingFamily: // their cutting part is all there is of the tool itself
        return CreateFromToolMeshes(*tool, name, parts ^ cadcam::qxNonCuttingPartFlag, tolerance, offset);
    case cadcam::qxOpticDiamondFamily:
    case cadcam::qxGenericFamily:
        return CreateFromToolMeshes(*tool, name, parts, tolerance, offset);
    default:
        return CreateFromTool(cadcam::qxToolToGenericToolConverter::Convert(*tool), name, parts, tolerance,
                              offset);
    }
}

} // namespace cc
