/*
 * Rebuilds solids and tool parts from a forward-only stream, so the order of the reads is the
 * format itself. A part is its units followed by a tagged solid: ReadPart gets the units and
 * passes them to ReadSolidDefinition, which picks the solid's class from its tag.
 * ReadToolPartDefinition puts one more tag in front, for the class of the part. Arbors and holders
 * have their own entry points, which share ReadRevolvedPart for the older layouts and for the
 * check of old profiles. Fields that a version lacks must not be read, or everything behind them
 * would shift.
 */
#include "geometry/contour/qx2dContourUtils.h"
#include "geometry/core/qxGeometryUtils.h"
#include "geometry/core/qxcadcamException.h"
#include "serialization/qxBITools.h"
#include "tools/qxSolidDefinitionVisitors.h"
#include "tools/qxToolPartsContainer.h"

#include <cmath>

namespace cadcam {
namespace {

using Contour = qx2dContour<double>;

// Before this version profiles could be anything; since then tools refuse invalid ones.
constexpr std::uint32_t FirstVersionWithValidProfiles = 365;

// Old profiles could also hold the bottom and the top of the part.
void TrimOldProfile(Contour& profile) {
    // The tolerance is absolute, so it means the same length at any distance from the axis.
    const auto areEqual = [](double a, double b) { return std::abs(a - b) <= qxTraits<double>::Eps; };
    // Each pass returns or removes an element, so the loop ends. Two elements are the least with
    // which both pops below have something to take.
    while (profile.GetElements().size() >= 2) {
        const auto &first = *profile.GetElements().front(), &last = *profile.GetElements().back();
        if (qxGeometryUtils::IsArc(first) || qxGeometryUtils::IsArc(last)) return;
        // Copies, because the pops below may destroy the elements behind first and last.
        const qxTPoint2d<double> start = first.GetStartPoint(), firstEnd = first.GetEndPoint(),
                                 lastStart = last.GetStartPoint(), end = last.GetEndPoint();
        // A profile that runs from axis to axis, or back to its start, is complete: its horizontal
        // ends belong to the shape and stay.
        const bool isOnAxis = areEqual(start.x, 0) && areEqual(end.x, 0);
        const bool isClosed = areEqual(start.x, end.x) && areEqual(start.y, end.y);
        if (isOnAxis || isClosed) return;

        // A bottom is a horizontal first line running inwards, a top a horizontal last line
        // running outwards. With a first line from (5, 0) to (2, 0), 5 > 2 makes it a bottom;
        // without it the profile starts at (2, 0), and the next pass tests that new end.
        const bool hasBottom = areEqual(start.y, firstEnd.y) && start.x > firstEnd.x + qxTraits<double>::Eps;
        const bool hasTop = areEqual(end.y, lastStart.y) && end.x > lastStart.x + qxTraits<double>::Eps;
        if (!hasBottom && !hasTop) return;
        if (hasBottom) profile.EditElements().pop_front();
        if (hasTop) profile.EditElements().pop_back();
    }
}

// Tells the errors that speak of a bad profile from other failures, as ReadRevolvedPart may
// replace a part only for the former.
bool IsInvalidProfile(const qxcadcamException& error) {
    constexpr std::uint32_t invalidPart = 2243, invalidArbor = 2317, invalidHolder = 2318;
    const std::uint32_t code = error.GetErrorCode();
    return code == invalidPart || code == invalidArbor || code == invalidHolder;
}

} // namespace

// The units must have been read already, since they precede the tag. A value outside the enum
// matches no case and reaches the throw at the end.
qxBITools::Solid qxBITools::ReadSolidDefinition(std::int32_t units) {
    switch (SolidTag(Read<std::int32_t>())) {
    case SolidTag::Revolved: {
        Contour profile;
        mHelper >> profile;
        // Must happen before the solid is built, which takes the profile as it is then.
        if (mVersion < FirstVersionWithValidProfiles) TrimOldProfile(profile);
        return misc::MakeAuto<qxRevolvedSolidDefinition<double>>(profile, units);
    }
    case SolidTag::Extruded:
        return ReadExtrudedSolid(units);
    case SolidTag::Mesh: {
        const auto solid = misc::MakeAuto<qxMeshSolidDefinition<double>>(units);
        misc::qxAutoPointer<qxTMesh<double>> mesh;
        mHelper.ReadMesh(mesh);
        // The stream may hold no mesh; the solid is then returned without one.
        if (mesh) solid->SetMeshPointer(mesh);
        return solid;
    }
    case SolidTag::Turning:
        return ReadTurningSolid(units);
    case SolidTag::Wire: {
        // Older records end at the tag, so nothing may be read here and the wire gets zero for
        // diameter and length.
        if (!IsFrom(836)) return misc::MakeAuto<qxWireSolidDefinition<double>>(0, 0, units, true);
        // Declarators are evaluated from left to right, arguments in no fixed order. So only one
        // read, the last, may stand in the call below.
        const double diameter = Read<double>(), length = Read<double>();
        return misc::MakeAuto<qxWireSolidDefinition<double>>(diameter, length, units, Read<bool>());
    }
    case SolidTag::ContourTurning: {
        if (!IsFrom(919)) return misc::MakeAuto<qxContourTurningSolidDefinition<double>>(units);
        Contour contour;
        mHelper >> contour;
        const double thickness = Read<double>();
        const auto hand = Read<std::int32_t>(), shankKind = Read<std::int32_t>();
        return misc::MakeAuto<qxContourTurningSolidDefinition<double>>(contour, thickness, hand, shankKind,
                                                                       units);
    }
    }
    // Nothing tells how long an unknown solid is, so reading can't go on behind it.
    constexpr std::uint32_t unknownSolid = 2183;
    throw qxcadcamException(unknownSolid);
}

qxBITools::Solid qxBITools::ReadExtrudedSolid(std::int32_t units) {
    // The two changes came at different versions: a stream of version 850 has a normal but still
    // holds polylines.
    const bool hasContours = IsFrom(881), hasNormal = IsFrom(840);
    const auto readPoint = [this] {
        qxTPoint3d<double> point;
        mHelper >> point;
        return qx3dPoint<double>(point);
    };
    qxExtrudedContourProfile<double> profile;
    for (std::size_t left = ReadCount(); left > 0; --left) {
        Contour& contour = profile.contours.emplace_back();
        if (hasContours) {
            mHelper >> contour;
        } else {
            qx2dPolyLine<double> polyLine;
            mHelper >> polyLine;
            contour = qx2dContourUtils::ConvertPolyLineToContour(polyLine);
        }
    }
    profile.planeOffset = Read<double>();
    // A statement of its own, as the normal precedes the point read in the call below. Without one
    // in the stream, the profile keeps the normal it was constructed with.
    if (hasNormal) profile.planeNormal = readPoint();
    return misc::MakeAuto<qxExtrudedSolidDefinition<double>>(profile, readPoint(), units);
}

qxBITools::Solid qxBITools::ReadTurningSolid(std::int32_t units) {
    if (!IsFrom(648)) return misc::MakeAuto<qxTurningSolidDefinition<double>>(units);
    qxTurningSolidDefinitionParameters<double> holder(units);
    // The list gives the order in the stream. The values are stored signed and converted bit for
    // bit.
    for (std::uint32_t* field : {&holder.insertType, &holder.type, &holder.shankKind, &holder.hand})
        *field = std::uint32_t(Read<std::int32_t>());
    holder.thickness = Read<double>();
    // The count isn't in the stream: the size of holder.parameters decides how many values are
    // taken.
    for (double& parameter : holder.parameters) parameter = Read<double>();
    return misc::MakeAuto<qxTurningSolidDefinition<double>>(holder);
}

// All four classes, arbors and holders too, go straight to ReadPart here, without the version
// checks of ReadRevolvedPart.
qxBITools::Part qxBITools::ReadToolPartDefinition() {
    const auto tag = ToolPartTag(Read<std::int32_t>());
    // The argument carries only a type, from which Definition is deduced; the return type brings
    // the four pointers to a common one.
    const auto read = [this]<class Definition>(std::type_identity<Definition>) -> Part {
        return misc::MakeAuto<Definition>(ReadPart<Definition>());
    };
    switch (tag) {
    case ToolPartTag::CuttingPart:
        return read(std::type_identity<qxCuttingPartDefinition<double>>());
    case ToolPartTag::NonCuttingPart:
        return read(std::type_identity<qxNonCuttingPartDefinition<double>>());
    case ToolPartTag::Arbor:
        return read(std::type_identity<qxArborDefinition<double>>());
    case ToolPartTag::Holder:
        return read(std::type_identity<qxHolderDefinition<double>>());
    }
    constexpr std::uint32_t unknownPart = 2184;
    throw qxcadcamException(unknownPart);
}

template<class Definition> Definition qxBITools::ReadPart() {
    const std::int32_t units = ReadUnits();
    // The temporary pointer keeps the solid alive until the definition is constructed.
    return Definition(*ReadSolidDefinition(units));
}

// The oldest streams hold the profile alone. Up to a later version a part with an invalid profile is replaced
// by an empty one.
template<class Definition>
Definition qxBITools::ReadRevolvedPart(void (*validate)(const qxToolPartDefinition<double>&),
                                       std::uint32_t droppedPart) {
    // Version 60 is the last with the bare profile, 61 the first with a tagged solid.
    const auto part = mVersion > 60 ? ReadPart<Definition>() : ReadBareProfile<Definition>();
    if (mVersion >= FirstVersionWithValidProfiles) return part;
    try {
        // The validator reports by throwing. Error codes that don't concern the profile leave the
        // part as it was read; exceptions of other types pass through to the caller.
        validate(part);
    } catch (const qxcadcamException& error) {
        if (IsInvalidProfile(error)) {
            AddLostData(droppedPart);
            // The whole part has been consumed by now, so the stream stands at the next record
            // although the profile is dropped. The units survive.
            return Definition(part.GetUnits());
        }
    }
    return part;
}

template<class Definition> Definition qxBITools::ReadBareProfile() {
    const std::int32_t units = ReadUnits();
    qxRevolvedSolidDefinition<double> solid(units);
    // Version 48 is the last with a polyline; 49 to 60 hold a contour.
    if (mVersion > 48) {
        Contour profile;
        mHelper >> profile;
        solid.SetContour(profile);
    } else {
        qx2dPolyLine<double> profile;
        mHelper >> profile;
        solid.SetPolyline(profile);
    }
    return Definition(solid);
}

// Arbors and holders differ only in their validator and in the number under which a loss is noted.
qxArborDefinition<double> qxBITools::ReadArbor() {
    constexpr std::uint32_t droppedArbor = 28;
    return ReadRevolvedPart<qxArborDefinition<double>>(ValidateArborPartProfile, droppedArbor);
}

qxHolderDefinition<double> qxBITools::ReadHolder() {
    constexpr std::uint32_t droppedHolder = 29;
    return ReadRevolvedPart<qxHolderDefinition<double>>(ValidateHolderPartProfile, droppedHolder);
}

// The template is defined here, so other source files can link only to what is instantiated.
// ReadRevolvedPart already brings in the versions for arbors and holders.
template qxCuttingPartDefinition<double> qxBITools::ReadPart();
template qxNonCuttingPartDefinition<double> qxBITools::ReadPart();

} // namespace cadcam
