#include "serialization/StreamCounts.h"
#include "serialization/qxBICadcamTypes2.h"
#include "serialization/qxBOCadcamTypes.h"

#include <limits>

// Machine positions and what they carry.
namespace cadcam {
namespace {

enum AttributeKind : std::int32_t {
    KeepParts,
    Thread,
    AdditionalInfo,
    KeepPartsAtLines, // in old streams only
    Arc,
    ChuckJawsStateChange,
    CustomerMove,
    ShortestPathRotation
};

template<class ReadElement> auto ReadList(std::size_t count, ReadElement readElement) {
    std::list<decltype(readElement())> list;
    for (; count > 0; --count) list.push_back(readElement());
    return list;
}

} // namespace

class qxBOCadcamTypes::qxBinExtendedMoveAttributeVisitor : public qxExtendedMoveAttributeVisitor {
public:
    explicit qxBinExtendedMoveAttributeVisitor(qxBOCadcamTypes& types)
        : mWriter(types.mWriter), mHelper(types.mHelper) {}

    void Visit(const qxShortestPathRotationAttribute& attribute) override {
        Write(ShortestPathRotation);
        WriteTexts(attribute.GetNames());
    }
    void Visit(const qxCustomerMoveAttribute&) override { Write(CustomerMove); }
    void Visit(const qxChuckJawsStateChangeAttribute& attribute) override {
        Write(ChuckJawsStateChange);
        WriteTexts(attribute.GetNames());
        Write(attribute.GetState(), attribute.GetSecondName(), attribute.GetFirstName(),
              attribute.GetNumber());
    }
    void Visit(const qxArcAttribute& attribute) override {
        Write(Arc);
        mHelper.WritePoint(attribute.GetFirstPoint());
        mHelper.WritePoint(attribute.GetSecondPoint());
        Write(attribute.GetFirstFlag(), attribute.GetFirstValue(), attribute.GetSecondFlag(),
              attribute.GetSecondValue());
    }
    void Visit(const qxThreadAttribute& attribute) override {
        Write(Thread, attribute.GetFirstValue(), attribute.GetSecondValue());
    }
    void Visit(const qxAdditionalInfoAttribute& attribute) override {
        Write(AdditionalInfo, attribute.GetInfoCount());
        for (const auto& info : attribute) WriteTexts(info);
    }
    void Visit(const qxKeepPartsAttribute& attribute) override {
        Write(KeepParts, attribute.GetFlag(), attribute.GetName(), attribute.GetPoints().size());
        for (const auto& point : attribute.GetPoints()) mHelper.WritePoint(point);
        Write(attribute.GetLines().size());
        for (const auto& line : attribute.GetLines()) {
            mHelper.WritePoint(line.GetStartPoint());
            mHelper.WritePoint(line.GetEndPoint());
        }
    }
    void Visit(const qxExtendedMoveAttribute&) override {
        constexpr std::uint32_t unknownAttributeType = 2246;
        throw qxcadcamException(unknownAttributeType);
    }

private:
    void WriteValue(AttributeKind kind) { mWriter.Write(std::int32_t(kind)); }
    template<class T> void WriteValue(const T& value) { mWriter.Write(value); }
    template<class... T> void Write(const T&... values) { (WriteValue(values), ...); }
    void WriteTexts(const std::list<qxstring>& texts) {
        Write(texts.size());
        for (const qxstring& text : texts) Write(text);
    }

    misc::qxBOBasicTypes& mWriter;
    qxBOHelper& mHelper;
};

qxBOCadcamTypes::Stream& qxBOCadcamTypes::operator<<(const qxExtendedMoveAttribute& attribute) {
    qxBinExtendedMoveAttributeVisitor writer(*this);
    attribute.AcceptVisitor(writer);
    return mStream;
}

qxBICadcamTypes::Stream&
qxBICadcamTypes2::operator>>(misc::qxAutoPointer<qxExtendedMoveAttribute>& attribute) {
    using Point = qxTPoint3d<float>;
    const auto readText = [this] { return Read<qxstring>(); };
    const auto readTexts = [&] { return ReadList(ReadCount(mReader, mStream), readText); };
    const auto readPoint = [this] {
        Point point;
        for (float* const coordinate : {&point.x, &point.y, &point.z}) mReader.Read(*coordinate);
        return point;
    };
    const auto readLines = [&] {
        return ReadList(ReadCount(mReader, mStream), [&] {
            const Point start = readPoint();
            return qx3dLine<float>(start, readPoint());
        });
    };

    const auto kind = Read<std::int32_t>();
    switch (kind) {
    case KeepParts:
    case KeepPartsAtLines: {
        const bool hasName = kind == KeepPartsAtLines || mVersion >= 427, hasPoints = kind == KeepParts,
                   hasLines = kind == KeepPartsAtLines || mVersion >= 477;
        const bool flag = hasName && Read<bool>();
        const qxstring name = hasName ? readText() : qxstring();
        qxKeepPartsAttribute::Points points;
        if (hasPoints) points = ReadList(ReadCount(mReader, mStream), readPoint);
        qxKeepPartsAttribute::Lines lines;
        if (hasLines) lines = readLines();
        attribute = misc::MakeAuto<qxKeepPartsAttribute>(points, lines, name, flag);
        break;
    }
    case Thread: {
        const bool hasUnusedFlag = mVersion >= 370 && mVersion < 475;
        const auto thread = misc::MakeAuto<qxThreadAttribute>();
        thread->SetFirstValue(Read<double>());
        thread->SetSecondValue(Read<double>());
        if (hasUnusedFlag) Read<bool>();
        attribute = thread;
        break;
    }
    case AdditionalInfo: {
        const auto infos = misc::MakeAuto<qxAdditionalInfoAttribute>();
        for (std::size_t left = ReadCount(mReader, mStream); left > 0; --left) infos->AddInfo(readTexts());
        attribute = infos;
        break;
    }
    case Arc: {
        const auto arc = misc::MakeAuto<qxArcAttribute>();
        arc->SetFirstPoint(readPoint());
        arc->SetSecondPoint(readPoint());
        if (mVersion >= 458) arc->SetFirstFlag(Read<bool>());
        if (mVersion >= 498) arc->SetFirstValue(Read<float>());
        if (mVersion >= 645) arc->SetSecondFlag(Read<bool>());
        if (mVersion >= 773) arc->SetSecondValue(Read<float>());
        attribute = arc;
        break;
    }
    case ChuckJawsStateChange: {
        const bool hasFirstName = mVersion >= 905;
        const std::list<qxstring> names = readTexts();
        const auto state = std::uint32_t(Read<std::int32_t>());
        const qxstring secondName = readText(), firstName = hasFirstName ? readText() : qxstring();
        const auto number = hasFirstName ? std::uint32_t(Read<std::int32_t>()) : 0;
        if (firstName.IsEmpty()) {
            const auto change = misc::MakeAuto<qxChuckJawsStateChangeAttribute>(names, state);
            change->SetSecondName(secondName);
            attribute = change;
        } else {
            attribute = misc::MakeAuto<qxChuckJawsStateChangeAttribute>(firstName, state, number);
        }
        break;
    }
    case CustomerMove:
        attribute = misc::MakeAuto<qxCustomerMoveAttribute>();
        break;
    case ShortestPathRotation: {
        const bool hasNames = mVersion >= 793;
        attribute =
            misc::MakeAuto<qxShortestPathRotationAttribute>(hasNames ? readTexts() : std::list<qxstring>());
        break;
    }
    default:
        constexpr std::uint32_t unknownMoveType = 2637;
        throw qxcadcamException(unknownMoveType);
    }
    return mStream;
}

qxBOCadcamTypes::Stream& qxBOCadcamTypes::operator<<(const qxMachineMove& move) {
    mWriter.WriteSize(move.GetAxisValues().GetCount());
    for (const float value : move.GetAxisValues()) mWriter.Write(value);
    mWriter.Write(move.GetText1());
    mWriter.Write(move.GetText2());
    mWriter.Write(move.GetFlag1());
    mWriter.Write(move.GetValue1());
    mWriter.Write(move.GetValue2());
    mWriter.Write(move.GetValue3());
    mWriter.Write(move.GetNumber());
    mWriter.WriteSize(move.GetAttributes().size());
    for (const auto& attribute : move.GetAttributes()) *this << *attribute;
    mWriter.Write(move.GetFlag2());
    return mWriter.Write(move.GetFlag3());
}

qxBICadcamTypes::Stream& qxBICadcamTypes2::operator>>(qxMachineMove& move) {
    constexpr std::uint32_t indexOutOfBounds = 2052, numberOfOldMoves = 8;
    const std::uint64_t valueCount = mReader.ReadSize();
    if (valueCount > std::numeric_limits<std::uint16_t>::max()) throw qxcadcamException(indexOutOfBounds);

    const bool hasDoubles = mVersion < 133;
    qxMachineMove read{std::uint16_t(valueCount)};
    for (float& value : read.GetAxisValues()) value = hasDoubles ? float(Read<double>()) : Read<float>();
    read.SetText1(Read<qxstring>());
    if (mVersion >= 787) read.SetText2(Read<qxstring>());
    read.SetFlag1(Read<bool>());
    read.SetValue1(Read<float>());
    read.SetValue2(Read<float>());
    read.SetValue3(Read<float>());
    read.SetNumber(mVersion >= 204 ? std::uint32_t(Read<std::int32_t>()) : numberOfOldMoves);
    if (mVersion >= 366)
        read.SetAttributes(ReadList(ReadCount(mReader, mStream), [this] {
            misc::qxAutoPointer<qxExtendedMoveAttribute> attribute;
            *this >> attribute;
            return attribute;
        }));
    if (mVersion >= 417) read.SetFlag2(Read<bool>());
    if (mVersion >= 856) read.SetFlag3(Read<bool>());
    move = read;
    return mStream;
}

qxBOCadcamTypes::Stream& qxBOCadcamTypes::operator<<(const qxMemoryPoolList& moves) {
    mWriter.WriteSize(moves.GetCount());
    for (const auto* node = moves.GetHead(); node; node = node->next) *this << node->move;
    return mStream;
}

qxBICadcamTypes::Stream& qxBICadcamTypes2::operator>>(qxMemoryPoolList& moves) {
    for (std::size_t left = ReadCount(mReader, mStream); left > 0; --left) {
        qxMachineMove move;
        *this >> move;
        moves.PushBackChecked(move);
    }
    return mStream;
}

} // namespace cadcam
