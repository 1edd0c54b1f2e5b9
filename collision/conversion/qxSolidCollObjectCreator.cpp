/*
 * Builds collision objects from tools by one of two routes, chosen by the tool's family. Revolved
 * tools and wires become primitives, which are simplified and put into one shape list per part;
 * extruded, sawing, optic diamond and generic tools get one mesh per part. A tool of another
 * family is first converted to a generic one and goes through the same choice again. Both routes
 * fill an array whose positions follow cadcam::qxToolPartKinds, and the group builders turn a
 * position back into the flag of its member. ToPartIndex and ToToolPartInformation therefore have
 * to stay inverse to each other.
 */
#include "collision/conversion/qxSolidCollObjectCreator.h"

#include "collision/conversion/CloseGapsBetweenParts.h"
#include "collision/conversion/qxCollGeoAdapterVisitor.h"
#include "collision/conversion/qxCollTool.h"
#include "collision/conversion/qxVemoCollisionCheckException.h"
#include "collision/primitives/VisitPrimitive.h"
#include "collision/primitives/qxPrimitive2ContourConvertor.h"
#include "collision/solid/Factories.h"
#include "geometry/contour/qx2dGeometryPolygonizer.h"
#include "misc/src/NumberText.h"
#include "tools/qxMills.h"
#include "tools/qxSawingTools.h"
#include "tools/qxSpecialTools.h"
#include "tools/qxToolMeshCreator.h"
#include "tools/qxToolToGenericToolConverter.h"
#include "tools/qxToolTypeQuery.h"

#include <algorithm>
#include <cmath>

namespace cc {

namespace {

using cadcam::qxToolPartFlags;
using Creator = qxSolidCollObjectCreator;
using ObjectPtr = Creator::ObjectPtr;

// The tolerance grows with the offset: 0.5 gives 0.2 * 0.5 = 0.1. An offset of zero would leave no
// tolerance at all, so it takes the fixed 0.01, as does a negative one. The offset is negated
// because a positive one has to make the shapes smaller.
qxCollTool CreateCollTool(const cadcam::qxTool& tool, qxToolPartFlags parts, double offset) {
    constexpr double noOffset = 1e-12, plainTolerance = 0.01, shareOfOffset = 0.2;
    // Flutes that are lower than the tolerance are left out. They would be gone from a thinner tool anyway.
    const qxTolerance tolerance(measures::qxMetric,
                                offset > noOffset ? shareOfOffset * offset : plainTolerance);
    const auto describe = [&](qxCollToolPartIndex part) {
        return qxCollToolPartInfo{tolerance, {-offset, -offset, -offset}, (parts & GetPartFlag(part)) != 0};
    };
    // The entries are looked up by qxCollToolPartIndex, as in the next statement, so their order
    // has to follow that enum.
    qxCollToolInfo info{{describe(qxHolder), describe(qxArbor), describe(qxNonCutting), describe(qxCutting),
                         describe(qxExtender)}};
    // The tip goes with the cutting part, since the conversion factory refuses an active tip on an
    // inactive cutting part with code 7005.
    info.isTipActive = info.parts[qxCutting].isActive;
    return {tool, info};
}

// Cones along chords of the side.
void AppendCones(qxPrimitiveVector& cones, const qxCollPrimitiveGeo& solid) {
    // In the side's contour x is the radius and y the height. A radius below 1e-5 is raised to
    // that value, so a tip on the axis becomes a cone with a tiny end instead of one with a radius
    // of zero.
    constexpr double flat = 1e-9, sharpest = 1e-5; // where the side meets the axis
    cadcam::qx2dContour<double> side;
    qxPrimitive2ContourConvertor::Convert(side, solid);
    const auto chords =
        cadcam::qx2dGeometryPolygonizer<double>::Polygonize(side, solid.GetTolerance().GetValue());
    const auto& points = chords.GetPoints();
    // The points (0, 0), (3, 1), (5, 1), (5, 4) give a cone from 1e-5 to 3 of height 1, nothing
    // for the level step, and a cylinder of radius 5 and height 3 that starts at 1. Chords that
    // run downwards are skipped like level ones, so the side has to be listed from the bottom up.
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
    // The first handler copies the kinds that have no closer match below. A hollow shape goes
    // through this function again with its outer shape alone, so its bore is filled, and an outer
    // barrel or truncated torus still gets its cones.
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
        // The old primitives are moved out first, because the loop reads them while it fills the
        // same list anew. The fresh list keeps the tolerance, and the number of lists stays as it
        // was.
        const qxPrimitiveVector solids = std::exchange(list, qxPrimitiveVector(list.GetTolerance()));
        for (std::size_t i = 0; i < solids.GetCount(); ++i)
            AppendSimplified(list, solids.GetPrimitive(i), isProfile);
    }
    return simple;
}

ObjectPtr CreateFromRevolvedTool(const cadcam::qxTool& tool, const qxstring& name, qxToolPartFlags parts,
                                 double offset) {
    const qxCollTool solids = CreateCollTool(tool, parts, offset);
    // In a generic revolved tool each part is a free profile. In other tools just the arbor and
    // the holder are, so the barrels of their cutting and non-cutting parts are passed on as they
    // are.
    const bool isProfile = cadcam::IsGenericRevolvedTool(tool);
    ToolShapeLists shapes;
    for (const auto index : {qxCutting, qxNonCutting, qxArbor, qxHolder}) {
        qxCollToolPart part =
            SimplifySolids(solids.GetPart(index), isProfile || index == qxArbor || index == qxHolder);
        part.SetPosition({});
        // The collision code and the tool code number the parts differently. The shapes are stored
        // by the tool's numbering, which CreateGroupFromShapeLists uses to find the flag again.
        const unsigned position = Creator::ToPartIndex(qxToolPartFlags(GetPartFlag(index)));
        qxCollGeoAdapterVisitor<double>::ConvertPart(shapes[position], part);
    }
    // The check comes before the group is built, as the builder would return a group without
    // members rather than an empty pointer.
    if (CountShapes(shapes) == 0) return {};
    return Creator::CreateGroupFromShapeLists(shapes, Creator::MakeOffsetName(name, offset));
}

// The mesh of a saw throws when the blade is too thin for the offset, but its holder may be deeper in
// something.
bool IsBladeGone(const cadcam::qxTool& tool, qxToolPartFlags part, double offset) {
    const auto* saw = dynamic_cast<const cadcam::qxChainSawTool*>(&tool);
    // The offset is taken from both faces: a blade of 3 is gone from an offset of 1.5 on. It is
    // then skipped like a part that was not asked for, and the other parts still get their meshes.
    return saw && part == cadcam::qxCuttingPartFlag && saw->GetBladeThickness() <= 2 * offset;
}

ObjectPtr CreateFromToolMeshes(const cadcam::qxTool& tool, const qxstring& name, int parts, double tolerance,
                               double offset) {
    ToolMeshes meshes;
    // Parts that are skipped leave an empty pointer at their position. The positions must not
    // close up, since they decide the flag later.
    for (unsigned i = 0; i < meshes.size(); ++i) {
        const qxToolPartFlags part = Creator::ToToolPartInformation(i);
        if (!(parts & part) || IsBladeGone(tool, part, offset)) continue;
        cadcam::qxToolMeshCreator<double> creator(tolerance, offset, std::uint32_t(part));
        tool.Accept(creator);
        meshes[i] = creator.GetMesh();
    }
    // The meshes were made one part at a time, so what concerns neighbours has to be done here,
    // while they are all at hand and not yet members of a group.
    CloseGapsBetweenParts({meshes.begin(), meshes.end()}, offset);
    // Nothing left is an error on this route, whereas CreateFromRevolvedTool answers it with an
    // empty pointer.
    if (CountPoints(meshes) == 0)
        throw qxCollisionCheckFormatException(qxVemoCollisionCheckException::ProfileToleranceTooLarge, name);
    return Creator::CreateGroupFromMeshes(meshes, Creator::MakeOffsetName(name, offset));
}

// A wire is tested as a plain end mill of its diameter. Its length serves for both lengths of the
// mill, and the holder and arbor are given nothing but the units.
cadcam::qxEndMill MakeEndMill(const cadcam::qxWireTool& wire) {
    const std::int32_t units = wire.GetUnits();
    return {wire.GetDiameter(), cadcam::qxHolder(units), wire.GetLength(),
            wire.GetLength(),   cadcam::qxArbor(units),  units};
}

} // namespace

ObjectPtr qxSolidCollObjectCreator::CreateFromTool(const misc::qxAutoPointer<const cadcam::qxTool>& tool,
                                                   const qxstring& name, qxToolPartFlags parts,
                                                   double tolerance, double offset) {
    // A missing tool and a revolved tool of which nothing is left give the same empty pointer, so
    // a caller can't tell them apart.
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
        // The converted tool comes back through this switch, so it has to belong to a family named
        // above, or the calls would not end.
        return CreateFromTool(cadcam::qxToolToGenericToolConverter::Convert(*tool), name, parts, tolerance,
                              offset);
    }
}

ObjectPtr qxSolidCollObjectCreator::CreateGroupFromShapeLists(const ToolShapeLists& lists,
                                                              const qxstring& name) {
    const auto factory = solid::CreateCollObjectFactory();
    auto* group = new collision::qxCollGroup<double>;
    // The object owns the group from here on, also when the factory throws; the plain pointer is
    // kept for Add and the fields of the group.
    const ObjectPtr object(group);
    group->name = name;
    for (unsigned i = 0; i < lists.size(); ++i) {
        if (lists[i].GetCount() == 0) continue;
        const qxToolPartFlags part = ToToolPartInformation(i);
        const ObjectPtr member = factory->CreateGroupFrom3dObjects(lists[i], MakePartName(name, part));
        // The name with the part goes to the factory, while the member bears the group's name. Its
        // flag is what tells the parts apart.
        member->name = name;
        member->flags = part;
        group->Add(member);
    }
    return object;
}

ObjectPtr qxSolidCollObjectCreator::CreateGroupFromMeshes(const ToolMeshes& meshes, const qxstring& name) {
    const auto factory = solid::CreateCollObjectFactory();
    auto* group = new collision::qxCollGroup<double>;
    const ObjectPtr object(group);
    for (unsigned i = 0; i < meshes.size(); ++i) {
        // The pointer is empty for a part that was skipped, and the points are empty where the
        // offset left nothing. Neither becomes a member.
        if (!meshes[i] || std::as_const(*meshes[i]).GetPoints().empty()) continue;
        const qxToolPartFlags part = ToToolPartInformation(i);
        const ObjectPtr member = factory->CreateFrom3dObject(*meshes[i], MakePartName(name, part));
        member->flags = part;
        group->Add(member);
    }
    return object;
}

qxstring qxSolidCollObjectCreator::MakeOffsetName(const qxstring& name, double offset) {
    // The suffix is added for an offset of zero too, so groups made from tools have a name even if
    // the caller gave none.
    return name + u", offset " + misc::ToString(offset, 4);
}

qxstring qxSolidCollObjectCreator::MakePartName(const qxstring& name, qxToolPartFlags parts) {
    const bool isNamed = !name.Text().empty();
    // A whole tool without a name falls through and is named by the list of its parts.
    if (isNamed && parts == cadcam::qxAllPartsFlag) return name;
    qxstring list;
    for (const cadcam::qxToolPartKind& part : cadcam::qxToolPartKinds)
        if (parts & part.flag) list += (list.Text().empty() ? u"" : u" + ") + qxstring(part.name);
    return isNamed ? name + u" (" + list + u")" : list;
}

qxToolPartFlags qxSolidCollObjectCreator::ToToolPartInformation(unsigned index) {
    if (index >= cadcam::qxToolPartKinds.size())
        throw misc::qxException(0, u"Can not convert given index to ToolPartInformation!");
    return cadcam::qxToolPartKinds[index].flag;
}

unsigned qxSolidCollObjectCreator::ToPartIndex(qxToolPartFlags part) {
    // Whole flag values are compared, so a combination of two parts matches no entry and throws.
    const auto kind = std::ranges::find(cadcam::qxToolPartKinds, part, &cadcam::qxToolPartKind::flag);
    if (kind == cadcam::qxToolPartKinds.end())
        throw misc::qxException(0, u"Can not convert given ToolPartInformation to index!");
    return unsigned(kind - cadcam::qxToolPartKinds.begin());
}

} // namespace cc
