/*
 * Reads the records of tools that are made up of parts, such as extruded, sawing and generic ones,
 * and of a few with fixed parameter lists. ReadSpecialTool creates a SpecialToolRecord around the
 * reader, and Read chooses the method by the record code. The methods read units, numbers and
 * whole parts in stream order, branch on the version where the layout changed, and hand the
 * results to a constructor whose order often differs. Parts are therefore read into locals first,
 * so that a constructor call contains one read at most.
 */
#include "serialization/qxBITools.h"
#include "tools/qxExtrudedTools.h"
#include "tools/qxGenericRevolvedTool.h"
#include "tools/qxGenericTool.h"
#include "tools/qxSawingTools.h"
#include "tools/qxSpecialTools.h"

namespace cadcam {
namespace {

using CuttingPart = qxCuttingPartDefinition<double>;
using NonCuttingPart = qxNonCuttingPartDefinition<double>;

// A part whose solid has no initialised bounding box counts as absent. Records have no flag for
// that, so the extruded tools decide by this test.
template<class Part> bool IsEmpty(const Part& part) {
    return !part.GetSolidDefinition()->GetBoundingBox().IsInitialized();
}

// Copies the part into a new object and pairs it with a default-constructed matrix. ReadEntries
// then overwrites the matrix elements, while ReadExtrudedToolOfBranch leaves them as they are.
template<class Part> qxToolPartEntry<Part> PlaceAtOrigin(const Part& part) {
    return {misc::MakeAuto<Part>(part), misc::MakeAuto<qxMatrix<double, 4, 4>>()};
}

} // namespace

// Tools that are given by their parts, and those that are like no other.
class qxBITools::SpecialToolRecord {
public:
    explicit SpecialToolRecord(qxBITools& reader) : mReader(reader), mVersion(reader.mVersion) {}

    Tool Read(ToolRecordCode code) {
        using enum ToolRecordCode;
        switch (code) {
        case GenericRevolvedTool:
            return ReadGenericRevolvedTool();
        case GenericExtrudedTool:
            // That one version number has a layout of its own, so it is compared for equality and
            // kept away from the version ranges in ReadGenericExtrudedTool.
            return mVersion == BranchVersion ? ReadExtrudedToolOfBranch() : ReadGenericExtrudedTool();
        case WireTool:
            return ReadWireTool();
        case GenericSawingTool:
            return ReadGenericSawingTool();
        case ChainSawTool:
            return ReadChainSawTool();
        case GenericTool:
            return ReadGenericTool();
        case OpticDiamondTool:
            return ReadOpticDiamondTool();
        case RavlinTool:
            return ReadRavlinTool();
        default:
            return {};
        }
    }

private:
    double Number() { return mReader.Read<double>(); }
    std::int32_t Option() { return mReader.Read<std::int32_t>(); }

    Tool ReadGenericRevolvedTool() {
        // Three changes of the layout: a list of parts replaces the two fixed ones, a text is
        // added at the end, and later the arbor and holder move into the list. Each later layout
        // includes the earlier changes.
        const bool hasPartList = mVersion >= 260, hasText = mVersion >= 1031,
                   hasArborAndHolderInList = mVersion >= 2066;
        const std::int32_t units = mReader.ReadUnits();
        if (!hasPartList) {
            const auto cuttingPart = mReader.ReadPart<CuttingPart>();
            const auto nonCuttingPart = mReader.ReadPart<NonCuttingPart>();
            // The arbor comes before the holder in the stream, but after it in the constructor. As
            // arguments have no fixed order of evaluation, it can't be read inside the call.
            const qxArbor arbor = mReader.ReadArbor();
            return misc::MakeAuto<qxGenericRevolvedTool>(mReader.ReadHolder(), arbor, nonCuttingPart,
                                                         cuttingPart, units);
        }
        qxGenericRevolvedTool::Parts parts;
        // A count of zero leaves the list empty and is no error here.
        for (std::size_t left = mReader.ReadCount(); left > 0; --left)
            parts.push_back(mReader.ReadToolPartDefinition());
        misc::qxAutoPointer<qxGenericRevolvedTool> tool;
        // Here the list is complete, and reading an arbor or holder as well would consume the text
        // behind it.
        if (hasArborAndHolderInList) {
            tool = misc::MakeAuto<qxGenericRevolvedTool>(parts, units);
        } else {
            const qxArbor arbor = mReader.ReadArbor();
            tool = misc::MakeAuto<qxGenericRevolvedTool>(mReader.ReadHolder(), arbor, parts, units);
        }
        // The text ends the record, so it can be read only after the arbor and holder of the older
        // layout.
        if (hasText) tool->SetText(mReader.Read<qxstring>());
        return tool;
    }

    Tool ReadGenericExtrudedTool() {
        const std::int32_t units = mReader.ReadUnits();
        const auto cuttingPart = mReader.ReadPart<CuttingPart>();
        // Only within this range does an arbor stand ahead of the holder; before and after it the
        // holder follows the cutting part directly.
        const bool hasArbor = mVersion >= 745 && mVersion <= 899;
        if (!hasArbor) return misc::MakeAuto<qxGenericExtrudedTool>(cuttingPart, mReader.ReadHolder(), units);
        const qxArbor arbor = mReader.ReadArbor();
        const qxHolder holder = mReader.ReadHolder();
        // The tool has room for a holder but not for an arbor. An empty arbor is dropped, an arbor
        // without a holder takes the holder's place below, and having both can't be represented,
        // so that throws.
        if (IsEmpty(arbor)) return misc::MakeAuto<qxGenericExtrudedTool>(cuttingPart, holder, units);
        if (!IsEmpty(holder))
            throw misc::qxException(0, "Experimental support for qxGenericExtrudedTool with arbors and "
                                       "holders was removed cadcam::qxBITools::operator >>");
        return misc::MakeAuto<qxGenericExtrudedTool>(cuttingPart, qxHolder(*arbor.GetSolidDefinition()),
                                                     units);
    }

    // There such a tool could have an arbor; nowadays that takes a generic tool.
    Tool ReadExtrudedToolOfBranch() {
        const std::int32_t units = mReader.ReadUnits();
        const auto cuttingPart = mReader.ReadPart<CuttingPart>();
        const qxArbor arbor = mReader.ReadArbor();
        const qxHolder holder = mReader.ReadHolder();
        if (IsEmpty(arbor)) return misc::MakeAuto<qxGenericExtrudedTool>(cuttingPart, holder, units);
        // With an arbor the result is a qxGenericTool, so callers can't rely on the record code
        // for the class they get. The holder is passed on without a test for emptiness, and the
        // list of non-cutting parts stays empty.
        return misc::MakeAuto<qxGenericTool>(
            qxGenericTool::Holders{PlaceAtOrigin(holder)}, qxGenericTool::Arbors{PlaceAtOrigin(arbor)},
            qxGenericTool::NonCuttingParts(), qxGenericTool::CuttingParts{PlaceAtOrigin(cuttingPart)}, units);
    }

    Tool ReadWireTool() {
        const bool hasDoubles = mVersion >= 1026;
        const std::int32_t units = mReader.ReadUnits();
        // Older streams hold floats, which must be read as such, since a double would take the
        // bytes of two values.
        const auto readLength = [&] { return hasDoubles ? Number() : double(mReader.Read<float>()); };
        const double diameter = readLength(), length = readLength();
        // Without the flag in the stream the wire counts as infinite. The short circuit ensures
        // that the bool is read only where it exists.
        const bool infinite = !mReader.IsFrom(599) || mReader.Read<bool>();
        return misc::MakeAuto<qxWireTool>(diameter, length, units, infinite);
    }

    Tool ReadGenericSawingTool() {
        // Such an old record holds nothing at all, so not even the units are read.
        if (mVersion < 424) return misc::MakeAuto<qxGenericSawingTool>();
        const std::int32_t units = mReader.ReadUnits();
        const double bladeThickness = Number();
        return misc::MakeAuto<qxGenericSawingTool>(mReader.ReadHolder(), bladeThickness, units);
    }

    Tool ReadChainSawTool() {
        const std::int32_t units = mReader.ReadUnits();
        // Unlike the sawing tool above, an old chain saw record does hold units. They are consumed
        // before this return and then dropped.
        if (mVersion < 423) return misc::MakeAuto<qxChainSawTool>();
        const double cornerRadius = Number();
        const std::int32_t option1 = Option(), option2 = Option();
        const double bladeWidth = Number(), bladeThickness = Number(), bladeLength = Number(),
                     straightBladeLength = Number(), bladeUpperWidth = Number();
        // The holder closes the record but opens the argument list; being the only read in the
        // call, it still comes last.
        return misc::MakeAuto<qxChainSawTool>(mReader.ReadHolder(), cornerRadius, option1, option2,
                                              bladeWidth, bladeThickness, bladeLength, straightBladeLength,
                                              bladeUpperWidth, units);
    }

    // Reads as many parts as told, each followed at once by the elements of its placement. Since
    // readPart finishes before the matrix is filled, the two can't get mixed up.
    template<class Part, class ReadPart>
    qxToolPartEntries<Part> ReadEntries(std::size_t count, const ReadPart& readPart) {
        qxToolPartEntries<Part> entries;
        for (; count > 0; --count) {
            entries.push_back(PlaceAtOrigin<Part>(readPart()));
            for (double& element : entries.back().placement->m) element = Number();
        }
        return entries;
    }
    Tool ReadGenericTool() {
        const std::int32_t units = mReader.ReadUnits();
        // All four counts stand together ahead of the first part, so they must be read before any
        // list.
        const std::size_t arborCount = mReader.ReadCount(), holderCount = mReader.ReadCount(),
                          cuttingPartCount = mReader.ReadCount(), nonCuttingPartCount = mReader.ReadCount();
        // The lists follow in the order of their counts: arbors, holders, cutting and then
        // non-cutting parts. The constructor takes them in a different order.
        const auto arbors = ReadEntries<qxArbor>(arborCount, [this] { return mReader.ReadArbor(); });
        const auto holders = ReadEntries<qxHolder>(holderCount, [this] { return mReader.ReadHolder(); });
        const auto cuttingParts =
            ReadEntries<CuttingPart>(cuttingPartCount, [this] { return mReader.ReadPart<CuttingPart>(); });
        const auto nonCuttingParts = ReadEntries<NonCuttingPart>(
            nonCuttingPartCount, [this] { return mReader.ReadPart<NonCuttingPart>(); });
        return misc::MakeAuto<qxGenericTool>(holders, arbors, nonCuttingParts, cuttingParts, units);
    }

    Tool ReadOpticDiamondTool() {
        if (!mReader.IsFrom(877)) return misc::MakeAuto<qxOpticDiamondTool>();
        const std::int32_t units = mReader.ReadUnits();
        const double radius = Number(), includedAngle = Number();
        const std::int32_t clearanceType = Option();
        const double clearanceAngle = Number(), rakeAngle = Number();
        const std::int32_t midPlaneOption = Option();
        const double length = Number(), width = Number(), thickness = Number();
        // Here the holder precedes the arbor, the reverse of the generic tools, so the holder is
        // the one that needs a local.
        const qxHolder holder = mReader.ReadHolder();
        return misc::MakeAuto<qxOpticDiamondTool>(holder, mReader.ReadArbor(), radius, includedAngle,
                                                  clearanceType, clearanceAngle, rakeAngle, midPlaneOption,
                                                  length, width, thickness, units);
    }

    Tool ReadRavlinTool() {
        if (!mReader.IsFrom(877)) return misc::MakeAuto<qxRavlinTool>();
        const std::int32_t units = mReader.ReadUnits();
        std::array<double, 8> parameters;
        for (std::size_t i = 0; i < 7; ++i) parameters[i] = Number();
        // Seven parameters are in every record that gets here, the eighth only from version 1073;
        // older ones get 2.2 so that the array is complete.
        parameters[7] = mVersion >= 1073 ? Number() : 2.2;
        const qxHolder holder = mReader.ReadHolder();
        return misc::MakeAuto<qxRavlinTool>(holder, mReader.ReadArbor(), parameters, units);
    }

    qxBITools& mReader;
    const std::uint32_t mVersion;
};

// A code that Read doesn't know gives a value-initialised Tool and leaves the stream untouched.
qxBITools::Tool qxBITools::ReadSpecialTool(ToolRecordCode code) {
    return SpecialToolRecord(*this).Read(code);
}

} // namespace cadcam
