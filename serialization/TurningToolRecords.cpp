/*
 * Reads the records of turning tools. ReadTurningTool makes a short-lived TurningToolRecord, whose
 * Read maps the code to a tool class and to the list of fields that this class has of its own.
 * ReadInsert handles what the inserts share, namely thickness, holder and the leftovers of old
 * versions, while the contour tool has its own layout. Records from before a class had any content
 * yield a tool with the default units.
 */
#include "serialization/qxBITools.h"
#include "tools/qxExtrudedTools.h"
#include "tools/qxTurningSolidDefinition.h"

#include <tuple>

namespace cadcam {

// The inserts and what carries them.
class qxBITools::TurningToolRecord {
public:
    explicit TurningToolRecord(qxBITools& reader) : mReader(reader), mVersion(reader.mVersion) {}

    // The template arguments after the class are its own fields in stream order; the number is the
    // insert type for a default holder and doesn't follow the order of the codes. Any other code
    // gives a null tool and reads nothing.
    Tool Read(ToolRecordCode code) {
        using enum ToolRecordCode;
        using Real = double;
        using Option = std::int32_t;
        switch (code) {
        case TriangleTurningTool:
            return ReadInsert<qxTriangleTurningTool, Real, Real>(0);
        case DiamondTurningTool:
            return ReadInsert<qxDiamondTurningTool, Real, Real, Real>(1);
        case ParallelogramTurningTool:
            return ReadInsert<qxParallelogramTurningTool, Real, Real, Real, Real>(2);
        case SquareTurningTool:
            return ReadInsert<qxSquareTurningTool, Real, Real>(3);
        case OctagonalTurningTool:
            return ReadInsert<qxOctagonalTurningTool, Real, Real>(4);
        case PentagonalTurningTool:
            return ReadInsert<qxPentagonalTurningTool, Real, Real>(5);
        case RoundTurningTool:
            return ReadInsert<qxRoundTurningTool, Real>(6);
        case HexagonalTurningTool:
            return ReadInsert<qxHexagonalTurningTool, Real, Real>(7);
        case GrooveTurningTool:
            return ReadInsert<qxGrooveTurningTool, Option, Real, Real, Real, Real, Real, Real>(8);
        case ContourTurningTool:
            return ReadContourTurningTool();
        default:
            return {};
        }
    }

private:
    // Old streams had fields that nobody needs any more.
    template<class... Fields> void Skip() { (mReader.Read<Fields>(), ...); }

    // The records of all inserts were empty at first.
    template<class Insert, class... Fields> Tool ReadInsert(std::uint32_t insertType) {
        // Triangles got their content earlier than the rest: at version 598 a triangle has fields
        // to read, a diamond has none.
        const std::uint32_t firstVersion = std::is_same_v<Insert, qxTriangleTurningTool> ? 595 : 601;
        if (!mReader.IsFrom(firstVersion)) return misc::MakeAuto<Insert>(mReader.mDefaultUnits);
        if (mVersion < 747) mReader.ReadUnits(); // those of the holder count
        const double thickness = mReader.Read<double>();
        // The values are dropped but must be consumed, or the holder would be read from the wrong
        // place.
        if (mVersion <= 716) Skip<double, bool, std::int32_t, std::int32_t>();
        // Versions before 648 store no holder, so one is made to fit the insert type.
        const qxHolder holder = mReader.IsFrom(648)
                                    ? mReader.ReadHolder()
                                    : CreateDefaultTurningHolder(insertType, mReader.mDefaultUnits);
        // One more obsolete number, which grooving tools never had.
        if (mVersion < 916 && !std::is_same_v<Insert, qxGrooveTurningTool>) Skip<double>();

        const std::tuple<Fields...> own{mReader.Read<Fields>()...}; // in this order, thanks to the braces
        // The fields follow holder and thickness in the call, so their list must match the rest of
        // the insert's constructor in number, order and type.
        return std::apply([&](auto... field) { return misc::MakeAuto<Insert>(holder, thickness, field...); },
                          own);
    }

    Tool ReadContourTurningTool() {
        if (!mReader.IsFrom(915)) return misc::MakeAuto<qxContourTurningTool>(mReader.mDefaultUnits);
        qx2dContour<double> insert;
        mReader.mHelper >> insert;
        const double thickness = mReader.Read<double>();
        // Versions 915 to 918 have the insert and its thickness but no holder. Theirs is built
        // around a default solid.
        const qxHolder holder =
            mVersion >= 919 ? mReader.ReadHolder()
                            : qxHolder(qxContourTurningSolidDefinition<double>(mReader.mDefaultUnits));
        return misc::MakeAuto<qxContourTurningTool>(holder, insert, thickness);
    }

    // Only borrowed: the record must not outlive the reader whose stream position it advances.
    qxBITools& mReader;
    const std::uint32_t mVersion;
};

// A null result means that the code isn't one of a turning tool.
qxBITools::Tool qxBITools::ReadTurningTool(ToolRecordCode code) {
    return TurningToolRecord(*this).Read(code);
}

} // namespace cadcam
