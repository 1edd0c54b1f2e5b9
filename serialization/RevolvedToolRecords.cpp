/*
 * Reads the records of revolved tools from a binary stream and builds the tool objects, filling in
 * what older versions did not store. ReadRevolvedTool wraps the reader in a short-lived
 * RevolvedToolRecord, whose Read picks a layout by the record code. Typically the units come
 * first, then the fields of the class, and then ReadCommon takes the diameter, lengths, arbor,
 * holder and shoulder. The Make helpers put these values into the order the constructors expect.
 * The reads share one stream position, so their order and number must match the version that wrote
 * the record, or what follows is misread.
 */
#include "serialization/qxBITools.h"
#include "tools/qxBarrelAdvancedMill.h"
#include "tools/qxDrills.h"

#include <algorithm>
#include <cmath>
#include <tuple>

namespace cadcam {
namespace {

// What the record of every revolved tool with parameters ends with.
struct TypedRevolvedToolParameters {
    // The units of the tool itself; the shoulder carries its own, which can differ.
    std::int32_t units;
    double diameter, fluteLength, shoulderLength;
    qxArbor arbor;
    qxHolder holder;
    double shoulderDiameter, shoulderBaseLength;
    std::int32_t shoulderUnits;

    qxShoulder MakeShoulder() const { return {shoulderDiameter, shoulderBaseLength, shoulderUnits}; }
};

// The parameters of the class stand between the common ones.
template<class Tool, class... Own>
misc::qxAutoPointer<Tool> Make(const TypedRevolvedToolParameters& common, const Own&... own) {
    // The constructors want the shoulder length ahead of the flute length, while the record and
    // this struct have them the other way round. Both are doubles, so the compiler would not
    // notice a swap.
    return misc::MakeAuto<Tool>(common.diameter, common.holder, common.shoulderLength, common.fluteLength,
                                common.arbor, own..., common.MakeShoulder(), common.units);
}

} // namespace

class qxBITools::RevolvedToolRecord {
public:
    // The version is copied here, so the reader must know it before a record object is made.
    explicit RevolvedToolRecord(qxBITools& reader) : mReader(reader), mVersion(reader.mVersion) {}

    Tool Read(ToolRecordCode code) {
        using enum ToolRecordCode;
        using Real = double;
        using Option = std::int32_t;
        // The type lists give the fields of the class in stream order: qxTapRH reads a double, an
        // int32, a double and an int32 between the units and the common parameters. Classes with a
        // method of their own have fields that depend on the version, or constructors that take
        // the values in another way. An unknown code consumes nothing and gives a
        // value-initialised Tool.
        switch (code) {
        case CtrDrill:
            return ReadCtrDrill();
        case SpotDrill:
            return ReadFields<qxSpotDrill, Real>();
        case Drill:
            return ReadFields<qxDrill, Real>();
        case TapRH:
            return ReadFields<qxTapRH, Real, Option, Real, Option>();
        case TapLH:
            return ReadFields<qxTapLH, Real, Option, Real, Option>();
        case Reamer:
            return ReadReamer();
        case BoreBar:
            return ReadFields<qxBoreBar, Real, Real, Option>();
        case CntrBore:
            return ReadFields<qxCntrBore>();
        case CSink:
            return ReadFields<qxCSink, Real, Option, Real>();
        case EndMill:
            return ReadFields<qxEndMill>();
        case SpherMill:
            return ReadFields<qxSpherMill>();
        case ChamferMill:
            return ReadChamferMill();
        case FaceMill:
            return ReadFields<qxFaceMill, Real, Real, Real, Option>();
        case SlotMill:
            return ReadSlotMill();
        case RadMill:
            return ReadFields<qxRadMill, Real>();
        case DoveMill:
            return ReadDoveMill();
        case TaperMill:
            return ReadTaperMill();
        case LolMill:
            return ReadLolMill();
        case BullMill:
            return ReadFields<qxBullMill, Real>();
        case BarrelMill:
            return ReadBarrelMill();
        case ConvexTipMill:
            return ReadConvexTipMill();
        case BarrelAdvancedMill:
            return ReadBarrelAdvancedMill();
        case BarrelTangentMill:
            return ReadBarrelTangentMill();
        case BarrelLensMill:
            return ReadBarrelLensMill();
        case BarrelTaperMill:
            return ReadBarrelTaperMill();
        case BarrelBarrSecMill:
            return ReadBarrelBarrSecMill();
        case BarrelDProfMill:
            return ReadBarrelDProfMill();
        default:
            return {};
        }
    }

private:
    double Number() { return mReader.Read<double>(); }
    std::int32_t Option() { return mReader.Read<std::int32_t>(); }
    // Older streams have no such field, so nothing may be read for them; the stream position stays
    // where it is and the fallback is used.
    double NumberFrom(std::uint32_t version, double otherwise) {
        return mVersion >= version ? Number() : otherwise;
    }

    // Of classes whose constructors take the parameters as the record has them.
    template<class Class, class... Fields> Tool ReadFields() {
        // The units stand ahead of the fields of the class, yet are needed only with the common
        // parameters, so they wait in a local.
        const std::int32_t units = mReader.ReadUnits();
        const std::tuple<Fields...> own{mReader.Read<Fields>()...}; // in this order, thanks to the braces
        // ReadCommon runs inside the call, but by then the tuple is complete, so the common
        // parameters are still read after the fields of the class.
        return std::apply([&](auto... field) { return Make<Class>(ReadCommon(units), field...); }, own);
    }

    // Takes the part that the revolved records share, starting behind the units, which the caller
    // has read already. The steps follow the stream and can't be rearranged.
    TypedRevolvedToolParameters ReadCommon(std::int32_t units) {
        const double diameter = Number(), fluteLength = Number(), shoulderLength = Number();
        // The old arbor cylinder needs the shoulder length, which is why that is read before.
        // Arbor and holder changed at different versions: a stream of version 22 has a cylinder
        // for the arbor but a full holder.
        const qxArbor arbor = mVersion >= 23 ? mReader.ReadArbor() : ReadArborCylinder(shoulderLength);
        const qxHolder holder = mVersion >= 22 ? mReader.ReadHolder() : ReadHolderCylinder();
        // Until a stored shoulder replaces it, the shoulder continues the cutting part: with
        // diameter 10 and flute length 20 it gets diameter 10, base length 20 and the units of the
        // holder.
        TypedRevolvedToolParameters common{units,  diameter, fluteLength, shoulderLength,   arbor,
                                           holder, diameter, fluteLength, holder.GetUnits()};
        if (mVersion >= 130) {
            // Version 130 itself stores the two shoulder values without units, so the default
            // units of the reader stand in; later versions store the units ahead of the values.
            common.shoulderUnits = mVersion > 130 ? mReader.ReadUnits() : mReader.mDefaultUnits;
            common.shoulderDiameter = Number();
            common.shoulderBaseLength = Number();
        }
        return common;
    }
    // The length was measured from the tip, so that it could end within the tool.
    qxArbor ReadArborCylinder(double shoulderLength) {
        // With a shoulder length of 30, a stored length of 50 leaves an arbor of height 20, and a
        // stored 25 gives -5, which the next line turns into 0.
        const double diameter = Number(), height = Number() - shoulderLength;
        return CreateArborDefinition(diameter, std::max(height, 0.0), mReader.mDefaultUnits);
    }
    qxHolder ReadHolderCylinder() {
        const double diameter = Number(), height = Number();
        return CreateHolderDefinition(diameter, std::max(height, 0.0), mReader.mDefaultUnits);
    }

    // Old streams hold no shoulder that fits tools which widen above the tip; their constructors know one.
    bool HasFittingShoulder() const { return mVersion >= 154; }
    template<class Class, class... Own>
    Tool MakeWidening(const TypedRevolvedToolParameters& common, const Own&... own) {
        // From version 130 to 153 a shoulder has been read but is dropped here. The reading can't
        // be skipped, as the values are in the stream all the same.
        if (HasFittingShoulder()) return Make<Class>(common, own...);
        return misc::MakeAuto<Class>(common.diameter, common.holder, common.shoulderLength,
                                     common.fluteLength, common.arbor, own..., common.units);
    }

    Tool ReadCtrDrill() {
        const std::int32_t units = mReader.ReadUnits();
        const double tipAngle = Number(), shoulderAngle = Number();
        // Both answers are needed twice: here, to know whether a field is in the stream, and after
        // ReadCommon, to know whether a default is due.
        const bool hasTipDiameter = mReader.IsFrom(729), hasTipLength = mReader.IsFrom(832);
        double tipDiameter = hasTipDiameter ? Number() : 0, tipLength = hasTipLength ? Number() : 0;
        const auto common = ReadCommon(units);
        // The defaults depend on the diameter, which is known only once the common parameters are
        // read. A diameter of 12 gives a tip diameter of 8 and a tip length of 6.
        if (!hasTipDiameter) tipDiameter = common.diameter * (2.0 / 3);
        if (!hasTipLength) tipLength = common.diameter / 2;
        return Make<qxCtrDrill>(common, tipAngle, shoulderAngle, tipDiameter, tipLength);
    }

    Tool ReadReamer() {
        const auto common = ReadCommon(mReader.ReadUnits());
        // Unlike the fields of the other classes here, this one follows the common parameters. The
        // constructor takes it last too, behind the units, so Make doesn't fit.
        const double chamferDistance = mReader.IsFrom(823) ? Number() : 0;
        return misc::MakeAuto<qxReamer>(common.diameter, common.holder, common.shoulderLength,
                                        common.fluteLength, common.arbor, common.MakeShoulder(), common.units,
                                        chamferDistance);
    }

    Tool ReadChamferMill() {
        const std::int32_t units = mReader.ReadUnits();
        const double cornerRadius = Number();
        const std::int32_t cornerRadiusType = Option();
        const double taperAngle = Number(), outsideDiameter = Number();
        // The record has the radius type ahead of the angle, the constructor has it last; hence
        // the locals instead of ReadFields.
        return MakeWidening<qxChamferMill>(ReadCommon(units), cornerRadius, taperAngle, outsideDiameter,
                                           cornerRadiusType);
    }

    Tool ReadSlotMill() {
        const std::int32_t units = mReader.ReadUnits();
        // Declarators in one declaration are evaluated from left to right, so several reads may
        // share a statement, which function arguments would not allow. Before version 2119 one
        // radius served both corners: a stored 0.5 becomes the lower and the upper radius.
        const double lowerCornerRadius = Number(), upperCornerRadius = NumberFrom(2119, lowerCornerRadius);
        const std::int32_t cornerRadiusType = Option();
        const auto common = ReadCommon(units);
        // For these streams the constructor without upper radius, shoulder length and shoulder is
        // used, so those values of the common parameters are left out.
        if (mVersion < 552)
            return misc::MakeAuto<qxSlotMill>(common.diameter, common.holder, common.fluteLength,
                                              common.arbor, lowerCornerRadius, cornerRadiusType,
                                              common.units);
        return misc::MakeAuto<qxSlotMill>(common.diameter, common.holder, common.fluteLength, common.arbor,
                                          lowerCornerRadius, upperCornerRadius, cornerRadiusType,
                                          common.shoulderLength, common.MakeShoulder(), common.units);
    }

    Tool ReadDoveMill() {
        const std::int32_t units = mReader.ReadUnits();
        const double cornerRadius = Number(), taperAngle = Number();
        const std::int32_t cornerRadiusType = Option();
        // The fields are in constructor order, but ReadFields would pass the shoulder for old
        // streams as well, which MakeWidening avoids.
        return MakeWidening<qxDoveMill>(ReadCommon(units), cornerRadius, taperAngle, cornerRadiusType);
    }

    Tool ReadTaperMill() {
        constexpr std::uint32_t raisedDiameter = 4;
        const std::int32_t units = mReader.ReadUnits();
        const double cornerRadius = Number(), taperAngle = Number();
        const std::int32_t cornerRadiusType = Option();
        auto common = ReadCommon(units);
        // A corner radius of 3 needs a diameter of at least 6, so a stored 5 is raised to 6 and
        // the change is reported as lost data. The small margin keeps rounding noise from counting
        // as a change. The shoulder diameter keeps the old value, which does no harm, since
        // MakeWidening ignores the shoulder at these versions.
        if (mVersion < 33 && 2 * cornerRadius - 1e-6 > common.diameter) {
            common.diameter = 2 * cornerRadius;
            mReader.AddLostData(raisedDiameter);
        }
        return MakeWidening<qxTaperMill>(common, cornerRadius, taperAngle, cornerRadiusType);
    }

    Tool ReadLolMill() {
        const std::int32_t units = mReader.ReadUnits();
        const bool hasOutsideDiameter = mVersion >= 155;
        double outsideDiameter = hasOutsideDiameter ? Number() : 0;
        auto common = ReadCommon(units);
        if (!hasOutsideDiameter)
            outsideDiameter = qxLolMill(common.diameter, common.holder, common.shoulderLength,
                                        common.fluteLength, common.arbor, common.units)
                                  .GetOutsideDiameter();
        // This must come after the outside diameter is known, read or derived, and before the tool
        // is built from the changed values.
        if (mVersion < 302) RepairLolMill(common, outsideDiameter);
        return MakeWidening<qxLolMill>(common, outsideDiameter);
    }
    // Changes its arguments in place and reports a code for each kind of change. Before version
    // 154 a raised shoulder has no effect on the tool, as MakeWidening leaves it out, but the
    // flute length and the outside diameter still count.
    void RepairLolMill(TypedRevolvedToolParameters& common, double& outsideDiameter) {
        constexpr double tolerance = 1e-12;
        constexpr std::uint32_t raisedShoulder = 19, raisedFlutes = 20, replacedOutsideDiameter = 21;
        // If both diameters agree, the flute length isn't checked either. With an outside diameter
        // of 12, a shoulder diameter of 10, a diameter of 12 and a flute length of 4, the shoulder
        // is raised to 12 and the flutes to 6.
        if (std::abs(outsideDiameter - common.shoulderDiameter) > tolerance) {
            if (outsideDiameter - tolerance > common.shoulderDiameter) {
                common.shoulderDiameter = outsideDiameter;
                mReader.AddLostData(raisedShoulder);
            }
            if (common.diameter / 2 - tolerance > common.fluteLength) {
                common.fluteLength = common.diameter / 2;
                mReader.AddLostData(raisedFlutes);
            }
        }
        // A zero is replaced only after the comparison above. Done earlier, it would make both
        // diameters equal, and the flute length would go unchecked.
        if (std::abs(outsideDiameter) <= tolerance) {
            outsideDiameter = common.shoulderDiameter;
            mReader.AddLostData(replacedOutsideDiameter);
        }
    }

    Tool ReadConvexTipMill() {
        const std::int32_t units = mReader.ReadUnits();
        const double cornerRadius = Number(), convexTipRadius = Number(), flatnessRadius = NumberFrom(287, 0);
        return Make<qxConvexTipMill>(ReadCommon(units), cornerRadius, convexTipRadius, flatnessRadius);
    }

    Tool ReadBarrelMill() {
        const std::int32_t units = mReader.ReadUnits();
        const double upperDiameter = Number(), cornerRadius = Number(), profileRadius = Number();
        // Only these versions wrote seven more values at this place. They are dropped, but must be
        // consumed with their own types, in this order, for ReadCommon to start at the diameter.
        const bool hasForgottenFields = mVersion >= 741 && mVersion <= 753;
        if (hasForgottenFields) {
            Number();
            for (int i = 0; i < 3; ++i) Option();
            Number();
            Option();
            Number();
        }
        const auto common = ReadCommon(units);
        // The constructor wants the upper diameter ahead of the common one, so none of the Make
        // helpers fits, and the choice of MakeWidening is repeated here.
        if (!HasFittingShoulder())
            return misc::MakeAuto<qxBarrelMill>(upperDiameter, common.diameter, common.holder,
                                                common.shoulderLength, common.fluteLength, common.arbor,
                                                cornerRadius, profileRadius, common.units);
        return misc::MakeAuto<qxBarrelMill>(upperDiameter, common.diameter, common.holder,
                                            common.shoulderLength, common.fluteLength, common.arbor,
                                            cornerRadius, profileRadius, common.MakeShoulder(), common.units);
    }

    // A definition is stored as units, type and value. Separate statements keep the reads in that
    // order.
    template<class Definition> Definition ReadDefinition() {
        Definition definition(mReader.ReadUnits());
        definition.SetType(std::uint32_t(Option()));
        definition.SetValue(Number());
        return definition;
    }
    Tool ReadBarrelAdvancedMill() {
        const std::int32_t units = mReader.ReadUnits();
        const double profileRadius = Number(), cornerRadius = Number();
        for (int i = 0; i < 2; ++i) Number(); // these follow from the others, as do two more
        const std::int32_t cornerRadiusType = Option();
        for (int i = 0; i < 2; ++i) Number();
        const auto fluteHeight = ReadDefinition<qxBarrelAdvancedMill::FluteHeightDefinition>();
        const auto axialPosition = ReadDefinition<qxBarrelAdvancedMill::AxialPositionDefinition>();
        const auto radialPosition = ReadDefinition<qxBarrelAdvancedMill::RadialPositionDefinition>();
        const auto common = ReadCommon(units);
        // The diameter and flute length from ReadCommon are not passed on; this constructor gets
        // the flute height and the two positions as definitions instead.
        return misc::MakeAuto<qxBarrelAdvancedMill>(
            fluteHeight, axialPosition, radialPosition, cornerRadiusType, cornerRadius, common.shoulderLength,
            profileRadius, common.holder, common.arbor, common.MakeShoulder(), common.units);
    }

    Tool ReadBarrelTangentMill() {
        const std::int32_t units = mReader.ReadUnits();
        // The value must be consumed although it isn't used, or the profile radius would be read
        // from its place.
        Number(); // the diameter, which comes again
        const double profileRadius = Number(), cornerRadius = Number();
        const auto common = ReadCommon(units);
        return MakeBarrel<qxBarrelTangentMill>(common, common.diameter, profileRadius, cornerRadius);
    }

    Tool ReadBarrelLensMill() {
        const std::int32_t units = mReader.ReadUnits();
        const double lensRadius = Number(), cornerRadius = Number();
        // The record starts with the lens radius, the constructor with the corner radius.
        return Make<qxBarrelLensMill>(ReadCommon(units), cornerRadius, lensRadius);
    }

    // The records of the newest classes were empty at first.
    Tool ReadBarrelTaperMill() {
        // An empty record lacks even the units, so this has to return before the first read;
        // otherwise it would eat into whatever comes next in the stream.
        if (mVersion < 1119) return misc::MakeAuto<qxBarrelTaperMill>();
        const std::int32_t units = mReader.ReadUnits();
        const double taperAngle = Number(), cornerRadius = Number(), profileRadius = Number(),
                     upperCornerRadius = Number(), tipDiameter = NumberFrom(2031, 0);
        const auto common = ReadCommon(units);
        return MakeBarrel<qxBarrelTaperMill>(common, common.diameter, taperAngle, cornerRadius, profileRadius,
                                             upperCornerRadius, tipDiameter);
    }

    Tool ReadBarrelBarrSecMill() {
        if (mVersion < 2085) return misc::MakeAuto<qxBarrelBarrSecMill>();
        const std::int32_t units = mReader.ReadUnits();
        const double upperDiameter = Number(), upperCornerRadius = Number(), profileRadius = Number(),
                     cornerRadius = Number(), profileAxialPosition = Number();
        const auto common = ReadCommon(units);
        // The common diameter goes between the corner radius and the axial position, not to the
        // front as in the other calls of MakeBarrel.
        return MakeBarrel<qxBarrelBarrSecMill>(common, upperDiameter, upperCornerRadius, profileRadius,
                                               cornerRadius, common.diameter, profileAxialPosition);
    }

    Tool ReadBarrelDProfMill() {
        if (mVersion < 2085) return misc::MakeAuto<qxBarrelDProfMill>();
        const std::int32_t units = mReader.ReadUnits();
        const double upperProfileRadius = Number(), cornerRadius = Number(), lowerProfileRadius = Number();
        const auto common = ReadCommon(units);
        return MakeBarrel<qxBarrelDProfMill>(common, common.diameter, upperProfileRadius, cornerRadius,
                                             lowerProfileRadius);
    }

    // Here the parameters come first.
    template<class Class, class... Own>
    Tool MakeBarrel(const TypedRevolvedToolParameters& common, const Own&... own) {
        // The common diameter isn't passed from here, as its place varies by class; callers hand
        // it over among their own parameters.
        return misc::MakeAuto<Class>(own..., common.holder, common.shoulderLength, common.fluteLength,
                                     common.arbor, common.MakeShoulder(), common.units);
    }

    // Not owned: the reader must outlive this object, and its stream position moves with each
    // read.
    qxBITools& mReader;
    const std::uint32_t mVersion;
};

qxBITools::Tool qxBITools::ReadRevolvedTool(ToolRecordCode code) {
    // The record object lives for one call; what lasts between records is kept by the reader.
    return RevolvedToolRecord(*this).Read(code);
}

} // namespace cadcam
