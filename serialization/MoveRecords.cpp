#include "serialization/qxBICadcamTypes2.h"
#include "serialization/qxBOCadcamTypes.h"

#include <cmath>
#include <limits>
#include <numbers>

// Tool positions of toolpaths.
namespace cadcam {
namespace {

// What the records call the classes of moves. The first was a three-axis move without anything else.
enum MoveKind : std::int32_t { BarePosition, FiveAxis, ThreeAxis, SixAxis, MarkedFiveAxis };

// The compact form keeps six decimals, which make half a turn a little more than that, and has no number as
// low as the one that stands for no angle.
double RestoreAngle(double angle) {
    constexpr double halfTurn = std::numbers::pi, rounding = 1e-6;
    if (angle < std::numeric_limits<float>::lowest()) return qx6axMove::NoAngle;
    const double excess = std::abs(angle) - halfTurn;
    return excess > 0 && excess < rounding ? std::copysign(halfTurn, angle) : angle;
}

[[noreturn]] void ThrowUnknownMove() {
    constexpr std::uint32_t unknownMoveType = 2637;
    throw qxcadcamException(unknownMoveType);
}

} // namespace

class qxBOCadcamTypes::qxBinMove : public qxCNCMoveVisitor {
public:
    explicit qxBinMove(qxBOCadcamTypes& types) : mWriter(types.mWriter), mHelper(types.mHelper) {}

    void Visit(const qx6axMove& move) override {
        WriteFiveAxisMove(SixAxis, move);
        mWriter.Write(move.GetAngle());
    }
    void Visit(const qx5axMarkedMove& move) override { WriteFiveAxisMove(MarkedFiveAxis, move); }
    void Visit(const qx5axMove& move) override { WriteFiveAxisMove(FiveAxis, move); }
    void Visit(const qx3axMove& move) override { WriteMove(ThreeAxis, move); }
    void Visit(const qxCNCMove&) override { ThrowUnknownMove(); }

private:
    void WriteMove(std::int32_t kind, const qxCNCMove& move) {
        mWriter.Write(kind);
        mHelper.WritePoint(move.GetPosition());
        mWriter.Write(move.GetFeedrate());
        mWriter.Write(move.IsRapid());
        mWriter.Write(move.GetCollisionState());
        mHelper.WritePoint(move.GetOrientation());
        mWriter.Write(move.GetParameterization());
    }
    void WriteFiveAxisMove(std::int32_t kind, const qx5axMove& move) {
        WriteMove(kind, move);
        mWriter.Write(move.HasAuxiliaryData());
        if (!move.HasAuxiliaryData()) return;
        mHelper.WritePoint(move.GetAuxiliaryPoint());
        mHelper.WritePoint(move.GetAuxiliaryVector());
        mWriter.WriteSize(move.GetAuxiliaryId());
    }

    misc::qxBOBasicTypes& mWriter;
    qxBOHelper& mHelper;
};

qxBOCadcamTypes::Stream& qxBOCadcamTypes::operator<<(const qxCNCMove& move) {
    qxBinMove writer(*this);
    move.AcceptVisitor(writer);
    return mStream;
}

qxTPoint3d<double> qxBICadcamTypes2::ReadPoint() {
    qxTPoint3d<double> point;
    mHelper >> point;
    return point;
}

template<class Move> qxCNCMovePtr qxBICadcamTypes2::ReadMove() {
    constexpr bool hasFiveAxes = std::is_base_of_v<qx5axMove, Move>;
    const auto expectTag = [this](std::int32_t expected) {
        constexpr std::uint32_t wrongVersion = 2335;
        if (Read<std::int32_t>() != expected) throw qxcadcamException(wrongVersion);
    };
    const bool hasClassTag = mVersion < 7, hasOwnTag = hasFiveAxes && (mVersion == 5 || mVersion == 6),
               hasOrientation = hasFiveAxes || mVersion >= 7, hasUnusedField = mVersion < 80,
               hasParameterization = mVersion >= 175, hasAuxiliaryId = mVersion >= 91,
               hasAngle = mVersion >= 5;

    const auto move = misc::MakeAuto<Move>();
    if (hasOwnTag) expectTag(2);
    if (hasClassTag) expectTag(0);
    move->SetPosition(ReadPoint());
    move->SetFeedrate(Read<double>());
    move->SetRapid(Read<bool>());
    if (hasUnusedField) Read<std::int32_t>();
    move->SetCollisionState(std::uint32_t(Read<std::int32_t>()));
    if (hasOrientation) {
        const qxTPoint3d<double> axis = ReadPoint();
        if (axis.IsZero())
            move->qxCNCMove::SetOrientation(axis); // six-axis moves normalise theirs, which would throw
        else
            move->SetOrientation(axis);
    }
    if (hasParameterization) move->SetParameterization(Read<double>());
    if constexpr (hasFiveAxes)
        if (Read<bool>()) {
            move->SetAuxiliaryPoint(ReadPoint());
            move->SetAuxiliaryVector(ReadPoint());
            if (hasAuxiliaryId) move->SetAuxiliaryId(mReader.ReadSize());
        }
    if constexpr (std::is_same_v<Move, qx6axMove>)
        if (hasAngle) move->SetAngle(RestoreAngle(Read<double>()));
    return move;
}

qxBICadcamTypes::Stream& qxBICadcamTypes2::operator>>(qxCNCMovePtr& move) {
    const auto kind = Read<std::int32_t>();
    if (kind == BarePosition && mVersion < 7) {
        move = misc::MakeAuto<qx3axMove>(ReadPoint(), qxTPoint3d<double>(0, 0, 1), 0., false, 0u, 0.);
    } else if (kind == ThreeAxis && mVersion >= 5) {
        move = ReadMove<qx3axMove>();
    } else if (kind == FiveAxis) {
        move = ReadMove<qx5axMove>();
    } else if (kind == SixAxis) {
        move = ReadMove<qx6axMove>();
    } else if (kind == MarkedFiveAxis) {
        move = ReadMove<qx5axMarkedMove>();
    } else {
        ThrowUnknownMove();
    }
    return mStream;
}

} // namespace cadcam
